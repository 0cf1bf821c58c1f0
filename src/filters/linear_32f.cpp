// The linear filter on 32f. Results are rounded after every addition, so the order of additions is part of them: it
// depends on the number of channels and taps, and on whether the piece is wide or narrow.
#include <algorithm>
#include <array>
#include <utility>

#include "filters/linear_kernels.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

struct Taps {                               // every tap four times
    const float* first;
    int width, height;
};

// Adds the products of up to eight taps in one kernel row to the sum so far.
template <int channels, int taps> KRO_INLINE __m128 add(__m128 sum, const float* source, const __m128 (&tap)[taps]) {
    const auto p = [&](int i) KRO_INLINE_LAMBDA { return _mm_loadu_ps(source + i * channels) * tap[i]; };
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

// Sums of neighbouring elements over the whole kernel: first every kernel row in groups of eight taps, then what remains
// of every row. With sumsFirst a group is summed on its own before it is added.
template <int channels, int rest, int registers, bool sumsFirst = false>
KRO_INLINE void sumKernel(const float* window, int64_t step, Taps taps, float nothing, __m128 (&sums)[registers]) {
    const __m128 none = _mm_set1_ps(nothing);
    for (__m128& sum : sums) sum = none;
    const auto addGroup = [&](auto count, const float* source, const float* fourfold) KRO_INLINE_LAMBDA {
        __m128 tap[count()];
        for (int i = 0; i < count(); ++i) tap[i] = loadedOnce(_mm_load_ps(fourfold + 4 * i));
#pragma GCC unroll 4
        for (int i = 0; i < registers; ++i) {
            if constexpr (sumsFirst) sums[i] += add<channels, count()>(none, source + 4 * i, tap);
            else sums[i] = add<channels, count()>(sums[i], source + 4 * i, tap);
        }
    };
    const int eights = taps.width / 8;
    if (eights) {
        for (int y = 0; y < taps.height; ++y)
            for (int group = 0; group < eights; ++group)
                addGroup(std::integral_constant<int, 8>(), window + y * step + group * 8 * channels, taps.first + 4 * (int64_t(y) * taps.width + 8 * group));
    }
    if constexpr (rest > 0) {
        const float* fourfold = taps.first + 32 * eights;
        window += eights * 8 * channels;
        for (int y = 0; y < taps.height; ++y, window += step, fourfold += 4 * int64_t(taps.width))
            addGroup(std::integral_constant<int, rest>(), window, fourfold);
    }
}

template <int channels, int rest> void filterWide(Rows<const float> window, Rows<float> dst, Size2DL size, Taps taps) {
    const float nothing = neutralZero();
    const int64_t step = window.step / int64_t(sizeof(float));
    const bool oddPixel = channels == 3 && size.width % 2;
    const int64_t elements = (size.width - oddPixel) * channels;
    for (int64_t y = 0; y < size.height; ++y) {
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

// Narrow pieces, pixel by pixel.
float sumAlone(const float* window, int64_t step, Taps taps) {                  // one channel
    float sum = 0;
    __m128 four = _mm_setzero_ps(), nextFour = four;
    const float* tap = taps.first;
    for (int y = 0; y < taps.height; ++y, window += step) {
        // Long rows are summed in groups of eight that begin on 16-byte boundaries.
        const int64_t before = -(uintptr_t(window) / 4) & 3;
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

float sumAlone(const float* window, int64_t step, Taps taps, int channels) {    // several channels
    float sum = 0;
    const float* tap = taps.first;
    for (int y = 0; y < taps.height; ++y, window += step) {
        int x = 0;
        if (taps.width >= 4) {
            float lanes[4] = {sum, 0, 0, 0};
            for (; x + 4 <= taps.width; x += 4)
                for (int i = 0; i < 4; ++i, tap += 4) lanes[i] += load(window + (x + i) * channels) * *tap;
            sum = (lanes[0] + lanes[2]) + (lanes[1] + lanes[3]);
        }
        for (; x < taps.width; ++x, tap += 4) sum += load(window + x * channels) * *tap;
    }
    return sum;
}

using Wide = void (*)(Rows<const float>, Rows<float>, Size2DL, Taps);
template <int channels, int... rest> constexpr std::array<Wide, 8> wide(std::integer_sequence<int, rest...>) {
    return {filterWide<channels, rest>...};
}
template <int channels> constexpr std::array<Wide, 8> byRest = wide<channels>(std::make_integer_sequence<int, 8>());

}  // namespace

void filter32f(Rows<const float> window, Rows<float> dst, Size2DL size, int channels, const FilterBorderSpec& spec) {
    const Taps taps = {spec.fourfold(), spec.kernel.width, spec.kernel.height};
    if (size.width > taps.width + (channels == 1 ? 8 : 0)) {
        const auto& filters = channels == 1 ? byRest<1> : channels == 3 ? byRest<3> : byRest<4>;
        return filters[taps.width % 8](window, dst, size, taps);
    }
    const int64_t step = window.step / int64_t(sizeof(float));
    for (int64_t y = 0; y < size.height; ++y)
        for (int64_t x = 0; x < size.width * channels; ++x) {
            const float* const at = window.at(x, y);
            store(dst.at(x, y), channels == 1 ? sumAlone(at, step, taps) : sumAlone(at, step, taps, channels));
        }
}

}  // namespace q6
