#include "kernels/row/vector_math/quadrant.h"

#include <cmath>

#include "kernels/row/one_value.h"
#include "kernels/row/turns.h"
#include "kernels/row/vector_math/polynomial.h"

namespace q6::vectorMath {
namespace {

using namespace doubleBits;

// A sum with the rounding errors of its additions (Kahan and Babuska).
struct RunningSum {
    double sum, error = 0;
    void add(double term) {
        const double before = sum;
        sum += term;
        error += (before - sum) + term;
    }
};

// Below 2^30: an even multiple of pi / 4 is taken away in parts, whose products are exact but for the last (Cody and
// Waite).
QuadrantAngle reduceMedium(double a) {
    const int quarters = (int(a * 0x1.45f306dc9c883p+0) + 1) / 2;
    const double j = 2.0 * quarters;
    RunningSum rest;
    if (a < 0x1p23) {
        rest = {a - j * 0x1.921fb54p-1};
        rest.add(-j * 0x1.10b4612p-31);
        rest.add(j * 0x1.676733cp-61);
        rest.error -= j * 0x1.1701b839a252p-89;
    } else {
        rest = {a - j * 0x1.921fap-1};
        rest.add(-j * 0x1.54443p-21);
        rest.add(j * 0x1.73dcap-44);
        const double errorSoFar = rest.error;
        rest.error = 0;
        rest.add(errorSoFar);
        rest.add(j * 0x1.3b39ap-64);
        rest.error -= j * 0x1.45c06e0e68948p-87;
    }
    const double head = rest.sum + rest.error;
    return {quarters, head, (rest.sum - head) + rest.error};
}

// Group i of 25 bits of 4 / pi, times 2^200. The first one begins with the bit before the point.
double chunk(int i) { return double(turnBits(25 * i - 23) >> 39) * powerOfTwo(201 - 25 * i); }

// Payne and Hanek, from 2^30 on: the product with those chunks of 4 / pi that do not only give whole turns. Sums count
// eighths of a turn.
QuadrantAngle reduceLarge(double a) {
    const double scaled = a * 0x1p-200, high = cut(scaled, 25), low = scaled - high;
    const int beyond = exponentOf(a) - 29, first = (beyond - 1) / 25;
    const auto highTimes = [=](int i) {
        return high * chunk(first + i);
    };
    const auto lowTimes = [=](int i) {
        return low * chunk(first + i);
    };

    RunningSum eighths = {lowTimes(0)};
    eighths.add(highTimes(1));
    eighths.sum -= cut(eighths.sum + eighths.error, 14 + (beyond - 25 * first));  // whole turns
    eighths.add(lowTimes(1));
    eighths.add(highTimes(2));

    const double whole = std::floor(((eighths.sum + eighths.error) + lowTimes(2)) + highTimes(3));
    const double fraction = eighths.sum - whole;
    eighths.sum = fraction + eighths.error;
    eighths.error += fraction - eighths.sum;
    eighths.sum -= double(int64_t(whole) % 2);
    for (const double term : {lowTimes(2), highTimes(3), lowTimes(3), highTimes(4), lowTimes(4), highTimes(5),
                              lowTimes(5) + highTimes(6), lowTimes(6) + highTimes(7)})
        eighths.add(term);

    const double last = lowTimes(7) + highTimes(8), total = eighths.sum + last;
    const double splitter = total * 0x3p25, leading = (total + splitter) - splitter;
    const double rest = eighths.error + ((eighths.sum - leading) + last);

    constexpr double eighthHead = 0x1.921fb4p-1, eighthTail = 0x1.4442d18469899p-25;  // pi / 4
    const double small = eighthHead * rest + (rest + leading) * eighthTail, large = leading * eighthHead;
    const double head = large + small;
    return {int((int64_t(whole) + 1) / 2 % 4), head, small + (large - head)};
}

}  // namespace

QuadrantAngle reduceToQuadrant(double x) {
    const double a = std::fabs(x);
    const QuadrantAngle angle = a < 0x1p30 ? reduceMedium(a) : reduceLarge(a);
    if (x < 0) return {-angle.quadrant & 3, -angle.head, -angle.tail};
    return {angle.quadrant & 3, angle.head, angle.tail};
}

// What is left of x when it has been part of a sum with y.
double roundedBeside(double y, double x) { return x + y - y; }

// The sine a quarter turn further, by the nearest 64th of a turn.
double roughCosine(double x) {
    const double a = std::fabs(x);
    if (a < 0x1p-252) return 1 - a;
    const auto [quadrant, head, tail] = a < 0x1p17 ? QuadrantAngle{0, a, 0} : reduceToQuadrant(x);
    constexpr double shifter = 0x1.8p52;  // its addition rounds to a whole number
    const double shifted = head * 0x1.45f306dc9c883p+3 + shifter, k = shifted - shifter;
    const auto [cosineRest, sine, sineTail, cosinePower] = anglesBy64[(bitsOf(shifted) + 16 * quadrant + 16) % 64];
    const double start = head - 0x1.921fb544p-4 * k, middle = 0x1.0b4611a6p-38 * k, r = start - middle;
    const double rTail = (((tail - middle) - 0x1.3198a2e037073p-73 * k) - r) + start;

    const double cosine = cosineRest + cosinePower, square = r * r;
    const double odd = polynomial(square, -1.0 / 6, 1.0 / 120, -1.0 / 5040, 1.0 / 362880) * square * r * cosine;
    const double even = polynomial(square, -0.5, 1.0 / 24, -1.0 / 720, 1.0 / 40320) * square * sine;
    const double first = sine + cosinePower * r, second = first + cosineRest * r;
    // Callers compare bits, so the roundings that these two sums bring stay.
    const double change = roundedBeside(second, roundedBeside(first, odd + even + cosinePower * r + cosineRest * r));
    return change + rTail * (cosine - r * sine) + sineTail + sine;
}

}  // namespace q6::vectorMath
