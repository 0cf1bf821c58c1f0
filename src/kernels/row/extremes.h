// The smallest and the largest element of a row, and where it stands first.
//
// NaNs are passed over, but a row that begins with one gives that one. A null src or value gives StatusNullPointer,
// then a length below 1 gives StatusBadSize; a null position is not written, which saves looking for it.
#pragma once

#include <kro/types.h>

namespace q6 {

// 16s, 32f and 64f
template <class T> StatusCode krosMinIndx(const T* src, int64_t length, T* min, int64_t* position);
template <class T> StatusCode krosMaxIndx(const T* src, int64_t length, T* max, int64_t* position);

}  // namespace q6
