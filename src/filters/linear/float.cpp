// The linear filter on 32f. Results are rounded after every addition, so the order of additions is part of them: it
// depends on the number of channels and taps, and on whether the piece is wide or narrow.
#include <algorithm>
#include <array>
#include <utility>

#include "filters/linear/kernels.h"
#include "filters/linear/narrow.h"
#include "frame/rounding.h"
#include "simd/barriers.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

struct NoSum {};
KRO_INLINE __m128 operator+(__m128 value, NoSum) { return value; }

// Adds the products p(0), p(1) and so on of up to eight taps in one kernel row to the sum so far, if there is one.
template <int channels, int taps, class Sum, class Product> KRO_INLINE auto add(Sum sum, Product p) {
    if constexpr (taps == 1) return p(0) + sum;
    else if constexpr (taps == 2) return (p(0) + sum) + p(1);
    else if constexpr (channels == 1) {
        if constexpr (taps == 3) return (p(0) + sum) + (p(1) + p(2));
        else {
            const auto four = (p(0) + p(3)) + (p(1) + p(2));
            if constexpr (taps == 4) return four + sum;
            else if constexpr (taps == 5) return (p(4) + sum) + four;
            else if constexpr (taps == 6) return ((four + p(4)) + p(5)) + sum;
            else if constexpr (taps == 7) return ((four + p(4)) + p(5)) + (p(6) + sum);
            else return ((four + p(4)) + p(5)) + (p(6) + (p(7) + sum));
        }
    } else if constexpr (channels == 3) {
        if constexpr (taps == 3) return (p(0) + sum) + (p(1) + p(2));
        else if constexpr (taps == 5) return (((p(0) + sum) + p(4)) + p(3)) + (p(1) + p(2));
        else {
            const auto four = ((p(0) + sum) + p(3)) + (p(1) + p(2));
            if constexpr (taps == 4) return four;
            else if constexpr (taps == 6) return (four + p(4)) + p(5);
            else if constexpr (taps == 7) return ((four + p(4)) + p(5)) + p(6);
            else return ((four + p(4)) + p(5)) + (p(6) + p(7));
        }
    } else {
        if constexpr (taps == 3) return ((p(0) + sum) + p(1)) + p(2);
        else if constexpr (taps == 4) return ((p(0) + sum) + p(1)) + (p(2) + p(3));
        else {
            const auto four = ((p(0) + p(1)) + (p(2) + p(3))) + sum;
            if constexpr (taps == 5) return four + p(4);
            else if constexpr (taps == 6) return four + (p(4) + p(5));
            else if constexpr (taps == 7) return (four + p(6)) + (p(4) + p(5));
            else return ((four + p(7)) + p(6)) + (p(4) + p(5));
        }
    }
}

// Sums of neighbouring elements over the whole kernel: first every kernel row in groups of eight taps, then what
// remains of every row. With sumsFirst a group is summed on its own before it is added.
template <int channels, int rest, int registers, bool sumsFirst = false>
KRO_INLINE void sumKernel(const float* window, int64_t step, FloatTaps taps, float nothing, __m128 (&sums)[registers]) {
    const __m128 none = _mm_set1_ps(nothing);
    for (__m128& sum : sums) sum = none;
    const auto addGroup = [&](auto count, const float* source, const float* fourfold) KRO_INLINE_LAMBDA {
        __m128 tap[count()];
        for (int i = 0; i < count(); ++i) tap[i] = keptInRegister(_mm_load_ps(fourfold + 4 * i));
#pragma GCC unroll 4
        for (int i = 0; i < registers; ++i) {
            const float* const at = source + 4 * i;
            const auto product = [&](int x) KRO_INLINE_LAMBDA {
                return _mm_loadu_ps(at + x * channels) * tap[x];
            };
            if constexpr (sumsFirst) sums[i] += add<channels, count()>(none, product);
            else sums[i] = add<channels, count()>(sums[i], product);
        }
    };
    const int eights = taps.width / 8;
    if (eights) {
        for (int y = 0; y < taps.height; ++y)
            for (int group = 0; group < eights; ++group)
                addGroup(std::integral_constant<int, 8>(), window + y * step + group * 8 * channels,
                         taps.row(y) + 32 * group);
    }
    if constexpr (rest > 0) {
        const float* fourfold = taps.first + 32 * eights;
        window += eights * 8 * channels;
        for (int y = 0; y < taps.height; ++y, window += step, fourfold += 4 * int64_t(taps.width))
            addGroup(std::integral_constant<int, rest>(), window, fourfold);
    }
}

