#include "geometry/warp/lookahead.h"

#include <cmath>

namespace q6::warp {

// What the sizes below gain shows in bench/geometry/warp: WarpAffineNearest_8u_C1R/turn/Constant takes half the time
// with BENCH_SIZE=4000x3000. Gentle slants gain as soon as other images drive the source out of the caches, but lose
// where they shrink it to less than a quarter.
bool isWorthPrefetching(const Source& source, int pixelBytes, bool isGentle) {
    const int cachedBytes = isGentle ? 2 << 20 : 4 << 20;
    return source.readable.width() * source.readable.height() > cachedBytes / pixelBytes;
}

Lookahead lookaheadOf(const Source& source, int pixelBytes, const Affine& backward) {
    constexpr int lineBytes = 64, rowsAhead = 6;
    const double bytesPerPixel = std::fabs(backward.c00) * pixelBytes, rowsPerPixel = std::fabs(backward.c10);
    const bool walksAlongRows = rowsPerPixel == 0, shrinksFar = std::fabs(backward.c00) > 4;
    const bool isGentle = !shrinksFar && 10 * rowsPerPixel < std::min(bytesPerPixel, 4.0);
    if (walksAlongRows || !isWorthPrefetching(source, pixelBytes, isGentle)) return {};

    const uint64_t columns = saturatedInt(rowsAhead * backward.c01), rows = saturatedInt(rowsAhead * backward.c11);
    // Of the cache lines that a run enters from above or below, every other is enough: the next rows cross them again.
    const double linesPerPixel = bytesPerPixel / lineBytes + rowsPerPixel / 2;
    const int spacing = saturatedInt(1 / std::max(linesPerPixel, 1.0 / cellsAtOnce));
    return {columns * pixelBytes + rows * source.rows.step, std::max(spacing, 1)};
}

}  // namespace q6::warp
