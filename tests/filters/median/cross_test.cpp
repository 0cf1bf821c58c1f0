#include <kro/median.h>

#include <vector>

#include "reference.h"

using namespace test;
using q6::AC4, q6::C1, q6::C3, q6::Layout;

namespace {

// copies(x, y) tells how often the pixel at that distance from the centre counts.
template <class T, Layout layout, class Call, class Copies> void check(int side, Call call, Copies copies) {
    const int reach = side / 2;
    for (const int width : widths) {
        const int height = width == 2 ? 70 : 1 + width % 6;
        Image<T> src(width + side - 1, height + side - 1, layout.channels), dst(width, height, layout.channels);
        src.fillRandom(width);
        const auto expected = withChannels(dst.fillRandom(1), layout.written, [&](int x, int y, int c) {
            std::vector<T> values;
            for (int j = 0; j < side; ++j)
                for (int i = 0; i < side; ++i)
                    values.insert(values.end(), copies(i - reach, j - reach), src.get(x + i, y + j, c));
            return middleOf(values);
        });
        call(src.at(reach, reach), src.step(), dst.data(), dst.step(), dst.size());
        EXPECT_TRUE(sameBits(dst, expected)) << "side " << side;
    }
}

template <class T, Layout layout, class Function> void checkCross(Function function) {
    for (const MaskSize mask : {Mask3x3, Mask5x5}) {
        const auto call = [&](auto... images) {
            EXPECT_EQ(function(images..., mask), StatusOk);
        };
        check<T, layout>(mask % 10, call, [](int x, int y) { return size_t(x == 0 || y == 0); });
    }
}

TEST(MedianCross, AllForms) {
    checkCross<uint8_t, C1>(kroiFilterMedianCross_8u_C1R);
    checkCross<uint8_t, C3>(kroiFilterMedianCross_8u_C3R);
    checkCross<uint8_t, AC4>(kroiFilterMedianCross_8u_AC4R);
    checkCross<uint16_t, C1>(kroiFilterMedianCross_16u_C1R);
    checkCross<uint16_t, C3>(kroiFilterMedianCross_16u_C3R);
    checkCross<uint16_t, AC4>(kroiFilterMedianCross_16u_AC4R);
    checkCross<int16_t, C1>(kroiFilterMedianCross_16s_C1R);
    checkCross<int16_t, C3>(kroiFilterMedianCross_16s_C3R);
    checkCross<int16_t, AC4>(kroiFilterMedianCross_16s_AC4R);
}

TEST(MedianWeightedCenter, AllWeights) {
    for (int weight = 1; weight <= 10; ++weight) {
        const auto call = [&](auto... images) {
            EXPECT_EQ(kroiFilterMedianWeightedCenter3x3_8u_C1R(images..., weight),
                      weight % 2 ? StatusOk : WarningEvenWeight);
        };
        const size_t centre = (weight - 1) | 1;
        check<uint8_t, C1>(weight < 9 ? 3 : 1, call, [&](int x, int y) { return x == 0 && y == 0 ? centre : 1; });
    }
}

TEST(MedianOfPlanes, AnyStep) {
    for (const int width : widths) {
        Image<uint8_t> src(width, 9), dst(width, 3);
        src.fillRandom(width);
        const uint8_t* const planes[] = {src.at(0, 2), src.at(0, 5), src.at(0, 8)};
        const auto expected = withChannels(dst, 1, [&](int x, int y, int) {
            return middleOf<uint8_t>({src.get(x, 2 - y), src.get(x, 5 - y), src.get(x, 8 - y)});
        });
        EXPECT_EQ(kroiMedian_8u_P3C1R(planes, -src.step(), dst.data(), dst.step(), dst.size()), StatusOk);
        EXPECT_TRUE(sameBits(dst, expected));
    }
}

TEST(MedianCross, ChecksInOrder) {
    uint8_t pixel = 0;
    EXPECT_EQ(kroiFilterMedianCross_8u_C1R(nullptr, 0, &pixel, 1, {0, 1}, Mask1x3), StatusNullPointer);
    EXPECT_EQ(kroiFilterMedianCross_8u_C1R(&pixel, 0, &pixel, 1, {0, 1}, Mask1x3), StatusBadSize);
    EXPECT_EQ(kroiFilterMedianCross_8u_C1R(&pixel, 0, &pixel, 1, {1, 1}, Mask1x3), StatusBadStep);
    EXPECT_EQ(kroiFilterMedianCross_8u_C1R(&pixel, 1, &pixel, 1, {1, 1}, Mask1x3), StatusBadMaskSize);
    EXPECT_EQ(kroiFilterMedianWeightedCenter3x3_8u_C1R(&pixel, 1, &pixel, 0, {1, 1}, 0), StatusBadStep);
    EXPECT_EQ(kroiFilterMedianWeightedCenter3x3_8u_C1R(&pixel, 1, &pixel, 1, {1, 1}, 0), StatusBadWeight);
    const uint8_t* const planes[] = {&pixel, nullptr, &pixel};
    EXPECT_EQ(kroiMedian_8u_P3C1R(nullptr, 1, &pixel, 1, {0, 1}), StatusNullPointer);
    EXPECT_EQ(kroiMedian_8u_P3C1R(planes, 1, &pixel, 1, {0, 1}), StatusBadSize);
    EXPECT_EQ(kroiMedian_8u_P3C1R(planes, 1, &pixel, 1, {1, 1}), StatusNullPointer);
}

TEST(MedianCross, RunsCleanly) {
    Image<uint8_t> src(9, 9), dst(5, 5);
    EXPECT_TRUE(runsCleanly(
        [&] { kroiFilterMedianCross_8u_C1R(src.at(2, 2), src.step(), dst.data(), dst.step(), dst.size(), Mask5x5); }));
}

}  // namespace
