// The smoothing's iteration, an additive half-quadratic minimisation. With h the correction that the penalty asks of
// the plane u, and F the Fourier transform:
//
//     F(u) becomes (F(u) + lambda / 2 * F(h)) * denominator
#include <kro/least_squares.h>

#include "filters/smoothing/record.h"
#include "frame/export.h"
#include "frame/rounding.h"
#include "kernels/row/channels.h"
#include "kernels/row/map.h"
#include "kernels/row/powers.h"

namespace q6::smoothing {
namespace {

using namespace transforms;

void subtractRows(float* to, const float* from, const float* less, int64_t length) {
    mapRow<16>([](auto a, auto b) KRO_INLINE_LAMBDA { return a - b; }, length, to, from, less);
}

// By how much the penalty's slope at a difference d falls short of that of its quadratic bound: c d - slope(d).
class Penalty {
public:
    explicit Penalty(const SmoothingRecord& record)
        : isNorm(record.filterType == FilterILSNorm),
          bound(float(record.penaltyC)),
          factor(isNorm ? float(negated(float(record.power))) : -2.0f),
          epsilon(float(record.epsilon)),
          exponent(isNorm ? float(record.exponentOrSigma) : exponentOfWelsch(float(record.exponentOrSigma))) {}

    // In place.
    void weigh(float* differences, int64_t length) const {
        constexpr int64_t run = 512;
        alignas(64) float slopes[run];
        for (int64_t x = 0; x < length; x += run) {
            const int64_t count = std::min(run, length - x);
            writeSlopes(slopes, differences + x, count);
            mapRow<16>([*this](auto slope, auto d) KRO_INLINE_LAMBDA { return (slope * factor + bound) * d; }, count,
                       differences + x, slopes, differences + x);
        }
    }

private:
    static float exponentOfWelsch(double sigma) { return float(1 / opaque(-2 * sigma * sigma)); }

    // Without their factor and their d.
    void writeSlopes(float* slopes, const float* differences, int64_t count) const {
        if (isNorm) {
            mapRow<16>([*this](auto d) KRO_INLINE_LAMBDA { return d * d + epsilon; }, count, slopes, differences);
            raiseRow(slopes, exponent, count);
        } else {
            const Lanes<float, 16> lowest = -87.0f;  // whose exponential is a normal number
            mapRow<16>([*this, lowest](auto d) KRO_INLINE_LAMBDA { return maximum(exponent * d * d, lowest); }, count,
                       slopes, differences);
            exponentiateRow(slopes, count);
        }
    }

    bool isNorm;
    float bound, factor, epsilon, exponent;
};

// Smooths one channel at a time in the work buffer.
class Smoother {
public:
    Smoother(const SmoothingRecord& record, Size2DL region, Cursor block)
        : record(record),
          region(region),
          penalty(record),
          isStrong(record.lambda * record.penaltyC > 0x1p14),
          plane(takePlane(block, region)),
          spectrum(takePlane(block, region)),
          correction(takePlane(block, region)),
          multipliers(takePlane(block, region)),
          bytes(block.take<uint8_t>(region.width)),
          twoRows(takePlane(block, {region.width, 2})),
          forTransform(twoRows.first) {
        readMultipliers();
    }

    // The pointers lead to the channel. P is a whole pixel.
    template <class P> void smooth(Rows<const P> src, Rows<P> dst, int iterations) const {
        for (int64_t y = 0; y < region.height; ++y) {
            copyParts<1, Others::untouched>(bytes, src.row(y), region.width);
            readBytes(plane.row(y));
        }
        iterate(iterations);
        for (int64_t y = 0; y < region.height; ++y) {
            writeBytes(plane.row(y));
            copyParts<1, Others::untouched>(dst.row(y), bytes, region.width);
        }
    }

private:
    // Into the order of the spectra, once for all channels and iterations.
    void readMultipliers() const {
        const Denominator<const float> denominator = {record.denominator, region};
        for (int64_t y = 0; y < region.height; ++y)
            for (int64_t x = 0; x < region.width; ++x) *multipliers.at(x, y) = load(denominator.at(x, y));
    }

