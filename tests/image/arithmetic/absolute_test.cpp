/*
 * Checks the absolute value functions for 16-bit integers and floats against values worked out
 * sample by sample. checkAbsolute runs both forms of one layout over many widths, out of place
 * first because the in-place form overwrites the source. The other tests pin what random samples
 * may miss: special floats, the order of the argument checks, and steps that are not a multiple of
 * the sample size.
 */
#include <kro/arithmetic.h>

#include <cmath>

#include "support/image.h"

using namespace test;

// One layout with its two functions. `written` is less than `channels` where a fourth channel is
// stored but has to stay as it was.
template <class T> struct AbsoluteCase {
    int channels, written;
    StatusCode (*outOfPlace)(const T*, int, T*, int, Size2D);
    StatusCode (*inPlace)(T*, int, Size2D);
};

template <class T> void checkAbsolute(const AbsoluteCase<T>& tested, T (*absolute)(T)) {
    for (const Placement placement : wholeSteps)
        for (const int width : widths) {
            // The copies just take over the shape. Different seeds then give dst other samples
            // than src, so a call that writes nothing is noticed.
            Image<T> src(width, 3, tested.channels, placement), dst(src), expected(src);
            src.fillRandom(width);
            dst.fillRandom(width + 1);
            expected.fill([&](int x, int y, int c) {
                return c < tested.written ? absolute(src.get(x, y, c)) : dst.get(x, y, c);
            });
            EXPECT_EQ(StatusOk, tested.outOfPlace(src.data(), src.step(), dst.data(), dst.step(), src.size()));
            EXPECT_TRUE(sameBits(dst, expected));
            // In place, the unwritten channel keeps the value of src, so the expectation is worked
            // out anew before src is overwritten.
            expected.fill([&](int x, int y, int c) {
                return c < tested.written ? absolute(src.get(x, y, c)) : src.get(x, y, c);
            });
            EXPECT_EQ(StatusOk, tested.inPlace(src.data(), src.step(), src.size()));
            EXPECT_TRUE(sameBits(src, expected));
        }
}

TEST(Absolute, everyLayout) {
    const AbsoluteCase<int16_t> integers[] = {{1, 1, kroiAbs_16s_C1R, kroiAbs_16s_C1IR},
                                              {3, 3, kroiAbs_16s_C3R, kroiAbs_16s_C3IR},
                                              {4, 4, kroiAbs_16s_C4R, kroiAbs_16s_C4IR},
                                              {4, 3, kroiAbs_16s_AC4R, kroiAbs_16s_AC4IR}};
    // 32768 does not fit into int16_t, so -32768 has to saturate to 32767; a plain conversion
    // would give -32768 again. The explicit template argument lets the lambda convert to a
    // function pointer.
    for (const auto& tested : integers)
        checkAbsolute<int16_t>(tested, [](int16_t x) { return int16_t(x == -32768 ? 32767 : std::abs(x)); });
    const AbsoluteCase<float> floats[] = {{1, 1, kroiAbs_32f_C1R, kroiAbs_32f_C1IR},
                                          {3, 3, kroiAbs_32f_C3R, kroiAbs_32f_C3IR},
                                          {4, 4, kroiAbs_32f_C4R, kroiAbs_32f_C4IR},
                                          {4, 3, kroiAbs_32f_AC4R, kroiAbs_32f_AC4IR}};
    for (const auto& tested : floats) checkAbsolute<float>(tested, [](float x) { return std::fabs(x); });
}

TEST(Absolute, floatsLoseTheSignBitAlone) {
    Image<float> image(4, 1);
    // The last value is the smallest subnormal, which would become 0 if such numbers were flushed.
    // sameBits is needed because == cannot tell 0 from -0 and is false for NaN.
    const float values[] = {-0.0f, -INFINITY, std::copysign(NAN, -1.0f), -1e-45f};
    image.fill([&](int x, int, int) { return values[x]; });
    EXPECT_EQ(StatusOk, kroiAbs_32f_C1IR(image.data(), image.step(), image.size()));
    Image<float> expected(image);
    const float results[] = {0.0f, INFINITY, NAN, 1e-45f};
    EXPECT_TRUE(sameBits(image, expected.fill([&](int x, int, int) { return results[x]; })));
}

TEST(Absolute, checksPointersThenSizeThenSteps) {
    int16_t pixels[4] = {-1, -2, -3, -4};
    EXPECT_EQ(StatusNullPointer, kroiAbs_16s_C1R(nullptr, 0, pixels, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiAbs_16s_C3R(pixels, 0, nullptr, 0, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiAbs_16s_C1R(pixels, 0, pixels, 0, {1, 0}));
    EXPECT_EQ(StatusBadSize, kroiAbs_16s_AC4IR(pixels, 0, {-1, 1}));
    // The size is valid now, so the steps are reached. A step of 8 does not help while the other
    // one is 0, and a negative step is refused too.
    EXPECT_EQ(StatusBadStep, kroiAbs_16s_C1R(pixels, 8, pixels, 0, {1, 1}));
    EXPECT_EQ(StatusBadStep, kroiAbs_16s_C4IR(pixels, -8, {1, 1}));
    // The rejected calls have left the pixels alone.
    EXPECT_EQ(-1, pixels[0]);
}

TEST(Absolute, oneChannelStepsByWholeElements) {
    const int16_t src[] = {-1, -2, -3, -4, -5, -6};
    int16_t dst[4] = {};
    // Steps in bytes are rounded down to whole samples: 5 bytes are two samples, so the second row
    // starts at -3, and 3 bytes are one, so its result goes to dst[1].
    EXPECT_EQ(StatusOk, kroiAbs_16s_C1R(src, 5, dst, 3, {1, 2}));
    EXPECT_EQ(1, dst[0]);
    EXPECT_EQ(3, dst[1]);
}