// Kernels of 2x2 and 3x3 taps, which stay in registers. Some rows at a time, so that pixels are loaded once for all
// results that they are part of.
template <int channels, int side, int rows>
KRO_INLINE void sumRows(const float* from, int64_t step, const __m128* taps, float* to, int64_t stepTo) {
    __m128 sums[rows];
    const auto next = [](auto*& row, int64_t step) KRO_INLINE_LAMBDA {
        row = keptInRegister(row + step);  // or the compiler keeps an offset for every row, more than it has registers
    };
#pragma GCC unroll 8
    for (int y = 0; y < rows + side - 1; ++y, next(from, step)) {
        __m128 pixels[side];
        for (int x = 0; x < side; ++x) pixels[x] = keptInRegister(_mm_loadu_ps(from + x * channels));
#pragma GCC unroll 3
        for (int above = side - 1; above >= 0; --above) {
            const int row = y - above;
            if (row < 0 || row >= rows) continue;
            const auto product = [&](int x) KRO_INLINE_LAMBDA {
                return pixels[x] * taps[above * side + x];
            };
            sums[row] = above ? add<channels, side>(sums[row], product) : add<channels, side>(NoSum(), product);
        }
        if (y >= side - 1) {
            _mm_storeu_ps(to, sums[y - side + 1]);
            next(to, stepTo);
        }
    }
}

template <int channels, int side>
void filterSmall(Rows<const float> window, Rows<float> dst, Size2DL elements, const float* fourfold) {
    __m128 taps[side * side];
    for (__m128& tap : taps) {
        tap = keptInRegister(_mm_load_ps(fourfold));
        fourfold += 4;
    }
    const auto filterRows = [&](auto rows, int64_t y) KRO_INLINE_LAMBDA {
        for (int64_t x = 0; x < elements.width; x += 4) {  // the last step may overlap the one before
            x = std::min(x, elements.width - 4);
            sumRows<channels, side, rows()>(window.row(y) + x, window.step / 4, taps, dst.row(y) + x, dst.step / 4);
        }
    };
    int64_t y = 0;
    for (; y + 4 <= elements.height; y += 4) filterRows(std::integral_constant<int, 4>(), y);
    for (; y < elements.height; ++y) filterRows(std::integral_constant<int, 1>(), y);
}

struct TwoRows {
    __m128 upper, lower;
};
KRO_INLINE TwoRows operator+(TwoRows a, TwoRows b) { return {a.upper + b.upper, a.lower + b.lower}; }

// Two rows of one channel with kernels five or seven taps wide: every source row is read once for both. The sums wait
// in the first cache. `count` is a multiple of 4.
template <int width>
void filterTwoRows(Rows<const float> window, Rows<float> dst, int64_t count, FloatTaps taps, float nothing) {
    constexpr int64_t block = 1024;
    const __m128 none = _mm_set1_ps(nothing);
    float sums[2][block + 16];  // not a page apart, or the processor takes one for the other
    float* const upper = sums[0];
    float* const lower = sums[1];
    for (int64_t left = 0; left < count; left += block)
        for (int y = 0; y <= taps.height; ++y) {
            const float* const from = window.at(left, y);
            __m128 tap[width], tapAbove[width];
            for (int x = 0; x < width; ++x) {
                tap[x] = keptInRegister(_mm_load_ps(taps.row(std::min(y, taps.height - 1)) + 4 * x));
                tapAbove[x] = keptInRegister(_mm_load_ps(taps.row(std::max(y - 1, 0)) + 4 * x));
            }
            const auto addToOne = [&](int64_t i, auto sum, const __m128* by) KRO_INLINE_LAMBDA {
                return add<1, width>(sum, [&](int x) KRO_INLINE_LAMBDA { return _mm_loadu_ps(from + i + x) * by[x]; });
            };
            float* const upperTo = y == taps.height - 1 ? dst.at(left, 0) : upper;
            const auto addToBoth = [&](int64_t i, __m128 sumBelow) KRO_INLINE_LAMBDA {
                const auto product = [&](int x) KRO_INLINE_LAMBDA {
                    const __m128 pixels = keptInRegister(_mm_loadu_ps(from + i + x));
                    return TwoRows{pixels * tap[x], pixels * tapAbove[x]};
                };
                const TwoRows both = add<1, width>(TwoRows{_mm_loadu_ps(upper + i), sumBelow}, product);
                _mm_storeu_ps(upperTo + i, both.upper);
                _mm_storeu_ps(lower + i, both.lower);
            };
            const int64_t end = std::min(block, count - left);
            if (y == 0)
                for (int64_t i = 0; i < end; i += 4) _mm_storeu_ps(upper + i, addToOne(i, NoSum(), tap));
            else if (y == 1)
                for (int64_t i = 0; i < end; i += 4) addToBoth(i, none);
            else if (y < taps.height)
                for (int64_t i = 0; i < end; i += 4) addToBoth(i, _mm_loadu_ps(lower + i));
            else
                for (int64_t i = 0; i < end; i += 4)
                    _mm_storeu_ps(dst.at(left + i, 1), addToOne(i, _mm_loadu_ps(lower + i), tapAbove));
        }
}

