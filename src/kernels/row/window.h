// Multiplies a row by a window: largest in the middle and falling towards both ends, symmetrically. The middle element
// of an odd length keeps its value. A null pointer gives StatusNullPointer, then a length below 3 gives StatusBadSize.
#pragma once

#include <kro/types.h>

namespace q6 {

StatusCode krosWinBartlett(float* srcDst, int64_t length);  // a triangle, 0 at the ends
StatusCode krosWinHamming(float* srcDst, int64_t length);   // 0.54 - 0.46 cos(2 pi i / (length - 1))

// The same from one row into another, or into itself: 32f, and 32fc with one weight for both parts.
template <class T> StatusCode krosBartlett(const T* src, T* dst, int64_t length);
template <class T> StatusCode krosHamming(const T* src, T* dst, int64_t length);

}  // namespace q6
