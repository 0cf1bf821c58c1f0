// Composition of 16u samples. Products of three factors are computed in one of two ways, which now and then differ by
// one: in floats or in integers. A sample's place in its row says which.
#include "image/alpha/forms.h"
#include "image/alpha/unsigned_rules.h"
#include "simd/wide_products.h"

namespace q6::alpha {
namespace {

using T = uint16_t;
using Words = Samples<T>;
using Floats = Lanes<float, 8>;
using Wide = Lanes<uint64_t, 8>;

constexpr float perUnit = perOpaque<T, float>, perSquare = perOpaqueSquared<T, float>;

// ---- In integers

KRO_INLINE Wide over65535(Wide x) {
    const Wide u = x + 32768;
    return (u + (u >> 16)) >> 16;
}
KRO_INLINE Wide over65535Squared(Wide x) {
    const Wide u = x + 0x80000000;
    return (u + (u >> 15) - (u >> 32)) >> 32;
}
KRO_INLINE Wide productOf(Words c, Words a, Words b) { return multiplyWide(widen<uint32_t>(c), multiplyExact(a, b)); }
KRO_INLINE Words lowWords(Wide x) { return saturate<T>(bitsAs<int32_t>(lowHalves(x) & 0xFFFF)); }

template <AlphaType type> KRO_INLINE Words inIntegers(Words c1, Words a1, Words c2, Words a2) {
    const Wide second = showsSecond(type) ? productOf(c2, a2, uncovered<T>(a1)) : Wide(0);
    if constexpr (type == AlphaOver)
        return lowWords(over65535(over65535(second) + widen<uint64_t>(multiplyExact(c1, a1))));
    else return lowWords(over65535Squared(productOf(c1, a1, firstShare<type, T>(a2)) + second));
}

template <AlphaType type> KRO_INLINE Words pixelsInIntegers(Words first, Words second) {
    const Words a1 = alphasOf(first), a2 = alphasOf(second);
    Words alpha = a2;
    if constexpr (type == AlphaXor)
        alpha = a1 + a2 + lowWords(over65535(-(widen<uint64_t>(multiplyExact(a1, a2)) << 1)));
    else if constexpr (type != AlphaAtop) alpha = ofTwoFactors<premultipliedTwin(type)>(a1, a1, a2, a2);
    return select(alphaLanes<T, 8>(), alpha, inIntegers<type>(first, a1, second, a2));
}

// The last samples of a run, which do not make a group of four.
template <AlphaType type>
[[gnu::noinline]] void tailInIntegers(int64_t length, T* dst, const T* c1, const T* a1, const T* c2, const T* a2) {
    mapRow<8>(Long([](auto... samples) KRO_INLINE_LAMBDA { return inIntegers<type>(samples...); }), length, dst, c1, a1,
              c2, a2);
}

// ---- In floats

KRO_INLINE Words rounded(Floats x) { return saturate<T>(roundToInt(x)); }

template <AlphaType type> KRO_INLINE Words inFloats(Words colours1, Words alphas1, Words colours2, Words alphas2) {
    const Floats c1 = toFloat(colours1), a1 = toFloat(alphas1), c2 = toFloat(colours2), a2 = toFloat(alphas2);
    Floats sum = c1 * a1;
    if constexpr (type == AlphaOver) sum = sum * float(fullOpacity<T>);
    else sum = sum * firstShare<type, T>(a2);
    if constexpr (showsSecond(type)) sum = sum + c2 * a2 * uncovered<T>(a1);
    return rounded(sum * perSquare);
}

// In and out multiply in another order than they do in planes.
template <AlphaType type> KRO_INLINE Words pixelsInFloats(Words first, Words second) {
    const Words c1 = madeOpaque(first), a1 = alphasOf(first), a2 = alphasOf(second);
    if constexpr (showsSecond(type)) return inFloats<type>(c1, a1, madeOpaque(second), a2);
    else return rounded(toFloat(c1) * toFloat(firstShare<type, T>(a2)) * toFloat(a1) * perSquare);
}

// What constant alphas make of the two colours. Out, atop and xor round differently for AC4.
struct Weights {
    float first, second;
};
template <AlphaType type, Layout layout> Weights weightsOf(int64_t a1, int64_t a2) {
    const auto roundedOnce = [](int64_t a, int64_t b) {
        return float(a * b) * perSquare;
    };
    const auto stepByStep = [](int64_t a, int64_t b) {
        return float(a) * perSquare * float(b);
    };
    const int64_t rest1 = uncovered<T>(a1), rest2 = uncovered<T>(a2);
    if constexpr (type == AlphaOver) return {float(a1) * perUnit, roundedOnce(rest1, a2)};
    else if constexpr (type == AlphaIn) return {stepByStep(a1, a2), 0};
    else if constexpr (!layout.keepsAlpha()) return {roundedOnce(a1, firstShare<type, T>(a2)), roundedOnce(rest1, a2)};
    else if constexpr (type == AlphaAtop) return {stepByStep(a2, a1), stepByStep(a2, rest1)};
    else return {stepByStep(a1, rest2), stepByStep(rest1, a2)};
}

// ---- Rows

// Whole blocks of sixteen samples, whose halves take different ways. Returns how many samples that were.
template <class Lower, class Upper, class... Source>
KRO_INLINE int64_t inHalves(Lower lower, Upper upper, int64_t length, T* dst, const Source*... src) {
    int64_t i = 0;
    for (; i + 16 <= length; i += 16) {
        lower(Words::load(src + i)...).store(dst + i);
        upper(Words::load(src + i + 8)...).store(dst + i + 8);
    }
    return i;
}

struct Kernels {
    using Element = T;

