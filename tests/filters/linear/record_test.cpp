// Sizes, statuses and the record of the linear filter, and the 64f filter that makes no border.
#include <kro/filters.h>

#include <cmath>
#include <tuple>
#include <vector>

#include "filters/linear/record.h"
#include "support/memory.h"

using namespace test;

namespace {

struct Sizes {
    StatusCode status;
    int spec = -1, buffer = -1;
    bool operator==(const Sizes&) const = default;
};
std::ostream& operator<<(std::ostream& out, const Sizes& sizes) {
    return out << sizes.status << ": " << sizes.spec << ", " << sizes.buffer;
}

Sizes sizesOf(Size2D kernel, Size2D region, DataType dataType, DataType kernelType, int channels) {
    Sizes sizes = {StatusOk};
    sizes.status = kroiFilterBorderGetSize(kernel, region, dataType, kernelType, channels, &sizes.spec, &sizes.buffer);
    return sizes;
}

}  // namespace

TEST(LinearSpec, sizesAreFixed) {
    const struct {
        Size2D kernel, region;
        DataType dataType, kernelType;
        int channels;
        Sizes expected;
    } cases[] = {
        {{3, 3}, {100, 100}, DataType8u, DataType32f, 1, {StatusOk, 1407, 2335}},
        {{3, 3}, {100, 100}, DataType8u, DataType16s, 1, {StatusOk, 64 + 191 + 960, 960 + 320 + 95}},
        {{1, 5}, {30, 40}, DataType8u, DataType16s, 3, {StatusOk, 64 + 191 + 832, 2112 + 544 + 95}},
        {{7, 1}, {30, 40}, DataType8u, DataType16s, 4, {StatusOk, 64 + 191 + 640, 768 + 1440 + 95}},
        {{3, 3}, {640, 480}, DataType16s, DataType16s, 1, {StatusOk, 64 + 191 + 960, 3008 + 3872 + 95}},
        {{2, 2}, {10, 10}, DataType16s, DataType16s, 1, sizesOf({2, 2}, {10, 10}, DataType16s, DataType32f, 1)},
        {{5, 5}, {4, 100}, DataType32f, DataType32f, 1, {StatusOk, 128 + 191 + 2432 + 448, 960 + 3328 + 95}},
        {{5, 5}, {40, 30}, DataType32f, DataType32f, 3, {StatusOk, 128 + 191 + 2432 + 448, 576 + 44 * 6 * 12 + 95}},
        {{3, 3}, {9, 9}, DataType64f, DataType64f, 1, {StatusOk, 128 + 191, 288 + 243 + 158}},
        {{3, 1}, {1001, 17}, DataType32f, DataType32f, 1, {StatusOk, 64 + 191 + 320 + 64, 256 + 224 + 95}},
        {{1, 1}, {4000, 99}, DataType32f, DataType32f, 1, {StatusOk, 64 + 191 + 192 + 64, 192 + 95}},
        {{3, 3}, {9, 9}, DataType32f, DataType64f, 1, {StatusUnsupportedDataType}},
        {{3, 3}, {9, 9}, DataType64f, DataType16s, 1, {StatusUnsupportedDataType}},
        {{3, 3}, {9, 9}, DataType32s, DataType32f, 9, {StatusUnsupportedDataType}},
        {{3, 3}, {9, 9}, DataType64f, DataType64f, 3, {StatusBadChannel}},
        {{3, 3}, {9, 9}, DataType8u, DataType32f, 5, {StatusBadChannel}},
        {{3, 0}, {9, 9}, DataType8u, DataType32f, 5, {StatusBadSize}},
        {{3, 3}, {9, -1}, DataType8u, DataType32f, 5, {StatusBadSize}},
        {{3, 3}, {INT32_MAX, INT32_MAX}, DataType32f, DataType32f, 4, {StatusSizeTooLarge, -1, 0}},
        {{INT32_MAX, INT32_MAX}, {9, 9}, DataType8u, DataType32f, 1, {StatusSizeTooLarge, -1, 0}},
        {{60000, 60000}, {9, 9}, DataType64f, DataType64f, 1, {StatusSizeTooLarge, -1, 0}},
    };
    for (const auto& tested : cases)
        EXPECT_EQ(tested.expected,
                  sizesOf(tested.kernel, tested.region, tested.dataType, tested.kernelType, tested.channels))
            << tested.kernel.width << " x " << tested.kernel.height << " on " << tested.region.width << " x "
            << tested.region.height;
    int size;
    EXPECT_EQ(StatusNullPointer, kroiFilterBorderGetSize({3, 3}, {9, 9}, DataType8u, DataType16s, 1, nullptr, &size));
    EXPECT_EQ(StatusNullPointer, kroiFilterBorderGetSize({3, 3}, {9, 9}, DataType8u, DataType16s, 1, &size, nullptr));
}

