// Elementary functions over rows of floats, exact to the bit in every floating-point environment. accuracy.h has each
// of them in three accuracies.
//
// A row may start at any address; a destination may be the row of a source. A null pointer gives StatusNullPointer and
// a length below 1 StatusBadSize; sines, cosines and arctangents check the length first, the others the pointers.
// Whatever the values, every result is written.
#pragma once

#include <kro/types.h>

#include "frame/image.h"

namespace q6 {

// e to the power of each element. The last element whose result overflows to infinity or is below the normal range
// decides the status: WarningOverflow or WarningUnderflow.
StatusCode krosExp(const float* src, float* dst, int64_t length);

// Natural logarithms: -infinity for zeros, NaN for negative elements. WarningLnZero when the last element that is zero
// or negative is a zero, WarningLnNegative when it is negative.
StatusCode krosLn(const float* src, float* dst, int64_t length);

// Both for a region of elements, which is not checked. The first row with a warning decides the status.
StatusCode exponentialsOfRegion(Rows<const float> src, Rows<float> dst, Size2DL size);
StatusCode logarithmsOfRegion(Rows<const float> src, Rows<float> dst, Size2DL size);

// Sines and cosines of radians, within a few units in the last place; the accurate forms are nearly always the floats
// nearest to the exact values. WarningDomain when an element is infinite.
StatusCode krosSin(const float* src, float* dst, int64_t length);
StatusCode krosSinAccurate(const float* src, float* dst, int64_t length);
StatusCode krosCosAccurate(const float* src, float* dst, int64_t length);
StatusCode krosSinCos(const float* src, float* sines, float* cosines, int64_t length);
StatusCode krosCos(const double* src, double* dst, int64_t length);

// The angle of (x, y) in radians, from -pi to pi, with the sign of y. Always StatusOk for good arguments.
StatusCode krosAtan2(const float* y, const float* x, float* dst, int64_t length);
// The same angles of integers, whose rows dst must not overlap.
StatusCode krosAtan2(const int16_t* y, const int16_t* x, float* dst, int64_t length);

// The phase of complex values, as krosAtan2 gives it, and complex values from magnitudes and phases in radians.
StatusCode krosPhase(const Complex32f* src, float* dst, int64_t length);
StatusCode krosPolarToCart(const float* magnitudes, const float* phases, Complex32f* dst, int64_t length);

}  // namespace q6
