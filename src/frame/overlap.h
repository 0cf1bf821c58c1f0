// Whether two rows or images share a byte. Images that lie side by side in the rows of a larger one do not.
#pragma once

#include "frame/image.h"

namespace q6 {

// Whether the rows of one image, each of `length` elements, lie over each other, so that the order of writing shows.
// The step may have any value.
template <class T> bool rowsOverlap(Rows<T> image, int64_t length) {
    const int64_t bytes = length * int64_t(sizeof(T));
    return -bytes < image.step && image.step < bytes;
}

// Two rows of `length` elements.
template <class T> bool overlap(const T* row, const T* other, int64_t length) {
    const uintptr_t bytes = length * sizeof(T);
    return uintptr_t(row) < uintptr_t(other) + bytes && uintptr_t(other) < uintptr_t(row) + bytes;
}

// Steps must be positive: then the rows of both images ascend, and one walk along both meets every overlap.
inline bool overlap(Rows<const uint8_t> a, Size2DL aBytes, Rows<const uint8_t> b, Size2DL bBytes) {
    for (int64_t i = 0, j = 0; i < aBytes.height && j < bBytes.height;) {
        const auto first = uintptr_t(a.row(i)), second = uintptr_t(b.row(j));
        if (first + aBytes.width <= second) ++i;
        else if (second + bBytes.width <= first) ++j;
        else return true;
    }
    return false;
}

}  // namespace q6
