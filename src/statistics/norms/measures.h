// What norms are made of: for every channel the largest magnitude, the sum of the magnitudes or the sum of their
// squares. With one image these are its elements, with two their differences. Steps are used as they are.
#pragma once

#include <array>

#include "frame/image.h"

namespace q6::norms {

enum Norm { Inf, L1, L2 };

using Measures = std::array<double, 4>;

// What a relative norm divides.
struct Fraction {
    Measures difference, second;
};

inline void operator+=(Measures& sums, const Measures& more) {
    for (int c = 0; c < 4; ++c) sums[c] += more[c];
}
inline void operator+=(Fraction& sums, const Fraction& more) {
    sums.difference += more.difference;
    sums.second += more.second;
}

}  // namespace q6::norms
