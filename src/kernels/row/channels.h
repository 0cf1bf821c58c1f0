// Rows whose pixels have different channels: some of them copied, one repeated, all of them split or joined.
//
// P and Q are whole pixels of either row, whatever they hold. Where only some channels are meant, the pointers lead to
// the first of these, and nothing before it or behind the last one is touched.
#pragma once

#include "frame/image.h"
#include "kernels/row/copy.h"

namespace q6 {

// What happens to the bytes of a pixel that a kernel does not set, such as its alpha, if there are any: it may store
// them back, which is faster but would undo what another thread writes there meanwhile.
enum class Others { none, storedBack, untouched };

// Copies the first `size` bytes of every pixel.
template <int size, Others others, class P, class Q> KRO_INLINE void copyParts(P* to, const Q* from, int64_t count) {
    const auto each = [=](int64_t x) KRO_INLINE_LAMBDA {
        __builtin_memcpy((void*)(to + x), from + x, size);
    };
    if constexpr (sizeof(P) == size || others == Others::storedBack) {
        constexpr int step = (size % 3 ? 16 : 48) / size;
        constexpr int toSize = (step - 1) * sizeof(P) + size, fromSize = (step - 1) * sizeof(Q) + size;
        constexpr auto source = [](int i) {
            const int pixel = i / int(sizeof(P)), byte = i % int(sizeof(P));
            return byte < size ? pixel * int(sizeof(Q)) + byte : -1;
        };
        inSteps<step>(
            count,
            [=](int64_t x) KRO_INLINE_LAMBDA {
                const auto pixels = Bytes<fromSize>::load(from + x);
                if constexpr (sizeof(P) == size) moved<toSize>(pixels, source).store(to + x);
                else movedInto(Bytes<toSize>::load(to + x), pixels, source).store(to + x);
            },
            each);
    } else {
        for (int64_t x = 0; x < count; ++x) each(x);
    }
}

// Every element becomes a pixel of equal channels.
template <class T, int channels> KRO_INLINE void repeatRow(Pixel<T, channels>* to, const T* from, int64_t count) {
    constexpr int bytes = sizeof(T) % 3 ? 16 : 24, step = bytes / sizeof(T);
    inSteps<step>(
        count,
        [=](int64_t x) KRO_INLINE_LAMBDA {
            moved<bytes * channels>(Bytes<bytes>::load(from + x), [](int i) {
                return i / int(sizeof(T)) / channels * int(sizeof(T)) + i % int(sizeof(T));
            }).store(to + x);
        },
        [=](int64_t x) KRO_INLINE_LAMBDA {
            for (int c = 0; c < channels; ++c) store((T*)(to + x) + c, load(from + x));
        });
}

// As many pixels as fill a register for each channel, taken apart: register c holds channel c.
template <class T, int channels> KRO_INLINE Bytes<16 * channels> loadByChannel(const Pixel<T, channels>* from) {
    constexpr int size = sizeof(T);
    const auto pixels = Bytes<16 * channels>::load(from);
    if constexpr (channels == 4) {  // 32-bit pieces of one channel are gathered, then transposed
        const auto pieces = moved<64>(
            pixels, [](int i) { return i / 16 * 16 + i % 4 / size * 4 * size + i % 16 / 4 * size + i % size; });
        return interleaved<uint32_t>(interleaved<uint32_t>(pieces));
    } else {
        return moved<16 * channels>(pixels,
                                    [](int i) { return (i % 16 / size * channels + i / 16) * size + i % size; });
    }
}

// Channel c of every pixel goes to row c.
template <class T, int channels>
KRO_INLINE void splitRow(T* const (&to)[channels], const Pixel<T, channels>* from, int64_t count) {
    inSteps<16 / sizeof(T)>(
        count,
        [&](int64_t x) KRO_INLINE_LAMBDA {
            const auto rows = loadByChannel(from + x);
#pragma GCC unroll 4
            for (int c = 0; c < channels; ++c) Bytes<16>{{rows.r[c]}}.store(to[c] + x);
        },
        [&](int64_t x) KRO_INLINE_LAMBDA {
            for (int c = 0; c < channels; ++c) store(to[c] + x, load((const T*)(from + x) + c));
        });
}

// The reverse: as many pixels from x on, put together from a register of each row.
template <class T, int channels>
KRO_INLINE Bytes<16 * channels> loadJoined(const T* const (&from)[channels], int64_t x) {
    constexpr int size = sizeof(T);
    Bytes<16 * channels> rows;
#pragma GCC unroll 4
    for (int c = 0; c < channels; ++c) rows.r[c] = Bytes<16>::load(from[c] + x).r[0];
    if constexpr (channels == 2) return interleaved<T>(rows);
    else if constexpr (channels == 4) return interleaved<T>(interleaved<T>(rows));
    else return moved<48>(rows, [](int i) { return i / size % 3 * 16 + i / size / 3 * size + i % size; });
}

// Row c becomes channel c.
template <class T, int channels>
KRO_INLINE void joinRows(Pixel<T, channels>* to, const T* const (&from)[channels], int64_t count) {
    inSteps<16 / sizeof(T)>(
        count, [&](int64_t x) KRO_INLINE_LAMBDA { loadJoined(from, x).store(to + x); },
        [&](int64_t x) KRO_INLINE_LAMBDA {
            for (int c = 0; c < channels; ++c) store((T*)(to + x) + c, load(from[c] + x));
        });
}

}  // namespace q6
