// Rows copied past the caches. A streamed store writes a line to memory without reading it first, and drives nothing
// out of the caches; but whoever reads the line next waits for memory, so it pays only for what would not stay there.
#pragma once

#include <algorithm>

#include "core/core.h"
#include "frame/image.h"
#include "kernels/row/copy_short.h"

namespace q6 {

inline constexpr int cacheLine = 64;
using CacheLine = Lanes<uint8_t, cacheLine>;

inline int bytesBeforeLine(const void* p) { return int((0 - uintptr_t(p)) % cacheLine); }

// Rows that streamed registers may go to. In short ones too many lines are shared with the gaps.
inline constexpr int shortestStreamed = 16 * cacheLine;  // bytes
template <class T> bool canStreamTo(Rows<T> dst) { return uintptr_t(dst.first) % 16 == 0 && dst.step % 16 == 0; }

// Whether a source and a destination of so many bytes each are more than the caches keep.
inline bool outgrowCaches(int64_t bytes) {
    constexpr int32_t leastCache = 1 << 20;   // smaller images are not worth the question
    constexpr int32_t mostForOne = 32 << 20;  // large processors report what all their cores have together
    int32_t cache = 0;
    if (bytes < leastCache / 2 || kroGetMaxCacheSizeB(&cache) != 0) return false;
    return bytes >= std::min(cache, mostForOne) / 2;
}

// Regions that need not be asked for ahead of time, where that costs next to nothing. Others may be strips or tiles,
// which come from as far away as the image that they are part of.
inline constexpr int64_t nearBytes = 16 << 10;  // Transpose_8u_C1R with BENCH_SIZE=64x64 shows it

// The two ways of a line. Streamed ones lie at multiples of 16 bytes.
struct Cached {
    KRO_INLINE static CacheLine load(const void* from) { return CacheLine::load(from); }
    KRO_INLINE static void store(void* to, CacheLine line) { line.store(to); }
};
struct Streamed {
    KRO_INLINE static CacheLine load(const void* from) {
        return eachRegister<CacheLine>([=](int i)
                                           KRO_INLINE_LAMBDA { return _mm_stream_load_si128((__m128i*)from + i); });
    }
    template <class T, int N> KRO_INLINE static void store(void* to, Lanes<T, N> lanes) {
#pragma GCC unroll 4
        for (int i = 0; i < lanes.registers; ++i) _mm_stream_si128((__m128i*)to + i, (__m128i)lanes.r[i]);
    }

    // Streamed accesses keep no order with others. A function ends in one of these, so that its caller never knows.
    static void finishStores() { _mm_sfence(); }
    static void finishLoadsAndStores() { _mm_mfence(); }
};

// The cache lines that a row at a multiple of 16 bytes has to itself. Others cannot be streamed: half a line would go
// to memory and come back for the rest.
class WholeLines {
public:
    WholeLines(const void* row, int64_t bytes)
        : first(uintptr_t(row) + bytesBeforeLine(row)),
          size((uintptr_t(row) + bytes) / cacheLine * cacheLine - first) {}

    // Streams a register or more if it lies in them, else stores it as usual.
    template <class T, int N> KRO_INLINE void put(T* to, Lanes<T, N> lanes) const {
        if (uintptr_t(to) - first < size) Streamed::store(to, lanes);
        else lanes.store(to);
    }

private:
    uintptr_t first, size;
};

// Copies whole lines from byte `head` on in the given ways, and what lies before and behind them as usual. With the
// distance to the next row of the source it asks for that row ahead of time.
template <class Loads, class Stores>
KRO_INLINE void copyInLines(uint8_t* to, const uint8_t* from, int64_t bytes, int64_t head, int64_t toNext = 0) {
    int64_t done = std::min(head, bytes);
    copyShort(to, from, done);
    for (; bytes - done >= cacheLine; done += cacheLine) {
        if (toNext) __builtin_prefetch(rowBelow(from + done, toNext));
        Stores::store(to + done, Loads::load(from + done));
    }
    copyShort(to + done, from + done, bytes - done);
}

KRO_INLINE void streamRow(uint8_t* to, const uint8_t* from, int64_t bytes, int64_t toNext = 0) {
    copyInLines<Cached, Streamed>(to, from, bytes, bytesBeforeLine(to), toNext);
}

}  // namespace q6
