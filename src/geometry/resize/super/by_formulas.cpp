// The reduction of the common ratios: whole periods by their formulas, the ends of a tile by the table.
//
// A formula works on lanes. They hold the channels of one period, two channels of two periods, or one channel of four.
#include <algorithm>

#include "geometry/resize/row_pass.h"
#include "geometry/resize/super/formulas.h"
#include "geometry/resize/super/reduction.h"

namespace q6::resize {

namespace {

using formulas::Channels, formulas::Ratio;

template <int P, int Q, int channels, class V> KRO_INLINE auto meansOf(const V* pixels, V scale) {
    const auto sums = formulas::sums(Ratio<P, Q>(), Channels<channels>(), pixels);
    return arrayOf<Q>([&](int k) KRO_INLINE_LAMBDA { return sums[k] * scale; });
}

// Four periods of one channel, turned so that each has a lane, and turned back.
template <int P, int Q> KRO_INLINE void reduceFourPeriods(float* to, const float* from, Four scale) {
    Four s[roundedUp(P, 4)];
    if constexpr (P == 2) {
        s[0] = evenElements(Lanes<float, 8>::load(from));
        s[1] = oddElements(Lanes<float, 8>::load(from));
    } else {
#pragma GCC unroll 8
        for (int k = 0; k < P; k += 4) {
#pragma GCC unroll 4
            for (int period = 0; period < 4; ++period) s[k + period] = Four::load(from + period * P + k);
            transposeFour(s[k], s[k + 1], s[k + 2], s[k + 3]);
        }
    }
    const auto means = meansOf<P, Q, 1>(s, scale);
    if constexpr (Q == 1) {
        means[0].store(to);
    } else if constexpr (Q == 2) {
        interleave(means[0], means[1]).store(to);
    } else {  // spare lanes land where the next period will
        auto d = arrayOf<roundedUp(Q, 4)>([&](int k) KRO_INLINE_LAMBDA { return means[k < Q ? k : Q - 1]; });
        transposeFour(d[0], d[1], d[2], d[3]);
        if constexpr (Q > 4) transposeFour(d[4], d[5], d[6], d[7]);
#pragma GCC unroll 4
        for (int period = 0; period < 4; ++period) {
            d[period].store(to + period * Q);
            if constexpr (Q > 4) d[4 + period].store(to + period * Q + 4);
        }
    }
}

// Two periods of two channels; `next` is 1, or 0 for a last period that fills both halves.
template <int P, int Q> KRO_INLINE void reduceTwoPeriods(float* to, const float* from, int64_t next, Four scale) {
    const auto s =
        arrayOf<P>([&](int k) KRO_INLINE_LAMBDA { return loadTwoPairs(from + 2 * k, from + 2 * (next * P + k)); });
    const auto means = meansOf<P, Q, 2>(s.data(), scale);
#pragma GCC unroll 8
    for (int k = 0; k < Q; ++k) {
        storePixel<C2>(to + 2 * k, means[k]);
        storePixel<C2>(to + 2 * (next * Q + k), picked<2, 3, 2, 3>(means[k]));
    }
}

template <int P, int Q, int channels> void reducePeriods(float* to, const float* from, int64_t count, float scale) {
    if constexpr (channels == 1) {
        int64_t i = 0;
        for (; i + 4 <= count; i += 4) reduceFourPeriods<P, Q>(to + i * Q, from + i * P, scale);
        for (int64_t left = count % 4; left > 0; --left, ++i)
            store((std::array<float, Q>*)(to + i * Q), meansOf<P, Q, 1>(from + i * P, scale));
    } else if constexpr (channels == 2) {
        int64_t i = 0;
        for (; i + 2 <= count; i += 2) reduceTwoPeriods<P, Q>(to + 2 * i * Q, from + 2 * i * P, 1, scale);
        if (i < count) reduceTwoPeriods<P, Q>(to + 2 * i * Q, from + 2 * i * P, 0, scale);
    } else {  // the spare lane of three channels lands where the next pixel will
        for (int64_t i = 0; i < count; ++i) {
            const auto s =
                arrayOf<P>([&](int k) KRO_INLINE_LAMBDA { return Four::load(from + (i * P + k) * channels); });
            const auto means = meansOf<P, Q, channels>(s.data(), Four(scale));
#pragma GCC unroll 8
            for (int k = 0; k < Q; ++k) means[k].store(to + (i * Q + k) * channels);
        }
    }
}

template <int P, int Q, int channels>
void reduceLeftOver(float* to, const float* from, int64_t count, const Columns& columns) {
    for (int64_t i = 0; i < count; ++i) {
        const bool isUnpaired = i % 2 == 0 && i + 1 == count;
        const formulas::LeftOver leftOver = {columns.scale, columns.elements == Elements::floats, isUnpaired};
        for (int c = 0; c < channels; ++c) {
            const auto s = arrayOf<P>([&](int k) { return from[(i * P + k) * channels + c]; });
            const auto means = leftOver.means(Ratio<P, Q>(), s.data());
            for (int k = 0; k < Q; ++k) to[(i * Q + k) * channels + c] = means[k];
        }
    }
}

template <int P, int Q, int channels>
void reduceWholePeriods(float* to, const float* from, int64_t count, const Columns& columns) {
    constexpr int block = formulas::periodsPerBlock(P, Q, channels);
    constexpr bool spansBlock = channels == 1 && P == 8;
    constexpr int atOnce = spansBlock ? block : 1;
    const int64_t inBlocks = count - count % block;
    reducePeriods<atOnce * P, atOnce * Q, channels>(to, from, inBlocks / atOnce, columns.scale);
    if constexpr (block > 1)
        reduceLeftOver<P, Q, channels>(to + inBlocks * Q * channels, from + inBlocks * P * channels, count % block,
                                       columns);
}

using WholePeriods = void (*)(float* to, const float* from, int64_t count, const Columns& columns);

[[gnu::noinline]] void reduceWithEnds(float* means, const float* sums, const Columns& columns, int channels,
                                      WholePeriods whole) {
    const ResizeAxis& axis = columns.axis;
    const int64_t q = axis.dstPeriod, first = columns.span.first, end = columns.span.end;
    const int64_t firstWhole = std::min(roundedUp(first, int(q)), end), endWhole = std::max(end - end % q, firstWhole);
    const auto meansAt = [&](int64_t column) {
        return means + (column - first) * channels;
    };
    const auto sumsAt = [&](int64_t column) {
        return sums + (axis.firstCovered(column) - axis.firstCovered(first)) * channels;
    };
    const auto byTable = [&](Range span) {
        if (span.count() == 0) return;
        const FourTaps order = q == 2 ? FourTaps::inTurn : FourTaps::inPairs;
        const Reduction reduce = reductionByTable(channels, axis.taps, order, columns.elements);
        reduce(meansAt(span.first), sumsAt(span.first), {axis, span, columns.scale, columns.elements});
    };
    byTable({first, firstWhole});
    if (firstWhole < endWhole) whole(meansAt(firstWhole), sumsAt(firstWhole), (endWhole - firstWhole) / q, columns);
    byTable({endWhole, end});
}

template <int P, int Q, int channels> void reduce(float* means, const float* sums, const Columns& columns) {
    reduceWithEnds(means, sums, columns, channels, reduceWholePeriods<P, Q, channels>);
}

struct CommonRatio {
    uint32_t srcPeriod, dstPeriod;
    Reduction byChannels[4];
};
template <int P, int Q>
constexpr CommonRatio forAll = {P, Q, {reduce<P, Q, 1>, reduce<P, Q, 2>, reduce<P, Q, 3>, reduce<P, Q, 4>}};
template <int P, int Q>
constexpr CommonRatio notForThree = {P, Q, {reduce<P, Q, 1>, reduce<P, Q, 2>, nullptr, reduce<P, Q, 4>}};

constexpr CommonRatio commonRatios[] = {
    forAll<2, 1>,      forAll<3, 1>,      forAll<4, 1>,       forAll<3, 2>,
    forAll<5, 2>,      forAll<4, 3>,      forAll<5, 3>,       forAll<7, 3>,
    forAll<5, 4>,      forAll<6, 5>,      forAll<9, 8>,       notForThree<7, 2>,
    notForThree<8, 3>, notForThree<9, 4>, notForThree<10, 7>, {8, 1, {reduce<8, 1, 1>}}};

}  // namespace

Reduction reductionByFormulas(int channels, const ResizeAxis& axis) {
    for (const CommonRatio& ratio : commonRatios)
        if (ratio.srcPeriod == axis.srcPeriod && ratio.dstPeriod == axis.dstPeriod)
            return ratio.byChannels[channels - 1];
    return nullptr;
}

}  // namespace q6::resize
