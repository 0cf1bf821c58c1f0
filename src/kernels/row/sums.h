// Rows reduced to one number. Callers compare bits, so the order of the additions is fixed; it does not
// depend on addresses.
//
// Statuses: a null pointer gives StatusNullPointer, then a length below 1 gives StatusBadSize.
#pragma once

#include "kernels/row/complex.h"

namespace q6 {

// The sum of src1 * src2, in single precision.
StatusCode krosDotProd(const float* src1, const float* src2, int64_t length, float* dp);

// The root of the sum of squares, which is formed in single precision.
StatusCode krosNorm_L2(const float* src, int64_t length, float* norm);

// The mean, from a sum in double precision; HintFast adds up blocks of 32768 elements in single precision first.
StatusCode krosMean(const float* src, int64_t length, float* mean, HintAlgorithm hint);

// Sums in double precision, which are not checked. Those of 16s are exact; the hint is that of the mean.
double krosSum(const double* src, int64_t length);
double krosSum(const int16_t* src, int64_t length);
Complex64f krosSum(const Complex64f* src, int64_t length);
Complex64f krosSum(const Complex16s* src, int64_t length);
Complex64f krosSum(const Complex32f* src, int64_t length, HintAlgorithm hint);

// A sum of integers times 2^-factor, rounded in the caller's mode and saturated.
int32_t scaledSum(double sum, int factor);
Complex32s scaledSum(Complex64f sum, int factor);

}  // namespace q6
