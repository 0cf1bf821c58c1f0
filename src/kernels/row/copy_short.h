// Copies of a few bytes, kept inline: rows of borders, strips and small regions are too short for a call.
#pragma once

#include "simd/lanes.h"

namespace q6 {

// Any number of bytes, right and fastest for fewer than about 256. The two ranges may be the same.
KRO_INLINE void copyShort(void* to, const void* from, int64_t bytes) {
    char* const d = (char*)to;
    const char* const s = (const char*)from;
    const auto copyEnds = [=](auto first) KRO_INLINE_LAMBDA {   // the first and the last bytes, which may overlap
        auto last = first;
        __builtin_memcpy(&first, s, sizeof first);
        __builtin_memcpy(&last, s + bytes - sizeof last, sizeof last);
        __builtin_memcpy(d, &first, sizeof first);
        __builtin_memcpy(d + bytes - sizeof last, &last, sizeof last);
    };
    if (bytes > 16) {
        const __m128i last = _mm_loadu_si128((const __m128i*)(s + bytes - 16));
        for (int64_t i = 0; i < bytes - 16; i += 16) _mm_storeu_si128((__m128i*)(d + i), _mm_loadu_si128((const __m128i*)(s + i)));
        _mm_storeu_si128((__m128i*)(d + bytes - 16), last);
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

}  // namespace q6
