#include <kro/hog.h>

#include <cmath>

#include "support/bordered.h"
#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

constexpr HogConfig usual = {0, 8, 16, 8, 9, 4.0f, 0.2f, {32, 16}};

struct Spec : Block {
    explicit Spec(const HogConfig& config) : Block(sizeFor(config)) {
        EXPECT_EQ(kroiHOGInit(&config, *this), StatusOk);
    }
    static int sizeFor(const HogConfig& config) {
        int bytes = 0;
        EXPECT_EQ(kroiHOGGetSize(&config, &bytes), StatusOk);
        return bytes;
    }
};

// The orientation in bins, and the magnitude.
template <class T> std::pair<double, double> voteAt(const Bordered<T>& src, int x, int y, int bins) {
    float dx = 0, dy = 0;
    for (int c = 0; c < src.image.channels; ++c) {
        const float cx = src.get(x + 1, y, c) - src.get(x - 1, y, c), cy = src.get(x, y + 1, c) - src.get(x, y - 1, c);
        if (cx * cx + cy * cy > dx * dx + dy * dy) std::tie(dx, dy) = std::pair(cx, cy);
    }
    const double angle = dx * dx >= dy * dy ? dx * dy / (dx * dx + 0.28 * dy * dy + 0x1p-52)
                                            : M_PI / 2 - dx * dy / (dy * dy + 0.28 * dx * dx);
    return {(angle + M_PI) * bins / M_PI - 0.5, std::hypot(dx, dy)};
}

template <class T> std::vector<double> blockAt(const Bordered<T>& src, int left, int top, const HogConfig& config) {
    const int bins = config.binCount;
    const double cell = config.cellSize;
    std::vector<double> block(4 * bins);
    for (int y = 0; y < config.blockSize; ++y)
        for (int x = 0; x < config.blockSize; ++x) {
            const auto [place, magnitude] = voteAt(src, left + x, top + y, bins);
            const auto tent = [&](int i, int n) {
                return std::max(0.0, 1 - std::fabs((i + 0.5) / cell - 0.5 - n));
            };
            const double bell = std::exp(-std::pow(std::hypot(x + 0.5 - cell, y + 0.5 - cell) / config.sigma, 2) / 2);
            for (int k = 0; k < 4; ++k) {
                const double weight = magnitude * bell * tent(x, k / 2) * tent(y, k % 2), fraction = place - int(place);
                block[k * bins + int(place) % bins] += weight * (1 - fraction);
                block[k * bins + int(place + 1) % bins] += weight * fraction;
            }
        }
    for (const double clip : {double(config.clipThreshold), 1.0}) {
        double squares = 0x1p-22;
        for (const double value : block) squares += value * value;
        for (double& value : block) value = std::min(value / std::sqrt(squares), clip);
    }
    return block;
}

template <class T, class Value>
using Function = StatusCode(const T*, int, Size2D, const Point2D*, int, float*, const HogSpec*, unsigned, Value,
                            uint8_t*);

// The region is one pixel larger than `trimmed`, which is all that is there to be read.
template <class T, class Value>
void checkCall(Function<T, Value>* function, const HogConfig& config, Size2D trimmed, unsigned border) {
    Bordered<T> src(trimmed, std::is_pointer_v<Value> ? 3 : 1, 1, border, wholeSteps[1]);
    src.image.fillRandom(border);
    const Point2D last = {trimmed.width - config.windowSize.width, trimmed.height - config.windowSize.height};
    const Point2D locations[] = {{-1, 0}, last, {last.x + 1, 0}, {0, INT32_MAX}, {0, 0}};
    const int across = (config.windowSize.width - config.blockSize) / config.blockStride + 1;
    const int down = (config.windowSize.height - config.blockSize) / config.blockStride + 1;
    std::vector<double> expected;
    for (const Point2D at : {last, Point2D{0, 0}})
        for (int i = 0; i < across * down; ++i) {
            const Point2D block = config.blocksByColumn ? Point2D{i / down, i % down} : Point2D{i % across, i / across};
            const auto values =
                blockAt(src, at.x + block.x * config.blockStride, at.y + block.y * config.blockStride, config);
            expected.insert(expected.end(), values.begin(), values.end());
        }

    Spec spec(config);
    const Size2D size = {trimmed.width + 1, trimmed.height + 1};
    int bufferBytes = 0, descriptorBytes = 0;
    ASSERT_EQ(kroiHOGGetBufferSize(spec, size, &bufferBytes), StatusOk);
    ASSERT_EQ(kroiHOGGetDescriptorSize(spec, &descriptorBytes), StatusOk);
    ASSERT_EQ(2 * descriptorBytes, int(expected.size() * sizeof(float)));
    Image<float> dst(int(expected.size()), 1);
    Block buffer(bufferBytes);
    ASSERT_TRUE(runsCleanly([&] {
        EXPECT_EQ(function(src.data(), src.step(), size, locations, 5, dst.data(), spec, border, src.constant, buffer),
                  StatusOk);
    }));
    EXPECT_TRUE(dst.guardsIntact());
    for (int i = 0; i < dst.width; ++i) ASSERT_NEAR(dst.get(i, 0), expected[i], 1e-5) << i << ", border " << border;
}

