/*
 * Checks that transposing moves source pixel (y, x) to (x, y), for many shapes, element types and
 * channel counts. Squares are also transposed in place. Further tests use images of several
 * megabytes, rows a power of two apart, negative steps that turn the transpose into a rotation,
 * and complex elements. The size passed is the source's, unlike that of the diagonal mirrors.
 */
#include <kro/mirror.h>

#include "support/image.h"

using namespace test;

// Neighbours such as 8 and 9 or 64 and 65 try whole blocks as well as one leftover row or column.
// The eleven sides make 121 shapes for each placement.
inline constexpr int sides[] = {1, 2, 3, 5, 8, 9, 16, 19, 64, 65, 140};

template <class T> void checkTranspose(int channels, StatusCode (*transpose)(const T*, int, T*, int, Size2D)) {
    for (const Placement placement : placements)
        for (const int width : sides)
            for (const int height : sides) {
                Image<T> src(width, height, channels, placement), dst(height, width, channels, placement);
                Image<T> expected(dst);
                src.fillRandom(width);
                EXPECT_EQ(StatusOk, transpose(src.data(), src.step(), dst.data(), dst.step(), src.size()));
                ASSERT_TRUE(sameBits(dst, expected.fill([&](int x, int y, int c) { return src.get(y, x, c); })));
            }
}

template <class T> void checkInPlace(int channels, StatusCode (*transpose)(T*, int, Size2D)) {
    for (const Placement placement : placements)
        for (const int side : sides) {
            Image<T> image(side, side, channels, placement), expected(image);
            image.fillRandom(side);
            // The model reads the image before the call below overwrites it.
            expected.fill([&](int x, int y, int c) { return image.get(y, x, c); });
            EXPECT_EQ(StatusOk, transpose(image.data(), image.step(), image.size()));
            ASSERT_TRUE(sameBits(image, expected)) << "in place";
        }
}

