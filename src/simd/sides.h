// The two ends of an order, so that what looks for a minimum and what looks for a maximum are one template.
#pragma once

#include <limits>

#include "simd/lanes.h"

namespace q6 {

// keep(held, next) gives `next` where the two are equal or one is NaN. Searches begin with `worst`, which for floats is
// finite, and cannot get beyond `limit`.
struct Smallest {
    template <class T> static constexpr T worst = std::numeric_limits<T>::max();
    template <class T> static constexpr T limit = std::numeric_limits<T>::lowest();
    template <class T> KRO_INLINE static bool isBetter(T a, T b) { return a < b; }
    template <class T> KRO_INLINE static T keep(T held, T next) { return held < next ? held : next; }
    template <class T, int N> KRO_INLINE static Lanes<T, N> keep(Lanes<T, N> held, Lanes<T, N> next) {
        return minimum(held, next);
    }
};
struct Largest {
    template <class T> static constexpr T worst = std::numeric_limits<T>::lowest();
    template <class T> static constexpr T limit = std::numeric_limits<T>::max();
    template <class T> KRO_INLINE static bool isBetter(T a, T b) { return a > b; }
    template <class T> KRO_INLINE static T keep(T held, T next) { return held > next ? held : next; }
    template <class T, int N> KRO_INLINE static Lanes<T, N> keep(Lanes<T, N> held, Lanes<T, N> next) {
        return maximum(held, next);
    }
};

}  // namespace q6
