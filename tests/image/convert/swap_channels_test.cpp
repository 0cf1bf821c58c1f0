#include <kro/convert.h>

#include <array>

#include "support/image.h"

using namespace test;
using Order = std::array<int, 4>;

template <class T> using Swap = StatusCode (*)(const T*, int, T*, int, Size2D, const int*);
template <class T> using SwapInPlace = StatusCode (*)(T*, int, Size2D, const int*);
template <class T> using SwapWithValue = StatusCode (*)(const T*, int, T*, int, Size2D, const int*, T);

template <class T, class Call> void check(int from, int to, int written, const Order& order, T value, Call call) {
    for (const Placement placement : placements)
        for (int width = 1; width < 45; ++width) {
            Image<T> src(width, 3, from, placement), dst(width, 3, to, placement), expected(dst);
            src.fillRandom(width);
            dst.fillRandom(width + 1);
            expected.fill([&](int x, int y, int c) {
                if (c >= written || order[c] > 3) return dst.get(x, y, c);
                return order[c] < from ? src.get(x, y, order[c]) : value;
            });
            ASSERT_EQ(StatusOk, call(src, dst));
            ASSERT_TRUE(sameBits(dst, expected))
                << from << " to " << to << ", " << order[0] << order[1] << order[2] << order[3];
        }
}

template <class T> void checkType(Swap<T> c3, Swap<T> c4, Swap<T> ac4, Swap<T> c4c3, SwapWithValue<T> c3c4) {
    const auto with = [](Swap<T> swap, const int* order) {
        return [=](const Image<T>& src, Image<T>& dst) {
            return swap(src.data(), src.step(), dst.data(), dst.step(), src.size(), order);
        };
    };
    for (const Order& order : {Order{2, 1, 0, 0}, Order{0, 0, 0, 0}, Order{1, 2, 0, 0}}) {
        check<T>(3, 3, 3, order, 0, with(c3, order.data()));
        check<T>(4, 4, 3, order, 0, with(ac4, order.data()));
    }
    for (const Order& order : {Order{3, 2, 1, 0}, Order{1, 1, 3, 2}}) {
        check<T>(4, 4, 4, order, 0, with(c4, order.data()));
        check<T>(4, 3, 3, order, 0, with(c4c3, order.data()));
    }
    for (const Order& order :
         {Order{2, 1, 0, 3}, Order{0, 1, 2, 7}, Order{3, 3, 0, 1}, Order{2, 2, 2, 2}, Order{4, 3, 2, 5}})
        check<T>(3, 4, 4, order, T(-77), [&](const Image<T>& src, Image<T>& dst) {
            return c3c4(src.data(), src.step(), dst.data(), dst.step(), src.size(), order.data(), T(-77));
        });
}

TEST(SwapChannels, everyFormAndType) {
    checkType(kroiSwapChannels_8u_C3R, kroiSwapChannels_8u_C4R, kroiSwapChannels_8u_AC4R, kroiSwapChannels_8u_C4C3R,
              kroiSwapChannels_8u_C3C4R);
    checkType(kroiSwapChannels_16u_C3R, kroiSwapChannels_16u_C4R, kroiSwapChannels_16u_AC4R, kroiSwapChannels_16u_C4C3R,
              kroiSwapChannels_16u_C3C4R);
    checkType(kroiSwapChannels_16s_C3R, kroiSwapChannels_16s_C4R, kroiSwapChannels_16s_AC4R, kroiSwapChannels_16s_C4C3R,
              kroiSwapChannels_16s_C3C4R);
    checkType(kroiSwapChannels_32s_C3R, kroiSwapChannels_32s_C4R, kroiSwapChannels_32s_AC4R, kroiSwapChannels_32s_C4C3R,
              kroiSwapChannels_32s_C3C4R);
    checkType(kroiSwapChannels_32f_C3R, kroiSwapChannels_32f_C4R, kroiSwapChannels_32f_AC4R, kroiSwapChannels_32f_C4C3R,
              kroiSwapChannels_32f_C3C4R);
}

