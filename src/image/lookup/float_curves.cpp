// Every sample is first placed in its interval, then evaluated with that interval's coefficients.
#include "image/lookup/float_curves.h"

#include <cfloat>

#include "image/lookup/cubic.h"
#include "kernels/row/channels.h"
#include "kernels/row/interval_search.h"
#include "kernels/row/map.h"

namespace q6::lookup {
namespace {

using namespace intervals;
using Floats = Lanes<float, 4>;
using Doubles = Lanes<double, 4>;
using Indices = Lanes<int32_t, 4>;

// ---- A channel's values, where k are the intervals of the samples v

struct Evaluation {
    // The pointers lead into the record, which must outlive this object. Coefficients have one
    // entry per interval; those the chosen interpolation doesn't use are null.
    Curve<float> curve;
    const double *cubic, *square, *linear;

    // The value at the interval's lower level, even if the sample lies closer to the upper one.
    KRO_INLINE Floats nearest(Floats, const int32_t* k) const { return entriesAt(curve.values, k); }

    // Computed in double and rounded to float once, at the end. From level 10 with value 5 and
    // slope 0.5, sample 14 gives 4 * 0.5 + 5 = 7.
    KRO_INLINE Floats onLine(Floats v, const int32_t* k) const {
        const Doubles x = distances(v, k);
        return toFloat(x * entriesAt(linear, k) + widen<double>(entriesAt(curve.values, k)));
    }

    // Coefficients are indexed by the interval, but level and value by its reference point. With
    // five points, intervals 0 to 3 have the references 1, 1, 2, 2, so x is negative in interval
    // 0.
    KRO_INLINE Floats onCubic(Floats v, const int32_t* k) const {
        int32_t references[4];
        referenceOf(Indices::load(k), curve.count).store(references);
        return cubicFrom(references, v, k, entriesAt(cubic, k));
    }

    KRO_INLINE Floats onCubicOrLine(Floats v, const int32_t* k) const {
        int32_t references[4];
        referenceOf(Indices::load(k), curve.count).store(references);
        // A line is measured from its own lower level, so its reference moves back to k: for
        // interval 0 with reference 1, 1 + (0 - 1) * 1 = 0. A cubic adds zero and keeps its
        // reference.
        for (int i = 0; i < 4; ++i)  // without a branch, which would be mispredicted
            references[i] += (k[i] - references[i]) * isLine(cubic[k[i]]);
        // NaN differs from itself, so the mask clears the cubic coefficient of a line. As its
        // square one is zero already, only the slope and the constant remain; an unmasked NaN
        // would spread to the result.
        const Doubles given = entriesAt(cubic, k);
        return cubicFrom(references, v, k, given & bitsAs<double>(given == given));
    }

private:
    KRO_INLINE Floats cubicFrom(const int32_t* references, Floats v, const int32_t* k, Doubles cubics) const {
        const Doubles x = distances(v, references), constant = widen<double>(entriesAt(curve.values, references));
        return toFloat(cubicAt(x, cubics, entriesAt(square, k), entriesAt(linear, k), constant));
    }

    // A first level may be infinite.
    KRO_INLINE Doubles distances(Floats v, const int32_t* points) const {
        // Above a level of minus infinity the distance would be infinite, and infinity times a
        // zero coefficient is NaN. FLT_MAX times zero is zero, and its square still fits a double.
        return widen<double>(minimum(v - entriesAt(curve.levels, points), Floats(FLT_MAX)));
    }
};

class Channel {
public:
    // To be called once per object, before apply: hasLines and spare only ever grow from their
    // initial values.
    void prepare(const LutRecord& record, int c, int effectiveInterpolation, int64_t samples) {
        const Curve<float> curve = curveIn<float>(record, c);
        interpolation = effectiveInterpolation;
        search.prepare(curve, samples);
        evaluation = {curve, nullptr, nullptr, interpolation == InterLinear ? record.slopes[c] : nullptr};
        if (interpolation == InterCubicBC) {
            evaluation = {curve, record.coefficients[0][c], record.coefficients[1][c], record.coefficients[2][c]};
            // Only rising intervals are asked, since the others have no coefficients to read. A
            // single line moves the whole channel to onCubicOrLine.
            for (int k = 0; k < curve.intervals(); ++k) hasLines |= curve.rises(k) && isLine(evaluation.cubic[k]);
        }
        while (spare < curve.intervals() && !curve.rises(spare)) ++spare;
    }

