/*
 * Checks conversion between 16-bit half floats and floats, to nearest and toward zero, by a round
 * trip of all 65536 bit patterns and by floats that lie between two halves.
 */
#include "kernels/row/half.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace q6;

static uint16_t half(float x, bool towardZero = false) {
    const Lanes<float, 8> lanes(x);
    return uint16_t((towardZero ? toHalf<true>(lanes) : toHalf<false>(lanes)).r[0][0]);
}

TEST(Half, everyHalfIsAFloatAndBack) {
    for (int bits = 0; bits < 0x10000; ++bits) {
        // Reads the last of the eight lanes, while half() reads the first.
        const float x = fromHalf(Lanes<uint16_t, 8>(uint16_t(bits))).r[1][3];
        const int exponent = bits >> 10 & 31, fraction = bits & 1023;
        if (exponent == 31 && fraction) {
            ASSERT_TRUE(std::isnan(x));
            // NaNs don't keep their bits: 0x7C01 becomes 0x7FFF to nearest and 0x7E01 toward zero.
            ASSERT_EQ(bits | 0x3FF, half(x));
            ASSERT_EQ(bits | 0x200, half(x, true));
            continue;
        }
        // For 0x3C00 this is 1024 * 2^(15 - 25) = 1; subnormals have no implied 1024 and use
        // exponent 1.
        const float magnitude = exponent == 31 ? INFINITY : std::ldexp(float(exponent ? fraction + 1024 : fraction), std::max(exponent, 1) - 25);
        ASSERT_EQ(magnitude, std::fabs(x));
        ASSERT_EQ(bits >= 0x8000, std::signbit(x));
        ASSERT_EQ(bits, half(x));
        ASSERT_EQ(bits, half(x, true));
    }
}

TEST(Half, floatsBetweenHalvesRound) {
    // 65520 lies midway between 65504 and 65536, so it becomes infinity; 2051 lies between 2050
    // and 2052 and takes the even pattern 0x6802.
    const struct { float x; int nearest, towardZero; } cases[] = {
        {65519, 0x7BFF, 0x7BFF}, {65520, 0x7C00, 0x7BFF}, {1e6f, 0x7C00, 0x7BFF}, {-INFINITY, 0xFC00, 0xFC00}, {-0.0f, 0x8000, 0x8000},
        {0x1p-25f, 0, 0}, {0x1.8p-25f, 1, 0}, {2051, 0x6802, 0x6801}, {32767, 0x7800, 0x77FF}, {4099, 0x6C01, 0x6C00}, {-32768, 0xF800, 0xF800}};
    for (const auto& [x, nearest, towardZero] : cases) {
        EXPECT_EQ(nearest, half(x)) << x;
        EXPECT_EQ(towardZero, half(x, true)) << x;
    }
}