template <class T, class Value> void check(Function<T, Value>* function) {
    for (const unsigned border : {0x01, 0x03, 0x06, 0xF0, 0x53, 0xA6}) {
        checkCall(function, usual, {264, 24}, border);
        checkCall(function, {1, 3, 6, 3, 16, 2.0f, 0.3f, {9, 12}}, {261, 15}, border);
        checkCall(function, {0, 2, 4, 6, 2, 9.0f, 0.5f, {4, 10}}, {4, 10}, border);
    }
}

TEST(Hog, DescribesTheWindowsThatFit) {
    check(kroiHOG_8u32f_C1R);
    check(kroiHOG_8u32f_C3R);
    check(kroiHOG_16u32f_C1R);
    check(kroiHOG_16u32f_C3R);
    check(kroiHOG_16s32f_C1R);
    check(kroiHOG_16s32f_C3R);
    check(kroiHOG_32f_C1R);
    check(kroiHOG_32f_C3R);
}

TEST(Hog, GradientsWithoutAnAngleHaveNoVote) {
    Image<float> src(32, 16, 1, gapless), dst(108, 1);
    src.fillRandom(1).set(5, 5, 0, NAN);
    src.set(20, 9, 0, INFINITY);
    ASSERT_EQ(kroiHOG_32f_C1R(src.data(), src.step(), src.size(), nullptr, 1, dst.data(), Spec(usual), BorderMirror, 0,
                              Block(12 * 32 * 16)),
              StatusOk);
    for (int i = 0; i < dst.width; ++i) EXPECT_TRUE(dst.get(i, 0) > 0 && dst.get(i, 0) < 1) << i;
}

// Rounded down, dx * dy overflows and the sum of the squares does not, which makes an angle that is no bin's.
TEST(Hog, InfiniteAnglesHaveNoVote) {
    Spec spec({0, 2, 4, 2, 9, 4.0f, 0.2f, {4, 4}});
    Image<float> src(4, 4, 1, gapless), dst(36, 1);
    src.fill([](int x, int y, int) { return float(x - y) * 1e30f; });
    const CallersRounding rounding(_MM_ROUND_DOWN);
    ASSERT_EQ(kroiHOG_32f_C1R(src.data(), src.step(), src.size(), nullptr, 1, dst.data(), spec, BorderReplicate, 0,
                              Block(12 * 4 * 4)),
              StatusOk);
    for (int i = 0; i < dst.width; ++i) EXPECT_EQ(dst.get(i, 0), 0) << i;
}

TEST(Hog, RefusesBadConfigurations) {
    const auto with = [](int32_t HogConfig::*field, int32_t value) {
        HogConfig config = usual;
        config.*field = value;
        int bytes = 0;
        const StatusCode status = kroiHOGGetSize(&config, &bytes);
        return status ? status : bytes;
    };
    EXPECT_EQ(with(&HogConfig::blockStride, 16), 72 + 4096);
    EXPECT_EQ(with(&HogConfig::blockStride, 24), StatusBadSize);
    for (const int stride : {0, -8, 4}) EXPECT_EQ(with(&HogConfig::blockStride, stride), StatusUnsupportedMode);
    EXPECT_EQ(with(&HogConfig::blockSize, 24), StatusUnsupportedMode);
    EXPECT_EQ(with(&HogConfig::binCount, 17), StatusUnsupportedMode);
}

TEST(Hog, SizesDoNotWrap) {
    HogConfig config = usual;
    config.windowSize = {1 << 20, 1 << 20};
    Spec spec(config);
    int bytes = 0;
    EXPECT_EQ(kroiHOGGetDescriptorSize(spec, &bytes), StatusSizeTooLarge);
    EXPECT_EQ(kroiHOGGetBufferSize(spec, config.windowSize, &bytes), StatusSizeTooLarge);
    EXPECT_EQ(kroiHOGGetBufferSize(spec, {1 << 20, 16}, &bytes), StatusBadSize);
    EXPECT_EQ(kroiHOGGetDescriptorSize(Block(100), &bytes), StatusRecordMismatch);
}

}  // namespace
