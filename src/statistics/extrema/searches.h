// Searches for the smallest or the largest value of every channel. One scan of a row serves several of them:
//
//     Search<Smallest, uint8_t, C3> low;
//     Search<Largest, uint8_t, C3> high;
//     for (int64_t y = 0; y < height; ++y) scanRow<C3>(src.row(y), width, low, high);
//     use(low.best(), high.best());
#pragma once

#include "frame/alignment.h"
#include "simd/mask_bits.h"
#include "statistics/extrema/sides.h"

namespace q6::statistics {

// The bits that bitOfEachByte() gives for the first byte of every pixel.
template <class T, int channels>
inline constexpr uint64_t firstBytes = [] {
    uint64_t bits = 0;
    for (int i = 0; i < 48; i += channels * sizeof(T)) bits |= uint64_t(1) << i;
    return bits;
}();

// ---- Integers: the order of the comparisons does not matter.

template <class Side, class T, Layout layout> class Search {
public:
    static constexpr int period = 48 / sizeof(T);

    template <int N> KRO_INLINE void take(Lanes<T, N> values) {
        held = keptInRegisters(Side::keep(held, bestLanes<Side, period>(values)));
    }
    KRO_INLINE void takeFew(const T* from, int64_t count) { take(loadPart<period>(from, count, worst)); }

    KRO_INLINE auto best() const { return bestByChannel<Side, layout.channels>(held); }

    // True once no further pixel can change a result.
    KRO_INLINE bool isOver() const {
        const auto folded = bestLanes<Side, wholePixels<T, layout.channels>>(held);
        const uint64_t atLimit = bitOfEachByte(folded == Side::template limit<T>);
        for (int c = 0; c < layout.written; ++c)
            if (!(atLimit & firstBytes<T, layout.channels> << (c * sizeof(T)))) return false;
        return true;
    }

private:
    static constexpr T worst = Side::template worst<T>;
    Lanes<T, period> held = worst;
};

template <Layout layout, std::integral T> KRO_INLINE void scanRow(const T* row, int64_t width, auto&... searches) {
    constexpr int period = 48 / sizeof(T);
    const int64_t length = width * layout.channels;
    if (length < period) return (searches.takeFew(row, length), ...);
    const auto take = [&](auto values) KRO_INLINE_LAMBDA {
        (searches.take(values), ...);
    };
    int64_t i = 0;
    for (; i <= length - 2 * period; i += 2 * period) take(keptInRegisters(Lanes<T, 2 * period>::load(row + i)));
    if (length - i > period) take(Lanes<T, period>::load(row + i));
    if (length > i) take(Lanes<T, period>::load(row + length - period));  // sees some elements again
}

// ---- Floats: which lane meets which element, and the order in which lanes are folded, decide which zero is found and
// what a NaN makes a lane forget. Callers compare bits, so both are fixed.

template <class Side, Layout layout> class Search<Side, float, layout> {
public:
    template <int r> KRO_INLINE void take(Lanes<float, 4> values) { held[r] = Side::keep(held[r], values); }
    template <int r> KRO_INLINE void takeFew(const float* from, int count) { take<r>(loadPart<4>(from, count, worst)); }

    KRO_INLINE std::array<float, layout.channels> best() const {
        const auto keep = [](auto held, auto next) KRO_INLINE_LAMBDA {
            return Side::keep(held, next);
        };
        if constexpr (layout.channels == 3) {
            const auto ofChannel = [&](int r) KRO_INLINE_LAMBDA {  // that begins register r
                const auto &own = held[r], &before = held[(r + 2) % 3], &after = held[(r + 1) % 3];
                return keep(keep(own.get(3), before.get(1)), keep(after.get(2), own.get(0)));
            };
            return {ofChannel(0), ofChannel(1), ofChannel(2)};
        } else {
            const auto both = keep(held[0], held[1]);
            if constexpr (layout.channels == 4) return {both.get(0), both.get(1), both.get(2), both.get(3)};
            else return {keep(keep(both.get(1), both.get(3)), keep(both.get(0), both.get(2)))};
        }
    }
    KRO_INLINE bool isOver() const { return false; }

private:
    static constexpr float worst = Side::template worst<float>;
    Lanes<float, 4> held[3] = {worst, worst, worst};
};

template <int r> KRO_INLINE void takeFour(const float* from, auto&... searches) {
    const auto values = keptInRegisters(Lanes<float, 4>::load(from));
    (searches.template take<r>(values), ...);
}

// Fewer than four elements of one channel: two of them, then one.
KRO_INLINE void takeTwoThenOne(const float* from, int64_t count, auto&... searches) {
    if (count & 2) (searches.template takeFew<0>(from, 2), ...);
    if (count & 1) (searches.template takeFew<0>(from + (count & 2), 1), ...);
}

KRO_INLINE void scanThreeChannels(const float* row, int64_t width, auto&... searches) {
    for (; width >= 4; width -= 4, row += 12) {
        takeFour<0>(row, searches...);
        takeFour<1>(row + 4, searches...);
        takeFour<2>(row + 8, searches...);
    }
    if (width == 1) (searches.template takeFew<0>(row, 3), ...);
    if (width >= 2) takeFour<0>(row, searches...);
    if (width == 2) (searches.template takeFew<1>(row + 4, 2), ...);
    if (width == 3) {
        takeFour<1>(row + 4, searches...);
        (searches.template takeFew<2>(row + 8, 1), ...);
    }
}

template <Layout layout> KRO_INLINE void scanRow(const float* row, int64_t width, auto&... searches) {
    if constexpr (layout.channels == 3) return scanThreeChannels(row, width, searches...);
    const int64_t length = width * layout.channels;
    int64_t i = 0;
    if (layout.channels == 1 && canAlign(row) && length > floatsBeforeBoundary(row)) {
        i = floatsBeforeBoundary(row);
        takeTwoThenOne(row, i, searches...);
    }
#pragma GCC unroll 2
    for (; i <= length - 8; i += 8) {
        takeFour<0>(row + i, searches...);
        takeFour<1>(row + i + 4, searches...);
    }
    if (i <= length - 4) {
        takeFour<0>(row + i, searches...);
        i += 4;
    }
    if (layout.channels == 1) takeTwoThenOne(row + i, length - i, searches...);
}

}  // namespace q6::statistics
