// Composition of bytes. Products of three bytes are divided by 255^2 in two approximations, which callers can tell
// apart: one for whole groups of four samples, the other for what is left of a row.
#include "image/alpha/forms.h"
#include "image/alpha/unsigned_rules.h"

namespace q6::alpha {
namespace {

using T = uint8_t;
using Colours = Samples<T>;
using Words = Alphas<T>;

// p / 65025 is about (p + p / 128 - p / 65536) / 65536.
KRO_INLINE Colours approxDiv65025(Product<16> p) {
    // Bit 15 of the low half rounds p / 65536 to the nearest. For p = 255^3 the halves are 253 and
    // 767, so this gives 253, and the next line makes it 254.
    Words quotient = p.high + (p.low >> 15);
    quotient = quotient + (quotient >> 7);
    const Words correction = subtractSaturated((quotient << 9) | (p.low >> 7), quotient);
    // True where the correction takes the low half past 32767, the point from which p rounds up;
    // hence the signed comparison. For 255^3, 767 + 64263 is negative as a signed word. A true
    // lane is -1, so subtracting it turns 254 into 255.
    const auto carries = bitsAs<int16_t>(p.low) > bitsAs<int16_t>(correction + p.low);
    return saturate<T>(bitsAs<int16_t>(quotient) - carries);
}

template <AlphaType type> KRO_INLINE Colours composed(Colours c1, Words a1, Colours c2, Words a2) {
    if constexpr (hasTwoFactors(type)) {
        return ofTwoFactors<type>(c1, a1, c2, a2);
    } else if constexpr (type == AlphaOver) {
        return plainOver(c1, a1, c2, a2);
    } else if constexpr (type == AlphaAtop) {
        // Both terms share a2, so one product will do. The sum is at most 255 * a1 + 255 * (255 -
        // a1) = 65025, which fits in a word.
        return approxDiv65025({widen<uint16_t>(c1) * a1 + widen<uint16_t>(c2) * uncovered<T>(a1), a2});
    } else {
        const Product first(widen<uint16_t>(c1), a1 * firstShare<type, T>(a2));
        if constexpr (!showsSecond(type)) return approxDiv65025(first);
        else return approxDiv65025(first + Product(widen<uint16_t>(c2), a2 * uncovered<T>(a1)));
    }
}

// Plain over an opaque background, the usual one, has two factors only.
KRO_INLINE Colours overOpaque(Colours c1, Words a1, Colours c2) { return scaledSum(c1, a1, c2, uncovered<T>(a1)); }

template <AlphaType type> KRO_INLINE Colours composedPixels(Colours first, Colours second) {
    if constexpr (type == AlphaOverPremul) {
        return addSaturated(first, scaled(second, alphasOf(~first)));  // 255 - alpha before it is spread and widened
    } else if constexpr (isPremultiplied(type)) {
        return composed<type>(first, alphasOf(first), second, alphasOf(second));
    } else {
        // The shortcut needs the whole group to be opaque. It yields an opaque alpha as well: (255
        // * a1 + 255 * (255 - a1)) / 255 = 255.
        if (type == AlphaOver && areOpaque(second)) return overOpaque(madeOpaque(first), alphasOf(first), second);
        return composed<type>(madeOpaque(first), alphasOf(first), madeOpaque(second), alphasOf(second));
    }
}

// ---- What is left of a row

template <AlphaType type> int64_t bodyOf(int64_t length) { return hasTwoFactors(type) ? length : length / 4 * 4; }

// The nearest integer for a product of two bytes: 127 gives 255 >> 8 = 0, and 128 gives 257 >> 8 =
// 1.
uint32_t tailDiv255(uint32_t x) {
    const uint32_t u = x + 128;
    return (u + (u >> 8)) >> 8;
}
// A product of 32400, just under half of 65025, gives 65677 >> 16 = 1 here but 0 in
// approxDiv65025. Moving the border between body and tail therefore changes results.
uint32_t tailDiv65025(uint32_t p) {
    const uint32_t u = p + 32768;
    return (u - (u >> 16) + (u >> 7)) >> 16;
}

template <AlphaType type> T composedInTail(uint32_t c1, uint32_t a1, uint32_t c2, uint32_t a2) {
    const uint32_t second = showsSecond(type) ? c2 * a2 * uncovered<T>(a1) : 0;
    // Over brings the second term to the scale of c1 * a1 before adding, so it rounds twice; the
    // other types add on the scale of 255^3 and round once.
    if constexpr (type == AlphaOver) return T(tailDiv255(c1 * a1 + tailDiv255(second)));
    else return T(tailDiv65025(c1 * a1 * firstShare<type, T>(a2) + second));
}

struct Kernels {
    using Element = T;

    template <AlphaType type> static void pixels(int64_t length, T* dst, const T* src1, const T* src2) {
        const auto kernel = [](Colours first, Colours second) KRO_INLINE_LAMBDA {
            return composedPixels<type>(first, second);
        };
        // Pixels come in fours, so a row never leaves samples for the tail formulas.
        mapRow<16>(kernel, length, dst, src1, src2);
    }

    template <AlphaType type> static void alphas(int64_t length, T* dst, const T* a1, const T* a2) {
        unsignedAlphas<type>(length, dst, a1, a2);
    }

    template <AlphaType type>
    static void plane(int64_t length, T* dst, const T* c1, const T* a1, const T* c2, const T* a2) {
        const auto kernel = [](Colours c1, Colours a1, Colours c2, Colours a2) KRO_INLINE_LAMBDA {
            return composed<type>(c1, widen<uint16_t>(a1), c2, widen<uint16_t>(a2));
        };
        const int64_t body = bodyOf<type>(length);
        mapRow<16>(kernel, body, dst, c1, a1, c2, a2);
        // Seven samples make a body of four and a tail of three. Types with two factors have no
        // tail, as their body is the full length.
        if constexpr (!hasTwoFactors(type))
            for (int64_t i = body; i < length; ++i) dst[i] = composedInTail<type>(c1[i], a1[i], c2[i], a2[i]);
    }

    template <AlphaType type, Layout layout>
    static void constant(int64_t length, T* dst, const T* c1, T a1, const T* c2, T a2) {
        const auto kernel = [=](Colours c1, Colours c2) KRO_INLINE_LAMBDA {
            return composed<type>(c1, a1, c2, a2);
        };
        const auto blend = [=](Colours c1, Colours c2) KRO_INLINE_LAMBDA {
            return overOpaque(c1, a1, c2);
        };
        const int64_t body = bodyOf<type>(length);
        if (type == AlphaOver && a2 == fullOpacity<T>) mapRow<16>(blend, body, destinationIn<layout>(dst), c1, c2);
        else mapRow<16>(kernel, body, destinationIn<layout>(dst), c1, c2);
        // A layout that keeps alpha has rows of whole pixels, which the body covers; this loop
        // writes to dst directly and would not spare the alphas.
        if constexpr (!hasTwoFactors(type) && !layout.keepsAlpha())
            for (int64_t i = body; i < length; ++i) dst[i] = composedInTail<type>(c1[i], a1, c2[i], a2);
    }
};

}  // namespace

KRO_EXPORT_COMPOSITION(8u, Kernels)
KRO_EXPORT_COMPOSITION_LAYOUTS(8u, Kernels)

}  // namespace q6::alpha
