#include <kro/extrema_filters.h>

#include <cmath>
#include <functional>

#include "support/bordered.h"
#include "support/memory.h"

using namespace test;

namespace {

template <class T> struct Filter {
    template <class Function>
    Filter(Function function, bool largest, DataType type, int channels, int written)
        : largest(largest), type(type), channels(channels), written(written), function(function) {}
    bool largest;
    DataType type;
    int channels, written;
    std::function<StatusCode(const T*, int, T*, int, Size2D, Size2D, unsigned, const Constants<T>&, uint8_t*)> function;

    StatusCode operator()(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Size2D mask,
                          unsigned border) const {
        int bytes = 0, channel = 0;
        EXPECT_EQ(StatusOk, kroiFilterMinBorderGetBufferSize(size, mask, type, channels, &bytes));
        const Constants<T> constants(written, [&] { return borderConstants[channel++]; });
        return function(src, srcStep, dst, dstStep, size, mask, border, constants, Block(bytes, 1));
    }
};

#define LAYOUTS(name, ...)                                                                               \
    {name##_C1R, __VA_ARGS__, 1, 1}, {name##_C3R, __VA_ARGS__, 3, 3}, {name##_C4R, __VA_ARGS__, 4, 4}, { \
        name##_AC4R, __VA_ARGS__, 4, 3                                                                   \
    }
#define FILTERS(t) \
    { LAYOUTS(kroiFilterMaxBorder_##t, true, DataType##t), LAYOUTS(kroiFilterMinBorder_##t, false, DataType##t) }
const Filter<uint8_t> bytes[] = FILTERS(8u);
const Filter<uint16_t> unsignedWords[] = FILTERS(16u);
const Filter<int16_t> signedWords[] = FILTERS(16s);
const Filter<float> floats[] = FILTERS(32f);

// These skip NaNs.
double better(bool largest, double a, double b) { return largest ? std::fmax(a, b) : std::fmin(a, b); }

// Of zeros with both signs, either may come.
template <class T> void dropSignsOfZeros(Image<T>& image) {
    image.fill([&](int x, int y, int c) { return image.get(x, y, c) + T(0); });
}

template <class T, class Fill>
void check(const Filter<T>& filter, Size2D size, Size2D mask, unsigned border, Fill fill) {
    const Region region = {(mask.width - 1) / 2, (mask.height - 1) / 2, size.width, size.height};
    Image<T> src(size.width + mask.width - 1, size.height + mask.height - 1, filter.channels, {3, 24});
    Image<T> dst(size.width, size.height, filter.channels, {5, 8});
    fill(src);
    Image<T> expected(dst.fill([](int x, int, int) { return x; }));
    const Seen<T> seen(src, region, mask, border);
    expected.fill([&](int x, int y, int c) {
        if (c >= filter.written) return double(T(x));
        double best = NAN;
        for (int i = 0; i < mask.width * mask.height; ++i)
            best = better(filter.largest, best, seen.get(x + i % mask.width, y + i / mask.width, c));
        return best;
    });
    ASSERT_EQ(StatusOk, filter(firstOf(src, region), src.step(), dst.data(), dst.step(), size, mask, border));
    dropSignsOfZeros(dst);
    dropSignsOfZeros(expected);
    ASSERT_TRUE(sameBits(dst, expected)) << "mask " << mask.width << " x " << mask.height << ", border " << border;
}

template <class T, class Fill> void checkAll(const Filter<T> (&filters)[8], Fill fill) {
    const Size2D masks[] = {{1, 1}, {2, 2}, {3, 3}, {1, 4}, {4, 1}, {5, 6}, {7, 2}, {2, 8}, {9, 7}};
    int turn = 0;
    for (const unsigned kind : {BorderReplicate, BorderMirror, BorderConstant})
        for (unsigned sides = 0; sides <= 0xF0; sides += 0x10, ++turn)
            for (const Size2D mask : masks)
                for (const Size2D size : {Size2D{1, 1}, {2, 9}, {7, 4}, {11, 10}})
                    check(filters[turn++ % 8], size, mask, kind | sides, fill);
    for (const Filter<T>& filter : filters) {
        for (const int width : {16, 33, 70, 520}) check(filter, {width, 5}, {3, 3}, BorderMirror, fill);
        check(filter, {35, 30}, {6, 9}, BorderConstant, fill);
    }
}

// Slopes with noise: under large masks, noise alone has the same extreme everywhere.
template <class T> void fillSlopes(Image<T>& image) {
    std::mt19937 random(unsigned(image.width));
    const int scale = sizeof(T) == 1 ? 1 : 257, middle = std::is_signed_v<T> ? 128 : 0;
    image.fill([&](int x, int y, int c) {
        return (std::abs((x + 3 * y + 50 * c + 100) % 440 - 220) + int(random() % 32) - middle) * scale;
    });
}

}  // namespace

TEST(Extrema, bytes) { checkAll(bytes, fillSlopes<uint8_t>); }
TEST(Extrema, unsignedWords) { checkAll(unsignedWords, fillSlopes<uint16_t>); }
TEST(Extrema, signedWords) { checkAll(signedWords, fillSlopes<int16_t>); }
TEST(Extrema, floats) { checkAll(floats, fillSlopes<float>); }

TEST(Extrema, masksOfAnySide) {
    for (int side = 1; side < 130; side += side < 34 ? 1 : 13) {
        check(bytes[side % 8], {150, 2}, {side, 2}, BorderMirror, fillSlopes<uint8_t>);
        check(bytes[side % 8], {3, 150}, {2, side}, BorderReplicate, fillSlopes<uint8_t>);
    }
}

TEST(Extrema, skipsNaN) {
    std::mt19937 random(1);
    for (const int others : {1, 3, 20})  // the last image leaves many masks without a number
        checkAll(floats, [&](Image<float>& image) {
            image.fill([&](int, int, int) { return random() % others ? NAN : fewValues<float>(random); });
        });
    checkAll(floats, [&](Image<float>& image) {
        fillSlopes(image);
        image.set(int(random() % image.width), int(random() % image.height), 0, NAN);
    });
}

TEST(Extrema, skipsConstantsThatAreNaN) {
    const float src[] = {NAN, 1, 2, NAN, 3, NAN, NAN, NAN, NAN};
    float dst[9] = {};
    const auto filter = [&](Size2D mask) {
        Block buffer(1000, 1);
        EXPECT_EQ(StatusOk, kroiFilterMinBorder_32f_C1R(src, 12, dst, 12, {3, 3}, mask, BorderConstant, NAN, buffer));
        std::replace_if(
            dst, dst + 9, [](float value) { return value != value; }, -1.0f);
        return std::vector(dst, dst + 9);
    };
    EXPECT_EQ((std::vector<float>{1, 1, 1, 3, 3, 3, -1, -1, -1}), filter({3, 1}));
    EXPECT_EQ((std::vector<float>{-1, 1, 2, -1, 1, 2, -1, 3, -1}), filter({1, 3}));
    EXPECT_EQ(std::vector<float>(9, 1), filter({9, 9}));
}

TEST(Extrema, stepsMayBeNegativeAndAreRoundedDown) {
    const int16_t src[] = {1, 9, 2, 5, 3, 4, 0, 0, 7};
    int16_t dst[9] = {};
    EXPECT_EQ(StatusOk, signedWords[0](src + 6, -5, dst, 7, {3, 3}, {1, 2}, BorderReplicate));
    EXPECT_EQ((std::vector<int16_t>{5, 3, 7, 5, 9, 4, 1, 9, 2}), std::vector(dst, dst + 9));
}

TEST(Extrema, runsCleanly) {
    for (const Filter<float>& filter : floats) {
        Image<float> src(37, 20, filter.channels, gapless), dst(src.fillRandom(1));
        EXPECT_TRUE(runsCleanly([&] {
            filter(src.data(), src.step(), dst.data(), dst.step(), src.size(), {9, 9}, BorderConstant);
        }));
    }
}

TEST(Extrema, checksInOrder) {
    uint8_t src[4] = {}, dst[4], buffer[200];
    const Size2D one = {1, 1}, none = {1, 0};
    const auto filter = kroiFilterMinBorder_8u_AC4R;
    EXPECT_EQ(StatusNullPointer, filter(src, 0, dst, 0, none, none, 0x100, nullptr, nullptr));
    EXPECT_EQ(StatusBadSize, filter(src, 0, dst, 0, none, none, 0x100, nullptr, buffer));
    EXPECT_EQ(StatusBadMaskSize, filter(src, 0, dst, 0, one, none, 0x100, nullptr, buffer));
    for (const unsigned border : {0u, 4u, 7u, 0x10u, 0xF4u, 0x106u})
        EXPECT_EQ(StatusBadBorder, filter(src, 0, dst, 0, one, one, border, nullptr, buffer));
    EXPECT_EQ(StatusNullPointer, filter(src, 0, dst, 0, one, one, 0xF6, nullptr, buffer));
    EXPECT_EQ(StatusOk, filter(src, 0, dst, 0, one, one, BorderInMem, nullptr, buffer));
}

TEST(Extrema, bufferSizes) {
    const struct {
        Size2D region, mask;
        DataType type;
        int channels, size;
    } cases[] = {{{100, 50}, {5, 3}, DataType32f, 1, 2624}, {{100, 50}, {5, 1}, DataType8u, 1, 512},
                 {{100, 50}, {1, 5}, DataType8u, 1, 1312},  {{100, 50}, {1, 1}, DataType8u, 1, 192},
                 {{64, 48}, {4, 4}, DataType16s, 3, 3616},  {{640, 480}, {7, 7}, DataType32f, 4, 164928},
                 {{10, 10}, {20, 3}, DataType8u, 1, 512},   {{1, 1}, {1, 1}, DataType8u, 1, 128}};
    const auto query = kroiFilterMaxBorderGetBufferSize;
    int size = 0;
    for (const auto& expected : cases) {
        EXPECT_EQ(StatusOk, query(expected.region, expected.mask, expected.type, expected.channels, &size));
        EXPECT_EQ(expected.size, size);
    }
    const Size2D one = {1, 1}, none = {0, 1}, huge = {INT32_MAX, INT32_MAX};
    EXPECT_EQ(StatusNullPointer, query(none, none, DataType64f, 2, nullptr));
    EXPECT_EQ(StatusBadSize, query(none, none, DataType64f, 2, &size));
    EXPECT_EQ(StatusBadMaskSize, query(one, none, DataType64f, 2, &size));
    EXPECT_EQ(StatusUnsupportedChannels, query(one, one, DataType64f, 2, &size));
    EXPECT_EQ(StatusUnsupportedDataType, query(one, one, DataType64f, 1, &size));
    EXPECT_EQ(StatusSizeTooLarge, query(huge, huge, DataType32f, 4, &size));
    EXPECT_EQ(128, size);
}

TEST(Extrema3x3, skipsNaN) {
    std::mt19937 random(1);
    for (const bool largest : {true, false})
        for (const int others : {1, 3, 20})
            for (const int width : {1, 2, 3, 4, 7, 61})
                for (const int height : {1, 2, 4, 9}) {
                    Image<double> src(width + 2, height + 2, 1, {3, 8}), dst(width, height, 1, {5, 16}), expected(dst);
                    src.fill([&](int, int, int) { return random() % others ? NAN : fewValues<double>(random); });
                    expected.fill([&](int x, int y, int) {
                        double best = NAN;
                        for (int i = 0; i < 9; ++i) best = better(largest, best, src.get(x + i % 3, y + i / 3));
                        return best;
                    });
                    const auto filter = largest ? kroiDilate3x3_64f_C1R : kroiErode3x3_64f_C1R;
                    const double* const first = firstOf(src, {1, 1, width, height});
                    ASSERT_EQ(StatusOk, filter(first, src.step() + 4, dst.data(), dst.step() + 7, dst.size()));
                    dropSignsOfZeros(dst);
                    dropSignsOfZeros(expected);
                    ASSERT_TRUE(sameBits(dst, expected));
                }
}

TEST(Extrema3x3, checksInOrder) {
    double src[9] = {}, dst[1];
    EXPECT_EQ(StatusNullPointer, kroiDilate3x3_64f_C1R(src + 4, 0, nullptr, 0, {0, 1}));
    EXPECT_EQ(StatusBadStep, kroiDilate3x3_64f_C1R(src + 4, 0, dst, 8, {0, 1}));
    EXPECT_EQ(StatusBadSize, kroiDilate3x3_64f_C1R(src + 4, 1, dst, 1, {0, 1}));
    EXPECT_EQ(StatusStepTooSmall, kroiDilate3x3_64f_C1R(src + 4, 23, dst, 8, {1, 1}));
    EXPECT_EQ(StatusStepTooSmall, kroiDilate3x3_64f_C1R(src + 4, 24, dst, 7, {1, 1}));
    EXPECT_EQ(StatusStepTooSmall, kroiDilate3x3_64f_C1R(src + 4, 24, dst, 8, {1 << 29, 1}));
    EXPECT_EQ(StatusOk, kroiDilate3x3_64f_C1R(src + 4, 24, dst, 8, {1, 1}));
}
