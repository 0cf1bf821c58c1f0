// Nearest neighbours in a band: rows and columns are found once, and copied as in resizing.
#include "frame/overlap.h"
#include "geometry/resize/tile.h"
#include "geometry/warp/affine/bands.h"

namespace q6::warp {

// From the canvas's first row on, and column x.
static void copyTile(const Source& source, const Canvas& canvas, int64_t x, std::span<const int32_t> columns,
                     std::span<const int32_t> rows) {
    withPixelType(canvas.dataType, canvas.channels, [&]<class T>(T, auto channels) {
        using P = PixelBytes<T, channels()>;
        resize::Tile<P> tile = {};
        tile.src = rowsOf<P>(source.rows);
        tile.dst = {(P*)canvas.at(x, 0), canvas.rows.step};
        tile.x.taps.index = columns.data();
        tile.x.count = int64_t(columns.size());
        tile.y.taps.index = rows.data();
        tile.y.count = int64_t(rows.size());
        // The whole source has as many of its rows read as this part of it.
        const int64_t count = tile.y.count, span = std::abs(rows.back() - rows.front()) + 1;
        const int64_t rowsRead = source.readable.height() * std::min(count, span) / span;
        resize::nearestTile(tile, rowsRead * source.readable.width() * canvas.pixelBytes());
    });
}

template <class F> bool copyNearest(const Sampler<F>& sampler, const Canvas& canvas, const Band& band) {
    constexpr int widest = 4096, highest = 256;                                    // of a piece
    const bool isTorn = band.columns.count() > widest && canvas.pixelBytes() > 8;  // memory likes long rows better
    if (band.rows.count() == 1 || isTorn) return false;
    // Half turns write from the bottom up: down the source, the processor sees the next rows coming.
    const bool isHalfTurn = band.starts.step().x < 0 && band.starts.rowStep().y < 0;
    const bool goesUp = isHalfTurn && !rowsOverlap(canvas.rows, int64_t(band.columns.count()) * canvas.pixelBytes());
    int32_t columns[widest], rows[highest];
    RowStarts starts = band.starts;
    for (int top = band.rows.first; top <= band.rows.last; top += highest) {
        const int height = std::min(band.rows.last - top + 1, highest);
        Canvas strip = canvas;
        strip.rows = canvas.rows.from(0, top);
        if (goesUp) strip.rows = strip.rows.upsideDown(height);
        for (int i = 0; i < height; ++i, starts.advance()) {
            const Lanes<double, 4> position = starts.at(0).y + 0.5;
            rows[goesUp ? height - 1 - i : i] = indicesOf<CellRule::Whole>(position, sampler.rows).get(0);
        }
        const auto copy = [&](auto&& positions, int done, int count) {
            for (const int end = done + count; done < end; done += widest) {
                const int width = std::min(end - done, widest);
                for (int i = 0; i < width; i += 4)
                    indicesOf<CellRule::Whole>(positions.next().x, sampler.columns).store(columns + i);
                copyTile(sampler.source, strip, band.columns.first + done, {columns, size_t(width)},
                         {rows, size_t(height)});
            }
        };
        forPositions(band.starts.at(band.columns.first), band.starts.step(), band.columns.count(), band.sums, true,
                     copy);
    }
    return true;
}
template bool copyNearest(const Sampler<float>&, const Canvas&, const Band&);
template bool copyNearest(const Sampler<double>&, const Canvas&, const Band&);

}  // namespace q6::warp
