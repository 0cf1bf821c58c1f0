// Multiplies a row by a window: largest in the middle and falling towards both ends, symmetrically. The middle element
// of an odd length keeps its value. A null pointer gives StatusNullPointer, then a length below 3 gives StatusBadSize.
#pragma once

#include <kro/types.h>

namespace q6 {

StatusCode krosWinBartlett(float* srcDst, int64_t length);  // a triangle, 0 at the ends
StatusCode krosWinHamming(float* srcDst, int64_t length);   // 0.54 - 0.46 cos(2 pi i / (length - 1))

}  // namespace q6