    template <AlphaType type> static void pixels(int64_t length, T* dst, const T* src1, const T* src2) {
        if constexpr (hasTwoFactors(type)) {
            const auto kernel = [](Words first, Words second) KRO_INLINE_LAMBDA {
                const Words a1 = alphasOf(first), a2 = alphasOf(second);
                if constexpr (isPremultiplied(type)) return ofTwoFactors<type>(first, a1, second, a2);
                else return ofTwoFactors<type>(madeOpaque(first), a1, madeOpaque(second), a2);
            };
            mapRow<8>(kernel, length, dst, src1, src2);
        } else {
            const auto floats = [](auto... pixels) KRO_INLINE_LAMBDA {
                return pixelsInFloats<type>(pixels...);
            };
            const auto integers = [](auto... pixels) KRO_INLINE_LAMBDA {
                return pixelsInIntegers<type>(pixels...);
            };
            const int64_t i = inHalves(floats, integers, length, dst, src1, src2);
            mapRow<8>(Long(floats), length - i, dst + i, src1 + i, src2 + i);
        }
    }

    template <AlphaType type> static void alphas(int64_t length, T* dst, const T* a1, const T* a2) {
        unsignedAlphas<type>(length, dst, a1, a2);
    }

    template <AlphaType type>
    static void plane(int64_t length, T* dst, const T* c1, const T* a1, const T* c2, const T* a2) {
        if constexpr (hasTwoFactors(type)) {
            const auto kernel = [](auto... samples) KRO_INLINE_LAMBDA {
                return ofTwoFactors<type>(samples...);
            };
            mapRow<8>(kernel, length, dst, c1, a1, c2, a2);
        } else {
            const auto floats = [](auto... samples) KRO_INLINE_LAMBDA {
                return inFloats<type>(samples...);
            };
            const auto integers = [](auto... samples) KRO_INLINE_LAMBDA {
                return inIntegers<type>(samples...);
            };
            const int64_t body = length / 4 * 4;
            int64_t i = 0;
            if constexpr (isOneOf(type, AlphaAtop, AlphaXor))
                i = inHalves(floats, integers, length, dst, c1, a1, c2, a2);
            mapRow<8>(Long(floats), body - i, dst + i, c1 + i, a1 + i, c2 + i, a2 + i);
            tailInIntegers<type>(length - body, dst + body, c1 + body, a1 + body, c2 + body, a2 + body);
        }
    }

    template <AlphaType type, Layout layout>
    static void constant(int64_t length, T* dst, const T* c1, T a1, const T* c2, T a2) {
        if constexpr (hasTwoFactors(type)) {
            const auto kernel = [=](Words c1, Words c2) KRO_INLINE_LAMBDA {
                return ofTwoFactors<type>(c1, Words(a1), c2, Words(a2));
            };
            mapRow<8>(kernel, length, destinationIn<layout>(dst), c1, c2);
        } else {
            const auto kernel = [weights = weightsOf<type, layout>(a1, a2)](Words c1, Words c2) KRO_INLINE_LAMBDA {
                const Floats first = toFloat(c1) * weights.first;
                return rounded(showsSecond(type) ? first + toFloat(c2) * weights.second : first);
            };
            const int64_t body = length / 4 * 4;
            mapRow<8>(kernel, body, destinationIn<layout>(dst), c1, c2);
            const T alphas1[] = {a1, a1, a1}, alphas2[] = {a2, a2, a2};
            if (body < length) tailInIntegers<type>(length - body, dst + body, c1 + body, alphas1, c2 + body, alphas2);
        }
    }
};

}  // namespace

KRO_EXPORT_COMPOSITION(16u, Kernels)
KRO_EXPORT_COMPOSITION_LAYOUTS(16u, Kernels)

}  // namespace q6::alpha
