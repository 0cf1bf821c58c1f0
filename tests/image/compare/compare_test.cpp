/*
 * Checks comparisons that turn each pixel into one mask byte, 255 if the relation holds in all
 * compared channels and 0 otherwise. The template check takes the relation as a function, builds
 * the expected mask from it, and tests the image with image form and then the image with constants
 * form on the same data. It serves both the ordering operators and equality within a tolerance,
 * whose operator or epsilon travels along as parameter. The other calls pin down rejected
 * arguments, which must leave the mask untouched.
 */
#include <kro/compare.h>

#include <cmath>

#include "support/image.h"

using namespace test;

namespace {

template <class T> bool holds(T a, T b, CmpOp op) {
    switch (op) {
    case CmpLess: return a < b;
    case CmpLessEq: return a <= b;
    case CmpEq: return a == b;
    case CmpGreaterEq: return a >= b;
    default: return a > b;
    }
}

// Compares the masks of two images, and of an image and constants, with those of a relation between two elements.
template <class T, class Relation, class CompareImages, class CompareConstant, class Parameter>
void check(int channels, int compared, Relation holds, CompareImages images, CompareConstant constant,
           Parameter parameter) {
    std::mt19937 random(1);
    // Accepts any arguments and ignores them, since fill calls it with x, y and c and Constants
    // with none.
    const auto some = [&](auto...) {
        return fewValues<T>(random);
    };
    for (const Placement placement : placements)
        for (const int width : widths) {
            // b gets a placement that differs from that of a when a is shifted or not, so the two
            // inputs do not simply share one layout.
            Image<T> a(width, 2, channels, placement), b(width, 2, channels, placement.shift ? gapless : odd);
            Image<uint8_t> mask(width, 2, 1, placement), expected(mask);
            a.fill(some);
            b.fill(some);
            const Constants<T> value(compared, some);
            const auto expect = [&](auto other) {
                expected.fill([&](int x, int y, int) {
                    // The name holds means the parameter here, which hides the function template
                    // above. One failing channel settles the pixel, and for AC4 the loop ends
                    // before the fourth.
                    for (int c = 0; c < compared; ++c)
                        if (!holds(a.get(x, y, c), other(x, y, c), parameter)) return 0;
                    return 255;
                });
            };
            expect([&](int x, int y, int c) { return b.get(x, y, c); });
            EXPECT_EQ(StatusOk,
                      images(a.data(), a.step(), b.data(), b.step(), mask.data(), mask.step(), mask.size(), parameter));
            EXPECT_TRUE(sameBits(mask, expected));
            expect([&](int, int, int c) { return value[c]; });
            EXPECT_EQ(StatusOk, constant(a.data(), a.step(), value, mask.data(), mask.step(), mask.size(), parameter));
            EXPECT_TRUE(sameBits(mask, expected));
        }
}

#define CHECK_LAYOUTS(T, relation, name, type, parameter)                           \
    check<T>(1, 1, relation, name##_##type##_C1R, name##C_##type##_C1R, parameter); \
    check<T>(3, 3, relation, name##_##type##_C3R, name##C_##type##_C3R, parameter); \
    check<T>(4, 4, relation, name##_##type##_C4R, name##C_##type##_C4R, parameter); \
    check<T>(4, 3, relation, name##_##type##_AC4R, name##C_##type##_AC4R, parameter)

}  // namespace

TEST(Compare, everyRelationLayoutAndType) {
    for (const CmpOp op : {CmpLess, CmpLessEq, CmpEq, CmpGreaterEq, CmpGreater}) {
        CHECK_LAYOUTS(uint8_t, holds<uint8_t>, kroiCompare, 8u, op);
        CHECK_LAYOUTS(uint16_t, holds<uint16_t>, kroiCompare, 16u, op);
        CHECK_LAYOUTS(int16_t, holds<int16_t>, kroiCompare, 16s, op);
        CHECK_LAYOUTS(float, holds<float>, kroiCompare, 32f, op);
    }
}

TEST(Compare, withinATolerance) {
    const auto isWithin = [](float a, float b, float eps) {
        return std::fabs(a - b) <= eps;
    };
    // -0.0 is not negative and has to be accepted like 0. NaN is accepted too, but no difference
    // is <= NaN, so the mask becomes 0 throughout. With INFINITY only a difference that is itself
    // NaN fails.
    for (const float eps : {0.0f, -0.0f, 1.0f, INFINITY, NAN}) {
        CHECK_LAYOUTS(float, isWithin, kroiCompareEqualEps, 32f, eps);
    }
    const float pixel[4] = {};
    uint8_t mask = 7;
    // The size is checked before the epsilon, as both are bad here. The next call shows that even
    // the negative float closest to zero is refused.
    EXPECT_EQ(StatusBadSize, kroiCompareEqualEps_32f_C1R(pixel, 4, pixel, 4, &mask, 1, {0, 1}, -1));
    EXPECT_EQ(StatusNegativeEpsilon, kroiCompareEqualEps_32f_C1R(pixel, 4, pixel, 4, &mask, 1, {1, 1}, -1e-45f));
    EXPECT_EQ(StatusNegativeEpsilon, kroiCompareEqualEpsC_32f_C4R(pixel, 4, pixel, &mask, 1, {1, 1}, -INFINITY));
    EXPECT_EQ(7, mask);
}

TEST(Compare, checksPointersThenStepsThenSize) {
    uint8_t a[4] = {}, mask[4] = {7, 7, 7, 7};
    EXPECT_EQ(StatusNullPointer, kroiCompare_8u_C1R(a, 0, nullptr, 0, mask, 0, {0, 0}, CmpEq));
    EXPECT_EQ(StatusNullPointer, kroiCompareC_8u_C3R(a, 0, nullptr, mask, 0, {0, 0}, CmpEq));
    EXPECT_EQ(StatusNullPointer, kroiCompareC_8u_C1R(a, 0, 0, nullptr, 0, {0, 0}, CmpEq));
    EXPECT_EQ(StatusBadStep, kroiCompare_8u_C4R(a, 4, a, 0, mask, 4, {0, 0}, CmpEq));
    EXPECT_EQ(StatusBadStep, kroiCompareC_8u_C1R(a, 4, 0, mask, -4, {0, 0}, CmpEq));
    EXPECT_EQ(StatusBadSize, kroiCompare_8u_AC4R(a, 4, a, 4, mask, 4, {1, 0}, CmpEq));
    EXPECT_EQ(StatusBadSize, kroiCompareC_8u_C1R(a, 4, 0, mask, 4, {-1, 1}, CmpEq));
    // An unknown operator returns StatusOk but writes nothing. The 7 in the mask is neither 0 nor
    // 255, so any result written would show. The function template holds would treat such an
    // operator as CmpGreater and is no reference for it.
    for (const int unknown : {5, -1}) {
        EXPECT_EQ(StatusOk, kroiCompare_8u_C1R(a, 4, a, 4, mask, 4, {4, 1}, CmpOp(unknown)));
        EXPECT_EQ(StatusOk, kroiCompareC_8u_C1R(a, 4, 0, mask, 4, {4, 1}, CmpOp(unknown)));
    }
    for (const uint8_t untouched : mask) EXPECT_EQ(7, untouched);
}
