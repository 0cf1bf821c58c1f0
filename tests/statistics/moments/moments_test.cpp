#include <kro/moments.h>

#include <cmath>
#include <complex>

#include "support/rounding.h"
#include "support/statistics.h"

using namespace test;

struct State : Block {
    State() : Block(400) { kroiMomentInit_64f(*this, HintNone); }
};

template <class Visit> void forEachOrder(Visit visit) {
    for (int p = 0; p < 4; ++p)
        for (int q = 0; p + q < 4; ++q) visit(p, q);
}
double timesPower(double value, double base, int exponent) {
    return exponent ? timesPower(value * base, base, exponent - 1) : value;
}

template <class T> void check(int channels, StatusCode (*measure)(const T*, int, Size2D, MomentState*)) {
    const int step = std::is_same_v<T, float> && channels == 4 ? 2 : 4;
    const auto compare = [&](Image<T>& image) {
        if (std::is_same_v<T, float>)
            image.fill([&](int x, int y, int c) { return std::ldexp(image.get(x, y, c), x * 7 % 40); });
        State state;
        ASSERT_EQ(measure(image.data(), image.step(), image.size(), state), StatusOk);
        for (int c = 0; c < std::min(channels, 3); ++c)
            forEachOrder([&](int p, int q) {
                double expected = 0, moment;
                for (int y = 0; y < image.height; ++y) {
                    double sums[2] = {};
                    for (int x = 0; x < image.width; ++x)
                        sums[x < image.width / step * step ? x % 2 : 0] += timesPower(image.get(x, y, c), x, p);
                    expected += timesPower(sums[0] + sums[1], y, q);
                }
                ASSERT_EQ(kroiGetSpatialMoment_64f(state, p, q, c, {0, 0}, &moment), StatusOk);
                ASSERT_EQ(moment, expected) << "orders " << p << ", " << q;
            });
    };
    withImages<T>(channels, compare);
    const CallersRounding up(_MM_ROUND_UP);  // in which the order of long sums shows at once
    for (const int width : {176, 1441, 3400, 3843, 4107, 6901}) {
        Image<T> wide(width, 2, channels);
        compare(wide.fill([](int x, int y, int c) { return 255 - (x * x + y * c) % 5; }));
    }
}
#define CHECK(name)       \
    check(1, name##_C1R); \
    check(3, name##_C3R); \
    check(4, name##_AC4R)

TEST(Moments, OfEveryForm) {
    CHECK(kroiMoments64f_8u);
    CHECK(kroiMoments64f_16u);
    CHECK(kroiMoments64f_32f);
}

TEST(Moments, QueriesAgreeWithTheirDefinitions) {
    Image<uint8_t> image(70, 7);
    image.fillRandom(1);
    State state;
    ASSERT_TRUE(runsCleanly([&] { kroiMoments64f_8u_C1R(image.data(), image.step(), image.size(), state); }));
    const auto about = [&](double left, double top, int p, int q) {
        double sum = 0;
        forEachPixel(image.size(),
                     [&](int x, int y) { sum += timesPower(timesPower(image.get(x, y), x - left, p), y - top, q); });
        return sum;
    };
    const double mass = about(0, 0, 0, 0), x = about(0, 0, 1, 0) / mass, y = about(0, 0, 0, 1) / mass;
    forEachOrder([&](int p, int q) {
        const double scale = std::pow(mass, (p + q) / 2.0 + 1);
        double values[4];
        kroiGetSpatialMoment_64f(state, p, q, 0, {5, -3}, values);
        kroiGetNormalizedSpatialMoment_64f(state, p, q, 0, {5, -3}, values + 1);
        kroiGetCentralMoment_64f(state, p, q, 0, values + 2);
        kroiGetNormalizedCentralMoment_64f(state, p, q, 0, values + 3);
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(values[i] * (i % 2 ? scale : 1), i < 2 ? about(-5, 3, p, q) : about(x, y, p, q), 1e-3);
    });

    // The invariants are products of complex moments.
    const auto complex = [&](int p, int q) {
        std::complex<double> sum;
        forEachPixel(image.size(), [&](int i, int j) {
            const std::complex<double> z(i - x, j - y);
            sum += double(image.get(i, j)) * std::pow(z, p) * std::pow(std::conj(z), q);
        });
        return sum / std::pow(mass, (p + q) / 2.0 + 1);
    };
    const auto c12 = complex(1, 2), third = complex(3, 0) * c12 * c12 * c12;
    const double expected[] = {complex(1, 1).real(),
                               std::norm(complex(2, 0)),
                               std::norm(complex(3, 0)),
                               std::norm(c12),
                               third.real(),
                               (complex(2, 0) * c12 * c12).real(),
                               third.imag()};
    double hu[7];
    ASSERT_EQ(kroiGetHuMoments_64f(state, 0, hu), StatusOk);
    for (int i = 0; i < 7; ++i) EXPECT_NEAR(hu[i] / expected[i], 1, 1e-8) << i;
}

TEST(Moments, ProductsAreRoundedBeforeTheyAreSubtracted) {
    Image<float> image(23, 5);
    State state;
    const CallersRounding up(_MM_ROUND_UP);
    for (unsigned seed = 1; seed < 20; ++seed) {
        image.fillRandom(seed).fill([&](int x, int y, int) { return std::ldexp(image.get(x, y), x * 7 % 40); });
        kroiMoments64f_32f_C1R(image.data(), image.step(), image.size(), state);
        double m[4], central, hu[7];
        forEachOrder([&](int p, int q) {
            ASSERT_EQ(kroiGetCentralMoment_64f(state, p, q, 0, &central), StatusOk);
            traced(central);
        });
        ASSERT_EQ(kroiGetHuMoments_64f(state, 0, hu), StatusOk);
        traced(hu);
        for (int p = 0; p < 4; ++p) kroiGetSpatialMoment_64f(state, p, 0, 0, {0, 0}, m + p);
        ASSERT_EQ(kroiGetCentralMoment_64f(state, 3, 0, 0, &central), StatusOk);
        const volatile double x = m[1] * (1 / m[0]), thrice = 3 * m[2];
        EXPECT_EQ(central, (2 * x * m[1] - thrice) * x + m[3]);
    }
}

TEST(Moments, Statuses) {
    const float image[] = {1, -1};
    State state;
    Block other(400);
    double value = 77, hu[7];
    int size;
    EXPECT_EQ(kroiMomentGetStateSize_64f(HintNone, &size), StatusOk);
    EXPECT_EQ(size, 400);
    EXPECT_EQ(kroiMoments64f_32f_C1R(image, 0, {0, 1}, other), StatusRecordMismatch);
    EXPECT_EQ(kroiMoments64f_32f_C1R(image, 0, {0, 1}, state), StatusBadStep);
    EXPECT_EQ(kroiMoments64f_32f_C1R(image, 7, {0, 1}, state), StatusBadSize);
    EXPECT_EQ(kroiMoments64f_32f_C1R(image, 7, {1 << 30, 1}, state), StatusStepTooSmall);
    EXPECT_EQ(kroiGetCentralMoment_64f(state, 0, 0, 0, &value), StatusBadChannel);
    ASSERT_EQ(kroiMoments64f_32f_C1R(image, 8, {2, 1}, state), StatusOk);
    EXPECT_EQ(kroiGetCentralMoment_64f(state, 2, 2, 1, &value), StatusBadSize);
    EXPECT_EQ(kroiGetCentralMoment_64f(state, -1, 1, 0, &value), StatusBadSize);
    EXPECT_EQ(kroiGetCentralMoment_64f(state, 1, 1, 1, &value), StatusBadChannel);
    EXPECT_EQ(kroiGetCentralMoment_64f(state, 1, 1, 0, &value), StatusZeroMoment);
    EXPECT_EQ(kroiGetHuMoments_64f(state, 0, hu), StatusZeroMoment);
    EXPECT_EQ(value, 77);
    EXPECT_EQ(kroiGetNormalizedSpatialMoment_64f(state, 1, 0, 0, {0, 0}, &value), StatusZeroMoment);
    EXPECT_EQ(value, -1);
}
