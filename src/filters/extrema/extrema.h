// The two ways to the largest or smallest pixel under a mask. Side is Largest or Smallest.
#pragma once

#include "filters/extended_image.h"
#include "simd/sides.h"

namespace q6::extrema {

// One call, after its checks. Steps are whole elements.
template <class T> struct Call {
    Rows<const T> src;
    Rows<T> dst;
    Layout layout;
    Size2DL region, mask;
    Border border;
    Pixel<T, 4> constant;  // zeros where the border has none
    Cursor buffer;
    ByteCount bufferBytes;  // at least
};

// Compares in the fastest order. Among floats the order can show: then it gives up, perhaps half way, and is false.
template <class Side, class T> bool filterInAnyOrder(const Call<T>& call);

// Compares in the order that decides between zeros of both signs, and what becomes of NaN.
template <class Side> void filterInOrder(const Call<float>& call);

}  // namespace q6::extrema
