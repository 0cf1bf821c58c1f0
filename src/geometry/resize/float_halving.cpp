// Floats to half the size: no index is loaded, and the four pixels that become one are mixed at once.
#include "geometry/resize/tile.h"
#include "simd/between.h"
#include "simd/prefetch.h"
#include "simd/reorder.h"

namespace q6::resize {

namespace {

using Four = Lanes<float, 4>;

// Two neighbours of the upper row, and the two below them.
struct Square {
    Four left, right, leftBelow, rightBelow;
};

struct Interpolation {
    const float* across;  // a weight for each column
    float down;

    template <int pixels> KRO_INLINE Four mixed(int64_t x, const Square& s) const {
        const Four weight = pixels == 4 ? Four::load(across + x) : Four(across[x]);
        return between(between(s.left, s.right, weight), between(s.leftBelow, s.rightBelow, weight), Four(down));
    }
};

// In the order of super-sampling, which adds up rows from 0 on: zeros of any sign give 0.
struct Mean {
    template <int> KRO_INLINE Four mixed(int64_t, const Square& s) const {
        return ((0.0f + s.left + s.leftBelow) + (0.0f + s.right + s.rightBelow)) * 0.25f;
    }
};

// Of three channels the last pixel is made by itself: a spare lane lands where the next one will.
template <int channels> Stretches stretchesOf(int64_t count, int64_t toNext) {
    return Stretches(2, toNext, channels == 3 ? count - 1 : count, sizeof(Pixel<float, 2 * channels>),
                     channels == 1 ? 8 : 2);
}

template <int channels, class Mix>
[[gnu::noinline]] void halveRow(float* to, const float* upper, const float* lower, int64_t count,
                                const Stretches& stretches, Mix mix) {
    constexpr int atOnce = channels == 1 ? 4 : 1;  // pixels that fill the lanes
    const auto makeLanes = [=](int64_t x) KRO_INLINE_LAMBDA {
        const float *const a = upper + 2 * x * channels, *const b = lower + 2 * x * channels;
        Square s;
        if constexpr (channels == 1) {
            const Four first = Four::load(a), last = Four::load(a + 4);
            const Four firstBelow = Four::load(b), lastBelow = Four::load(b + 4);
            s = {picked<0, 2, 0, 2>(first, last), picked<1, 3, 1, 3>(first, last),
                 picked<0, 2, 0, 2>(firstBelow, lastBelow), picked<1, 3, 1, 3>(firstBelow, lastBelow)};
        } else {
            s = {Four::load(a), Four::load(a + channels), Four::load(b), Four::load(b + channels)};
        }
        mix.template mixed<atOnce>(x, s).store(to + x * channels);
    };
    int64_t x = 0;
    for (const Stretch stretch : stretches)
        for (; x < stretch.end; x += 2 * atOnce) {
            for (const float* row : {upper, lower}) __builtin_prefetch(rowBelow(row + 2 * x * channels, stretch.ahead));
            makeLanes(x);
            makeLanes(x + atOnce);
        }
    if (channels == 1 && x + atOnce <= count) {
        makeLanes(x);
        x += atOnce;
    }
    for (; x < count; ++x) {
        const auto pixel = [=](const float* row, int k) KRO_INLINE_LAMBDA {
            return loadPixel<float, allOf<channels>>(row + (2 * x + k) * channels);
        };
        const Square s = {pixel(upper, 0), pixel(upper, 1), pixel(lower, 0), pixel(lower, 1)};
        storePixel<allOf<channels>>(to + x * channels, mix.template mixed<1>(x, s));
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
