// Decimation of rows and of columns. Taps go in pairs, and sums have 32 bits.
#include <kro/video.h>

#include "filters/video/polyphase.h"
#include "frame/export.h"
#include "kernels/row/copy.h"

namespace q6::video {
namespace {

constexpr int half = 1 << (tapBits - 1);

// Four neighbouring results of a row, all of whose taps lie in sixteen bytes.
struct Quad {
    int begin;
    uint8_t places[mostTaps / 2][16];  // for each pair of taps: the shuffle that brings its pixels, widened
    int16_t taps[mostTaps / 2][8];
};

// The sixteen bytes do not go beyond `end`.
constexpr Quad quadOf(const Polyphase& filter, int first, int end) {
    constexpr uint8_t zero = 0x80;
    Quad quad = {std::min(int(filter.begin(first)), end - 16), {}, {}};
    for (int result = 0; result < 4; ++result)
        for (int tap = 0; tap < mostTaps; ++tap) {
            const int pair = tap / 2, lane = 2 * result + tap % 2;
            quad.places[pair][2 * lane] = uint8_t(filter.begin(first + result) + tap - quad.begin);
            quad.places[pair][2 * lane + 1] = zero;
            quad.taps[pair][lane] = filter.phaseOf(first + result).taps[tap];
        }
    return quad;
}

// Rows go in blocks of four groups, which are as many quads as a group has results. A block reads only its taps.
template <DecimateFraction fraction> struct RowFilter {
    static constexpr const Polyphase& filter = polyphases[fraction];
    static constexpr int results = 4 * filter.numerator, advance = 4 * filter.denominator;
    static constexpr int pairs = (filter.longest() + 1) / 2;
    static constexpr int before = -filter.begin(0), end = filter.end(results - 1);
    static_assert(before + end >= 16);
    static constexpr auto quads = [] {
        std::array<Quad, filter.numerator> all = {};
        for (int i = 0; i < filter.numerator; ++i) all[i] = quadOf(filter, 4 * i, end);
        return all;
    }();

    KRO_INLINE static void block(const uint8_t* from, uint8_t* to) {
#pragma GCC unroll 7
        for (int i = 0; i < filter.numerator; ++i) {
            const auto pixels = Lanes<uint8_t, 16>::load(from + quads[i].begin);
            Lanes<int32_t, 4> sums = half;
#pragma GCC unroll 5
            for (int pair = 0; pair < pairs; ++pair) {
                const auto widened = bitsAs<int16_t>(tableAt(pixels, Lanes<uint8_t, 16>::load(quads[i].places[pair])));
                sums = sums + multiplyAddPairs(widened, Lanes<int16_t, 8>::load(quads[i].taps[pair]));
            }
            storeNarrowed<4>(to + 4 * i, sums >> tapBits);
        }
    }

    static void shortRow(const uint8_t* from, uint8_t* to, int64_t width) {
        uint8_t pixels[before + end] = {}, made[results];
        std::copy_n(from - before, before + filter.end(width - 1), pixels);
        block(pixels + before, made);
        std::copy_n(made, width, to);
    }

    // The last block overlaps the one before it.
    static void longRow(const uint8_t* from, uint8_t* to, int64_t width) {
        const int64_t last = width - results;
        for (int64_t i = 0; i * results < last; ++i) block(from + i * advance, to + i * results);
        block(from + last / filter.numerator * filter.denominator, to + last);
    }

    static void run(Rows<const uint8_t> source, Rows<uint8_t> destination, Size2DL size) {
        for (int64_t y = 0; y < size.height; ++y) {
            if (size.width < results) shortRow(source.row(y), destination.row(y), size.width);
            else longRow(source.row(y), destination.row(y), size.width);
        }
    }
};

// `count` results that lie side by side, from the rows that begin with `from`.
template <int count> KRO_INLINE void mixRows(Rows<const uint8_t> from, const Phase& phase, int length, uint8_t* to) {
    Lanes<int32_t, 16> sums = half;
    for (int tap = 0; tap < length; tap += 2) {
        const auto upper = loadWidened<uint8_t, 16, count>(from.row(tap));
        const auto lower = loadWidened<uint8_t, 16, count>(from.row(std::min(tap + 1, length - 1)));
        const Lanes<int32_t, 16> pair = load((const int32_t*)(phase.taps + tap));
        sums = sums + multiplyAddPairs(widen<int16_t>(interleave(upper, lower)), bitsAs<int16_t>(pair));
    }
    storeLow<count>(to, (__m128i)saturate<uint8_t>(sums >> tapBits).r[0]);
}

void decimateColumns(const Polyphase& filter, Rows<const uint8_t> source, Rows<uint8_t> destination, Size2DL size) {
    for (int64_t y = 0; y < size.height; ++y) {
        const Phase& phase = filter.phaseOf(y);
        const int length = phase.length();
        const Rows<const uint8_t> from = source.from(0, filter.begin(y));
        uint8_t* const to = destination.row(y);
        inSteps<16>(
            size.width, [&](int64_t x) KRO_INLINE_LAMBDA { mixRows<16>(from.from(x, 0), phase, length, to + x); },
            [&](int64_t x) KRO_INLINE_LAMBDA { mixRows<1>(from.from(x, 0), phase, length, to + x); });
    }
}

enum class Along { rows, columns };

template <Along direction>
StatusCode decimate(const uint8_t* src, int srcStep, Size2D srcSize, uint8_t* dst, int dstStep,
                    DecimateFraction fraction) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(srcSize)) return StatusBadSize;
    if (unsigned(fraction) >= std::size(polyphases)) return StatusBadFraction;
    const Polyphase& filter = polyphases[fraction];
    const int length =
        (direction == Along::rows ? srcSize.width : srcSize.height) / filter.denominator * filter.numerator;
    if (length == 0) return StatusOk;
    if constexpr (direction == Along::rows) {
        static constexpr std::array rowFilters = {RowFilter<Decimate1by2>::run, RowFilter<Decimate3by5>::run,
                                                  RowFilter<Decimate2by3>::run, RowFilter<Decimate7by10>::run,
                                                  RowFilter<Decimate3by4>::run};
        rowFilters[fraction]({src, srcStep}, {dst, dstStep}, {length, srcSize.height});
    } else {
        decimateColumns(filter, {src, srcStep}, {dst, dstStep}, {srcSize.width, length});
    }
    return StatusOk;
}

}  // namespace
}  // namespace q6::video

KRO_EXPORT(kroiDecimateFilterRow_8u_C1R, q6::video::decimate<q6::video::Along::rows>)
KRO_EXPORT(kroiDecimateFilterColumn_8u_C1R, q6::video::decimate<q6::video::Along::columns>)
