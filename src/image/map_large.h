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
    WholeLines lines;  // without what an overlapping last step writes again
    StreamedDestination(T* row, int64_t length)
        : Destination<N, T>{row}, lines(row, (length % N ? length - N : length) * int64_t(sizeof(T))) {}
    KRO_INLINE void put(int64_t i, Lanes<T, N> lanes) const {
        if (uint64_t(i) % N == 0) lines.put(this->row + i, lanes);
        else lanes.store(this->row + i);
    }
};

template <class T, class U> bool beginsAt(const T* first, Rows<U> rows) { return (const void*)rows.first == first; }
template <class T, class U, int channels> bool beginsAt(const T* first, const PixelRows<channels, U>& pixels) {
    return beginsAt(first, pixels.rows);
}
template <class T, class U> bool beginsAt(const T*, const Repeated<U>&) { return false; }

// The bytes from one row to the next and those of a row.
struct Pitch {
    int64_t step, rowBytes;
};
template <class T> Pitch pitchOf(int64_t width, Rows<T> rows) { return {rows.step, width * int64_t(sizeof(T))}; }
template <int channels, class T> Pitch pitchOf(int64_t width, const PixelRows<channels, T>& pixels) {
    return pitchOf(width * pixels.advance, pixels.rows);
}
template <class T> Pitch pitchOf(int64_t, const Repeated<T>&) { return {0, 0}; }

// In place a line is in the cache when it is written. Else results are driven out by their own number, of which the
// caches hold a third more where whole frames of bytes become floats, and by the sources as well. Kernels as short as
// logic only gain from streaming where the first is true.
enum class DrivenOutBy { Results, SourcesToo };
template <DrivenOutBy by, class T, class... From>
bool isWorthStreaming(Size2DL size, Rows<T> dst, const From&... from) {
    if (!canStreamTo(dst) || (beginsAt(dst.first, from) || ...)) return false;
    const Pitch rows = pitchOf(size.width, dst);
    const int64_t written = rows.rowBytes * size.height;
    const int64_t read = (pitchOf(size.width, from).rowBytes + ...) * size.height;
    if (by == DrivenOutBy::SourcesToo) return outgrowCaches(std::max(written, (read + written) / 4 * 3));
    const bool leavesRoom = read == written / 4 && !hidesNextRow(rows.step, rows.rowBytes);
    return outgrowCaches(leavesRoom ? written / 4 * 3 : written);
}

// Conversions to wider or narrower elements gain across any gap.
template <class T, class... From> bool isWorthLookingAhead(Size2DL size, Rows<T> dst, const From&... from) {
    const int64_t written = pitchOf(size.width, dst).rowBytes;
    const auto readFrom = [&](const auto& image) {
        return beginsAt(dst.first, image) ? 0 : pitchOf(size.width, image).rowBytes;
    };
    const bool changesSize = ((readFrom(from) != 0 && readFrom(from) != written) || ...);
    const int64_t bytes = (written + ... + readFrom(from)) * size.height;
    const auto gains = [=](Pitch rows) {
        return changesSize ? rows.step != rows.rowBytes : isNextRowLate(rows.step, rows.rowBytes, bytes);
    };
    return size.height > 1 && (gains(pitchOf(size.width, dst)) || ... || gains(pitchOf(size.width, from)));
}

template <int N, class T> KRO_INLINE void ask(const T* row, int64_t i) { prefetch<N * sizeof(T)>(row + i); }
template <int N, int channels, class T> KRO_INLINE void ask(Pixels<channels, T> pixels, int64_t i) {
    if (pixels.advance > 0) prefetch<N * channels * sizeof(T)>(pixels.row + i * pixels.advance);
}
template <int N, class T> KRO_INLINE void ask(const Repeated<T>&, int64_t) {}

// Each step asks for what lies below it.
template <class To, class Ask> struct AskingDestination : To {
    Ask askBelow;
    template <class L> KRO_INLINE void put(int64_t i, L lanes) const {
        askBelow(i);
        To::put(i, lanes);
    }
};

