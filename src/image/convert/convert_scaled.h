// Conversion of one-channel images with a round mode and a scale factor.
#pragma once

#include <kro/convert.h>

#include "kernels/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

// Calls use(finish) once, where finish turns integers in lanes of type Wide into their value times 2 to the power
// -factor, rounded and saturated. Every value is right, in integer arithmetic; but for factors from 32 on signed values
// become 0, even the lowest.
template <class To, class Wide, class Use> KRO_INLINE void withFactor(int factor, int roundMode, Use use) {
    using Bits = UnsignedLike<Wide>;
    constexpr int bits = 8 * sizeof(Wide);
    if (factor == 0) {
        use([](auto a) KRO_INLINE_LAMBDA { return saturate<To>(a); });
    } else if (factor < 0) {
        const int shift = -std::max(factor, -std::numeric_limits<To>::digits);
        const Wide beyond = Wide((std::numeric_limits<To>::max() >> shift) + Wide(1));  // saturates when it is shifted
        use([=](auto a) KRO_INLINE_LAMBDA {
            if constexpr (std::is_signed_v<Wide>) a = maximum(a, decltype(a)(Wide(-beyond)));
            return saturate<To>(minimum(a, decltype(a)(beyond)) << shift);
        });
    } else if (factor >= bits) {  // at most 1 is left, of large unsigned values
        const Wide half = Wide(Bits(1) << (bits - 1)), all = std::numeric_limits<Wide>::max();
        const bool vanish = std::is_signed_v<Wide> || factor > bits || roundMode == RoundZero;
        const Wide zeros = vanish ? all : Wide(half - (roundMode != RoundNear));
        use([=](auto a) KRO_INLINE_LAMBDA { return saturate<To>(bitsAs<Wide>(a > zeros) & Wide(1)); });
    } else {
        // The floor goes up by one when what was cut off, and something that depends on the mode, carry into it.
        const Bits half = Bits(Bits(1) << (factor - 1)), cut = Bits(half + half - 1);
        const auto round = [=](auto a, auto floor, auto added) KRO_INLINE_LAMBDA {
            return saturate<To>(bitsAs<Wide>(floor + (((bitsAs<Bits>(a) & cut) + added) >> factor)));
        };
        if (roundMode == RoundNear) {
            use([=](auto a) KRO_INLINE_LAMBDA {
                const auto floor = bitsAs<Bits>(a >> factor);
                return round(a, floor, (floor & Bits(1)) + Bits(half - 1));
            });
        } else {
            const Bits always = roundMode == RoundZero ? Bits(0) : half,
                       ifNegative = roundMode == RoundZero ? cut : Bits(-1);
            use([=](auto a) KRO_INLINE_LAMBDA {
                Lanes<Bits, decltype(a)::size> added(always);
                if constexpr (std::is_signed_v<Wide>) added = added + (bitsAs<Bits>(a >> (bits - 1)) & ifNegative);
                return round(a, bitsAs<Bits>(a >> factor), added);
            });
        }
    }
}

template <class From, class To>
StatusCode kroiConvert(const From* src, int srcStep, To* dst, int dstStep, Size2D size, int roundMode,
                       int scaleFactor) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    const Rows<const From> from = {src, srcStep};
    const Rows<To> to = {dst, dstStep};
    if constexpr (std::is_floating_point_v<From>) {
        krosConvert(from, to, wide(size), roundMode, scaleFactor);
    } else {
        const auto convert = [=]<class Wide>(Wide) KRO_INLINE_LAMBDA {
            withFactor<To, Wide>(scaleFactor, roundMode, [=](auto finish) KRO_INLINE_LAMBDA {
                mapImage<16 / sizeof(To), C1>([=](auto a) KRO_INLINE_LAMBDA { return finish(widen<Wide>(a)); },
                                              wide(size), to, from);
            });
        };
        if constexpr (std::is_same_v<From, int16_t>) {  // a factor of 16 can still leave -1
            if (scaleFactor < 16) convert(int16_t());
            else convert(int32_t());
        } else {
            convert(std::conditional_t<sizeof(From) == 1, uint16_t, From>());
        }
    }
    return StatusOk;
}

template <class From, class To>
StatusCode kroiConvertInPlace(From* srcDst, int step, Size2D size, int roundMode, int scaleFactor) {
    return kroiConvert<From, To>(srcDst, step, (To*)srcDst, step, size, roundMode, scaleFactor);
}

}  // namespace q6