    void readBytes(float* row) const {
        mapRow<16>([](auto v) KRO_INLINE_LAMBDA { return toFloat(widen<double>(v) * (1.0 / 255)); }, region.width, row,
                   bytes);
    }
    void writeBytes(const float* row) const {
        const auto level = [](auto u) KRO_INLINE_LAMBDA {
            using Floats = decltype(u);
            const Floats limited = maximum(minimum(u * 255.0f, Floats(255)), Floats(0));  // NaN becomes 255
            return saturate<uint8_t>(truncateToInt(roundWhole<_MM_FROUND_TO_NEAREST_INT>(limited)));
        };
        mapRow<16>(level, region.width, bytes, row);
    }

    void iterate(int iterations) const {
        const auto transform = [&](Direction direction, Rows<const float> from, Rows<float> to) {
            transformReal<C1>(direction, record.transform(), from, to, forTransform);
        };
        if (iterations > 0) transform(Direction::forward, plane, spectrum);
        for (int i = 0; i < iterations; ++i) {
            makeCorrection();
            transform(Direction::forward, correction, correction);
            if (isStrong) *correction.at(0, 0) = 0;
            solve();
            transform(Direction::inverse, spectrum, plane);
        }
    }

    // The last row is followed by the first, and so is the last column.
    void weighDownwards(float* weights, int64_t y) const {
        subtractRows(weights, plane.row(y + 1 < region.height ? y + 1 : 0), plane.row(y), region.width);
        penalty.weigh(weights, region.width);
    }
    void weighSideways(float* weights, int64_t y) const {
        const float* const row = plane.row(y);
        const int64_t last = region.width - 1;
        if (last > 0) subtractRows(weights, row + 1, row, last);
        weights[last] = row[0] - row[last];
        penalty.weigh(weights, region.width);
    }

    // In both directions, the weight of the difference before a pixel less that of the difference behind it.
    void makeCorrection() const {
        const int64_t last = region.width - 1;
        float *above = twoRows.row(0), *below = twoRows.row(1);
        weighDownwards(above, region.height - 1);
        for (int64_t y = 0; y < region.height; ++y) {
            float* const row = correction.row(y);
            weighDownwards(below, y);
            subtractRows(row, above, below, region.width);
            float* const sideways = std::exchange(above, below);
            weighSideways(sideways, y);
            row[0] += sideways[last] - sideways[0];
            if (last > 0)
                mapRow<16>([](auto left, auto right, auto h) KRO_INLINE_LAMBDA { return (left - right) + h; }, last,
                           row + 1, sideways, sideways + 1, row + 1);
            below = sideways;
        }
    }

    void solve() const {
        const float k = float(0.5 * record.lambda);
        for (int64_t y = 0; y < region.height; ++y)
            mapRow<16>([k](auto g, auto s, auto d) KRO_INLINE_LAMBDA { return (g * k + s) * d; }, region.width,
                       spectrum.row(y), correction.row(y), spectrum.row(y), multipliers.row(y));
    }

    const SmoothingRecord record;
    const Size2DL region;
    const Penalty penalty;
    const bool isStrong;  // enough to show that a correction, whose sum is 0, has a sum of rounding errors
    const Rows<float> plane, spectrum, correction, multipliers;
    uint8_t* const bytes;
    const Rows<float> twoRows;
    void* const forTransform;  // begins where they do: they hold nothing while a transform runs
};

template <int channels>
StatusCode smooth(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, int iterations,
                  const FilterILSSpec* spec, uint8_t* buffer) {
    if (anyNull(src, dst, spec, buffer)) return StatusNullPointer;
    if (anyBelow(0, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    if (iterations < 0) return StatusBadArgument;
    const SmoothingRecord record = load((const SmoothingRecord*)spec);
    if (!record.looksBuilt()) return StatusRecordMismatch;
    const Size2DL builtFor = record.transform().size();
    if (size.width != builtFor.width || size.height != builtFor.height) return StatusBadSize;

    using P = Pixel<uint8_t, channels>;
    const Smoother smoother(record, builtFor, Cursor(buffer));
    for (int c = 0; c < channels; ++c)
        smoother.smooth(rowsOf<P>(src + c, srcStep), rowsOf<P>(dst + c, dstStep), iterations);
    return StatusOk;
}

}  // namespace
}  // namespace q6::smoothing

KRO_EXPORT(kroiFilterILS_8u_C1R, q6::smoothing::smooth<1>)
KRO_EXPORT(kroiFilterILS_8u_C3R, q6::smoothing::smooth<3>)
