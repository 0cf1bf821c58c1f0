/*
 * Checks mirroring about the horizontal, vertical, combined and diagonal axes against a
 * pixel-by-pixel model. Plain flips run out of place and then in place on the same source, while
 * diagonals swap width and height and are checked out of place on single-channel images. The
 * remaining tests cover images that overlap, rows whose offsets need more than 32 bits, and the
 * order in which bad arguments are refused.
 */
#include <kro/mirror.h>

#include <string>

#include "support/image.h"
#include "support/vast_memory.h"

using namespace test;

template <class T> struct MirrorCase {
    int channels, written;
    StatusCode (*outOfPlace)(const T*, int, T*, int, Size2D, int);
    StatusCode (*inPlace)(T*, int, Size2D, int);
};

template <class T> void checkMirror(const MirrorCase<T>& tested) {
    for (const Placement placement : placements)
        for (const int width : widths)
            for (const int height : {1, 2, 5})
                for (const int axis : {AxisHorizontal, AxisVertical, AxisBoth}) {
                    Image<T> src(width, height, tested.channels, placement), dst(src), expected(src);
                    src.fillRandom(width);
                    // Another seed than the source's keeps untouched pixels from passing for
                    // mirrored ones.
                    dst.fillRandom(width + 1);
                    // Channels that are not written come from old, which is dst for the first call
                    // and the image itself in place.
                    const auto mirrored = [&](const Image<T>& old) {
                        return [&](int x, int y, int c) {
                            if (c >= tested.written) return old.get(x, y, c);
                            // AxisHorizontal reverses the order of the rows and AxisVertical that
                            // of the columns. With width 3, AxisVertical takes x = 0 from column
                            // 2.
                            return src.get(axis == AxisHorizontal ? x : width - 1 - x,
                                           axis == AxisVertical ? y : height - 1 - y, c);
                        };
                    };
                    expected.fill(mirrored(dst));
                    EXPECT_EQ(StatusOk,
                              tested.outOfPlace(src.data(), src.step(), dst.data(), dst.step(), dst.size(), axis));
                    ASSERT_TRUE(sameBits(dst, expected)) << tested.channels << " channels, axis " << axis;
                    // This must be computed before the call below, which overwrites src.
                    expected.fill(mirrored(src));
                    EXPECT_EQ(StatusOk, tested.inPlace(src.data(), src.step(), src.size(), axis));
                    ASSERT_TRUE(sameBits(src, expected)) << tested.channels << " channels in place, axis " << axis;
                }
}

