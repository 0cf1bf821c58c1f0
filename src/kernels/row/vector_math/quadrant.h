// An angle of any size as a number of quarter turns and what is left, and its cosine from these.
#pragma once

namespace q6::vectorMath {

// x = quadrant * pi / 2 + head + tail, but for whole turns. head + tail lies within pi / 4, and is right to 76 bits.
struct QuadrantAngle {
    int quadrant;  // 0 to 3
    double head, tail;
};

// x is finite and at least pi / 4 in magnitude; the processor rounds to nearest.
QuadrantAngle reduceToQuadrant(double x);

// The cosine of any finite x, within three units in the last place; the processor rounds to nearest.
double roughCosine(double x);

}  // namespace q6::vectorMath
