// The smallest and the largest element of a row, and where it stands first.
//
// NaNs are passed over, but a row that begins with one gives that one. A null src or value gives StatusNullPointer,
// then a length below 1 gives StatusBadSize; a null position is not written, which saves looking for it.
#pragma once

#include <kro/types.h>

namespace q6 {

StatusCode krosMinIndx(const float* src, int64_t length, float* min, int64_t* position);
StatusCode krosMaxIndx(const float* src, int64_t length, float* max, int64_t* position);

}  // namespace q6
