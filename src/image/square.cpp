// Squares.
#include <kro/arithmetic.h>

#include "image/one_source.h"
#include "kernels/row/arithmetic.h"

namespace q6 {

struct Square {
    static constexpr bool wholeSteps = true;
    template <Layout layout, class T> static StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src, int factor = 0) {
        withKernel<Multiplication, T>(factor, [&](auto multiply) KRO_INLINE_LAMBDA {
            mapImage<16 / sizeof(T), layout>([=](auto a) KRO_INLINE_LAMBDA { return multiply(a, a); }, size, dst, src);
        });
        return StatusOk;
    }
};

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_SQUARE(type, Sfs, T)                                 \
    KRO_EXPORT_PLACES(kroiSqr_##type##_C1, Sfs, ofImage<Square, T, C1>) \
    KRO_EXPORT_PLACES(kroiSqr_##type##_C3, Sfs, ofImage<Square, T, C3>) \
    KRO_EXPORT_PLACES(kroiSqr_##type##_C4, Sfs, ofImage<Square, T, C4>) \
    KRO_EXPORT_PLACES(kroiSqr_##type##_AC4, Sfs, ofImage<Square, T, AC4>)
KRO_EXPORT_SQUARE(8u, Sfs, uint8_t)
KRO_EXPORT_SQUARE(16u, Sfs, uint16_t)
KRO_EXPORT_SQUARE(16s, Sfs, int16_t)
KRO_EXPORT_SQUARE(32f, , float)
