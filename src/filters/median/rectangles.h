// Which kernel serves which rectangular mask. One source file for each element type compiles them.
#pragma once

#include "filters/median/sorted_rows.h"

namespace q6::median {

// Lines up to 15 have networks of their own. Null for a mask that is too long.
template <class T, int length = 3> Kernel<T>* kernelForLine(Size2DL mask) {
    const int64_t area = mask.width * mask.height;
    if constexpr (length > 15) return area <= mostInserted ? byInsertion<T> : nullptr;
    else if (area > length) return kernelForLine<T, length + 2>(mask);
    else if (mask.width == 1) return byNetwork<T, rectangles<1, length>, 1>;
    else return byNetwork<T, crosses<length, 1>, length>;
}

// The smallest network that holds the mask; null if none does.
template <class T> Kernel<T>* smallMaskKernel(Size2DL mask) {
    if (mask.width == 1 || mask.height == 1) return kernelForLine<T>(mask);
    const auto fits = [mask](int width, int height) {
        return mask.width <= width && mask.height <= height;
    };
    if (fits(3, 3)) return byNetwork<T, rectangles<3, 3>, 3>;
    if (fits(3, 5)) return byNetwork<T, rectangles<3, 5>, 3>;
    if (fits(5, 3)) return byNetwork<T, rectangles<5, 3>, 5>;
    if (fits(5, 5)) return bySortedRows<T, 5, 5>;
    if (fits(5, 7)) return bySortedRows<T, 5, 7>;
    if (fits(7, 5)) return bySortedRows<T, 7, 5>;
    if (fits(7, 7)) return bySortedRows<T, 7, 7>;
    if (fits(9, 9)) return bySortedRows<T, 9, 9>;
    if constexpr (perRegister < T >> 2)  // with two lanes, ranks are faster
        if (fits(11, 11)) return bySortedRows<T, 11, 11>;
    return nullptr;
}

template <class T> void findMedians(const Windows<T>& windows) {
    if (windows.area() == 1) return deliver(windows, windows.src);
    if (Kernel<T>* const kernel = smallMaskKernel<T>(windows.mask)) return inRegisters(kernel, windows);
    if constexpr (std::is_same_v<T, uint8_t>)
        if (triedByColumnHistograms(windows)) return;
    byRanks(windows);
}

}  // namespace q6::median
