// The three accuracies of the vector mathematics: known bits, and the error that each one may make.
#include "kernels/row/vector_math/accuracy.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "frame/float_environment.h"
#include "kernels/row/vector_math/exponential.h"
#include "kernels/row/vector_math/quadrant.h"
#include "kernels/row/vector_math/special_angle.h"
#include "support/image.h"
#include "support/rounding.h"

using namespace q6;

namespace {

using Table = AccuracyTable<const float*, float*>;
constexpr VecMathAccuracy accuracies[] = {LA, HA, EP};

float bits(uint32_t pattern) { return std::bit_cast<float>(pattern); }
uint32_t bitsOf(float value) { return std::bit_cast<uint32_t>(value); }
uint64_t bitsOf(double value) { return std::bit_cast<uint64_t>(value); }

template <class T> double unitsOff(T value, long double exact) {
    const long double unit = std::ldexp(1.0L, std::ilogb(exact) - std::numeric_limits<T>::digits + 1);
    return double(std::fabs(value - exact) / unit);
}

template <class T> std::vector<T> randomValues(double from, double to, unsigned seed = 1) {
    std::mt19937_64 random(seed);
    std::vector<T> values(20003);
    for (T& value : values) value = T(std::uniform_real_distribution(from, to)(random));
    return values;
}

// Of both signs and all magnitudes from 2^least on.
std::vector<double> largeValues(int least) {
    std::vector<double> values = randomValues<double>(1, 2);
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = std::ldexp(i % 7 ? values[i] : -values[i], least + int(i % (1024 - least)));
    return values;
}

template <int which> constexpr Table oneOfBoth() {
    constexpr auto kernel = []<VecMathAccuracy accuracy>(std::integral_constant<VecMathAccuracy, accuracy>) {
        return +[](const float* src, float* dst, int64_t length) {
            std::vector<float> other(size_t(length) + 1);
            return sinCosByAccuracy[accuracy](src, which ? other.data() : dst, which ? dst : other.data(), length);
        };
    };
    return {kernel(std::integral_constant<VecMathAccuracy, LA>()),
            kernel(std::integral_constant<VecMathAccuracy, HA>()),
            kernel(std::integral_constant<VecMathAccuracy, EP>())};
}
constexpr Table sineOfBoth = oneOfBoth<0>(), cosineOfBoth = oneOfBoth<1>();
const Table &exponentials = expByAccuracy, &logarithms = lnByAccuracy, &sines = sinByAccuracy, &cosines = cosByAccuracy;

TEST(Accuracies, giveKnownBits) {
    constexpr uint32_t one = 0x3F800000, invalid = 0xFFC00000;
    const struct {
        const Table& table;
        float x;
        uint32_t results[3];
        StatusCode status = StatusOk;
    } cases[] = {{exponentials, 1, {0x402DF855, 0x402DF854, 0x402DF778}},
                 {exponentials, -1, {0x3EBC5AB3, 0x3EBC5AB2, 0x3EBC5A25}},
                 {exponentials, 10, {0x46AC14F0, 0x46AC14EE, 0x46AC1502}},
                 {exponentials, bits(0x42AEAC50), {0x7E80001B, 0x7E80001A, 0x7E80001B}},
                 {exponentials, bits(0x42B17217), {0x7F7FFF86, 0x7F7FFF84, 0x7F7FFF86}},
                 {exponentials, bits(0x42B17218), {0x7F800000, 0x7F800000, 0x7F800000}, WarningOverflow},
                 {exponentials, bits(0xC2AEAC4F), {0x00800026, 0x00800026, 0x0080002C}},
                 {exponentials, bits(0xC2AEAC50), {0x007FFFE7, 0x007FFFE6, 0x007FFFE7}, WarningUnderflow},
                 {exponentials, bits(0xC2CFF1B4), {1, 1, 1}, WarningUnderflow},
                 {exponentials, -INFINITY, {0, 0, 0}},
                 {logarithms, 2, {0x3F317218, 0x3F317218, 0x3F317218}},
                 {logarithms, -0.0f, {0xFF800000, 0xFF800000, 0xFF800000}, WarningSingularity},
                 {logarithms, -1, {invalid, invalid, invalid}, WarningDomain},
                 {sines, 1, {0x3F576AA4, 0x3F576AA4, 0x3F576F3A}},
                 {sines, -10000, {0x3E9C797D, 0x3E9C797D, 0x3E9C7778}},
                 {cosines, 0x1p-25f, {one, one, one}},
                 {cosines, 0x1p-24f, {0x3F7FFFFF, one, 0x3F7FFFD3}},
                 {cosines, 1, {0x3F0A5140, 0x3F0A5141, 0x3F0A534C}},
                 {cosines, 10000, {0xBF73C074, 0xBF73C074, 0xBF73BB58}},
                 {cosines, bits(0x461C4001), {0xBF73ACDD, 0xBF73ACDD, 0xBF73ACDD}},
                 {cosines, INFINITY, {invalid, invalid, invalid}, WarningDomain},
                 {sineOfBoth, 1, {0x3F576AA4, 0x3F576AA4, 0x3F576F3A}},
                 {sineOfBoth, 0x1p-126f, {0x00800000, 0x00800000, 0x007FFC3E}},
                 {cosineOfBoth, 1, {0x3F0A5140, 0x3F0A5141, 0x3F0A534D}},
                 {cosineOfBoth, 0x1p-126f, {0x3F7FFFFF, one, 0x3F7FFFE2}},
                 {cosineOfBoth, 10000, {0xBF73C074, 0xBF73C074, 0xBF73BB60}}};
    for (const auto& each : cases)
        for (const VecMathAccuracy accuracy : accuracies) {
            float y = 0;
            EXPECT_EQ(each.status, each.table[accuracy](&each.x, &y, 1));
            EXPECT_EQ(each.results[accuracy], bitsOf(y)) << "case " << &each - cases << ", accuracy " << accuracy;
        }
}

constexpr double mostUnits[] = {4, 1, 4096};

TEST(Accuracies, keepTheirErrors) {
    const struct {
        const Table& table;
        double (*exact)(double);
        double from, to;
    } cases[] = {{exponentials, std::exp, -87, 88.7}, {logarithms, std::log, 0.01, 3},
                 {logarithms, std::log, 1, 1e30},     {sines, std::sin, -100, 100},
                 {cosines, std::cos, -100, 100},      {sineOfBoth, std::sin, -100, 100},
                 {cosineOfBoth, std::cos, -100, 100}};
    for (const auto& each : cases)
        for (const VecMathAccuracy accuracy : accuracies) {
            const std::vector<float> x = randomValues<float>(each.from, each.to);
            std::vector<float> y = x;
            EXPECT_EQ(StatusOk, each.table[accuracy](y.data(), y.data(), int64_t(y.size())));
            for (size_t i = 0; i < x.size(); ++i)
                ASSERT_LE(unitsOff(y[i], each.exact(x[i])), mostUnits[accuracy])
                    << "case " << &each - cases << " at " << x[i];
        }
}

TEST(Accuracies, arctangents) {
    std::vector<float> y = randomValues<float>(-5, 5, 1), x = randomValues<float>(-5, 5, 2), angles(x.size());
    const float ys[] = {1, 0.5f, 0x1p-125f, -0.0f}, xs[] = {1, 3, 1, -1};
    std::copy_n(ys, 4, y.begin());
    std::copy_n(xs, 4, x.begin());
    for (const VecMathAccuracy accuracy : {LA, EP, HA}) {
        EXPECT_EQ(StatusOk, atan2ByAccuracy[accuracy](y.data(), x.data(), angles.data(), int64_t(x.size())));
        for (size_t i = 0; i < x.size(); ++i)
            ASSERT_LE(unitsOff(angles[i], std::atan2(double(y[i]), double(x[i]))), mostUnits[accuracy])
                << y[i] << " / " << x[i];
    }
    EXPECT_EQ(0x3F490FDBu, bitsOf(angles[0]));
    EXPECT_EQ(0x3E291CBCu, bitsOf(angles[1]));
}

// Every direction of the table and the ratios beyond it, at both ends of the range of floats.
TEST(Accuracies, specialArctangentsAreTheNearestFloats) {
    const std::vector<float> ys = randomValues<float>(-2, 2, 1), xs = randomValues<float>(-2, 2, 2);
    for (size_t i = 0; i < ys.size(); ++i) {
        const int steepness = int(i % 161) - 80, greater = i % 2 ? 126 : std::abs(steepness) - 135;
        const float y = std::ldexp(ys[i], greater + std::min(steepness, 0));
        const float x = std::ldexp(xs[i], greater - std::max(steepness, 0));
        ASSERT_EQ(bitsOf(float(std::atan2((long double)y, (long double)x))), bitsOf(vectorMath::angleOfAny(y, x)))
            << y << " / " << x;
    }
}

TEST(Accuracies, cosinesOfDoubles) {
    const auto cosinesOf = [](VecMathAccuracy accuracy, std::vector<double> values) {
        EXPECT_EQ(StatusOk, doubleCosByAccuracy[accuracy](values.data(), values.data(), int64_t(values.size())));
        return values;
    };
    for (const auto& x : {randomValues<double>(-7, 7), randomValues<double>(-2e5, 2e5), largeValues(24)}) {
        const auto plain = cosinesOf(LA, x), accurate = cosinesOf(HA, x), rough = cosinesOf(EP, x);
        for (size_t i = 0; i < x.size(); ++i) {
            const long double exact = std::cos((long double)x[i]);
            ASSERT_LE(unitsOff(accurate[i], exact), 0.51) << x[i];
            if (std::fabs(x[i]) < 0x1p23) {
                ASSERT_LE(unitsOff(plain[i], exact), 3.5) << x[i];
                ASSERT_NEAR(double(exact), rough[i], 7e-9) << x[i];
            } else {
                ASSERT_EQ(accurate[i], plain[i]) << x[i];
                ASSERT_LE(unitsOff(rough[i], exact), 3) << x[i];
            }
        }
    }
    for (const auto kernel : doubleCosByAccuracy) {
        double values[] = {-INFINITY, std::bit_cast<double>(0xFFF0000000000123), -0.0};
        EXPECT_EQ(WarningDomain, kernel(values, values, 3));
        EXPECT_EQ(0xFFF8000000000000, bitsOf(values[0]));
        EXPECT_EQ(0xFFF8000000000123, bitsOf(values[1]));
        EXPECT_EQ(1, values[2]);
    }
}

TEST(Accuracies, roughCosinesOfSmallerArguments) {
    EXPECT_EQ(1, vectorMath::roughCosine(1e-300));
    for (const double limit : {7.0, 0x1p18})
        for (const double x : randomValues<double>(-limit, limit))
            ASSERT_LE(unitsOff(vectorMath::roughCosine(x), std::cos((long double)x)), 3) << x;
}

TEST(Accuracies, quadrantsOfAllMagnitudes) {
    for (const double x : largeValues(0)) {
        const auto [quadrant, head, tail] = vectorMath::reduceToQuadrant(x);
        const long double sine = quadrant % 2 ? -std::cos((long double)x) : std::sin((long double)x);
        const long double rest = std::asin(quadrant < 2 ? sine : -sine);
        ASSERT_LE(std::fabs(head), 0.7854) << x;
        ASSERT_LE(std::fabs((rest - head - tail) / rest), 0x1p-60L) << x;
    }
}

TEST(Accuracies, checkTheLengthFirstAndClearTheX87Flags) {
    float x = 1;
    for (const Table& table : {exponentials, logarithms, sines, cosines})
        for (const auto kernel : table) {
            volatile long double zero = 0, infinite = 1 / zero;
            EXPECT_TRUE(infinite > 0);
            EXPECT_EQ(StatusBadSize, kernel(nullptr, nullptr, 0));
            EXPECT_EQ(StatusNullPointer, kernel(&x, nullptr, 1));
            EXPECT_NE(0u, ps_get_sw_fpu() & exceptionFlags);
            kernel(&x, &x, 1);
            EXPECT_EQ(0u, ps_get_sw_fpu() & exceptionFlags);
        }
}

TEST(Accuracies, exponentialsOfAnyLanes) {
    const float floats[] = {88.8f, -87.5f, -1, bits(0x7FA00000)};
    const uint32_t results[] = {0x7F800000, 0x006CB2BC, 0x3EBC5AB3, 0x7FE00000};
    for (int i = 0; i < 4; ++i) EXPECT_EQ(results[i], bitsOf(exponentialOfAny(Lanes<float, 4>::load(floats)).get(i)));
    const std::pair<double, uint64_t> cases[] = {{709.782712893384, 0x7FEFFFFFFFFFFF2A},
                                                 {709.79, 0x7FF0000000000000},
                                                 {-708.3964185322641, 0x001000000000007C},
                                                 {std::nextafter(-708.3964185322641, -1000), 0x000FFFFFFFFFFE7C},
                                                 {-720, 0x0000000993B4DC95},
                                                 {-745.1332191019411, 1},
                                                 {-INFINITY, 0}};
    for (const auto& [x, result] : cases) {
        const double both[] = {1, x};
        const auto y = exponentialOfAny(Lanes<double, 2>::load(both));
        EXPECT_EQ(0x4005BF0A8B14576Au, bitsOf(y.get(0)));
        EXPECT_EQ(result, bitsOf(y.get(1))) << x;
    }
}

TEST(Accuracies, exponentialsThatAreLostAreZeroInEveryMode) {
    const float lost[] = {bits(0xC2CFF1B5), -104, -1e30f, -INFINITY};
    test::inEveryRounding([&] {
        const auto y = exponentialOfAny(Lanes<float, 4>::load(lost));
        for (int i = 0; i < 4; ++i) EXPECT_EQ(0u, bitsOf(y.get(i))) << lost[i];
    });
}

}  // namespace
