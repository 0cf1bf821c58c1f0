/*
 * Checks the functions that compute warp coefficients against geometry worked out by hand.
 * Rotations must keep a chosen centre in place, and a transform fitted to a quadrangle must lead
 * back to it: the coefficients that one call writes go straight into the calls that return the
 * quadrangle and its bound. Fixed arrays are flattened into vectors, so that whole matrices are
 * compared at once. The status checks depend on their order, since the bounds at the end use the
 * coefficients left by the last fit.
 */
#include <gtest/gtest.h>
#include <kro/warp.h>
#include <kro/warp_coefficients.h>

#include <cmath>
#include <vector>

#include "support/trace.h"

using test::traced;

namespace {

template <int rows, int columns> std::vector<double> all(const double (&values)[rows][columns]) {
    std::vector<double> flat;
    for (const auto& row : values) flat.insert(flat.end(), row, row + columns);
    return flat;
}

TEST(Rotation, IsExactAtRightAnglesAndKeepsTheCentre) {
    double c[2][3];
    for (const double angle : {90, 450, -270}) {
        ASSERT_EQ(kroiGetRotateTransform(angle, 5, 6, c), StatusOk);
        // Compared exactly: std::cos(M_PI / 2) is about 6e-17 and would not pass for the 0.
        EXPECT_EQ(all(c), (std::vector<double>{0, 1, 5, -1, 0, 6}));
    }
    for (const double angle : {0.0, 90.0, -180.0, -90.0, 30.0, 1000.5}) {
        double x, y;
        // The shift has to undo what the turn does to (10, 4). At 30 degrees that is x = 10 - 8.66
        // - 2 = -0.66 and y = 4 + 5 - 3.46 = 5.54.
        ASSERT_EQ(kroiGetRotateShift_L(10, 4, angle, &x, &y), StatusOk);
        ASSERT_EQ(kroiGetRotateTransform_L(angle, x, y, c), StatusOk);
        traced(c);
        EXPECT_NEAR(c[0][1], std::sin(angle * M_PI / 180), 1e-14);
        EXPECT_NEAR(c[0][0] * 10 + c[0][1] * 4 + c[0][2], 10, 1e-13);
        EXPECT_NEAR(c[1][0] * 10 + c[1][1] * 4 + c[1][2], 4, 1e-13);
    }
    // Angle and pointer are both bad here, and the angle is judged first.
    EXPECT_EQ(kroiGetRotateTransform(NAN, 0, 0, nullptr), StatusOutOfRange);
    EXPECT_EQ(kroiGetRotateTransform(1, 0, 0, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiGetRotateShift(0, 0, 0, c[0], nullptr), StatusNullPointer);
}

template <int rows, int columns>
void findsQuadAgain(auto transform, auto getQuad, auto getBound, const double (&quad)[4][2]) {
    double coeffs[rows][columns], image[4][2], bound[2][2];
    ASSERT_EQ(transform({3, 7, 20, 11}, quad, coeffs), StatusOk);
    traced(coeffs);
    ASSERT_EQ(getQuad({3, 7, 20, 11}, image, coeffs), StatusOk);
    for (int i = 0; i < 8; ++i) EXPECT_NEAR(all(image)[i], all(quad)[i], 1e-12);
    ASSERT_EQ(getBound({3, 7, 20, 11}, bound, coeffs), StatusOk);
    // Holds only for quadrangles that list their topmost corner first, then the rightmost, the
    // lowest and the leftmost.
    EXPECT_EQ(all(bound), (std::vector{image[3][0], image[0][1], image[1][0], image[2][1]}));
}

TEST(Coefficients, CarryTheRectangleOntoTheQuadrangle) {
    const double parallelogram[4][2] = {{2, 1}, {30, 4}, {27, 25}, {-1, 22}};
    findsQuadAgain<2, 3>(kroiGetAffineTransform, kroiGetAffineQuad, kroiGetAffineBound, parallelogram);
    findsQuadAgain<2, 3>(kroiGetAffineTransform_L, kroiGetAffineQuad_L, kroiGetAffineBound_L, parallelogram);
    // At y = 20 the heights of opposite corners add up alike, 1 + 20 = 4 + 17, but their x give 24
    // against 29, so none of the four is a parallelogram.
    for (const double y : {20, 22, 25, 27}) {
        const double any[4][2] = {{2, 1}, {30, 4}, {22, y}, {-1, 17}};
        findsQuadAgain<2, 4>(kroiGetBilinearTransform, kroiGetBilinearQuad, kroiGetBilinearBound, any);
        findsQuadAgain<3, 3>(kroiGetPerspectiveTransform, kroiGetPerspectiveQuad, kroiGetPerspectiveBound, any);
    }
}

// Cosines and sines leave the sides of a turned rectangle parallel but for rounding.
TEST(Coefficients, ATurnedRectangleIsAParallelogram) {
    const double source[4][2] = {{0, 0}, {99, 0}, {99, 49}, {0, 49}};
    for (int degrees = 0; degrees < 360; degrees += 5) {
        const double c = std::cos(degrees * M_PI / 180), s = std::sin(degrees * M_PI / 180);
        double turned[4][2], coeffs[2][3];
        for (int i = 0; i < 4; ++i) {
            // Turns about the source's centre (49.5, 24.5) and puts that at the middle of the 100
            // by 100 destination.
            const double x = source[i][0] - 49.5, y = source[i][1] - 24.5;
            turned[i][0] = 49.5 + c * x - s * y;
            turned[i][1] = 49.5 + s * x + c * y;
        }
        EXPECT_EQ(kroiGetAffineTransform({0, 0, 100, 50}, turned, coeffs), StatusOk) << degrees;
        int specSize = 0, initBufSize = 0;
        EXPECT_EQ(kroiWarpQuadGetSize({100, 50}, source, {100, 100}, turned, TransformAffine, DataType8u, InterLinear,
                                      BorderUntouched, &specSize, &initBufSize),
                  StatusOk)
            << degrees;
    }
}

TEST(Coefficients, Statuses) {
    const double skewed[4][2] = {{0, 0}, {2, 0}, {2, 2}, {0, 3}}, flat[4][2] = {};
    const double endless[4][2] = {{0, HUGE_VAL}, {0, -HUGE_VAL}, {HUGE_VAL, 0}, {2, 0}};
    double c[2][3], bound[2][2];
    // The calls drop their faults one after the other, which shows the order of the checks:
    // pointer, size, quadrangle, rectangle, parallel sides.
    EXPECT_EQ(kroiGetAffineTransform({-1, 0, 1, 1}, flat, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiGetAffineTransform({-1, 0, 1, 1}, flat, c), StatusBadSize);
    EXPECT_EQ(kroiGetAffineTransform({0, 0, 1, 3}, flat, c), StatusBadQuad);
    EXPECT_EQ(kroiGetAffineTransform({0, 0, 1, 3}, skewed, c), StatusBadRect);
    EXPECT_EQ(kroiGetAffineTransform({0, 0, 3, 3}, endless, c), WarningNotParallelogram);
    EXPECT_EQ(kroiGetAffineTransform({0, 0, 3, 3}, skewed, c), WarningNotParallelogram);
    // The warning still leaves coefficients. They follow the first three corners, (0, 0), (2, 0)
    // and (2, 2), which give the identity; the fourth, (0, 3), has no say.
    EXPECT_EQ(all(c), (std::vector<double>{1, 0, 0, 0, 1, 0}));

    // A single column is refused even with the identity left in c, but its bound is filled in: the
    // last row is 5 + 3 - 1 = 7.
    EXPECT_EQ(kroiGetAffineBound({4, 5, 1, 3}, bound, c), StatusBadCoefficients);
    EXPECT_EQ(all(bound), (std::vector<double>{4, 5, 4, 7}));
    EXPECT_EQ(kroiGetAffineBound_L({0, 0, (int64_t(1) << 32) + 10, 2}, bound, c), StatusOk);
    EXPECT_EQ(bound[1][0], 0x1p32 + 9);
    // The last column would be INT64_MAX + 1, which 64 bits cannot hold.
    EXPECT_EQ(kroiGetAffineBound_L({INT64_MAX, 0, 2, 2}, bound, c), StatusSizeTooLarge);
}

}  // namespace
