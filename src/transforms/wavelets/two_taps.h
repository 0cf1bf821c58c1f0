// Filters of two taps, such as Haar's, which meet the same pixels: a few pixels of the image make as many of the
// subbands, and the other way round, so that no sum leaves the registers between the column pass and the row pass.
#pragma once

#include <algorithm>

#include "simd/joined.h"
#include "transforms/wavelets/pixels.h"
#include "transforms/wavelets/subbands.h"
#include "transforms/wavelets/sums.h"

namespace q6::wavelets {

inline constexpr int pixelsAtOnce = 4;  // of each subband, which must be so wide

struct TwoTaps {
    Lanes<float, 4> first, second;

    template <int N> KRO_INLINE Lanes<float, N> sum(Lanes<float, N> a, Lanes<float, N> b) const {
        return added(0.0f + a * repeatedRegister<N>(first), b * repeatedRegister<N>(second));
    }
    // For sums that go into others, where the signs of zeros do not show.
    template <int N> KRO_INLINE Lanes<float, N> partialSum(Lanes<float, N> a, Lanes<float, N> b) const {
        return added(a * repeatedRegister<N>(first), b * repeatedRegister<N>(second));
    }
};

template <class Transform> KRO_INLINE void forEachBlock(Size2D size, Transform transform) {
    for (int64_t y = 0; y < size.height; ++y)
        for (int64_t x = 0; x < size.width; x += pixelsAtOnce)
            transform(std::min<int64_t>(x, size.width - pixelsAtOnce), y);
}

template <int channels>
void analyseTwoTaps(const WtFwdRecord<channels>& record, Rows<const float> source, const Subbands<float>& subbands,
                    Size2D size) {
    const auto tapsOf = [](const WtFwdBand<channels>* band) {
        return TwoTaps{band->columns->taps[0], band->columns->taps[1]};
    };
    const TwoTaps low = tapsOf(record.low), high = tapsOf(record.high);
    const Rows<const float> rows = source.from(-record.left * channels, -record.left);
    forEachBlock(size, [low, high, rows, to = subbands](int64_t x, int64_t y) KRO_INLINE_LAMBDA {
        using Pixels = Lanes<float, 2 * pixelsAtOnce * channels>;
        const int64_t i = x * channels;
        const Pixels upper = Pixels::load(rows.at(2 * i, 2 * y)), lower = Pixels::load(rows.at(2 * i, 2 * y + 1));
        const auto filterRow = [&](Pixels row, float* toLow, float* toHigh) KRO_INLINE_LAMBDA {
            const auto even = everyOtherPixel<channels, 0>(row), odd = everyOtherPixel<channels, 1>(row);
            low.sum(even, odd).store(toLow);
            high.sum(even, odd).store(toHigh);
        };
        filterRow(low.partialSum(upper, lower), to.approx.at(i, y), to.vertical.at(i, y));
        filterRow(high.partialSum(upper, lower), to.horizontal.at(i, y), to.diagonal.at(i, y));
    });
}

// The filters' anchor is how much further on the subbands' pixels stand that make odd rows and odd pixels.
template <int channels, int anchor>
void synthesiseTwoTaps(const WtInvRecord<channels>& record, const Subbands<const float>& subbands,
                       Rows<float> destination, Size2D size) {
    struct Phase {
        TwoTaps down, along;
    };
    const auto phase = [&](const WtPhaseColumns* WtInvBand<channels>::*columns) {
        const auto low = (record.low->*columns)->columns->taps[0], high = (record.high->*columns)->columns->taps[0];
        return Phase{{low, high}, {high, low}};  // along the rows the high band's products come first
    };
    const Phase even = phase(&WtInvBand<channels>::first), odd = phase(&WtInvBand<channels>::second);
    forEachBlock(size, [even, odd, from = subbands, destination](int64_t x, int64_t y) KRO_INLINE_LAMBDA {
        using Pixels = Lanes<float, pixelsAtOnce * channels>;
        const auto makeRow = [&](const TwoTaps& down, int64_t fromRow, float* to) KRO_INLINE_LAMBDA {
            const auto pixels = [&](const TwoTaps& along, int64_t fromPixel) KRO_INLINE_LAMBDA {
                const auto at = [&](Rows<const float> subband) KRO_INLINE_LAMBDA {
                    return Pixels::load(subband.at(fromPixel * channels, fromRow));
                };
                const Pixels low = down.partialSum(at(from.approx), at(from.horizontal));
                return along.sum(down.partialSum(at(from.vertical), at(from.diagonal)), low);
            };
            pixelsByTurns<channels>(pixels(even.along, x), pixels(odd.along, x + anchor)).store(to);
        };
        makeRow(even.down, y, destination.at(2 * x * channels, 2 * y));
        makeRow(odd.down, y + anchor, destination.at(2 * x * channels, 2 * y + 1));
    });
}

}  // namespace q6::wavelets
