// A few bytes copied and loaded, kept inline: rows of borders, strips and small regions are too short for a call.
#pragma once

#include <utility>

#include "simd/lanes.h"

namespace q6 {

// Any number of bytes, right and fastest for fewer than about 256. The two ranges may be the same.
KRO_INLINE void copyShort(void* to, const void* from, int64_t bytes) {
    char* const d = (char*)to;
    const char* const s = (const char*)from;
    const auto copyEnds = [=](auto first) KRO_INLINE_LAMBDA {  // the first and the last bytes, which may overlap
        auto last = first;
        __builtin_memcpy(&first, s, sizeof first);
        __builtin_memcpy(&last, s + bytes - sizeof last, sizeof last);
        __builtin_memcpy(d, &first, sizeof first);
        __builtin_memcpy(d + bytes - sizeof last, &last, sizeof last);
    };
    if (bytes > 16) {
        using Sixteen = Lanes<uint8_t, 16>;
        const Sixteen last = Sixteen::load(s + bytes - 16);
        for (int64_t i = 0; i < bytes - 16; i += 16) Sixteen::load(s + i).store(d + i);
        last.store(d + bytes - 16);
    } else if (bytes >= 8) {
        copyEnds(uint64_t());
    } else if (bytes >= 4) {
        copyEnds(uint32_t());
    } else if (bytes >= 2) {
        copyEnds(uint16_t());
    } else if (bytes == 1) {
        *d = *s;
    }
}

// 1 to 15 bytes, then zeros.
KRO_INLINE __m128i loadFew(const void* from, int64_t bytes) {
    const auto ends = [=](auto first) KRO_INLINE_LAMBDA {  // the first and the last bytes, which may overlap
        auto last = first;
        __builtin_memcpy(&first, from, sizeof first);
        __builtin_memcpy(&last, (const char*)from + bytes - sizeof last, sizeof last);
        return std::pair<uint64_t, uint64_t>(first, last);
    };
    if (bytes >= 8) {
        const auto [first, last] = ends(uint64_t());
        return _mm_set_epi64x((long long)(last >> (8 * (15 - bytes)) >> 8), (long long)first);
    }
    const int64_t size = bytes >= 4 ? 4 : bytes >= 2 ? 2 : 1;
    const auto [first, last] = size == 4 ? ends(uint32_t()) : size == 2 ? ends(uint16_t()) : ends(uint8_t());
    return _mm_cvtsi64_si128((long long)(first | last << (8 * (bytes - size))));
}

// Sixteen bytes, or the `left` that remain of a row. Loads put zeros behind them.
KRO_INLINE Lanes<uint8_t, 16> loadUpTo16(const uint8_t* from, int64_t left) {
    if (left >= 16) return Lanes<uint8_t, 16>::load(from);
    return asLanes<uint8_t>(loadFew(from, left));
}
KRO_INLINE void storeUpTo16(uint8_t* to, Lanes<uint8_t, 16> bytes, int64_t left) {
    if (left >= 16) return bytes.store(to);
    uint8_t all[16];
    bytes.store(all);
    copyShort(to, all, left);
}

}  // namespace q6
