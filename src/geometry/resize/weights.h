// Axis tables: where destination positions lie in the source, and the weights of their taps.
//
//     placePositions(axis, 2, fractions);
//     cubicWeights(fractions, axis.dstLen, axis.weights32f, b, c);
//
// Arrays of single-precision fractions may lie at any address.
#pragma once

#include "geometry/resize/record.h"

namespace q6::resize {

// Fills the axis's index and counts for `radius` taps on either side, and tells how far behind its index each position
// lies: as float or double.
template <class Fraction> void placePositions(ResizeAxis& axis, int radius, Fraction* fractions);

// The same for linear interpolation in fixed point: the second tap's weight, or in pairs the weights of both.
void placeFixedPositions(ResizeAxis& axis, bool inPairs);

// Fills the index with the pixels that hold the centres of the positions.
void placeNearestPositions(ResizeAxis& axis);

// Four weights for every fraction, of the cubic with the parameters B and C.
void cubicWeights(const float* fractions, int64_t count, float* weights, float b, float c);
void cubicWeights(const float* fractions, int64_t count, int16_t* weights, float b, float c);

// Two weights a lobe for every fraction, as float or int16_t; there are 2 or 3 lobes.
template <class Weight> void lanczosWeights(const float* fractions, int64_t count, Weight* weights, int lobes);

}  // namespace q6::resize
