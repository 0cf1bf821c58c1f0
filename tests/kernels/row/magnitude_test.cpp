/*
 * Checks the square root of re² + im² for rows of complex numbers, given either interleaved or as
 * two separate rows. Floats must match the scalar formula bit by bit. Integer results are divided
 * by two to the power of the scale factor, rounded to nearest and saturated.
 */
#include "kernels/row/magnitude.h"

#include <algorithm>
#include <cmath>

#include "support/image.h"
#include "support/rows.h"

using namespace test;
using q6::krosMagnitude;

TEST(Magnitude, floats) {
    for (const int width : widths) {
        Image<float> re(width, 1), im(width, 1), dst(width, 1), expected(width, 1), both(2 * width, 1);
        re.fillRandom(width);
        im.fillRandom(width + 1);
        both.fill([&](int x, int, int) { return (x % 2 ? im : re).get(x / 2, 0); });
        expected.fill(
            [&](int x, int, int) { return std::sqrt(re.get(x, 0) * re.get(x, 0) + im.get(x, 0) * im.get(x, 0)); });
        EXPECT_EQ(StatusOk, krosMagnitude((const Complex32f*)both.data(), dst.data(), width));
        EXPECT_TRUE(sameBits(dst, expected));
        // The result replaces im, so the expected row and the interleaved copy are made before.
        EXPECT_EQ(StatusOk, krosMagnitude(re.data(), im.data(), im.data(), width));
        EXPECT_TRUE(sameBits(im, expected));
    }
}

TEST(Magnitude, integersAreTheNearestAndSaturate) {
    for (const int width : widths)
        for (const int size : {50, 3000, 32767}) {
            Image<int16_t> re(width, 1), im(width, 1), dst(width, 1), expected(width, 1);
            re.fillRandom(width).fill([&](int x, int, int) { return re.get(x, 0) % size; });
            im.fillRandom(width + 1).fill([&](int x, int, int) { return im.get(x, 0) % size; });
            // The largest possible magnitude, about 46341, goes beyond int16_t and must become
            // 32767.
            re.set(0, 0, 0, -32768);
            im.set(0, 0, 0, -32768);
            expected.fill([&](int x, int, int) {
                // No ties can occur here, as the root of a whole number is never a whole number
                // and a half.
                return std::min(32767.0, std::nearbyint(std::hypot(re.get(x, 0), im.get(x, 0))));
            });
            EXPECT_EQ(StatusOk, krosMagnitude(re.data(), im.data(), dst.data(), width));
            EXPECT_TRUE(sameBits(dst, expected));
        }
}

TEST(Magnitude, checksPointersThenLength) {
    float x = 1;
    EXPECT_EQ(StatusNullPointer, krosMagnitude(&x, nullptr, &x, 0));
    EXPECT_EQ(StatusBadSize, krosMagnitude(&x, &x, &x, 0));
}

TEST(Magnitude, integersWithAScaleFactor) {
    const int16_t re[] = {3, 3, -32768, -32768, 0}, im[] = {4, 0, -32768, 0, 0};
    // Ties show up with scaling: 5 / 2 = 2.5 and 3 / 2 = 1.5 both give 2.
    EXPECT_ROW(krosMagnitude(re, im, dst, length, 1), int16_t, 2, 2, 23170, 16384, 0);
    // 46341 / 65536 is about 0.71 and gives 1, but 32768 / 65536 is exactly a half and gives 0.
    EXPECT_ROW(krosMagnitude(re, im, dst, length, 16), int16_t, 0, 0, 1, 0, 0);
    EXPECT_ROW(krosMagnitude(re, im, dst, length, INT32_MIN), int16_t, 32767, 32767, 32767, 32767, 0);
    const Complex16s shorts[] = {{3, 4}, {-32768, -32768}, {0, 0}};
    EXPECT_ROW(krosMagnitude(shorts, dst, length, -1), int16_t, 10, 32767, 0);
    EXPECT_ROW(krosMagnitude(shorts, dst, length), float, 5, std::sqrt(0x1p31f), 0);
    const Complex32s longs[] = {{3, -4}, {INT32_MIN, INT32_MIN}};
    EXPECT_ROW(krosMagnitude(longs, dst, length, 0), int32_t, 5, INT32_MAX);
    // The magnitude 2^31 * sqrt(2) exceeds int32_t, yet its half fits, so saturation must come
    // after scaling.
    EXPECT_ROW(krosMagnitude(longs, dst, length, 1), int32_t, 2, 1518500250);
}
