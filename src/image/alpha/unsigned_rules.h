// 8u and 16u samples times alphas, rounded to nearest, without leaving 16-bit lanes; and the rules that need no more.
//
//     const Samples<uint8_t> premultiplied = scaled(colours, alphasOf(pixels));
#pragma once

#include "image/alpha/operations.h"
#include "kernels/row/map.h"
#include "simd/bytes.h"

namespace q6::alpha {

// A register of samples, and an alpha in 16 bits for each of them.
template <class T> using Samples = Lanes<T, 16 / sizeof(T)>;
template <class T> using Alphas = Lanes<uint16_t, 16 / sizeof(T)>;

// Every pixel's alpha, for each of its four samples.
template <class T, int N> KRO_INLINE Lanes<uint16_t, N> alphasOf(Lanes<T, N> pixels) {
    const auto alphas = moved<2 * N>(asBytes(pixels), [](int i) {
        const int pixel = i / 8, byte = i % 2;
        return byte < int(sizeof(T)) ? (4 * pixel + 3) * int(sizeof(T)) + byte : -1;
    });
    return asLanes<uint16_t>(alphas);
}

// With this, alpha is computed like a colour that is not yet multiplied by it.
template <class T, int N> KRO_INLINE Lanes<T, N> madeOpaque(Lanes<T, N> pixels) {
    return pixels | bitsAs<T>(alphaLanes<T, N>());
}

KRO_INLINE bool areOpaque(Samples<uint8_t> pixels) {
    return _mm_testc_si128((__m128i)pixels.r[0], (__m128i)alphaLanes<uint8_t, 16>().r[0]);
}

// 32-bit values, kept as two halves.
template <int N> struct Product {
    using Half = Lanes<uint16_t, N>;
    Half high, low;

    KRO_INLINE Product(Half a, Half b) : high(multiplyHigh(a, b)), low(a * b) {}

    // The upper half stops at its limit.
    KRO_INLINE friend Product operator+(Product a, const Product& b) {
        const Half sum = a.low + b.low;
        const Half carry = bitsAs<uint16_t>(addSaturated(a.low, b.low) == sum) + 1;
        a.high = addSaturated(addSaturated(a.high, b.high), carry);
        a.low = sum;
        return a;
    }

    // The nearest integer to the value over 65535, at most 65535: (u + (u >> 16)) >> 16 with u = value + 32768.
    KRO_INLINE Half over65535() const {
        const Half upper = addSaturated(high, low >> 15);
        const auto carries = bitsAs<int16_t>(low) > bitsAs<int16_t>(upper ^ 0x7FFF);
        return addSaturated(upper, bitsAs<uint16_t>(carries) >> 15);
    }
};

// The nearest integer to t / 255, at most 255.
template <int N> KRO_INLINE Lanes<uint8_t, N> over255(Lanes<uint16_t, N> t) {
    using Words = Lanes<uint16_t, N>;
    return saturate<uint8_t>(bitsAs<int16_t>(multiplyHigh(addSaturated(t, Words(128)), Words(257))));
}

// c * a
template <class T, int N> KRO_INLINE Lanes<T, N> scaled(Lanes<T, N> c, Lanes<uint16_t, N> a) {
    if constexpr (sizeof(T) == 1) return over255(widen<uint16_t>(c) * a);
    else return Product(c, a).over65535();
}

// c1 * a1 + c2 * a2, at most opaque.
template <class T, int N>
KRO_INLINE Lanes<T, N> scaledSum(Lanes<T, N> c1, Lanes<uint16_t, N> a1, Lanes<T, N> c2, Lanes<uint16_t, N> a2) {
    if constexpr (sizeof(T) == 1) return over255(addSaturated(widen<uint16_t>(c1) * a1, widen<uint16_t>(c2) * a2));
    else return (Product(c1, a1) + Product(c2, a2)).over65535();
}

// The types whose products have two factors at most: their results are the nearest integers, wherever they stand.
constexpr bool hasTwoFactors(AlphaType type) { return isPremultiplied(type) || type == AlphaPlus; }

template <AlphaType type, class T, int N>
KRO_INLINE Lanes<T, N> ofTwoFactors(Lanes<T, N> c1, Lanes<uint16_t, N> a1, Lanes<T, N> c2, Lanes<uint16_t, N> a2) {
    static_assert(hasTwoFactors(type));
    if constexpr (type == AlphaPlus) return scaledSum(c1, a1, c2, a2);
    else if constexpr (type == AlphaPlusPremul) return addSaturated(c1, c2);
    else if constexpr (type == AlphaOverPremul) return addSaturated(c1, scaled(c2, uncovered<T>(a1)));
    else if constexpr (!showsSecond(type)) return scaled(c1, firstShare<type, T>(a2));
    else return scaledSum(c1, firstShare<type, T>(a2), c2, uncovered<T>(a1));
}

// Plain over of bytes is also the nearest integer: rounding the second term first never changes it.
template <int N>
KRO_INLINE Lanes<uint8_t, N> plainOver(Lanes<uint8_t, N> c1, Lanes<uint16_t, N> a1, Lanes<uint8_t, N> c2,
                                       Lanes<uint16_t, N> a2) {
    using Words = Lanes<uint16_t, N>;
    const Product second(join(c2, c2), uncovered<uint8_t>(a1) * a2);  // with c2 * 257, since 257 / 65535 is 1 / 255
    // Its quotient is high + (high + low) / 65535, and never so near a half that this rough rounding would show.
    const Words carry = averageUp(averageUp(second.high, second.low), Words(0x3FFF)) >> 14;
    return over255(widen<uint16_t>(c1) * a1 + second.high + carry);
}

// Rows of alphas alone: each is its own premultiplied colour.
template <AlphaType type, class T> void unsignedAlphas(int64_t length, T* dst, const T* src1, const T* src2) {
    const auto kernel = [](Samples<T> a1, Samples<T> a2) KRO_INLINE_LAMBDA {
        return ofTwoFactors<type>(a1, widen<uint16_t>(a1), a2, widen<uint16_t>(a2));
    };
    mapRow<Samples<T>::size>(kernel, length, dst, src1, src2);
}

}  // namespace q6::alpha
