// The linear filter with float taps on 8u, 16s and 16u. Sums are made in single precision and rounded after every
// addition, so that the order of additions, which differs between wide and narrow pieces, can decide a tie.
#include <algorithm>
#include <cmath>

#include "filters/linear/float_sums.h"
#include "filters/linear/kernels.h"
#include "filters/linear/sideways.h"
#include "kernels/row/convert.h"

namespace q6 {
namespace {

// ---- Wide pieces. Their rows are filtered in twos, since most source rows serve both.

// The sums of 4 * fours neighbouring elements in one or two rows.
template <int rows, int fours> struct Sums {
    Floats of[rows][fours] = {};

    // Adds the products of `count` taps, one by one. The lower row's taps lie `above` before those of the upper one.
    template <class T> KRO_INLINE void add(const T* pixels, int channels, const Floats* taps, int above, int count) {
#pragma GCC unroll 7
        for (int x = 0; x < count; ++x, pixels += channels) {
            Floats tap[rows];
            for (int r = 0; r < rows; ++r) tap[r] = taps[x - r * above];
#pragma GCC unroll 4
            for (int i = 0; i < fours; ++i) {
                const Floats four = loadWidened<float, 4>(pixels + 4 * i);
#pragma GCC unroll 2
                for (int r = 0; r < rows; ++r) of[r][i] = of[r][i] + four * tap[r];
            }
        }
    }

    KRO_INLINE void store(int row, float* to) const {
#pragma GCC unroll 4
        for (int i = 0; i < fours; ++i) of[row][i].store(to + 4 * i);
    }
};

template <int fours, class T, class Taps>
KRO_INLINE void addToOne(Sums<1, fours>& sums, const T* pixels, int channels, Taps taps, int y) {
    sums.add(pixels, channels, taps.row(y), 0, taps.width);
}

// Kernel row y for the upper row, and the one above it for the lower. The last five taps (of 5, 9, 13 and so on) are
// added in an order of their own: three to each other first, then the sum so far, then the others.
template <int fours, class T, class Taps>
KRO_INLINE void addToBoth(Sums<2, fours>& sums, const T* pixels, int channels, Taps taps, int y) {
    const int width = taps.width;
    if (width % 4 != 1) return sums.add(pixels, channels, taps.row(y), width, width);
    const int before = width - 5;
    sums.add(pixels, channels, taps.row(y), width, before);
    const Floats* const lastFive = taps.row(y) + before;
    constexpr int part = std::min(fours, 2);  // more would not fit in the processor's registers
#pragma GCC unroll 2
    for (int first = 0; first < fours; first += part) {
        const T* const at = pixels + before * channels + 4 * first;
        Sums<2, part> some;
        some.add(at, channels, lastFive, width, 3);
        for (int r = 0; r < 2; ++r)
            for (int i = 0; i < part; ++i) some.of[r][i] = some.of[r][i] + sums.of[r][first + i];
        some.add(at + 3 * channels, channels, lastFive + 3, width, 2);
        for (int r = 0; r < 2; ++r)
            for (int i = 0; i < part; ++i) sums.of[r][first + i] = some.of[r][i];
    }
}

template <int fours, class T, class Taps>
KRO_INLINE void sumTwoRows(Rows<const T> window, int channels, Taps taps, float* upperTo, float* lowerTo) {
    Sums<1, fours> upper, lower;
    Sums<2, fours> both;
    addToOne(upper, window.row(0), channels, taps, 0);
    for (int i = 0; i < fours; ++i) both.of[0][i] = upper.of[0][i];
    for (int y = 1; y < taps.height; ++y) addToBoth(both, window.row(y), channels, taps, y);
    for (int i = 0; i < fours; ++i) lower.of[0][i] = both.of[1][i];
    addToOne(lower, window.row(taps.height), channels, taps, taps.height - 1);
    both.store(0, upperTo);
    lower.store(0, lowerTo);
}

// The last one to three elements of a row sum every kernel row on its own first. `end` is the window behind them.
template <class T> void sumEnd(Rows<const T> end, int count, int channels, FloatTaps taps, float* to) {
    Floats sum = 0.0f;
    for (int y = 0; y < taps.height; ++y) {
        Sums<1, 1> row;
        addToOne(row, end.at(-4, y), channels, taps, y);
        sum = sum + row.of[0][0];
    }
    for (int i = 0; i < count; ++i) to[i] = sum.get(4 - count + i);
}

struct WideSums {
    FloatTaps taps;
    int channels;

