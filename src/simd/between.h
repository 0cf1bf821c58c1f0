// Linear interpolation, and loads of the neighbours that it mixes.
#pragma once

#include "simd/few.h"
#include "simd/joined.h"

namespace q6 {

// Of numbers or lanes. The other order, from * (1 - fraction) + to * fraction, has other bits.
template <class V> KRO_INLINE V between(V from, V to, V fraction) { return from + (to - from) * fraction; }

// Two neighbouring elements from each of two places.
template <class T> KRO_INLINE Lanes<float, 4> loadTwoPairs(const T* first, const T* second) {
    if constexpr (std::is_same_v<T, float>) {
        return asLanes<float>(loadHalves(first, second));
    } else {
        const auto narrow = eachRegister<Lanes<T, 16 / sizeof(T)>>([&](int) KRO_INLINE_LAMBDA {
            if constexpr (sizeof(T) == 1) return _mm_insert_epi16(loadLow<2>(first), load((const int16_t*)second), 1);
            else return _mm_insert_epi32(loadLow<4>(first), load((const int32_t*)second), 1);
        });
        return firstLanes<4>(toFloat(narrow));
    }
}

}  // namespace q6
