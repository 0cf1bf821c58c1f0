// The perspective warp: the written columns of a row are projected at once, and its runs hand them to the samplers.
#include "geometry/warp/perspective/rows.h"

#include "frame/float_environment.h"
#include "geometry/warp/coverage.h"
#include "geometry/warp/perspective/row_points.h"
#include "geometry/warp/sampler.h"
#include "geometry/warp/smoothing.h"

namespace q6::warp {
namespace {

// Unlike the affine warp's, the cubic's clamped taps count from the floor of their position.
Samplers<float> samplersOf(const Job& job) {
    Samplers<float> samplers = samplersFor<float>(job.record, job.src, &job.border);
    for (Sampler<float>* sampler : {&samplers.inner, &samplers.edge})
        if (sampler->rule == CellRule::HalfBelow) sampler->rule = CellRule::Floor;
    return samplers;
}

class RowWriter {
public:
    RowWriter(const Job& job, const Coverage& coverage, uint8_t* buffer)
        : canvas(job.canvas),
          samplers(samplersOf(job)),
          points(load((const Perspective*)job.record.coeffs), coverage.rows.first,
                 job.record.interpolation == InterNearest, coverage.columns.count(), buffer),
          dropsOverflows(coverage.extent == Coverage::All && job.record.interpolation != InterCubicBC),
          narrowsShortRuns(coverage.extent == Coverage::Inner && job.record.interpolation == InterLinear &&
                           canvas.dataType == DataType16s && canvas.channels == 1) {}

    // For every row of the coverage, in order.
    void writeRow(int y, const Runs& runs) {
        if (!runs.isEmpty()) {
            points.project(runs.all());
            writeEdge(y, runs.left);
            writeInner(y, runs.inner);
            writeEdge(y, runs.right);
        }
        points.nextRow();
    }

private:
    void write(int y, Span run, const Sampler<float>& sampler) {
        if (!run.isEmpty()) sample(sampler, points.from(run.first), canvas.at(run.first, y), run.count());
    }

    void writeEdge(int y, Span run) {
        if (dropsOverflows && !run.isEmpty()) points.dropOverflows(run);
        write(y, run, samplers.edge);
    }

    void writeInner(int y, Span run) {
        if (!narrowsShortRuns || run.count() >= 4) return write(y, run, samplers.inner);
        Sampler<float> narrowing = samplers.inner;
        narrowing.rule = CellRule::TruncatedSingle;
        const int third = run.first + std::min(run.count(), 2);
        write(y, {run.first, third - 1}, narrowing);
        write(y, {third, run.last}, samplers.inner);
    }

    const Canvas canvas;
    const Samplers<float> samplers;
    PerspectiveRowPoints points;
    const bool dropsOverflows;
    const bool narrowsShortRuns;  // the first two positions of runs below four pixels, to single precision
};

// True if any pixel was written.
[[gnu::noinline]] bool sampleRows(const Job& job, Bound2DL region, uint8_t* buffer) {
    const Coverage coverage(job.record, region);
    RowWriter writer(job, coverage, buffer);
    bool wrote = false;
    for (int y = coverage.rows.first; y <= coverage.rows.last; ++y) {
        const Runs runs = coverage.runsOf(y);
        writer.writeRow(y, runs);
        wrote |= !runs.isEmpty();
    }
    return wrote;
}

}  // namespace

StatusCode warpPerspectiveRows(const Job& job, Bound2DL region, uint8_t* buffer) {
    const WarpRecord& record = job.record;
    if (record.borderType.kind() == BorderConstant && !record.srcRoiBounded) fillUncovered(job, region);
    std::optional<FlushToZeroScope> flushing;
    if (record.interpolation == InterCubicBC) flushing.emplace();
    const bool wrote = sampleRows(job, region, buffer);
    if (record.smoothEdge) smoothBorderNew(job.canvas, record, region);
    return wrote || record.borderType.reachesEverywhere() ? StatusOk : WarningNoOverlap;
}

}  // namespace q6::warp
