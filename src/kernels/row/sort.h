// Sorts a row in place, from the smallest element up: first NaNs with a sign, then -infinity to -0, then +0 to infinity
// and the other NaNs. A null pointer gives StatusNullPointer, then a length below 1 gives StatusBadSize.
#pragma once

#include <kro/types.h>

namespace q6 {

StatusCode krosSortAscend(float* srcDst, int64_t length);

}  // namespace q6
