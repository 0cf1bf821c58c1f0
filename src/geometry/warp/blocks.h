// Where a row of the destination crosses very many of the source's, it outgrows the caches before the next row comes
// by. There a few rows advance together, block by block. Each keeps positions of its own, so no bit changes.
//
//     const bool inBlocks = suitsBlocks(source, dst, pixelBytes, width, [&](int x) { return map({x, y}).y; });
//     forBlocks(rows, width, inBlocks, [&](int row, int first, int count) { ... });    // at most rowsTogether
#pragma once

#include <cmath>
#include <numeric>

#include "geometry/warp/coverage.h"
#include "geometry/warp/job.h"
#include "geometry/warp/lookahead.h"

namespace q6::warp {

inline constexpr int rowsTogether = 7, blockPixels = 256;

// rowOf(x) is the source row that pixel x of the destination's row takes, or NaN.
template <class RowOf>
bool suitsBlocks(const Source& source, Rows<uint8_t> dst, int pixelBytes, int width, RowOf rowOf) {
    constexpr int parts = 16, many = 4500;  // with fewer, blocks gain little, and wide pixels lose
    if (width <= blockPixels || source.readable.height() < many || !isWorthPrefetching(source, pixelBytes))
        return false;
    const int64_t rowBytes = int64_t(width) * pixelBytes;
    const bool rowsOverlap = -rowBytes < dst.step && dst.step < rowBytes;
    if (rowsOverlap) return false;  // the last one must stay
    const QuietScope quiet;
    std::optional<double> last;  // within the source: what lies elsewhere is not read
    double crossed = 0;
    for (int i = 0; i <= parts; ++i) {
        const double row = rowOf(int(int64_t(width - 1) * i / parts));
        if (!(source.readable.y0 <= row && row <= source.readable.y1)) continue;
        crossed += std::fabs(row - last.value_or(row));
        last = row;
    }
    return crossed >= many;
}

// The same for a warp, by the middle row of a region.
template <class Map> bool isSteep(const Job& job, const Coverage& coverage, const Map& backward) {
    const double middle = std::midpoint(coverage.rows.first, coverage.rows.last);
    const Source source = {{}, boundOf(job.record.srcSize()), nullptr};
    return suitsBlocks(source, job.canvas.rows, job.record.pixelBytes(), coverage.columns.count(), [&](int x) {
        return backward({double(coverage.columns.first) + x, middle}).y;
    });
}

// Calls visit(row, first, count) for all pixels of some rows: in blocks, or one row after the other.
template <class Visit> KRO_INLINE void forBlocks(int rows, int width, bool inBlocks, Visit visit) {
    const int length = inBlocks ? blockPixels : width;
    for (int64_t first = 0; first < width; first += length)
        for (int row = 0; row < rows; ++row) visit(row, int(first), int(std::min<int64_t>(width - first, length)));
}

}  // namespace q6::warp
