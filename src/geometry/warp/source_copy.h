// What some pixels read of a source, copied to where its rows lie close.
//
//     Hull positions(slack);
//     positions.add(first), positions.add(last);
//     SourceCopy<float> copy;
//     const Sampler<float> nearby = nearbySampler(sampler, positions, copy);     // for positions within those
#pragma once

#include <cmath>
#include <limits>

#include "frame/sizes.h"
#include "geometry/warp/sampler.h"

namespace q6::warp {

// The bounds of some positions, lane by lane. Those that are NaN do not count. Positions may lie up to `slack` beside
// what is added, and as far as sums are rounded.
class Hull {
public:
    explicit Hull(double slack) : slack(slack) {}
    KRO_INLINE void add(const FourPoints& points) {
        first = {minimum(points.x, first.x), minimum(points.y, first.y)};
        last = {maximum(points.x, last.x), maximum(points.y, last.y)};
    }
    // The pixels on and between them.
    Bound2DL pixels() const {
        const Bound2D all = real().widened(slack);
        return {saturatedInt(std::floor(all.x0)), saturatedInt(std::floor(all.y0)), saturatedInt(std::ceil(all.x1)),
                saturatedInt(std::ceil(all.y1))};
    }
    // Their cells, and none beside those: callers may have no more of the source than a region needs.
    Bound2DL cells(CellRule rule) const {
        const auto cellOf = [=](double position) {
            const double rounded = rule == CellRule::TruncatedSingle ? float(position) : position;
            return int64_t(saturatedInt(std::floor(rounded)));
        };
        const auto missed = [this](double a, double b) {
            constexpr double farthest = 0x1p32, roundingOfSums = 0x1p-44;
            return slack + std::min(std::max(std::fabs(a), std::fabs(b)), farthest) * roundingOfSums;
        };
        const Bound2D all = real();
        const double x = missed(all.x0, all.x1), y = missed(all.y0, all.y1);
        return {cellOf(all.x0 - x), cellOf(all.y0 - y), cellOf(all.x1 + x), cellOf(all.y1 + y)};
    }

private:
    Bound2D real() const {
        const auto least = [](const Lanes<double, 4>& x) {
            return std::min({x.get(0), x.get(1), x.get(2), x.get(3)});
        };
        const auto most = [](const Lanes<double, 4>& x) {
            return std::max({x.get(0), x.get(1), x.get(2), x.get(3)});
        };
        return {least(first.x), least(first.y), most(last.x), most(last.y)};
    }

    static constexpr double far = std::numeric_limits<double>::infinity();
    double slack;
    FourPoints first = {far, far}, last = {-far, -far};
};

// For samplers that mix in F.
template <class F> class SourceCopy {
public:
    // Pixels keep their coordinates. False if they are too many, or lie no closer in the copy. The next ones to be
    // taken should lie as far from these as these from the last; looking ahead asks for them, wherever that is.
    bool take(Rows<const uint8_t> source, Bound2DL pixels, int pixelBytes, bool looksAhead) {
        wasTooSmall = false;
        if (pixels.isEmpty()) return false;
        const int64_t rowBytes = pixels.width() * pixelBytes;
        const int64_t step = roundedUp(rowBytes, 16) | 16;  // no power of two
        wasTooSmall = step * pixels.height() > size;
        if (wasTooSmall || step >= std::abs(source.step)) return false;
        const Rows<const uint8_t> from = source.from(pixels.x0 * pixelBytes, pixels.y0);
        const uintptr_t ahead = last ? uintptr_t(from.first) - uintptr_t(last) : 0;
        last = from.first;
        for (int64_t y = 0; y < pixels.height(); ++y) {
            __builtin_memcpy(bytes + y * step, from.row(y), rowBytes);
            if (looksAhead)
                for (int64_t i = 0; i < rowBytes; i += 64)
                    __builtin_prefetch((const void*)(uintptr_t(from.row(y)) + i + ahead));
        }
        rows = Rows<const uint8_t>{bytes, step}.from(-pixels.x0 * pixelBytes, -pixels.y0);
        return true;
    }
    Rows<const uint8_t> rows;
    bool wasTooSmall = false;

private:
    const uint8_t* last = nullptr;
    static constexpr int size = std::is_same_v<F, double> ? 21'500 : 25'600;  // what samplers leave of the stack
    alignas(64) uint8_t bytes[size];
};

// The cells from first to last; what lies beside a range has those at its ends.
inline IndexRange cellsWithin(IndexRange range, int64_t first, int64_t last) {
    const auto limited = [=](int64_t i) {
        return int32_t(std::clamp<int64_t>(i, range.lowest, range.highest));
    };
    return {limited(first), limited(last), range.stride};
}
inline Bound2DL tapsOf(IndexRange columns, IndexRange rows, int64_t before, int64_t after) {
    return {columns.lowest - before, rows.lowest - before, columns.highest + after, rows.highest + after};
}

// A sampler that reads the copy; the same as before where nothing is copied. Whatever the positions are, it keeps to
// what was copied.
template <class F> Sampler<F> nearbySampler(const Sampler<F>& sampler, const Hull& positions, SourceCopy<F>& copy) {
    if (sampler.taps != Taps::InMemory) return sampler;  // its cells have no range
    const Bound2DL near = positions.cells(sampler.rule), readable = sampler.source.readable;
    const IndexRange columns = cellsWithin(sampler.columns, near.x0, near.x1);
    const IndexRange rows = cellsWithin(sampler.rows, near.y0, near.y1);
    const Bound2DL taps =
        tapsOf(columns, rows, sampler.columns.lowest - readable.x0, readable.x1 - sampler.columns.highest);
    Sampler<F> nearby = sampler;
    if (!copy.take(sampler.source.rows, taps, sampler.pixelBytes, sampler.lookahead.spacing > 0)) return nearby;
    nearby.columns = columns;
    nearby.rows = {rows.lowest, rows.highest, int32_t(copy.rows.step)};
    nearby.source.rows = copy.rows;
    nearby.lookahead = {};
    return nearby;
}

}  // namespace q6::warp
