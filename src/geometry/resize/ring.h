// The filtered source rows that a destination row is made of. Each is filtered once, however many rows need it.
//
//     Ring<4, float> ring(memory, width);
//     const auto rows = ring.around(index[y], [&](float* to, int64_t row) { rowPass(to, src.row(row)); });
#pragma once

#include <array>
#include <limits>

#include "geometry/resize/block.h"
#include "simd/lanes.h"

namespace q6::resize {

template <int taps, class Value> using TapRows = std::array<const Value*, taps>;

// A row's slot is its number modulo the taps, so nothing rotates and rows may come in any order.
template <int taps, class Value> class Ring {
public:
    Ring(Value* memory, int64_t elements) : memory(memory), stride(ringStride<Value>(elements)) {
        held.fill(std::numeric_limits<int64_t>::min());
    }

    // The rows of the taps of an index, from the top down. filter(to, row) makes those that are missing.
    template <class Filter> KRO_INLINE TapRows<taps, Value> around(int64_t index, Filter filter) {
        const int64_t first = index - taps / 2 + 1;
        TapRows<taps, Value> rows;
        int slot = int((first % taps + taps) % taps);
#pragma GCC unroll 1
        for (int k = 0; k < taps; ++k) {
            Value* const row = memory + slot * stride;
            if (held[slot] != first + k) filter(row, first + k);
            held[slot] = first + k;
            rows[k] = row;
            slot = slot + 1 < taps ? slot + 1 : 0;
        }
        return rows;
    }

    // The rows that an index will need besides those that are there.
    template <class Use> KRO_INLINE void forEachMissing(int64_t index, Use use) const {
        for (int64_t row = index - taps / 2 + 1; row <= index + taps / 2; ++row)
            if (held[(row % taps + taps) % taps] != row) use(row);
    }

private:
    Value* const memory;
    const int64_t stride;
    std::array<int64_t, taps> held;
};

}  // namespace q6::resize
