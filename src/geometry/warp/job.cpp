#include "geometry/warp/job.h"

#include "geometry/warp/coverage.h"

namespace q6::warp {

StatusCode checkPlacement(const Call& call, const WarpRecord& record) {
    const auto [x, y] = call.offset;
    if ((call.src.step | call.dst.step) & (bytesOf(record.dataType) - 1)) return StatusBadStep;
    if (x < 0 || y < 0 || x >= record.dstWidth || y >= record.dstHeight) return StatusOutOfRange;
    return record.status();
}

// Fills are cheaper in groups of rows, even if they overlap the runs.
void fillUncovered(const Job& job, Bound2DL region) {
    constexpr int rowsAtOnce = 32;
    const Coverage coverage(job.record, region);
    for (int64_t top = region.y0; top <= region.y1; top += rowsAtOnce) {
        const int64_t bottom = std::min(top + rowsAtOnce - 1, region.y1);
        Span covered = coverage.columns;
        for (int64_t y = top; y <= bottom; ++y) covered = intersection(covered, coverage.written[y]);
        forFrameAround({covered.first, top, covered.last, bottom}, {region.x0, top, region.x1, bottom},
                       [&](Bound2DL piece) { job.canvas.fill(piece, &job.border); });
    }
}

}  // namespace q6::warp
