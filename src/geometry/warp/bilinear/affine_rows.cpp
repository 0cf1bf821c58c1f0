// Bilinear warps without xy terms. Their results are not those of the affine warp with a record: each type and layout
// has its own order of mixing and its own rounding.
#include "geometry/warp/affine/catmull_rom.h"
#include "geometry/warp/bilinear/rows.h"
#include "geometry/warp/remap/kernels.h"

namespace q6::warp::bilinear {
namespace {

using remap::Blend;

// Calls sample(first, step, to, count) for each row.
template <class Sample>
void forEachRun(const Canvas& canvas, CoveredSpans& spans, const Affine& backward, Sample sample) {
    RowStarts row(backward, spans.rows.first);
    for (int64_t y = spans.rows.first; y <= spans.rows.last; ++y) {
        const Span run = spans.next();
        if (!run.isEmpty()) sample(row.at(run.first), row.step(), canvas.at(run.first, y), run.count());
        row.advance();
    }
}

void nearestSpans(const Sampling& sampling, const Canvas& canvas, CoveredSpans& spans, const Affine& backward) {
    const Sampler<float> sampler = sampling.nearest();
    forEachRun(canvas, spans, backward, [&](Point first, Point step, uint8_t* to, int count) {
        copyRun(sampler, OneSum(first + Point{0.5, 0.5}, step), to, count);
    });
}

Blend blendOf(int dataType, int channels) {
    if (dataType == DataType8u) return channels == 1 ? Blend::DifferencesHalfUp : Blend::FixedHalfUp;
    if (channels > 1) return Blend::Differences;
    return dataType == DataType16u ? Blend::SharesDownFirst : Blend::Shares;
}

void linearSpans(const Sampling& sampling, const Canvas& canvas, CoveredSpans& spans, const Affine& backward) {
    const SourceImage& image = sampling.image;
    const Blend blend = blendOf(canvas.dataType, canvas.channels);
    Sampler<float> sampler = {};
    sampler.columns = {0, image.size.width - 2};
    sampler.rows = {0, image.size.height - 2};
    sampler.kernel = remap::blendKernel<float>(canvas.dataType, canvas.channels, blend);
    sampler.source = image.source();
    sampler.pixelBytes = image.pixelBytes();
    sampler.lookahead = sampling.lookahead;
    forEachRun(canvas, spans, backward, [&](Point first, Point step, uint8_t* to, int count) {
        if (blend == Blend::DifferencesHalfUp) {
            TwoSums positions(first, step);
            sampleBy<CellRule::TruncatedSingle>(sampler, positions, to, count);
        } else if (blend == Blend::FixedHalfUp) {
            Snapped<remap::wholeWeight> positions = {{first, step}};  // so that fractions are rounded only once
            sampleBy<CellRule::Truncated>(sampler, positions, to, count);
        } else {
            OneSum positions(first, step);
            sampleBy<CellRule::Truncated>(sampler, positions, to, count);
        }
    });
}

void cubicSpans(const Sampling& sampling, const Canvas& canvas, CoveredSpans& spans, const Affine& backward) {
    const auto sampler = sampling.sampler();
    forEachRun(canvas, spans, backward, [&](Point first, Point step, uint8_t* to, int count) {
        OneSum positions(first, step);
        sampleRun(sampler, to, count, [positions](int) mutable { return positions.next(); });
    });
}

}  // namespace

void warpSpans(const Sampling& sampling, const Canvas& canvas, CoveredSpans& spans, const Affine& backward) {
    const SourceImage& image = sampling.image;
    switch (sampling.method) {
    case InterNearest: return nearestSpans(sampling, canvas, spans, backward);
    case InterLinear: return linearSpans(sampling, canvas, spans, backward);
    case InterCubic: return cubicSpans(sampling, canvas, spans, backward);
    default: return warpAffineCatmullRom(image.rows, image.size, canvas, spans, backward);
    }
}

}  // namespace q6::warp::bilinear
