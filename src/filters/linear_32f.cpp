// The linear filter on 32f. Results are rounded after every addition, so the order of additions is part of them: it
// depends on the number of channels and taps, and on whether the piece is wide or narrow.
#include <algorithm>
#include <array>
#include <utility>

#include "filters/linear_kernels.h"
#include "filters/linear_narrow.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

// Adds the products p(0), p(1) and so on of up to eight taps in one kernel row to the sum so far.
template <int channels, int taps, class Product> KRO_INLINE __m128 add(__m128 sum, Product p) {
    if constexpr (taps == 1) return p(0) + sum;
    else if constexpr (taps == 2) return (p(0) + sum) + p(1);
    else if constexpr (channels == 1) {
        if constexpr (taps == 3) return (p(0) + sum) + (p(1) + p(2));
        else {
            const __m128 four = (p(0) + p(3)) + (p(1) + p(2));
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
            const __m128 four = ((p(0) + sum) + p(3)) + (p(1) + p(2));
            if constexpr (taps == 4) return four;
            else if constexpr (taps == 6) return (four + p(4)) + p(5);
            else if constexpr (taps == 7) return ((four + p(4)) + p(5)) + p(6);
            else return ((four + p(4)) + p(5)) + (p(6) + p(7));
        }
    } else {
        if constexpr (taps == 3) return ((p(0) + sum) + p(1)) + p(2);
        else if constexpr (taps == 4) return ((p(0) + sum) + p(1)) + (p(2) + p(3));
        else {
            const __m128 four = ((p(0) + p(1)) + (p(2) + p(3))) + sum;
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
        for (int i = 0; i < count(); ++i) tap[i] = loadedOnce(_mm_load_ps(fourfold + 4 * i));
#pragma GCC unroll 4
        for (int i = 0; i < registers; ++i) {
            const float* const at = source + 4 * i;
            const auto product = [&](int x) KRO_INLINE_LAMBDA { return _mm_loadu_ps(at + x * channels) * tap[x]; };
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

// Kernels three taps wide on one channel, two rows at a time: most pixels serve both, and loading them takes longest.
template <int registers>
KRO_INLINE void sumTwoRows(const float* window, int64_t step, FloatTaps taps, float nothing, float* upperTo,
                           float* lowerTo) {
    __m128 upper[registers], lower[registers], tap[3], tapAbove[3];
    for (int i = 0; i < registers; ++i) upper[i] = lower[i] = _mm_set1_ps(nothing);
    const auto loadTaps = [&](int y) KRO_INLINE_LAMBDA {
        for (int x = 0; x < 3; ++x) tap[x] = loadedOnce(_mm_load_ps(taps.row(y) + 4 * x));
    };
    const auto addRow = [&](auto toUpper, auto toLower) KRO_INLINE_LAMBDA {
#pragma GCC unroll 4
        for (int i = 0; i < registers; ++i) {
            __m128 pixels[3];
            for (int x = 0; x < 3; ++x) pixels[x] = loadedOnce(_mm_loadu_ps(window + 4 * i + x));
            const auto times = [&](const __m128* by) KRO_INLINE_LAMBDA {
                return [&pixels, by](int x) KRO_INLINE_LAMBDA { return pixels[x] * by[x]; };
            };
            if constexpr (toUpper()) upper[i] = add<1, 3>(upper[i], times(tap));
            if constexpr (toLower()) lower[i] = add<1, 3>(lower[i], times(tapAbove));
        }
        for (int x = 0; x < 3; ++x) tapAbove[x] = tap[x];
        window += step;
    };
    loadTaps(0);
    addRow(std::true_type(), std::false_type());
    for (int y = 1; y < taps.height; ++y) {
        loadTaps(y);
        addRow(std::true_type(), std::true_type());
    }
    addRow(std::false_type(), std::true_type());
#pragma GCC unroll 4
    for (int i = 0; i < registers; ++i) {
        _mm_storeu_ps(upperTo + 4 * i, upper[i]);
        _mm_storeu_ps(lowerTo + 4 * i, lower[i]);
    }
}

template <int channels, int rest>
void filterWide(Rows<const float> window, Rows<float> dst, Size2DL size, FloatTaps taps) {
    const float nothing = neutralZero();
    const int64_t step = window.step / int64_t(sizeof(float));
    const bool oddPixel = channels == 3 && size.width % 2;
    const int64_t elements = (size.width - oddPixel) * channels;
    int64_t y = 0;
    if constexpr (channels == 1 && rest == 3) {
        for (; taps.width == 3 && y + 2 <= size.height; y += 2) {
            const auto sum = [&](auto registers, int64_t x) KRO_INLINE_LAMBDA {
                sumTwoRows<registers()>(window.row(y) + x, step, taps, nothing, dst.row(y) + x, dst.row(y + 1) + x);
            };
            int64_t x = 0;
            for (; x <= elements - 16; x += 16) sum(std::integral_constant<int, 4>(), x);
            for (; x < elements; x += 4) sum(std::integral_constant<int, 1>(), x = std::min(x, elements - 4));
        }
    }
    for (; y < size.height; ++y) {
        const float* const from = window.row(y);
        float* const to = dst.row(y);
        int64_t x = 0;
        for (; x <= elements - 16; x += 16) {
            __m128 sums[4];
            sumKernel<channels, rest>(from + x, step, taps, nothing, sums);
#pragma GCC unroll 4
            for (int i = 0; i < 4; ++i) _mm_storeu_ps(to + x + 4 * i, sums[i]);
        }
        for (; x < elements; x += 4) {              // the last step may overlap the one before
            x = std::min(x, elements - 4);
            __m128 sums[1];
            sumKernel<channels, rest>(from + x, step, taps, nothing, sums);
            _mm_storeu_ps(to + x, sums[0]);
        }
        if (oddPixel) {
            __m128 sums[1];
            sumKernel<channels, rest, 1, true>(from + elements - 1, step, taps, nothing, sums);
            float four[4];
            _mm_storeu_ps(four, sums[0]);
            __builtin_memcpy(to + elements, four + 1, 12);
        }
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

void filter32f(Rows<const float> window, Rows<float> dst, Size2DL size, int channels, const FilterBorderSpec& spec) {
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