template <int channels, int rest>
void filterWide(Rows<const float> window, Rows<float> dst, Size2DL size, FloatTaps taps) {
    const float nothing = neutralZero();
    const int64_t step = window.step / int64_t(sizeof(float));
    const bool oddPixel = channels == 3 && size.width % 2;
    const int64_t elements = (size.width - oddPixel) * channels;
    int64_t y = 0;
    if constexpr (rest == 2 || rest == 3)
        if (taps.width == rest && taps.height == rest) {
            filterSmall<channels, rest>(window, dst, {elements, size.height}, taps.first);
            y = size.height;
        }
    int64_t inTwos = 0;  // rows that are filtered but for the last one to three elements
    if constexpr (channels == 1 && (rest == 5 || rest == 7))
        for (; taps.width == rest && taps.height > 1 && inTwos + 2 <= size.height; inTwos += 2)
            filterTwoRows<rest>(window.from(0, inTwos), dst.from(0, inTwos), elements & ~3, taps, nothing);
    for (; y < size.height; ++y) {
        const float* const from = window.row(y);
        float* const to = dst.row(y);
        int64_t x = y < inTwos ? elements & ~3 : 0;
        for (; x <= elements - 16; x += 16) {
            __m128 sums[4];
            sumKernel<channels, rest>(from + x, step, taps, nothing, sums);
#pragma GCC unroll 4
            for (int i = 0; i < 4; ++i) _mm_storeu_ps(to + x + 4 * i, sums[i]);
        }
        for (; x < elements; x += 4) {  // the last step may overlap the one before
            x = std::min(x, elements - 4);
            __m128 sums[1];
            sumKernel<channels, rest>(from + x, step, taps, nothing, sums);
            _mm_storeu_ps(to + x, sums[0]);
        }
    }
    for (y = 0; oddPixel && y < size.height; ++y) {
        __m128 sums[1];
        sumKernel<channels, rest, 1, true>(window.row(y) + elements - 1, step, taps, nothing, sums);
        float four[4];
        _mm_storeu_ps(four, sums[0]);
        __builtin_memcpy(dst.row(y) + elements, four + 1, 12);
    }
}

// Narrow pieces of one channel with long kernel rows, which are summed in groups of eight that begin on 16-byte
// boundaries.
float sumByAddress(const float* window, int64_t step, FloatTaps taps) {
    float sum = 0;
    __m128 four = _mm_setzero_ps(), nextFour = four;
    const float* tap = taps.first;
    for (int y = 0; y < taps.height; ++y, window += step) {
        const int before = -(uintptr_t(window) / 4) & 3;
        int x = 0;
        if (taps.width >= before + 8 && uintptr_t(window) % 4 == 0) {
            for (; x < before; ++x, tap += 4) sum += load(window + x) * *tap;
            for (; x + 8 <= taps.width; x += 8, tap += 32) {
                four += _mm_loadu_ps(window + x) * _mm_setr_ps(tap[0], tap[4], tap[8], tap[12]);
                nextFour += _mm_loadu_ps(window + x + 4) * _mm_setr_ps(tap[16], tap[20], tap[24], tap[28]);
            }
        }
        for (; x < taps.width; ++x, tap += 4) sum += load(window + x) * *tap;
    }
    const __m128 all = four + nextFour;
    return sum + ((all[0] + all[2]) + (all[1] + all[3]));
}

using Wide = void (*)(Rows<const float>, Rows<float>, Size2DL, FloatTaps);
template <int channels, int... rest> constexpr std::array<Wide, 8> wide(std::integer_sequence<int, rest...>) {
    return {filterWide<channels, rest>...};
}
template <int channels> constexpr std::array<Wide, 8> byRest = wide<channels>(std::make_integer_sequence<int, 8>());

}  // namespace

void filter32f(Rows<const float> window, Rows<float> dst, Size2DL size, int channels, const FilterBorderRecord& spec) {
    const FloatTaps taps(spec);
    if (size.width > taps.width + (channels == 1 ? 8 : 0)) {
        const auto& filters = channels == 1 ? byRest<1> : channels == 3 ? byRest<3> : byRest<4>;
        return filters[taps.width % 8](window, dst, size, taps);
    }
    const Size2DL elements = {size.width * channels, size.height};
    const bool byAddress = channels == 1 && taps.width >= 8;
    const auto filter = [&](const float* column, int64_t distance, int64_t count, float* results) {
        for (int64_t y = 0; y < count; y += 4)
            _mm_storeu_ps(results + y, channels == 1 ? sumNarrow<8, __m128>(column + y, 4, distance, taps)
                                                     : sumNarrow<4, __m128>(column + y, 4, distance, taps));
    };
    if (!byAddress && filterSideways<float>(window, dst, elements, channels, spec.kernel, filter)) return;
    for (int64_t y = 0; y < elements.height; ++y)
        for (int64_t x = 0; x < elements.width; ++x) {
            const float* const at = window.at(x, y);
            store(dst.at(x, y), byAddress       ? sumByAddress(at, window.step / 4, taps)
                                : channels == 1 ? sumNarrow<8, float>(at, window.step, 1, taps)
                                                : sumNarrow<4, float>(at, window.step, channels, taps));
        }
}

}  // namespace q6
