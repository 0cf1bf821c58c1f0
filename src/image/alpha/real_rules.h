// The rules of 16s, 32s and 32u that are computed in floating point. Every product and sum stands in its binding order.
#pragma once

#include "image/alpha/by_channels.h"

namespace q6::alpha {

// The other types are computed in integers.
constexpr bool isComputedInReals(AlphaType type) {
    return !isPremultiplied(type) || isOneOf(type, AlphaAtopPremul, AlphaXorPremul);
}
// Whether such a colour is limited to the element's range; the others only leave it with negative alphas.
constexpr bool isLimited(AlphaType type) { return isPremultiplied(type) || type == AlphaPlus; }

// Floats for 16-bit elements, doubles for 32-bit ones.
template <class T, int N> KRO_INLINE auto asReals(Lanes<T, N> a) {
    return widen<std::conditional_t<sizeof(T) == 2, float, double>>(a);
}

template <AlphaType type, Grouping grouping, class T, int N>
KRO_INLINE auto realColour(Lanes<T, N> colours1, Lanes<T, N> alphas1, Lanes<T, N> colours2, Lanes<T, N> alphas2) {
    const auto c1 = asReals(colours1), a1 = asReals(alphas1), c2 = asReals(colours2), a2 = asReals(alphas2);
    using Real = typename decltype(c1)::Element;
    constexpr Real perUnit = perOpaque<T, Real>, perSquare = perOpaqueSquared<T, Real>;
    const auto rest1 = uncovered<T>(a1);

    if constexpr (type == AlphaPlus) {
        return (c1 * a1 + c2 * a2) * perUnit;
    } else if constexpr (isPremultiplied(type)) {
        return (c1 * firstShare<type, T>(a2) + c2 * rest1) * perUnit;
    } else if constexpr (grouping == Grouping::weightsFirst || type == AlphaXor) {
        if constexpr (type == AlphaOver) return (c1 * a1 + c2 * (rest1 * perUnit * a2)) * perUnit;
        else if constexpr (!showsSecond(type)) return c1 * (a1 * perSquare * firstShare<type, T>(a2));
        else return (c1 * (a1 * firstShare<type, T>(a2)) + c2 * (rest1 * a2)) * perSquare;
    } else {
        if constexpr (type == AlphaOver) return (c1 * a1 + c2 * perUnit * rest1 * a2) * perUnit;
        else if constexpr (!showsSecond(type)) return c1 * perSquare * a1 * firstShare<type, T>(a2);
        else return (c1 * a1 + c2 * rest1) * a2 * perSquare;
    }
}

template <class T, int N> KRO_INLINE auto realXorAlpha(Lanes<T, N> alphas1, Lanes<T, N> alphas2) {
    const auto a1 = asReals(alphas1), a2 = asReals(alphas2);
    return (a1 * uncovered<T>(a2) + a2 * uncovered<T>(a1)) * perOpaque<T, typename decltype(a1)::Element>;
}

// The one product in the alpha of over, in and out.
template <AlphaType type, class T, int N> KRO_INLINE auto realAlphaProduct(Lanes<T, N> a1, Lanes<T, N> a2) {
    if constexpr (type == AlphaOver) return asReals(a2) * uncovered<T>(asReals(a1));
    else return asReals(a1) * firstShare<type, T>(asReals(a2));
}

}  // namespace q6::alpha
