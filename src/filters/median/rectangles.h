// Which kernel serves which rectangular mask. One source file for each element type compiles them.
#pragma once

#include "filters/median/small_masks.h"

namespace q6::median {

// Null for a mask that is not small.
template <class T> Kernel<T>* smallMaskKernel(Size2DL mask) {
    const auto is = [mask](int width, int height) {
        return mask.width == width && mask.height == height;
    };
    if (is(3, 3)) return byNetwork<T, rectangles<3, 3>, 3>;
    if (is(5, 5)) return SortedRows<T, 5, 5>::filter;
    if (is(7, 7)) return SortedRows<T, 7, 7>::filter;
    if (is(9, 9)) return SortedRows<T, 9, 9>::filter;
    if (is(11, 11)) return SortedRows<T, 11, 11>::filter;
    if (is(5, 7)) return SortedRows<T, 5, 7>::filter;
    if (is(7, 5)) return SortedRows<T, 7, 5>::filter;
    if (is(3, 5)) return byNetwork<T, rectangles<3, 5>, 3>;
    if (is(5, 3)) return byNetwork<T, rectangles<5, 3>, 5>;
    if (is(1, 3)) return byNetwork<T, rectangles<1, 3>, 1>;
    if (is(1, 5)) return byNetwork<T, rectangles<1, 5>, 1>;
    if (is(1, 7)) return byNetwork<T, rectangles<1, 7>, 1>;
    if (is(3, 1)) return byNetwork<T, crosses<3, 1>, 3>;
    if (is(5, 1)) return byNetwork<T, crosses<5, 1>, 5>;
    if (is(7, 1)) return byNetwork<T, crosses<7, 1>, 7>;
    return mask.width * mask.height <= mostInserted ? byInsertion<T> : nullptr;
}

template <class T> void findMedians(const Windows<T>& windows) {
    if (windows.area() == 1) return deliver(windows, windows.src);
    if (Kernel<T>* const kernel = smallMaskKernel<T>(windows.mask)) return inRegisters(kernel, windows);
    if constexpr (std::is_same_v<T, uint8_t>)
        if (fitsColumnHistograms(windows.mask)) return byColumnHistograms(windows);
    byRanks(windows);
}

}  // namespace q6::median
