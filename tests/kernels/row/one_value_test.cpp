/*
 * Checks functions of a single value, from floor and square root to exponential, logarithm, sine,
 * cosine and power. Special arguments have their results listed or taken from the standard
 * library, and random ones are compared with long double results within a fraction of the last
 * place. Further tests change the caller's state: the SSE rounding mode, which decides some
 * results at the ends of the range, and the x87 precision, which must not affect the results and
 * must be left as it was. The row version of the sine has to agree with the single one.
 */
#include "kernels/row/one_value.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <cmath>
#include <random>
#include <utility>

#include "frame/float_environment.h"
#include "support/rounding.h"

using namespace q6;

namespace {

constexpr double infinity = INFINITY, smallest = 0x1p-1074;

template <class T> struct Value { T x, result; };
template <class T, size_t n> void expectBits(T (*function)(T), const Value<T> (&values)[n]) {
    for (const auto& [x, result] : values) {
        // Comparing with == alone would take -0.0 for 0.0, so the sign is compared as well. For
        // NaN just the kind and the sign count, not the remaining bits.
        const T actual = function(x);
        EXPECT_TRUE((std::isnan(result) ? std::isnan(actual) : actual == result) &&
                    std::signbit(actual) == std::signbit(result))  // processors make NaN with a sign
            << x << " gives " << actual << ", not " << result;
    }
}

// No further from the exact value than about one unit in the last place.
void expectClose(double (*function)(double), long double (*exact)(long double), double from, double to) {
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; ++i) {
        const double x = std::uniform_real_distribution(from, to)(random), actual = function(x);
        const long double expected = exact(x);
        // The distance from the expected size to the next double above it, so the allowed error
        // shrinks and grows with the result.
        const double unit = std::nextafter(std::fabs(double(expected)), infinity) - std::fabs(double(expected));
        // Rounding to a double can already cost 0.5 units, which leaves the function about 0.3 of
        // its own. The subtraction is done in long double to keep such small differences.
        ASSERT_LE(std::fabs(actual - expected), 0.8L * unit) << std::hexfloat << x;
    }
}

}  // namespace

TEST(OneValue, floorCeilingAndRoot) {
    // From 2^52 on all doubles are whole, so 2^52 + 1 must come back unchanged.
    expectBits<double>(
        krosFloorOne,
        {{-0.5, -1}, {-0.0, -0.0}, {2.5, 2}, {0x1p52 + 1, 0x1p52 + 1}, {-infinity, -infinity}, {NAN, NAN}});
    expectBits<float>(krosFloorOneF, {{-1.5f, -2}, {0x1p23f + 1, 0x1p23f + 1}});
    expectBits<double>(krosCeilOne, {{-0.5, -0.0}, {1e-300, 1}, {-1e-300, -0.0}, {2, 2}});
    expectBits<double>(krosFabsOne, {{-0.0, 0}, {-infinity, infinity}, {1, 1}});
    expectBits<double>(krosSqrtOne,
                       {{4, 2}, {smallest, 0x1p-537}, {-0.0, -0.0}, {-1e-300, -NAN}, {infinity, infinity}, {NAN, NAN}});
    expectBits<float>(krosSqrtOneF, {{0.25f, 0.5f}, {-0.0f, -0.0f}, {-1, -NAN}});
}

TEST(OneValue, exponential) {
    // The results change at the edges of the range: the largest double is about e^709.78, so
    // 709.79 overflows, while e^-745.1 is still more than half the smallest subnormal and rounds
    // up to it.
    expectBits<double>(krosExpOne, {{0, 1},
                                    {-0.0, 1},
                                    {1e-300, 1},
                                    {1, 2.718281828459045},
                                    {10, 22026.465794806718},
                                    {709.79, infinity},
                                    {-745.1, smallest},
                                    {-800, 0},
                                    {1024, infinity},
                                    {-1e300, 0},
                                    {infinity, infinity},
                                    {-infinity, 0},
                                    {NAN, NAN}});
    // Stays within normal, finite results; below about -708.4 they would be subnormal.
    expectClose(krosExpOne, std::exp, -707, 709.7);
    expectClose(krosExpOne, std::exp, -1, 1);
    expectBits<float>(
        krosExpOneF,
        {{0, 1}, {3e-9f, 1}, {88.73f, INFINITY}, {-110, 0}, {128, INFINITY}, {-1e30f, 0}, {-INFINITY, 0}, {NAN, NAN}});
    // Goes down to -103 to include subnormal results, and stops just before the overflow near
    // 88.72.
    for (float x = -103; x < 88.7f; x += 0.013f) EXPECT_FLOAT_EQ(float(std::exp(double(x))), krosExpOneF(x));
}

