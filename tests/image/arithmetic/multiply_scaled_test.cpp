/*
 * Checks products scaled back into the range of their type, a * b / maximum with the fraction cut
 * off, for two images and for an image with constants. Two overloads of check, chosen by the table
 * struct they receive, build the expected image from fraction, run the out of place form and then
 * the in place form, which overwrites one of its inputs. Further tests go through all pairs of
 * bytes, through 16-bit products around multiples of 65535, and through the order of the argument
 * checks.
 */
#include <kro/arithmetic.h>

#include "support/image.h"

using namespace test;

namespace {

template <class T> T fraction(T a, T b) { return T(uint64_t(a) * b / std::numeric_limits<T>::max()); }

template <class T> struct Images {
    int channels, written;
    StatusCode (*outOfPlace)(const T*, int, const T*, int, T*, int, Size2D);
    StatusCode (*inPlace)(const T*, int, T*, int, Size2D);
};
template <class T, class Constant> struct ByConstants {
    // For AC4 forms channels is 4 and written is 3. Constant is a plain value for one channel and
    // a pointer otherwise.
    int channels, written;
    StatusCode (*outOfPlace)(const T*, int, Constant, T*, int, Size2D);
    StatusCode (*inPlace)(Constant, T*, int, Size2D);
};

template <class T> void check(const Images<T>& tested) {
    int turn = 0;
    for (const int width : widths) {
        // The declarators are evaluated in order, so src2 sees turn already raised and gets the
        // next placement: the first width pairs placements 0 and 1.
        Image<T> src1(width, 3, tested.channels, placements[turn++ % 3]),
            src2(width, 3, tested.channels, placements[turn % 3]), dst(src1), expected(dst);
        src1.fillRandom(turn);
        src2.fillRandom(turn + 1);
        dst.fillRandom(turn + 2);
        // Returns a function for fill that multiplies the written channels and takes the others
        // from old, the image about to be overwritten. It holds references and reads the pixels
        // only when fill runs, so each fill has to come before the call that changes those pixels.
        const auto result = [&](const Image<T>& old) {
            return [&](int x, int y, int c) {
                return c < tested.written ? fraction(src1.get(x, y, c), src2.get(x, y, c)) : old.get(x, y, c);
            };
        };
        expected.fill(result(dst));
        EXPECT_EQ(StatusOk, tested.outOfPlace(src1.data(), src1.step(), src2.data(), src2.step(), dst.data(),
                                              dst.step(), dst.size()));
        EXPECT_TRUE(sameBits(dst, expected));
        expected.fill(result(src2));
        EXPECT_EQ(StatusOk, tested.inPlace(src1.data(), src1.step(), src2.data(), src2.step(), src2.size()));
        EXPECT_TRUE(sameBits(src2, expected));
    }
}

template <class T, class Constant> void check(const ByConstants<T, Constant>& tested) {
    std::mt19937 random(1);
    int turn = 0;
    for (const int width : widths) {
        Image<T> src(width, 3, tested.channels, placements[turn++ % 3]), dst(src), expected(dst);
        src.fillRandom(turn);
        dst.fillRandom(turn + 1);
        // Every third width uses the maximum as its constant, T(-1), which must leave the written
        // channels equal to the source.
        const Constants<T> constants(tested.written, [&] { return turn % 3 ? random() : T(-1); });
        const auto result = [&](const Image<T>& old) {
            return [&](int x, int y, int c) {
                return c < tested.written ? fraction(src.get(x, y, c), constants[c]) : old.get(x, y, c);
            };
        };
        expected.fill(result(dst));
        EXPECT_EQ(StatusOk, tested.outOfPlace(src.data(), src.step(), constants, dst.data(), dst.step(), dst.size()));
        EXPECT_TRUE(sameBits(dst, expected));
        expected.fill(result(src));
        EXPECT_EQ(StatusOk, tested.inPlace(constants, src.data(), src.step(), src.size()));
        EXPECT_TRUE(sameBits(src, expected));
    }
}

TEST(MultiplyScaled, everyForm) {
    check<uint8_t>({1, 1, kroiMulScale_8u_C1R, kroiMulScale_8u_C1IR});
    check<uint8_t>({3, 3, kroiMulScale_8u_C3R, kroiMulScale_8u_C3IR});
    check<uint8_t>({4, 4, kroiMulScale_8u_C4R, kroiMulScale_8u_C4IR});
    check<uint8_t>({4, 3, kroiMulScale_8u_AC4R, kroiMulScale_8u_AC4IR});
    check<uint16_t>({1, 1, kroiMulScale_16u_C1R, kroiMulScale_16u_C1IR});
    check<uint16_t>({3, 3, kroiMulScale_16u_C3R, kroiMulScale_16u_C3IR});
    check<uint16_t>({4, 4, kroiMulScale_16u_C4R, kroiMulScale_16u_C4IR});
    check<uint16_t>({4, 3, kroiMulScale_16u_AC4R, kroiMulScale_16u_AC4IR});
    check<uint8_t, uint8_t>({1, 1, kroiMulCScale_8u_C1R, kroiMulCScale_8u_C1IR});
    check<uint8_t, const uint8_t*>({3, 3, kroiMulCScale_8u_C3R, kroiMulCScale_8u_C3IR});
    check<uint8_t, const uint8_t*>({4, 4, kroiMulCScale_8u_C4R, kroiMulCScale_8u_C4IR});
    check<uint8_t, const uint8_t*>({4, 3, kroiMulCScale_8u_AC4R, kroiMulCScale_8u_AC4IR});
    check<uint16_t, uint16_t>({1, 1, kroiMulCScale_16u_C1R, kroiMulCScale_16u_C1IR});
    check<uint16_t, const uint16_t*>({3, 3, kroiMulCScale_16u_C3R, kroiMulCScale_16u_C3IR});
    check<uint16_t, const uint16_t*>({4, 4, kroiMulCScale_16u_C4R, kroiMulCScale_16u_C4IR});
    check<uint16_t, const uint16_t*>({4, 3, kroiMulCScale_16u_AC4R, kroiMulCScale_16u_AC4IR});
}

TEST(MultiplyScaled, everyPairOfBytesAndTheEdgesOfWords) {
    Image<uint8_t> row(256, 1), dst(row), expected(row);
    row.fill([](int x, int, int) { return x; });
    for (int b = 0; b < 256; ++b) {
        // One row holds the 256 values of x, so the loop over b covers the 65536 pairs of bytes.
        expected.fill([&](int x, int, int) { return x * b / 255; });
        kroiMulCScale_8u_C1R(row.data(), row.step(), uint8_t(b), dst.data(), dst.step(), row.size());
        ASSERT_TRUE(sameBits(dst, expected)) << b;
    }
    // Products just below, at and above multiples of 65535.
    const uint16_t factors[][3] = {{65535, 65535, 65535}, {65534, 1, 0}, {65535, 1, 1},         {255, 257, 1},
                                   {256, 256, 1},         {254, 258, 0}, {32768, 32768, 16384}, {65534, 65534, 65533},
                                   {4369, 30, 2},         {4369, 29, 1}, {21845, 3, 1}};
    // The third number is the expected quotient: 254 * 258 = 65532 gives 0, 255 * 257 = 65535
    // gives 1, and 4369 * 30 = 131070 is exactly twice 65535 and gives 2.
    for (const auto& f : factors) {
        // 7 is none of the expected results, so a call that writes nothing fails.
        uint16_t result = 7;
        kroiMulScale_16u_C1R(&f[0], 2, &f[1], 2, &result, 2, {1, 1});
        EXPECT_EQ(f[2], result) << f[0] << " * " << f[1];
    }
}

TEST(MultiplyScaled, checksPointersStepsAndSize) {
    // The order of the checks is not the same in all forms. With a null pointer and an empty size,
    // kroiMulScale_8u_C1R reports the pointer but kroiMulScale_8u_C3R the size.
    // kroiMulScale_8u_AC4R and kroiMulCScale_8u_C3IR report a bad step ahead of an empty size.
    uint8_t p[4] = {1, 2, 3, 4};
    EXPECT_EQ(StatusNullPointer, kroiMulScale_8u_C1R(p, 0, nullptr, 0, p, 0, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiMulScale_8u_AC4R(p, 4, p, 4, p, 0, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiMulScale_8u_C1IR(p, 4, p, 4, {1, 0}));
    EXPECT_EQ(StatusBadSize, kroiMulScale_8u_C3R(p, 0, nullptr, 0, p, 0, {1, 0}));
    EXPECT_EQ(StatusNullPointer, kroiMulScale_8u_C4R(p, 0, nullptr, 0, p, 0, {1, 1}));
    EXPECT_EQ(StatusBadStep, kroiMulScale_8u_C4IR(p, -4, p, 4, {1, 1}));
    EXPECT_EQ(StatusNullPointer, kroiMulCScale_8u_C3R(p, 0, nullptr, p, 0, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiMulCScale_8u_C3IR(p, p, 0, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiMulCScale_8u_C1IR(1, p, 4, {0, 1}));
}

}  // namespace
