// Sorts a row in place, from the smallest element up: first NaNs with a sign, then -infinity to -0, then +0 to infinity
// and the other NaNs. A null pointer gives StatusNullPointer, then a length below 1 gives StatusBadSize.
#pragma once

#include <kro/types.h>

namespace q6 {

StatusCode krosSortAscend(float* srcDst, int64_t length);

// The same order by digits, faster from a few hundred elements on. The buffer may begin at any address.
StatusCode krosSortRadixAscend(float* srcDst, int length, uint8_t* buffer);
// Also for the type codes 9, 15 and 17, of 4, 8 and 8 bytes; others get 0 and StatusUnsupportedDataType.
StatusCode krosSortRadixGetBufferSize(int length, int dataType, int* bufferSize);

}  // namespace q6