    // One row of sums, or two where there is a lower one.
    template <class T> void store(float* upper, float* lower, int64_t count, Rows<const T> window) const {
        const int64_t fours = count / 4 * 4;
        if (!lower) storeOne(upper, fours, window);
        else if (std::is_same_v<T, float> && taps.width == 5)
            storeTwo(upper, lower, fours, window, TapsOfWidth<5>(taps));
        else storeTwo(upper, lower, fours, window, taps);
        if (fours == count) return;
        sumEnd(window.from(count, 0), int(count - fours), channels, taps, upper + fours);
        if (lower) sumEnd(window.from(count, 1), int(count - fours), channels, taps, lower + fours);
    }

private:
    template <class T> void storeOne(float* sums, int64_t count, Rows<const T> window) const {
        int64_t x = 0;
        for (; x + 16 <= count; x += 16)
            sumOneByOne<Lanes<float, 16>>(window.from(x, 0), channels, taps).store(sums + x);
        for (; x < count; x += 4) sumOneByOne<Floats>(window.from(x, 0), channels, taps).store(sums + x);
    }

    template <class T, class Taps>
    void storeTwo(float* upper, float* lower, int64_t count, Rows<const T> window, const Taps known) const {
        const int nextTap = channels;
        int64_t x = 0;
        for (; x + 16 <= count; x += 16) sumTwoRows<4>(window.from(x, 0), nextTap, known, upper + x, lower + x);
        for (; x < count; x += 4) sumTwoRows<1>(window.from(x, 0), nextTap, known, upper + x, lower + x);
    }
};

// Large taps on 16 bits count as narrow. What is measured are the first floats of the broadcast taps, as many as there
// are taps.
template <class T> bool isWide(const FilterBorderRecord& spec, int64_t width, int channels) {
    const int narrowest = channels == 1 ? 17 : channels == 3 ? 6 : 5;
    if (spec.kernel.width < 3 || width < narrowest) return false;
    if (sizeof(T) == 1) return true;
    float magnitude = 0;
    for (int64_t i = 0; i < spec.taps(); ++i) magnitude += std::fabs(spec.broadcastTaps[i]);
    return magnitude <= std::numeric_limits<T>::max();
}

// ---- From a piece to its rows

template <class T> NarrowSums narrowSums(const FilterBorderRecord& spec, int channels) {
    return {FloatTaps(spec), channels, sizeof(T) == 2 && channels == 1 ? Joining::atTheEnd : Joining::afterEveryRow};
}

template <class T> void toPixels(float* sums, int64_t count, T* pixels, const FilterBorderRecord& spec) {
    if (spec.offset)
        for (int64_t x = 0; x < count; ++x) sums[x] += float(spec.offset);
    krosConvert(sums, pixels, count, spec.roundMode);
}

template <class T> void toFloats(const T* from, int64_t count, float* to) {  // count: at least 4
    int64_t x = 0;
    for (; x < count - 16; x += 16) loadWidened<float, 16>(from + x).store(to + x);
    for (; x < count - 4; x += 4) loadWidened<float, 4>(from + x).store(to + x);
    loadWidened<float, 4>(from + count - 4).store(to + count - 4);
}

// A piece is filtered in blocks of columns. The last one takes what is too little for one of its own.
constexpr int widestBlock = 256 + 16;
constexpr int64_t floatsOfBlock = 8 * 1024;

// The rows of results that fit, if rows of so many floats are seen. With fewer than two, nothing is converted.
int64_t rowsOfBlock(Size2D kernel, int64_t across) { return (floatsOfBlock / across - (kernel.height - 1)) / 2 * 2; }

// Under high kernels blocks are narrower, so that they hold rows for about as many results as the kernel is high. That
// does not help a single row of results. Very narrow blocks read rows again and again, so only the highest kernels get
// them.
int64_t blockWidthFor(Size2D kernel, int channels, int64_t height) {
    constexpr int64_t widest = widestBlock - 16, narrow = 64;
    if (height == 1) return widest;
    const int64_t across = floatsOfBlock / (2 * int64_t(kernel.height)), beyond = int64_t(kernel.width - 1) * channels;
    const int64_t width = std::clamp<int64_t>((across - beyond) / 16 * 16, narrow, widest);
    if (width > narrow) return width;
    const int64_t enoughRows = std::min<int64_t>(height, 16);
    for (int64_t narrower = narrow; narrower >= 16; narrower /= 2)
        if (rowsOfBlock(kernel, narrower + beyond) >= enoughRows) return narrower;
    return narrow;
}

template <class T> struct BlockFilter {
    const FilterBorderRecord& spec;
    int channels;
    bool isWide;

    // As many rows as fit are converted to floats once, for all the kernel rows that meet them. Very large kernels read
    // the pixels themselves. Not inlined: its stack and that of filterSideways are more than a call may take.
    [[gnu::noinline]] void filter(Rows<const T> window, Rows<T> dst, Size2DL elements) const {
        constexpr int spare = 16;  // the last step of narrow sums goes on into these
        float floats[floatsOfBlock + spare];
        const int64_t across = elements.width + int64_t(spec.kernel.width - 1) * channels;
        const int64_t beyond = spec.kernel.height - 1, rows = rowsOfBlock(spec.kernel, across);
        if (across < 4 || rows < 2) return filterRows(window, dst, elements);
        for (int64_t top = 0; top < elements.height; top += rows) {
            const int64_t height = std::min(rows, elements.height - top);
            for (int64_t y = 0; y < height + beyond; ++y) toFloats(window.row(top + y), across, floats + y * across);
            std::fill_n(floats + (height + beyond) * across, spare, 0.0f);
            filterRows(Rows<const float>{floats, across * 4}, dst.from(0, top), {elements.width, height});
        }
    }

private:
    template <class From> void filterRows(Rows<const From> window, Rows<T> dst, Size2DL elements) const {
        const WideSums wide = {FloatTaps(spec), channels};
        float sums[2][widestBlock];
        for (int64_t y = 0; y < elements.height; y += 2) {
            const int rows = y + 1 < elements.height ? 2 : 1;
            if (isWide) wide.store(sums[0], rows == 2 ? sums[1] : nullptr, elements.width, window.from(0, y));
            for (int i = 0; i < rows; ++i) {
                if (!isWide) sumNarrowRow(sums[i], elements.width, window.from(0, y + i));
                toPixels(sums[i], elements.width, dst.row(y + i), spec);
            }
        }
    }

    template <class From> void sumNarrowRow(float* sums, int64_t count, Rows<const From> window) const {
        const NarrowSums narrow = narrowSums<T>(spec, channels);
        if constexpr (std::is_same_v<From, float>) narrow.store(sums, count, window, channels);
        else narrow.storeExactly(sums, count, window);
    }
};

}  // namespace

template <class T>
void filterFloatTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderRecord& spec) {
    const auto filterColumn = [&](const float* column, int64_t distance, int64_t count, T* pixels) {
        float sums[mostTurnedRows];
        narrowSums<T>(spec, channels).store(sums, count, Rows<const float>{column, sizeof(float)}, distance);
        toPixels(sums, count, pixels, spec);
    };
    const Size2DL elements = {size.width * channels, size.height};
    const bool isNarrow = elements.width < narrowestUpright;
    if (isNarrow && filterSideways<float>(window, dst, elements, channels, spec.kernel, filterColumn)) return;

    const BlockFilter<T> blocks = {spec, channels, isWide<T>(spec, size.width, channels)};
    const int64_t blockWidth = blockWidthFor(spec.kernel, channels, elements.height);
    for (int64_t x = 0; x < elements.width;) {
        const int64_t rest = elements.width - x, count = rest < blockWidth + 16 ? rest : blockWidth;
        blocks.filter(window.from(x, 0), dst.from(x, 0), {count, elements.height});
        x += count;
    }
}

template void filterFloatTaps(Rows<const uint8_t>, Rows<uint8_t>, Size2DL, int, const FilterBorderRecord&);
template void filterFloatTaps(Rows<const int16_t>, Rows<int16_t>, Size2DL, int, const FilterBorderRecord&);
template void filterFloatTaps(Rows<const uint16_t>, Rows<uint16_t>, Size2DL, int, const FilterBorderRecord&);

}  // namespace q6
