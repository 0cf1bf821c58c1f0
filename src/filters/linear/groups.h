// The order in which wide pieces of 32f add their products. It differs by channels and by taps, and callers see it.
#pragma once

#include "simd/lanes.h"

namespace q6 {

struct NoSum {};
template <class Values> KRO_INLINE Values operator+(Values value, NoSum) { return value; }

// Three channels add the first four of six to eight taps, and then these.
template <int taps, class Sum, class Product> KRO_INLINE auto addAfterFour(Sum four, Product p) {
    const auto six = (four + p(4)) + p(5);
    if constexpr (taps == 6) return six;
    else if constexpr (taps == 7) return six + p(6);
    else return six + (p(6) + p(7));
}

// Adds the products p(0), p(1) and so on of up to eight taps in one kernel row to the sum so far, if there is one.
template <int channels, int taps, class Sum, class Product> KRO_INLINE auto addGroup(Sum sum, Product p) {
    if constexpr (taps == 1) return p(0) + sum;
    else if constexpr (taps == 2) return (p(0) + sum) + p(1);
    else if constexpr (channels == 1) {
        if constexpr (taps == 3) return (p(0) + sum) + (p(1) + p(2));
        else {
            const auto four = (p(0) + p(3)) + (p(1) + p(2));
            if constexpr (taps == 4) return four + sum;
            else if constexpr (taps == 5) return (p(4) + sum) + four;
            else if constexpr (taps == 6) return ((four + p(4)) + p(5)) + sum;
            else if constexpr (taps == 7) return ((four + p(4)) + p(5)) + (p(6) + sum);
            else return ((four + p(4)) + p(5)) + (p(6) + (p(7) + sum));
        }
    } else if constexpr (channels == 3) {
        if constexpr (taps == 3) return (p(0) + sum) + (p(1) + p(2));
        else if constexpr (taps == 5) return (((p(0) + sum) + p(4)) + p(3)) + (p(1) + p(2));
        else {
            const auto four = ((p(0) + sum) + p(3)) + (p(1) + p(2));
            if constexpr (taps == 4) return four;
            else return addAfterFour<taps>(four, p);
        }
    } else {
        if constexpr (taps == 3) return ((p(0) + sum) + p(1)) + p(2);
        else if constexpr (taps == 4) return ((p(0) + sum) + p(1)) + (p(2) + p(3));
        else {
            const auto four = ((p(0) + p(1)) + (p(2) + p(3))) + sum;
            if constexpr (taps == 5) return four + p(4);
            else if constexpr (taps == 6) return four + (p(4) + p(5));
            else if constexpr (taps == 7) return (four + p(6)) + (p(4) + p(5));
            else return ((four + p(7)) + p(6)) + (p(4) + p(5));
        }
    }
}

}  // namespace q6
