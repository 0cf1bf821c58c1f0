// The perspective warp: the written columns of a row are projected at once, and its runs hand them to the samplers.
#include "geometry/warp/perspective/rows.h"

#include <numeric>

#include "frame/float_environment.h"
#include "geometry/warp/blocks.h"
#include "geometry/warp/coverage.h"
#include "geometry/warp/perspective/row_points.h"
#include "geometry/warp/sampler.h"
#include "geometry/warp/smoothing.h"

namespace q6::warp {
namespace {

// Two of the affine warp's rules for clamped taps have counterparts here.
CellRule perspectiveRuleFor(CellRule affine) {
    if (affine == CellRule::TruncatedUpward) return CellRule::Overflowing;
    return affine == CellRule::HalfBelow ? CellRule::Floor : affine;
}

Point2DL middleOfInnerRuns(const Coverage& coverage) {
    const Span rows = intersection(coverage.inner.rows, coverage.rows);
    const int y = std::midpoint(rows.first, rows.last);
    const Span run = coverage.runsOf(y).inner;
    return {std::midpoint(run.first, run.last), y};
}

Samplers<float> samplersOf(const Job& job, const Coverage& coverage) {
    auto [inner, edge] = samplersFor<float>(job.record, job.src, &job.border);
    inner.rule = perspectiveRuleFor(inner.rule);
    edge.rule = perspectiveRuleFor(edge.rule);
    inner.lookahead =
        lookaheadAt(middleOfInnerRuns(coverage), inner.source, inner.pixelBytes, job.record.perspective());
    return {inner, edge};
}

class RowWriter {
public:
    RowWriter(const Job& job, const Coverage& coverage, uint8_t* buffer)
        : canvas(job.canvas),
          samplers(samplersOf(job, coverage)),
          points(job.record.perspective(), coverage.rows.first, job.record.interpolation == InterNearest,
                 coverage.columns.count(), buffer),
          dropsOverflows(coverage.extent == Coverage::All && job.record.interpolation == InterNearest),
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

    // Up to rowsTogether rows at once, where columns fill more than a block.
    void writeTogether(Span rows, const Coverage& coverage) {
        Span inBlocks[rowsTogether];
        int longest = 0;
        for (int place = 0, y = rows.first; y <= rows.last; ++place, ++y) {
            const Runs runs = coverage.runsOf(y);
            const bool isShort = runs.inner.count() < 4;
            if (!runs.isEmpty()) {
                points.project(runs.all(), place);
                writeEdge(y, runs.left, place);
                if (isShort) writeInner(y, runs.inner, place);
                writeEdge(y, runs.right, place);
            }
            points.nextRow();
            inBlocks[place] = isShort ? noSpan : runs.inner;
            longest = std::max(longest, inBlocks[place].count());
        }
        forBlocks(rows.count(), longest, true, [&](int place, int first, int count) {
            const Span run = inBlocks[place];
            const Span part = {run.first + first, std::min(run.first + first + count - 1, run.last)};
            write(rows.first + place, part, samplers.inner, place);
        });
    }

private:
    void write(int y, Span run, const Sampler<float>& sampler, int place) {
        if (!run.isEmpty()) sample(sampler, points.from(run.first, place), canvas.at(run.first, y), run.count());
    }

    void writeEdge(int y, Span run, int place = 0) {
        if (!dropsOverflows || run.isEmpty()) return write(y, run, samplers.edge, place);
        copyRun(samplers.edge, WithoutOverflows{points.from(run.first, place)}, canvas.at(run.first, y), run.count());
    }

    void writeInner(int y, Span run, int place = 0) {
        if (!narrowsShortRuns || run.count() >= 4) return write(y, run, samplers.inner, place);
        Sampler<float> narrowing = samplers.inner;
        narrowing.rule = CellRule::TruncatedSingle;
        const int third = run.first + std::min(run.count(), 2);
        write(y, {run.first, third - 1}, narrowing, place);
        write(y, {third, run.last}, samplers.inner, place);
    }

    const Canvas canvas;
    const Samplers<float> samplers;
    PerspectiveRowPoints points;
    const bool dropsOverflows;    // nearest has no rule for them
    const bool narrowsShortRuns;  // the first two positions of runs below four pixels, to single precision
};

// True if any pixel was written.
[[gnu::noinline]] bool sampleRows(const Job& job, Bound2DL region, uint8_t* buffer) {
    const Coverage coverage(job.record, region);
    RowWriter writer(job, coverage, buffer);
    const bool areTogether = isSteep(job, coverage, job.record.perspective());
    bool wrote = false;
    for (int y = coverage.rows.first; y <= coverage.rows.last; ++y) {
        const Runs runs = coverage.runsOf(y);
        if (!areTogether) writer.writeRow(y, runs);
        else if ((y - coverage.rows.first) % rowsTogether == 0)
            writer.writeTogether({y, std::min(y + rowsTogether - 1, coverage.rows.last)}, coverage);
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
    if (record.smoothEdge) smoothBorder(job.canvas, record, region);
    return wrote || record.borderType.reachesEverywhere() ? StatusOk : WarningNoOverlap;
}

}  // namespace q6::warp