TEST(OneValue, logarithm) {
    expectBits<double>(krosLogOne, {{1, 0},
                                    {2, 0.6931471805599453},
                                    {0, -infinity},
                                    {-0.0, -infinity},
                                    {-1, -NAN},
                                    {-infinity, -NAN},
                                    {infinity, infinity},
                                    {smallest, -744.4400719213812},
                                    {NAN, NAN}});
    // Around 1 the logarithm goes to 0 and its last place becomes tiny, so an absolute error that
    // would vanish elsewhere counts here.
    expectClose(krosLogOne, std::log, 0.4, 2.5);
    expectClose(krosLogOne, std::log, 0, 1e300);
}

TEST(OneValue, sineAndCosine) {
    expectBits<double>(
        krosSinOne, {{0, 0}, {-0.0, -0.0}, {smallest, smallest}, {0x1p-252, 0x1p-252}, {infinity, -NAN}, {NAN, NAN}});
    expectBits<double>(krosCosOne, {{0, 1}, {-0.0, 1}, {1e-300, 1}, {-infinity, -NAN}});
    // The upper end is half the limit: from -2^1023 to 2^1023 the range would be 2^1024 wide, more
    // than a double can hold, which uniform_real_distribution does not permit.
    for (const double limit : {0.1, 7.0, 90112.0, 1e6, 0x1p31, 1e22, 0x1p1023}) {
        expectClose(krosSinOne, std::sin, -limit, limit / 2);
        expectClose(krosCosOne, std::cos, -limit, limit / 2);
    }
    // Taking off the multiple of a quarter turn cancels nearly all leading bits, so the reduction
    // needs many more bits than a double has to leave an accurate remainder.
    const double nearlyQuarters = 0x1.6ac5b262ca1ffp+849;  // no double is nearer to a multiple of a quarter turn
    EXPECT_DOUBLE_EQ(double(std::cos((long double)nearlyQuarters)), krosCosOne(nearlyQuarters));
}

TEST(OneValue, sinesOfARowHaveTheBitsOfSingleOnes) {
    std::mt19937_64 random(1);
    for (const double limit : {1e-70, 0.1, 10.0, 90112.0}) {
        double angles[1000], sines[1000];
        for (double& angle : angles) angle = std::uniform_real_distribution(-limit, limit)(random);
        // The angles are drawn before, so all rounding modes see the same ones.
        test::inEveryRounding([&] {
            sinesByTable(angles, sines, 1000);
            for (int i = 0; i < 1000; ++i) ASSERT_EQ(krosSinOne(angles[i]), sines[i]) << std::hexfloat << angles[i];
        });
    }
}

TEST(OneValue, noRoundingModeLeavesTheRightSideOfOne) {
    test::inEveryRounding([] {
        for (const float x : {1e-40f, 1e-20f, 3e-9f, 4e-9f, 1e-6f}) {
            EXPECT_LE(krosExpOneF(-x), 1) << x;
            EXPECT_GE(krosExpOneF(x), 1) << x;
        }
        // Includes the two neighbours of 1. A power of 1 must return the base exactly, even if the
        // steps on the way round in one direction.
        for (const double x : {0.7, 1 - 0x1p-53, 1 + 0x1p-52, 3.3}) {
            EXPECT_EQ(x, krosPowOne(x, 1));
            EXPECT_EQ(float(x), krosPowOneF(float(x), 1));
        }
    });
}

TEST(OneValue, otherRoundingModesKeepPowersOfTwoAndSmallSines) {
    for (const unsigned mode : test::roundingModes) {
        const test::CallersRounding rounding(mode);
        // Powers of two are exact down to the subnormal 2^-1074, so no rounding mode may change
        // them.
        for (int n = -1074; n < 1024; ++n) EXPECT_EQ(std::ldexp(1, n), krosPowOne(2, n)) << mode;
        for (const double x : {1e-300, -1e-300, 1e-30, -1e-30}) EXPECT_NEAR(1, krosSinOne(x) / x, 1e-15) << mode;
    }
}

TEST(OneValue, roundsTheEndsOfTheRangeInTheCallersMode) {
    using Limits = std::numeric_limits<double>;
    const test::CallersRounding down(_MM_ROUND_DOWN);
    // Rounding down turns an overflow into the largest finite number, but the exact infinity
    // stays. e^-1e-300 lies just below 1 and so becomes the previous double, 1 - 2^-53.
    expectBits<double>(krosExpOne, {{1e-300, 1}, {-1e-300, 1 - 0x1p-53}, {2000, Limits::max()}, {infinity, infinity}});
    expectBits<float>(krosExpOneF, {{200, std::numeric_limits<float>::max()}, {-200, 0}});
    EXPECT_EQ(-3.3f, krosPowOneF(-3.3f, 1));
    const test::CallersRounding up(_MM_ROUND_UP);
    // Rounding up gives the mirror image: a result just above 1 becomes the next double, and an
    // underflow becomes the smallest subnormal instead of 0.
    expectBits<double>(krosExpOne, {{1e-300, 1 + 0x1p-52}, {-1e-300, 1}, {-2000, smallest}, {-infinity, 0}});
    expectBits<float>(krosExpOneF, {{200, INFINITY}, {-200, 0x1p-149f}});
    EXPECT_EQ(0x1p-149f, krosPowOneF(0.5f, 200));
    EXPECT_EQ(0, krosPowOneF(0.5f, 300));
}