// People filter an image in tiles with the buffer of the largest one. A tile no larger than the kernel needs larger
// strips.
TEST(LinearSpec, aBufferServesSmallerRegions) {
    const float taps[21 * 21] = {1};
    Image<float> src(400, 40, 1, {4, 8}), dst(src);
    src.fillRandom(1);
    for (const Size2D kernel : {Size2D{3, 3}, {21, 21}, {21, 1}, {1, 21}, {2, 2}})
        for (const Size2D tile : {Size2D{400, 1}, {1, 40}, {400, kernel.height}, {kernel.width, 40}}) {
            const Sizes sizes = sizesOf(kernel, {400, 41}, DataType32f, DataType32f, 1);
            std::vector<uint8_t> spec(size_t(sizes.spec)), buffer(size_t(sizes.buffer));
            EXPECT_EQ(StatusOk, kroiFilterBorderInit_32f(taps, kernel, DataType32f, 1, RoundNear,
                                                         (FilterBorderSpec*)spec.data()));
            EXPECT_EQ(StatusOk,
                      kroiFilterBorder_32f_C1R(src.data(), src.step(), dst.data(), dst.step(), tile, BorderReplicate,
                                               nullptr, (FilterBorderSpec*)spec.data(), buffer.data()));
            const int left = (kernel.width - 1) / 2, top = (kernel.height - 1) / 2;
            for (int y = 0; y < tile.height; ++y)
                for (int x = 0; x < tile.width; ++x)
                    ASSERT_EQ(src.get(std::max(x - left, 0), std::max(y - top, 0)), dst.get(x, y));
        }
}

