/*
 * Checks dot products, norms, means and sums. Float addition is not associative, so the dot
 * product and norm are compared exactly with a model that repeats their order of additions:
 * elements go to lanes, leftovers join chosen lanes, and the lanes are folded in pairs. Means are
 * held to a tolerance instead. Sums of other types use integers that doubles add exactly, so there
 * every variant must agree to the last bit.
 */
#include "kernels/row/sums.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "support/rows.h"

using namespace q6;

namespace {

// A repeatable row of mixed signs, from -4 to about 6.4, whose sums depend on the order of
// additions.
std::vector<float> values(int length, int seed) {
    std::vector<float> row(length);
    for (int i = 0; i < length; ++i) row[i] = float((i * 7919 + seed) % 1013) / 97 - 4;
    return row;
}

// Lanes as an array: whole steps go to the lane of their position, the rest to `tail`.
template <class T, class Term, class Tail> std::vector<T> lanes(int count, int length, Term term, Tail tail) {
    std::vector<T> sums(count);
    const int whole = length - length % count;
    for (int i = 0; i < whole; ++i) sums[i % count] += term(i);
    for (int i = whole; i < length; ++i) tail(sums, i);
    return sums;
}

TEST(RowSums, followTheOrderOfAdditions) {
    for (const int length : {1, 2, 3, 7, 8, 13, 15, 16, 17, 31, 32, 47, 1000}) {
        const std::vector<float> a = values(length, 5), b = values(length, 77);
        float result;

        const auto dot = lanes<float>(
            16, length, [&](int i) { return a[i] * b[i]; },
            [&](auto& sums, int i) {
                // Leftovers alternate between lanes 0 and 1, except that the last element of an
                // odd row shorter than 16 goes to lane 1. For length 13, elements 0 to 11
                // alternate and element 12 joins lane 1; for length 17, element 16 joins lane 0.
                const bool single = i + 1 == length && length % 2;
                sums[single ? length < 16 : i % 2] += a[i] * b[i];
            });
        float four[4];
        // The brackets here and in the comparison below are part of the expectation: another
        // grouping can change the last bits.
        for (int i = 0; i < 4; ++i) four[i] = (dot[i] + dot[i + 4]) + (dot[i + 8] + dot[i + 12]);
        EXPECT_EQ(StatusOk, krosDotProd(a.data(), b.data(), length, &result));
        EXPECT_EQ((four[1] + four[3]) + (four[0] + four[2]), result) << length;

        const int rest = length % 8;
        const auto squares = lanes<float>(
            8, length, [&](int i) { return a[i] * a[i]; },
            [&](auto& sums, int i) {
                // For length 15 the rest is 7: elements 8 to 11 go to lanes 0 to 3, 12 and 13 to
                // lanes 0 and 1, and 14 to lane 0.
                sums[i % 8 < (rest & 4) ? i % 4 : i % 2] += a[i] * a[i];  // pieces of four, two and one
            });
        for (int i = 0; i < 4; ++i) four[i] = squares[i] + squares[i + 4];
        EXPECT_EQ(StatusOk, krosNorm_L2(a.data(), length, &result));
        // The float sum is widened for the root, and the result is rounded back to float once.
        EXPECT_EQ(float(std::sqrt(double((four[1] + four[3]) + (four[0] + four[2])))), result) << length;

        double exact = 0;
        for (const float x : a) exact += x;
        EXPECT_EQ(StatusOk, krosMean(a.data(), length, &result, HintAccurate));
        EXPECT_FLOAT_EQ(float(exact) / length, result);
        EXPECT_EQ(StatusOk, krosMean(a.data(), length, &result, HintFast));
        EXPECT_NEAR(exact / length, result, 1e-5);
    }
}

// Single precision alone would stop growing at 2^24.
TEST(RowSums, fastMeansStayAccurateOverLongRows) {
    // A lone float sum would stick at 16777216 and give a mean of about 0.84.
    const std::vector<float> ones(20000000, 1);
    float mean;
    EXPECT_EQ(StatusOk, krosMean(ones.data(), int64_t(ones.size()), &mean, HintFast));
    EXPECT_EQ(1, mean);
}

TEST(RowSums, checkPointersThenLength) {
    float x = 1;
    EXPECT_EQ(StatusNullPointer, krosDotProd(&x, nullptr, 0, &x));
    EXPECT_EQ(StatusNullPointer, krosNorm_L2(&x, 0, nullptr));
    EXPECT_EQ(StatusBadSize, krosMean(&x, 0, &x, HintNone));
    EXPECT_EQ(1, x);
}

}  // namespace

TEST(RowSums, ofOtherTypes) {
    for (const int length : {1, 3, 4, 21, 70001}) {
        test::Row<Complex16s> shorts;
        test::Row<Complex32f> floats;
        test::Row<q6::Complex64f> doubles;
        double re = 0, im = 0;
        for (int i = 0; i < length; ++i) {
            // Real parts lie between -32768 and -32000, so at length 70001 their sum passes the
            // range of 32 bits.
            shorts.push_back({int16_t(-128 * (256 - i % 7)), int16_t(128 * (i % 5))});
            floats.push_back({float(shorts[i].re), float(shorts[i].im)});
            doubles.push_back({floats[i].re, floats[i].im});
            re += floats[i].re;
            im += floats[i].im;
        }
        for (const q6::Complex64f sum :
             {q6::krosSum(shorts.data(), length), q6::krosSum(doubles.data(), length),
              q6::krosSum(floats.data(), length, HintFast), q6::krosSum(floats.data(), length, HintAccurate)})
            EXPECT_TRUE(sum.re == re && sum.im == im) << length;
        // Read as plain numbers, the interleaved row has twice the length and sums to both parts
        // together.
        EXPECT_EQ(re + im, q6::krosSum((const int16_t*)shorts.data(), 2 * length));
        EXPECT_EQ(re + im, q6::krosSum((const double*)doubles.data(), 2 * length));
    }
    // 2.5 goes to the even 2. A zero must stay zero even where the scale 2^2000 exceeds the double
    // range.
    EXPECT_EQ(2, q6::scaledSum(5.0, 1));
    EXPECT_EQ(0, q6::scaledSum(0.0, -2000));
    const Complex32s scaled = q6::scaledSum(q6::Complex64f{-1e10, 7}, 1);
    EXPECT_TRUE(scaled.re == INT32_MIN && scaled.im == 4);
}