TEST(OneValue, longDoublesKeepTheirBitsUnderACallersLowerPrecision) {
    const auto results = [] {
        return std::array{krosExpOne(709.5), krosExpOne(-700), krosSinOne(1e5), krosCosOne(-1e8), krosSinOne(1e300)};
    };
    const auto expected = results();
    // The setter returns the previous control word, so usual holds the caller's settings and
    // lowered the ones in force during the second run.
    const uint32_t usual = ps_set_cw_fpu(0, x87Precision), lowered = ps_get_cw_fpu();  // 24 bits
    const auto actual = results();
    // Puts the usual precision back and checks in the same step that the functions left the
    // lowered one in place.
    EXPECT_EQ(lowered, ps_set_cw_fpu(usual, x87Precision));
    EXPECT_EQ(expected, actual);
}

TEST(OneValue, powerOfDoubles) {
    std::mt19937_64 random(1);
    const auto between = [&](double from, double to) {
        return std::uniform_real_distribution(from, to)(random);
    };
    for (int i = 0; i < 60000; ++i) {
        const double bases[] = {between(0, 4), std::exp2(between(-1074, 1023)),
                                1 + between(-1, 2) * std::exp2(between(-50, -5))};
        // The wanted base-2 logarithm of the result comes first and y is derived from it, so
        // results spread over the whole range whatever the base: x = 4 and binary = 10 give y = 5
        // and 4^5 = 2^10.
        const double x = bases[i % 3], binary = i % 2 ? between(-1080, 1023) : std::exp2(between(-60, 9));
        // log2(1) is 0 and could not be divided by.
        if (x == 1) continue;
        const double y = binary / std::log2(x);
        const long double expected = std::pow((long double)x, (long double)y);
        const double unit = std::nextafter(double(expected), infinity) - double(expected);
        ASSERT_LE(std::fabs(krosPowOne(x, y) - expected), unit) << std::hexfloat << x << ' ' << y;
    }
    // 2^51 + 1 is odd and 2^51 + 0.5 is not whole, which matters for negative bases.
    const double special[] = {0, 1, 2, 3, 0.5, 0x1p51 + 1, 0x1p51 + 0.5, 1e300, infinity, NAN};
    for (const double x : {0.0, -0.0, 1.0, -1.0, 4.0, -4.0, -0.25, infinity, -infinity, double(NAN)})
        for (const double magnitude : special)
            for (const double y : {magnitude, -magnitude}) {
                // As a float 2^51 + 1 becomes the even 2^51, so the float result needs its own
                // expectation: -1 to this power is -1 in doubles but 1 in floats.
                const double expected = std::pow(x, y), expectedFloat = std::pow(float(x), float(y));
                // Cleared after std::pow, which may set it, so that a nonzero value below can come
                // just from the functions under test.
                errno = 0;
                for (const auto& [a, e] : {std::pair(krosPowOne(x, y), expected),
                                           std::pair(double(krosPowOneF(float(x), float(y))), expectedFloat)})
                    EXPECT_TRUE(std::isnan(e) ? std::isnan(a) : a == e && std::signbit(a) == std::signbit(e))
                        << x << ' ' << y << " gives " << a;
                EXPECT_EQ(0, errno);
            }
}

TEST(OneValue, power) {
    EXPECT_EQ(2, krosPowOne(4, 0.5));
    EXPECT_EQ(-8, krosPowOneF(-2, 3));
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        const float x = std::uniform_real_distribution(0.0f, i % 2 ? 3.0f : 1e5f)(random),
                    y = std::uniform_real_distribution(-9.0f, 9.0f)(random);
        ASSERT_FLOAT_EQ(float(std::pow(double(x), double(y))), krosPowOneF(x, y)) << x << ' ' << y;
    }
    const struct {
        // 2^-150 is half the smallest float and goes to the even 0; 1e10f is even, as are all
        // floats that large. EXPECT_EQ does not tell the zeros apart.
        float x, y, result;
    } cases[] = {{2, 10, 1024},      {2, 128, INFINITY}, {2, -150, 0},      {0.5f, -1e9f, INFINITY},
                 {1, NAN, 1},        {NAN, 0, 1},        {-0.0f, 3, -0.0f}, {0, -1, INFINITY},
                 {-INFINITY, -2, 0}, {-1, 1e10f, 1},     {0, 0.5f, 0}};
    for (const auto& [x, y, result] : cases) EXPECT_EQ(result, krosPowOneF(x, y)) << x << ' ' << y;
}
