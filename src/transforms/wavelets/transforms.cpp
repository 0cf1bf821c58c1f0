// The wavelet transforms: a column pass into the work buffer, then a row pass out of it. The row pass keeps even and
// odd pixels apart, so that it reads and writes neighbours only, whatever the channels.
#include <algorithm>

#include "frame/export.h"
#include "kernels/row/copy.h"
#include "transforms/wavelets/sums.h"

namespace q6::wavelets {
namespace {

template <int channels> using Colour = Pixel<float, channels>;
using Four = Lanes<float, 4>;

// A row, and the same row again a pixel further each time.
template <int channels> Rows<const float> alongRow(const float* row, int64_t first) {
    return {row + first * channels, sizeof(Colour<channels>)};
}

// Calls wide(i) for steps of pairs that may touch the pixel behind them, and exact(i) for each pair that is left.
template <int channels, class Wide, class Exact> KRO_INLINE void forEachPair(int64_t pairs, Wide wide, Exact exact) {
    constexpr int step = channels == 1 ? 4 : 1, spare = channels == 1 ? 0 : 1;
    int64_t i = 0;
#pragma GCC unroll 2
    for (; i + step <= pairs - spare; i += step) wide(i);
    for (; i < pairs; ++i) exact(i);
}

template <int channels, class P = Colour<channels>> void separate(P* even, P* odd, const P* row, int64_t count) {
    const auto wide = [=](int64_t i) KRO_INLINE_LAMBDA {
        if constexpr (channels == 1) {
            const auto pixels = Lanes<float, 8>::load(row + 2 * i);
            evenElements(pixels).store(even + i);
            oddElements(pixels).store(odd + i);
        } else {
            Four::load(row + 2 * i).store(even + i);
            Four::load(row + 2 * i + 1).store(odd + i);
        }
    };
    forEachPair<channels>(count / 2, wide, [=](int64_t i) KRO_INLINE_LAMBDA {
        store(even + i, load(row + 2 * i));
        store(odd + i, load(row + 2 * i + 1));
    });
    if (count % 2) store(even + count / 2, load(row + count - 1));
}

template <int channels, class P = Colour<channels>> void merge(P* row, const P* even, const P* odd, int64_t pairs) {
    const auto wide = [=](int64_t i) KRO_INLINE_LAMBDA {
        if constexpr (channels == 1) {
            interleave(Four::load(even + i), Four::load(odd + i)).store(row + 2 * i);
        } else {
            Four::load(even + i).store(row + 2 * i);
            Four::load(odd + i).store(row + 2 * i + 1);
        }
    };
    forEachPair<channels>(pairs, wide, [=](int64_t i) KRO_INLINE_LAMBDA {
        store(row + 2 * i, load(even + i));
        store(row + 2 * i + 1, load(odd + i));
    });
}

template <class T> struct Subbands {
    Rows<T> approx, horizontal, vertical, diagonal;

    bool hasNull() const { return anyNull(approx.first, horizontal.first, vertical.first, diagonal.first); }
    bool hasBadStep() const { return anyBelow(1, approx.step, horizontal.step, vertical.step, diagonal.step); }
};

template <class A, class B> StatusCode checkImages(Rows<A> image, const Subbands<B>& subbands, Size2D size) {
    if (!image.first || subbands.hasNull()) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    return image.step < 1 || subbands.hasBadStep() ? StatusBadStep : StatusOk;
}

// `width` pixels of row y of the subbands, from x on.
struct Run {
    int64_t x, y, width;
};

template <class Transform> void forEachRun(Size2D size, Transform transform) {
    for (int64_t y = 0; y < size.height; ++y)
        for (int64_t x = 0; x < size.width; x += stripWidth)
            transform(Run{x, y, std::min<int64_t>(stripWidth, size.width - x)});
}

// The two subbands that share a filter for the columns.
template <int channels>
void analyse(const WtFwdRecord<channels>& record, const WtFwdBand<channels>& down, Rows<const float> source,
             Rows<float> lowAlong, Rows<float> highAlong, Run run, WorkRows work) {
    using P = Colour<channels>;
    const int64_t seen = record.left + 2 * run.width + record.right;
    const Rows<const float> rows = source.from((2 * run.x - record.left) * channels, 2 * run.y - down.before);
    writeSum(work.first, seen * channels, termOf(down.columns, rows));

    float* const byParity[] = {work.second, work.second + (seen + 1) / 2 * channels};
    separate<channels>((P*)byParity[0], (P*)byParity[1], (const P*)work.first, seen);

    const auto filterRow = [&](const WtFwdBand<channels>& along, Rows<float> subband) {
        const auto everyOtherTap = [&](int firstTap) {
            const int64_t pixel = record.left - along.before + firstTap;
            const int count = (along.columns->count + 1 - firstTap) / 2;
            return Term{alongRow<channels>(byParity[pixel % 2], pixel / 2), along.columns->taps + firstTap, count, 2};
        };
        writeSum(subband.at(run.x * channels, run.y), run.width * channels, everyOtherTap(0), everyOtherTap(1));
    };
    filterRow(*record.low, lowAlong);
    filterRow(*record.high, highAlong);
}

template <int channels>
StatusCode kroiWTFwd(const float* src, int srcStep, float* approx, int approxStep, float* detailH, int detailHStep,
                     float* detailV, int detailVStep, float* detailD, int detailDStep, Size2D roiSize,
                     const WtFwdSpec* spec, uint8_t* buffer) {
    const Rows<const float> source = {src, srcStep};
    const Subbands<float> to = {
        {approx, approxStep}, {detailH, detailHStep}, {detailV, detailVStep}, {detailD, detailDStep}};
    if (anyNull(spec, buffer)) return StatusNullPointer;
    if (channels == 1 && (!src || to.hasNull())) return StatusNullPointer;  // three channels check the record first
    WtFwdRecord<channels> record;
    if (!readRecord(spec, record)) return StatusRecordMismatch;
    if (const StatusCode status = checkImages(source, to, roiSize)) return status;

    const WorkRows work = workRowsIn(buffer, record.rowOffset);
    forEachRun(roiSize, [&](Run run) {
        analyse(record, *record.low, source, to.approx, to.vertical, run, work);
        analyse(record, *record.high, source, to.horizontal, to.diagonal, run, work);
    });
    return StatusOk;
}

template <int channels> const WtPhaseColumns& phaseOf(const WtInvBand<channels>* band, int parity) {
    return parity ? *band->second : *band->first;
}

// The even or the odd one of the two image rows that a row of the subbands gives.
template <int channels>
void synthesise(const WtInvRecord<channels>& record, const Subbands<const float>& from, int rowParity,
                Rows<float> destination, Run run, WorkRows work) {
    const auto filterColumns = [&](const WtInvBand<channels>* along, Rows<const float> low, Rows<const float> high,
                                   float* to) {
        const auto term = [&](const WtInvBand<channels>* down, Rows<const float> subband) {
            const WtPhaseColumns& phase = phaseOf(down, rowParity);
            return termOf(phase.columns, subband.from((run.x - along->before) * channels, run.y - phase.above));
        };
        writeSum(to, (along->before + run.width + along->after) * channels, term(record.low, low),
                 term(record.high, high));
    };
    filterColumns(record.low, from.approx, from.horizontal, work.first);
    filterColumns(record.high, from.vertical, from.diagonal, work.second);

    alignas(16) float byParity[2][stripWidth * channels];
    for (int parity = 0; parity < 2; ++parity) {
        const auto term = [&](const WtInvBand<channels>* along, const float* row) {
            const WtPhaseColumns& phase = phaseOf(along, parity);
            return termOf(phase.columns, alongRow<channels>(row, along->before - phase.above));
        };
        writeTwoSums(byParity[parity], run.width * channels, term(record.low, work.first),
                     term(record.high, work.second));
    }
    using P = Colour<channels>;
    merge<channels>(rowsOf<P>(destination).at(2 * run.x, 2 * run.y + rowParity), (const P*)byParity[0],
                    (const P*)byParity[1], run.width);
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

    const WorkRows work = workRowsIn(buffer, record.rowOffset);
    forEachRun(roiSize, [&](Run run) {
        for (int rowParity = 0; rowParity < 2; ++rowParity) synthesise(record, from, rowParity, destination, run, work);
    });
    return StatusOk;
}

}  // namespace
}  // namespace q6::wavelets

KRO_EXPORT(kroiWTFwd_32f_C1R, q6::wavelets::kroiWTFwd<1>)
KRO_EXPORT(kroiWTFwd_32f_C3R, q6::wavelets::kroiWTFwd<3>)
KRO_EXPORT(kroiWTInv_32f_C1R, q6::wavelets::kroiWTInv<1>)
KRO_EXPORT(kroiWTInv_32f_C3R, q6::wavelets::kroiWTInv<3>)
