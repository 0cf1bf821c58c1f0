// Fills that leave some channels alone.
#pragma once

#include "kernels/row/copy.h"

namespace q6 {

// Like Filling, but of every pixel only the first `size` bytes are read or written. Stores set the pace: one for a
// channel, two for three colours.
template <int size, class P> class PartFilling {
public:
    KRO_INLINE explicit PartFilling(const P* pixel) : part(load((const Part*)pixel)) {}
    KRO_INLINE void fill(P* row, int64_t count) const {
        const Part value = part;  // the row might hold the member, for all that the compiler knows
#pragma GCC unroll 8
        for (int64_t x = 0; x < count; ++x) store((Part*)(row + x), value);
    }

private:
    using Part = Pixel<uint8_t, size>;
    Part part;
};

template <int size, class P> using FillingOf = std::conditional_t<size == sizeof(P), Filling<P>, PartFilling<size, P>>;

}  // namespace q6
