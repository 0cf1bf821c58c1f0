// Elementary functions over rows of floats, exact to the bit in every floating-point environment.
//
// A row may start at any address; a destination may be the row of a source. Statuses: a null pointer gives
// StatusNullPointer, then a length below 1 gives StatusBadSize. Whatever the values, every result is written.
#pragma once

#include <kro/types.h>

namespace q6 {

// e to the power of each element. The last element whose result overflows to infinity or is below the normal range
// decides the status: WarningOverflow or WarningUnderflow.
StatusCode krosExp(const float* src, float* dst, int64_t length);

// Natural logarithms: -infinity for zeros, NaN for negative elements. WarningLnZero when the last element that is zero
// or negative is a zero, WarningLnNegative when it is negative.
StatusCode krosLn(const float* src, float* dst, int64_t length);

}  // namespace q6
