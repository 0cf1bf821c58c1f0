// Rows of floats reduced to one number. Callers compare bits, so the order of the additions is fixed; it does not
// depend on addresses.
//
// Statuses: a null pointer gives StatusNullPointer, then a length below 1 gives StatusBadSize.
#pragma once

#include <kro/types.h>

namespace q6 {

// The sum of src1 * src2, in single precision.
StatusCode krosDotProd(const float* src1, const float* src2, int64_t length, float* dp);

// The root of the sum of squares, which is formed in single precision.
StatusCode krosNorm_L2(const float* src, int64_t length, float* norm);

// The mean, from a sum in double precision; HintFast adds up blocks of 32768 elements in single precision first.
StatusCode krosMean(const float* src, int64_t length, float* mean, HintAlgorithm hint);

}  // namespace q6
