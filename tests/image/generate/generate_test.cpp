#include <kro/generate.h>

#include <utility>

#include "kernels/row/one_value.h"
#include "kernels/row/vector_math/vector_math.h"
#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

#define TEST_LAYOUTS(family, flags, type, T)                        \
    TEST(family, Of##type) {                                        \
        check##family<T>(1, 1, kroi##family##_##type##_C1##flags);  \
        check##family<T>(3, 3, kroi##family##_##type##_C3##flags);  \
        check##family<T>(4, 4, kroi##family##_##type##_C4##flags);  \
        check##family<T>(4, 3, kroi##family##_##type##_AC4##flags); \
    }
#define TEST_FAMILY(family, flags)             \
    TEST_LAYOUTS(family, flags, 8u, uint8_t)   \
    TEST_LAYOUTS(family, flags, 16u, uint16_t) \
    TEST_LAYOUTS(family, flags, 16s, int16_t)  \
    TEST_LAYOUTS(family, flags, 32f, float)

constexpr Size2D sizes[] = {{1, 1}, {1, 4}, {2, 3}, {3, 3}, {5, 2}, {16, 4}, {37, 45}, {512, 3}, {2101, 3}};

// call(image) must give every colour sample valueAt(x, y, old), asked for in the order in which they lie.
template <class T>
void expectColours(Size2D size, int channels, int colours, Placement placement, auto call, auto valueAt) {
    Image<T> image(size.width, size.height, channels, placement), expected = image.fillRandom(size.width);
    expected.fill(
        [&](int x, int y, int c) { return c < colours ? T(valueAt(x, y, image.get(x, y, c))) : image.get(x, y, c); });
    ASSERT_EQ(call(image), StatusOk);
    ASSERT_TRUE(sameBits(image, expected));
}

template <class T> T asElement(float value, int roundMode) {
    if constexpr (std::is_same_v<T, float>) return value;
    else return saturated<T>(rounded(value, roundMode));
}

// With quarters, sums are exact in any order.
template <class T> void checkImageRamp(int channels, int colours, auto ramp) {
    for (const Size2D size : sizes)
        for (const RampAxis axis : {RampAxisX, RampAxisY, RampAxisXY})
            for (const auto& [offset, slope] : {std::pair(-7.5f, 0.25f), {33000.0f, -31.5f}}) {
                const auto call = [&, offset = offset, slope = slope](Image<T>& image) {
                    return ramp(image.data(), image.step() + int(sizeof(T)) - 1, size, offset, slope, axis);
                };
                const auto valueAt = [&, offset = offset, slope = slope](int x, int y, T) {
                    const int place = axis == RampAxisX ? x : axis == RampAxisY ? y : x * y;
                    return asElement<T>(place * slope + offset, axis == RampAxisX ? RoundNear : RoundFinancial);
                };
                expectColours<T>(size, channels, colours, wholeSteps[size.width % 3], call, valueAt);
            }
}
TEST_FAMILY(ImageRamp, R)

TEST(ImageRamp, SpecialValuesAndChecks) {
    for (const auto& [offset, expected] : {std::pair(0.49999997f, 1), {NAN, 0}, {INFINITY, 32767}, {-1e30f, -32768}}) {
        int16_t pixel = 5;
        kroiImageRamp_16s_C1R(&pixel, 2, {1, 1}, offset, 0, RampAxisY);
        EXPECT_EQ(pixel, expected);
    }
    uint8_t pixel = 5;
    EXPECT_EQ(kroiImageRamp_8u_C1R(nullptr, 0, {0, 1}, 0, 0, RampAxisX), StatusNullPointer);
    EXPECT_EQ(kroiImageRamp_8u_C1R(&pixel, 0, {0, 1}, 0, 0, RampAxisX), StatusBadStep);
    EXPECT_EQ(kroiImageJaehne_8u_C1R(&pixel, 1, {1, 0}), StatusBadSize);
    EXPECT_EQ(kroiImageRamp_8u_C1R(&pixel, 1, {1, 1}, 0, 0, RampAxis(3)), StatusOk);
    EXPECT_EQ(pixel, 5);
}

