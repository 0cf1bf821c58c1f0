// The affine warp that shifts by whole pixels: the same pixels as sampling would give, by copies and fills.
#include "geometry/warp/affine/paths.h"
#include "geometry/warp/sampler.h"
#include "kernels/row/copy.h"

namespace q6::warp {
namespace {

// The source, as rows from destination pixel (0, 0) on.
Rows<const uint8_t> shiftedSource(const Job& job, const WarpIntegerShift& shift) {
    return job.src.from(int64_t(shift.srcOffsetX) * job.canvas.pixelBytes(), shift.srcOffsetY);
}

void copyBlock(const Job& job, Rows<const uint8_t> src, Bound2DL block) {
    const int64_t pixelBytes = job.canvas.pixelBytes();
    const auto copy = [](int64_t count, uint8_t* to, const uint8_t* from) {
        copyRow(to, from, count);
    };
    forEachRow({block.width() * pixelBytes, block.height()}, copy,
               job.canvas.rows.from(block.x0 * pixelBytes, block.y0), src.from(block.x0 * pixelBytes, block.y0));
}

// Every pixel of the region takes the nearest one of `source`, which may lie anywhere.
template <class P> void replicate(Rows<P> dst, Rows<const P> src, Bound2DL source, Bound2DL region) {
    const int64_t first = std::clamp(source.x0, region.x0, region.x1 + 1);
    const int64_t end = std::clamp(source.x1 + 1, first, region.x1 + 1);
    for (int64_t y = region.y0; y <= region.y1; ++y) {
        const int64_t row = std::clamp(y, source.y0, source.y1);
        if (region.x0 < first) fillRow(dst.at(region.x0, y), first - region.x0, src.at(source.x0, row));
        if (first < end) copyRow(dst.at(first, y), src.at(first, row), end - first);
        if (end <= region.x1) fillRow(dst.at(end, y), region.x1 + 1 - end, src.at(source.x1, row));
    }
}

}  // namespace

StatusCode copyShifted(const Job& job, Bound2DL region) {
    const WarpIntegerShift shift = load(job.record.integerShift);
    const Border border = job.record.borderType;
    const Rows<const uint8_t> src = shiftedSource(job, shift);
    const Bound2DL shown = border.reachesEverywhere() ? readableOf(job.record) : boundOf(job.record.srcSize());
    const Bound2DL source =
        boundOf({shown.width(), shown.height()}, {-int64_t(shift.srcOffsetX), -int64_t(shift.srcOffsetY)});

    if (border.kind() == BorderReplicate && border.reachesEverywhere()) {
        withPixelType(job.canvas.dataType, job.canvas.channels, [&]<class T>(T, auto channels) {
            using P = PixelBytes<T, channels()>;
            replicate(rowsOf<P>(job.canvas.rows), rowsOf<P>(src), source, region);
        });
        return StatusOk;
    }
    const Bound2DL block = intersection(source, region);
    if (!block.isEmpty()) copyBlock(job, src, block);
    if (border.kind() == BorderConstant)
        forFrameAround(block, region, [&](Bound2DL piece) { job.canvas.fill(piece, &job.border); });
    return !block.isEmpty() || border.reachesEverywhere() ? StatusOk : WarningNoOverlap;
}

}  // namespace q6::warp
