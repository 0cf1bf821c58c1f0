// Conversions of rows from and to the element types that no image has. Nothing is checked.
#pragma once

#include <kro/types.h>

namespace q6 {

struct Half {  // IEEE 754 half precision
    uint16_t bits;
};

// RoundZero rounds toward zero, every other mode to nearest with halves to even. What is too large becomes infinity,
// toward zero the largest number; NaN stays NaN.
void krosConvert(const float* src, Half* dst, int64_t length, int roundMode);
void krosConvert(const int16_t* src, Half* dst, int64_t length, int roundMode);

void krosConvert(const Half* src, float* dst, int64_t length);  // exact

// Times 2^-factor, saturated; NaN becomes 0. Every mode but RoundZero stands for the caller's.
void krosConvert(const Half* src, int16_t* dst, int64_t length, int roundMode, int factor);

// Times 2^-factor, saturated. NaN becomes 0, but the highest integer where halves go away from zero.
void krosConvertTo32s(const double* src, int32_t* dst, int64_t length, int roundMode, int factor);

// Times 2^-factor, for factors from 1 on, with halves away from zero; saturated.
void krosConvertTo32s(const int64_t* src, int32_t* dst, int64_t length, int factor);

}  // namespace q6
