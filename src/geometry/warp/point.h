// Pixels from 4 x 4 (Catmull-Rom) or 6 x 6 (Lanczos, three lobes) taps that may repeat the source's edge: single ones,
// and all of a piece that are near it.
//
//     interpolateCatmullRom(src, 4, to, 3, setIndexCR(width, x), setIndexCR(height, y), fractionX, fractionY);
//
// Sums are in double precision. Integers are saturated and rounded, halves up; floats below the normal ones become 0.
#pragma once

#include <array>

#include "geometry/warp/taps.h"

namespace q6::warp {

template <int count> using TapIndices = std::array<int32_t, count>;

// The taps around a coordinate, clamped to 0 .. length - 1. One within 1e-7 below a whole number counts as that number.
inline constexpr double wholeTolerance = 1e-7;
TapIndices<4> setIndexCR(int length, double coordinate);
TapIndices<6> setIndexL3(int length, double coordinate);

// Writes the first `count` channels of pixels that have `channels`; src begins with pixel (0, 0). The fractions tx and
// ty count from the second tap.
template <class T>
void interpolateCatmullRom(Rows<const T> src, int channels, T* dst, int count, const TapIndices<4>& columns,
                           const TapIndices<4>& rows, MixedAs<T> tx, MixedAs<T> ty);

// The same; tx and ty are the distances from the position to the first tap: -2 less the fraction.
template <class T>
void interpolateLanczos(Rows<const T> src, int channels, T* dst, int count, const TapIndices<6>& columns,
                        const TapIndices<6>& rows, MixedAs<T> tx, MixedAs<T> ty);

// Whole pixels side by side, for at most cellsAtOnce positions within the source. Those go on to a whole four, at any
// address.
template <class F>
using PointSampler = void (*)(const Source& source, int dataType, int channels, const F* x, const F* y, int count,
                              uint8_t* to);
template <class F> PointSampler<F> catmullRomPoints();
template <class F> PointSampler<F> lanczosPoints();

}  // namespace q6::warp
