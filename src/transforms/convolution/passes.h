// Direct sums are made of passes: a few taps of one kernel row meet a whole source row, and their products are added to
// a row of sums. Every channel has taps of its own. How a pass groups its additions is part of the result.
//
//     addWindows<3>(sums, width, src.row(y + j), reversedTaps<3>(kernel, height - 1 - j), 8);   // eight taps a pass
#pragma once

#include <algorithm>

#include "simd/few.h"
#include "simd/gather.h"
#include "simd/joined.h"
#include "transforms/convolution/operands.h"

namespace q6::convolution {

// Pixels of a kernel row, in the order in which they are used. Passes take them by reference: a copy made just after
// they were written waits for those stores, as long as a short row takes.
template <class T> struct Taps {
    const T* first;
    int64_t advance;  // in elements
    int64_t count;

    const T* at(int64_t i) const { return first + i * advance; }
    Taps part(int64_t from, int64_t most) const { return {at(from), advance, std::min(most, count - from)}; }
};
template <int channels, class T> Taps<T> tapsOf(const Operand<T>& kernel, int64_t row) {
    return {kernel.rows.row(row), channels, kernel.size.width};
}
template <int channels, class T> Taps<T> reversedTaps(const Operand<T>& kernel, int64_t row) {
    return {kernel.rows.at((kernel.size.width - 1) * channels, row), -channels, kernel.size.width};
}

// The source rows that reach row y of a full convolution.
struct Contributors {
    int64_t first, last;
    Contributors(int64_t y, int64_t srcHeight, int64_t kernelHeight)
        : first(std::max<int64_t>(y - kernelHeight + 1, 0)), last(std::min(y, srcHeight - 1)) {}
};

// Sum x gains tap i times source pixel x + i, for x below `width`; a pass takes `group` taps.
// Floats: groups of up to 8 for three channels, and of up to 4 for four.
template <int channels>
void addWindows(float* sums, int64_t width, const float* src, const Taps<float>& taps, int group);
// Integers: groups of up to 4. Products are added in pairs, exactly; then each pair is added to the sum.
template <int channels, class Sum, class T>
void addWindowPairs(Sum* sums, int64_t width, const T* src, const Taps<T>& taps, int group = 4);

// Sum x + i gains tap i times source pixel x, for x below `width`, which is at least the number of taps.
template <int channels>
void addSpread(float* sums, int64_t width, const float* src, const Taps<float>& taps, int group);
// The sums of one channel must go on to a multiple of four.
template <int channels, class Sum, class T>
void addSpreadPairs(Sum* sums, int64_t width, const T* src, const Taps<T>& taps, int group = 4);

// ---- For the passes themselves

// N lanes that repeat the first `channels` of four.
template <int channels, int N, class T> KRO_INLINE Lanes<T, N> repeatedPixel(Lanes<T, 4> pixel) {
    return repeatedLast<channels, N>(movedUp<4 - channels>(pixel));
}

// Elements x to x + 3 of a row of at least four, in the first lanes of a register; those outside the row are 0.
template <class To, class T> KRO_INLINE auto fourAround(const T* row, int64_t x, int64_t width) {
    const int64_t inside = std::clamp<int64_t>(x, 0, width - 4);
    const auto four = bitsAs<uint8_t>(loadWidened<To, 16 / sizeof(To), 4>(row + inside));
    const auto places = ascendingBytes() + uint8_t((x - inside) * int(sizeof(To)));
    // Places before and behind the register get their top bit, for which the table gives 0.
    return bitsAs<To>(tableAt(four, addSaturated(places, Lanes<uint8_t, 16>(0x70))));
}

// Of products of int16_t that were added in pairs, the one sum that does not fit, 2^31, becomes 2^31 - 1.
template <int N> KRO_INLINE Lanes<int32_t, N> withoutWrap(Lanes<int32_t, N> sums) { return sums + (sums == INT32_MIN); }

}  // namespace q6::convolution
