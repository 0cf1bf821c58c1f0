// Absolute values.
#include <kro/arithmetic.h>

#include "image/arithmetic/one_source.h"

namespace q6 {

struct Absolute {
    static constexpr bool wholeSteps = true;
    template <Layout layout, class T> static StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src) {
        mapColours<16 / sizeof(T), layout>(
            [](auto a) KRO_INLINE_LAMBDA {
                if constexpr (std::is_floating_point_v<T>) return absolute(a);
                else return maximum(a, subtractSaturated(decltype(a)(T(0)), a));
            },
            size, dst, src);
        return StatusOk;
    }
};

}  // namespace q6

using namespace q6;
KRO_EXPORT_LAYOUTS(kroiAbs_16s, , ofImage, Absolute, int16_t)
KRO_EXPORT_LAYOUTS(kroiAbs_32f, , ofImage, Absolute, float)
