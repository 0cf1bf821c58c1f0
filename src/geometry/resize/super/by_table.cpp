// The reduction of any ratio: every mean from the entries of its position.
#include "frame/alignment.h"
#include "geometry/resize/row_pass.h"
#include "geometry/resize/super/reduction.h"
#include "geometry/resize/super/row_sums.h"
#include "geometry/resize/windows.h"
#include "kernels/row/exact.h"
#include "simd/gather.h"

namespace q6::resize {

namespace {

constexpr int anyTaps = 0, manyTaps = -1;  // manyTaps: more than mostInSingles

// A pixel, its channels in the lanes. Three channels bring a neighbour's first one along.
template <int channels> inline constexpr Layout moved = allOf<channels == 3 ? 4 : channels>;

// Shuffles that make a cell's taps of four neighbours, by the place of its last pixel among them.
template <int taps>
constexpr auto tapPlaces = exact::table<64>([](int i) {
    const int last = i / 16, tap = i % 16 / 4;
    return uint8_t(tap < taps ? std::min(tap, last) * 4 + i % 4 : nowhere);
});

// The entries of one position. Left-over entries repeat the last pixel with a weight of 0, which turns an infinity
// into NaN. Sums of integers are finite, so their taps are simply the pixels that follow the first. So are those of
// floats on a shifted grid, where entries with a weight of 0 can lie beside the cell: they add nothing, not even NaN.
template <int count, Elements elements> struct Cell {
    static constexpr int channels = count;

    const float* periodStart;  // the pixel that the indices count from
    const int32_t* index;
    const float* weights;

    KRO_INLINE const float* at(int64_t tap) const {
        return periodStart + (elements == Elements::floats ? index[tap] : index[0] + tap) * channels;
    }
    KRO_INLINE Cell from(int64_t tap) const { return {periodStart, index + tap, weights + tap}; }

    KRO_INLINE static Four weighted(Four pixels, Four weights) {
        if constexpr (elements == Elements::shiftedFloats) pixels = pixels & bitsAs<float>(weights != 0.0f);
        return pixels * weights;
    }
    // With the tap's weight in all lanes.
    KRO_INLINE Four product(int64_t tap, Four weight) const {
        return weighted(loadPixel<float, moved<channels>>(at(tap)), weight);
    }
    // Of one channel: the products of four taps, from `first` on.
    KRO_INLINE Four products(int64_t first) const {
        const Four w = Four::load(weights + first);
        if constexpr (elements != Elements::floats) return weighted(Four::load(at(first)), w);
        else return gathered<Four>([&](int k) KRO_INLINE_LAMBDA { return *at(first + k); }) * w;
    }
    // The same for all of up to four taps; the lanes after them mean nothing.
    template <int taps> KRO_INLINE Four allProducts() const {
        if constexpr (elements != Elements::floats) return products(0);
        const auto places = Sixteen::load(tapPlaces<taps>.data() + 16 * (index[taps - 1] - index[0]));
        return bitsAs<float>(tableAt(Sixteen::load(at(0)), places)) * Four::load(weights);
    }
};

// Goes through the positions, from one period into the next.
template <class Cell> class CellWalk {
public:
    CellWalk(const float* sums, const Columns& columns)
        : index(columns.axis.index),
          weights(columns.axis.weights32f),
          entries(int64_t(columns.axis.dstPeriod) * columns.axis.taps),
          period(int64_t(columns.axis.srcPeriod) * Cell::channels),
          entry(columns.span.first % columns.axis.dstPeriod * columns.axis.taps),
          periodStart(sums - int64_t(index[entry]) * Cell::channels) {}

    KRO_INLINE Cell next(int64_t taps) {
        const Cell cell = {periodStart, index + entry, weights + entry};
        entry += taps;
        if (__builtin_expect(entry == entries, 0)) {
            entry = 0;
            periodStart += period;
        }
        return cell;
    }

    // Calls use() with the next four. Within a period they lie at fixed distances, which saves most of the walk.
    template <class Use> KRO_INLINE void withNextFour(int64_t taps, Use use) {
        if (entry + 4 * taps >= entries) return use(arrayOf<4>([&](int) KRO_INLINE_LAMBDA { return next(taps); }));
        use(arrayOf<4>([&](int i) KRO_INLINE_LAMBDA {
            return Cell{periodStart, index + entry + i * taps, weights + entry + i * taps};
        }));
        entry += 4 * taps;
    }

private:
    const int32_t* const index;
    const float* const weights;
    const int64_t entries, period;
    int64_t entry;
    const float* periodStart;
};

// ---- Up to four taps

template <int taps, FourTaps order> KRO_INLINE Four sumOfFew(const std::array<Four, 4>& t) {
    if constexpr (taps == 2) return t[0] + t[1];
    else if constexpr (taps == 3) return (t[0] + t[1]) + t[2];
    else if constexpr (order == FourTaps::inTurn) return ((t[0] + t[1]) + t[2]) + t[3];
    else if constexpr (order == FourTaps::inPairs) return (t[0] + t[1]) + (t[2] + t[3]);
    else return (t[0] + t[2]) + (t[1] + t[3]);
}

template <int taps, FourTaps order, class Cell> KRO_INLINE Four sumOfShortCell(const Cell& cell) {
    const Four weights = Four::load(cell.weights);
    return sumOfFew<taps, order>(arrayOf<4>([&](auto k) KRO_INLINE_LAMBDA {
        if constexpr (k < taps) return cell.product(k, picked<k, k, k, k>(weights));
        else return Four(0);
    }));
}

// ---- More taps. Products are added in turn up to a weight on a 16-byte boundary, then in blocks with a sum for each
// of their places, and the rest in turn again.

constexpr int tapsPerBlock(int channels) { return channels == 1 ? 8 : 4; }

// The blocks from `first` to `end`, whose first place begins with `head`.
template <class Cell> KRO_INLINE Four sumOfBlocks(const Cell& cell, Four head, int64_t first, int64_t end) {
    if constexpr (Cell::channels == 1) {
        Four front = head, back = 0;
        for (int64_t k = first; k < end; k += 8) {
            front = front + cell.products(k);
            back = back + cell.products(k + 4);
        }
        const Four sums = front + back, halves = sums + picked<2, 3, 0, 1>(sums);
        return halves + picked<1, 0, 3, 2>(halves);  // (0 + 2) + (1 + 3) in every lane
    } else {
        std::array<Four, 4> sums = {head, 0, 0, 0};
        for (int64_t k = first; k < end; k += 4) {
            const Four weights = Four::load(cell.weights + k);
            sums = arrayOf<4>(
                [&](auto i) KRO_INLINE_LAMBDA { return sums[i] + cell.product(k + i, picked<i, i, i, i>(weights)); });
        }
        return sumOfFew<4, FourTaps::crosswise>(sums);
    }
}

template <class Cell> KRO_INLINE Four sumOfLongCell(const Cell& cell, int64_t taps) {
    constexpr int block = tapsPerBlock(Cell::channels);
    const auto addInTurn = [&](Four sum, int64_t first, int64_t end) KRO_INLINE_LAMBDA {
        for (int64_t k = first; k < end; ++k) sum = sum + cell.product(k, cell.weights[k]);
        return sum;
    };
    const int64_t head = floatsBeforeBoundary(cell.weights);
    if (taps < head + block) return addInTurn(0, 0, taps);
    const int64_t rest = taps - ((taps - head) & (block - 1));
    return addInTurn(sumOfBlocks(cell, addInTurn(0, 0, head), head, rest), rest, taps);
}

// Thousands of taps are added in parts, whose totals are doubles.
template <class Cell> [[gnu::noinline]] Four sumInDoubles(const Cell& cell, int64_t taps) {
    Lanes<double, 4> total = 0;
    for (int64_t k = 0; k < taps; k += mostInSingles)
        total = total + widen<double>(sumOfLongCell(cell.from(k), std::min(mostInSingles, taps - k)));
    return toFloat(total);
}

// ---- Four positions of one channel with fewer taps than a block, turned so that each has a lane

template <int taps, FourTaps order, class Cell> KRO_INLINE Four sumsOfFourCells(const std::array<Cell, 4>& cells) {
    std::array<Four, 4> first, last;  // four products each, which overlap
#pragma GCC unroll 4
    for (int i = 0; i < 4; ++i) {
        if constexpr (taps <= 4) {
            first[i] = cells[i].template allProducts<taps>();
        } else {
            first[i] = cells[i].products(0);
            last[i] = cells[i].products(taps - 4);
        }
    }
    transposeFour(first[0], first[1], first[2], first[3]);
    if constexpr (taps <= 4) return sumOfFew<taps, order>(first);
    transposeFour(last[0], last[1], last[2], last[3]);
    Four sum = 0;
#pragma GCC unroll 8
    for (int k = 0; k < taps; ++k) sum = sum + (k < 4 ? first[k] : last[k - (taps - 4)]);
    return sum;
}

template <class Cell, int taps, FourTaps order = FourTaps::inTurn>
void reduce(float* means, const float* sums, const Columns& columns) {
    CellWalk<Cell> walk(sums, columns);
    const int64_t count = columns.span.count(), tapCount = taps <= 0 ? columns.axis.taps : taps;
    const Four scale = columns.scale;
    const auto storeMean = [&](int64_t i, const Cell& cell) KRO_INLINE_LAMBDA {
        Four sum;
        if constexpr (taps == manyTaps) sum = sumInDoubles(cell, tapCount);
        else if constexpr (taps == anyTaps || taps > 4) sum = sumOfLongCell(cell, tapCount);
        else sum = sumOfShortCell<taps, order>(cell);
        storePixel<moved<Cell::channels>>(means + i * Cell::channels, sum * scale);
    };
    int64_t i = 0;
    if constexpr (taps > 0) {
        for (; i + 4 <= count; i += 4)
            walk.withNextFour(taps, [&](const std::array<Cell, 4>& cells) KRO_INLINE_LAMBDA {
                if constexpr (Cell::channels == 1) {
                    (sumsOfFourCells<taps, order>(cells) * scale).store(means + i);
                } else {
#pragma GCC unroll 4
                    for (int k = 0; k < 4; ++k) storeMean(i + k, cells[k]);
                }
            });
    }
    for (; i < count; ++i) storeMean(i, walk.next(tapCount));
}

template <class Cell> Reduction reductionOfCells(int64_t taps, FourTaps order) {
    if constexpr (Cell::channels == 1) {
        if (taps == 5) return reduce<Cell, 5>;
        if (taps == 6) return reduce<Cell, 6>;
        if (taps == 7) return reduce<Cell, 7>;
    }
    if (taps == 2) return reduce<Cell, 2>;
    if (taps == 3) return reduce<Cell, 3>;
    if (taps != 4) return taps <= mostInSingles ? reduce<Cell, anyTaps> : reduce<Cell, manyTaps>;
    if (order == FourTaps::inTurn) return reduce<Cell, 4, FourTaps::inTurn>;
    if (order == FourTaps::inPairs) return reduce<Cell, 4, FourTaps::inPairs>;
    return reduce<Cell, 4, FourTaps::crosswise>;
}

template <int channels> Reduction reductionOf(int64_t taps, FourTaps order, Elements elements) {
    if constexpr (channels != 2) {  // two channels are always bytes
        if (elements == Elements::floats) return reductionOfCells<Cell<channels, Elements::floats>>(taps, order);
        if (elements == Elements::shiftedFloats)
            return reductionOfCells<Cell<channels, Elements::shiftedFloats>>(taps, order);
    }
    return reductionOfCells<Cell<channels, Elements::integers>>(taps, order);
}

}  // namespace

Reduction reductionByTable(int channels, int64_t taps, FourTaps order, Elements elements) {
    static constexpr std::array byChannels = {reductionOf<1>, reductionOf<2>, reductionOf<3>, reductionOf<4>};
    return byChannels[channels - 1](taps, order, elements);
}

}  // namespace q6::resize
