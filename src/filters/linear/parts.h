// Parts from which filters of other shapes can be put together: a pass over a row, sums as pixels, and a float filter
// whose sums have one plain order. The bordered filter has faster ways of its own. Nothing is checked.
#pragma once

#include "frame/image.h"

namespace q6 {

// One kernel row on 16s: every sum becomes that of its element and the following ones of its channel, each times a tap,
// or grows by it. Sums wrap; all four channels of AC4 get one. Taps lie in pairs, as in the record; length is in
// pixels.
void ownAFilterRow_16s(const int16_t* src, int32_t* sums, int64_t length, const int16_t* pairs, int taps,
                       bool accumulate, Layout layout);

// Sums as saturated pixels. Lengths are in elements. AC4 keeps alpha, and in 8u leaves out a last, partial pixel.

// Times the scale in single precision and the caller's rounding mode; or, if there is a shift, over 2^shift with halves
// to even.
void ownAConvert32s_8u(const int32_t* sums, int64_t length, uint8_t* dst, float scale, int shift, Layout layout);

// Over the divisor in single precision, rounded in the caller's mode unless roundMode is RoundFinancial; or, if there
// is a shift, over 2^shift as roundMode says.
void ownAConvert_Round32s_8u(const int32_t* sums, int64_t length, uint8_t* dst, float divisor, int shift, int roundMode,
                             Layout layout);

// Over the value or, if there is a shift, times it; rounded in the caller's mode unless roundMode is RoundFinancial.
// Integers are divided in double precision, floats in single precision.
void ownAConvert_Round32s_16s(const int32_t* sums, int64_t length, int16_t* dst, float value, int shift, int roundMode,
                              Layout layout);
void ownAConvert_Round32f_16u(const float* sums, int64_t length, uint16_t* dst, float value, int shift, int roundMode,
                              Layout layout);

// Adds the products one by one, row by row, from +0. The taps are read backwards from lastTap, which makes it a
// convolution; `table` is work memory of 16 bytes a tap. False, with nothing done, for kernels narrower than 3.
bool owniFilter_32f(Rows<const float> window, Rows<float> dst, Size2D size, const float* lastTap, Size2D kernel,
                    float* table, Layout layout);

}  // namespace q6
