// Fast interpolation of bytes. Weights have 14 bits after the point and filtered rows 6; both passes round halves up.
// Rows are filtered through windows, whose plan holds the weights too, so the passes need not know about channels.
#include <cstring>

#include "geometry/resize/fixed_blend.h"
#include "geometry/resize/linear_frame.h"
#include "geometry/resize/windows.h"
#include "kernels/row/copy.h"
#include "kernels/row/exact.h"
#include "simd/gather.h"

namespace q6::resize {

namespace {

using Words = Lanes<int16_t, 8>;
using Axis = TileAxis<int16_t>;

// Four and six taps: four elements a window. Each further pair of taps is the same shuffle, two pixels further on.
template <int taps> struct Window {
    static constexpr int elements = 4;
    alignas(16) uint8_t places[elements][4];  // of two taps, each widened to 16 bits
    int16_t weights[taps / 2][elements][2];
    int64_t from, to;

    KRO_INLINE void add(int element, int place, int channels, const int16_t* ofTaps) {
        const uint8_t pair[] = {uint8_t(place), nowhere, uint8_t(place + channels), nowhere};
        std::memcpy(places[element], pair, sizeof pair);
        for (int p = 0; p < taps / 2; ++p) std::memcpy(weights[p][element], ofTaps + 2 * p, 2 * sizeof(int16_t));
    }

    KRO_INLINE void filter(int16_t* filtered, const uint8_t* row, int channels) const {
        const Sixteen shuffle = Sixteen::load(places);
        Lanes<int32_t, 4> sum = 1 << 7;
        for (int p = 0; p < taps / 2; ++p) {
            const Sixteen pairs = tableAt(Sixteen::load(row + from + 2 * p * channels), shuffle);
            sum = sum + multiplyAddPairs(bitsAs<int16_t>(pairs), Words::load(weights[p]));
        }
        storeNarrowed<4>(filtered + to, sum >> 8);
    }
};

// Two taps: eight elements a window, all in 16 bits, since (a * (16384 - w) + b * w + 128) >> 8 is 64 * a plus the
// rounded upper half of 64 * (a - b) times -2 * w. Only the negative of a doubled weight always fits.
template <> struct Window<2> {
    static constexpr int elements = 8;
    alignas(16) uint8_t places[elements][2];
    int16_t weights[elements];
    int64_t from, to;

    KRO_INLINE void add(int element, int place, int channels, const int16_t* ofTaps) {
        places[element][0] = uint8_t(place);
        places[element][1] = uint8_t(place + channels);
        weights[element] = int16_t(-2 * ofTaps[1]);
    }

    KRO_INLINE void filter(int16_t* filtered, const uint8_t* row, int) const {
        const Sixteen pairs = tableAt(Sixteen::load(row + from), Sixteen::load(places));
        const auto weighted = [&](int8_t first, int8_t second) KRO_INLINE_LAMBDA {
            return multiplyAddPairs(pairs, bitsAs<int8_t>(Words(int16_t(second << 8 | first))));
        };
        (weighted(64, 0) + multiplyHighRounded(weighted(64, -64), Words::load(weights))).store(filtered + to);
    }
};

template <int taps>
[[gnu::noinline]] void fixedRowPass(int16_t* to, const uint8_t* row, std::span<const Window<taps>> windows,
                                    int channels) {
#pragma GCC unroll 4
    for (const Window<taps>& window : windows) window.filter(to, row, channels);
}

[[gnu::noinline]] void fixedColumnPass(uint8_t* dst, TapRows<2, int16_t> rows, const int16_t* weights, int64_t count) {
    const FixedBlend blend(rows, *weights);
    mixRows(dst, blend.rows, count, blend);
}

// Four and six rows: two at a time, interleaved.
template <size_t taps>
[[gnu::noinline]] void fixedColumnPass(uint8_t* dst, const std::array<const int16_t*, taps>& rows,
                                       const int16_t* weights, int64_t count) {
    const auto pairs = arrayOf<taps / 2>(
        [&](int p) KRO_INLINE_LAMBDA { return bitsAs<int16_t>(Lanes<int32_t, 8>(load((const int32_t*)weights + p))); });
    mixRows(dst, rows, count, [&](const auto& values) KRO_INLINE_LAMBDA {
        Lanes<int32_t, 8> sum = 1 << 19;
        for (size_t p = 0; p < taps / 2; ++p) {
            const auto both = interleave(keptInRegisters(values[2 * p]), keptInRegisters(values[2 * p + 1]));
            sum = sum + multiplyAddPairs(both, pairs[p]);
        }
        return saturate<int16_t>(sum >> 20);
    });
}

// The source pixels of one column, after mapping: the first and the last.
template <int taps> std::pair<int64_t, int64_t> pixelsOf(const Axis& x, int64_t column) {
    const int64_t firstTap = int64_t(x.taps.index[column]) - taps / 2 + 1;
    if (column >= x.head && column < x.tailStart()) return {firstTap, firstTap + taps - 1};
    const auto pixels = arrayOf<taps>([&](int k) { return x.mapped(firstTap + k); });
    return {std::ranges::min(pixels), std::ranges::max(pixels)};
}

// The part of the source rows that a tile reads, and its windows. Integer sums do not depend on their order, so a
// column of the frame is like any other, once the weights of its mapped taps are added to the pixels that they read.
template <int taps, int channels> class Columns {
public:
    explicit Columns(const Axis& x)
        : x(x),
          firstPixel(pixelsOf<taps>(x, 0).first),
          bytes((pixelsOf<taps>(x, x.count - 1).second + 1 - firstPixel) * channels),
          readable(std::max<int64_t>(bytes, windowBytes)) {}

    // Gives the column behind the strip.
    int64_t planStripFrom(int64_t left) {
        const auto firstByte = [&](int64_t column) KRO_INLINE_LAMBDA {
            return (startOf(column) - firstPixel) * channels;
        };
        const auto add = [&](Window<taps>& window, int slot, int64_t column, int place) KRO_INLINE_LAMBDA {
            const std::array<int16_t, taps> weights = weightsOf(column);
            for (int c = 0; c < channels; ++c) window.add(slot * channels + c, place + c, channels, weights.data());
        };
        const WindowShape shape = {Window<taps>::elements / channels, channels, 2 * channels, readable - windowBytes};
        strip.plan(left, x.count, shape, firstByte, add);
        return strip.end();
    }

    // Writes up to seven values too many.
    void filter(int16_t* to, const uint8_t* row) {
        row += firstPixel * channels;
        if (bytes < windowBytes) {
            copyShort(narrowRow, row, bytes);
            row = narrowRow;
        }
        fixedRowPass<taps>(to, row, strip.windows(), channels);
    }

private:
    static constexpr int windowBytes = 16 + (taps - 2) * channels;  // what the loads of one window cover

    // The first of the neighbouring pixels that a column's weights are for.
    KRO_INLINE int64_t startOf(int64_t column) const {
        return std::min(pixelsOf<taps>(x, column).first, firstPixel + readable / channels - taps);
    }

    KRO_INLINE std::array<int16_t, taps> weightsOf(int64_t column) const {
        const auto ofTaps = load((const std::array<int16_t, taps>*)x.taps.weights + column);
        if (column >= x.head && column < x.tailStart()) return ofTaps;
        const int64_t firstTap = int64_t(x.taps.index[column]) - taps / 2 + 1, start = startOf(column);
        std::array<int16_t, taps> ofPixels = {};
        for (int k = 0; k < taps; ++k) ofPixels[x.mapped(firstTap + k) - start] += ofTaps[k];
        return ofPixels;
    }

    const Axis x;
    const int64_t firstPixel, bytes, readable;
    uint8_t narrowRow[windowBytes] = {};  // stands in for rows that are shorter than a window
    Strip<Window<taps>> strip;
};

// The linear row pass without a plan: eight columns of one channel at a time, or two of several. Writes up to one value
// too many.
template <int channels> [[gnu::noinline]] void filterOneRow(int16_t* to, const uint8_t* row, const Axis& x) {
    const int32_t* const index = x.taps.index;
    const int16_t* const weights = x.taps.weights;
    if constexpr (channels == 1) {
        const auto pairAt = [=](int64_t i) KRO_INLINE_LAMBDA {
            return load((const int16_t*)(row + index[i]));
        };
        inSteps<8>(
            x.count,
            [=](int64_t i) KRO_INLINE_LAMBDA {
                const Words pairs = inserted<int16_t>([=](int k) KRO_INLINE_LAMBDA { return pairAt(i + k); });
                const auto second = Lanes<int32_t, 8>::load(weights + 2 * i) >> 16;
                blendBytes(pairs, saturate<int16_t>(second)).store(to + i);
            },
            [=](int64_t i) { to[i] = blendBytes(pairAt(i), weights[2 * i + 1]).get(0); });
    } else {
        // Each pixel is fetched in two halves, of which the second ends with its neighbour.
        static constexpr auto places =
            exact::table<16>([](int i) { return uint8_t(i / 8 * 8 + i / 2 % 4 + i % 2 * (8 - channels)); });
        static constexpr auto ofSecond = exact::table<16>([](int i) { return uint8_t(i / 8 * 4 + 2 + i % 2); });
        const auto twoPixels = [=](int64_t i, int64_t next) KRO_INLINE_LAMBDA {
            const auto halves = inserted<int32_t>([=](int k) KRO_INLINE_LAMBDA {
                const uint8_t* const pixel = row + int64_t(index[k < 2 ? i : next]) * channels;
                return load((const int32_t*)(pixel + k % 2 * (2 * channels - 4)));
            });
            const auto both = lanesOf(load((const int32_t*)weights + i), load((const int32_t*)weights + next), 0, 0);
            const auto words = [](Lanes<int32_t, 4> from, const auto& bytes) KRO_INLINE_LAMBDA {
                return bitsAs<int16_t>(tableAt(bitsAs<uint8_t>(from), Sixteen::load(bytes.data())));
            };
            const auto values = (__m128i)blendBytes(words(halves, places), words(both, ofSecond)).r[0];
            storeLow<8>(to + i * channels, values);  // a spare lane lands where the next pixel will
            storeLow<8>(to + next * channels, _mm_srli_si128(values, 8));
        };
        inSteps<2>(
            x.count, [=](int64_t i) KRO_INLINE_LAMBDA { twoPixels(i, i + 1); }, [=](int64_t i) { twoPixels(i, i); });
    }
}

constexpr int fewestPlannedRows = 6;  // fewer do not earn the plan

template <int channels> void interpolateFewRows(const FixedTile& tile) {
    const int64_t elements = tile.x.count * channels;
    Ring<2, int16_t> ring((int16_t*)tile.ring, elements + 7);
    const auto filter = [&](int16_t* to, int64_t tap) {
        filterOneRow<channels>(to, tile.src.row(tap), tile.x);
    };
    for (int64_t j = 0; j < tile.y.count; ++j)
        fixedColumnPass(tile.dst.row(j), ring.around(tile.y.taps.index[j], filter), tile.y.taps.weights + j, elements);
}

template <int taps, int channels> void interpolate(const FixedTile& tile) {
    const Axis& y = tile.y;
    Columns<taps, channels> columns(tile.x);
    const auto filter = [&](int16_t* to, int64_t tap) {
        columns.filter(to, tile.src.row(y.mapped(tap)));
    };
    for (int64_t left = 0, right; left < tile.x.count; left = right) {
        right = columns.planStripFrom(left);
        const int64_t elements = (right - left) * channels;
        Ring<taps, int16_t> ring((int16_t*)tile.ring, elements + 7);  // no more than as many floats would take
        for (int64_t j = 0; j < y.count; ++j)
            fixedColumnPass(tile.dst.at(left * channels, j), ring.around(y.taps.index[j], filter),
                            y.taps.weights + j * weightsFor(taps), elements);
    }
}

Axis interiorOf(const Axis& axis, int weightsEach) {
    return {axis.taps.from(axis.head, weightsEach), axis.interior(), 0, 0, axis.srcLen, axis.border};
}

}  // namespace

template <int taps, int channels> void fixedTile(const FixedTile& tile) {
    if constexpr (taps == 2) {
        const Rows<uint8_t> dst = tile.dst.from(tile.x.head * channels, tile.y.head);
        const FixedTile interior = {tile.src, dst, interiorOf(tile.x, 2), interiorOf(tile.y, 1), tile.ring};
        if (interior.x.count > 0 && interior.y.count > 0) {
            if (interior.y.count < fewestPlannedRows) interpolateFewRows<channels>(interior);
            else interpolate<2, channels>(interior);
        }
        linearFrame<channels>(tile);
    } else {
        interpolate<taps, channels>(tile);
    }
}

#define KRO_LAYOUTS(taps)                               \
    template void fixedTile<taps, 1>(const FixedTile&); \
    template void fixedTile<taps, 3>(const FixedTile&); \
    template void fixedTile<taps, 4>(const FixedTile&);
KRO_LAYOUTS(2)
KRO_LAYOUTS(4)
KRO_LAYOUTS(6)

}  // namespace q6::resize
