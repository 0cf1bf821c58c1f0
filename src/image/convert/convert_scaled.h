// Conversion of one-channel images with a round mode and a scale factor.
#pragma once

#include <kro/convert.h>

#include "image/convert/checks.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"
#include "kernels/row/copy.h"

namespace q6 {

// The four rules below turn integers in lanes of type Wide into their value times a power of two, rounded and saturated
// to To. Unlike the scale factors of arithmetic they take every value of Wide, and any round mode.
namespace rescaled {

template <class To, class Wide> KRO_INLINE auto shiftedLeft(int shift) {
    const Wide beyond = Wide((std::numeric_limits<To>::max() >> shift) + Wide(1));  // saturates when it is shifted
    return [=](auto a) KRO_INLINE_LAMBDA {
        if constexpr (std::is_signed_v<Wide>) a = maximum(a, decltype(a)(Wide(-beyond)));
        return saturate<To>(minimum(a, decltype(a)(beyond)) << shift);
    };
}

// The floor of a shift to the right, which goes up by one when what was cut off and `added` carry into it.
template <class To, class Wide, int N>
KRO_INLINE auto carried(Lanes<Wide, N> a, int shift, Lanes<UnsignedLike<Wide>, N> added) {
    using Bits = UnsignedLike<Wide>;
    const Bits cut = Bits((uint64_t(1) << shift) - 1);
    return saturate<To>((a >> shift) + bitsAs<Wide>(((bitsAs<Bits>(a) & cut) + added) >> shift));
}

template <class To, class Wide> KRO_INLINE auto shiftedToEven(int shift) {
    using Bits = UnsignedLike<Wide>;
    const Bits almostHalf = Bits((uint64_t(1) << (shift - 1)) - 1);
    return [=](auto a) KRO_INLINE_LAMBDA {
        const auto oneIfOdd = bitsAs<Bits>(a >> shift) & Bits(1);
        return carried<To>(a, shift, oneIfOdd + almostHalf);
    };
}

// Toward zero, or with halves away from it: either way negative values add something else than the others.
template <class To, class Wide> KRO_INLINE auto shiftedBySign(int shift, bool truncates) {
    using Bits = UnsignedLike<Wide>;
    const Bits half = Bits(uint64_t(1) << (shift - 1));
    const Bits always = truncates ? Bits(0) : half;
    const Bits ifNegative = truncates ? Bits(half + half - 1) : Bits(-1);
    return [=](auto a) KRO_INLINE_LAMBDA {
        Lanes<Bits, decltype(a)::size> added(always);
        if constexpr (std::is_signed_v<Wide>) added = added + (bitsAs<Bits>(a >> (8 * sizeof(Wide) - 1)) & ifNegative);
        return carried<To>(a, shift, added);
    };
}

// Unsigned values, rounded after all their bits are shifted out: 1 from a half on, which itself goes to the even 0.
template <class To, class Wide> KRO_INLINE auto shiftedOut(bool toEven) {
    const Wide belowHalf = std::numeric_limits<Wide>::max() / 2;
    const Wide lastZero = toEven ? Wide(belowHalf + 1) : belowHalf;
    return [=](auto a) KRO_INLINE_LAMBDA {
        return saturate<To>(bitsAs<Wide>(a > lastZero) & Wide(1));
    };
}

}  // namespace rescaled

// Factors for which every result is 0. The lowest 32s, which is half of 2^32, counts as 0 too.
template <class From> constexpr bool leavesNothing(int scaleFactor, int roundMode) {
    constexpr int bits = 8 * sizeof(From);
    return scaleFactor > bits || (scaleFactor == bits && (roundMode == RoundZero || std::is_same_v<From, int32_t>));
}

// For the other factors. In signed lanes they must be less than the bits of Wide.
template <class Wide, class From, class To>
KRO_INLINE void convertIn(Rows<const From> src, Rows<To> dst, Size2DL size, int roundMode, int factor) {
    const auto run = [=](auto rule) KRO_INLINE_LAMBDA {
        mapImage<16 / sizeof(To), C1>([=](auto a) KRO_INLINE_LAMBDA { return rule(widen<Wide>(a)); }, size, dst, src);
    };
    if constexpr (std::is_unsigned_v<From> && std::is_same_v<From, Wide>) {
        if (factor == 8 * sizeof(Wide)) return run(rescaled::shiftedOut<To, Wide>(roundMode == RoundNear));
    }
    if (factor == 0) run([](auto a) KRO_INLINE_LAMBDA { return saturate<To>(a); });
    else if (factor < 0) run(rescaled::shiftedLeft<To, Wide>(-std::max(factor, -std::numeric_limits<To>::digits)));
    else if (roundMode == RoundNear) run(rescaled::shiftedToEven<To, Wide>(factor));
    else run(rescaled::shiftedBySign<To, Wide>(factor, roundMode == RoundZero));
}

template <class From, class To>
StatusCode kroiConvert(const From* src, int srcStep, To* dst, int dstStep, Size2D size, int roundMode,
                       int scaleFactor) {
    const StatusCode status = checkImages<anyStep>(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    const Rows<const From> from = {src, srcStep};
    const Rows<To> to = {dst, dstStep};
    if constexpr (std::is_floating_point_v<From>) {
        krosConvert(from, to, wide(size), roundMode, scaleFactor);
    } else if (leavesNothing<From>(scaleFactor, roundMode)) {  // the source is not even read
        const To zero = 0;
        for (int64_t y = 0; y < size.height; ++y) fillRow(to.row(y), size.width, &zero);
    } else if constexpr (std::is_same_v<From, int16_t>) {  // a factor of 16 can still leave -1
        if (scaleFactor < 16) convertIn<int16_t>(from, to, wide(size), roundMode, scaleFactor);
        else convertIn<int32_t>(from, to, wide(size), roundMode, scaleFactor);
    } else {
        using Wide = std::conditional_t<sizeof(From) == 1, uint16_t, From>;  // bytes cannot be shifted
        convertIn<Wide>(from, to, wide(size), roundMode, scaleFactor);
    }
    return StatusOk;
}

template <class From, class To>
StatusCode kroiConvertInPlace(From* srcDst, int step, Size2D size, int roundMode, int scaleFactor) {
    return kroiConvert<From, To>(srcDst, step, (To*)srcDst, step, size, roundMode, scaleFactor);
}

}  // namespace q6