TEST(LinearSpec, initialisersCheckInOrder) {
    const int16_t taps16[4] = {};
    const float taps32[4] = {};
    const double taps64[4] = {};
    Block spec(2048);
    const auto from16s = [&](const int16_t* taps, Size2D size, int divisor, DataType type, int channels, int mode) {
        return kroiFilterBorderInit_16s(taps, size, divisor, type, channels, mode, spec);
    };
    EXPECT_EQ(StatusNullPointer, from16s(nullptr, {0, 0}, 0, DataType32f, 0, 9));
    EXPECT_EQ(StatusBadSize, from16s(taps16, {1, 0}, 0, DataType32f, 0, 9));
    EXPECT_EQ(StatusUnsupportedDataType, from16s(taps16, {2, 2}, 0, DataType32f, 0, 9));
    EXPECT_EQ(StatusBadChannel, from16s(taps16, {2, 2}, 0, DataType8u, 0, 9));
    EXPECT_EQ(StatusBadRoundMode, from16s(taps16, {2, 2}, 0, DataType8u, 1, 3));
    EXPECT_EQ(StatusBadRoundMode, from16s(taps16, {2, 2}, 0, DataType8u, 1, 19));
    EXPECT_EQ(StatusZeroKernelDivisor, from16s(taps16, {2, 2}, 0, DataType8u, 1, 18));
    EXPECT_EQ(StatusOk, from16s(taps16, {2, 2}, 1, DataType8u, 1, 17));
    EXPECT_EQ(WarningAccurateIgnored, from16s(taps16, {2, 2}, 1, DataType16u, 1, 17));
    EXPECT_EQ(WarningAccurateIgnored, from16s(taps16, {2, 2}, 1, DataType16s, 2, 17));
    EXPECT_EQ(StatusNullPointer, kroiFilterBorderInit_32f(taps32, {2, 2}, DataType8u, 1, 1, nullptr));
    EXPECT_EQ(StatusBadSize, kroiFilterBorderInit_32f(taps32, {0, 2}, DataType64f, 7, 7, spec));
    EXPECT_EQ(StatusUnsupportedDataType, kroiFilterBorderInit_32f(taps32, {2, 2}, DataType64f, 7, 7, spec));
    EXPECT_EQ(StatusBadChannel, kroiFilterBorderInit_32f(taps32, {2, 2}, DataType32f, 7, 7, spec));
    EXPECT_EQ(StatusBadRoundMode, kroiFilterBorderInit_32f(taps32, {2, 2}, DataType32f, 1, 7, spec));
    EXPECT_EQ(WarningAccurateIgnored, kroiFilterBorderInit_32f(taps32, {2, 2}, DataType32f, 1, 18, spec));
    EXPECT_EQ(StatusUnsupportedDataType, kroiFilterBorderInit_64f(taps64, {2, 2}, DataType32f, 3, 7, spec));
    EXPECT_EQ(StatusBadChannel, kroiFilterBorderInit_64f(taps64, {2, 2}, DataType64f, 3, 7, spec));
    EXPECT_EQ(StatusBadRoundMode, kroiFilterBorderInit_64f(taps64, {2, 2}, DataType64f, 1, 0, spec));
    EXPECT_EQ(StatusOk, kroiFilterBorderInit_64f(taps64, {2, 2}, DataType64f, 1, 17, spec));
    EXPECT_EQ(StatusUnsupportedMode, kroiFilterBorderSetMode(HintNone, 1, spec));
    EXPECT_EQ(StatusOk, kroiFilterBorderSetMode(HintAccurate, 0, spec));
    EXPECT_EQ(StatusNullPointer, kroiFilterBorderSetMode(HintAccurate, 0, nullptr));
}

TEST(LinearSpec, holdsItsDivisorAndOffset) {
    const int16_t taps[] = {1, 2, 3, 4};
    Block memory(2048);
    const q6::FilterBorderRecord& record = *q6::recordIn<q6::FilterBorderRecord>(memory.data());
    const auto divisorOf = [&](int divisor) {
        kroiFilterBorderInit_16s(taps, {2, 2}, divisor, DataType8u, 3, RoundNear | RoundAccurate, memory);
        return std::tuple(int(record.divisorKind), record.shift, record.scale, record.floatDivisor, record.divisor,
                          record.doubleDivisor, record.singleDivisor);
    };
    EXPECT_EQ(std::tuple(0, 0, 1.0f, 1.0f, 1, 1.0, 1.0f), divisorOf(1));
    EXPECT_EQ(std::tuple(1, 3, 0.125f, 0.125f, 8, 0.125, 8.0f), divisorOf(8));
    EXPECT_EQ(std::tuple(4, 7), std::tuple(record.half, record.shiftMask));
    EXPECT_EQ(std::tuple(2, 0, -0.25f, -4.0f, -4, -4.0, -4.0f), divisorOf(-4));
    EXPECT_EQ(17, record.roundMode);
    ASSERT_EQ(StatusOk, kroiFilterBorderSetMode(HintFast, 5, memory));
    EXPECT_EQ(std::tuple(1, 5, -20.0f, 1),
              std::tuple(record.roundMode, record.offset, record.floatOffset, record.hint));
}

