// The general affine warp: every run of covered pixels starts its positions afresh and hands them to a sampler.
#include "frame/float_environment.h"
#include "geometry/warp/affine/paths.h"
#include "geometry/warp/affine/sums.h"
#include "geometry/warp/coverage.h"
#include "geometry/warp/sampler.h"
#include "geometry/warp/smoothing.h"

namespace q6::warp {
namespace {

// How a form of the warp gets from one position to the next.
struct Stepping {
    int innerSums, edgeSums;
    bool recomputesRows;
};

Stepping steppingOf(const WarpRecord& record) {
    const bool isDouble = record.dataType == DataType64f, hasOneChannel = record.numChannels == 1;
    if (record.interpolation == InterNearest) {
        const int sums = isDouble && hasOneChannel ? 4 : 2;
        return {sums, sums, false};
    }
    const int sums = isDouble ? 1 : 2;
    if (record.interpolation == InterLinear) return {hasOneChannel ? 2 * sums : sums, 1, isDouble};
    return {sums, 1, false};
}

template <class F>
void sampleRun(const Sampler<F>& sampler, int sums, Point first, Point step, uint8_t* to, int count) {
    const bool isNearest = sampler.rule == CellRule::Whole;
    if (isNearest) first = first + Point{0.5, 0.5};
    if (sums == 1) return sample(sampler, OneSum(first, step), to, count);
    if (sums == 2) return sample(sampler, TwoSums(first, step), to, count);

    const Point twoSteps = step + step;
    const Point fourth = isNearest ? first + (step + twoSteps) : (first + step) + twoSteps;
    FourSums positions({first, first + step, first + twoSteps, fourth}, step);
    const int rest = count % 4 == 3 ? 3 : 0;  // fewer are the same with four sums and with two
    sample(sampler, positions, to, count - rest);
    if (rest) sample(sampler, positions.rest(), to + int64_t(count - rest) * sampler.pixelBytes, rest);
}

// True if any pixel was written.
template <class F> [[gnu::noinline]] bool sampleRows(const Job& job, Bound2DL region) {
    const Coverage coverage(job.record, region);
    const Samplers<F> samplers = samplersFor<F>(job.record, job.src, &job.border);
    const Stepping stepping = steppingOf(job.record);
    RowStarts row(job.record.affine(), coverage.rows.first);
    bool wrote = false;
    for (int y = coverage.rows.first; y <= coverage.rows.last; ++y) {
        const auto write = [&](Span run, const Sampler<F>& sampler, int sums) {
            if (!run.isEmpty())
                sampleRun(sampler, sums, row.at(run.first), row.step(), job.canvas.at(run.first, y), run.count());
        };
        const Runs runs = coverage.runsOf(y);
        write(runs.left, samplers.edge, stepping.edgeSums);
        write(runs.inner, samplers.inner, stepping.innerSums);
        write(runs.right, samplers.edge, stepping.edgeSums);
        wrote |= !runs.isEmpty();
        if (stepping.recomputesRows) row.computeAfresh(y + 1);
        else row.advance();
    }
    return wrote;
}

bool sampleRegion(const Job& job, Bound2DL region) {
    std::optional<FlushToZeroScope> flushing;
    if (job.record.interpolation == InterCubicBC) flushing.emplace();
    return job.record.dataType == DataType64f ? sampleRows<double>(job, region) : sampleRows<float>(job, region);
}

}  // namespace

StatusCode warpRuns(const Job& job, Bound2DL region) {
    if (job.record.borderType.kind() == BorderConstant) job.canvas.fill(region, &job.border);
    const bool wrote = sampleRegion(job, region);
    if (job.record.smoothEdge) smoothBorderNew(job.canvas, job.record, region);
    return wrote || job.record.borderType.reachesEverywhere() ? StatusOk : WarningNoOverlap;
}

}  // namespace q6::warp
