// The cubic of an interval between two levels, for integer and float tables alike. It passes through four neighbouring
// points, and is measured from the second of them, the reference point.
#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

#include "image/lookup/record.h"
#include "simd/ranges.h"

namespace q6::lookup {

inline int referenceOf(int interval, int count) { return std::clamp(interval, 1, count - 3); }
template <int N> KRO_INLINE Lanes<int32_t, N> referenceOf(Lanes<int32_t, N> intervals, int count) {
    return clamped(intervals, 1, count - 3);
}

// Exact for integers, rounded to a float for floats.
inline double difference(int32_t a, int32_t b) { return double(int64_t(a) - b); }
inline double difference(float a, float b) { return a - b; }

// No cubic passes through two points at one distance from the reference point, or at an infinite one; and if floats
// differ by no more than their rounding, it swings out far beyond all values. Such an interval is a line.
template <class Number> bool hasCubic(const Curve<Number>& curve, int interval) {
    constexpr double precision = std::is_same_v<Number, float> ? 0x1p-22 : 0;
    const int r = referenceOf(interval, curve.count);
    const auto x = [&](int i) {
        return difference(curve.level(i), curve.level(r));
    };
    for (int i = r - 1; i < r + 3; ++i) {
        if (!std::isfinite(x(i))) return false;
        const double level = curve.level(i);
        for (int j = r - 1; j < i; ++j)
            if (x(i) == x(j) || std::abs(level - curve.level(j)) <= std::abs(level) * precision) return false;
    }
    return true;
}

struct Cubic {
    double cubic, square, linear;
};

// Among the coefficients of floats, a cubic one that is NaN marks a line, which is measured from its lower level.
inline Cubic lineOf(double slope) { return {std::numeric_limits<double>::quiet_NaN(), 0, slope}; }
inline bool isLine(double cubic) { return std::isnan(cubic); }

// Cramer's rule solves the equations of the three other points.
template <class Number> Cubic cubicOf(const Curve<Number>& curve, int interval) {
    const int r = referenceOf(interval, curve.count);
    const auto x = [&](int i) {
        return difference(curve.level(r + i), curve.level(r));
    };
    const auto y = [&](int i) {
        return difference(curve.value(r + i), curve.value(r));
    };
    const double a = x(-1), b = x(1), c = x(2), ya = y(-1), yb = y(1), yc = y(2);
    const double a2 = a * a, b2 = b * b, c2 = c * c, a3 = a * a2, b3 = b * b2, c3 = c * c2;
    const double minorC = b2 * a3 - a2 * b3, minorB = a2 * c3 - c2 * a3, minorA = c2 * b3 - b2 * c3;
    const double reciprocal = 1 / (minorC * c + (b * minorB + a * minorA));
    return {
        .cubic = ((b * a2 - a * b2) * yc + ((a * c2 - a2 * c) * yb + (c * b2 - c2 * b) * ya)) * reciprocal,
        .square = ((a3 * c - a * c3) * yb + ((a * b3 - b * a3) * yc + (b * c3 - b3 * c) * ya)) * reciprocal,
        .linear = (yc * minorC + (minorB * yb + minorA * ya)) * reciprocal,
    };
}

// Its value at x from the reference point, where it is `constant`.
template <class Reals> KRO_INLINE Reals cubicAt(Reals x, Reals cubic, Reals square, Reals linear, Reals constant) {
    const Reals x2 = x * x;
    return (cubic * x2 + linear) * x + (square * x2 + constant);
}

}  // namespace q6::lookup