TEST(LinearSpec, holdsItsTapsAndTheirTables) {
    const int16_t taps[] = {1, 2, 3, 4, 5, 32767};
    Block memory(2048);
    const q6::FilterBorderRecord& record = *q6::recordIn<q6::FilterBorderRecord>(memory.data());
    const char* const first = (const char*)&record;

    ASSERT_EQ(StatusOk, kroiFilterBorderInit_16s(taps, {3, 2}, 2, DataType16s, 1, RoundNear, memory));
    ASSERT_EQ(std::tuple(first + 128, first + 192), std::tuple((char*)record.kernel16s, (char*)record.tapPairs));
    EXPECT_EQ(std::tuple(1, 0), std::tuple(int(record.kind), record.isFast));
    EXPECT_TRUE(std::equal(std::rbegin(taps), std::rend(taps), record.kernel16s));
    const int16_t pairs[4][2] = {{1, 2}, {3, 0}, {4, 5}, {32767, 0}};
    for (int i = 0; i < 2 * 4 * 8; ++i) EXPECT_EQ(pairs[i / 8 % 4][i % 2], record.tapPairs[i]) << i;

    for (const DataType type : {DataType16u, DataType16s}) {  // float taps
        ASSERT_EQ(StatusOk, kroiFilterBorderInit_16s(taps, {3, 2}, 2, type, 3, RoundNear, memory));
        ASSERT_EQ(std::tuple(first + 128, first + 192),
                  std::tuple((char*)record.kernel32f, (char*)record.broadcastTaps));
        for (int i = 0; i < 6; ++i) EXPECT_EQ(taps[5 - i] / 2.0f, record.kernel32f[i]);
        const float factor = type == DataType16s ? 0x1p-17f : 0.5f;
        for (int i = 0; i < 4 * 6; ++i) EXPECT_EQ(taps[i / 4] * factor, record.broadcastTaps[i]);
    }
}

TEST(LinearSpec, filtersCheckInOrder) {
    const int16_t taps[9] = {0, 0, 0, 0, 1};
    std::vector<uint8_t> spec(2048), buffer(4096);
    ASSERT_EQ(StatusOk,
              kroiFilterBorderInit_16s(taps, {3, 3}, 1, DataType8u, 3, RoundNear, (FilterBorderSpec*)spec.data()));
    uint8_t pixels[48] = {9}, result[48] = {};
    const auto filter = [&](const uint8_t* src, int srcStep, int dstStep, Size2D size, unsigned border,
                            const uint8_t* value) {
        return kroiFilterBorder_8u_C3R(src, srcStep, result, dstStep, size, border, value,
                                       (FilterBorderSpec*)spec.data(), buffer.data());
    };
    EXPECT_EQ(StatusNullPointer, filter(nullptr, 0, 0, {0, 0}, 0, nullptr));
    EXPECT_EQ(StatusNullPointer, filter(pixels, 0, 0, {0, 0}, BorderConstant | BorderInMemTop, nullptr));
    EXPECT_EQ(StatusBadSize, filter(pixels, 0, 0, {4, 0}, 0, nullptr));
    EXPECT_EQ(StatusBadStep, filter(pixels, 0, 12, {4, 4}, 0, nullptr));
    EXPECT_EQ(StatusBadStep, filter(pixels, 12, 11, {4, 4}, 0, nullptr));
    for (const unsigned type : {0x00u, 0x10u, 0x100u, 0x04u})
        EXPECT_EQ(StatusBadBorder, filter(pixels, 12, 12, {4, 4}, type, nullptr));
    EXPECT_EQ(0, result[0]);
    EXPECT_EQ(StatusOk, filter(pixels, 12, 12, {4, 4}, BorderReplicate, nullptr));
    EXPECT_EQ(9, result[0]);
    EXPECT_EQ(StatusBadStep, kroiFilterBorder_8u_C3R(pixels, 12, result, 12, {INT32_MAX, 1}, BorderReplicate, nullptr,
                                                     (FilterBorderSpec*)spec.data(), buffer.data()));

    // A record for other images.
    float other[16] = {};
    int16_t shorts[16] = {};
    EXPECT_EQ(StatusRecordMismatch, kroiFilterBorder_32f_C1R(other, 16, other, 16, {4, 4}, BorderReplicate, nullptr,
                                                             (FilterBorderSpec*)spec.data(), buffer.data()));
    ASSERT_EQ(StatusOk,
              kroiFilterBorderInit_16s(taps, {3, 3}, 1, DataType16s, 1, RoundNear, (FilterBorderSpec*)spec.data()));
    EXPECT_EQ(StatusRecordMismatch, kroiFilterBorder_16s_C3R(shorts, 24, shorts, 24, {4, 1}, BorderReplicate, nullptr,
                                                             (FilterBorderSpec*)spec.data(), buffer.data()));

    // No record at all.
    std::fill(spec.begin(), spec.end(), 0);
    EXPECT_EQ(StatusRecordMismatch, filter(pixels, 12, 12, {4, 4}, BorderReplicate, nullptr));
}