// The element type is deduced from the function pointer, so the suffix is all a use has to name.
#define CHECK_TRANSPOSE(t)                      \
    checkTranspose(1, kroiTranspose_##t##_C1R); \
    checkTranspose(3, kroiTranspose_##t##_C3R); \
    checkTranspose(4, kroiTranspose_##t##_C4R); \
    checkInPlace(1, kroiTranspose_##t##_C1IR);  \
    checkInPlace(3, kroiTranspose_##t##_C3IR);  \
    checkInPlace(4, kroiTranspose_##t##_C4IR)

TEST(Transpose, turnsRowsIntoColumns) {
    CHECK_TRANSPOSE(8u);
    CHECK_TRANSPOSE(16u);
    CHECK_TRANSPOSE(16s);
    CHECK_TRANSPOSE(32s);
    CHECK_TRANSPOSE(32f);
}

// The destination's rows begin with cache lines, and end within one.
void checkLarge(int channels, Size2D size, StatusCode (*transpose)(const int32_t*, int, int32_t*, int, Size2D)) {
    // These are the bytes by which a destination row runs into its last 64-byte line. For 2050
    // pixels of one channel that is 8200 % 64 = 8, so a gap of 56 makes the step 8256, a multiple
    // of 64.
    const int used = size.height * channels * 4 % 64;
    Image<int32_t> src(size.width, size.height, channels), dst(size.height, size.width, channels, {0, 64 - used});
    Image<int32_t> expected(dst);
    ASSERT_EQ(0, dst.step() % 64);
    // Each element encodes its own place, so a misplaced one cannot match by chance. This holds
    // for x below 16384 and c below 4.
    src.fill([](int x, int y, int c) { return y << 16 | x << 2 | c; });
    EXPECT_EQ(StatusOk, transpose(src.data(), src.step(), dst.data(), dst.step(), src.size()));
    EXPECT_TRUE(sameBits(dst, expected.fill([](int x, int y, int c) { return x << 16 | y << 2 | c; })));
}
TEST(Transpose, imagesThatOutgrowTheCaches) {
    checkLarge(1, {2051, 2050}, kroiTranspose_32s_C1R);
    checkLarge(3, {1203, 1201}, kroiTranspose_32s_C3R);
    checkLarge(4, {1030, 1029}, kroiTranspose_32s_C4R);
}

// Into a column of an image whose rows are a power of two apart few rows take another way.
TEST(Transpose, fewRowsIntoColumnsThatShareCachePlaces) {
    for (const int height : {1, 2, 3}) {
        // A pixel takes 12 bytes, so the gap fills each row up to 1024 bytes: height 3 has 36 and
        // 988.
        Image<int32_t> src(70, height, 3), dst(height, 70, 3, {0, 1024 - 12 * height}), expected(dst);
        ASSERT_EQ(1024, dst.step());
        src.fillRandom(height);
        EXPECT_EQ(StatusOk, kroiTranspose_32s_C3R(src.data(), src.step(), dst.data(), dst.step(), src.size()));
        EXPECT_TRUE(sameBits(dst, expected.fill([&](int x, int y, int c) { return src.get(y, x, c); })));
    }
}

// From the last row up it is a quarter turn clockwise, and into the last row first an anticlockwise one.
TEST(Transpose, turnsWithNegativeSteps) {
    // The step counts bytes, so the pointer has to be moved as a byte pointer.
    const auto lastRow = [](Image<int32_t>& image) {
        return (int32_t*)((uint8_t*)image.data() + (image.size().height - 1) * image.step());
    };
    for (const int channels : {1, 3, 4}) {
        const auto transpose = channels == 1   ? kroiTranspose_32s_C1R
                               : channels == 3 ? kroiTranspose_32s_C3R
                                               : kroiTranspose_32s_C4R;
        Image<int32_t> src(37, 21, channels), dst(21, 37, channels), expected(dst);
        src.fillRandom(channels);
        EXPECT_EQ(StatusOk, transpose(lastRow(src), -src.step(), dst.data(), dst.step(), src.size()));
        // The source is read from row 20 upwards, so its bottom left pixel lands at the top left.
        EXPECT_TRUE(sameBits(dst, expected.fill([&](int x, int y, int c) { return src.get(y, 20 - x, c); })));
        EXPECT_EQ(StatusOk, transpose(src.data(), src.step(), lastRow(dst), -dst.step(), src.size()));
        // Here the destination is written from row 36 upwards, so the top right source pixel lands
        // at the top left.
        EXPECT_TRUE(sameBits(dst, expected.fill([&](int x, int y, int c) { return src.get(36 - y, x, c); })));
    }
}

TEST(Transpose, movesComplexElementsWhole) {
    const Complex32f src[6] = {{1, 2}, {3, 4}, {5, 6}, {7, 8}, {9, 10}, {11, 12}};
    Complex32f dst[6];
    EXPECT_EQ(StatusOk, kroiTranspose_32fc_C1R(src, 24, dst, 16, {3, 2}));
    // The second element is {7, 8}, the start of source row 1; real and imaginary parts stay
    // together.
    const float expected[12] = {1, 2, 7, 8, 3, 4, 9, 10, 5, 6, 11, 12};
    EXPECT_EQ(0, std::memcmp(dst, expected, sizeof expected));
}

TEST(Transpose, checksPointersThenSize) {
    uint8_t pixels[12] = {};
    Complex32f numbers[2] = {};
    EXPECT_EQ(StatusNullPointer, kroiTranspose_8u_C1R(nullptr, 0, pixels, 1, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiTranspose_8u_C1R(nullptr, 1, nullptr, 1, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiTranspose_8u_C3R(pixels, 1, pixels, 2, {0, 1}));
    // Only a square can be transposed in place.
    EXPECT_EQ(StatusBadSize, kroiTranspose_8u_C1IR(pixels, 4, {3, 4}));
    EXPECT_EQ(StatusBadSize, kroiTranspose_8u_C1R(pixels, 4, pixels, 4, {2, 3}));  // in place
    // With a step of 8 the column of two already lies in memory like the row it becomes, so
    // nothing has to move.
    EXPECT_EQ(StatusOk, kroiTranspose_32fc_C1R(numbers, 8, numbers, 8, {1, 2}));   // never in place
}
