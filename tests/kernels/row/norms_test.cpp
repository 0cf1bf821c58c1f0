/*
 * Checks the largest absolute value, the sum of absolute values and the sum of squares, for one
 * row and for the difference of two, against a scalar loop in doubles.
 */
#include "kernels/row/norms.h"

#include "support/image.h"

using namespace q6;

namespace {

template <class T> void check(int range) {  // whole numbers, whose sums are exact in every order
    for (const int width : test::widths) {
        std::mt19937 random(width);
        test::Image<T> a(width, 1), b(a);
        // Element 2 holds the extremes: for int16_t the difference is -32768 - 32767 = -65535,
        // which 16 bits can't hold.
        a.fill([&](int x, int, int) { return x == 2 ? -range : int(random() % (2 * range)) - range; });
        b.fill([&](int x, int, int) { return x == 2 ? range - 1 : int(random() % (2 * range)) - range; });
        const auto expectNorms = [&](const auto&... other) {
            double largest = 0, sum = 0, squares = 0;
            for (int x = 0; x < width; ++x) {
                // The fold subtracts nothing when no other row is given, so one lambda serves both
                // forms.
                const double size = std::abs((double(a.get(x, 0)) - ... - other.get(x, 0)));
                largest = std::max(largest, size);
                sum += size;
                squares += size * size;
            }
            EXPECT_EQ(largest, rowNorm<RowNorm::largest>(width, a.data(), other.data()...));
            EXPECT_EQ(sum, rowNorm<RowNorm::sum>(width, a.data(), other.data()...));
            EXPECT_EQ(squares, rowNorm<RowNorm::sumOfSquares>(width, a.data(), other.data()...));
        };
        expectNorms();
        expectNorms(b);
    }
}

TEST(RowNorms, ofRowsAndDifferences) {
    check<int16_t>(32768);
    check<float>(100);
    check<double>(1000000);
}

}  // namespace