enum class Way { Cached, InPlace, Streamed };

// The sources come by value: what is stored could change others, so each step would read them again.
template <int N, Way way, class Kernel, class T, class... From>
[[gnu::noinline]] void mapAhead(Kernel kernel, int64_t length, int64_t height, Rows<T> dst, const From... from) {
    if (areGapless(length, dst, from...)) length *= std::exchange(height, 1);
    if (length < N) return;  // never, but the compiler leaves out what short rows need
    for (int64_t y = 0; y < height; ++y) {
        const int64_t below = std::min(y + 1, height - 1);
        const auto askBelow = [&](int64_t i) KRO_INLINE_LAMBDA {
            if constexpr (way == Way::Cached) ask<N>(dst.row(below), i);
            if (way == Way::Streamed && below == y) return;  // always in whole images, which are one row
            (ask<N>(rowOf(from, below), i), ...);
        };
        const auto to = [&] {
            if constexpr (way == Way::Streamed) return StreamedDestination<N, T>(dst.row(y), length);
            else return Destination<N, T>{dst.row(y)};
        }();
        run<N>(kernel, length, AskingDestination<std::remove_const_t<decltype(to)>, decltype(askBelow)>{to, askBelow},
               source<N>(rowOf(from, y))...);
    }
    if constexpr (way == Way::Streamed) Streamed::finishStores();
}

// Short rows would leave too many lines half written, or ask for too many that they do not need.
template <class T> KRO_INLINE bool isLarge(Size2DL size) {
    const int64_t rowBytes = size.width * int64_t(sizeof(T));
    return rowBytes * size.height >= 1 << 20 && rowBytes >= shortestStreamed;
}

// Whether a large region was worth streaming, and is done. The size comes as two numbers: for one struct, small regions
// would wait as well while it is put together.
template <int N, DrivenOutBy by, class Kernel, class T, class... From>
[[gnu::noinline]] bool streamLarge(Kernel kernel, int64_t width, int64_t height, Rows<T> dst, const From&... from) {
    if (!isWorthStreaming<by>({width, height}, dst, from...)) return false;
    mapAhead<N, Way::Streamed>(kernel, width, height, dst, from...);
    return true;
}

// The same for whether it was worth more than mapImage.
template <int N, class Kernel, class T, class... From>
[[gnu::noinline]] bool mapIfWorth(Kernel kernel, int64_t width, int64_t height, Rows<T> dst, const From&... from) {
    if (streamLarge<N, DrivenOutBy::Results>(kernel, width, height, dst, from...)) return true;
    if (!isWorthLookingAhead({width, height}, dst, from...)) return false;
    if constexpr ((std::is_same_v<From, Rows<const T>> || ...)) {
        if ((beginsAt(dst.first, from) || ...)) {
            mapAhead<N, Way::InPlace>(kernel, width, height, dst, from...);
            return true;
        }
    }
    mapAhead<N, Way::Cached>(kernel, width, height, dst, from...);
    return true;
}

}  // namespace map

// The size is in elements of the destination, all of which are written.
template <int N, class Kernel, class T, class... From>
KRO_INLINE void mapLarge(Kernel kernel, Size2DL size, Rows<T> dst, const From&... from) {
    if (map::isLarge<T>(size) && map::mapIfWorth<N>(kernel, size.width, size.height, dst, from...)) return;
    mapImage<N, C1>(kernel, size, dst, from...);
}

// For kernels that gain from nothing but streaming: whether the region was worth it, and is done.
template <int N, class Kernel, class T, class... From>
KRO_INLINE bool streamIfWorth(Kernel kernel, Size2DL size, Rows<T> dst, const From&... from) {
    return map::isLarge<T>(size) &&
           map::streamLarge<N, map::DrivenOutBy::SourcesToo>(kernel, size.width, size.height, dst, from...);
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
