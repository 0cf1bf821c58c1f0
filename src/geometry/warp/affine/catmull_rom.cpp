#include "geometry/warp/affine/catmull_rom.h"

#include "geometry/warp/point.h"
#include "geometry/warp/sampler.h"
#include "geometry/warp/sums.h"

namespace q6::warp {
namespace {

// Fills in cells i to i + 3 and keeps their positions.
void locateAndWeigh(Lanes<double, 4> position, AxisCells<float>& cells, double* positions, int i) {
    const Lanes<double, 4> lifted = position + wholeTolerance;
    const Lanes<int32_t, 4> index = truncateToInt(lifted);
    const Lanes<float, 4> t = toFloat(lifted) - toFloat(index), half = 0.5f * t;
    const Lanes<float, 4> outer = half * (t - 1.0f), threeSquares = 3.0f * (t * t);
    position.store(positions + i);
    index.store(cells.index + i);
    t.store(cells.fraction + i);
    (-outer * (t - 1.0f)).store(cells.weights[0] + i);
    (1.0f + (threeSquares - 5.0f * t) * half).store(cells.weights[1] + i);
    (half * (4.0f * t - threeSquares + 1.0f)).store(cells.weights[2] + i);
    (outer * t).store(cells.weights[3] + i);
}

// Moves a cell to where all its taps can be read. False if it was not there.
bool keptInside(int32_t& index, int length) {
    const int32_t wanted = index;
    index = std::min(std::max(index, 1), length - 3);
    return index == wanted && index >= 1;
}

class Warp {
public:
    Warp(Rows<const uint8_t> src, Size2D srcSize, const Canvas& canvas)
        : source{src, boundOf(wide(srcSize)), nullptr},
          size(srcSize),
          canvas(canvas),
          kernel(cubicKernel<float>(canvas.dataType, canvas.channels, Taps::InMemory)) {}

    // The kernel does all pixels, and those near the edge are then done again.
    void writePiece(OneSum& positions, uint8_t* to, int count) {
        for (int i = 0; i < count; i += 4) {
            const FourPoints points = positions.next();
            locateAndWeigh(points.x, cells.x, xs, i);
            locateAndWeigh(points.y, cells.y, ys, i);
        }
        cells.count = count;
        bool isInner[cellsAtOnce];
        for (int i = 0; i < roundedUp(count, 4); ++i) {
            const bool hasColumns = keptInside(cells.x.index[i], size.width);
            const bool hasRows = keptInside(cells.y.index[i], size.height);
            isInner[i] = hasColumns && hasRows;
        }
        if (size.width >= 4 && size.height >= 4) kernel(source, cells, to);
        for (int i = 0; i < count; ++i)
            if (!isInner[i]) writeEdgePixel(i, to + i * canvas.pixelBytes());
    }

private:
    void writeEdgePixel(int i, uint8_t* to) const {
        withElementType(canvas.dataType, [&]<class T>(T) {
            interpolateCatmullRom(rowsOf<T>(source.rows), canvas.channels, (T*)to, canvas.channels,
                                  setIndexCR(size.width, xs[i]), setIndexCR(size.height, ys[i]), cells.x.fraction[i],
                                  cells.y.fraction[i]);
        });
    }

    const Source source;
    const Size2D size;
    const Canvas canvas;
    const Kernel<float> kernel;
    Cells<float> cells;
    double xs[cellsAtOnce], ys[cellsAtOnce];
};

}  // namespace

void warpAffineCatmullRom(Rows<const uint8_t> src, Size2D srcSize, const Canvas& canvas, CoveredSpans& spans,
                          const Affine& backward) {
    Warp warp(src, srcSize, canvas);
    RowStarts row(backward, spans.rows.first);
    for (int64_t y = spans.rows.first; y <= spans.rows.last; ++y) {
        const Span run = spans.next();
        OneSum positions(row.at(run.first), row.step());
        for (int64_t x = run.first; x <= run.last; x += cellsAtOnce)
            warp.writePiece(positions, canvas.at(x, y), int(std::min<int64_t>(run.last - x + 1, cellsAtOnce)));
        row.advance();
    }
}

}  // namespace q6::warp
