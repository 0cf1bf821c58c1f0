// Multiplication of fractions: the greatest value of a type stands for 1.
#include <kro/arithmetic.h>

#include "image/arithmetic/combine.h"

namespace q6 {

struct FractionMultiplication {
    static constexpr int neutral = 0;
    // The product over 255 or 65535, rounded down.
    template <class T, int N> KRO_INLINE static Lanes<T, N> apply(Lanes<T, N> a, Lanes<T, N> b) {
        if constexpr (sizeof(T) == 1) {
            return saturate<uint8_t>(bitsAs<int16_t>(multiplyHigh(multiplyExact(a, b) + 1, Lanes<uint16_t, N>(257))));
        } else {
            const auto high = multiplyHigh(a, b);  // which is one too low where both halves together reach 65535
            return high - bitsAs<T>(addSaturated(high, a * b) == T(65535));
        }
    }
};

struct MultiplyFractions : Combine<FractionMultiplication> {
    template <class T, Layout layout> static StatusCode checkImages(bool null, Size2DL size, int64_t leastStep) {
        if (isC3OrC4(layout) && isEmpty(size)) return StatusBadSize;
        return checkConstants<T, layout>(null, size, leastStep);
    }
    template <class T, Layout layout> static StatusCode checkConstants(bool null, Size2DL size, int64_t leastStep) {
        if (null) return StatusNullPointer;
        if (leastStep < 1) return StatusBadStep;
        return isEmpty(size) ? StatusBadSize : StatusOk;
    }
};

}  // namespace q6

using namespace q6;
KRO_EXPORT_LAYOUTS(kroiMulScale_8u, , withImage, MultiplyFractions, uint8_t)
KRO_EXPORT_LAYOUTS(kroiMulScale_16u, , withImage, MultiplyFractions, uint16_t)
KRO_EXPORT_LAYOUTS(kroiMulCScale_8u, , withConstant, MultiplyFractions, uint8_t)
KRO_EXPORT_LAYOUTS(kroiMulCScale_16u, , withConstant, MultiplyFractions, uint16_t)
