/*
 * Checks natural logarithms of rows, where zeros and negative numbers give a warning but the rest
 * of the row is still written.
 */
#include "kernels/row/logarithm.h"

#include <cmath>

#include "support/rows.h"

using namespace q6;

TEST(RowLogarithm, integers) {
    const int32_t src[] = {1, 3, INT32_MAX, -5, 0};
    // ln 3 * 2^13 is about 8999.8, hence 9000.
    EXPECT_ROW(EXPECT_EQ(StatusOk, krosLn(src, dst, length, -13)), int32_t, 0, 9000, 176026);
    // In both mixed rows the status is that of the first bad element.
    EXPECT_ROW(EXPECT_EQ(WarningLnNegative, krosLn(src, dst, length, 0)), int32_t, 0, 1, 21, INT32_MIN, INT32_MIN);
    EXPECT_ROW(EXPECT_EQ(WarningLnZero, krosLn(src + 4, dst, length, 0)), int32_t, INT32_MIN);
    EXPECT_ROW(krosLn(src, dst, length, INT32_MIN), int32_t, 0, 2147483520);
}

TEST(RowLogarithm, doubles) {
    const double src[] = {1, 2, INFINITY, NAN, 0, -1};
    EXPECT_ROW(EXPECT_EQ(WarningLnZero, krosLn(src, dst, length)), double, 0, M_LN2, INFINITY, NAN, -INFINITY, -NAN);
    EXPECT_ROW(EXPECT_EQ(WarningLnNegative, krosLn(src + 5, dst, length)), double, -NAN);
}
