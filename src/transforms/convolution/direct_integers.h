// What the direct convolutions of 8u and 16s share.
#pragma once

#include "kernels/row/convert.h"
#include "transforms/convolution/passes.h"
#include "transforms/convolution/plan.h"

namespace q6::convolution {

// Sums times the scale, rounded in the caller's mode and saturated.
template <class T, class Sum, int N> KRO_INLINE Lanes<T, N> finished(Lanes<Sum, N> sums, float scale) {
    return roundTo<T, InCurrentMode>(maximum(toFloat(sums) * scale, Lanes<float, N>(std::numeric_limits<T>::min())));
}
template <class T, class Sum> void storeScaled(T* dst, const Sum* sums, int64_t count, float scale) {
    mapRow<16 / sizeof(T)>([=](auto sum) KRO_INLINE_LAMBDA { return finished<T>(sum, scale); }, count, dst, sums);
}

// Valid convolutions of several channels treat their kernel rows differently when the source rows are short.
inline constexpr int shortestWideRow = 12;
constexpr bool isNarrow(int64_t width, int64_t taps) { return width + taps < shortestWideRow; }

// Eight taps of one channel: this one, then those before it.
template <class T> KRO_INLINE Lanes<int16_t, 8> eightReversed(const T* tap) {
    Lanes<int16_t, 8> taps = loadWidened<int16_t, 8>(tap - 7);
    taps.r[0] = __builtin_shufflevector(taps.r[0], taps.r[0], 7, 6, 5, 4, 3, 2, 1, 0);
    return taps;
}

// Row y of a full convolution.
template <int channels, class Sum, class T>
void sumFullRow(Sum* sums, const Convolution<T>& call, int64_t y, int group) {
    const Contributors rows(y, call.src.size.height, call.kernel.size.height);
    clear(sums, roundedUp(call.plan.dst.width * channels, 4));
    for (int64_t row = rows.first; row <= rows.last; ++row)
        addSpreadPairs<channels>(sums, call.src.size.width, call.src.rows.row(row),
                                 tapsOf<channels>(call.kernel, y - row), group);
}

// Row y of a valid convolution, by add(sums, width, source row, taps).
template <int channels, class Sum, class T, class Add>
void sumValidRow(Sum* sums, const Convolution<T>& call, int64_t y, Add add) {
    const int64_t width = call.plan.dst.width, height = call.kernel.size.height;
    clear(sums, width * channels);
    for (int64_t j = 0; j < height; ++j)
        add(sums, width, call.src.rows.row(y + j), reversedTaps<channels>(call.kernel, height - 1 - j));
}

}  // namespace q6::convolution
