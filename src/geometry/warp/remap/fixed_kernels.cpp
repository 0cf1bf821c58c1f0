// The kernels that mix bytes in fixed point. Weights have 14 bits after the point. A row's sum loses 8 of them, so that
// it fits in 16 bits again; both steps are then products added in pairs.
#include "geometry/warp/remap/kernels.h"
#include "geometry/warp/remap/windows.h"
#include "kernels/row/exact.h"
#include "simd/ranges.h"
#include "simd/wide_products.h"

namespace q6::warp::remap {
namespace {

constexpr int rowShift = 8, resultShift = 20, halfOfResult = 1 << (resultShift - 1);

using Sums = Four<int32_t>;
using Pairs = Lanes<int16_t, 8>;  // two numbers for each of four lanes

// Pair k is the byte at first + k * stride and the one `gap` after it.
template <int first, int stride, int gap> KRO_INLINE Pairs pairsOf(__m128i bytes) {
    const auto places = [](int k) KRO_INLINE_LAMBDA {
        constexpr uint32_t zerosAbove = 0x80008000;
        return int(zerosAbove | (first + k * stride) | (first + k * stride + gap) << 16);
    };
    return bitsAs<int16_t>(tableAt(asLanes<uint8_t>(bytes), bitsAs<uint8_t>(gathered<Sums>(places))));
}

KRO_INLINE Pairs shortened(Sums row, Sums next) { return halvesOf(row >> rowShift, next << (16 - rowShift)); }

// ---- 2 x 2 taps

template <Blend blend> KRO_INLINE Pairs weightsOf(const float* fractions) {
    Four<float> fraction = Four<float>::load(fractions);
    if constexpr (blend == Blend::FixedDown) fraction = clamped(fraction, 0, 1);
    const Sums second = roundToInt(fraction * float(wholeWeight));
    return halvesOf(wholeWeight - second, second << 16);
}

template <Blend blend> KRO_INLINE Sums blended(Pairs top, Pairs bottom, Pairs across, Pairs down) {
    constexpr int addend = blend == Blend::FixedDown ? 33 : halfOfResult;
    const Pairs rows = shortened(multiplyAddPairs(top, across), multiplyAddPairs(bottom, across));
    return (multiplyAddPairs(rows, down) + addend) >> resultShift;
}

KRO_INLINE Pairs pairsInRow(const FourWindows<uint8_t, 2>& windows, int row) {
    const auto pair = [row](const auto& window) KRO_INLINE_LAMBDA {
        return load((const uint16_t*)window.row(row));
    };
    const __m128i two = _mm_insert_epi16(_mm_cvtsi32_si128(pair(windows.a)), pair(windows.b), 1);
    return pairsOf<0, 2, 1>(_mm_insert_epi16(_mm_insert_epi16(two, pair(windows.c), 2), pair(windows.d), 3));
}
template <int channels> KRO_INLINE Pairs pairsInRow(const Window<uint8_t, channels, 2>& window, int row) {
    return pairsOf<0, 1, channels>(loadLow<2 * channels>(window.row(row)));
}

void twoTapsOfOneChannel(const Source& source, const Cells<float>& cells, uint8_t* to) {
    constexpr Blend blend = Blend::FixedDown;
    mixWindows<uint8_t, 1, 2>(source, cells, to, [&](const auto& windows, int i) KRO_INLINE_LAMBDA {
        return blended<blend>(pairsInRow(windows, 0), pairsInRow(windows, 1), weightsOf<blend>(cells.x.fraction + i),
                              weightsOf<blend>(cells.y.fraction + i));
    });
}

template <int channels, Blend blend> void twoTaps(const Source& source, const Cells<float>& cells, uint8_t* to) {
    int32_t across[cellsAtOnce], down[cellsAtOnce];
    for (int i = 0; i < cells.count; i += 4) {
        weightsOf<blend>(cells.x.fraction + i).store(across + i);
        weightsOf<blend>(cells.y.fraction + i).store(down + i);
    }
    mixWindows<uint8_t, channels, 2>(source, cells, to, [&](const auto& window, int i) KRO_INLINE_LAMBDA {
        return blended<blend>(pairsInRow(window, 0), pairsInRow(window, 1), bitsAs<int16_t>(Sums(across[i])),
                              bitsAs<int16_t>(Sums(down[i])));
    });
}

// ---- 4 x 4 taps

constexpr int placesPerPixel = 512, lastPlace = 3 * placesPerPixel;

// The weights of the cubic through four samples, for each place from the first tap to the last.
constexpr auto cubicWeights = exact::table<lastPlace + 1>([](int place) {
    const auto nearest = [](double weight) {
        return int16_t(weight * wholeWeight + (weight < 0 ? -0.5 : 0.5));
    };
    const auto outer = [=](double u) {
        return nearest((1 - u) * (2 - u) * (3 - u) / 6);
    };
    const auto inner = [=](double u) {
        return nearest(u * (u - 2) * (u - 3) / 2);
    };
    const double u = double(place) / placesPerPixel;
    return std::array{outer(u), inner(u), inner(3 - u), outer(3 - u)};
});

// Taps 0 and 1, and taps 2 and 3; or their weights.
struct TwoPairs {
    Pairs front, back;
};
KRO_INLINE Sums weighted(TwoPairs taps, TwoPairs weights) {
    return multiplyAddPairs(taps.front, weights.front) + multiplyAddPairs(taps.back, weights.back);
}

KRO_INLINE Sums placesOf(const float* fractions) {
    const Sums place = roundToInt(Four<float>::load(fractions) * float(placesPerPixel));
    return clamped(place, 0, lastPlace);
}

template <int channels> KRO_INLINE TwoPairs weightsAt(const uint32_t* places) {
    const auto entry = [=](int k) KRO_INLINE_LAMBDA {
        return (const int32_t*)&cubicWeights[places[k]];
    };
    if constexpr (channels == 1) {
        const auto all = eachRegister<Lanes<int32_t, 8>>(
            [&](int i) KRO_INLINE_LAMBDA { return loadHalves(entry(2 * i), entry(2 * i + 1)); });
        return {bitsAs<int16_t>(evenElements(all)), bitsAs<int16_t>(oddElements(all))};
    } else {
        return {bitsAs<int16_t>(Sums(load(entry(0)))), bitsAs<int16_t>(Sums(load(entry(0) + 1)))};
    }
}

KRO_INLINE TwoPairs tapsInRow(const FourWindows<uint8_t, 4>& windows, int row) {
    const __m128i bytes = (__m128i)windows.words(row).r[0];
    return {pairsOf<0, 4, 1>(bytes), pairsOf<2, 4, 1>(bytes)};
}
template <int channels> KRO_INLINE TwoPairs tapsInRow(const Window<uint8_t, channels, 4>& window, int row) {
    const __m128i bytes = loadLow<4 * channels>(window.row(row));
    return {pairsOf<0, 1, channels>(bytes), pairsOf<2 * channels, 1, channels>(bytes)};
}

template <int channels> void fourTaps(const Source& source, const Cells<float>& cells, uint8_t* to) {
    uint32_t placeX[cellsAtOnce], placeY[cellsAtOnce];
    for (int i = 0; i < cells.count; i += 4) {
        placesOf(cells.x.fraction + i).store(placeX + i);
        placesOf(cells.y.fraction + i).store(placeY + i);
    }
    mixWindows<uint8_t, channels, 4>(source, cells, to, [&](const auto& window, int i) KRO_INLINE_LAMBDA {
        const TwoPairs across = weightsAt<channels>(placeX + i);
        const auto rowSum = [&](int row) KRO_INLINE_LAMBDA {
            return weighted(tapsInRow(window, row), across);
        };
        const TwoPairs rows = {shortened(rowSum(0), rowSum(1)), shortened(rowSum(2), rowSum(3))};
        return (weighted(rows, weightsAt<channels>(placeY + i)) + halfOfResult) >> resultShift;
    });
}

}  // namespace

Kernel<float> fixedBlendKernel(int channels, Blend blend) {
    using enum Blend;
    if (channels == 1) return twoTapsOfOneChannel;
    if (channels == 3) return blend == FixedDown ? twoTaps<3, FixedDown> : twoTaps<3, FixedHalfUp>;
    return blend == FixedDown ? twoTaps<4, FixedDown> : twoTaps<4, FixedHalfUp>;
}

Kernel<float> fixedCubicKernel(int channels) {
    return channels == 1 ? fourTaps<1> : channels == 3 ? fourTaps<3> : fourTaps<4>;
}

}  // namespace q6::warp::remap
