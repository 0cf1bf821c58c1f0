#include <kro/copy.h>

#include <cmath>

#include "support/image.h"

using namespace test;

template <class T> struct FillCase {
    int channels, written;
    StatusCode (*one)(T, T*, int, Size2D);  // one of these two
    StatusCode (*several)(const T*, T*, int, Size2D);
};

template <class T> void checkFill(const FillCase<T>& tested, const std::vector<T>& values) {
    for (const Placement placement : placements)
        for (const int width : widths)
            for (int first = 0; first <= (tested.one ? tested.channels - 1 : 0); ++first) {
                Image<T> dst(width, 3, tested.channels, placement), expected(dst);
                dst.fillRandom(width);
                expected.fill([&](int x, int y, int c) {
                    return c >= first && c < first + tested.written ? values[size_t(c - first)] : dst.get(x, y, c);
                });
                T* const to = (T*)((char*)dst.data() + first * sizeof(T));
                const std::vector<T> asMany(values.begin(), values.begin() + tested.written);
                EXPECT_EQ(StatusOk, tested.one ? tested.one(values[0], to, dst.step(), dst.size())
                                               : tested.several(asMany.data(), to, dst.step(), dst.size()));
                ASSERT_TRUE(sameBits(dst, expected)) << tested.written << " of " << tested.channels;
            }
}

#define FILL_CASES(t, T, ...)                                                                                 \
    for (const FillCase<T>& tested : std::initializer_list<FillCase<T>>{{1, 1, kroiSet_##t##_C1R, nullptr},   \
                                                                        {3, 3, nullptr, kroiSet_##t##_C3R},   \
                                                                        {4, 4, nullptr, kroiSet_##t##_C4R},   \
                                                                        {4, 3, nullptr, kroiSet_##t##_AC4R},  \
                                                                        {3, 1, kroiSet_##t##_C3CR, nullptr},  \
                                                                        {4, 1, kroiSet_##t##_C4CR, nullptr}}) \
    checkFill<T>(tested, __VA_ARGS__)

TEST(Set, fillsEveryLayout) {
    FILL_CASES(8u, uint8_t, {200, 2, 3, 4});
    FILL_CASES(16u, uint16_t, {65535, 2, 3, 4});
    FILL_CASES(16s, int16_t, {-32768, 2, 3, 4});
    FILL_CASES(32s, int32_t, {-2, 2, 3, 4});
    FILL_CASES(32f, float, {-0.0f, NAN, INFINITY, -NAN});
}

TEST(Set, checksPointersThenSize) {
    const float values[] = {1, 2, 3};
    float pixel[4] = {};
    EXPECT_EQ(StatusNullPointer, kroiSet_32f_C1R(1, nullptr, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiSet_32f_C3R(nullptr, pixel, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiSet_32f_AC4R(values, nullptr, 0, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiSet_32f_AC4R(values, pixel, 0, {0, 1}));
    EXPECT_EQ(StatusBadSize, kroiSet_32f_C4CR(1, pixel, 0, {1, 0}));
    EXPECT_EQ(0, pixel[0]);
}
