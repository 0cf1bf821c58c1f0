#include <kro/convert.h>

#include <algorithm>
#include <utility>

#include "support/conversion.h"

using namespace test;

template <class To> using Up = StatusCode (*)(const uint8_t*, int, To*, int, Size2D);
template <class To> void checkUp(Up<To> c1, Up<To> c3, Up<To> c4, Up<To> ac4) {
    const Up<To> functions[] = {c1, c3, c4, ac4};
    const double lowest = std::numeric_limits<To>::min(), span = std::numeric_limits<To>::max() - lowest;
    for (int i = 0; i < 4; ++i)
        checkConversion<uint8_t, To>(everyLayout[i], functions[i],
                                     [=](int x) { return To(x * (span / 255) + lowest); });
}

TEST(Scale, bytesFillWiderRanges) {
    checkUp(kroiScale_8u16u_C1R, kroiScale_8u16u_C3R, kroiScale_8u16u_C4R, kroiScale_8u16u_AC4R);
    checkUp(kroiScale_8u16s_C1R, kroiScale_8u16s_C3R, kroiScale_8u16s_C4R, kroiScale_8u16s_AC4R);
    checkUp(kroiScale_8u32s_C1R, kroiScale_8u32s_C3R, kroiScale_8u32s_C4R, kroiScale_8u32s_AC4R);
    const auto functions = {kroiScale_8u32f_C1R, kroiScale_8u32f_C3R, kroiScale_8u32f_C4R, kroiScale_8u32f_AC4R};
    for (int i = 0; i < 4; ++i)
        checkConversion<uint8_t, float>(
            everyLayout[i], [&](auto... arguments) { return functions.begin()[i](arguments..., -0.3f, 1.7f); },
            [](int x) {
                const volatile float factor = (1.7f + 0.3f) / 255, product = float(x) * factor;
                return product - 0.3f;
            });
}

template <class From> using Down = StatusCode (*)(const From*, int, uint8_t*, int, Size2D, int);
template <class From> void checkDown(Down<From> c1, Down<From> c3, Down<From> c4, Down<From> ac4) {
    const Down<From> functions[] = {c1, c3, c4, ac4};
    const int64_t lowest = std::numeric_limits<From>::min(),
                  part = (int64_t(std::numeric_limits<From>::max()) - lowest) / 255;
    for (const int hint : {HintAccurate, HintFast, HintNone})
        for (int i = 0; i < 4; ++i)
            checkConversion<From, uint8_t>(
                everyLayout[i], [&](auto... arguments) { return functions[i](arguments..., hint); },
                [=](From x) {
                    const int64_t above = x - lowest, nearest = (above + part / 2) / part;
                    const bool isOneMore = hint != HintAccurate && above % part == (part - 1) / 2 && nearest < 128;
                    return uint8_t(nearest + isOneMore);
                });
}

TEST(Scale, integersShrinkToBytes) {
    checkDown(kroiScale_16u8u_C1R, kroiScale_16u8u_C3R, kroiScale_16u8u_C4R, kroiScale_16u8u_AC4R);
    checkDown(kroiScale_16s8u_C1R, kroiScale_16s8u_C3R, kroiScale_16s8u_C4R, kroiScale_16s8u_AC4R);
    checkDown(kroiScale_32s8u_C1R, kroiScale_32s8u_C3R, kroiScale_32s8u_C4R, kroiScale_32s8u_AC4R);
}

// The fast form is one more exactly where the rest is just short of a half, in the lower half of the range.
TEST(Scale, fastIsOneMoreFor128Values) {
    std::vector<uint16_t> words(65536);
    std::vector<uint8_t> fast(65536), accurate(65536);
    for (int i = 0; i < 65536; ++i) words[i] = uint16_t(i);
    kroiScale_16u8u_C1R(words.data(), 131072, fast.data(), 65536, {65536, 1}, HintFast);
    kroiScale_16u8u_C1R(words.data(), 131072, accurate.data(), 65536, {65536, 1}, HintAccurate);
    for (int i = 0; i < 65536; ++i) {
        ASSERT_EQ((i + 128) / 257, accurate[i]);
        ASSERT_EQ(accurate[i] + (i < 32768 && i % 257 == 128), fast[i]) << i;
    }
    const int32_t ints[] = {-1, 8421504 - 0x7FFFFFFF - 1, 8421503 - 0x7FFFFFFF - 1, 8421505 - 0x7FFFFFFF - 1,
                            0,  16843009 * 5 + 8421504};
    uint8_t results[6];
    kroiScale_32s8u_C1R(ints, 24, results, 6, {6, 1}, HintFast);
    EXPECT_TRUE(std::equal(results, results + 6, std::initializer_list<uint8_t>{128, 1, 0, 1, 128, 133}.begin()));
    kroiScale_32s8u_C1R(ints, 24, results, 6, {6, 1}, HintAccurate);
    EXPECT_TRUE(std::equal(results, results + 6, std::initializer_list<uint8_t>{127, 0, 0, 1, 128, 133}.begin()));
}

