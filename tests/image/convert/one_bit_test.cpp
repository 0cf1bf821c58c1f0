#include <kro/convert.h>

#include "support/image.h"

using namespace test;

static bool bitOf(const Image<uint8_t>& packed, int bit, int y) { return packed.get(bit / 8, y) >> (bit % 8) & 1; }

template <class T>
void checkBoth(StatusCode (*toGray)(const uint8_t*, int, int, T*, int, Size2D, T, T),
               StatusCode (*toBin)(const T*, int, uint8_t*, int, int, Size2D, T)) {
    for (const int offset : {0, 1, 3, 7, 8, 13})
        for (int width = 1; width < 70; ++width) {
            Image<uint8_t> packed((offset % 8 + width + 7) / 8, 2);
            Image<T> gray(width, 2), expected(gray);
            packed.fillRandom(width);
            expected.fill([&](int x, int y, int) { return bitOf(packed, offset % 8 + x, y) ? T(200) : T(7); });
            ASSERT_EQ(StatusOk,
                      toGray(packed.data(), packed.step(), offset, gray.data(), gray.step(), gray.size(), 7, 200));
            ASSERT_TRUE(sameBits(gray, expected)) << offset;

            Image<uint8_t> result(packed), bits(packed);
            gray.fillRandom(width);
            result.fillRandom(offset);
            bits = result;
            const T threshold = gray.get(width / 2, 1);
            bits.fill([&](int x, int y, int) {
                int byte = 0;
                for (int bit = 8 * x, i = 0; i < 8; ++i, ++bit) {
                    const int pixel = bit - offset % 8;
                    byte |= (pixel < 0 || pixel >= width ? bitOf(result, bit, y) : gray.get(pixel, y) > threshold) << i;
                }
                return byte;
            });
            ASSERT_EQ(StatusOk,
                      toBin(gray.data(), gray.step(), result.data(), result.step(), offset, gray.size(), threshold));
            ASSERT_TRUE(sameBits(result, bits)) << offset << ", " << width;
        }
}

TEST(OneBit, bitsExpandAndPixelsPack) {
    checkBoth(kroiBinToGray_1u8u_C1R, kroiGrayToBin_8u1u_C1R);
    checkBoth(kroiBinToGray_1u16u_C1R, kroiGrayToBin_16u1u_C1R);
    checkBoth(kroiBinToGray_1u16s_C1R, kroiGrayToBin_16s1u_C1R);
    checkBoth(kroiBinToGray_1u32f_C1R, kroiGrayToBin_32f1u_C1R);
}

TEST(OneBit, nanIsNotAboveTheThreshold) {
    const float pixels[] = {std::numeric_limits<float>::quiet_NaN(), -0.0f, 1};
    uint8_t bits = 0xFF;
    EXPECT_EQ(StatusOk, kroiGrayToBin_32f1u_C1R(pixels, 12, &bits, 1, 0, {3, 1}, 0));
    EXPECT_EQ(0xFC, bits);
}

TEST(OneBit, checksPointersSizeStepsAndTheOffset) {
    uint8_t a[4] = {}, b[4] = {};
    EXPECT_EQ(StatusNullPointer, kroiBinToGray_1u8u_C1R(nullptr, 0, 0, b, 0, {0, 0}, 0, 1));
    EXPECT_EQ(StatusBadSize, kroiGrayToBin_8u1u_C1R(a, 0, b, 0, 0, {0, 1}, 1));
    EXPECT_EQ(StatusBadStep, kroiBinToGray_1u8u_C1R(a, 1, -1, b, 0, {1, 1}, 0, 1));
    EXPECT_EQ(StatusBadSize, kroiGrayToBin_8u1u_C1R(a, 1, b, 1, -1, {1, 1}, 1));
}
