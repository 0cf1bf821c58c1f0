// Axis tables: where destination positions lie in the source, and the weights of their taps.
//
//     placePositions(axis, 2, fractions);
//     cubicWeights(fractions, axis.dstLen, axis.weights32f, b, c);
//
// Arrays of single-precision fractions may lie at any address.
#pragma once

#include "frame/rounding.h"
#include "geometry/resize/record.h"
#include "kernels/row/copy.h"

namespace q6::resize {

// Fills the axis's index and counts for `radius` taps on either side, and tells how far behind its index each position
// lies: as float or double.
template <class Fraction> void placePositions(ResizeAxis& axis, int radius, Fraction* fractions);

// The same for linear interpolation in fixed point: the second tap's weight, or in pairs the weights of both.
void placeFixedPositions(ResizeAxis& axis, bool inPairs);

// Fills the index with the pixels that hold the centres of the positions.
void placeNearestPositions(ResizeAxis& axis);

// Mitchell and Netravali's cubic with the parameters B and C, at distances below 1 and from 1 to 2.
class Cubic {
public:
    Cubic(double b, double c)
        : near3(2 - opaque(1.5 * b) - c),
          near2(-3 + 2 * b + c),
          near0(1 - opaque(b * (1.0 / 3))),
          far3(-b * (1.0 / 6) - c),
          far2(b + 5 * c),
          far1(2 * b + 8 * c),
          far0(b * (4.0 / 3) + 4 * c) {}

    double near(double a) const { return (near3 * a + near2) * (a * a) + near0; }
    double far(double a) const { return ((far3 * a + far2) * a - far1) * a + far0; }

private:
    double near3, near2, near0, far3, far2, far1, far0;
};

// Four weights for every fraction, of the cubic with the parameters B and C.
void cubicWeights(const float* fractions, int64_t count, float* weights, float b, float c);
void cubicWeights(const float* fractions, int64_t count, int16_t* weights, float b, float c);

// The same for the cubics that 4:2:2 images and volumes choose by a code, and whose last bits are their own:
// InterCubic (through four points), InterBSpline, InterCubicBC (B = 0, C = 0.5) and InterCubicSoft (B = 0.5, C = 0.3).
void namedCubicWeights(const float* fractions, int64_t count, float* weights, int interpolation);

// Two weights a lobe for every fraction, as float or int16_t; there are 2 or 3 lobes.
template <class Weight> void lanczosWeights(const float* fractions, int64_t count, Weight* weights, int lobes);

// Positions repeat after a period, and so do their weights, unless rounding parts the fractions. weigh(first, count)
// makes those that differ.
template <class Weight, class FractionOf, class Weigh>
void weighPeriods(const ResizeAxis& axis, int64_t taps, Weight* weights, FractionOf fractionOf, Weigh weigh) {
    const int64_t period = axis.dstPeriod;
    weigh(0, period);
    for (int64_t i = period; i < axis.dstLen; ++i) {
        Weight* const to = weights + i * taps;
        if (fractionOf(i) != fractionOf(i - period)) [[unlikely]]
            weigh(i, 1);
        else copyRow(to, to - period * taps, taps);
    }
}

// Three lobes for 4:2:2 images: the order in which weights are summed before they are divided depends on the position.
void packedLanczosWeights(const float* fractions, int64_t count, float* weights);

}  // namespace q6::resize
