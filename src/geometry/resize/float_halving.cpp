// Floats to half the size: no index is loaded, and the four pixels that become one are mixed at once.
#include "geometry/resize/tile.h"
#include "simd/array_of.h"
#include "simd/between.h"
#include "simd/prefetch.h"
#include "simd/reorder.h"

namespace q6::resize {

namespace {

using Four = Lanes<float, 4>;

// Lanes of a row and their neighbours to the right.
struct Pairs {
    Four left, right;
};

// Four lanes from the place `first` on of pixels that have so many. Each gets the weight of its pixel.
template <int channels, int first> KRO_INLINE Four weightsOf(const float* pixels) {
    constexpr auto pixel = [](int i) {
        return (first + i) / channels;
    };
    if constexpr (channels == 4) return *pixels;
    else return picked<pixel(0), pixel(1), pixel(2), pixel(3)>(Four::load(pixels));
}

struct Interpolation {
    const float* across;  // a weight for each column
    float down;

    template <int channels, int first> KRO_INLINE Four mixed(int64_t x, const Pairs& upper, const Pairs& lower) const {
        const Four weights = weightsOf<channels, first>(across + x);
        return between(between(upper.left, upper.right, weights), between(lower.left, lower.right, weights),
                       Four(down));
    }
};

// In the order of super-sampling, which adds up rows from 0 on: zeros of any sign give 0.
struct Mean {
    template <int, int> KRO_INLINE Four mixed(int64_t, const Pairs& upper, const Pairs& lower) const {
        return ((0.0f + upper.left + lower.left) + (0.0f + upper.right + lower.right)) * 0.25f;
    }
};

// Results that are made at once fill whole registers. In a spare lane, parts of two would mix, which can overflow.
template <int channels> constexpr int atOnce = channels == 4 ? 1 : 4;

// What becomes four lanes of these results, from the place `first` on.
template <int channels, int first> KRO_INLINE Pairs pairsIn(const float* row) {
    const auto at = [=](int place) KRO_INLINE_LAMBDA {
        return Four::load(row + place);
    };
    if constexpr (channels == 1) return {picked<0, 2, 0, 2>(at(0), at(4)), picked<1, 3, 1, 3>(at(0), at(4))};
    else if constexpr (channels == 4) return {at(0), at(4)};
    // The end of a pixel, and the beginning of the next but one.
    else if constexpr (first == 0) return {firstOf<3>(at(0), at(3)), firstOf<3>(at(3), at(6))};
    else if constexpr (first == 4) return {picked<1, 2, 2, 3>(at(6), at(10)), picked<0, 1, 1, 2>(at(10), at(14))};
    else return {firstOf<1>(at(14), at(17)), firstOf<1>(at(17), at(20))};
}

// So many results need about a line of each row.
template <int channels> constexpr int eachStep = channels == 1 ? 8 : channels == 3 ? 4 : 2;

// The last step asks for nothing: what lies behind a row may be no part of the image.
template <int channels> Stretches stretchesOf(int64_t count, int64_t toNext) {
    return Stretches(2, toNext, count - 1, sizeof(Pixel<float, 2 * channels>), eachStep<channels>);
}

template <int channels, class Mix>
[[gnu::noinline]] void halveRow(float* to, const float* upper, const float* lower, int64_t count,
                                const Stretches& stretches, Mix mix) {
    constexpr int most = atOnce<channels>, step = eachStep<channels>;
    const auto make = [=](int64_t x) KRO_INLINE_LAMBDA {
        const float *const a = upper + 2 * x * channels, *const b = lower + 2 * x * channels;
        const auto results = arrayOf<most * channels / 4>([=](auto i) KRO_INLINE_LAMBDA {
            constexpr int first = 4 * i;
            return mix.template mixed<channels, first>(x, pairsIn<channels, first>(a), pairsIn<channels, first>(b));
        });
        for (size_t i = 0; i < results.size(); ++i) results[i].store(to + x * channels + 4 * i);
    };
    int64_t x = 0;
    for (const Stretch stretch : stretches)
        for (; x < stretch.end; x += step) {
            for (const float* row : {upper, lower})
                prefetch<step * sizeof(Pixel<float, 2 * channels>)>(rowBelow(row + 2 * x * channels, stretch.ahead));
            for (int i = 0; i < step; i += most) make(x + i);
        }
    for (; x < count - most; x += most) make(x);
    if (count >= most) return make(count - most);
    for (; x < count; ++x) {
        const auto pair = [=](const float* row) KRO_INLINE_LAMBDA {
            const float* const left = row + 2 * x * channels;
            return Pairs{loadPixel<float, allOf<channels>>(left), loadPixel<float, allOf<channels>>(left + channels)};
        };
        storePixel<allOf<channels>>(to + x * channels, mix.template mixed<4, 0>(x, pair(upper), pair(lower)));
    }
}

// Of many short rows without a gap, memory gives four channels faster one row after the other than two rows at once.
bool isFasterRowByRow(Size2DL size, int64_t step) {
    const int64_t rowBytes = size.width * int64_t(sizeof(Pixel<float, 8>));
    return rowBytes <= 12 << 10 && !hidesNextRow(step, rowBytes) && isWorthAsking(2 * size.height * rowBytes);
}

}  // namespace

template <int channels> bool halve(Rows<const float> src, Rows<float> dst, Size2DL size, Taps<float> x, Taps<float> y) {
    const int64_t skippedRows = y.index[size.height - 1] - y.index[0] - 2 * (size.height - 1);  // or shared, below 0
    if (skippedRows < 0 || !runsBy(2, x.index, size.width)) return false;
    if (channels == 4 && skippedRows == 0 && isFasterRowByRow(size, src.step)) return false;
    const int64_t rowsToNext = size.height > 1 ? y.index[1] - y.index[0] : 0;
    const Stretches stretches = stretchesOf<channels>(size.width, rowsToNext * src.step);
    for (int64_t j = 0; j < size.height; ++j) {
        const float* const upper = src.at(int64_t(x.index[0]) * channels, y.index[j]);
        halveRow<channels>(dst.row(j), upper, rowBelow(upper, src.step), size.width, stretches,
                           Interpolation{x.weights, y.weights[j]});
    }
    return true;
}

template <int channels> void halve(Rows<const float> src, Rows<float> dst, Size2DL size) {
    const Stretches stretches = stretchesOf<channels>(size.width, int64_t(2 * uint64_t(src.step)));
    for (int64_t j = 0; j < size.height; ++j)
        halveRow<channels>(dst.row(j), src.row(2 * j), src.row(2 * j + 1), size.width, stretches, Mean());
}

#define KRO_LAYOUT(channels)                                                                          \
    template bool halve<channels>(Rows<const float>, Rows<float>, Size2DL, Taps<float>, Taps<float>); \
    template void halve<channels>(Rows<const float>, Rows<float>, Size2DL);
KRO_LAYOUT(1)
KRO_LAYOUT(3)
KRO_LAYOUT(4)

}  // namespace q6::resize
