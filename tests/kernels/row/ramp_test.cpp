/*
 * Checks rows that start at an offset and rise by a constant slope, for integers, floats and
 * doubles. Integer elements are rounded and saturated; float elements must match a scalar model of
 * the order of additions, as their last bits depend on it.
 */
#include <algorithm>

#include "kernels/row/ramp.h"

#include "support/image.h"
#include "support/rows.h"

using namespace test;
using q6::krosVectorSlope;

template <class T> std::vector<int> ramp(int length, float offset, float slope) {
    alignas(16) T row[301];
    // A guard behind the row: it must survive the call, and it limits length to 300.
    row[length] = 77;
    EXPECT_EQ(StatusOk, krosVectorSlope(row, length, offset, slope));
    EXPECT_EQ(77, row[length]);
    return std::vector<int>(row, row + length);
}

TEST(Ramp, integersAreRoundedAndSaturated) {
    EXPECT_EQ((std::vector<int>{3, 3}), ramp<uint8_t>(2, 2.5f, 0));  // a constant rounds halves away from zero
    EXPECT_EQ((std::vector<int>{0, 0}), ramp<uint8_t>(2, -0.7f, 0));
    EXPECT_EQ((std::vector<int>{32767}), ramp<int16_t>(1, 40000, 0));
    // With a slope, halves go to even instead: 0.5, 1.5, 2.5, 3.5 and 4.5 give 0, 2, 2, 4 and 4.
    EXPECT_EQ((std::vector<int>{0, 2, 2, 4, 4}), ramp<uint8_t>(5, 0.5f, 1));
    const std::vector<int> up = ramp<uint8_t>(300, -10, 1), down = ramp<int16_t>(100, 0, -1000),
                           wide = ramp<uint16_t>(300, 65000, 2);
    for (int i = 0; i < 300; ++i) EXPECT_EQ(std::clamp(i - 10, 0, 255), up[i]);
    for (int i = 0; i < 100; ++i) EXPECT_EQ(std::max(-1000 * i, -32768), down[i]);
    for (int i = 0; i < 300; ++i) EXPECT_EQ(std::min(65000 + 2 * i, 65535), wide[i]);
}

TEST(Ramp, steepAndFarOnesSaturateBehindTheFirstElement) {
    EXPECT_EQ((std::vector<int>{100, 255, 255}), ramp<uint8_t>(3, 100, 1e10f));
    EXPECT_EQ((std::vector<int>{100, 0, 0}), ramp<uint8_t>(3, 100, -3e38f));
    EXPECT_EQ((std::vector<int>{-5, -32768, -32768}), ramp<int16_t>(3, -5, -1e12f));
    EXPECT_EQ((std::vector<int>{65535, 65535, 65535}), ramp<uint16_t>(3, 65535, 1e10f));
    // 3e9 does not even fit a 32-bit integer, but must still end at 255 and not wrap or turn
    // negative on the way.
    EXPECT_EQ((std::vector<int>{255, 255}), ramp<uint8_t>(2, 3e9f, 1e-40f));
    EXPECT_EQ((std::vector<int>{-32768, -32768}), ramp<int16_t>(2, -3e38f, 1));
}

// One sum after the other: single ones up to the boundary, then sixteen side by side, then single ones again.
TEST(Ramp, floatsAreAddedUpInOneOrder) {
    const float offset = 0.1f, slope = 0.7f;
    for (const int shift : {0, 3, 1})
        for (const int length : {1, 16, 17, 35}) {
            alignas(16) float row[40];
            EXPECT_EQ(StatusOk, krosVectorSlope(row + shift, length, offset, slope));
            float rise[4] = {0, slope, 2 * slope, 3 * slope}, lanes[16];
            int i = 0;
            // Single steps last until the address is a multiple of 16 bytes: none for shift 0, one
            // for shift 3 and up to three for shift 1.
            for (; i < length && (i + shift) % 4 != 0; ++i) {
                EXPECT_EQ(rise[0] + offset, row[shift + i]);
                for (float& each : rise) each += slope;
            }
            // Sets up the sixteen sums as four groups of four; the rise grows by 4 * slope between
            // groups, and the offset is added last.
            for (int k = 0; k < 16; ++k) {
                lanes[k] = rise[k % 4] + offset;
                rise[k % 4] += 4 * slope;
            }
            const int whole = (length - i) / 16;
            for (int k = 0; i < length; ++i, ++k) {
                // Behind the last whole block the row goes on from lane 0, which by then has moved
                // 16 * slope per block. Shift 3 and length 35 make 1 single element, 2 blocks and
                // 2 single ones.
                EXPECT_EQ(lanes[k / 16 < whole ? k % 16 : 0], row[shift + i])
                    << i << " of " << length << " from " << shift;
                lanes[k / 16 < whole ? k % 16 : 0] += k / 16 < whole ? 16 * slope : slope;
            }
        }
}

TEST(Ramp, checksPointerThenLength) {
    float value = 5;
    EXPECT_EQ(StatusNullPointer, krosVectorSlope<float>(nullptr, 0, 0, 1));
    EXPECT_EQ(StatusBadSize, krosVectorSlope(&value, 0, 0, 1));
    EXPECT_EQ(5, value);
}

TEST(Ramp, inDoubles) {
    EXPECT_ROW(q6::krosVectorSlopeInDoubles(dst, length, 0.5, 1), int32_t, 0, 2, 2, 4, 4, 6, 6, 8, 8, 10, 10, 12, 12);
    // The second element is -1 + 2147483649 = 2^31, beyond int32_t but valid here; the third would
    // be 2^32 + 1 and saturates.
    EXPECT_ROW(q6::krosVectorSlopeInDoubles(dst, length, -1, 2147483649.0), uint32_t, 0, 0x80000000, UINT32_MAX);
    for (const int shift : {0, 8, 3}) {
        test::Image<double> row(21, 1, 1, {shift, 0}), expected(row);
        EXPECT_EQ(StatusOk, q6::krosVectorSlopeInDoubles(row.data(), 21, 1e12, -0.25));
        // These values are exact in doubles, so the order of additions can't show.
        EXPECT_TRUE(test::sameBits(row, expected.fill([](int x, int, int) { return 1e12 - 0.25 * x; })));
    }
}