    // Takes at most a chunk of samples, in an array that is filled up to a multiple of sixteen.
    void apply(float* dst, const float* src, int count) const {
        if (spare == evaluation.curve.intervals()) return copyRow(dst, src, count);  // no interval holds anything
        Places places;
        // A negative result marks a sample outside the curve. The shift spreads its sign into a
        // mask of all ones, and the maximum makes it a valid index: with spare 2, -1 is stored as
        // interval 2 and mask -1, while 5 stays 5 with mask 0.
        search.forEachStep(src, count, [&places, lowest = Intervals(spare)](int i, Intervals found) KRO_INLINE_LAMBDA {
            maximum(found, lowest).store(places.intervals + i);
            (found >> 31).store(places.isOutside + i);
        });
        if (interpolation == InterNearest) evaluate<&Evaluation::nearest>(places, dst, src, count);
        else if (interpolation == InterLinear) evaluate<&Evaluation::onLine>(places, dst, src, count);
        else if (hasLines) evaluate<&Evaluation::onCubicOrLine>(places, dst, src, count);
        else evaluate<&Evaluation::onCubic>(places, dst, src, count);
    }

private:
    struct Places {
        alignas(16) int32_t intervals[chunk], isOutside[chunk];
    };

    // Samples outside the curve are evaluated at the start of the spare interval, and that result is dropped.
    template <auto valueAt> void evaluate(const Places& places, float* dst, const float* src, int count) const {
        const Evaluation tables = evaluation;  // a copy that no store can change
        // Outside samples are swapped for this level before the evaluation, and the originals are
        // put back afterwards, so they leave unchanged.
        const Floats spareLevel = tables.curve.level(spare);
        // Whole steps of four are loaded and stored, so up to three elements past count are
        // touched. Each step loads before it stores, which lets dst be src.
        for (int i = 0; i < count; i += Floats::size) {
            const Floats v = Floats::load(src + i);
            const Indices isOutside = Indices::load(places.isOutside + i);
            const Floats result = (tables.*valueAt)(select(isOutside, spareLevel, v), places.intervals + i);
            select(isOutside, v, result).store(dst + i);
        }
    }

    IntervalSearch<512> search;
    Evaluation evaluation;
    int interpolation;
    bool hasLines = false;  // among its cubics
    int spare = 0;          // the first interval that holds anything: the ones before it have no coefficients
};

// ---- Pixels

template <Layout layout> void applyToChunk(const Channel* channels, float* dst, const float* src, int count) {
    // Only a count of whole steps may work directly on the caller's row; any other would reach
    // past its end and goes through the padded planes below.
    if (layout.channels == 1 && count % Samples::size == 0) return channels[0].apply(dst, src, count);

    using P = Pixel<float, layout.channels>;
    alignas(16) float planes[layout.channels][chunk + Samples::size];
    float* rows[layout.channels];
    for (int c = 0; c < layout.channels; ++c) rows[c] = planes[c];
    if constexpr (layout.channels == 1) copyRow(planes[0], src, count);
    else splitRow(rows, (const P*)src, count);

    for (int c = 0; c < layout.written; ++c) {
        // Fills the tail that whole steps will read with a real sample instead of uninitialized
        // memory. The planes are longer than a chunk by this one store.
        Samples(planes[c][0]).store(planes[c] + count);
        channels[c].apply(planes[c], planes[c], count);
    }

    if constexpr (layout.channels == 1) {
        copyRow(dst, planes[0], count);
    } else if constexpr (layout.keepsAlpha()) {
        // Only the written channels are stored, one by one, so the destination keeps its alpha;
        // joining whole pixels would overwrite it.
        for (int x = 0; x < count; ++x)
            for (int c = 0; c < layout.written; ++c) store(dst + x * layout.channels + c, planes[c][x]);
    } else {
        joinRows<float, layout.channels>((P*)dst, rows, count);
    }
}

}  // namespace

template <Layout layout>
void applyCurves(Size2D size, Rows<float> dst, Rows<const float> src, const LutRecord& record, int interpolation) {
    Form form = {interpolation, DataType32f, channelCodeOf(layout)};
    // The counts must be in place before the effective interpolation is asked for below.
    for (int c = 0; c < layout.written; ++c) form.counts[c] = record.counts[c];
    Channel channels[layout.written];
    for (int c = 0; c < layout.written; ++c)
        channels[c].prepare(record, c, form.effectiveInterpolation(), int64_t(size.width) * size.height);

    // Lengths and offsets count floats, while count is in pixels, hence the division by the
    // channels. The last chunk of a row may be shorter.
    const auto row = [&](int64_t length, float* to, const float* from) {
        for (int64_t i = 0; i < length; i += chunk * layout.channels) {
            const int count = int(std::min<int64_t>(chunk, (length - i) / layout.channels));
            applyToChunk<layout>(channels, to + i, from + i, count);
        }
    };
    forEachRow({int64_t(size.width) * layout.channels, size.height}, row, dst, src);
}
// The template is defined in this source file, so a layout used elsewhere needs its instantiation
// here to link.
template void applyCurves<C1>(Size2D, Rows<float>, Rows<const float>, const LutRecord&, int);
template void applyCurves<C3>(Size2D, Rows<float>, Rows<const float>, const LutRecord&, int);
template void applyCurves<C4>(Size2D, Rows<float>, Rows<const float>, const LutRecord&, int);
template void applyCurves<AC4>(Size2D, Rows<float>, Rows<const float>, const LutRecord&, int);

}  // namespace q6::lookup
