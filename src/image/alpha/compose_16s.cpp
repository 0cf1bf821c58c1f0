// Composition of 16s samples: in floats, or in 32-bit integers with a division made of shifts.
#include "image/alpha/real_rules.h"

namespace q6::alpha {
namespace {

using T = int16_t;
using Words = Lanes<T, 8>;
using Integers = Lanes<int32_t, 8>;

constexpr int half = 16384;

// x / 32767, rounded to nearest when `half` has been added to it.
KRO_INLINE Integers over32767(Integers x) { return (x + (x >> 15)) >> 15; }
KRO_INLINE Integers scaled(Words c, Integers share) { return over32767(widen<int32_t>(c) * share + half); }
KRO_INLINE Words wrapped(Integers x) { return bitsAs<T>(saturate<uint16_t>(x & 0xFFFF)); }

// Premultiplied over, in and out, before they are narrowed.
template <AlphaType type> KRO_INLINE Integers inIntegers(Words c1, Words a1, Words c2, Words a2) {
    if constexpr (type == AlphaOverPremul) return widen<int32_t>(c1) + scaled(c2, uncovered<T>(widen<int32_t>(a1)));
    else return scaled(c1, firstShare<type, T>(widen<int32_t>(a2)));
}

struct Rules {
    using Element = T;

    template <AlphaType type, Grouping grouping>
    KRO_INLINE static Words colour(Words c1, Words a1, Words c2, Words a2) {
        if constexpr (isComputedInReals(type)) {
            const Integers result = roundToInt(realColour<type, grouping>(c1, a1, c2, a2));
            return isLimited(type) ? saturate<T>(result) : wrapped(result);
        } else if constexpr (type == AlphaPlusPremul) {
            return addSaturated(c1, c2);
        } else {
            const Integers result = inIntegers<type>(c1, a1, c2, a2);
            return type == AlphaOverPremul ? saturate<T>(result) : wrapped(result);
        }
    }

    template <AlphaType type> KRO_INLINE static Words alpha(Words a1, Words a2) {
        if constexpr (operationOf(type) == AlphaPlus) {
            return addSaturated(a1, a2);
        } else if constexpr (operationOf(type) == AlphaXor) {
            return wrapped(roundToInt(realXorAlpha(a1, a2)));
        } else if constexpr (isPremultiplied(type)) {
            return wrapped(inIntegers<type>(a1, a1, a2, a2));
        } else {
            const Words product = wrapped(over32767(roundToInt(realAlphaProduct<type>(a1, a2) + float(half))));
            return type == AlphaOver ? a1 + product : product;
        }
    }

    template <AlphaType type> KRO_INLINE static Words alphaAlone(Words a1, Words a2) {
        if constexpr (type == AlphaXorPremul) {
            const auto sum = (realAlphaProduct<AlphaOut>(a1, a2) + float(half)) + realAlphaProduct<AlphaOver>(a1, a2);
            return wrapped(over32767(roundToInt(sum)));
        } else {
            return alpha<type>(a1, a2);
        }
    }
};

struct Kernels : ByChannels<Rules> {
    // Plain atop groups its factors differently in the pixels that do not make a block of eight.
    template <AlphaType type> static void pixels(int64_t length, T* dst, const T* src1, const T* src2) {
        const int64_t body = type == AlphaAtop ? length - length % (8 * 4) : length;
        ByChannels::pixels<type, Grouping::weightsFirst>(body, dst, src1, src2);
        if constexpr (type == AlphaAtop)
            ByChannels::pixels<type, Grouping::coloursFirst>(length - body, dst + body, src1 + body, src2 + body);
    }
};

}  // namespace

KRO_EXPORT_COMPOSITION(16s, Kernels)

}  // namespace q6::alpha
