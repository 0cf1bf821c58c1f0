// Sums in single precision stop growing where a term is less than half their last bit, and are coarse long before. So
// those of more than 65,536 pixels are formed in stretches, and these added up in double precision.
#pragma once

#include <algorithm>

#include "frame/image.h"
#include "simd/lanes.h"

namespace q6::statistics {

inline constexpr int64_t longestStretch = 4096;  // pixels

// Calls add(x, y, size) for all of a region of up to 65,536 elements, else for pieces of long rows and bands of short
// ones.
template <int channels, class Add> KRO_INLINE void forEachStretch(Size2DL size, Add add) {
    const bool isShort = size.width * size.height * channels <= 65536;
    const int64_t width = isShort ? size.width : std::min(size.width, longestStretch);
    const int64_t height = isShort ? size.height : longestStretch / width;
    for (int64_t y = 0; y < size.height; y += height)
        for (int64_t x = 0; x < size.width; x += width)
            add(x, y, Size2DL{std::min(width, size.width - x), std::min(height, size.height - y)});
}

}  // namespace q6::statistics
