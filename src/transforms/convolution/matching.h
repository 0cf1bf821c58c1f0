// Template matching: what its two ways, through the FFT and directly, have in common.
#pragma once

#include "simd/lanes.h"
#include "transforms/convolution/operands.h"

namespace q6::convolution {

// Running sums in double precision carry errors of about this share of the largest sum of squares that they have held.
// An energy or variance below that is no more than their rounding, and counts as 0.
inline constexpr double runningError = 0x1p-46;

// A template's variance times its area counts as no less than this, and a window's as 0 below this share of it.
inline constexpr float leastVariance = 0x1p-46f;

// Of pixels and of their squares: of one window (double), or of four neighbours.
template <class Value> struct Sums {
    Value values, squares;

    KRO_INLINE static Sums of(Value pixels) { return {pixels, pixels * pixels}; }
    KRO_INLINE Sums operator+(Sums other) const { return {values + other.values, squares + other.squares}; }
    KRO_INLINE Sums operator-(Sums other) const { return {values - other.values, squares - other.squares}; }
};

// The direct way holds a row of results on the stack.
inline constexpr int widestDirectRow = 64;

// Valid correlation coefficients, from 32f to 32f and from 8u to 32f and 8u. Bytes are divided by `divisor`.
template <class T, class To>
void coefficientsDirectly(const Operand<T>& src, const Operand<T>& tpl, Rows<To> dst, float divisor);

}  // namespace q6::convolution
