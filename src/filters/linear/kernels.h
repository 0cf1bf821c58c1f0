// The linear filter on pixels whose surroundings can be read: one function for each kind of taps and pixels.
//
// All correlate: destination pixel (x, y) is the sum of tap (i, j) times window pixel (x + i, y + j), the window
// starting at the first pixel that the first mask sees. Sizes are in pixels.
#pragma once

#include "filters/linear/record.h"
#include "filters/linear/rounding.h"
#include "frame/image.h"

namespace q6 {

// Integer taps. Pieces of at least `narrowestUpright` elements need no columns of the kernel, unless it is one.
inline constexpr int narrowestUpright = 16;
void filterBytes(Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL size, int channels, const IntegerKernel& kernel,
                 const SumRounding& rounding);
void filterShorts(Rows<const int16_t> window, Rows<int16_t> dst, Size2DL size, const IntegerKernel& kernel,
                  const SumRounding& rounding);

// Float taps, on all types but 64f.
template <class T>
void filterManyTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderRecord& spec);

template <class T>  // uint8_t, int16_t, uint16_t
void filterFloatTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderRecord& spec);

void filter32f(Rows<const float> window, Rows<float> dst, Size2DL size, int channels, const FilterBorderRecord& spec);

// The taps are the record's, in reverse order.
void filter64f(Rows<const double> window, Rows<double> dst, Size2DL size, const double* reversedKernel, Size2D kernel);

}  // namespace q6
