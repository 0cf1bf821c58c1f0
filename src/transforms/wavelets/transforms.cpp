// The wavelet transforms: a column pass into the work buffer, then a row pass out of it. The row pass keeps even and
// odd pixels apart, so that it reads neighbours only, whatever the channels. Two taps need no work buffer.
#include <algorithm>

#include "frame/export.h"
#include "transforms/wavelets/sums.h"
#include "transforms/wavelets/two_taps.h"

namespace q6::wavelets {
namespace {

// A row, and the same row again a pixel further each time.
template <int channels> Rows<const float> alongRow(const float* row, int64_t first) {
    // The step is one pixel in bytes, 12 for three channels, so "row" m begins m pixels further on
    // and each channel meets only its own kind.
    return {row + first * channels, sizeof(Pixel<float, channels>)};
}

template <class A, class B> StatusCode checkImages(Rows<A> image, const Subbands<B>& subbands, Size2D size) {
    if (!image.first || subbands.hasNull()) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    return image.step < 1 || subbands.hasBadStep() ? StatusBadStep : StatusOk;
}

// `width` pixels of row y of the subbands, from x on.
struct Run {
    int64_t x, y, width;
};

// Splits each row into strips that fit the work buffer: a width of 600 gives runs of 256, 256 and
// 88. Nothing in the buffer is kept from one run to the next.
template <class Transform> void forEachRun(Size2D size, Transform transform) {
    for (int64_t y = 0; y < size.height; ++y)
        for (int64_t x = 0; x < size.width; x += stripWidth)
            transform(Run{x, y, std::min<int64_t>(stripWidth, size.width - x)});
}

// Every so many taps, from a first one on, of the filters that a pass takes at once.
template <int filters, int channels>
Term<filters> termOf(const WtFwdBand<channels>* const* bands, Rows<const float> rows, int firstTap, int tapDistance) {
    const int taps = bands[0]->columns->count;
    // The count is rounded up: of five taps at distance 2, three remain from tap 0 and two from
    // tap 1. It comes from the first band, so two filters taken at once must be equally long.
    Term<filters> term = {rows, {}, (taps - firstTap + tapDistance - 1) / tapDistance, tapDistance};
    for (int f = 0; f < filters; ++f) term.taps[f] = bands[f]->columns->taps + firstTap;
    return term;
}

// Takes both filters at once, for which they must meet the same pixels, or one after the other.
template <int channels, int filters>
void analyse(const WtFwdRecord<channels>& record, Rows<const float> source, const Subbands<float>& subbands, Run run,
             WorkRows work) {
    const WtFwdBand<channels>* const bands[] = {record.low, record.high};
    float* const filtered[] = {work.first, work.second};
    // firstOdd must match the split in writeSumsByParity, which puts the odd pixels behind the
    // rounded-up half: 514 pixels seen make 257 even ones, then 257 odd ones.
    const int64_t seen = record.left + 2 * run.width + record.right, firstOdd = (seen + 1) / 2;
    for (int down = 0; down < 2; down += filters) {
        // At the image's edge this begins left of and above the source pointer, by `left` pixels
        // and `before` rows, so readable pixels must lie there.
        const auto rows = source.from((2 * run.x - record.left) * channels, 2 * run.y - bands[down]->before);
        writeSumsByParity<channels>(filtered + down, seen, termOf<filters>(bands + down, rows, 0, 1));
    }

    const Rows<float> results[2][2] = {{subbands.approx, subbands.vertical}, {subbands.horizontal, subbands.diagonal}};
    for (int down = 0; down < 2; ++down) {
        float* const to[] = {results[down][0].at(run.x * channels, run.y),
                             results[down][1].at(run.x * channels, run.y)};
        for (int along = 0; along < 2; along += filters) {
            const auto everyOtherTap = [&](int firstTap) {
                // Counted from the first pixel seen, and never negative because `left` is the
                // larger `before`. Results lie two pixels apart, so one tap meets the same parity
                // for all of them. With left and before both 2, tap 0 starts at even pixel 0 and
                // tap 1 at odd pixel 0.
                const int64_t pixel = record.left - bands[along]->before + firstTap;
                const float* const row = filtered[down] + pixel % 2 * firstOdd * channels;
                return termOf<filters>(bands + along, alongRow<channels>(row, pixel / 2), firstTap, 2);
            };
            // One running sum: the products of the even taps, then those of the odd ones. Another
            // order could round differently.
            writeSums(to + along, run.width * channels, everyOtherTap(0), everyOtherTap(1));
        }
    }
}

template <int channels>
StatusCode kroiWTFwd(const float* src, int srcStep, float* approx, int approxStep, float* detailH, int detailHStep,
                     float* detailV, int detailVStep, float* detailD, int detailDStep, Size2D roiSize,
                     const WtFwdSpec* spec, uint8_t* buffer) {
    const Rows<const float> source = {src, srcStep};
    const Subbands<float> to = {
        {approx, approxStep}, {detailH, detailHStep}, {detailV, detailVStep}, {detailD, detailDStep}};
    // The buffer must not be null even where the two-tap path leaves it unused.
    if (anyNull(spec, buffer)) return StatusNullPointer;
    if (channels == 1 && (!src || to.hasNull())) return StatusNullPointer;  // three channels check the record first
    WtFwdRecord<channels> record;
    if (!readRecord(spec, record)) return StatusRecordMismatch;
    if (const StatusCode status = checkImages(source, to, roiSize)) return status;

    const int low = record.low->columns->count, high = record.high->columns->count;
    // Equal length and equal `before` mean that both filters read the same pixels for each result,
    // so one pass can serve both.
    const bool meetSame = low == high && record.low->before == record.high->before;
    if (meetSame && low == 2 && roiSize.width >= pixelsAtOnce) {
        analyseTwoTaps(record, source, to, roiSize);
    } else {
        const WorkRows work = workRowsIn(buffer, record.rowOffset);
        const auto analyseRun = meetSame ? analyse<channels, 2> : analyse<channels, 1>;
        forEachRun(roiSize, [&](Run run) { analyseRun(record, source, to, run, work); });
    }
    return StatusOk;
}

template <int channels> const WtPhaseColumns& phaseOf(const WtInvBand<channels>* band, int parity) {
    // The parity is that of the result, not of the taps: buildBand has already sorted the phases
    // by the anchor.
    return parity ? *band->second : *band->first;
}

Term<1> termOf(const WtPhaseColumns& phase, Rows<const float> rows) {
    // The tap distance stays 1, since the phase's taps were picked out and reversed when the spec
    // was built.
    return {rows, {phase.columns->taps}, phase.columns->count};
}

// The even or the odd one of the two image rows that a row of the subbands gives.
template <int channels>
void synthesise(const WtInvRecord<channels>& record, const Subbands<const float>& from, int rowParity,
                Rows<float> destination, Run run, WorkRows work) {
    // `along` is the band that will later filter this row lengthwise, so it sets the row's
    // margins; the bands inside `term` filter down the columns.
    const auto filterColumns = [&](const WtInvBand<channels>* along, Rows<const float> low, Rows<const float> high,
                                   float* to) {
        const auto term = [&](const WtInvBand<channels>* down, Rows<const float> subband) {
            const WtPhaseColumns& phase = phaseOf(down, rowParity);
            // Where `above` is -1, this begins one row after y.
            return termOf(phase, subband.from((run.x - along->before) * channels, run.y - phase.above));
        };
        writeSums(&to, (along->before + run.width + along->after) * channels, term(record.low, low),
                  term(record.high, high));
    };
    filterColumns(record.low, from.approx, from.horizontal, work.first);
    filterColumns(record.high, from.vertical, from.diagonal, work.second);

    const auto sums = [&](int parity) {
        const auto term = [&](const WtInvBand<channels>* along, const float* row) {
            const WtPhaseColumns& phase = phaseOf(along, parity);
            // The work row begins `before` pixels ahead of the run, while this phase needs only
            // `above` of them, so the rest is skipped. Two taps with anchor 1 have before 0: even
            // results start at pixel 0, odd ones, with above -1, at pixel 1.
            return termOf(phase, alongRow<channels>(row, along->before - phase.above));
        };
        return TwoSums{term(record.low, work.first), term(record.high, work.second)};
    };
    writePairs<channels>(destination.at(2 * run.x * channels, 2 * run.y + rowParity), run.width, sums(0), sums(1));
}

template <int channels>
StatusCode kroiWTInv(const float* approx, int approxStep, const float* detailH, int detailHStep, const float* detailV,
                     int detailVStep, const float* detailD, int detailDStep, Size2D roiSize, float* dst, int dstStep,
                     const WtInvSpec* spec, uint8_t* buffer) {
    const Subbands<const float> from = {
        {approx, approxStep}, {detailH, detailHStep}, {detailV, detailVStep}, {detailD, detailDStep}};
    const Rows<float> destination = {dst, dstStep};
    if (anyNull(spec, buffer)) return StatusNullPointer;
    WtInvRecord<channels> record;
    if (!readRecord(spec, record)) return StatusRecordMismatch;
    if (const StatusCode status = checkImages(destination, from, roiSize)) return status;

    const int anchor = record.low->anchor;
    const bool twoTaps = record.low->row->length == 2 && record.high->row->length == 2;
    // With two taps the anchor is 0 or 1, so it can become a template argument. Narrower images
    // take the general path, which handles any width.
    if (twoTaps && record.high->anchor == anchor && roiSize.width >= pixelsAtOnce) {
        (anchor ? synthesiseTwoTaps<channels, 1> : synthesiseTwoTaps<channels, 0>)(record, from, destination, roiSize);
    } else {
        const WorkRows work = workRowsIn(buffer, record.rowOffset);
        forEachRun(roiSize, [&](Run run) {
            // Both image rows come from the same subband rows but with different taps, so each
            // runs its own column pass and overwrites the work rows.
            for (int rowParity = 0; rowParity < 2; ++rowParity)
                synthesise(record, from, rowParity, destination, run, work);
        });
    }
    return StatusOk;
}

}  // namespace
}  // namespace q6::wavelets

// In both directions roiSize counts subband pixels; the full image has twice as many each way.
KRO_EXPORT(kroiWTFwd_32f_C1R, q6::wavelets::kroiWTFwd<1>)
KRO_EXPORT(kroiWTFwd_32f_C3R, q6::wavelets::kroiWTFwd<3>)
KRO_EXPORT(kroiWTInv_32f_C1R, q6::wavelets::kroiWTInv<1>)
KRO_EXPORT(kroiWTInv_32f_C3R, q6::wavelets::kroiWTInv<3>)
