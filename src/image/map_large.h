// mapImage for kernels so short that memory sets their pace: results that outgrow the caches are streamed past them,
// and parts of wider images ask for their next row ahead of time.
#pragma once

#include <utility>

#include "image/layout/streaming.h"
#include "kernels/map_image.h"
#include "simd/prefetch.h"

namespace q6 {
namespace map {

// A row that begins at a multiple of 16 bytes. Its last step may not.
template <int N, class T> struct StreamedDestination : Destination<N, T> {
    KRO_INLINE void put(int64_t i, Lanes<T, N> lanes) const {
        if (uint64_t(i) % N == 0) Streamed::store(this->row + i, lanes);
        else lanes.store(this->row + i);
    }
};

template <class T, class U> bool beginsAt(const T* first, Rows<U> rows) { return (const void*)rows.first == first; }
template <class T, class U, int channels> bool beginsAt(const T* first, const PixelRows<channels, U>& pixels) {
    return beginsAt(first, pixels.rows);
}
template <class T, class U> bool beginsAt(const T*, const Repeated<U>&) { return false; }

// In place a line is in the cache when it is written.
template <class T, class... From> bool isWorthStreaming(Size2DL size, Rows<T> dst, const From&... from) {
    if (uintptr_t(dst.first) % 16 != 0 || dst.step % 16 != 0 || (beginsAt(dst.first, from) || ...)) return false;
    return outgrowCaches(size.width * int64_t(sizeof(T)) * size.height);
}

template <int N, class T> KRO_INLINE void ask(const T* row, int64_t i) { prefetch<N * sizeof(T)>(row + i); }
template <int N, int channels, class T> KRO_INLINE void ask(Pixels<channels, T> pixels, int64_t i) {
    if (pixels.advance > 0) prefetch<N * channels * sizeof(T)>(pixels.row + i * pixels.advance);
}
template <int N, class T> KRO_INLINE void ask(const Repeated<T>&, int64_t) {}

// The processor sees the next lines of a row coming, but not the next row, so each step asks for what lies below it.
template <class To, class Ask> struct AskingDestination : To {
    Ask askBelow;
    template <class L> KRO_INLINE void put(int64_t i, L lanes) const {
        askBelow(i);
        To::put(i, lanes);
    }
};

// The sources come by value: what is stored could change others, so each step would read them again.
template <int N, bool streams, class Kernel, class T, class... From>
[[gnu::noinline]] void mapAhead(Kernel kernel, int64_t length, int64_t height, Rows<T> dst, const From... from) {
    using To = std::conditional_t<streams, StreamedDestination<N, T>, Destination<N, T>>;
    if (areGapless(length, dst, from...)) length *= std::exchange(height, 1);
    if (length < N) return;  // never, but the compiler leaves out what short rows need
    for (int64_t y = 0; y < height; ++y) {
        const int64_t below = std::min(y + 1, height - 1);
        const auto askBelow = [&](int64_t i) KRO_INLINE_LAMBDA {
            if constexpr (!streams) ask<N>(dst.row(below), i);
            else if (below == y) return;  // always in whole images, which are one row
            (ask<N>(rowOf(from, below), i), ...);
        };
        run<N>(kernel, length, AskingDestination<To, decltype(askBelow)>{{dst.row(y)}, askBelow},
               source<N>(rowOf(from, y))...);
    }
    if constexpr (streams) Streamed::finishStores();
}

// Short rows would leave too many lines half written, or ask for too many that they do not need.
template <class T> KRO_INLINE bool isLarge(Size2DL size) {
    const int64_t rowBytes = size.width * int64_t(sizeof(T));
    return rowBytes * size.height >= 1 << 20 && rowBytes >= 1024;
}

// Whether a large region was worth more than mapImage, and is done. The size comes as two numbers: for one struct,
// small regions would wait as well while it is put together.
template <int N, class Kernel, class T, class... From>
[[gnu::noinline]] bool mapIfWorth(Kernel kernel, int64_t width, int64_t height, Rows<T> dst, const From&... from) {
    if (isWorthStreaming({width, height}, dst, from...)) mapAhead<N, true>(kernel, width, height, dst, from...);
    else if (!areGapless(width, dst, from...)) mapAhead<N, false>(kernel, width, height, dst, from...);
    else return false;
    return true;
}

}  // namespace map

// The size is in elements of the destination, all of which are written.
template <int N, class Kernel, class T, class... From>
KRO_INLINE void mapLarge(Kernel kernel, Size2DL size, Rows<T> dst, const From&... from) {
    if (map::isLarge<T>(size) && map::mapIfWorth<N>(kernel, size.width, size.height, dst, from...)) return;
    mapImage<N, C1>(kernel, size, dst, from...);
}

// The same in place of mapShared. AC4 reads its destination, and so is left to it.
template <class Kernel, Layout layout, class T, class... From>
KRO_INLINE void mapLargeShared(Size2D size, Rows<T> dst, const From&... from) {
    if constexpr (!layout.keepsAlpha()) {
        const auto [width, height] = sharedSize<layout>(size);
        if (map::isLarge<T>({width, height}) && map::mapIfWorth<16 / sizeof(T)>(Kernel(), width, height, dst, from...))
            return;
    }
    mapShared<Kernel, layout>(size, dst, from...);
}

}  // namespace q6
