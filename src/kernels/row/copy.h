// Rows of pixels copied and filled. Only the size of a pixel matters, not what it holds.
#pragma once

#include <kro/types.h>

#include "kernels/row/copy_short.h"
#include "simd/bytes.h"
#include "simd/few.h"

namespace q6 {

// The two rows may be the same.
template <class P> KRO_INLINE void copyRow(P* to, const P* from, int64_t count) {
    const int64_t bytes = count * int64_t(sizeof(P));
    if (bytes <= 64) copyShort(to, from, bytes);
    else __builtin_memmove(to, from, size_t(bytes));
}

// Calls step(x) for every N pixels of a row, the last time for the N that end it, some of them again. In rows that are
// shorter it calls each(x) for every pixel.
template <int N, class Step, class Each> KRO_INLINE void inSteps(int64_t count, Step step, Each each) {
    if (count < N) {
        for (int64_t x = 0; x < count; ++x) each(x);
        return;
    }
    for (int64_t x = 0; x < count - N; x += N) step(x);
    step(count - N);
}

// A pixel's bytes from a register's low end on.
template <class P> KRO_INLINE auto bytesOfPixel(const P* pixel) {
    if constexpr (sizeof(P) >= 16) return Bytes<sizeof(P)>::load(pixel);
    else return Bytes<16>{{loadLow<sizeof(P)>(pixel)}};
}

// One pixel to fill rows with. Worth keeping while many rows get the same one.
template <class P> class Filling {
public:
    KRO_INLINE explicit Filling(const P* pixel) {  // reads one pixel
        pattern = moved<period>(bytesOfPixel(pixel), [](int i) { return i % int(sizeof(P)); });
    }

    KRO_INLINE void fill(P* row, int64_t count) const {
        char* const to = (char*)row;
        const int64_t bytes = count * int64_t(sizeof(P));
        if (bytes >= 256) fillLong(to, bytes);
        else if (bytes >= 16) fillOn(to, to + bytes, pattern, last());
        else fillFew(to, bytes);
    }

private:
    // Whole pixels in whole registers. A row therefore ends as the pattern does.
    static constexpr int period = 48 % sizeof(P) == 0 ? 48 : sizeof(P);
    static_assert(period % 16 == 0);
    Bytes<period> pattern;

    KRO_INLINE __m128i last() const { return pattern.r[pattern.registers - 1]; }

    KRO_INLINE static void fillOn(char* to, char* end, const Bytes<period>& pattern, __m128i last) {
        const auto put = [](char* at, __m128i bytes) KRO_INLINE_LAMBDA {
            _mm_storeu_si128((__m128i*)at, bytes);
        };
        for (; end - to > period; to += period) pattern.store(to);
#pragma GCC unroll 3
        for (int i = 0; i < pattern.registers - 1; ++i)
            if (end - to > 16 * (i + 1)) put(to + 16 * i, pattern.r[i]);
        put(end - 16, last);
    }

    // Fewer than sixteen bytes: the pattern's first ones and its last ones, which may overlap.
    KRO_INLINE void fillFew(char* to, int64_t bytes) const {
        const auto ends = [=](auto first, auto last) KRO_INLINE_LAMBDA {
            __builtin_memcpy(to, &first, sizeof first);
            __builtin_memcpy(to + bytes - sizeof last, &last, sizeof last);
        };
        const __m128i first = pattern.r[0], last = this->last();
        if (bytes >= 8) ends(_mm_cvtsi128_si64(first), _mm_extract_epi64(last, 1));
        else if (bytes >= 4) ends(_mm_cvtsi128_si32(first), _mm_extract_epi32(last, 3));
        else if (bytes >= 2) ends(uint16_t(_mm_extract_epi16(first, 0)), uint16_t(_mm_extract_epi16(last, 7)));
        else if (bytes == 1) *to = char(_mm_extract_epi8(first, 0));
    }

    // Equal bytes, zeros above all, are best left to the C library, which knows the processor. Other rows are worth
    // aligned stores: after the first one the pattern goes on from the next aligned address.
    [[gnu::noinline]] void fillLong(char* to, int64_t bytes) const {
        __m128i differences = _mm_setzero_si128();
        for (const __m128i part : pattern.r) differences |= part ^ _mm_shuffle_epi8(pattern.r[0], _mm_setzero_si128());
        if (_mm_testz_si128(differences, differences)) {
            __builtin_memset(to, _mm_extract_epi8(pattern.r[0], 0), size_t(bytes));
            return;
        }
        char twice[2 * period];
        pattern.store(twice);
        pattern.store(twice + period);
        _mm_storeu_si128((__m128i*)to, pattern.r[0]);
        const int stored = 16 - int(uintptr_t(to) % 16);
        fillOn(to + stored, to + bytes, Bytes<period>::load(twice + stored), last());
    }
};

template <class P> KRO_INLINE void fillRow(P* row, int64_t count, const P* pixel) {
    Filling<P>(pixel).fill(row, count);
}

// The same for callers that have not checked their arguments. Integers are filled in with the value first, all other
// elements with the value last.
template <class T> StatusCode krosCopy(const T* src, T* dst, int len) {
    if (!src || !dst) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    copyRow(dst, src, len);
    return StatusOk;
}
template <class T> StatusCode krosSet(T* dst, int len, T value) {
    if (!dst) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    fillRow(dst, len, &value);
    return StatusOk;
}
template <class T> StatusCode krosSet(T value, T* dst, int len) { return krosSet(dst, len, value); }
template <class T> StatusCode krosZero(T* dst, int len) { return krosSet(dst, len, T()); }

}  // namespace q6
