// Functions of bytes, as tables: there are no more than 256 results to compute for a call.
#pragma once

#include "frame/image.h"
#include "simd/lanes.h"

namespace q6 {

// compute(bytes) gives the results for 16 bytes.
template <class Compute> KRO_INLINE void fillTable(uint8_t (&table)[256], Compute compute) {
    const __m128i first = _mm_setr_epi8(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15);
    for (int i = 0; i < 256; i += 16) {
        const auto bytes = eachRegister<Lanes<uint8_t, 16>>([&](int) KRO_INLINE_LAMBDA { return first; }) + uint8_t(i);
        compute(bytes).store(table + i);
    }
}

// dst = table[src]. Sizes are in pixels for AC4, else in elements.
template <Layout layout>
void lookUp(Size2DL size, Rows<uint8_t> dst, Rows<const uint8_t> src, const uint8_t (&table)[256]) {
    constexpr uint64_t alpha = layout.keepsAlpha() ? 0xFF000000FF000000 : 0;
    forEachRow({size.width * (alpha ? 4 : 1), size.height}, [&](int64_t length, uint8_t* to, const uint8_t* from) {
        int64_t i = 0;
        for (; i + 8 <= length; i += 8) {
            uint64_t results = 0;
#pragma GCC unroll 8
            for (int byte = 7; byte >= 0; --byte) results = results << 8 | table[from[i + byte]];
            if (alpha) results ^= (results ^ load((const uint64_t*)(to + i))) & alpha;
            store((uint64_t*)(to + i), results);
        }
        for (; i < length; ++i)
            if (!alpha || i % 4 < 3) to[i] = table[from[i]];
    }, dst, src);
}

}  // namespace q6
