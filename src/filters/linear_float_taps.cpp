// The linear filter with float taps on 8u, 16s and 16u. Sums are made in single precision and rounded after every addition,
// so that the order of additions, which differs between wide and narrow pieces, can decide a tie.
#include <algorithm>

#include "filters/linear_kernels.h"
#include "kernels/row/copy_short.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

template <class T> KRO_INLINE __m128 fourFloats(const T* source) {
    if constexpr (sizeof(T) == 1) return _mm_cvtepi32_ps(_mm_cvtepu8_epi32(_mm_cvtsi32_si128(load((const int32_t*)source))));
    const __m128i four = _mm_loadl_epi64((const __m128i*)source);
    return _mm_cvtepi32_ps(std::is_signed_v<T> ? _mm_cvtepi16_epi32(four) : _mm_cvtepu16_epi32(four));
}

struct Taps {                               // every tap four times
    const float* first;
    int width, height;
};

// Rows of a wide piece are filtered in twos. Where a kernel row serves both, its last five taps (of 5, 9, 13 and so on) are
// added in another order: the first three of them to each other, then the sum so far, then the others.
struct OwnOrder {
    int from, to;                           // kernel rows that do this
    OwnOrder(int64_t y, int64_t height, int kernelHeight) {
        const bool paired = (y | 1) < height, lower = y % 2;
        from = paired && lower ? 0 : 1;
        to = !paired ? 0 : lower ? kernelHeight - 1 : kernelHeight;
    }
};

// The last one to three elements of a row sum each kernel row on its own first.
template <int registers, bool rowsFirst, class T>
KRO_INLINE void sumWide(const T* window, int64_t step, int channels, Taps taps, OwnOrder own, float* to) {
    __m128 sums[registers] = {};
    const float* tap = taps.first;
    for (int y = 0; y < taps.height; ++y, window = (const T*)((const char*)window + step)) {
        const bool ownOrder = !rowsFirst && taps.width % 4 == 1 && y >= own.from && y < own.to;
        const int inOrder = ownOrder ? taps.width - 5 : taps.width;
        const T* source = window;
        __m128 row[registers] = {};
        for (int x = 0; x < inOrder; ++x, source += channels, tap += 4) {
#pragma GCC unroll 4
            for (int i = 0; i < registers; ++i) (rowsFirst ? row : sums)[i] += fourFloats(source + 4 * i) * _mm_load_ps(tap);
        }
        if (rowsFirst) {
            for (int i = 0; i < registers; ++i) sums[i] += row[i];
        } else if (ownOrder) {
#pragma GCC unroll 4
            for (int i = 0; i < registers; ++i) {
                const auto p = [&](int x) KRO_INLINE_LAMBDA { return fourFloats(source + x * channels + 4 * i) * _mm_load_ps(tap + 4 * x); };
                sums[i] = ((((p(0) + p(1)) + p(2)) + sums[i]) + p(3)) + p(4);
            }
            tap += 20;
        }
    }
#pragma GCC unroll 4
    for (int i = 0; i < registers; ++i) _mm_storeu_ps(to + 4 * i, sums[i]);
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
    const Floats least = std::numeric_limits<T>::min(), most = std::numeric_limits<T>::max();
    for (int64_t i = 0; i < count; i += 16) {
        const Floats value = minimum(maximum(Floats::load(sums + i) + offset, least), most);
        Floats whole = roundWhole<_MM_FROUND_TO_ZERO>(value);
        if (mode == RoundNear) whole = roundWhole<_MM_FROUND_TO_NEAREST_INT>(value);
        else if (mode == RoundFinancial) {
            const auto away = select(value < 0.0f, Floats(-1.0f), Floats(1.0f));
            whole = whole + bitsAs<float>((absolute(value - whole) >= 0.5f) & bitsAs<int32_t>(away));
        }
        saturate<T>(truncateToInt(whole)).store(pixels + i);
    }
}

}  // namespace

template <class T>
void filterFloatTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderSpec& spec) {
    constexpr int block = 256;
    const Taps taps = {spec.fourfold(), spec.kernel.width, spec.kernel.height};
    const float offset = std::is_same_v<T, int16_t> ? 0 : float(spec.offset);
    const int narrowest = channels == 1 ? 17 : channels == 3 ? 6 : 5;
    const bool isWide = taps.width >= 3 && size.width >= narrowest && spec.rowSums;
    const int64_t elements = size.width * channels, inOrder = elements & ~3;
    for (int64_t y = 0; y < size.height; ++y) {
        const OwnOrder own(y, size.height, taps.height);
        for (int64_t left = 0; left < elements; left += block) {
            const int64_t count = std::min<int64_t>(block, elements - left);
            const T* const from = window.at(left, y);
            float sums[block + 16];
            T pixels[block];
            int64_t x = 0;
            if (isWide) {
                for (; x + 16 <= count; x += 16) sumWide<4, false>(from + x, window.step, channels, taps, own, sums + x);
                for (; x + 4 <= count; x += 4) sumWide<1, false>(from + x, window.step, channels, taps, own, sums + x);
                if (x < count) {        // there are others before them, if not in this block
                    float last[4];
                    sumWide<1, true>(from + count - 4, window.step, channels, taps, own, last);
                    std::copy(last + 4 - (count - x), last + 4, sums + x);
                }
            } else {
                for (; x < count; ++x)
                    sums[x] = channels == 1 ? sumNarrow<8>(from + x, window.step, 1, taps, sizeof(T) == 1)
                                            : sumNarrow<4>(from + x, window.step, channels, taps, true);
            }
            std::fill(sums + count, sums + block, 0.0f);
            toPixels(sums, (count + 15) & ~15, offset, spec.roundMode, pixels);
            __builtin_memcpy(dst.at(left, y), pixels, size_t(count) * sizeof(T));
        }
    }
    (void)inOrder;
}

template void filterFloatTaps(Rows<const uint8_t>, Rows<uint8_t>, Size2DL, int, const FilterBorderSpec&);
template void filterFloatTaps(Rows<const int16_t>, Rows<int16_t>, Size2DL, int, const FilterBorderSpec&);
template void filterFloatTaps(Rows<const uint16_t>, Rows<uint16_t>, Size2DL, int, const FilterBorderSpec&);

}  // namespace q6
