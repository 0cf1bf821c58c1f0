// Fewer elements than fill a register: a pixel, or some neighbours. No byte beyond them is read or written.
//
//     const Lanes<float, 4> colour = loadPixel<float, C3>(rgb);      // the fourth lane is 0
//     storePixel<C3>(to, colour * weight);                           // rounded and saturated to what `to` holds
#pragma once

#include "frame/image.h"
#include "simd/lanes.h"

namespace q6 {

// 1, 2, 3, 4, 6, 8, 12 or 16 bytes at a register's low end, zeros above them.
template <int size> KRO_INLINE __m128i loadLow(const void* from) {
    const char* const p = (const char*)from;
    if constexpr (size == 1) return _mm_cvtsi32_si128(load((const uint8_t*)p));
    else if constexpr (size == 2) return _mm_cvtsi32_si128(load((const uint16_t*)p));
    else if constexpr (size == 3) return _mm_cvtsi32_si128(load((const uint16_t*)p) | uint8_t(p[2]) << 16);
    else if constexpr (size == 4) return _mm_cvtsi32_si128(load((const int32_t*)p));
    else if constexpr (size == 6) return _mm_insert_epi16(loadLow<4>(p), load((const int16_t*)(p + 4)), 2);
    else if constexpr (size == 8) return _mm_cvtsi64_si128(load((const int64_t*)p));
    else if constexpr (size == 12) return _mm_insert_epi32(loadLow<8>(p), load((const int32_t*)(p + 8)), 2);
    else {
        static_assert(size == 16);
        return _mm_loadu_si128((const __m128i*)p);
    }
}
template <int size> KRO_INLINE void storeLow(void* to, __m128i bytes) {
    char* const p = (char*)to;
    if constexpr (size == 1) store((uint8_t*)p, uint8_t(_mm_cvtsi128_si32(bytes)));
    else if constexpr (size == 2) store((uint16_t*)p, uint16_t(_mm_cvtsi128_si32(bytes)));
    else if constexpr (size == 4) store((int32_t*)p, _mm_cvtsi128_si32(bytes));
    else if constexpr (size == 8) store((int64_t*)p, _mm_cvtsi128_si64(bytes));
    else if constexpr (size == 16) _mm_storeu_si128((__m128i*)p, bytes);
    else {
        static_assert(size == 3 || size == 6 || size == 12);
        storeLow<size / 3 * 2>(p, bytes);
        if constexpr (size == 3) store((uint8_t*)(p + 2), uint8_t(_mm_extract_epi8(bytes, 2)));
        else if constexpr (size == 6) store((uint16_t*)(p + 4), uint16_t(_mm_extract_epi16(bytes, 2)));
        else store((int32_t*)(p + 8), _mm_extract_epi32(bytes, 2));
    }
}

// Eight bytes from each of two places.
KRO_INLINE __m128i loadHalves(const void* low, const void* high) {
    return _mm_unpacklo_epi64(loadLow<8>(low), loadLow<8>(high));
}

// `count` neighbouring elements in a type that is at least as wide, in N lanes; the lanes after them are 0.
template <class To, int N, int count = N, class T> KRO_INLINE Lanes<To, N> loadWidened(const T* from) {
    static_assert(sizeof(To) >= sizeof(T) && count <= N);
    constexpr int perRegister = Lanes<To, N>::perRegister, whole = count / perRegister, rest = count % perRegister;
    const auto widened = [](__m128i low) KRO_INLINE_LAMBDA {
        const auto narrow = asLanes<T>(low);
        if constexpr (sizeof(T) == 1 && sizeof(To) >= 4) {  // one instruction, which can also do the loading
            const auto integers =
                asLanes<int32_t>(std::is_signed_v<T> ? _mm_cvtepi8_epi32(low) : _mm_cvtepu8_epi32(low));
            if constexpr (std::is_same_v<To, float>) return (__m128i)toFloat(integers).r[0];
            else if constexpr (sizeof(To) == 4) return (__m128i)integers.r[0];
            else return (__m128i)widen<To>(integers).r[0];
        } else {
            return (__m128i)widen<To>(narrow).r[0];
        }
    };
    return eachRegister<Lanes<To, N>>([&](int i) KRO_INLINE_LAMBDA {
        if (i < whole) return widened(loadLow<perRegister * sizeof(T)>(from + i * perRegister));
        if constexpr (rest > 0)
            if (i == whole) return widened(loadLow<rest * sizeof(T)>(from + i * perRegister));
        return _mm_setzero_si128();
    });
}

// Stores the first `count` of four lanes. Floats become integers in the current rounding mode, and must fit in 32 bits
// then; integers saturate.
template <int count, class T, class From> KRO_INLINE void storeNarrowed(T* to, Lanes<From, 4> values) {
    if constexpr (std::is_same_v<T, From>) {
        constexpr int size = count * sizeof(T);
        storeLow<(size < 16 ? size : 16)>(to, (__m128i)values.r[0]);
        if constexpr (size > 16) storeLow<size - 16>((char*)to + 16, (__m128i)values.r[1]);
    } else if constexpr (std::is_same_v<T, float>) {
        storeNarrowed<count>(to, toFloat(values));
    } else if constexpr (std::is_same_v<T, double>) {
        storeNarrowed<count>(to, widen<double>(values));
    } else if constexpr (std::is_floating_point_v<From>) {
        storeNarrowed<count>(to, roundToInt(values));
    } else {
        const auto repeated =
            eachRegister<Lanes<From, 16 / sizeof(T)>>([&](int) KRO_INLINE_LAMBDA { return values.r[0]; });
        storeLow<count * sizeof(T)>(to, (__m128i)saturate<T>(repeated).r[0]);
    }
}

// The channels that a layout writes, in four lanes: with AC4, alpha is neither read nor written.
template <class To, Layout layout, class T> KRO_INLINE Lanes<To, 4> loadPixel(const T* pixel) {
    return loadWidened<To, 4, layout.written>(pixel);
}
template <Layout layout, class T, class From> KRO_INLINE void storePixel(T* pixel, Lanes<From, 4> channels) {
    storeNarrowed<layout.written>(pixel, channels);
}

}  // namespace q6
