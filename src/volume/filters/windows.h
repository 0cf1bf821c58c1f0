// What every volume filter is given: the windows of one destination plane, all of them readable memory.
//
//     windows.aim(dst.plane(z), [&](int64_t k) { return src.plane(z + k).first; });
//     mapWindows<16>(windows, [](auto cell) KRO_INLINE_LAMBDA { return maximum(cell(0), cell(1)); });
#pragma once

#include "kernels/row/copy.h"
#include "volume/voxels.h"

namespace q6::volume {

template <class T, class Result = T> struct Windows {
    const T** cells;  // where those of the first window lie: along x first, then y, then z
    Size3DL mask;
    int64_t rowStep;  // of the source
    Size2DL size;
    Rows<Result> dst = {};

    int64_t count() const { return mask.width * mask.height * mask.depth; }
    const T* cellAt(int64_t cell, int64_t x, int64_t y) const { return Rows<const T>{cells[cell], rowStep}.at(x, y); }
    Rows<const T> plane(int64_t k) const { return {cells[k * mask.width * mask.height], rowStep}; }

    // Turns to a destination plane. corner(k) tells where its first window begins in plane k of the mask.
    template <class Corner> void aim(Rows<Result> plane, Corner corner) {
        dst = plane;
        const T** cell = cells;
        for (int64_t k = 0; k < mask.depth; ++k) {
            const Rows<const T> rows = {corner(k), rowStep};
            for (int64_t j = 0; j < mask.height; ++j)
                for (int64_t i = 0; i < mask.width; ++i) *cell++ = rows.at(i, j);
        }
    }
};

template <class T> using OneRegister = Lanes<T, 16 / sizeof(T)>;

[[gnu::noinline]] inline __m128i loadShortRow(const void* from, int64_t bytes) { return loadFew(from, bytes); }

[[gnu::noinline]] inline void storeShortRow(void* to, __m128i row, int64_t bytes) {
    __builtin_memcpy(to, &row, size_t(bytes % 16));
}

// mapWindows for rows that are shorter than its step, and maybe than a register.
template <class T, class Kernel> [[gnu::noinline]] void mapNarrowWindows(const Windows<T> windows, Kernel kernel) {
    const int64_t width = windows.size.width, count = std::min<int64_t>(width, OneRegister<T>::size);
    const int64_t bytes = count * int64_t(sizeof(T));
    for (int64_t y = 0; y < windows.size.height; ++y) {
        for (int64_t next = 0; next < width; next += count) {
            const int64_t x = std::min(next, width - count);
            const OneRegister<T> results = kernel([&](int64_t cell) KRO_INLINE_LAMBDA {
                const T* const from = windows.cellAt(cell, x, y);
                return eachRegister<OneRegister<T>>(
                    [&](int) KRO_INLINE_LAMBDA { return bytes < 16 ? loadShortRow(from, bytes) : loadLow<16>(from); });
            });
            if (bytes == 16) results.store(windows.dst.at(x, y));
            else storeShortRow(windows.dst.at(x, y), (__m128i)results.r[0], bytes);
        }
    }
}

// mapWindows for rows of at least N windows.
template <int N, class T, class Result, class Kernel>
KRO_INLINE void mapWideWindows(const Windows<T, Result> windows, Kernel kernel) {
    const int64_t width = windows.size.width;
    for (int64_t y = 0; y < windows.size.height; ++y) {
        for (int64_t next = 0; next < width; next += N) {
            const int64_t x = std::min(next, width - N);
            const int64_t offset = y * windows.rowStep + x * int64_t(sizeof(T));
            const auto cell = [&](int64_t i) KRO_INLINE_LAMBDA {
                return Lanes<T, N>::load(rowBelow(windows.cells[i], offset));
            };
            kernel(cell).store(windows.dst.at(x, y));
        }
    }
}

// kernel(cell) gives the results of some neighbouring windows, N where rows are long enough; cell(i) gives it cell i of
// each of them.
template <int N, class T, class Kernel> KRO_INLINE void mapWindows(const Windows<T>& windows, Kernel kernel) {
    if (windows.size.width < N) mapNarrowWindows(windows, kernel);
    else mapWideWindows<N>(windows, kernel);
}

// How many windows a kernel is asked for.
template <class Cell> inline constexpr int laneCount = std::invoke_result_t<Cell, int>::size;

}  // namespace q6::volume