TEST(Scale, floatsShrinkToBytes) {
    const auto functions = {kroiScale_32f8u_C1R, kroiScale_32f8u_C3R, kroiScale_32f8u_C4R, kroiScale_32f8u_AC4R};
    const std::pair<float, float> ranges[] = {
        {-100, 300}, {32767, 32768.5f}, {1e7f, 1e7f + 1}, {1e7f, 1e7f + 3}, {-INFINITY, 0}};
    for (const unsigned control : {0x1F80u, 0x5F80u})
        for (int i = 0; i < 20; ++i) {
            const auto [vMin, vMax] = ranges[i / 4];
            checkConversion<float, uint8_t>(
                everyLayout[i % 4],
                [&, vMin = vMin, vMax = vMax](auto... arguments) {
                    Environment environment(control);
                    const StatusCode status = functions.begin()[i % 4](arguments..., vMin, vMax);
                    return _mm_getcsr() == control ? status : StatusBadArgument;
                },
                [vMin = vMin, vMax = vMax](float x) {
                    const volatile float factor = 255 / (vMax - vMin), start = factor * vMin,
                                         product = (x < vMax ? std::max(x, vMin) : vMax) * factor;
                    const float scaled = product - start;
                    return std::isnan(scaled) ? uint8_t(0) : saturated<uint8_t>(rounded(scaled, RoundNear));
                });
        }
    const float values[] = {0.5f, 0.25f, -3, 7, NAN};
    uint8_t results[5];
    EXPECT_EQ(StatusOk, kroiScale_32f8u_C1R(values, 20, results, 5, {5, 1}, 0, 1));
    EXPECT_TRUE(std::equal(results, results + 5, std::initializer_list<uint8_t>{128, 64, 0, 255, 255}.begin()));
}

TEST(Scale, rangesBeyondSinglePrecisionGoThereAndBack) {
    Image<uint8_t> bytes(256, 1), again(bytes);
    Image<float> floats(256, 1);
    bytes.fill([](int x, int, int) { return x; });
    constexpr float largest = std::numeric_limits<float>::max();
    const std::pair<float, float> ranges[] = {
        {-3e38f, 3e38f}, {-largest, largest}, {0, 7e-37f}, {-1e-40f, 1e-40f}, {3e-40f, 4e-40f}};
    for (const auto& [vMin, vMax] : ranges) {
        EXPECT_EQ(StatusOk, kroiScale_8u32f_C1R(bytes.data(), 256, floats.data(), 1024, bytes.size(), vMin, vMax));
        for (int x = 0; x < 256; ++x) EXPECT_FLOAT_EQ(float(vMin + (double(vMax) - vMin) * x / 255), floats.get(x, 0));
        floats.set(0, 0, 0, -INFINITY);
        floats.set(255, 0, 0, NAN);
        EXPECT_EQ(StatusOk, kroiScale_32f8u_C1R(floats.data(), 1024, again.data(), 256, bytes.size(), vMin, vMax));
        EXPECT_TRUE(sameBits(again, bytes)) << "from " << vMin << " to " << vMax;
    }
}

TEST(Scale, checksTheRangeFirst) {
    uint8_t bytes[4];
    float floats[4];
    EXPECT_EQ(StatusBadScaleRange, kroiScale_8u32f_C1R(nullptr, 0, floats, 0, {0, 0}, 1, 1));
    EXPECT_EQ(StatusBadScaleRange, kroiScale_32f8u_AC4R(nullptr, 0, bytes, 0, {0, 0}, 2, 1));
    EXPECT_EQ(StatusNullPointer, kroiScale_32f8u_C3R(nullptr, 0, bytes, 0, {0, 0}, 0, 1));
    EXPECT_EQ(StatusBadSize, kroiScale_8u32f_C4R(bytes, 0, floats, 0, {1, 0}, 0, 1));
    EXPECT_EQ(StatusBadStep, kroiScale_32f8u_C1R(floats, 4, bytes, 0, {1, 1}, 0, 1));

    const CallersRounding rounding(_MM_ROUND_UP);
    const unsigned before = _mm_getcsr();
    EXPECT_EQ(StatusBadScaleRange, kroiScale_32f8u_C1R(floats, 4, bytes, 1, {1, 1}, 1e10f, 0.1f));  // inexact
    EXPECT_EQ(before, _mm_getcsr());
}
