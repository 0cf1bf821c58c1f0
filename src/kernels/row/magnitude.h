// The magnitudes of complex rows, whose real and imaginary parts come as two rows or by turns.
//
// The root is the nearest float or integer; integers are multiplied by 2^-factor first, and saturate. A null pointer
// gives StatusNullPointer, then a length below 1 gives StatusBadSize. dst may be the row of a part.
#pragma once

#include <kro/types.h>

namespace q6 {

StatusCode krosMagnitude(const float* re, const float* im, float* dst, int64_t length);
StatusCode krosMagnitude(const int16_t* re, const int16_t* im, int16_t* dst, int64_t length, int factor = 0);
StatusCode krosMagnitude(const Complex32f* src, float* dst, int64_t length);
StatusCode krosMagnitude(const Complex16s* src, float* dst, int64_t length);
StatusCode krosMagnitude(const Complex16s* src, int16_t* dst, int64_t length, int factor);
StatusCode krosMagnitude(const Complex32s* src, int32_t* dst, int64_t length, int factor);

}  // namespace q6
