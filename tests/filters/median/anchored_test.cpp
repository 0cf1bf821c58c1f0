#include <kro/median.h>
#include <pmmintrin.h>

#include <cmath>
#include <random>
#include <utility>
#include <vector>

#include "reference.h"

using namespace test;

namespace {

// Steps are passed with bytes to spare, which are to be rounded away, except where floats are only copied.
template <class T, class Function, class Value, class Median>
void check(Function function, int channels, Size2D mask, Value value, Median median, int widest = 45) {
    int bytes = 0;
    const auto query = sizeof(T) == 4 ? kroiFilterMedianGetBufferSize_32f : kroiFilterMedianGetBufferSize_64f;
    ASSERT_EQ(query({1, 1}, mask, channels, &bytes), StatusOk);
    Block buffer(bytes);
    std::mt19937 random(mask.width);
    const int spare = sizeof(T) == 4 && mask.width * mask.height == 1 ? 0 : 3;
    for (const Size2D size : {Size2D{1, 1}, {1, 9}, {7, 5}, {widest, 6}}) {
        Image<T> src(size.width + mask.width - 1, size.height + mask.height - 1, channels, wholeSteps[1]);
        Image<T> dst(size.width, size.height, channels, wholeSteps[1]);
        src.fill([&](int, int, int) { return value(random); });
        const auto expected = withChannels(dst, channels, [&](int x, int y, int c) {
            return median(windowOf(mask, [&](int i, int j) { return src.get(x + i, y + j, c); }));
        });
        const Point2D anchor = {int(random() % mask.width), int(random() % mask.height)};
        const T* const first = src.at(anchor.x, anchor.y);
        ASSERT_EQ(function(first, src.step() + spare, dst.data(), dst.step() + spare, size, mask, anchor, buffer),
                  StatusOk);
        EXPECT_TRUE(sameBits(dst, expected)) << "mask " << mask.width << "x" << mask.height;
    }
}

double number(std::mt19937& random) { return int(random()) / 3.0; }
template <class T> T numberOrSpecial(std::mt19937& random) {
    const T sign = random() % 2 ? 1 : -1;
    return std::copysign(random() % 3 ? fewValues<T>(random) : T(random() % 4), sign);
}

TEST(Median, Numbers) {
    const Size2D masks[] = {{1, 1}, {1, 3}, {1, 5},  {1, 7},  {3, 1},  {5, 1},  {7, 1},  {3, 3},
                            {3, 5}, {5, 3}, {5, 5},  {7, 7},  {9, 9},  {45, 1}, {3, 15}, {11, 11},
                            {5, 7}, {7, 5}, {11, 9}, {15, 1}, {1, 13}, {79, 1}, {19, 5}};
    for (const Size2D mask : masks) {
        check<float>(kroiFilterMedian_32f_C3R, 3, mask, number, middleOf<float>);
        check<float>(kroiFilterMedian_32f_C4R, 4, mask, number, middleOf<float>);
        check<double>(kroiFilterMedian_64f_C1R, 1, mask, number, middleOf<double>);
    }
}

TEST(Median, DoublesRankByBits) {
    for (const Size2D mask : {Size2D{1, 1}, {1, 7}, {5, 3}, {7, 7}, {45, 45}})
        check<double>(kroiFilterMedian_64f_C1R, 1, mask, numberOrSpecial<double>, middleOf<double>);
    check<double>(kroiFilterMedian_64f_C1R, 1, {159, 159}, numberOrSpecial<double>, middleOf<double>, 2);
}

float byExchanges(std::vector<float> a) {
    const float& middle = a[a.size() / 2];
    if (std::isnan(middle)) return middle;
    for (size_t i = 0; i < a.size(); ++i) {
        if (std::isnan(a[i])) continue;  // nothing moves it, and large masks take long enough
        for (size_t j = i + 1; j < a.size(); ++j)
            if (a[i] > a[j]) std::swap(a[i], a[j]);
    }
    return middle;
}
float ofThree(std::vector<float> a) {
    float& larger = a[1] < a[0] ? a[0] : a[1];
    if (larger > a[2]) larger = a[2];
    return a[0] > a[1] ? a[0] : a[1];
}
float ofFive(std::vector<float> a) {
    for (int end = 4; end >= 2; --end) {
        int j = a[1] < a[0] ? 0 : 1;
        if (end > 2 && a[2] > a[j]) j = 2;
        if (end > 3 && a[3] > a[j]) j = 3;
        if (a[j] > a[end]) std::swap(a[j], a[end]);
    }
    return a[2];
}

TEST(Median, FloatsWithNaNAndZeros) {
    const auto rare = [](std::mt19937& random) {
        return random() % 200 ? float(number(random)) : NAN;
    };
    const auto usual = [](std::mt19937& random) {
        return random() % 90 ? NAN : float(number(random));
    };
    const auto zero = [](std::mt19937& random) {
        return random() % 2 ? 0.0f : -0.0f;
    };
    const auto mostlyZero = [](std::mt19937& random) {
        return float(random() % 4 ? copysign(0.0, int(random())) : number(random));
    };
    for (const auto value : {+rare, +usual, +zero, +mostlyZero, numberOrSpecial<float>}) {
        for (const Size2D mask : {Size2D{1, 3}, {3, 1}})
            check<float>(kroiFilterMedian_32f_C3R, 3, mask, value, ofThree);
        for (const Size2D mask : {Size2D{1, 5}, {5, 1}}) check<float>(kroiFilterMedian_32f_C4R, 4, mask, value, ofFive);
        for (const Size2D mask : {Size2D{1, 7}, {3, 5}, {7, 9}})
            check<float>(kroiFilterMedian_32f_C3R, 3, mask, value, byExchanges);
    }
}

TEST(Median, NaNRanksBeyondInfinityUnderSquares) {
    const auto numberOrNaN = [](std::mt19937& random) {
        return random() % 4 ? float(number(random)) : std::copysign(NAN, int(random()));
    };
    for (const Size2D mask : {Size2D{3, 3}, {5, 5}}) {
        check<float>(kroiFilterMedian_32f_C3R, 3, mask, numberOrNaN, middleOf<float>);
        check<float>(kroiFilterMedian_32f_C4R, 4, mask, numberOrNaN, middleOf<float>);
    }
}

TEST(Median, NaNUnderALargeMask) {
    check<float>(kroiFilterMedian_32f_C3R, 3, {23, 23}, numberOrSpecial<float>, byExchanges, 2);
    const auto numberOrNaN = [](std::mt19937& random) {
        return random() % 8 ? NAN : float(number(random));
    };
    const auto specialOrNaN = [](std::mt19937& random) {
        return random() % 8 ? NAN : numberOrSpecial<float>(random);
    };
    for (const Size2D mask : {Size2D{57, 57}, {1, 3201}, {3201, 1}})
        check<float>(kroiFilterMedian_32f_C3R, 3, mask, numberOrNaN, byExchanges, 2);
    check<float>(kroiFilterMedian_32f_C4R, 4, {57, 57}, specialOrNaN, byExchanges, 2);

    // In one channel, every window has each number from 0 to 65536 once. In the others, the largest of them is NaN.
    constexpr int width = 65537, windows = 100, nan = width / 2 + windows / 2;
    Image<float> row(width + windows - 1, 1, 3, gapless), medians(windows, 1, 3, gapless);
    row.fill([&](int x, int, int c) {
        const float number = float(width - 1 - (x + width - nan) * 1000 % width);
        return x == nan && c > 0 ? NAN : number;
    });
    Block buffer(4 * width);
    ASSERT_EQ(kroiFilterMedian_32f_C3R(row.data(), row.step(), medians.data(), medians.step(), medians.size(),
                                       {width, 1}, {0, 0}, buffer),
              StatusOk);
    const auto expected = withChannels(medians, 3, [&](int x, int, int c) {
        const bool isNaNBeforeMiddle = c > 0 && x > windows / 2;
        return c > 0 && x == windows / 2 ? NAN : float(width / 2 - isNaNBeforeMiddle);
    });
    EXPECT_TRUE(sameBits(medians, expected));
}

TEST(Median, OnePixelOfFloatsIsCopiedWithAnyStep) {
    Image<float> src(5, 4, 3, odd), dst(5, 4, 3, odd);
    src.fillRandom(1);
    ASSERT_NE(src.step() % 4, 0);
    EXPECT_EQ(
        kroiFilterMedian_32f_C3R(src.data(), src.step(), dst.data(), dst.step(), src.size(), {1, 1}, {0, 0}, nullptr),
        StatusOk);
    EXPECT_TRUE(sameBits(dst, src));
}

TEST(Median, KeepsDenormalsThatTheCallerFlushes) {
    const double row[] = {3e-320, 1e-320, 2e-320};
    double median = 0;
    Block buffer(608);
    _MM_SET_DENORMALS_ZERO_MODE(_MM_DENORMALS_ZERO_ON);
    kroiFilterMedian_64f_C1R(row, 24, &median, 8, {1, 1}, {3, 1}, {0, 0}, buffer);
    EXPECT_EQ(_MM_GET_DENORMALS_ZERO_MODE(), _MM_DENORMALS_ZERO_ON);
    _MM_SET_DENORMALS_ZERO_MODE(_MM_DENORMALS_ZERO_OFF);
    EXPECT_EQ(median, 2e-320);
}

TEST(Median, ChecksInOrder) {
    float from[21] = {}, to[3];
    const auto floats = kroiFilterMedian_32f_C3R;
    EXPECT_EQ(floats(from, 0, nullptr, 1, {0, 1}, {2, 1}, {3, 0}, nullptr), StatusNullPointer);
    EXPECT_EQ(floats(from, 0, to, 1, {0, 1}, {2, 1}, {3, 0}, nullptr), StatusBadSize);
    EXPECT_EQ(floats(from, 0, to, 1, {1, 1}, {2, 1}, {3, 0}, nullptr), StatusBadStep);
    EXPECT_EQ(floats(from, 1, to, 1, {1, 1}, {2, 1}, {3, 0}, nullptr), StatusBadMaskSize);
    EXPECT_EQ(floats(from, 1, to, 1, {1, 1}, {3, 1}, {3, 0}, nullptr), StatusBadAnchor);
    EXPECT_EQ(floats(from, 83, to, 1, {1, 1}, {7, 1}, {0, 0}, nullptr), StatusBadStep);
    EXPECT_EQ(floats(from, 84, to, 1, {1 << 30, 1}, {1, 1}, {0, 0}, nullptr), StatusBadStep);
    EXPECT_EQ(floats(from, 84, to, 1, {1, 1}, {7, 1}, {0, 0}, nullptr), StatusNullPointer);
    EXPECT_EQ(floats(from, 60, to, 1, {1, 1}, {5, 1}, {0, 0}, nullptr), StatusOk);
    double pixel = 0;
    EXPECT_EQ(kroiFilterMedian_64f_C1R(&pixel, 8, &pixel, 8, {0, 1}, {1, 1}, {0, 0}, nullptr), StatusNullPointer);
}

TEST(Median, BufferSizes) {
    int bytes = 0;
    EXPECT_EQ(kroiFilterMedianGetBufferSize_32f({9, 9}, {3, 5}, 4, &bytes), StatusOk);
    EXPECT_EQ(bytes, 60);
    EXPECT_EQ(kroiFilterMedianGetBufferSize_64f({9, 9}, {3, 5}, 1, &bytes), StatusOk);
    EXPECT_EQ(bytes, 2240);
    for (const auto query : {kroiFilterMedianGetBufferSize_32f, kroiFilterMedianGetBufferSize_64f}) {
        EXPECT_EQ(query({0, 1}, {2, 1}, 2, nullptr), StatusNullPointer);
        EXPECT_EQ(query({0, 1}, {2, 1}, 2, &bytes), StatusBadSize);
        EXPECT_EQ(query({1, 1}, {2, 1}, 2, &bytes), StatusBadMaskSize);
        EXPECT_EQ(query({1, 1}, {1, 1}, 2, &bytes), StatusUnsupportedChannels);
        EXPECT_EQ(query({1, 1}, {32769, 32769}, 1, &bytes), StatusSizeTooLarge);
    }
}

TEST(Median, RunsCleanly) {
    for (const int side : {3, 11, 13, 47}) {
        Image<double> src(side, side, 1, gapless);
        Block buffer(136 * side * side + 200);
        double median;
        EXPECT_TRUE(runsCleanly([&] {
            kroiFilterMedian_64f_C1R(src.data(), src.step(), &median, 8, {1, 1}, {side, side}, {0, 0}, buffer);
        }));
    }
}

}  // namespace
