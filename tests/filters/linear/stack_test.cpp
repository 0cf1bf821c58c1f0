// Every kind of linear filter keeps within its stack and computes on nothing that it did not write.
#include "filters/linear/support.h"

using namespace test;

namespace {

StatusCode initialise(const std::vector<int16_t>& taps, Size2D kernel, DataType type, int channels,
                      FilterBorderSpec* spec) {
    return kroiFilterBorderInit_16s(taps.data(), kernel, 6, type, channels, RoundFinancial, spec);
}
StatusCode initialise(const std::vector<float>& taps, Size2D kernel, DataType type, int channels,
                      FilterBorderSpec* spec) {
    return kroiFilterBorderInit_32f(taps.data(), kernel, type, channels, RoundNear, spec);
}
StatusCode initialise(const std::vector<double>& taps, Size2D kernel, DataType type, int channels,
                      FilterBorderSpec* spec) {
    return kroiFilterBorderInit_64f(taps.data(), kernel, type, channels, RoundNear, spec);
}

template <class Tap, class T> void check(Filter<T> filter, int channels) {
    for (const Size2D kernel : {Size2D{3, 3}, {2, 2}, {1, 5}, {5, 1}, {4, 5}, {5, 5}, {9, 4}, {35, 3}, {35, 9}})
        for (const Size2D region : {Size2D{64, 64}, {21, 7}, {9, 7}, {7, 37}, {301, 6}}) {
            std::vector<Tap> taps(size_t(kernel.width * kernel.height));
            for (size_t i = 0; i < taps.size(); ++i) taps[i] = Tap(1.37 * double(1 + i % 4));
            FilterMemory memory(kernel, region, dataTypeOf<T>, dataTypeOf<Tap>, channels);
            ASSERT_EQ(StatusOk, initialise(taps, kernel, dataTypeOf<T>, channels, memory.spec()));
            Image<T> src(region.width, region.height, channels, gapless), dst(src);
            src.fill([](int, int, int) { return 1; });
            StatusCode status = StatusBadArgument;
            EXPECT_TRUE(runsCleanly([&] {
                status = filter(src.data(), src.step(), dst.data(), dst.step(), region, BorderReplicate, nullptr,
                                memory.spec(), memory.buffer());
            })) << "kernel "
                << kernel.width << " x " << kernel.height << ", width " << region.width << ", type " << dataTypeOf<T>;
            EXPECT_EQ(StatusOk, status);
        }
}

TEST(LinearFilter, integerTapsRunCleanly) {
    check<int16_t>(kroiFilterBorder_8u_C1R, 1);
    check<int16_t>(kroiFilterBorder_8u_C3R, 3);
    check<int16_t>(kroiFilterBorder_8u_C4R, 4);
    check<int16_t>(kroiFilterBorder_16s_C1R, 1);
}

TEST(LinearFilter, floatTapsRunCleanly) {
    check<float>(kroiFilterBorder_8u_C1R, 1);
    check<float>(kroiFilterBorder_8u_C3R, 3);
    check<float>(kroiFilterBorder_16u_C1R, 1);
    check<float>(kroiFilterBorder_16s_C4R, 4);
    check<float>(kroiFilterBorder_32f_C1R, 1);
    check<float>(kroiFilterBorder_32f_C3R, 3);
    check<float>(kroiFilterBorder_32f_C4R, 4);
    check<double>(kroiFilterBorder_64f_C1R, 1);
}

}  // namespace
