// The kernels that mix 2 x 2 taps: down the left column, down the right one, then across.
#include "geometry/warp/mixing.h"
#include "geometry/warp/sampler.h"
#include "kernels/row/copy_short.h"
#include "simd/bytes.h"
#include "simd/gather.h"
#include "simd/joined.h"

namespace q6::warp {
namespace {

template <class F> KRO_INLINE Sides<F> betweenRows(Sides<F> top, Sides<F> bottom, Four<F> fraction) {
    return {between(top.left, bottom.left, fraction), between(top.right, bottom.right, fraction)};
}

// The taps of four cells from i on, as a pair of neighbours in each of two rows. Beyond a side of the source the pair
// stays at the edge, and one of its pixels stands for both taps; the source must be two pixels wide.
template <class T, int channels, Taps taps> class FourPairs {
public:
    template <class F> KRO_INLINE FourPairs(const Source& source, const Cells<F>& cells, int i) {
        const auto image = rowsOf<Pixel<T, channels>>(source.rows);
        const Bound2DL& readable = source.readable;
        if constexpr (taps == Taps::Clamped) {
            const auto [left, right] = columnsIn(readable);
            const auto [top, bottom] = rowsIn(readable);
            const auto x = Four<int32_t>::load(cells.x.index + i), y = Four<int32_t>::load(cells.y.index + i);
            const auto column = limited(x, {left, right - 1});
            isBefore = column > x;
            isAfter = x > column;
            int32_t columns[4], rows[2][4];
            column.store(columns);
            limited(y, {top, bottom}).store(rows[0]);
            (limited(y, {top - 1, bottom - 1}) + 1).store(rows[1]);
#pragma GCC unroll 4
            for (int k = 0; k < 4; ++k) {
                pairs[0][k] = (const T*)image.at(columns[k], rows[0][k]);
                pairs[1][k] = (const T*)image.at(columns[k], rows[1][k]);
            }
        } else {
#pragma GCC unroll 4
            for (int k = 0; k < 4; ++k) {
                pairs[0][k] = (const T*)image.at(cells.x.index[i + k], cells.y.index[i + k]);
                pairs[1][k] = rowBelow(pairs[0][k], image.step);
            }
        }
    }

    // The taps, from the pairs' first and second pixels.
    template <class V> KRO_INLINE Sides<V> tapsOf(Sides<V> pair) const {
        if constexpr (taps == Taps::InMemory) return pair;
        return {select(widen<SignedLike<V>>(isAfter), pair.right, pair.left),
                select(widen<SignedLike<V>>(isBefore), pair.left, pair.right)};
    }

    const T* pairs[2][4];

private:
    Four<int32_t> isBefore = 0, isAfter = 0;
};

// ---- One channel: a lane for each of four pixels

// The top row's taps and the bottom row's.
template <class T, Taps taps, class F>
KRO_INLINE std::array<Sides<F>, 2> tapsOfFour(const Source& source, const Cells<F>& cells, int i) {
    if constexpr (taps == Taps::Constant) {
        const auto blockOf = [&](int cell) KRO_INLINE_LAMBDA {
            return Block<T, 1, 2, taps>(source, cells.x.index[cell], cells.y.index[cell]);
        };
        const auto a = blockOf(i), b = blockOf(i + 1), c = blockOf(i + 2), d = blockOf(i + 3);
        const auto at = [&](int column, int row) KRO_INLINE_LAMBDA {
            return elementsAt(a.at(column, row), b.at(column, row), c.at(column, row), d.at(column, row));
        };
        return {{{at(0, 0), at(1, 0)}, {at(0, 1), at(1, 1)}}};
    } else {
        const FourPairs<T, 1, taps> four(source, cells, i);
        const auto sidesOf = [&](const auto& pairs) KRO_INLINE_LAMBDA {
            return four.tapsOf(pairsAt(pairs[0], pairs[1], pairs[2], pairs[3]));
        };
        return {sidesOf(four.pairs[0]), sidesOf(four.pairs[1])};
    }
}

template <class T, Taps taps, class F>
KRO_INLINE Four<F> fourPixels(const Source& source, const Cells<F>& cells, int i) {
    const auto rows = tapsOfFour<T, taps>(source, cells, i);
    const Sides<F> columns = betweenRows(rows[0], rows[1], Four<F>::load(cells.y.fraction + i));
    return between(columns.left, columns.right, Four<F>::load(cells.x.fraction + i));
}

// ---- Three and four channels: a lane for each

template <class T, int channels, Taps taps, class F>
KRO_INLINE Four<F> onePixel(const Source& source, const Cells<F>& cells, int i) {
    const Block<T, channels, 2, taps> block(source, cells.x.index[i], cells.y.index[i]);
    // Two neighbours of three channels are loaded as their first four and their last four elements.
    constexpr bool overlap = channels == 3 && taps == Taps::InMemory;
    const auto sidesOf = [&](int row) KRO_INLINE_LAMBDA -> Sides<F> {
        if constexpr (overlap) return {loadWidened<F, 4>(block.at(0, row)), loadWidened<F, 4>(block.at(0, row) + 2)};
        else return {block.pixel(0, row), block.pixel(1, row)};
    };
    const auto [left, right] = betweenRows(sidesOf(0), sidesOf(1), Four<F>(cells.y.fraction[i]));
    return between(left, overlap ? fromJoined<1, 4>(right, right) : right, Four<F>(cells.x.fraction[i]));
}

// ---- Bytes of three channels, no constant border: a lane for each of four pixels, one channel after the other

// Four bytes of each of four taps.
KRO_INLINE Four<uint32_t> wordsAt(const uint8_t* const (&taps)[4], int64_t offset) {
    return gathered<Four<uint32_t>>([&](int i) KRO_INLINE_LAMBDA { return load((const int32_t*)(taps[i] + offset)); });
}

KRO_INLINE Four<float> byteOfEach(Four<uint32_t> words, int byte) {
    const int32_t first = int32_t(0x80808000) + byte;  // that byte, and three zeros above it
    const auto places = bitsAs<uint8_t>(lanesOf(first, first + 4, first + 8, first + 12));
    return toFloat(bitsAs<int32_t>(tableAt(bitsAs<uint8_t>(words), places)));
}

// In the first twelve lanes.
template <Taps taps> KRO_INLINE Lanes<uint8_t, 16> fourColours(const Source& source, const Cells<float>& cells, int i) {
    constexpr int channels = 3;
    const FourPairs<uint8_t, channels, taps> four(source, cells, i);
    constexpr int rightWord = 2 * channels - 4;  // ends with the right tap
    // The right tap begins at its word's second byte, unless it must be able to change places with the left one.
    constexpr int inRight = taps == Taps::InMemory ? 1 : 0;
    const auto wordsOf = [&](const auto& pairs) KRO_INLINE_LAMBDA {
        return four.tapsOf(Sides<uint32_t>{wordsAt(pairs, 0), wordsAt(pairs, rightWord) >> 8 * (1 - inRight)});
    };
    const Sides<uint32_t> top = wordsOf(four.pairs[0]), bottom = wordsOf(four.pairs[1]);
    const Four<float> across = Four<float>::load(cells.x.fraction + i), down = Four<float>::load(cells.y.fraction + i);
    const auto planes = eachRegister<Lanes<int32_t, 16>>([&](int c) KRO_INLINE_LAMBDA {
        if (c == channels) return Four<int32_t>(0).r[0];
        const Four<float> left = between(byteOfEach(top.left, c), byteOfEach(bottom.left, c), down);
        const Four<float> right =
            between(byteOfEach(top.right, inRight + c), byteOfEach(bottom.right, inRight + c), down);
        return roundToInt(between(left, right, across)).r[0];
    });
    const Bytes<16> packed = asBytes(saturate<uint8_t>(planes));
    const Bytes<16> pixels = moved<16>(packed, [](int byte) { return byte % channels * 4 + byte / channels; });
    return asLanes<uint8_t>(pixels.r[0]);
}

template <Taps taps> KRO_INLINE void storeColours(const Source& source, const Cells<float>& cells, uint8_t* to) {
    const int count = cells.count;
    for (int i = 0; i < count; i += 4) {
        const Lanes<uint8_t, 16> pixels = fourColours<taps>(source, cells, i);
        if (count - i >= 4) [[likely]] {
            storeLow<12>(to + 3 * i, (__m128i)pixels.r[0]);
        } else {
            uint8_t bytes[16];
            keptInRegisters(pixels).store(bytes);  // or g++ sends all fours through the stack
            copyShort(to + 3 * i, bytes, 3 * (count - i));
        }
    }
}

template <class T, int channels, Taps taps>
void linear(const Source& shared, const Cells<MixedAs<T>>& cells, uint8_t* to) {
    const Source source = shared;  // which no store can change
    if constexpr (channels == 1)
        storeByFours((T*)to, cells.count,
                     [&](int i) KRO_INLINE_LAMBDA { return fourPixels<T, taps>(source, cells, i); });
    else if constexpr (sizeof(T) == 1 && channels == 3 && taps != Taps::Constant) storeColours<taps>(source, cells, to);
    else
        storeByPixels<channels>((T*)to, cells.count,
                                [&](int i) KRO_INLINE_LAMBDA { return onePixel<T, channels, taps>(source, cells, i); });
}

}  // namespace

template <class F> Kernel<F> linearKernel(int dataType, int channels, Taps taps) {
    return kernelFor<F>(dataType, channels, taps,
                        []<class T>(T, auto channels, auto taps) { return &linear<T, channels(), taps()>; });
}
template Kernel<float> linearKernel(int, int, Taps);
template Kernel<double> linearKernel(int, int, Taps);

}  // namespace q6::warp
