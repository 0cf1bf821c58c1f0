#include <kro/video.h>

#include <array>
#include <numeric>

#include "filters/video/polyphase.h"
#include "support/memory.h"

using namespace test;
using q6::video::polyphases;

namespace {

TEST(Decimation, PhasesAddUpTo256AndMirrorEachOther) {
    for (const auto& filter : polyphases)
        for (int p = 0; p < filter.numerator; ++p) {
            const auto& phase = filter.phases[p];
            EXPECT_EQ(std::accumulate(phase.taps, phase.taps + phase.length(), 0), 256);
            const auto& mirror = filter.phases[filter.denominator == 5 ? (4 - p) % 3 : filter.numerator - 1 - p];
            EXPECT_TRUE(std::equal(phase.taps, phase.taps + phase.length(),
                                   std::reverse_iterator(mirror.taps + mirror.length())));
        }
}

void checkDecimation(DecimateFraction fraction, int groups, int across) {
    const auto& filter = polyphases[fraction];
    const int before = fraction <= Decimate3by5 ? 4 : 3, after = fraction == Decimate1by2 ? 4 : 3;
    const int length = groups * filter.denominator, results = groups * filter.numerator;
    Image<uint8_t> rows(before + length + after, across), columns(across, rows.width);
    rows.fillRandom(groups);
    columns.fill([&](int x, int y, int) { return rows.get(y, x); });
    Image<uint8_t> ofRows(results, across), expectedRows = ofRows, ofColumns(across, results),
                                            expectedColumns = ofColumns;
    expectedRows.fill([&](int x, int y, int) {
        const auto& phase = filter.phases[x % filter.numerator];
        int sum = 128;
        for (int i = 0; i < phase.length(); ++i)
            sum += phase.taps[i] * rows.get(before + x / filter.numerator * filter.denominator + phase.offset + i, y);
        return std::clamp(sum >> 8, 0, 255);
    });
    expectedColumns.fill([&](int x, int y, int) { return expectedRows.get(y, x); });

    const int given = length + filter.denominator - 1;  // the last group is incomplete
    ASSERT_TRUE(runsCleanly([&] {
        EXPECT_EQ(kroiDecimateFilterRow_8u_C1R(rows.data() + before, rows.step(), {given, across}, ofRows.data(),
                                               ofRows.step(), fraction),
                  StatusOk);
        EXPECT_EQ(kroiDecimateFilterColumn_8u_C1R(columns.data() + before * columns.step(), columns.step(),
                                                  {across, given}, ofColumns.data(), ofColumns.step(), fraction),
                  StatusOk);
    }));
    EXPECT_TRUE(sameBits(ofRows, expectedRows)) << fraction;
    EXPECT_TRUE(sameBits(ofColumns, expectedColumns)) << fraction;
}

TEST(Decimation, RowsAndColumns) {
    for (const auto fraction : {Decimate1by2, Decimate3by5, Decimate2by3, Decimate7by10, Decimate3by4})
        for (const int groups : {0, 1, 3, 4, 5, 8, 22}) checkDecimation(fraction, groups, 2 * groups + 1);
}

TEST(Decimation, ChecksInOrder) {
    uint8_t pixel = 0;
    const auto bad = DecimateFraction(5);
    EXPECT_EQ(kroiDecimateFilterRow_8u_C1R(nullptr, 0, {}, &pixel, 1, bad), StatusNullPointer);
    EXPECT_EQ(kroiDecimateFilterRow_8u_C1R(&pixel, 0, {}, &pixel, 1, bad), StatusBadStep);
    EXPECT_EQ(kroiDecimateFilterRow_8u_C1R(&pixel, 1, {}, &pixel, 1, bad), StatusBadSize);
    EXPECT_EQ(kroiDecimateFilterRow_8u_C1R(&pixel, 1, {1, 1}, &pixel, 1, bad), StatusBadFraction);
}

int deinterlaced(const Image<uint8_t>& src, int x, int y, int threshold) {
    const auto at = [&](int down) {
        const int row = y + down, field = row & 1;
        return src.get(x, std::clamp(row, field, src.height - 2 + field));
    };
    if (y % 2 == 0) return at(0);
    const int detail = 8 * at(0) - 4 * at(-2) - 4 * at(2);
    const int value = (at(-3) + 7 * at(-1) + 7 * at(1) + at(3) + detail + 8) >> 4;
    if (std::abs(detail) >= threshold) return std::clamp(value, 0, 255);
    return std::clamp<int>(value, std::min(at(-1), at(1)), std::max(at(-1), at(1)));
}

TEST(Deinterlacing, RebuildsTheOddRows) {
    for (const int width : widths)
        for (const uint16_t threshold : {0, 400, 2040, 65535}) {
            Image<uint8_t> src(width, 8 + width % 3 * 2), dst = src, expected = src;
            src.fillRandom(width);
            expected.fill([&](int x, int y, int) { return deinterlaced(src, x, y, threshold); });
            ASSERT_EQ(
                kroiDeinterlaceFilterCAVT_8u_C1R(src.data(), src.step(), dst.data(), dst.step(), threshold, src.size()),
                StatusOk);
            ASSERT_TRUE(sameBits(dst, expected)) << threshold;
        }
    uint8_t pixel = 0;
    for (const Size2D size : {Size2D{0, 8}, {1, 6}, {1, 9}})
        EXPECT_EQ(kroiDeinterlaceFilterCAVT_8u_C1R(&pixel, 0, &pixel, 0, 0, size), StatusBadSize);
}

TEST(Zigzag, ThereAndBack) {
    const std::array<int16_t, 64> order = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,
                                           12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6,  7,  14, 21, 28,
                                           35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51,
                                           58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};
    Image<int16_t> block(64, 1), zigzag = block, expected = block, back = block;
    block.fill([](int x, int, int) { return 1000 * x; });
    expected.fill([&](int x, int, int) { return 1000 * order[x]; });
    ASSERT_EQ(kroiZigzagFwd8x8_16s_C1(block.data(), zigzag.data()), StatusOk);
    EXPECT_TRUE(sameBits(zigzag, expected));
    ASSERT_EQ(kroiZigzagInv8x8_16s_C1(zigzag.data(), back.data()), StatusOk);
    EXPECT_TRUE(sameBits(back, block));
    EXPECT_EQ(kroiZigzagInv8x8_16s_C1(nullptr, back.data()), StatusNullPointer);
}

}  // namespace