// Where sums and phases of single precision have lost their way.
TEST(Generators, AreRightInWideImages) {
    constexpr Size2D size = {30001, 301};
    const float slope = 65535.0f / size.width;
    Image<uint16_t> ramp(size.width, 1), ramp4(size.width, 1, 4);
    kroiImageRamp_16u_C1R(ramp.data(), ramp.step(), ramp.size(), 0, slope, RampAxisX);
    kroiImageRamp_16u_AC4R(ramp4.data(), ramp4.step(), ramp4.size(), 0, slope, RampAxisX);
    Image<float> floats(size.width, 1), rings(size.width, size.height);
    kroiImageRamp_32f_C1R(floats.data(), floats.step(), floats.size(), 0, slope, RampAxisX);
    kroiImageJaehne_32f_C1R(rings.data(), rings.step(), size);
    for (int x = 0; x < size.width; ++x) {
        ASSERT_NEAR(ramp.get(x, 0), double(slope) * x, 0.501);
        ASSERT_NEAR(ramp4.get(x, 0, 2), double(slope) * x, 0.55);
        ASSERT_NEAR(floats.get(x, 0), double(slope) * x, 0.004);
        const double dx = x - size.width / 2, turns = dx * dx / (4 * size.height);
        ASSERT_NEAR(rings.get(x, size.height / 2), 0.5 + 0.5 * std::sin(2 * M_PI * (turns - std::floor(turns))), 1e-5);
    }
}

template <class T> void checkImageJaehne(int channels, int colours, auto rings) {
    const float amplitude = sizeof(T) == 4 ? 0.5f : sizeof(T) == 1 ? 128 : std::is_signed_v<T> ? 16384 : 32768;
    for (const Size2D size : sizes) {
        const auto call = [&](Image<T>& image) {
            return rings(image.data(), image.step(), size);
        };
        expectColours<T>(size, channels, colours, odd, call, [&](int x, int y, T) {
            const float dx = x - (size.width - 1) * 0.5f, dy = y - (size.height - 1) * 0.5f;
            float wave = (dx * dx + dy * dy) * 3.14159274f / (2 * size.height);
            const uint64_t turn = 16 * size.height, twiceX = 2 * x - size.width + 1, twiceY = 2 * y - size.height + 1;
            if (size.width > 500)  // whole turns are left out
                wave = int32_t(((twiceX * twiceX + twiceY * twiceY) % turn << 32) / turn) * float(M_PI * 0x1p-31);
            q6::krosSin(&wave, &wave, 1);
            return asElement<T>(wave * amplitude + (amplitude == 16384 ? 0 : amplitude), RoundNear);
        });
    }
}
TEST_FAMILY(ImageJaehne, R)

TEST(ImageJaehne, KnownImage) {
    std::vector<uint8_t> image(9);
    kroiImageJaehne_8u_C1R(image.data(), 3, {3, 3});
    EXPECT_EQ(image, std::vector<uint8_t>({239, 192, 239, 192, 128, 192, 239, 192, 239}));
}

TEST(ImageJaehne, IsRoundedToNearest) {
    for (const Size2D size : {Size2D{640, 480}, Size2D{1000, 7}, Size2D{3, 800}, Size2D{90, 90}}) {
        Image<uint16_t> rings(size.width, size.height);
        kroiImageJaehne_16u_C1R(rings.data(), rings.step(), size);
        for (int y = 0; y < size.height; ++y)
            for (int x = 0; x < size.width; ++x) {
                const int dx = 2 * x - size.width + 1, dy = 2 * y - size.height + 1, turn = 16 * size.height;
                const double wave = std::sin(2 * M_PI * ((dx * dx + dy * dy) % turn) / turn);
                ASSERT_NEAR(rings.get(x, y), std::min(32768 + 32768 * wave, 65535.0), 0.51) << x << ", " << y;
            }
    }
}

// ---- Noise

struct Sequence {
    uint32_t z1, z2 = 69069 * z1 + 1013904243, z3 = 69069 * z2 + 1013904243, borrow = 1, congruential = 1131199209;

    int32_t next() {
        const uint32_t difference = z2 - z3 - borrow;
        borrow = int32_t(difference) < 0;
        z3 = std::exchange(z2, std::exchange(z1, difference - 18 * borrow));
        congruential = 69069 * congruential + 1013904243;
        return int32_t(z1 + congruential);
    }
};

template <class T> T plus(T sample, double noise, int roundMode) {
    if constexpr (std::is_same_v<T, float>) return sample + float(noise);
    else return saturated<T>(sample + rounded(noise, roundMode));
}