TEST(SwapChannels, inPlace) {
    for (const Order& order : {Order{2, 1, 0, 3}, Order{1, 2, 0, 0}}) {
        check<uint8_t>(3, 3, 3, order, 0, [&](const Image<uint8_t>& src, Image<uint8_t>& dst) {
            dst = src;
            return kroiSwapChannels_8u_C3IR(dst.data(), dst.step(), dst.size(), order.data());
        });
        check<uint8_t>(4, 4, 4, order, 0, [&](const Image<uint8_t>& src, Image<uint8_t>& dst) {
            dst = src;
            return kroiSwapChannels_8u_C4IR(dst.data(), dst.step(), dst.size(), order.data());
        });
        check<uint8_t>(3, 3, 3, order, 0, [&](const Image<uint8_t>& src, Image<uint8_t>& dst) {
            dst = src;  // an image onto itself has the destination's step
            return kroiSwapChannels_8u_C3R(dst.data(), 1, dst.data(), dst.step(), dst.size(), order.data());
        });
    }
}

TEST(SwapChannels, checksInEachFunctionsOwnOrder) {
    uint8_t a[16] = {}, b[16] = {};
    uint16_t wide[16] = {};
    const int fine[] = {0, 1, 2, 3}, negative[] = {0, 1, 2, -1}, three[] = {0, 1, 3, 3}, four[] = {4, 1, 2, 3};
    EXPECT_EQ(StatusNullPointer, kroiSwapChannels_8u_C3R(a, 0, b, 0, {0, 0}, nullptr));
    EXPECT_EQ(StatusBadSize, kroiSwapChannels_8u_C3R(a, 0, b, 0, {0, 0}, four));
    EXPECT_EQ(StatusBadStep, kroiSwapChannels_8u_C4C3R(a, 4, b, 0, {1, 1}, four));
    EXPECT_EQ(StatusBadStep, kroiSwapChannels_16u_C3R(wide, 0, wide, 6, {0, 0}, nullptr));
    EXPECT_EQ(StatusBadSize, kroiSwapChannels_8u_AC4R(a, 4, b, 4, {0, 0}, nullptr));
    EXPECT_EQ(StatusNullPointer, kroiSwapChannels_8u_C4R(a, 4, b, 4, {1, 1}, nullptr));
    EXPECT_EQ(StatusBadStep, kroiSwapChannels_8u_C3IR(a, 0, {0, 0}, nullptr));
    EXPECT_EQ(StatusNullPointer, kroiSwapChannels_8u_C4IR(a, 0, {0, 0}, nullptr));
    EXPECT_EQ(StatusBadStep, kroiSwapChannels_8u_C4IR(a, 0, {0, 0}, four));
    EXPECT_EQ(StatusBadChannelOrder, kroiSwapChannels_8u_C3R(a, 3, b, 3, {1, 1}, three));
    EXPECT_EQ(StatusBadChannelOrder, kroiSwapChannels_8u_AC4R(a, 4, b, 4, {1, 1}, three));
    EXPECT_EQ(StatusBadChannelOrder, kroiSwapChannels_8u_C4R(a, 4, b, 4, {1, 1}, four));
    EXPECT_EQ(StatusBadChannelOrder, kroiSwapChannels_8u_C4C3R(a, 4, b, 3, {1, 1}, four));
    EXPECT_EQ(StatusBadChannelOrder, kroiSwapChannels_8u_C3C4R(a, 3, b, 4, {1, 1}, negative, 0));
    EXPECT_EQ(StatusOk, kroiSwapChannels_8u_C4C3R(a, 4, b, 3, {1, 1}, three));
    EXPECT_EQ(StatusOk, kroiSwapChannels_8u_C3R(a + 3, -3, b, 3, {1, 2}, fine));
}
