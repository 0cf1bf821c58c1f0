/*
 * Checks the Bartlett and Hamming windows, which multiply a row by weights that depend on
 * position. A row of ones exposes the weights, which are then compared with the textbook formulas.
 * Complex rows are checked against the weights of the real functions, so the two must agree
 * exactly.
 */
#include "kernels/row/window.h"

#include <cmath>

#include "support/image.h"

using namespace test;

template <class Window> std::vector<float> weights(Window window, int length) {
    // Ones turn the in-place product into the weights themselves.
    std::vector<float> row(length, 1);
    EXPECT_EQ(StatusOk, window(row.data(), length));
    return row;
}

TEST(Window, bartlettIsATriangle) {
    EXPECT_EQ((std::vector<float>{0, 2 / 3.0f, 2 / 3.0f, 0}), weights(q6::krosWinBartlett, 4));
    for (const int length : {5, 8, 9, 64, 101, 16384}) {
        const std::vector<float> row = weights(q6::krosWinBartlett, length);
        for (int i = 0; i < length; ++i)
            ASSERT_NEAR(1 - std::fabs(2.0 * i / (length - 1) - 1), row[i], 1e-6) << i << " of " << length;
    }
    // Infinity or NaN times a weight of 0 would be NaN, so the zeros expected at the ends show
    // that they are stored and not multiplied. The middle weight is 1 and keeps the 7.
    float row[] = {INFINITY, 7, NAN};
    EXPECT_EQ(StatusOk, q6::krosWinBartlett(row, 3));
    EXPECT_EQ(0, row[0]);
    EXPECT_EQ(7, row[1]);
    EXPECT_EQ(0, row[2]);
}

TEST(Window, hammingFollowsTheCosine) {
    // The ends are 0.54 - 0.46 = 0.08 and the middle is 0.54 + 0.46 = 1.
    EXPECT_EQ((std::vector<float>{0.08f, 1, 0.08f}), weights(q6::krosWinHamming, 3));
    for (const int length : {4, 5, 64, 101, 1000}) {
        const std::vector<float> row = weights(q6::krosWinHamming, length);
        for (int i = 0; i < length; ++i)
            EXPECT_FLOAT_EQ(float(0.54 - 0.46 * std::cos(2 * M_PI * i / (length - 1))), row[i])
                << i << " of " << length;
    }
}

TEST(Window, checksPointerThenLength) {
    float row[] = {1, 2};
    for (const auto window : {q6::krosWinBartlett, q6::krosWinHamming}) {
        EXPECT_EQ(StatusNullPointer, window(nullptr, 0));
        // A length of 2 is refused, while 3 is accepted above.
        EXPECT_EQ(StatusBadSize, window(row, 2));
    }
    EXPECT_EQ(1, row[0]);
}

TEST(Window, complexRowsTakeTheWeightsOfRealOnes) {
    const auto check = [](auto real, auto complex) {
        for (const int length : {3, 4, 9, 22}) {
            std::vector<float> weights(length, 1);
            // Factors of 2 and -4 scale a float without rounding, so exact comparison is possible.
            const std::vector<Complex32f> src(length, {2, -4});
            std::vector<Complex32f> dst(length);
            EXPECT_EQ(StatusOk, real(weights.data(), length));
            EXPECT_EQ(StatusOk, complex(src.data(), dst.data(), length));
            for (int i = 0; i < length; ++i)
                EXPECT_TRUE(dst[i].re == 2 * weights[i] && dst[i].im == -4 * weights[i]) << i;
        }
    };
    check(q6::krosWinBartlett, q6::krosBartlett<Complex32f>);
    check(q6::krosWinHamming, q6::krosHamming<Complex32f>);
}
