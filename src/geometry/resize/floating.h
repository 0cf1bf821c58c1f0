// Interpolation in floating point: blocks, and tiles with their frames. It is compiled in one file for each count of
// taps; callers need only block.h or tile.h.
#pragma once

#include "geometry/resize/column_groups.h"
#include "geometry/resize/column_pass.h"
#include "geometry/resize/linear_frame.h"
#include "geometry/resize/row_pass.h"
#include "geometry/resize/tile.h"

namespace q6::resize {

// The row pass for the columns of a head or tail.
template <int taps, int channels, class T>
[[gnu::noinline]] void mappedRowPass(float* to, const T* row, const TileAxis<float>& x, int64_t first, int64_t end) {
    for (int64_t i = first; i < end; ++i) {
        const int64_t firstTap = int64_t(x.taps.index[i]) - taps / 2 + 1;
        const auto tap = [&](int k) KRO_INLINE_LAMBDA {
            return loadPixel<float, allOf<channels>>(row + x.mapped(firstTap + k) * channels);
        };
        storePixel<allOf<channels>>(to + i * channels,
                                    filterPixel<taps, channels, Zone::frame>(x.taps.weights + i * taps, tap));
    }
}

// Six rows are added in another order in the frame: there the ends of a row are mixed apart.
template <int taps, int channels, class T>
void mixRowWithEnds(T* dst, const TapRows<taps, float>& rows, const float* weights, const TileAxis<float>& x) {
    const auto mix = [&](auto pass, int64_t first, int64_t count) {
        const auto part = arrayOf<taps>([&](int k) { return rows[k] + first * channels; });
        if (count > 0) pass(dst + first * channels, part, weights, count * channels);
    };
    mix(columnPass<taps, Zone::frame, T>, 0, x.head);
    mix(columnPass<taps, Zone::interior, T>, x.head, x.interior());
    mix(columnPass<taps, Zone::frame, T>, x.tailStart(), x.tail);
}

// The rows of the tile's head, interior or tail. Their filtered rows differ, so each band has the ring to itself.
template <int taps, int channels, class T>
[[gnu::noinline]] void interpolateBand(const Tile<T>& tile, Zone zone, int64_t first, int64_t end,
                                       const ColumnGroups* groups = nullptr) {
    const auto &x = tile.x, &y = tile.y;
    const auto middlePass =
        zone == Zone::frame ? rowPass<taps, channels, Zone::frame, T> : rowPass<taps, channels, Zone::interior, T>;
    const int64_t ungrouped = x.head + (groups ? groups->columns() : 0);
    const auto filter = [&](float* to, int64_t tap) {
        const T* const row = tile.src.row(y.mapped(tap));
        if constexpr (std::is_integral_v<T>)
            if (tile.keepsColumns) return keepRow(to, row, channels, x.taps.index, x.count);
        mappedRowPass<taps, channels>(to, row, x, 0, x.head);
        if (groups) groups->filter(to + x.head, (const uint8_t*)row);
        middlePass(to + ungrouped * channels, row, x.taps.from(ungrouped, taps), x.tailStart() - ungrouped);
        mappedRowPass<taps, channels>(to, row, x, x.tailStart(), x.count);
    };
    Ring<taps, float> ring((float*)tile.ring, x.count * channels);
    for (int64_t j = first; j < end; ++j) {
        const auto rows = ring.around(y.taps.index[j], filter);
        const float* const weights = y.taps.weights + j * taps;
        if constexpr (taps == 4) columnPass<taps>(tile.dst.row(j), rows, weights, x.count * channels);
        else if (zone == Zone::frame) columnPass<taps, Zone::frame>(tile.dst.row(j), rows, weights, x.count * channels);
        else mixRowWithEnds<taps, channels>(tile.dst.row(j), rows, weights, x);
    }
}

template <int taps, int channels, class T> void interpolateInteriorBand(const Tile<T>& tile) {
    const TileAxis<float>& y = tile.y;
    if constexpr (channels == 1 && sizeof(T) == 1) {
        if (!tile.keepsColumns && ColumnGroups::suit(taps, y.interior()))
            return ColumnGroups::forEachStrip(tile.x, taps, [&](int64_t left, const TileAxis<float>& x) {
                const ColumnGroups groups(x.taps.from(x.head, taps), x.interior(), taps);
                const Tile<T> strip = {tile.src, tile.dst.from(left, 0), x, y, tile.ring};
                interpolateBand<taps, 1>(strip, Zone::interior, y.head, y.tailStart(), &groups);
            });
    }
    interpolateBand<taps, channels>(tile, Zone::interior, y.head, y.tailStart());
}

template <int taps, int channels, class T>
void interpolateBlock(Rows<const T> src, Rows<T> dst, Size2DL size, Taps<Real<T>> x, Taps<Real<T>> y, Real<T>* memory,
                      bool keepsColumns) {
    if constexpr (taps == 2 && std::is_same_v<T, float>)
        if (halve<channels>(src, dst, size, x, y)) return;
    const auto filter = [&](Real<T>* to, int64_t row) {
        if constexpr (std::is_integral_v<T>)
            if (keepsColumns) return keepRow(to, src.row(row), channels, x.index, size.width);
        rowPass<taps, channels>(to, src.row(row), x, size.width);
    };
    Ring<taps, Real<T>> ring(memory, size.width * channels);
    for (int64_t j = 0; j < size.height; ++j)
        columnPass<taps>(dst.row(j), ring.around(y.index[j], filter), y.weights + j * weightsFor(taps),
                         size.width * channels);
}

template <int taps, int channels, class T> void floatingTile(const Tile<T>& tile) {
    const auto &x = tile.x, &y = tile.y;
    if constexpr (taps == 2) {
        if (x.interior() > 0 && y.interior() > 0)
            interpolateBlock<2, channels>(tile.src, tile.dst.from(x.head * channels, y.head),
                                          {x.interior(), y.interior()}, x.taps.from(x.head, 1), y.taps.from(y.head, 1),
                                          (Real<T>*)tile.ring, tile.keepsColumns);
        linearFrame<channels>(tile);
    } else {
        interpolateBand<taps, channels>(tile, Zone::frame, 0, y.head);
        interpolateInteriorBand<taps, channels>(tile);
        interpolateBand<taps, channels>(tile, Zone::frame, y.tailStart(), y.count);
    }
}

#define KRO_FLOATING(taps, channels, T)                                                                           \
    template void interpolateBlock<taps, channels>(Rows<const T>, Rows<T>, Size2DL, Taps<Real<T>>, Taps<Real<T>>, \
                                                   Real<T>*, bool);                                               \
    template void floatingTile<taps, channels>(const Tile<T>&);
#define KRO_FLOATING_LAYOUTS(taps, T) KRO_FLOATING(taps, 1, T) KRO_FLOATING(taps, 3, T) KRO_FLOATING(taps, 4, T)
#define KRO_FLOATING_TYPES(taps)        \
    KRO_FLOATING_LAYOUTS(taps, uint8_t) \
    KRO_FLOATING_LAYOUTS(taps, uint16_t) KRO_FLOATING_LAYOUTS(taps, int16_t) KRO_FLOATING_LAYOUTS(taps, float)

}  // namespace q6::resize
