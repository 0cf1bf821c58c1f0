#include <kro/statistics.h>

#include <cmath>

#include "support/statistics.h"

using namespace test;

// NaN counts only where there is nothing else.
template <class T> T keep(bool isMax, T held, T next) {
    return held != held || (isMax ? next > held : next < held) ? next : held;
}

template <class T> T ofBlock(const Image<T>& image, Size2D block, int left, int top, bool isMax) {
    T best = image.get(left, top);
    for (int y = top; y < image.height && y - top < block.height; ++y)
        for (int x = left; x < image.width && x - left < block.width; ++x) best = keep(isMax, best, image.get(x, y));
    return best;
}

template <class T> void check(StatusCode (*function)(const T*, int, Size2D, T*, int, T*, int, Size2D, T*, T*)) {
    std::mt19937 random(1);
    for (const int width : {1, 7, 16, 37, 150, 300})
        for (const Size2D block : {Size2D{1, 1},
                                   {2, 3},
                                   {3, 2},
                                   {4, 5},
                                   {5, 1},
                                   {6, 3},
                                   {7, 4},
                                   {8, 8},
                                   {11, 2},
                                   {16, 16},
                                   {16, 3},
                                   {17, 2},
                                   {40, 1},
                                   {1 << 30, 1 << 30}}) {
            SCOPED_TRACE(testing::Message() << width << " in blocks of " << block.width << " x " << block.height);
            Image<T> image(width, 18);
            image.fill([&](int, int, int) {
                if (std::is_integral_v<T>) return T(random());
                const float values[] = {NAN, NAN, width == 37 ? NAN : 5, INFINITY, -INFINITY, float(random() % 999)};
                return T(values[random() % (width == 16 ? 6 : 4)]);
            });
            Image<T> min((width - 1) / block.width + 1, 17 / block.height + 1), max(min), expected(min), alone(min);
            T global[2];
            ASSERT_EQ(function(image.data(), image.step(), image.size(), min.data(), min.step(), max.data(), max.step(),
                               block, global, global + 1),
                      StatusOk);
            for (const bool isMax : {false, true}) {
                T whole = image.get(0, 0);
                expected.fill(
                    [&](int x, int y, int) { return ofBlock(image, block, x * block.width, y * block.height, isMax); });
                forEachPixel(expected.size(), [&](int x, int y) { whole = keep(isMax, whole, expected.get(x, y)); });
                ASSERT_TRUE(sameBits(isMax ? max : min, expected));
                ASSERT_EQ(std::memcmp(&whole, global + isMax, sizeof(T)), 0);
            }
            ASSERT_EQ(function(image.data(), image.step(), image.size(), nullptr, 0, alone.data(), alone.step(), block,
                               nullptr, nullptr),
                      StatusOk);
            ASSERT_TRUE(sameBits(alone, max));
        }
}

TEST(BlockExtrema, OfEveryType) {
    check(kroiBlockMinMax_8u_C1R);
    check(kroiBlockMinMax_16u_C1R);
    check(kroiBlockMinMax_16s_C1R);
    check(kroiBlockMinMax_32f_C1R);
}

TEST(BlockExtrema, Statuses) {
    float src[5] = {}, map[3];
    const auto call = [&](int srcStep, float* min, int minStep, Size2D block) {
        return kroiBlockMinMax_32f_C1R(src, srcStep, {5, 1}, min, minStep, nullptr, 0, block, map, map);
    };
    EXPECT_EQ(call(0, nullptr, 0, {0, 0}), StatusNullPointer);
    EXPECT_EQ(call(0, map, 0, {2, 0}), StatusBadSize);
    EXPECT_EQ(call(19, map, 12, {2, 1}), StatusBadStep);
    EXPECT_EQ(call(20, map, 11, {2, 1}), StatusBadStep);
    EXPECT_TRUE(runsCleanly([&] { EXPECT_EQ(call(20, map, 12, {2, 1}), StatusOk); }));
}
