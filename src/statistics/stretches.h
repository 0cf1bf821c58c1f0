// Sums in single precision stop growing where a term is less than half their last bit, and are coarse long before. So
// long ones are formed in stretches, and these added up in double precision.
#pragma once

#include <algorithm>

#include "frame/image.h"
#include "simd/lanes.h"

namespace q6::statistics {

inline constexpr int64_t longestStretch = 4096;  // pixels; the last bits of sums show it

// What is summed at once, because its results have always been.
template <int channels> bool isSummedAtOnce(Size2DL size) { return size.width * size.height * channels <= 65536; }

// Calls add(x, y, size) for pieces of long rows, or for bands of short ones.
template <class Add> KRO_INLINE void forEachStretch(Size2DL size, Add add) {
    const int64_t width = std::min(size.width, longestStretch), height = longestStretch / width;
    for (int64_t y = 0; y < size.height; y += height)
        for (int64_t x = 0; x < size.width; x += width)
            add(x, y, Size2DL{std::min(width, size.width - x), std::min(height, size.height - y)});
}

}  // namespace q6::statistics
