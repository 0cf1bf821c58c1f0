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

    using Sixteen = Lanes<uint8_t, 16>;
    KRO_INLINE Sixteen first() const { return asLanes<uint8_t>(pattern.r[0]); }
    KRO_INLINE Sixteen last() const { return asLanes<uint8_t>(pattern.r[pattern.registers - 1]); }

    KRO_INLINE static void fillOn(char* to, char* end, const Bytes<period>& pattern, Sixteen last) {
        for (; end - to > period; to += period) pattern.store(to);
#pragma GCC unroll 3
        for (int i = 0; i < pattern.registers - 1; ++i)
            if (end - to > 16 * (i + 1)) asLanes<uint8_t>(pattern.r[i]).store(to + 16 * i);
        last.store(end - 16);
    }

    // The pattern's first word and its last one, which may overlap.
    template <class Word> KRO_INLINE void fillEnds(char* to, char* end) const {
        store((Word*)to, bitsAs<Word>(first()).get(0));
        store((Word*)end - 1, bitsAs<Word>(last()).get(16 / sizeof(Word) - 1));
    }
    KRO_INLINE void fillFew(char* to, int64_t bytes) const {  // fewer than sixteen
        if (bytes >= 8) fillEnds<uint64_t>(to, to + bytes);
        else if (bytes >= 4) fillEnds<uint32_t>(to, to + bytes);
        else if (bytes >= 2) fillEnds<uint16_t>(to, to + bytes);
        else if (bytes == 1) *to = char(first().get(0));
    }

    // Equal bytes, zeros above all, are best left to the C library, which knows the processor. Other rows are worth
    // aligned stores: after the first one the pattern goes on from the next aligned address.
    [[gnu::noinline]] void fillLong(char* to, int64_t bytes) const {
        const uint8_t byte = first().get(0);
        if (!any(Lanes<uint8_t, period>::load(&pattern) ^ byte)) {
            __builtin_memset(to, byte, size_t(bytes));
            return;
        }
        char twice[2 * period];
        pattern.store(twice);
        pattern.store(twice + period);
        first().store(to);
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
