// Absolute values, squares and square roots of rows in the types that no image has, in the caller's rounding mode
// unless said otherwise. Integers are multiplied by 2^-factor, rounded and saturated. Nothing is checked; dst may be
// src.
#pragma once

#include "kernels/row/complex.h"

namespace q6 {

void krosAbs(const int32_t* src, int32_t* dst, int64_t length);
void krosAbs(const double* src, double* dst, int64_t length);

void krosSqr(const double* src, double* dst, int64_t length);
template <class Complex> void krosSqr(const Complex* src, Complex* dst, int64_t length);  // 32fc, 64fc
void krosSqr(const Complex16s* src, Complex16s* dst, int64_t length, int factor);         // to nearest, halves to even

// True when an element was negative: its root is NaN, in integers 0.
bool krosSqrt(const double* src, double* dst, int64_t length);
bool krosSqrt(const int32_t* src, int16_t* dst, int64_t length, int factor);  // to nearest, halves to even

// The roots whose real part is not negative. Squares of the parts must not overflow.
template <class Complex> void krosSqrt(const Complex* src, Complex* dst, int64_t length);  // 32fc, 64fc
// Both parts from the modulus: as a whole number, or in double precision.
void krosSqrtOfWholeModulus(const Complex16s* src, Complex16s* dst, int64_t length);
void krosSqrt(const Complex16s* src, Complex16s* dst, int64_t length, int factor);
// The smaller part as a quotient by the larger one, which loses no digits next to the real axis.
void krosSqrtByQuotient(const Complex16s* src, Complex16s* dst, int64_t length, int factor);

}  // namespace q6
