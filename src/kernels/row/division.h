// Quotients of rows, in the caller's rounding mode. The divisors come first; nothing is checked. Where a function has a
// result, it tells whether a divisor was zero.
//
// Real numbers divided by zero give the limit on their side, in floats infinity; 0 / 0 is 0, in floats NaN. Integers
// are multiplied by 2^-factor before they are rounded and saturated.
#pragma once

#include "kernels/row/complex.h"

namespace q6 {

bool krosDiv(const double* divisors, const double* dividends, double* dst, int64_t length);
bool krosDiv(const int32_t* divisors, const int32_t* dividends, int32_t* dst, int64_t length, int factor);
bool krosDiv(const int16_t* divisors, const int32_t* dividends, int16_t* dst, int64_t length, int factor);

// One dividend for the whole row. In 16u, 0 / 0 is 65535.
bool krosDivCRev(const float* divisors, float dividend, float* dst, int64_t length);
bool krosDivCRev(const uint16_t* divisors, uint16_t dividend, uint16_t* dst, int64_t length);

// A complex divisor is zero when the sum of its squares is. Both parts are then NaN, in 16s 0.
bool krosDiv(const Complex32f* divisors, const Complex32f* dividends, Complex32f* dst, int64_t length);
bool krosDiv(const Complex64f* divisors, const Complex64f* dividends, Complex64f* dst, int64_t length);
bool krosDiv(const Complex16s* divisors, const Complex16s* dividends, Complex16s* dst, int64_t length, int factor);
void krosDivC(const Complex16s* dividends, Complex16s divisor, Complex16s* dst, int64_t length, int factor);

}  // namespace q6
