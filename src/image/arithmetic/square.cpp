// Squares.
#include <kro/arithmetic.h>

#include "image/arithmetic/one_source.h"
#include "kernels/row/arithmetic.h"

namespace q6 {

struct Square {
    static constexpr bool wholeSteps = true;
    template <Layout layout, class T>
    static StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src, int factor = 0) {
        withKernel<Multiplication, T>(factor, [&](auto multiply) KRO_INLINE_LAMBDA {
            const auto square = [=](auto a) KRO_INLINE_LAMBDA {
                a = withoutAlpha<layout>(a);
                return multiply(a, a);
            };
            mapColours<16 / sizeof(T), layout>(square, size, dst, src);
        });
        return StatusOk;
    }
};

}  // namespace q6

using namespace q6;
KRO_EXPORT_LAYOUTS(kroiSqr_8u, Sfs, ofImage, Square, uint8_t)
KRO_EXPORT_LAYOUTS(kroiSqr_16u, Sfs, ofImage, Square, uint16_t)
KRO_EXPORT_LAYOUTS(kroiSqr_16s, Sfs, ofImage, Square, int16_t)
KRO_EXPORT_LAYOUTS(kroiSqr_32f, , ofImage, Square, float)