// The macro ends with its own semicolon, so its uses carry none.
#define MIRROR_CASES(t, T)                                                                            \
    for (const MirrorCase<T>& tested :                                                                \
         std::initializer_list<MirrorCase<T>>{{1, 1, kroiMirror_##t##_C1R, kroiMirror_##t##_C1IR},    \
                                              {3, 3, kroiMirror_##t##_C3R, kroiMirror_##t##_C3IR},    \
                                              {4, 4, kroiMirror_##t##_C4R, kroiMirror_##t##_C4IR},    \
                                              {4, 3, kroiMirror_##t##_AC4R, kroiMirror_##t##_AC4IR}}) \
        checkMirror(tested);

TEST(Mirror, reversesRowsAndColumns) {
    MIRROR_CASES(8u, uint8_t)
    MIRROR_CASES(16u, uint16_t)
    MIRROR_CASES(16s, int16_t)
    MIRROR_CASES(32s, int32_t)
    MIRROR_CASES(32f, float)
}

template <class T> void checkDiagonals(StatusCode (*mirror)(const T*, int, T*, int, Size2D, int)) {
    // Diagonals refuse a 3-byte step for 16-bit elements, as the last test shows, so they run over
    // their own list of placements.
    for (const Placement placement : wholeSteps)
        for (const int width : {1, 3, 8, 17, 70})
            for (const int height : {1, 5, 16, 33, 130}) {
                Image<T> src(height, width, 1, placement), dst(width, height, 1, placement), expected(dst);
                src.fillRandom(width);
                // The size passed is the destination's; the source is height wide and width high.
                EXPECT_EQ(StatusOk, mirror(src.data(), src.step(), dst.data(), dst.step(), dst.size(), Axis45));
                ASSERT_TRUE(sameBits(dst, expected.fill([&](int x, int y, int) { return src.get(y, x); })));
                EXPECT_EQ(StatusOk, mirror(src.data(), src.step(), dst.data(), dst.step(), dst.size(), Axis135));
                // The other diagonal also reverses both directions. For a 3 by 5 destination,
                // pixel (0, 0) comes from (4, 2), the last one of the source.
                expected.fill([&](int x, int y, int) { return src.get(height - 1 - y, width - 1 - x); });
                ASSERT_TRUE(sameBits(dst, expected));
            }
}

TEST(Mirror, reflectsAboutTheDiagonals) {
    checkDiagonals(kroiMirror_8u_C1R);
    checkDiagonals(kroiMirror_16u_C1R);
    checkDiagonals(kroiMirror_16s_C1R);
    checkDiagonals(kroiMirror_32s_C1R);
    checkDiagonals(kroiMirror_32f_C1R);
}

TEST(Mirror, refusesDiagonalsOfImagesThatShareAByte) {
    uint8_t image[32 * 32] = {};
    // Offsets count bytes in a square of 32-byte rows, so 3 * 32 + 3 is the last pixel of a 4 by 4
    // image at 0.
    const auto mirror = [&](int srcAt, int dstAt, Size2D size) {
        return kroiMirror_8u_C1R(image + srcAt, 32, image + dstAt, 32, size, Axis45);
    };
    EXPECT_EQ(StatusUnsupportedMode, mirror(0, 0, {4, 4}));
    EXPECT_EQ(StatusUnsupportedMode, mirror(0, 3 * 32 + 3, {4, 4}));
    EXPECT_EQ(StatusUnsupportedMode, mirror(3 * 32 + 3, 0, {4, 4}));
    // The source covers columns 0 to 19 of row 5 and the destination rows 0 to 19 of column 5, so
    // they meet in byte 165 alone.
    EXPECT_EQ(StatusUnsupportedMode, mirror(5 * 32, 5, {1, 20}));  // a row crosses a column
    // The address ranges interleave here although no byte is shared, so comparing first and last
    // addresses would not be enough.
    EXPECT_EQ(StatusOk, mirror(0, 4, {4, 4}));                     // side by side
    EXPECT_EQ(StatusOk, mirror(4 * 32, 0, {4, 4}));
    EXPECT_EQ(StatusOk, mirror(31, 32, {1, 1}));
    // The source takes bytes 0 to 3, and the first destination element bytes 3 and 4.
    uint16_t* const odd = (uint16_t*)(image + 3);  // half an element is enough
    EXPECT_EQ(StatusUnsupportedMode, kroiMirror_16u_C1R((uint16_t*)image, 4, odd, 4, {1, 2}, Axis135));
}

TEST(Mirror, reachesRowsBeyondTwoGigabytes) {
    // Row 2 already starts at 2^31 and row 4 at 2^32, so offsets must be computed in 64 bits.
    const int step = 1 << 30, height = 5;
    const test::VastMemory memory(size_t(step) * height);
    uint8_t* const image = memory.data();
    if (!image) GTEST_SKIP() << "no address space";
    const auto row = [&](int y) {
        return std::string((char*)image + int64_t(y) * step, 3);
    };
    for (int y = 0; y < height; ++y) {
        const char pixels[] = {char('a' + y), 'b', 'c'};
        std::memcpy(image + int64_t(y) * step, pixels, 3);
    }
    EXPECT_EQ(StatusOk, kroiMirror_8u_C1IR(image, step, {3, height}, AxisBoth));
    // The rows began as abc, bbc, cbc, dbc and ebc; both their order and their pixels are
    // reversed.
    EXPECT_EQ("cbe cbd cbc cbb cba", row(0) + " " + row(1) + " " + row(2) + " " + row(3) + " " + row(4));
    // Offsets 8 and 16 lie in the same rows beside the three source pixels, so no images overlap.
    EXPECT_EQ(StatusOk, kroiMirror_8u_C1R(image, step, image + 8, step, {3, height}, AxisHorizontal));
    EXPECT_EQ("cba", std::string((char*)image + 8, 3));
    // The first destination row is the first source column, which reaches down to row 4.
    EXPECT_EQ(StatusOk, kroiMirror_8u_C1R(image, step, image + 16, step, {height, 3}, Axis45));
    EXPECT_EQ("ccc", std::string((char*)image + 16, 3));
}

TEST(Mirror, checksInTheOrderOfTheAxis) {
    uint16_t a[4] = {1, 2, 3, 4}, b[4] = {};
    // For plain flips the pointers come first, then the size, then the axis. Zero steps do not get
    // in the way of these answers.
    EXPECT_EQ(StatusNullPointer, kroiMirror_16u_C1R(nullptr, 0, b, 0, {0, 0}, 9));
    EXPECT_EQ(StatusNullPointer, kroiMirror_16u_C1R(nullptr, 0, nullptr, 0, {0, 0}, 9));
    EXPECT_EQ(StatusBadSize, kroiMirror_16u_C1R(a, 0, b, 0, {0, 1}, 9));
    EXPECT_EQ(StatusBadAxis, kroiMirror_16u_C1R(a, 0, b, 0, {1, 1}, 5));
    EXPECT_EQ(StatusBadAxis, kroiMirror_16u_C3R(a, 8, b, 8, {1, 1}, Axis45));
    EXPECT_EQ(StatusBadAxis, kroiMirror_16u_C1IR(a, 8, {1, 1}, Axis45));
    EXPECT_EQ(StatusBadAxis, kroiMirror_16u_C4IR(a, 8, {1, 1}, -1));
    EXPECT_EQ(StatusNullPointer, kroiMirror_16u_C1R(a, 0, nullptr, 0, {0, 0}, Axis45));
    // Diagonals check the step before the size, and they refuse negative steps as well.
    EXPECT_EQ(StatusBadStep, kroiMirror_16u_C1R(a, 3, b, 4, {0, 0}, Axis45));
    EXPECT_EQ(StatusBadStep, kroiMirror_16u_C1R(a, 4, b, -4, {0, 0}, Axis135));
    // The empty size is reported before the fact that both images are the same.
    EXPECT_EQ(StatusBadSize, kroiMirror_16u_C1R(a, 4, a, 4, {0, 1}, Axis135));
    EXPECT_EQ(0, b[0]);
    EXPECT_EQ(StatusOk, kroiMirror_16u_C1R(a, 4, a, 4, {2, 2}, AxisBoth));  // identical images: in place
    EXPECT_TRUE(a[0] == 4 && a[1] == 3 && a[2] == 2 && a[3] == 1);
}
