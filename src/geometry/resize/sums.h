// The orders in which weighted taps are added. Callers compare bits, so each is part of the result.
#pragma once

#include "simd/array_of.h"
#include "simd/between.h"
#include "simd/lanes.h"

namespace q6::resize {

// Where a pixel lies. Of one channel, the last (width mod 4) columns of an interior are its rest.
enum class Zone { interior, rest, frame };

template <int channels, Zone zone, class V> KRO_INLINE V sumAlongRow(const std::array<V, 4>& t) {
    if constexpr (zone == Zone::frame || (channels == 1 && zone == Zone::interior))
        return (t[0] + t[1]) + (t[2] + t[3]);
    else if constexpr (channels <= 2) return (t[0] + t[2]) + (t[1] + t[3]);
    else return (t[1] + t[2]) + (t[3] + t[0]);
}

template <Zone, class V> KRO_INLINE V sumDownColumn(const std::array<V, 4>& t) { return (t[0] + t[1]) + (t[2] + t[3]); }

template <Zone zone, class V> KRO_INLINE V sumDownColumn(const std::array<V, 6>& t) {
    const V firstFour = (t[0] + t[1]) + (t[2] + t[3]);
    if constexpr (zone == Zone::frame) return (firstFour + t[4]) + t[5];
    else return firstFour + (t[4] + t[5]);
}

// Eight taps or more on the way to integers, of which tap(k) gives one.
template <class Tap> KRO_INLINE auto sumInFours(int64_t taps, Tap tap) {
    auto sum = (tap(0) + tap(1)) + (tap(2) + tap(3));
    int64_t k = 4;
#pragma GCC unroll 2
    for (; k + 4 <= taps; k += 4) sum = (sum + (tap(k) + tap(k + 1))) + (tap(k + 2) + tap(k + 3));
    return k < taps ? (sum + tap(k)) + tap(k + 1) : sum;
}

template <Zone, class V, size_t taps> KRO_INLINE V sumDownColumn(const std::array<V, taps>& t) {
    return sumInFours(taps, [&](int64_t k) KRO_INLINE_LAMBDA { return t[k]; });
}

template <int channels, Zone zone, class V> KRO_INLINE V sumAlongRow(const std::array<V, 6>& t) {
    if constexpr (channels == 1) {
        if constexpr (zone == Zone::frame) return ((((t[0] + t[5]) + t[1]) + t[4]) + t[2]) + t[3];
        else if constexpr (zone == Zone::rest) return ((t[0] + t[4]) + t[2]) + ((t[1] + t[5]) + t[3]);
        else return ((t[0] + t[4]) + (t[1] + t[5])) + (t[2] + t[3]);
    } else if constexpr (channels == 2 && zone != Zone::frame) {
        return ((t[0] + t[2]) + t[4]) + ((t[1] + t[3]) + t[5]);
    } else {
        return sumDownColumn<zone>(t);
    }
}

}  // namespace q6::resize
