// For kernels that compute in floating point on integer voxels: a voxel is converted once for each plane that sees it,
// not once for each window.
//
//     mapWidened<float>(windows, [](auto cell) KRO_INLINE_LAMBDA { return rounded(widen<float>(cell(0))); });
#pragma once

#include "kernels/row/map.h"
#include "volume/filters/windows.h"

namespace q6::volume {

// All that a rectangle of windows sees, converted.
template <class Real> class WidenedTile {
public:
    static constexpr int step = 128 / sizeof(Real);  // windows whose sums fill eight registers
    static constexpr int mostColumns = 2 * step;

    explicit WidenedTile(Size3DL mask) : mask(mask), stride(mostColumns + mask.width - 1) {}

    int64_t mostRows() const { return capacity / (stride * mask.depth) - (mask.height - 1); }
    bool savesWork() const {
        const int64_t cellsInPlane = mask.width * mask.height;
        return cellsInPlane >= 4 && cellsInPlane * mask.depth <= mostCells && mostRows() >= 2;
    }

    // The windows of the rectangle that begins at column x and row y.
    template <class T>
    [[gnu::noinline]] Windows<Real, T> fill(const Windows<T>& from, int64_t x, int64_t y, Size2DL size) {
        const int64_t seenWidth = size.width + mask.width - 1, seenHeight = size.height + mask.height - 1;
        const auto convert = [](auto values) KRO_INLINE_LAMBDA {
            return widen<Real>(values);
        };
        Windows<Real, T> windows = {cells, mask, stride * int64_t(sizeof(Real)), size};
        windows.aim(from.dst.from(x, y), [&](int64_t k) {
            const Rows<const T> rows = from.plane(k).from(x, y);
            Real* const plane = voxels + k * seenHeight * stride;
            for (int64_t j = 0; j < seenHeight; ++j)
                mapRow<OneRegister<T>::size>(convert, seenWidth, plane + j * stride, rows.row(j));
            return plane;
        });
        return windows;
    }

private:
    static constexpr int capacity = 24 * 1024 / sizeof(Real), mostCells = 7 * 7 * 7;

    const Size3DL mask;
    const int64_t stride;
    const Real* cells[mostCells];
    alignas(64) Real voxels[capacity];
};

// As mapWindows, but cell(i) may give lanes of T or of Real.
template <class Real, class T, class Kernel> KRO_INLINE void mapWidened(const Windows<T>& windows, Kernel kernel) {
    using Tile = WidenedTile<Real>;
    if constexpr (!std::is_same_v<T, Real>) {
        const auto [width, height] = windows.size;
        Tile tile(windows.mask);
        if (width >= Tile::step && tile.savesWork()) {
            const int64_t rows = tile.mostRows();
            for (int64_t y = 0; y < height; y += rows) {
                for (int64_t next = 0; next < width; next += Tile::mostColumns) {
                    const int64_t x = std::min(next, width - Tile::step);
                    const Size2DL size = {std::min<int64_t>(Tile::mostColumns, width - x), std::min(rows, height - y)};
                    mapWideWindows<Tile::step>(tile.fill(windows, x, y, size), kernel);
                }
            }
            return;
        }
    } else if (windows.size.width >= Tile::step / 2 && windows.size.width < Tile::step) {
        return mapWideWindows<Tile::step / 2>(windows, kernel);  // one register's sums would wait for each addition
    }
    mapWindows<Tile::step>(windows, kernel);
}

}  // namespace q6::volume
