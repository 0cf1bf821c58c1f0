// Which kernel serves which rectangular mask. One source file for each element type compiles them.
#pragma once

#include "filters/median/sorted_rows.h"

namespace q6::median {

// Null for a mask that is too long.
template <class T> Kernel<T>* kernelForLine(Size2DL mask) {
    const bool isColumn = mask.width == 1;
    const int64_t length = mask.width * mask.height;
    if (length == 3) return isColumn ? byNetwork<T, rectangles<1, 3>, 1> : byNetwork<T, crosses<3, 1>, 3>;
    if (length == 5) return isColumn ? byNetwork<T, rectangles<1, 5>, 1> : byNetwork<T, crosses<5, 1>, 5>;
    if (length == 7) return isColumn ? byNetwork<T, rectangles<1, 7>, 1> : byNetwork<T, crosses<7, 1>, 7>;
    if (length == 9) return isColumn ? byNetwork<T, rectangles<1, 9>, 1> : byNetwork<T, crosses<9, 1>, 9>;
    return length <= mostInserted ? byInsertion<T> : nullptr;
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
    if (fits(11, 11)) return bySortedRows<T, 11, 11>;
    return nullptr;
}

template <class T> void findMedians(const Windows<T>& windows) {
    if (windows.area() == 1) return deliver(windows, windows.src);
    if (Kernel<T>* const kernel = smallMaskKernel<T>(windows.mask)) return inRegisters(kernel, windows);
    if constexpr (std::is_same_v<T, uint8_t>)
        if (fitsColumnHistograms(windows.mask)) return byColumnHistograms(windows);
    byRanks(windows);
}

}  // namespace q6::median
