// The transforms by their definitions, in double precision.
#pragma once

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <complex>
#include <cstring>
#include <numbers>
#include <random>
#include <vector>

#include "support/trace.h"

namespace test {

using Number = std::complex<double>;
using Line = std::vector<Number>;

// sign is -1 forward and 1 back. Even lengths are split, so that long rows take seconds.
inline Line fourierOf(const Line& x, int sign) {
    const size_t n = x.size();
    const auto root = [&](size_t k) {
        return std::polar(1.0, sign * 2 * std::numbers::pi * double(k) / double(n));
    };
    Line y(n);
    if (n % 2) {
        Line roots(n);
        for (size_t k = 0; k < n; ++k) roots[k] = root(k);
        for (size_t k = 0; k < n; ++k)
            for (size_t j = 0; j < n; ++j) y[k] += x[j] * roots[j * k % n];
        return y;
    }
    Line halves[2];
    for (size_t j = 0; j < n; ++j) halves[j % 2].push_back(x[j]);
    const Line even = fourierOf(halves[0], sign), odd = fourierOf(halves[1], sign);
    for (size_t k = 0; k < n / 2; ++k) {
        const Number turned = odd[k] * root(k);
        y[k] = even[k] + turned;
        y[k + n / 2] = even[k] - turned;
    }
    return y;
}

// The orthonormal DCT-II, or its inverse.
inline Line cosinesOf(const Line& x, bool isInverse) {
    const size_t n = x.size();
    std::vector<double> cosines(4 * n);
    for (size_t i = 0; i < 4 * n; ++i) cosines[i] = std::cos(std::numbers::pi * double(i) / double(2 * n));
    Line y(n);
    for (size_t k = 0; k < n; ++k) {
        const double scale = std::sqrt((k ? 2.0 : 1.0) / double(n));
        for (size_t j = 0; j < n; ++j) {
            const double weight = scale * cosines[(2 * j + 1) * k % (4 * n)];
            if (isInverse) y[j] += x[k] * weight;
            else y[k] += x[j] * weight;
        }
    }
    return y;
}

inline std::vector<float> randomFloats(size_t count, unsigned seed = 1) {
    std::mt19937 random(seed);
    std::vector<float> values(count);
    for (float& value : values) value = float(int32_t(random())) * 0x1p-31f;
    return values;
}

// Floats and complex values may be compared with each other.
template <class A, class B> bool sameBits(const std::vector<A>& a, const std::vector<B>& b) {
    traceBytes(a.data(), a.size() * sizeof(A));
    return a.size() * sizeof(A) == b.size() * sizeof(B) && std::memcmp(a.data(), b.data(), a.size() * sizeof(A)) == 0;
}

// Within a few roundings of the root mean square of what is expected, everywhere.
template <class Actual> testing::AssertionResult isClose(const Actual& actual, const std::vector<double>& expected) {
    traced(actual);
    double squares = 0;
    for (const double value : expected) squares += value * value;
    const double tolerance = 2.5e-6 * std::sqrt(squares / double(expected.size()));
    for (size_t i = 0; i < expected.size(); ++i)
        if (!(std::abs(actual[i] - expected[i]) <= tolerance))
            return testing::AssertionFailure()
                   << "float " << i << " of " << expected.size() << " is " << actual[i] << ", not " << expected[i];
    return testing::AssertionSuccess();
}

}  // namespace test
