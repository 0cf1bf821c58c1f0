/*
 * Pins absolute values, squares and square roots of real and complex rows to short lists of worked
 * results. The cases sit where behaviour is easily changed: saturation, signed zeros, NaNs, ties
 * and intermediate rounding. For integers, a scale factor f divides the exact result by 2^f before
 * it is rounded to even and saturated.
 */
#include "kernels/row/squares.h"

#include <cmath>

#include "support/rounding.h"
#include "support/rows.h"

using namespace q6;

TEST(RowSquares, absoluteValues) {
    const int32_t integers[] = {INT32_MIN, -7, 0, 9, INT32_MAX};
    // INT32_MIN has no positive counterpart in 32 bits, so it saturates.
    EXPECT_ROW(krosAbs(integers, dst, length), int32_t, INT32_MAX, 7, 0, 9, INT32_MAX);
    const double doubles[] = {-0.0, -NAN, -5e-324};
    EXPECT_ROW(krosAbs(doubles, dst, length), double, 0, NAN, 5e-324);
}

TEST(RowSquares, squares) {
    const double doubles[] = {-0.0, -3, 1e200};
    EXPECT_ROW(krosSqr(doubles, dst, length), double, 0, 9, INFINITY);
    const Complex32f floats[] = {{3, -4}, {1 + 0x1p-12f, 1}};
    // In floats, (1 + 2^-12)^2 rounds to 1 + 2^-11 before 1 is subtracted, which loses the 2^-24
    // that the double version below keeps. A fused multiply-add would change this result.
    EXPECT_ROW(krosSqr(floats, dst, length), Complex32f, {-7, -24}, {0x1p-11f, 2 + 0x1p-11f});
    const Complex64f wide[] = {{1 + 0x1p-12, 1}};
    EXPECT_ROW(krosSqr(wide, dst, length), Complex64f, {0x1p-11 + 0x1p-24, 2 + 0x1p-11});
    const Complex16s shorts[] = {{3, -4}, {3, 2}, {-32768, -32768}};
    // The first square is -7 - 24i; halved, -3.5 goes to the even -4. In the last, 2^31 / 2
    // saturates to 32767.
    EXPECT_ROW(krosSqr(shorts, dst, length, 1), Complex16s, {-4, -12}, {2, 6}, {0, 32767});
    EXPECT_ROW(krosSqr(shorts, dst, length, 31), Complex16s, {0, 0}, {0, 0}, {0, 1});
    EXPECT_ROW(krosSqr(shorts, dst, length, -16), Complex16s, {-32768, -32768}, {32767, 32767}, {0, 32767});
}

TEST(RowSquares, realRoots) {
    const double doubles[] = {9, -0.0, 2, INFINITY, -1};
    EXPECT_ROW(EXPECT_FALSE(krosSqrt(doubles, dst, length)), double, 3, -0.0, M_SQRT2, INFINITY);
    // The -1 at the end must give a NaN and a true return value without raising the invalid flag.
    const auto withNegative = [&] {
        EXPECT_ROW(EXPECT_TRUE(krosSqrt(doubles, dst, length)), double, 3, -0.0, M_SQRT2, INFINITY, -NAN);
    };
    EXPECT_FALSE(test::raisesInvalid(withNegative));
    const int32_t integers[] = {9, 25, 26, INT32_MAX, -4};
    // The roots 3 and 5 are halved to 1.5 and 2.5, and both round to 2. The negative input yields
    // 0.
    EXPECT_ROW(EXPECT_TRUE(krosSqrt(integers, dst, length, 1)), int16_t, 2, 2, 3, 23170, 0);
    EXPECT_ROW(EXPECT_FALSE(krosSqrt(integers, dst, length, -4)), int16_t, 48, 80, 82, 32767);
}

TEST(RowSquares, complexRoots) {
    const Complex32f floats[] = {{3, 4}, {-3, -4}, {-4, -0.0f}, {1e-30f, -1e-30f}};
    // A negative real number with imaginary part -0 gets the root +2i, not -2i.
    EXPECT_ROW(krosSqrt(floats, dst, length), Complex32f, {2, 1}, {1, -2}, {0, 2}, {0, -0.0f});
    const Complex64f doubles[] = {{-5, 12}, {0, 0}};
    EXPECT_ROW(krosSqrt(doubles, dst, length), Complex64f, {2, 3}, {0, 0});
    const Complex16s shorts[] = {{3, -4}, {0, 0}, {-32768, -32768}, {1, 2}};
    EXPECT_ROW(krosSqrtOfWholeModulus(shorts, dst, length), Complex16s, {2, -1}, {0, 0}, {82, -199}, {1, 1});
    EXPECT_ROW(krosSqrt(shorts, dst, length, -8), Complex16s, {512, -256}, {0, 0}, {21089, -32768}, {326, 201});
    EXPECT_ROW(krosSqrtByQuotient(shorts, dst, length, -8), Complex16s, {512, -256}, {0, 0}, {21089, -32768},
               {326, 201});
}
