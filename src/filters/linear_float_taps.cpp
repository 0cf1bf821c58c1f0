// The linear filter with float taps on 8u, 16s and 16u. Sums are made in single precision and rounded after every addition,
// so that the order of additions, which differs between wide and narrow pieces, can decide a tie.
#include <algorithm>

#include "filters/linear_kernels.h"
#include "kernels/row/copy_short.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

template <class T> KRO_INLINE __m128 fourFloats(const T* source) {
    if constexpr (std::is_same_v<T, float>) return _mm_loadu_ps(source);
    if constexpr (sizeof(T) == 1) return _mm_cvtepi32_ps(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(load((const int32_t*)source))));
    const __m128i four = _mm_loadl_epi64((const __m128i*)source);
    return _mm_cvtepi32_ps(std::is_signed_v<T> ? _mm_cvtepi16_epi32(four) : _mm_cvtepu16_epi32(four));
}

constexpr int blockWidth = 256;             // elements of a row that are filtered at a time

struct Taps {                               // every tap four times
    const float* first;
    int width, height;
    const float* row(int y) const { return first + 4 * int64_t(y) * width; }
};

template <int fixedWidth> struct TapsOfWidth : Taps {     // the same, and loops over a row are unrolled
    static constexpr int width = fixedWidth;
    explicit TapsOfWidth(Taps taps) : Taps(taps) {}
    const float* row(int y) const { return first + 4 * int64_t(y) * width; }
};

template <class T> const T* rowBelow(const T* row, int64_t step) { return (const T*)((const char*)row + step); }

// Sums of neighbouring elements in wide pieces, four to a register. The rows of a piece are filtered in twos, since most
// source rows serve both: `rows` is 1 or 2, and the lower row's taps are those of the kernel row above.
template <int rows, int registers, class T>
KRO_INLINE void addProducts(__m128 (&sums)[rows][registers], const T* source, int channels, const float* tap, int64_t above, int taps) {
#pragma GCC unroll 7
    for (int x = 0; x < taps; ++x, source += channels, tap += 4) {
        __m128 by[rows];
        for (int r = 0; r < rows; ++r) by[r] = _mm_load_ps(tap - r * above);
#pragma GCC unroll 4
        for (int i = 0; i < registers; ++i) {
            const __m128 four = fourFloats(source + 4 * i);
#pragma GCC unroll 2
            for (int r = 0; r < rows; ++r) sums[r][i] += four * by[r];
        }
    }
}

template <int registers, class T, class Taps>
KRO_INLINE void addRow(__m128 (&sums)[1][registers], const T* source, int channels, Taps taps, int y) {
    addProducts(sums, source, channels, taps.row(y), 0, taps.width);
}

