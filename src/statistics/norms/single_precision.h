// Measures of float images in single precision. Which lane takes which column, and the order in which the lanes are
// combined, decide the last bits of sums and what a NaN makes a maximum forget: rows without gaps stay rows.
#pragma once

#include "simd/joined.h"
#include "statistics/extrema/sides.h"
#include "statistics/norms/measures.h"
#include "statistics/stretches.h"

namespace q6::norms {

// The elements of one image, or the differences of two.
template <class Values> KRO_INLINE Values measured(Values a) { return a; }
template <class Values> KRO_INLINE Values measured(Values a, Values b) { return a - b; }

template <Norm norm, class Values> KRO_INLINE Values termsOf(Values values) {
    if constexpr (norm == L2) return values * values;
    else return absolute(values);
}

template <Norm norm, class Values> KRO_INLINE Values combined(Values held, Values next) {
    if constexpr (norm == Inf) return Largest::keep(held, next);
    else return held + next;
}

template <Norm norm, int channels, int N> KRO_INLINE Measures combinedByChannel(Lanes<float, N> lanes) {
    const auto combine = [](auto held, auto next) KRO_INLINE_LAMBDA {
        return combined<norm>(held, next);
    };
    if constexpr (channels == 3) {
        const auto ofChannel = [&](int c) KRO_INLINE_LAMBDA {
            return combine(combine(combine(lanes.get(c), lanes.get(c + 3)), lanes.get(c + 6)), lanes.get(c + 9));
        };
        return {ofChannel(0), ofChannel(1), ofChannel(2)};
    } else {
        const auto four = foldLanes<4>(lanes, combine);
        if constexpr (channels == 4) return {four.get(0), four.get(1), four.get(2), four.get(3)};
        else return {combine(combine(four.get(0), four.get(2)), combine(four.get(1), four.get(3)))};
    }
}

// N lanes take the elements of a row by turns: 4 or 8, and 12 for three channels. Of eight, only the first four take
// what is left at the end of a row.
template <Norm norm, int channels, int N, class... Float>
[[gnu::noinline]] Measures measureAtOnce(Size2DL size, Rows<const Float>... rows) {
    Lanes<float, N> lanes(0.0f);
    const auto take = [&](auto... values) KRO_INLINE_LAMBDA {
        lanes = combined<norm>(lanes, termsOf<norm>(measured(values...)));
    };
    const auto takeFour = [&](auto... values) KRO_INLINE_LAMBDA {
        lanes.r[0] = combined<norm>(firstLanes<4>(lanes), termsOf<norm>(measured(values...))).r[0];
    };
    const int64_t length = size.width * channels, rest = N == 8 ? length % 8 : 0;
    for (int64_t y = 0; y < size.height; ++y) {
        foldRow<N>(take, length - rest, 0, rows.row(y)...);
        foldRow<4>(takeFour, rest, 0, rows.at(length - rest, y)...);
    }
    return combinedByChannel<norm, channels>(lanes);
}

// Relative norms of one and of four channels have four lanes for each of their measures. Every step waits for the one
// before, so the two go side by side.
template <Norm norm, int channels>
[[gnu::noinline]] Fraction measureRelativeAtOnce(Size2DL size, Rows<const float> src1, Rows<const float> src2) {
    Lanes<float, 4> difference(0.0f), second(0.0f);
    const auto take = [&](auto a, auto b) KRO_INLINE_LAMBDA {
        difference = combined<norm>(difference, termsOf<norm>(a - b));
        second = combined<norm>(second, termsOf<norm>(b));
    };
    for (int64_t y = 0; y < size.height; ++y) foldRow<4>(take, size.width * channels, 0, src1.row(y), src2.row(y));
    return {combinedByChannel<norm, channels>(difference), combinedByChannel<norm, channels>(second)};
}

// measure(size, rows) is one of the two above.
template <Norm norm, int channels, class Measure, class... Float>
auto measureInSingle(Measure measure, Size2DL size, Rows<const Float>... rows) {
    if (norm == Inf || statistics::isSummedAtOnce<channels>(size)) return measure(size, rows...);
    decltype(measure(size, rows...)) total = {};
    statistics::forEachStretch(
        size, [&](int64_t x, int64_t y, Size2DL part) { total += measure(part, rows.from(x * channels, y)...); });
    return total;
}

}  // namespace q6::norms
