// Pixels from positions: the part of the affine and the perspective warp that they have in common.
//
//     const Source source = {src, readableOf(record), &borderPixel};
//     const Samplers<float> samplers = samplersFor<float>(record, source);     // <double> for 64f
//     sample(samplers.inner, positions, canvas.at(run.first, y), run.count());
//
// A run goes in pieces through two steps: positions become cells (cells.h), which does not depend on the type of the
// pixels, and a kernel mixes each cell's taps (taps.h), which does not depend on the kind of the warp.
#pragma once

#include <algorithm>
#include <bit>

#include "geometry/warp/lookahead.h"
#include "geometry/warp/record.h"

namespace q6::warp {

// The weights of the cubic with the parameters B and C, as polynomials in the fraction: for each tap, the coefficients
// of the third power, the second, the first, and the constant.
template <class F> struct CubicCoeffs {
    F cube[4], square[4], linear[4], constant[4];
    // Doubles only: the last two taps subtract the odd terms of the first two, which shows when rounding is directed.
    bool mirrors = true;
};
template <class F> CubicCoeffs<F> computeCubicCoeffs(double b, double c);
template <class F> void weigh(const CubicCoeffs<F>& coeffs, AxisCells<F>& cells, int count);

// Linear kernels mix down the two columns first, then across; the source must be two pixels wide. Cubic ones take the
// cells' weights; mixing.h tells their orders of addition. Integers are rounded in the current mode and saturated.
template <class F> Kernel<F> linearKernel(int dataType, int channels, Taps taps);
template <class F> Kernel<F> cubicKernel(int dataType, int channels, Taps taps);

template <class F> struct Sampler {
    CellRule rule;
    IndexRange columns, rows;  // for the rules that limit the index
    std::optional<CubicCoeffs<F>> cubic;
    Kernel<F> kernel;
    Source source;
    int pixelBytes;
    Taps taps = Taps::InMemory;  // what the kernel does with them
    Lookahead lookahead = {};
};

// Copies each cell's pixel, of those that are readable. Its rule is Whole, or WholeOffset where offsets fit in an int.
template <class F> Sampler<F> nearestSampler(const Source& source, int dataType, int channels);

template <class F> struct Samplers { Sampler<F> inner, edge; };

// The pixels that a record's warp may read: only cubic ones look beyond sides that are in memory.
Bound2DL readableOf(const WarpRecord& record);

// The samplers for the runs of a record's Coverage, with the affine warp's cell rules. The source may be a part of what
// the record's warp may read. For nearest, positions must come with their half added.
template <class F> Samplers<F> samplersFor(const WarpRecord& record, const Source& source);

template <CellRule rule, class F> KRO_INLINE void prefetch(const Sampler<F>& sampler, const Cells<F>& cells) {
    sampler.lookahead.prefetch(sampler.source, cells.count, [&](int i) KRO_INLINE_LAMBDA -> uintptr_t {
        const uintptr_t column = cells.x.index[i];
        if constexpr (rule == CellRule::WholeOffset) return column;
        else return column * sampler.pixelBytes + uintptr_t(cells.y.index[i]) * sampler.source.rows.step;
    });
}

// Where an edge that misses its row or column counts as lying on it, pixels there have positions beside the source.
// Runs leave it most at one of their ends. A cubic that may read further carries its last cell on, but only a little:
// warps that shrink much have positions whole pixels away, where its weights go astray.
template <class F> [[gnu::noinline]] void moveWithin(AxisCells<F>& cells, int count, int64_t low, int64_t high) {
    const auto kept = [&](int i) {
        const double lowest = std::max(double(low - cells.index[i]), -turnedDistance);
        const double highest = std::min(double(high - cells.index[i]), 1 + turnedDistance);
        return std::clamp(double(cells.fraction[i]), lowest, highest);
    };
    const auto leaves = [&](int i) {
        return std::fabs(cells.fraction[i] - kept(i)) > farBeside;
    };
    if (!leaves(0) && !leaves(count - 1)) return;
    for (int i = 0; i < roundedUp(count, 4); ++i) cells.fraction[i] = F(kept(i));
}
template <CellRule rule, class F>
KRO_INLINE void keepWithin(AxisCells<F>& cells, int count, int64_t low, int64_t high) {
    if constexpr (rule == CellRule::Truncated || rule == CellRule::TruncatedSingle) {
        using Bits = UnsignedLike<F>;  // which are larger for negative numbers than for any others
        const auto mayLeave = [&](int i) KRO_INLINE_LAMBDA {
            return std::bit_cast<Bits>(cells.fraction[i]) > std::bit_cast<Bits>(F(1));
        };
        if (mayLeave(0) || mayLeave(count - 1)) moveWithin(cells, count, low, high);
    }
}

template <CellRule rule, class F, class Positions>
[[gnu::noinline]] void sampleBy(const Sampler<F>& sampler, Positions& start, uint8_t* to, int count) {
    Positions positions = start;  // in registers
    const Bound2DL& readable = sampler.source.readable;
    Cells<F> cells;
    for (int done = 0; done < count; done += cellsAtOnce) {
        locate<rule>(positions, std::min(count - done, cellsAtOnce), sampler.columns, sampler.rows, cells);
        keepWithin<rule>(cells.x, cells.count, readable.x0, readable.x1);
        keepWithin<rule>(cells.y, cells.count, readable.y0, readable.y1);
        prefetch<rule>(sampler, cells);
        if (sampler.cubic)
            for (AxisCells<F>* axis : {&cells.x, &cells.y}) weigh(*sampler.cubic, *axis, cells.count);
        sampler.kernel(sampler.source, cells, to + int64_t(done) * sampler.pixelBytes);
    }
    start = positions;
}

// Stores the pixels of the next `count` positions from `to` on.
template <class F, class Positions>
void sample(const Sampler<F>& sampler, Positions&& positions, uint8_t* to, int count) {
    using enum CellRule;
    switch (sampler.rule) {
    case Whole: return sampleBy<Whole>(sampler, positions, to, count);
    case WholeOffset: return sampleBy<WholeOffset>(sampler, positions, to, count);
    case Truncated: return sampleBy<Truncated>(sampler, positions, to, count);
    case TruncatedSingle: return sampleBy<TruncatedSingle>(sampler, positions, to, count);
    case Floor: return sampleBy<Floor>(sampler, positions, to, count);
    case TruncatedUpward: return sampleBy<TruncatedUpward>(sampler, positions, to, count);
    case Overflowing: return sampleBy<Overflowing>(sampler, positions, to, count);
    case HalfBelow: return sampleBy<HalfBelow>(sampler, positions, to, count);
    }
}

}  // namespace q6::warp