// One source row for both. Its last five taps (of 5, 9, 13 and so on) are added in an order of their own: three to each other
// first, then the sum so far, then the others.
template <int registers, class T, class Taps>
KRO_INLINE void addRow(__m128 (&sums)[2][registers], const T* source, int channels, Taps taps, int y) {
    const int64_t above = 4 * int64_t(taps.width);
    const float* const tap = taps.row(y);
    if (taps.width % 4 != 1) return addProducts(sums, source, channels, tap, above, taps.width);
    const int before = taps.width - 5;
    addProducts(sums, source, channels, tap, above, before);
    constexpr int part = registers > 1 ? 2 : 1;         // more would not fit in the processor's registers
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

template <int registers, class T> KRO_INLINE void sumOneRow(const T* window, int64_t step, int channels, Taps taps, float* to) {
    __m128 sums[1][registers] = {};
    for (int y = 0; y < taps.height; ++y, window = rowBelow(window, step)) addRow(sums, window, channels, taps, y);
    storeSums(sums[0], to);
}

// The last one to three elements of a row, which sum every kernel row on its own first. `end` is the window behind them.
template <class T> void sumEnd(const T* end, int count, int64_t step, int channels, Taps taps, float* to) {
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

template <class T> void toFloats(const T* from, int64_t count, float* to) {      // count: at least 4
    for (int64_t x = 0; x < count - 4; x += 4) _mm_storeu_ps(to + x, fourFloats(from + x));
    _mm_storeu_ps(to + count - 4, fourFloats(from + count - 4));
}

// One row of sums, or two where there is a lower one.
template <class T>
void sumWide(const T* window, int64_t step, int64_t count, int channels, Taps taps, float* upper, float* lower) {
    int64_t x = 0;
    const auto sumMost = [&](auto taps) {
        for (; x + 16 <= count; x += 16) sumTwoRows<4>(window + x, step, channels, taps, upper + x, lower + x);
    };
    if (!lower) for (; x + 16 <= count; x += 16) sumOneRow<4>(window + x, step, channels, taps, upper + x);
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

// A narrow piece's sums. Rows of taps go by turns into `lanes` partial sums, and what is left over is added in order.
template <int lanes, class T> float sumNarrow(const T* window, int64_t step, int channels, Taps taps, bool joinRows) {
    float partial[lanes] = {}, sum = 0;
    const auto join = [&] {
        if constexpr (lanes == 4) return (partial[0] + partial[2]) + (partial[1] + partial[3]);
        else return ((partial[0] + partial[4]) + (partial[2] + partial[6])) + ((partial[1] + partial[5]) + (partial[3] + partial[7]));
    };
    const float* tap = taps.first;
    for (int y = 0; y < taps.height; ++y, window = (const T*)((const char*)window + step)) {
        int x = 0;
        if (taps.width >= lanes) {
            if (joinRows) partial[0] = sum, std::fill(partial + 1, partial + lanes, 0.0f);
            for (; x + lanes <= taps.width; x += lanes)
                for (int i = 0; i < lanes; ++i, tap += 4) partial[i] += float(load(window + (x + i) * channels)) * *tap;
            if (joinRows) sum = join();
        }
        for (; x < taps.width; ++x, tap += 4) sum += float(load(window + x * channels)) * *tap;
    }
    return joinRows ? sum : join() + sum;
}

// Rounded as the mode says and saturated.
template <class T> void toPixels(const float* sums, int64_t count, float offset, int mode, T* pixels) {
    using Floats = Lanes<float, 16>;
    const auto each = [&](auto round) KRO_INLINE_LAMBDA {
        const Floats most = std::numeric_limits<T>::max();      // what is too low for integers converts to the lowest
        for (int64_t i = 0; i < count; i += 16)
            saturate<T>(truncateToInt(round(minimum(Floats::load(sums + i) + offset, most)))).store(pixels + i);
    };
    if (mode == RoundNear) return each([](Floats value) KRO_INLINE_LAMBDA { return roundWhole<_MM_FROUND_TO_NEAREST_INT>(value); });
    if (mode == RoundZero) return each([](Floats value) KRO_INLINE_LAMBDA { return value; });
    each([](Floats value) KRO_INLINE_LAMBDA {
        const Floats whole = roundWhole<_MM_FROUND_TO_ZERO>(value), away = select(value < 0.0f, Floats(-1.0f), Floats(1.0f));
        return whole + bitsAs<float>((absolute(value - whole) >= 0.5f) & bitsAs<int32_t>(away));
    });
}

}  // namespace

template <class T>
void filterFloatTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderSpec& spec) {
    const Taps taps = {spec.fourfold(), spec.kernel.width, spec.kernel.height};
    const int narrowest = channels == 1 ? 17 : channels == 3 ? 6 : 5;
    const bool isWide = taps.width >= 3 && size.width >= narrowest && spec.rowSums;
    const Size2DL elements = {size.width * channels, size.height};
    const auto finish = [&, offset = std::is_same_v<T, int16_t> ? 0 : float(spec.offset)](const float* sums, int64_t count, T* to) {
        T pixels[blockWidth];
        toPixels(sums, (count + 15) & ~15, offset, spec.roundMode, pixels);
        __builtin_memcpy(to, pixels, size_t(count) * sizeof(T));
    };

    for (int64_t left = 0; left < elements.width; left += blockWidth) {
        const int64_t count = std::min<int64_t>(blockWidth, elements.width - left), across = count + (taps.width - 1) * channels;
        float sums[2][blockWidth] = {};
        if (!isWide) {
            for (int64_t y = 0; y < elements.height; ++y) {
                for (int64_t x = 0; x < count; ++x) {
                    const T* const at = window.at(left + x, y);
                    sums[0][x] = channels == 1 ? sumNarrow<8>(at, window.step, 1, taps, sizeof(T) == 1)
                                               : sumNarrow<4>(at, window.step, channels, taps, true);
                }
                finish(sums[0], count, dst.at(left, y));
            }
            continue;
        }
        // As many rows as fit are converted to floats once, for all the kernel rows that meet them.
        constexpr int capacity = 8 * 1024;
        float floats[capacity];
        const int64_t converted = (capacity / across - taps.height + 1) & ~1;
        const int64_t rows = converted < 2 ? elements.height : converted;
        for (int64_t top = 0; top < elements.height; top += rows) {
            const int64_t height = std::min(rows, elements.height - top);
            if (converted >= 2)
                for (int64_t y = 0; y < height + taps.height - 1; ++y) toFloats(window.at(left, top + y), across, floats + y * across);
            for (int64_t y = 0; y < height; y += 2) {
                float* const lower = y + 1 < height ? sums[1] : nullptr;
                if (converted >= 2) sumWide(floats + y * across, across * 4, count, channels, taps, sums[0], lower);
                else sumWide(window.at(left, top + y), window.step, count, channels, taps, sums[0], lower);
                finish(sums[0], count, dst.at(left, top + y));
                if (lower) finish(sums[1], count, dst.at(left, top + y + 1));
            }
        }
    }
}

template void filterFloatTaps(Rows<const uint8_t>, Rows<uint8_t>, Size2DL, int, const FilterBorderSpec&);
template void filterFloatTaps(Rows<const int16_t>, Rows<int16_t>, Size2DL, int, const FilterBorderSpec&);
template void filterFloatTaps(Rows<const uint16_t>, Rows<uint16_t>, Size2DL, int, const FilterBorderSpec&);

}  // namespace q6