template <class T> void checkAddRandUniform(int channels, int colours, auto addNoise) {
    const T low = T(std::is_signed_v<T> ? -3000.1 : 3), high = T(sizeof(T) == 1 ? 90 : 20000.7);
    for (const Size2D size : sizes) {
        uint32_t seed = 1 - size.width;
        Sequence sequence = {seed};
        const auto call = [&](Image<T>& image) {
            return addNoise(image.data(), image.step(), size, low, high, &seed);
        };
        expectColours<T>(size, channels, colours, odd, call, [&](int, int, T old) {
            return plus(old, sequence.next() * ((high - low) * 2.3283064365387e-10) + (low + high) * 0.5, RoundNear);
        });
        EXPECT_EQ(seed, sequence.z1);
    }
}
TEST_FAMILY(AddRandUniform, IR)

template <class T> void checkAddRandGauss(int channels, int colours, auto addNoise) {
    const T mean = T(std::is_signed_v<T> ? -30.1 : 3), deviation = T(sizeof(T) == 1 ? 40 : 9000.7);
    for (const Size2D size : sizes) {
        uint32_t seed = 1 - size.width;
        Sequence sequence = {seed};
        std::vector<double> waiting;
        const auto call = [&](Image<T>& image) {
            return addNoise(image.data(), image.step(), size, mean, deviation, &seed);
        };
        expectColours<T>(size, channels, colours, odd, call, [&](int, int, T old) {
            while (waiting.empty()) {
                const double u1 = sequence.next() * 4.656612873077e-10, u2 = sequence.next() * 4.656612873077e-10;
                const double q = u1 * u1 + u2 * u2;
                if (q >= 1 || q == 0) continue;
                const double f = std::sqrt(q6::krosLogOne(q) * -2 / q);
                waiting = {u2 * deviation * f + mean, u1 * deviation * f + mean};
            }
            const double noise = waiting.back();
            waiting.pop_back();
            return plus(old, noise, RoundZero);
        });
        EXPECT_EQ(seed, sequence.z1);
    }
}
TEST_FAMILY(AddRandGauss, IR)

TEST(AddRandGauss, FactorsAreThoseOfOneLogarithm) {
    std::vector<double> values;
    std::mt19937_64 random(1);
    for (int i = 0; i < 20000; ++i)
        values.push_back(std::ldexp(double(random() | 1), -64 - int(random() % 2 * (random() % 60))));
    for (int i = 128; i < 256; ++i) {  // where two entries of the table meet
        const double border = 256 / (i + 0.5), below = std::nextafter(border, 0), above = std::nextafter(border, 2);
        values.insert(values.end(), {below, border, above, std::nextafter(above, 2)});
    }
    std::vector<double> factors(values.size());
    q6::squaredPolarFactors(values.data(), factors.data(), int64_t(values.size()));
    for (size_t i = 0; i < values.size(); ++i) ASSERT_EQ(factors[i], q6::krosLogOne(values[i]) * -2 / values[i]);
}

TEST(Noise, ChecksArgumentsInOrder) {
    uint8_t pixel[4] = {};
    uint32_t seed = 7;
    EXPECT_EQ(kroiAddRandUniform_8u_C3IR(nullptr, 0, {0, 1}, 0, 1, &seed), StatusBadSize);
    EXPECT_EQ(kroiAddRandGauss_8u_C4IR(nullptr, 0, {1, 0}, 0, 1, &seed), StatusNullPointer);
    EXPECT_EQ(kroiAddRandUniform_8u_AC4IR(pixel, 0, {0, 1}, 0, 1, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiAddRandGauss_8u_C1IR(pixel, 0, {1, 0}, 0, 1, &seed), StatusBadSize);
    EXPECT_EQ(kroiAddRandGauss_8u_C1IR(pixel, 0, {1, 1}, 0, 1, &seed), StatusBadStep);
    EXPECT_EQ(seed, 7u);
}

TEST(Generators, RunCleanly) {
    Image<float> image(7, 3, 3, wholeSteps[1]);
    uint32_t seed = 1;
    EXPECT_TRUE(runsCleanly([&] {
        kroiImageRamp_32f_C3R(image.data(), image.step(), image.size(), 1, 2, RampAxisXY);
        kroiImageJaehne_32f_C3R(image.data(), image.step(), image.size());
        kroiAddRandUniform_32f_C3IR(image.data(), image.step(), image.size(), 0, 1, &seed);
        kroiAddRandGauss_32f_C3IR(image.data(), image.step(), {7, 2}, 0, 1, &seed);
    }));
}

}  // namespace
