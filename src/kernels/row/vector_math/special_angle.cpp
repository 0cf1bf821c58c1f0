#include "kernels/row/vector_math/special_angle.h"

#include <cmath>

#include "kernels/row/double_bits.h"
#include "kernels/row/exact.h"
#include "kernels/row/one_value.h"
#include "kernels/row/two_parts.h"
#include "kernels/row/vector_math/polynomial.h"

namespace q6::vectorMath {
namespace {

using namespace doubleBits;

constexpr TwoParts halfTurn = {0x1.921fb54442d18p+1, 0x1.1a62633145c07p-53};
constexpr double halfTurns(double count) { return count * halfTurn.head + count * halfTurn.tail; }

// From 1/8 on, every half of a binade of ratios is measured from the direction of its middle.
constexpr double leastTabledRatio = 0.125;
constexpr int directions = 114;
constexpr double slopeOf(int direction) {
    return (direction % 2 ? 1.75 : 1.25) * leastTabledRatio * double(int64_t(1) << direction / 2);
}
int directionOf(double ratio) {  // its exponent and the first bit of its fraction
    return int((bitsOf(ratio) - bitsOf(leastTabledRatio)) >> (fractionBits - 1));
}

constexpr auto anglesOfDirections = exact::table<directions>([](int direction) {
    const int64_t rise = int64_t(32 * slopeOf(direction)), run = 32;
    const exact::Number angle =
        rise < run ? exact::arctangent(rise, run) : exact::pi / 2 - exact::arctangent(run, rise);
    int places = 25;  // for a head of 26 bits
    for (exact::Number scaled = angle; scaled < exact::one; scaled *= 2) ++places;
    const exact::Number head = exact::nearestMultiple(angle, places);
    return TwoParts{exact::toDouble(head), exact::toDouble(angle - head)};
});

// Veltkamp's splitting, with a head of 26 bits: products of such heads are exact.
TwoParts split(TwoParts value) {
    const double sum = value.head + value.tail, spread = (0x1p27 + 1) * sum, head = spread - (spread - sum);
    return {head, (value.head - head) + value.tail};
}

// Of split numbers, by a short reciprocal and its correction.
TwoParts quotient(TwoParts over, TwoParts under) {
    const double reciprocal = split({1 / under.head, 0}).head;
    const double error = (1 - under.head * reciprocal) - under.tail * reciprocal;
    const double correction = reciprocal * error * (1 + error);
    return split({reciprocal * over.head, over.head * correction + correction * over.tail + reciprocal * over.tail});
}

// Of a split number below 0.15.
TwoParts smallArctangent(TwoParts t, double square) {
    const double series =
        polynomial(square, -0.3333333333333333, 0.19999999999994408, -0.1428571428262597, 0.11111110301985087,
                   -0.0909079559611586, 0.07683539769703819, -0.06313688776899645);
    const TwoParts factor = split({square * series, 0}), sum = exactSum(t.head, t.head * factor.head);
    return {sum.head, sum.tail + (t.head * factor.tail + t.tail * (factor.head + factor.tail) + t.tail)};
}

TwoParts add(TwoParts a, TwoParts b) {
    const TwoParts heads = exactSum(a.head, b.head);
    return {heads.head, heads.tail + (a.tail + b.tail)};
}

// Of positive floats whose exponents are at most 53 apart. Their products with a slope are exact in doubles.
TwoParts angleByTable(double y, double x) {
    const double ratio = y / x, scale = powerOfTwo(-exponentOf(y));
    y *= scale;
    x *= scale;
    if (ratio < leastTabledRatio) return smallArctangent(quotient(split({y, 0}), split({x, 0})), ratio * ratio);
    const int direction = directionOf(ratio);
    const double slope = slopeOf(direction);
    const TwoParts t = quotient(split(exactSum(y, -slope * x)), split(exactSum(x, slope * y)));
    return add(anglesOfDirections[direction], smallArctangent(t, t.head * t.head));
}

// From 0 to pi, for a y that is not negative.
double upperAngle(double y, double x) {
    const bool isLeft = std::signbit(x);
    if (std::isinf(y) && std::isinf(x)) return halfTurns(isLeft ? 0.75 : 0.25);
    if (y == 0 || std::isinf(x)) return isLeft ? halfTurns(1) : 0;
    if (x == 0 || std::isinf(y)) return halfTurns(0.5);

    const int steepness = exponentOf(y) - exponentOf(x);
    if (steepness <= -54) return isLeft ? halfTurns(1) : y / x;
    if (steepness >= 74) return halfTurns(0.5);
    if (steepness >= 54) return (halfTurn.tail / 2 - x / y) + halfTurn.head / 2;

    TwoParts angle = angleByTable(y, std::fabs(x));
    if (isLeft) angle = add(halfTurn, {-angle.head, -angle.tail});
    return angle.head + angle.tail;
}

}  // namespace

float angleOfAny(float y, float x) {
    if (std::isnan(y)) return y + y;
    if (std::isnan(x)) return x + x;
    return std::copysign(float(upperAngle(std::fabs(y), x)), y);
}

}  // namespace q6::vectorMath
