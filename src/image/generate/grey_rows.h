// What test images share: one value for all channels of a pixel, and rows that repeat others. AC4's alpha is never
// written.
#pragma once

#include "kernels/row/channels.h"

namespace q6::generate {

inline StatusCode checkDestination(const void* dst, int step, Size2D size) {
    if (!dst) return StatusNullPointer;
    if (step < 1) return StatusBadStep;
    return isEmpty(size) ? StatusBadSize : StatusOk;
}

template <Layout layout, class T> KRO_INLINE void putGreyPixel(T* row, int64_t x, T value) {
    for (int c = 0; c < layout.written; ++c) store(row + x * layout.channels + c, value);
}

// The pixels from x on receive `count` values.
template <Layout layout, class T> void putGrey(T* row, int64_t x, const T* values, int64_t count) {
    if constexpr (layout.channels == 1) copyRow(row + x, values, count);
    else if constexpr (!layout.keepsAlpha()) repeatRow((Pixel<T, layout.channels>*)row + x, values, count);
    else
        for (int64_t i = 0; i < count; ++i) putGreyPixel<layout>(row, x + i, values[i]);
}

// The rows may overlap, when the caller's step is too short.
template <Layout layout, class T> void copyPixels(T* to, const T* from, int64_t width) {
    constexpr int colourBytes = layout.written * sizeof(T);
    if constexpr (!layout.keepsAlpha()) copyRow(to, from, width * layout.channels);
    else
        for (int64_t i = 0; i < width * layout.channels; i += layout.channels)
            storeLow<colourBytes>(to + i, loadLow<layout.channels * sizeof(T)>(from + i));
}

}  // namespace q6::generate
