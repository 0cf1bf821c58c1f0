/*
 * Checks quotients of rows, where the first row holds the divisors and the second the dividends.
 * The returned bool tells whether a divisor among the converted elements was zero; the row is
 * finished all the same. Integer quotients are also divided by two to the power of the scale
 * factor, then rounded and saturated.
 */
#include "kernels/row/division.h"

#include <cmath>

#include "support/rounding.h"
#include "support/rows.h"

using namespace q6;

TEST(RowDivision, floats) {
    const float divisors[] = {2, 0, -0.0f, INFINITY, 3};
    EXPECT_ROW(EXPECT_TRUE(krosDivCRev(divisors, 1.0f, dst, length)), float, 0.5f, INFINITY, INFINITY, 0, 1.0f / 3);
    // The sign of an infinity comes from the dividend alone: 1 / -0.0 gives plus infinity.
    const double under[] = {3, 3, -0.0, 0, 0, 0}, over[] = {6, 1, 1, -1, 0, -NAN};
    EXPECT_ROW(EXPECT_TRUE(krosDiv(under, over, dst, length)), double, 2, 1.0 / 3, INFINITY, -INFINITY, NAN, NAN);
    EXPECT_ROW(EXPECT_FALSE(krosDiv(under, over, dst, length)), double, 2, 1.0 / 3);
}

TEST(RowDivision, integers) {
    const int32_t under[] = {2, 2, -1, 0, 0, 0}, over[] = {7, -5, INT32_MIN, 1, -1, 0};
    // Halves go to even: 7 / 2 = 3.5 gives 4 and -5 / 2 = -2.5 gives -2.
    EXPECT_ROW(EXPECT_TRUE(krosDiv(under, over, dst, length, 0)), int32_t, 4, -2, INT32_MAX, INT32_MAX, INT32_MIN, 0);
    EXPECT_ROW(EXPECT_FALSE(krosDiv(under, over, dst, length, 1)), int32_t, 2, -1, 1 << 30);
    EXPECT_ROW(krosDiv(under, over, dst, length, INT32_MAX), int32_t, 0, 0, 0, INT32_MAX, INT32_MIN, 0);
    const int16_t shorts[] = {2, 3, 3, 0, 0, 0};
    EXPECT_ROW(EXPECT_TRUE(krosDiv(shorts, over, dst, length, -2)), int16_t, 14, -7, -32768, 32767, -32768, 0);
    const uint16_t divisors[] = {1, 2, 0};
    EXPECT_ROW(EXPECT_FALSE(krosDivCRev(divisors, 65535, dst, length)), uint16_t, 65535, 32768);
    // With a constant dividend 0 / 0 gives 65535, while the two-row form above gives 0.
    EXPECT_ROW(EXPECT_TRUE(krosDivCRev(divisors, 0, dst, length)), uint16_t, 0, 0, 65535);
    const test::CallersRounding down(_MM_ROUND_DOWN);
    EXPECT_ROW(krosDiv(under, over, dst, length, 0), int32_t, 3, -3);
}

TEST(RowDivision, complexNumbers) {
    // The square of 1e-30f is 0 in floats, so the third divisor counts as zero although it is not.
    const Complex32f under[] = {{1, -1}, {3, 4}, {1e-30f, 0}}, over[] = {{1, 1}, {-5, 10}, {1, 1}};
    EXPECT_ROW(EXPECT_TRUE(krosDiv(under, over, dst, length)), Complex32f, {0, 1}, {1, 2}, {NAN, NAN});
    const Complex64f wideUnder[] = {{3, 4}, {0, 0}}, wideOver[] = {{1, 0}, {1, 1}};
    EXPECT_ROW(EXPECT_TRUE(krosDiv(wideUnder, wideOver, dst, length)), Complex64f, {0.12, -0.16}, {NAN, NAN});
    const Complex16s divisors[] = {{3, 4}, {-1, 0}, {0, 0}}, dividends[] = {{-5, 10}, {-32768, 0}, {-32768, -32768}};
    EXPECT_ROW(EXPECT_TRUE(krosDiv(divisors, dividends, dst, length, -1)), Complex16s, {2, 4}, {32767, 0}, {0, 0});
    EXPECT_ROW(krosDivC(dividends, {-32768, -32768}, dst, length, -2), Complex16s, {0, 0}, {2, -2}, {4, 0});
}
