// The Lanczos kernel, sinc(x) * sinc(x / lobes): at run time, and for tables that the compiler fills.
#pragma once

#include <numbers>

#include "kernels/row/exact.h"
#include "kernels/row/one_value.h"

namespace q6 {

// The angle and the result are rounded to Real; the sine and the division are always those of doubles.
template <class Real> Real sinc(Real x) {
    const Real angle = std::numbers::pi_v<Real> * x;
    return angle == 0 ? Real(1) : Real(krosSinOne(angle) / angle);
}

// The Lanczos kernel at i / samples.
constexpr double lanczosAt(int i, int samples, int lobes) {
    if (i == 0) return 1;
    const double x = exact::toDouble(exact::pi) * i / samples;
    const double sine = exact::toDouble(exact::sineOfTurn(i, 2 * samples));
    const double window = exact::toDouble(exact::sineOfTurn(i, 2 * samples * lobes));
    return sine / x * (window / (x / lobes));
}

}  // namespace q6