TEST(Filter64f, convolvesAroundAnyAnchor) {
    Image<double> src(24, 20, 1, {8, 24});
    src.fillRandom(3);
    for (const Size2D kernel : {Size2D{1, 1}, {1, 4}, {5, 1}, {3, 3}, {4, 2}})
        for (const Point2D anchor :
             {Point2D{0, 0}, {kernel.width - 1, kernel.height - 1}, {1, 0}, {-1, kernel.height + 1}}) {
            std::vector<double> taps;
            for (int i = 0; i < kernel.width * kernel.height; ++i) taps.push_back(1 << i);
            const Size2D region = {9, 6};
            const int x0 = 7, y0 = 7;
            Image<double> dst(region.width, region.height, 1, {8, 24});
            int size = -1;
            ASSERT_EQ(StatusOk, kroiFilterGetBufSize_64f_C1R(kernel, region.width, &size));
            std::vector<uint8_t> buffer(size_t(size) + 1);
            const double* const first = (const double*)((const uint8_t*)src.data() + y0 * src.step()) + x0;
            ASSERT_EQ(StatusOk, kroiFilter_64f_C1R(first, src.step(), dst.data(), dst.step(), region, taps.data(),
                                                   kernel, anchor, buffer.data()));
            for (int y = 0; y < region.height; ++y)
                for (int x = 0; x < region.width; ++x) {
                    double sum = 0;
                    for (int j = 0; j < kernel.height; ++j)
                        for (int i = 0; i < kernel.width; ++i)
                            sum += taps[j * kernel.width + i] * src.get(x0 + x + anchor.x - i, y0 + y + anchor.y - j);
                    ASSERT_NEAR(sum, dst.get(x, y), 1e-6 * std::fabs(sum) + 1e-6);
                }
        }
    double pixel = 1;
    uint8_t byte;
    const auto status = [&](int srcStep, int dstStep, uint8_t* buffer) {
        return kroiFilter_64f_C1R(&pixel, srcStep, &pixel, dstStep, {1, 1}, &pixel, {3, 1}, {0, 0}, buffer);
    };
    EXPECT_EQ(StatusBadStep, status(23, 8, nullptr));
    EXPECT_EQ(StatusBadStep, status(24, 7, nullptr));
    EXPECT_EQ(StatusNullPointer, status(24, 8, nullptr));
    EXPECT_EQ(StatusBadSize, kroiFilter_64f_C1R(&pixel, 0, &pixel, 0, {1, 1}, &pixel, {0, 1}, {0, 0}, &byte));
    const struct {
        Size2D kernel;
        int width, size;
    } sizes[] = {{{1, 2}, 99, 0}, {{1, 3}, 15, 0}, {{1, 3}, 16, 96}, {{3, 3}, 1, 243}, {{2, 1}, 1, 87}};
    for (const auto& tested : sizes) {
        int size = -1;
        EXPECT_EQ(StatusOk, kroiFilterGetBufSize_64f_C1R(tested.kernel, tested.width, &size));
        EXPECT_EQ(tested.size, size);
    }
    int size;
    EXPECT_EQ(StatusBadSize, kroiFilterGetBufSize_64f_C1R({3, 3}, 0, &size));
    EXPECT_EQ(StatusSizeTooLarge, kroiFilterGetBufSize_64f_C1R({30000, 30000}, 1, &size));
    EXPECT_EQ(StatusSizeTooLarge, kroiFilterGetBufSize_64f_C1R({1 << 30, INT32_MAX}, 1, &size));
}
