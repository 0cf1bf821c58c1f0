// Convolution and correlation through the FFT, tile by tile (overlap-save). What a tile gives is cyclic, so that only a
// part of it is kept, and the tiles of the source overlap.
//
//     Tiles<1> tiles(tiling, buffer);
//     tiles.fillKernel(kernel);
//     tiles.transformKernel(Factor::conjugate);
//     tiling.forEachTile(resultSize, [&](Point2DL at, Size2DL size) {
//         tiles.fillSource(src, {at.x, at.y, tiling.size().width, tiling.size().height});
//         tiles.filterSource({0, size.height});  // tiles.source now begins with `size` correlations
//     });
#pragma once

#include <algorithm>

#include "transforms/convolution/operands.h"
#include "transforms/packed/packed.h"

namespace q6::convolution {

// Of the smallest power of two that is at least the length, and at least 2.
int orderHolding(int64_t length);

struct Tiling {
    int orderX = 0, orderY = 0;
    Size2DL yield = {};           // results of a tile
    bool countsYield = false;     // the buffer's size has a float for each of them, too, which stays unused
    bool roundsEachTile = false;  // to 64 bytes, not only both together
    int specSize = 0, initSize = 0, workSize = 0;

    Tiling() = default;
    Tiling(int orderX, int orderY, Size2DL kernel);
    // Twice the kernel, and twice that along axes that need several tiles and are below `largeOrder`.
    static Tiling around(Size2DL kernel, Size2DL results, int largeOrder);

    Size2DL size() const { return {int64_t(1) << orderX, int64_t(1) << orderY}; }
    StatusCode measureFft();              // sets the three sizes
    ByteCount bytes(int channels) const;  // of the buffer, from a 64-byte boundary
    // To tiles that just hold the source, which is enough for valid results. The buffer keeps its size.
    void shrinkTo(Size2DL src, Size2DL kernel, int channels);

    template <class Visit> void forEachTile(Size2DL results, Visit visit) const {
        for (int64_t y = 0; y < results.height; y += yield.height)
            for (int64_t x = 0; x < results.width; x += yield.width)
                visit(Point2DL{x, y},
                      Size2DL{std::min(yield.width, results.width - x), std::min(yield.height, results.height - y)});
    }
};

// The parts of the work buffer.
struct TileMemory {
    uint8_t *spec, *init, *work;
    Rows<float> kernel, source;

    TileMemory(Cursor&& block, const Tiling& tiling, int channels) : TileMemory(block, tiling, channels) {}
    TileMemory(Cursor& block, const Tiling& tiling, int channels);

    // Between transforms: at least 2 * tile width + 8.
    double* spareDoubles() const { return (double*)work; }
};

struct RowRange {
    int64_t first, count;
};

template <int channels> class Tiles : public TileMemory {
public:
    Tiles(const Tiling& tiling, uint8_t* buffer);

    template <class T> void fillKernel(const Operand<T>& image) {
        kernelRows = fill(kernel, image, {0, 0, image.size.width, image.size.height});
    }
    void transformKernel(Factor factor);

    // The part goes to the tile's top left. Outside it, and outside the image, lie zeros.
    template <class T> void fillSource(const Operand<T>& image, Rect2DL part) {
        sourceRows = fill(source, image, part);
    }
    // The cyclic convolution with the kernel, in place; the correlation, if its spectrum was conjugated. Only the
    // wanted rows get it.
    void filterSource(RowRange wanted);

private:
    template <class T> RowRange fill(Rows<float> tile, const Operand<T>& image, Rect2DL part) const;
    void transform(Rows<float> tile, RowRange filled);

    static constexpr Layout layout = {channels, channels};
    const Size2DL size;
    RowRange kernelRows = {}, sourceRows = {};
};

}  // namespace q6::convolution
