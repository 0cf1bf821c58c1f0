// The linear filter with float taps on 8u, 16s and 16u. Sums are made in single precision and rounded after every
// addition, so that the order of additions, which differs between wide and narrow pieces, can decide a tie.
#include <algorithm>

#include "filters/linear/kernels.h"
#include "filters/linear/narrow.h"
#include "kernels/row/convert.h"
#include "simd/few.h"

namespace q6 {
namespace {

template <int fixedWidth> struct TapsOfWidth : FloatTaps {  // loops over a row are unrolled
    static constexpr int width = fixedWidth;
    explicit TapsOfWidth(FloatTaps taps) : FloatTaps(taps) {}
    const float* row(int y) const { return first + 4 * int64_t(y) * width; }
};

// Sums of neighbouring elements in wide pieces, four to a register. The rows of a piece are filtered in twos, since
// most source rows serve both: `rows` is 1 or 2, and the lower row's taps are those of the kernel row above.
template <int rows, int registers, class T>
KRO_INLINE void addProducts(__m128 (&sums)[rows][registers], const T* source, int channels, const float* tap,
                            int64_t above, int taps) {
#pragma GCC unroll 7
    for (int x = 0; x < taps; ++x, source += channels, tap += 4) {
        __m128 by[rows];
        for (int r = 0; r < rows; ++r) by[r] = _mm_load_ps(tap - r * above);
#pragma GCC unroll 4
        for (int i = 0; i < registers; ++i) {
            const __m128 four = loadWidened<float, 4>(source + 4 * i).r[0];
#pragma GCC unroll 2
            for (int r = 0; r < rows; ++r) sums[r][i] += four * by[r];
        }
    }
}

template <int registers, class T, class Taps>
KRO_INLINE void addRow(__m128 (&sums)[1][registers], const T* source, int channels, Taps taps, int y) {
    addProducts(sums, source, channels, taps.row(y), 0, taps.width);
}

// One source row for both. Its last five taps (of 5, 9, 13 and so on) are added in an order of their own: three to each
// other first, then the sum so far, then the others.
template <int registers, class T, class Taps>
KRO_INLINE void addRow(__m128 (&sums)[2][registers], const T* source, int channels, Taps taps, int y) {
    const int64_t above = 4 * int64_t(taps.width);
    const float* const tap = taps.row(y);
    if (taps.width % 4 != 1) return addProducts(sums, source, channels, tap, above, taps.width);
    const int before = taps.width - 5;
    addProducts(sums, source, channels, tap, above, before);
    constexpr int part = registers > 1 ? 2 : 1;  // more would not fit in the processor's registers
#pragma GCC unroll 2
    for (int from = 0; from < registers; from += part) {
        const T* const at = source + before * channels + 4 * from;
        __m128 three[2][part] = {};
        addProducts(three, at, channels, tap + 4 * before, above, 3);
        for (int r = 0; r < 2; ++r)
            for (int i = 0; i < part; ++i) three[r][i] += sums[r][from + i];
        addProducts(three, at + 3 * channels, channels, tap + 4 * before + 12, above, 2);
        for (int r = 0; r < 2; ++r)
            for (int i = 0; i < part; ++i) sums[r][from + i] = three[r][i];
    }
}

template <int registers> KRO_INLINE void storeSums(const __m128 (&sums)[registers], float* to) {
#pragma GCC unroll 4
    for (int i = 0; i < registers; ++i) _mm_storeu_ps(to + 4 * i, sums[i]);
}

template <int registers, class T, class Taps>
KRO_INLINE void sumTwoRows(const T* window, int64_t step, int channels, Taps taps, float* upperTo, float* lowerTo) {
    __m128 upper[1][registers] = {}, both[2][registers] = {}, lower[1][registers];
    addRow(upper, window, channels, taps, 0);
    std::copy(upper[0], upper[0] + registers, both[0]);
    for (int y = 1; y < taps.height; ++y) addRow(both, window = rowBelow(window, step), channels, taps, y);
    std::copy(both[1], both[1] + registers, lower[0]);
    addRow(lower, rowBelow(window, step), channels, taps, taps.height - 1);
    storeSums(both[0], upperTo);
    storeSums(lower[0], lowerTo);
}

template <int registers, class T>
KRO_INLINE void sumOneRow(const T* window, int64_t step, int channels, FloatTaps taps, float* to) {
    __m128 sums[1][registers] = {};
    for (int y = 0; y < taps.height; ++y, window = rowBelow(window, step)) addRow(sums, window, channels, taps, y);
    storeSums(sums[0], to);
}

// Sixteen sums of a narrow kernel, which adds all taps one by one.
inline void sumInOrder(const float* window, int64_t step, int channels, FloatTaps taps, float* to) {
    __m128 sums[1][4] = {};
    for (int y = 0; y < taps.height; ++y, window = rowBelow(window, step))
        addProducts(sums, window, channels, taps.row(y), 0, taps.width);
    storeSums(sums[0], to);
}

// The last one to three elements of a row, which sum every kernel row on its own first. `end` is the window behind
// them.
template <class T> void sumEnd(const T* end, int count, int64_t step, int channels, FloatTaps taps, float* to) {
    __m128 sum = {};
    for (int y = 0; y < taps.height; ++y, end = rowBelow(end, step)) {
        __m128 row[1][1] = {};
        addRow(row, end - 4, channels, taps, y);
        sum += row[0][0];
    }
    float four[4];
    _mm_storeu_ps(four, sum);
    std::copy(four + 4 - count, four + 4, to);
}

template <class T> void toFloats(const T* from, int64_t count, float* to) {  // count: at least 4
    int64_t x = 0;
    for (; x < count - 16; x += 16)
#pragma GCC unroll 4
        for (int i = 0; i < 16; i += 4) loadWidened<float, 4>(from + x + i).store(to + x + i);
    for (; x < count - 4; x += 4) loadWidened<float, 4>(from + x).store(to + x);
    loadWidened<float, 4>(from + count - 4).store(to + count - 4);
}

// One row of sums, or two where there is a lower one.
template <class T>
void sumWide(const T* window, int64_t step, int64_t count, int channels, FloatTaps taps, float* upper, float* lower) {
    int64_t x = 0;
    const auto sumMost = [&](auto taps) {
        for (; x + 16 <= count; x += 16) sumTwoRows<4>(window + x, step, channels, taps, upper + x, lower + x);
    };
    if (!lower)
        for (; x + 16 <= count; x += 16) sumOneRow<4>(window + x, step, channels, taps, upper + x);
    else if (std::is_same_v<T, float> && taps.width == 5) sumMost(TapsOfWidth<5>(taps));
    else sumMost(taps);
    for (; x + 4 <= count; x += 4) {
        if (lower) sumTwoRows<1>(window + x, step, channels, taps, upper + x, lower + x);
        else sumOneRow<1>(window + x, step, channels, taps, upper + x);
    }
    if (x == count) return;
    sumEnd(window + count, int(count - x), step, channels, taps, upper + x);
    if (lower) sumEnd(rowBelow(window, step) + count, int(count - x), step, channels, taps, lower + x);
}

// Sums of narrow pieces: one, or four that lie side by side.
template <class T, class Values, class From>
Values sumDirectly(const From* at, int64_t step, int64_t nextTap, int channels, FloatTaps taps) {
    return channels == 1 ? sumNarrow<8, Values>(at, step, nextTap, taps, sizeof(T) == 2)
                         : sumNarrow<4, Values>(at, step, nextTap, taps);
}

template <class T> void finish(float* sums, int64_t count, T* pixels, const FilterBorderRecord& spec) {
    if (spec.offset)
        for (int64_t x = 0; x < count; ++x) sums[x] += float(spec.offset);
    krosConvert(sums, pixels, count, spec.roundMode);
}

// Not inlined: its stack and that of filterSideways together would be more than a call may take.
template <class T>
[[gnu::noinline]] void filterUpright(Rows<const T> window, Rows<T> dst, Size2DL size, int channels,
                                     const FilterBorderRecord& spec) {
    const FloatTaps taps(spec);
    const Size2DL elements = {size.width * channels, size.height};
    const int narrowest = channels == 1 ? 17 : channels == 3 ? 6 : 5;
    const bool isWide = taps.width >= 3 && size.width >= narrowest && spec.rowSums;
    const bool inOrder = !isWide && taps.width < (channels == 1 ? 8 : 4);

    constexpr int block = 256, more = 16;  // the last block takes what is too little for one of its own
    float sums[2][block + more] = {};
    const auto filterTwoRows = [&]<class From>(const From* at, int64_t step, int64_t count, int64_t x, int64_t y) {
        const int rows = y + 1 < elements.height ? 2 : 1;
        if (isWide) sumWide(at, step, count, channels, taps, sums[0], rows == 2 ? sums[1] : nullptr);
        for (int i = 0; i < rows; ++i, at = rowBelow(at, step)) {
            if constexpr (std::is_same_v<From, float>) {  // behind which there are others
                for (int64_t j = 0; inOrder && j < count; j += 16)
                    sumInOrder(at + j, step, channels, taps, sums[i] + j);
                for (int64_t j = 0; !isWide && !inOrder && j < count; j += 4)
                    _mm_storeu_ps(sums[i] + j, sumDirectly<T, __m128>(at + j, step, channels, channels, taps));
            } else {
                for (int64_t j = 0; !isWide && j < count; ++j)
                    sums[i][j] = sumDirectly<T, float>(at + j, step, channels, channels, taps);
            }
            finish(sums[i], count, dst.at(x, y + i), spec);
        }
    };
    for (int64_t left = 0, count; left < elements.width; left += count) {
        count = elements.width - left < block + more ? elements.width - left : block;
        const int64_t across = count + (taps.width - 1) * channels;
        // As many rows as fit are converted to floats once, for all the kernel rows that meet them. Very large kernels
        // read the pixels themselves.
        constexpr int capacity = 8 * 1024;
        float floats[capacity + 16];
        const int64_t rows = across < 4 ? 0 : (capacity / across - taps.height + 1) & ~1;
        for (int64_t y = 0; rows < 2 && y < elements.height; y += 2)
            filterTwoRows(window.at(left, y), window.step, count, left, y);
        for (int64_t top = 0; rows >= 2 && top < elements.height; top += rows) {
            const int64_t height = std::min(rows, elements.height - top);
            for (int64_t y = 0; y < height + taps.height - 1; ++y)
                toFloats(window.at(left, top + y), across, floats + y * across);
            std::fill_n(floats + (height + taps.height - 1) * across, 16, 0.0f);  // for the last step's spare lanes
            for (int64_t y = 0; y < height; y += 2)
                filterTwoRows(floats + y * across, across * 4, count, left, top + y);
        }
    }
}

}  // namespace

template <class T>
void filterFloatTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderRecord& spec) {
    const auto filterColumn = [&, taps = FloatTaps(spec)](const float* column, int64_t distance, int64_t count,
                                                          T* pixels) {
        float sums[256];
        for (int64_t y = 0; y < count; y += 4)
            _mm_storeu_ps(sums + y, sumDirectly<T, __m128>(column + y, 4, distance, channels, taps));
        finish(sums, count, pixels, spec);
    };
    const Size2DL elements = {size.width * channels, size.height};
    if (elements.width < 16 && filterSideways<float>(window, dst, elements, channels, spec.kernel, filterColumn))
        return;
    filterUpright(window, dst, size, channels, spec);
}

template void filterFloatTaps(Rows<const uint8_t>, Rows<uint8_t>, Size2DL, int, const FilterBorderRecord&);
template void filterFloatTaps(Rows<const int16_t>, Rows<int16_t>, Size2DL, int, const FilterBorderRecord&);
template void filterFloatTaps(Rows<const uint16_t>, Rows<uint16_t>, Size2DL, int, const FilterBorderRecord&);

}  // namespace q6
