// A number as the sum of two doubles, where one has too few bits.
#pragma once

namespace q6 {

struct TwoParts {
    double head, tail;
};

// Knuth's two-sum: the rounded sum, and what the rounding lost.
inline TwoParts exactSum(double a, double b) {
    const double sum = a + b, part = sum - a;
    return {sum, (a - (sum - part)) + (b - part)};
}

}  // namespace q6
