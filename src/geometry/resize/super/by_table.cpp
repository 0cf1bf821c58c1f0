// The reduction of any ratio: every mean from the entries of its position. Those with a weight of 0 take part.
#include "frame/alignment.h"
#include "geometry/resize/row_pass.h"
#include "geometry/resize/super/reduction.h"
#include "kernels/row/exact.h"

namespace q6::resize {

namespace {

constexpr int anyTaps = 0;

// The entries of one position, and the pixel that their indices count from.
struct Cell {
    const float* periodStart;
    const int32_t* index;
    const float* weights;
};

// Goes through the positions, from one period into the next.
template <int channels> class CellWalk {
public:
    CellWalk(const float* sums, const Columns& columns)
        : index(columns.axis.index),
          weights(columns.axis.weights32f),
          entries(int64_t(columns.axis.dstPeriod) * columns.axis.taps),
          period(int64_t(columns.axis.srcPeriod) * channels),
          entry(columns.span.first % columns.axis.dstPeriod * columns.axis.taps),
          periodStart(sums - int64_t(index[entry]) * channels) {}

    KRO_INLINE Cell next(int64_t taps) {
        const Cell cell = {periodStart, index + entry, weights + entry};
        entry += taps;
        if (__builtin_expect(entry == entries, 0)) {
            entry = 0;
            periodStart += period;
        }
        return cell;
    }

private:
    const int32_t* const index;
    const float* const weights;
    const int64_t entries, period;
    int64_t entry;
    const float* periodStart;
};

// A pixel, its channels in the lanes. Three channels bring a neighbour's first one along.
template <int channels> inline constexpr Layout moved = allOf<channels == 3 ? 4 : channels>;

template <int channels> KRO_INLINE Four pixelOf(const Cell& cell, int64_t tap) {
    return loadPixel<float, moved<channels>>(cell.periodStart + int64_t(cell.index[tap]) * channels);
}

template <int taps, FourTaps order> KRO_INLINE Four sumOfFew(const std::array<Four, 4>& t) {
    if constexpr (taps == 2) return t[0] + t[1];
    else if constexpr (taps == 3) return (t[0] + t[1]) + t[2];
    else if constexpr (order == FourTaps::inTurn) return ((t[0] + t[1]) + t[2]) + t[3];
    else if constexpr (order == FourTaps::inPairs) return (t[0] + t[1]) + (t[2] + t[3]);
    else return (t[0] + t[2]) + (t[1] + t[3]);
}

template <int channels, int taps, FourTaps order> KRO_INLINE Four sumOfCell(const Cell& cell) {
    const Four weights = loadWidened<float, 4, taps>(cell.weights);
    return sumOfFew<taps, order>(arrayOf<4>([&](auto k) KRO_INLINE_LAMBDA {
        if constexpr (k < taps) return pixelOf<channels>(cell, k) * picked<k, k, k, k>(weights);
        else return Four(0);
    }));
}

// Products are added in turn up to a weight on a 16-byte boundary, then in blocks with a sum for each of their places,
// and the rest in turn again.
template <int channels> KRO_INLINE Four sumOfLongCell(const Cell& cell, int64_t taps) {
    constexpr int block = channels == 1 ? 8 : 4;
    const auto term = [&](int64_t k) KRO_INLINE_LAMBDA {
        return pixelOf<channels>(cell, k) * cell.weights[k];
    };
    const int64_t head = floatsBeforeBoundary(cell.weights);
    Four sum = 0;
    int64_t k = 0;
    if (taps >= head + block) {
        for (; k < head; ++k) sum = sum + term(k);
        auto sums = arrayOf<block>([&](int i) KRO_INLINE_LAMBDA { return i == 0 ? sum : Four(0); });
        for (; k + block <= taps; k += block)
            sums = arrayOf<block>([&](int i) KRO_INLINE_LAMBDA { return sums[i] + term(k + i); });
        sum = sumOfFew<4, FourTaps::crosswise>(arrayOf<4>([&](auto i) KRO_INLINE_LAMBDA {
            if constexpr (block == 8) return sums[i] + sums[i + 4];
            else return sums[i];
        }));
    }
    for (; k < taps; ++k) sum = sum + term(k);
    return sum;
}

// Shuffles that make a cell's taps of four neighbours, by the place of its last pixel among them.
template <int taps>
constexpr auto tapPlaces = exact::table<64>([](int i) {
    const int last = i / 16, tap = i % 16 / 4;
    return uint8_t(tap < taps ? std::min(tap, last) * 4 + i % 4 : 0x80);
});

// Four positions of one channel.
template <int taps, FourTaps order> KRO_INLINE Four sumsOfFourCells(CellWalk<1>& walk) {
    std::array<Four, 4> t;
#pragma GCC unroll 4
    for (Four& products : t) {
        const Cell cell = walk.next(taps);
        const int64_t first = cell.index[0], last = cell.index[taps - 1] - first;
        const auto neighbours = Lanes<uint8_t, 16>::load(cell.periodStart + first);
        const auto places = Lanes<uint8_t, 16>::load(tapPlaces<taps>.data() + 16 * last);
        products = bitsAs<float>(tableAt(neighbours, places)) * loadWidened<float, 4, taps>(cell.weights);
    }
    transposeFour(t[0], t[1], t[2], t[3]);
    return sumOfFew<taps, order>(t);
}

template <int channels, int taps, FourTaps order = FourTaps::inTurn>
void reduce(float* means, const float* sums, const Columns& columns) {
    CellWalk<channels> walk(sums, columns);
    const int64_t count = columns.span.count(), tapCount = taps == anyTaps ? columns.axis.taps : taps;
    const Four scale = columns.scale;
    int64_t i = 0;
    if constexpr (channels == 1 && taps != anyTaps) {
        for (; i + 4 <= count; i += 4) (sumsOfFourCells<taps, order>(walk) * scale).store(means + i);
    }
    for (; i < count; ++i) {
        const Cell cell = walk.next(tapCount);
        Four sum;
        if constexpr (taps == anyTaps) sum = sumOfLongCell<channels>(cell, tapCount);
        else sum = sumOfCell<channels, taps, order>(cell);
        storePixel<moved<channels>>(means + i * channels, sum * scale);
    }
}

template <int channels> Reduction reductionOf(int64_t taps, FourTaps order) {
    if (taps == 2) return reduce<channels, 2>;
    if (taps == 3) return reduce<channels, 3>;
    if (taps != 4) return reduce<channels, anyTaps>;
    if (order == FourTaps::inTurn) return reduce<channels, 4, FourTaps::inTurn>;
    if (order == FourTaps::inPairs) return reduce<channels, 4, FourTaps::inPairs>;
    return reduce<channels, 4, FourTaps::crosswise>;
}

}  // namespace

Reduction reductionByTable(int channels, int64_t taps, FourTaps order) {
    static constexpr std::array byChannels = {reductionOf<1>, reductionOf<2>, reductionOf<3>, reductionOf<4>};
    return byChannels[channels - 1](taps, order);
}

}  // namespace q6::resize
