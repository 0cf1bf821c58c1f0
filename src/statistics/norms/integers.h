// Measures of integer images. They are exact until they become doubles.
#pragma once

#include "statistics/extrema/sides.h"
#include "statistics/norms/measures.h"
#include "statistics/totals.h"

namespace q6::norms {

using namespace statistics;

template <bool hasOneChannel> struct ByteSquares {
    static constexpr int step = hasOneChannel ? 48 : 96;
    static constexpr int64_t room = 4096;  // a lane takes up to eight squares in a step, and holds 33025

    KRO_INLINE void add(auto... values) {
        const auto words = widen<int16_t>(pairedByChannel<hasOneChannel>(magnitudes(values...)));
        sums = sums + foldLanes<12>(multiplyAddPairs(words, words));
    }
    KRO_INLINE auto lanes() const { return widen<int64_t>(sums); }

    Lanes<int32_t, 12> sums = 0;
};

// The lower and the upper halves of the squares are added up apart.
struct WordSquares {
    static constexpr int step = 16;
    using Sums = WideSums<uint16_t, step>;
    static constexpr int64_t room = Sums::room;

    KRO_INLINE void add(auto... values) {
        const auto words = keptInRegisters(magnitudes(values...));
        lower.add(words * words);
        upper.add(multiplyHigh(words, words));
    }
    KRO_INLINE auto lanes() const {
        return foldLanes<step / 2>(widen<int64_t>(lower.lanes()) + (widen<int64_t>(upper.lanes()) << 16));
    }

    Sums lower, upper;
};

// Three channels have too few registers for that: their squares are put together first.
struct ThreeChannelWordSquares {
    static constexpr int step = 24;
    static constexpr int64_t room = int64_t(1) << 29;  // a lane takes two squares in a step

    KRO_INLINE void add(auto... values) {
        const auto words = keptInRegisters(magnitudes(values...));
        const auto squares = multiplyExact(words, words);
        for (const int first : {0, 3})
            sums.add(eachRegister<Lanes<uint32_t, 12>>([&](int i) KRO_INLINE_LAMBDA { return squares.r[first + i]; }));
    }
    KRO_INLINE auto lanes() const { return bitsAs<int64_t>(sums.lanes()); }

    WideSums<uint32_t, 12> sums;
};

template <class T, int channels>
using Squares = std::conditional_t<sizeof(T) == 1, ByteSquares<channels == 1>,
                                   std::conditional_t<channels == 3, ThreeChannelWordSquares, WordSquares>>;

// Compiled once for all layouts.
template <bool looksAhead = false, class T, class... More>
[[gnu::noinline]] Lanes<UnsignedLike<T>, 48 / sizeof(T)> largestMagnitudes(Size2DL elements, Rows<const T> src,
                                                                           Rows<const More>... more) {
    if (!looksAhead && isWorthLookingAhead(elements, src, more...))
        return largestMagnitudes<true>(elements, src, more...);
    constexpr int N = 48 / sizeof(T);
    Lanes<UnsignedLike<T>, N> largest(0);
    const auto take = [&](auto... values) KRO_INLINE_LAMBDA {
        largest = maximum(largest, magnitudes(values...));
    };
    if constexpr (looksAhead) {
        for (int64_t y = 0; y < elements.height; ++y) foldRow<N, true>(take, elements, y, src, more...);
    } else {
        forEachRow(
            elements, [&](int64_t length, auto... rows) KRO_INLINE_LAMBDA { foldRow<N>(take, length, 0, rows...); },
            src, more...);
    }
    return largest;
}

template <Norm norm, int channels, class T, class... More>
Measures measureIntegers(Size2DL size, Rows<const T> src, Rows<const More>... more) {
    Measures measures = {};
    if constexpr (norm == Inf) {
        const auto lanes = largestMagnitudes({size.width * channels, size.height}, src, more...);
        std::ranges::copy(bestByChannel<Largest, channels>(lanes), measures.begin());
    } else {
        using Tally = std::conditional_t<norm == L1, MagnitudeSums<T, channels>, Squares<T, channels>>;
        constexpr int64_t mostPixels = 0x80010001;  // whose 16-bit squares fit in 63 bits
        const int64_t band = size.width * size.height <= mostPixels ? size.height : mostPixels / size.width;
        for (int64_t y = 0; y < size.height; y += band) {
            const Size2DL part = {size.width, std::min(band, size.height - y)};
            const Totals totals = addUp<channels>(Tally(), part, src.from(0, y), more.from(0, y)...);
            for (int c = 0; c < channels; ++c) measures[c] += double(totals.of[c]);
        }
    }
    return measures;
}

}  // namespace q6::norms
