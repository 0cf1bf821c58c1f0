/*
 * Checks shifts of image elements by constant counts, including counts as large as the element or
 * far larger. The reference, shifted, is defined for any uint32_t count, and Forms::check compares
 * both the out of place and the in place function with it over several counts, widths and
 * placements. Separate tests require that a shift by zero in place does not write, that large
 * counts run cleanly, and that arguments are checked in a fixed order.
 */
#include <kro/arithmetic.h>

#include "support/image.h"
#include "support/memory.h"

using namespace test;

namespace {

template <class T> T shifted(T x, bool toLeft, uint32_t count) {
    const uint32_t bits = 8 * sizeof(T);
    // Multiplying the unsigned value in 64 bits avoids shifting a negative number, and the cast
    // drops the bits pushed out: 200 shifted by 1 as a byte is 400 and leaves 144.
    if (toLeft) return count < bits ? T(std::make_unsigned_t<T>(x) * (uint64_t(1) << count)) : 0;
    // Limiting the count to the element's width keeps the 64-bit shift valid and still empties the
    // element: an int16_t of -5 gives -3 for count 1 and -1 for count 99.
    return T(int64_t(x) >> std::min(count, bits));
}

// Constant is uint32_t or const uint32_t*.
template <class T, class Constant> struct Forms {
    StatusCode (*outOfPlace)(const T*, int, Constant, T*, int, Size2D);
    StatusCode (*inPlace)(Constant, T*, int, Size2D);

    void check(bool toLeft, int channels, int written) const {
        // Only the first written counts of a row are used. 7, 7, 7, 6 is uniform for three
        // channels but not for four. 4000000000 is negative as an int and a multiple of 32, so a
        // shift that looked only at its low five bits would do nothing.
        const uint32_t counts[][4] = {{0, 0, 0, 0},
                                      {3, 3, 3, 3},
                                      {1, 7, 0, 8},
                                      {15, 16, 2, 4000000000},
                                      {31, 32, 5, 1},
                                      {99, 99, 99, 99},
                                      {8, 9, 200, 300},
                                      {7, 7, 7, 6},
                                      {4000000000, 4000000000, 4000000000, 4000000000}};
        int turn = 0;
        for (const auto& count : counts)
            for (const int width : widths) {
                Image<T> src(width, 2, channels, placements[turn++ % 3]), dst(src), expected(src);
                src.fillRandom(turn);
                dst.fillRandom(turn + 1);
                const std::vector<uint32_t> values(count, count + written);  // exactly as many as may be read
                Constant value;
                if constexpr (std::is_pointer_v<Constant>) value = values.data();
                else value = values[0];
                expected.fill([&](int x, int y, int c) {
                    return c < written ? shifted(src.get(x, y, c), toLeft, values[c]) : dst.get(x, y, c);
                });
                EXPECT_EQ(StatusOk, outOfPlace(src.data(), src.step(), value, dst.data(), dst.step(), src.size()));
                ASSERT_TRUE(sameBits(dst, expected)) << "counts from " << values[0];
                // In place, the unwritten channel keeps the value of src, so it replaces the one
                // taken from dst.
                expected.fill(
                    [&](int x, int y, int c) { return c < written ? expected.get(x, y, c) : src.get(x, y, c); });
                EXPECT_EQ(StatusOk, inPlace(value, src.data(), src.step(), src.size()));
                ASSERT_TRUE(sameBits(src, expected)) << "counts from " << values[0];
            }
    }
};

#define CHECK(name, T, toLeft)                                              \
    Forms<T, uint32_t>{name##_C1R, name##_C1IR}.check(toLeft, 1, 1);        \
    Forms<T, const uint32_t*>{name##_C3R, name##_C3IR}.check(toLeft, 3, 3); \
    Forms<T, const uint32_t*>{name##_C4R, name##_C4IR}.check(toLeft, 4, 4); \
    Forms<T, const uint32_t*>{name##_AC4R, name##_AC4IR}.check(toLeft, 4, 3)

TEST(Shift, everyTypeAndLayout) {
    CHECK(kroiLShiftC_8u, uint8_t, true);
    CHECK(kroiLShiftC_16u, uint16_t, true);
    CHECK(kroiLShiftC_32s, int32_t, true);
    CHECK(kroiRShiftC_8u, uint8_t, false);
    CHECK(kroiRShiftC_16u, uint16_t, false);
    CHECK(kroiRShiftC_16s, int16_t, false);
    CHECK(kroiRShiftC_32s, int32_t, false);
}

TEST(Shift, byNothingInPlaceWritesNothing) {
    // Constant static data usually lies in read-only memory, so even writing back an equal value
    // would crash the test.
    static const uint16_t unwritable[] = {1, 2, 3, 4};
    static const uint32_t counts[4] = {};
    uint16_t* const pixel = const_cast<uint16_t*>(unwritable);
    EXPECT_EQ(StatusOk, kroiLShiftC_16u_C1IR(0, pixel, 2, {1, 4}));
    EXPECT_EQ(StatusOk, kroiLShiftC_16u_AC4IR(counts, pixel, 8, {1, 1}));
    EXPECT_EQ(StatusOk, kroiRShiftC_16u_C4IR(counts, pixel, 8, {1, 1}));
}

TEST(Shift, largeCountsRaiseNothing) {
    const uint32_t counts[] = {1, 31, 32, 40};
    int32_t pixel[] = {1, 1, 1, 1};
    EXPECT_TRUE(runsCleanly([&] { kroiLShiftC_32s_C4IR(counts, pixel, 16, {1, 1}); }));
}

TEST(Shift, checksPointersThenStepsThenSize) {
    uint8_t pixel[] = {1, 2, 3};
    const uint32_t counts[] = {1, 1, 1};
    EXPECT_EQ(StatusNullPointer, kroiLShiftC_8u_C3R(pixel, 0, nullptr, pixel, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiRShiftC_8u_C1IR(1, nullptr, 0, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiRShiftC_8u_C3IR(counts, pixel, 0, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiRShiftC_8u_C1R(pixel, 1, 1, pixel, 1, {0, 1}));
    // A shift by 1 in either direction would have changed this 1 to 0 or 2.
    EXPECT_EQ(1, pixel[0]);
}

}  // namespace
