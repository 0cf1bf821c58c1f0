/*
 * Checks conversions of rows between half floats and floats or shorts, and from doubles and 64-bit
 * integers to 32-bit ones. A rounding mode decides what happens to fractions, and a scale factor
 * divides by a power of two before rounding. Results out of range saturate.
 */
#include "kernels/row/rare_types.h"

#include <bit>
#include <cmath>

#include "support/rows.h"

using namespace q6;

TEST(HalfPrecision, everyNumberGoesToFloatsAndBack) {
    for (uint32_t bits = 0; bits < 65536; ++bits) {
        const Half half = {uint16_t(bits)};
        const int exponent = bits >> 10 & 31, fraction = bits & 1023;
        float value;
        krosConvert(&half, &value, 1);
        ASSERT_EQ(bits >= 0x8000, std::signbit(value));
        if (exponent == 31 && fraction) {
            // The fraction moves up 13 bits and the quiet bit is set: 1 becomes 0x7FC02000. The
            // way back is skipped, as NaNs don't return to the same bits.
            ASSERT_EQ(0x7FC00000u | fraction << 13, std::bit_cast<uint32_t>(std::fabs(value)));
            continue;
        }
        const float size = exponent ? std::ldexp(1024.0f + fraction, exponent - 25) : fraction * 0x1p-24f;
        ASSERT_EQ(exponent == 31 ? INFINITY : size, std::fabs(value));
        // A float holds any half exactly, so both modes must give back the same bits.
        for (const int mode : {RoundZero, RoundNear}) EXPECT_ROW(krosConvert(&value, dst, length, mode), Half, half);
    }
}

TEST(HalfPrecision, roundsAsAsked) {
    const float floats[] = {65519, 65520, -1e6f, 0x1p-25f, 0x1.8p-25f, 24575 * 0x1p-38f, NAN};
    EXPECT_ROW(krosConvert(floats, dst, length, RoundNear), Half, {0x7BFF}, {0x7C00}, {0xFC00}, {0}, {1}, {2},
               {0x7FFF});
    EXPECT_ROW(krosConvert(floats, dst, length, RoundZero), Half, {0x7BFF}, {0x7BFF}, {0xFBFF}, {0}, {0}, {1},
               {0x7E00});
    const int16_t shorts[] = {2051, 32767, -32768, 0};
    EXPECT_ROW(krosConvert(shorts, dst, length, RoundNear), Half, {0x6802}, {0x7800}, {0xF800}, {0});
    EXPECT_ROW(krosConvert(shorts, dst, length, RoundZero), Half, {0x6801}, {0x77FF}, {0xF800}, {0});
    const Half halves[] = {{0x3E00}, {0xC100}, {0x7BFF},
                           {0xFC00}, {0x7E00}, {1}};  // 1.5, -2.5, 65504, -infinity, NaN, 2^-24
    EXPECT_ROW(krosConvert(halves, dst, length, RoundZero, 0), int16_t, 1, -2, 32767, -32768, 0, 0);
    EXPECT_ROW(krosConvert(halves, dst, length, RoundNear, 0), int16_t, 2, -2, 32767, -32768, 0, 0);
    // 65504 / 2^16 is just under 1 and gives 1; with 17 it is just under a half and gives 0. Minus
    // infinity saturates whatever the scale.
    EXPECT_ROW(krosConvert(halves, dst, length, RoundNear, 16), int16_t, 0, 0, 1, -32768, 0, 0);
    EXPECT_ROW(krosConvert(halves, dst, length, RoundNear, 17), int16_t, 0, 0, 0, -32768, 0, 0);
    EXPECT_ROW(krosConvert(halves, dst, length, RoundNear, -24), int16_t, 32767, -32768, 32767, -32768, 0, 1);
}

TEST(WideRows, become32s) {
    // Halved, the third value lies just below 0.5. Adding 0.5 and cutting off would give 1,
    // because the sum rounds up to 1, but 0 is expected.
    const double doubles[] = {5, -7, 0x1.fffffffffffffp-1, 1e10, -INFINITY, NAN};
    EXPECT_ROW(krosConvertTo32s(doubles, dst, length, RoundZero, 1), int32_t, 2, -3, 0, INT32_MAX, INT32_MIN, 0);
    EXPECT_ROW(krosConvertTo32s(doubles, dst, length, RoundNear, 1), int32_t, 2, -4, 0, INT32_MAX, INT32_MIN, 0);
    // Halves go away from zero here, and NaN becomes INT32_MAX instead of 0.
    EXPECT_ROW(krosConvertTo32s(doubles, dst, length, RoundFinancial, 1), int32_t, 3, -4, 0, INT32_MAX, INT32_MIN,
               INT32_MAX);
    const int64_t longs[] = {5, -5, 4, INT64_MAX, INT64_MIN};
    EXPECT_ROW(krosConvertTo32s(longs, dst, length, 1), int32_t, 3, -3, 2, INT32_MAX, INT32_MIN);
    // INT64_MIN / 2^64 is exactly -0.5 and goes away from zero to -1, while INT64_MAX stays just
    // below a half.
    EXPECT_ROW(krosConvertTo32s(longs, dst, length, 64), int32_t, 0, 0, 0, 0, -1);
    // A shift count this large must be caught, since C++ does not define shifting 64 bits by 64 or
    // more.
    EXPECT_ROW(krosConvertTo32s(longs, dst, length, 1000), int32_t, 0, 0, 0, 0, 0);
}
