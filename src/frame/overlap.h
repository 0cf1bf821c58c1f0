// Whether two rows or images share a byte. Images that lie side by side in the rows of a larger one do not.
#pragma once

#include <algorithm>
#include <cstdlib>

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

// Whether one image ends before the other begins, or they lie side by side in the rows of a larger one. Others may
// still share no byte. Steps may have any value.
template <class T, class U> bool areApart(Rows<T> a, Rows<U> b, Size2DL size) {
    const int64_t aBytes = size.width * int64_t(sizeof(T)), bBytes = size.width * int64_t(sizeof(U));
    const auto [aFirst, aLast] = std::minmax({intptr_t(a.row(0)), intptr_t(a.row(size.height - 1))});
    const auto [bFirst, bLast] = std::minmax({intptr_t(b.row(0)), intptr_t(b.row(size.height - 1))});
    if (aLast + aBytes <= bFirst || bLast + bBytes <= aFirst) return true;
    const int64_t step = std::abs(a.step);
    if (step == 0 || step != std::abs(b.step)) return false;
    const int64_t between = ((bFirst - aFirst) % step + step) % step;  // from a row of a to the next one of b
    return aBytes <= between && between + bBytes <= step;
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
