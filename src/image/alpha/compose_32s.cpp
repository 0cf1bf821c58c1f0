// Composition of 32s samples: in doubles, or in 64-bit integers with a division made of shifts.
#include "image/alpha/real_rules.h"
#include "simd/gather.h"
#include "simd/ranges.h"
#include "simd/wide_products.h"

namespace q6::alpha {
namespace {

using T = int32_t;
using Integers = Lanes<T, 4>;
using Doubles = Lanes<double, 4>;
using Wide = Lanes<int64_t, 4>;

constexpr T lowest = std::numeric_limits<T>::min();
constexpr int half = 1 << 30;

// ---- 64 bits in 32: wrapped, saturated, or the lowest integer for all that does not fit, as converted doubles are.

KRO_INLINE Integers wrapped(Wide x) { return bitsAs<T>(lowHalves(x)); }
KRO_INLINE Integers fits(Wide x) { return bitsAs<T>(highHalves(x)) == (wrapped(x) >> 31); }
KRO_INLINE Integers saturated(Wide x) {
    return select(fits(x), wrapped(x), (bitsAs<T>(highHalves(x)) >> 31) ^ fullOpacity<T>);
}
KRO_INLINE Integers converted(Wide x) { return select(fits(x), wrapped(x), Integers(lowest)); }

KRO_INLINE Integers saturatedSum(Integers a, Integers b) {
    const Integers sum = a + b;
    const Integers overflows = ((a ^ sum) & (b ^ sum)) >> 31;
    return select(overflows, (a >> 31) ^ fullOpacity<T>, sum);
}

// ---- Division by 2^31 - 1

// Negative quotients are the nearest integers. Positive ones stop a step earlier, which is as good up to 2^31.
KRO_INLINE Wide divided(Lanes<uint64_t, 4> magnitude, Wide isNegative) {
    const auto lifted = magnitude + half;
    const auto estimate = (lifted + (lifted >> 31)) >> 31;
    const auto nearest = (lifted + estimate) >> 31;
    return bitsAs<int64_t>(select(isNegative, -nearest, estimate));
}
KRO_INLINE Wide divided(Wide x) {
    const Wide isNegative = x < 0;
    return divided(bitsAs<uint64_t>((x ^ isNegative) - isNegative), isNegative);
}

KRO_INLINE Lanes<uint32_t, 4> magnitudeOf(Integers x) { return bitsAs<uint32_t>(absolute(x)); }
KRO_INLINE Wide signOf(Integers x) { return bitsAs<int64_t>(interleave(x >> 31, x >> 31)); }

// c * alpha and c * (1 - alpha), of which the second factor is never negative.
KRO_INLINE Wide covered(Integers c, Integers alpha) {
    return divided(multiplyWide(magnitudeOf(c), magnitudeOf(alpha)), signOf(c ^ alpha));
}
KRO_INLINE Wide notCovered(Integers c, Integers alpha) {
    return divided(multiplyWide(magnitudeOf(c), bitsAs<uint32_t>(uncovered<T>(alpha))), signOf(c));
}

// Premultiplied over, in and out, before they are narrowed.
template <AlphaType type> KRO_INLINE Wide inIntegers(Integers c1, Integers a1, Integers c2, Integers a2) {
    if constexpr (type == AlphaOverPremul) return widen<int64_t>(c1) + notCovered(c2, a1);
    else if constexpr (type == AlphaInPremul) return covered(c1, a2);
    else return notCovered(c1, a2);
}

// ---- Doubles

KRO_INLINE Wide asIntegers(Doubles whole) {
    return gathered<Wide>([&](int i) KRO_INLINE_LAMBDA { return int64_t(whole.get(i)); });
}

struct Rules {
    using Element = T;

    template <AlphaType type, Grouping grouping>
    KRO_INLINE static Integers colour(Integers c1, Integers a1, Integers c2, Integers a2) {
        if constexpr (isComputedInReals(type)) {
            const Doubles result = realColour<type, grouping>(c1, a1, c2, a2);
            return roundToInt(isLimited(type) ? clamped(result, lowest, fullOpacity<T>) : result);
        } else if constexpr (type == AlphaPlusPremul) {
            return saturatedSum(c1, c2);
        } else {
            const Wide result = inIntegers<type>(c1, a1, c2, a2);
            return type == AlphaOverPremul ? saturated(result) : wrapped(result);
        }
    }

    // Plain over, in and out divide a product that was rounded to a double, their premultiplied twins the exact one.
    template <AlphaType type> KRO_INLINE static Integers alpha(Integers a1, Integers a2) {
        if constexpr (operationOf(type) == AlphaPlus) {
            return saturatedSum(a1, a2);
        } else if constexpr (operationOf(type) == AlphaXor) {
            return roundToInt(realXorAlpha(a1, a2));
        } else if constexpr (isPremultiplied(type)) {
            return wrapped(inIntegers<type>(a1, a1, a2, a2));
        } else {
            const Wide product = divided(asIntegers(realAlphaProduct<type>(a1, a2)));
            return converted(type == AlphaOver ? widen<int64_t>(a1) + product : product);
        }
    }

    template <AlphaType type> KRO_INLINE static Integers alphaAlone(Integers a1, Integers a2) {
        if constexpr (type == AlphaXorPremul) {
            constexpr double beyondRange = 0x1.8p62;  // fits in 64 bits, and its quotient does not in 32
            const Doubles sum = (realAlphaProduct<AlphaOut>(a1, a2) + half) + realAlphaProduct<AlphaOver>(a1, a2);
            return converted(divided(asIntegers(clamped(sum, -beyondRange, beyondRange)) - half));
        } else {
            return alpha<type>(a1, a2);
        }
    }
};

struct Kernels : ByChannels<Rules> {
    // Plain atop groups its factors differently in whole pairs of pixels, unless the destination overlaps a source.
    template <AlphaType type> static void pixels(int64_t length, T* dst, const T* src1, const T* src2) {
        int64_t pairs = 0;
        if constexpr (type == AlphaAtop) {
            if (!overlap(dst, src1, length) && !overlap(dst, src2, length)) pairs = length - length % (2 * 4);
            ByChannels::pixels<type, Grouping::weightsFirst>(pairs, dst, src1, src2);
        }
        ByChannels::pixels<type, Grouping::coloursFirst>(length - pairs, dst + pairs, src1 + pairs, src2 + pairs);
    }
};

}  // namespace

KRO_EXPORT_COMPOSITION(32s, Kernels)

}  // namespace q6::alpha
