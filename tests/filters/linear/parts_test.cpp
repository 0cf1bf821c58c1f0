#include "filters/linear/parts.h"

#include "filters/linear/linear.h"
#include "support/memory.h"
#include "support/rounding.h"
#include "support/rows.h"

using namespace q6;
using test::Image;

TEST(LinearParts, rowPassesWriteOrAdd) {
    const int16_t pairs[] = {2, -32767, 2, -32767, 2, -32767, 2, -32767, 5, 99, 5, 99, 5, 99, 5, 99};
    for (const Layout layout : {C1, C3, AC4}) {
        Image<int16_t> src(7, 1, layout.channels);
        Image<int32_t> sums(5, 1, layout.channels), expected(sums);
        src.fillRandom(1);
        sums.fillRandom(2);
        for (const int times : {1, 2}) {
            ownAFilterRow_16s(src.data(), sums.data(), 5, pairs, 3, times > 1, layout);
            expected.fill([&](int x, int, int c) {
                return int64_t(times) *
                       (2 * src.get(x, 0, c) - 32767 * src.get(x + 1, 0, c) + 5 * src.get(x + 2, 0, c));
            });
            EXPECT_TRUE(sameBits(sums, expected));
        }
    }
}

TEST(LinearParts, sumsBecomeBytes) {
    const int32_t sums[] = {5, 7, -1, 1, 25, INT32_MAX, 3};
    EXPECT_ROW(ownAConvert32s_8u(sums, length, dst, 1, 1, AC4), uint8_t, 2, 4, 0, 77, 77, 77, 77);
    EXPECT_ROW(ownAConvert_Round32s_8u(sums, length, dst, 0, 1, RoundZero, C1), uint8_t, 2, 3, 0, 0, 12, 255, 1);
    EXPECT_ROW(ownAConvert_Round32s_8u(sums, length, dst, 0, 1, RoundFinancial, C1), uint8_t, 3, 4, 0, 1, 13, 255, 2);
    EXPECT_ROW(ownAConvert_Round32s_8u(sums, length, dst, 2, 0, RoundFinancial, AC4), uint8_t, 3, 4, 0, 77);
    const test::CallersRounding towardZero(_MM_ROUND_TOWARD_ZERO);
    EXPECT_ROW(ownAConvert32s_8u(sums + 4, length, dst, 0.04f, 0, C1), uint8_t, 0, 255);
    EXPECT_ROW(ownAConvert_Round32s_8u(sums + 4, length, dst, 25, 0, RoundZero, C1), uint8_t, 1, 255);
}

TEST(LinearParts, sumsBecomeWords) {
    constexpr int16_t kept = 77 * 257;
    const int32_t sums[] = {5, -5, 3, 1, 80000, -80000};
    EXPECT_ROW(ownAConvert_Round32s_16s(sums, length, dst, 0.5f, 1, RoundFinancial, AC4), int16_t, 3, -3, 2, kept,
               32767, -32768);
    EXPECT_ROW(ownAConvert_Round32s_16s(sums, length, dst, 2, 0, RoundNear, C1), int16_t, 2, -2, 2, 0);
    const float floats[] = {2.5f, 0.49999997f, -1e10f, 7, 70000};
    EXPECT_ROW(ownAConvert_Round32f_16u(floats, length, dst, 1, 0, RoundFinancial, C1), uint16_t, 3, 1, 0, 7, 65535);
    EXPECT_ROW(ownAConvert_Round32f_16u(floats, length, dst, 0.5f, 1, RoundNear, AC4), uint16_t, 1, 0, 0, kept, 35000);
}

TEST(LinearParts, floatFilterAddsInOrder) {
    float taps[14];
    for (int i = 0; i < 14; ++i) taps[i] = 0.37f * float(i - 5);
    for (const Layout layout : {C1, C3, C4, AC4})
        for (const Size2D kernel : {Size2D{2, 2}, {3, 3}, {7, 2}})
            for (const int width : {1, 6, 9}) {
                Image<float> src(width + kernel.width - 1, kernel.height + 1, layout.channels),
                    dst(width, 2, layout.channels);
                src.fillRandom(1);
                Image<float> expected(dst.fillRandom(2));
                const int count = kernel.width * kernel.height;
                expected.fill([&](int x, int y, int c) {
                    float sum = 0;
                    for (int i = 0; i < count; ++i)
                        sum += src.get(x + i % kernel.width, y + i / kernel.width, c) * taps[count - 1 - i];
                    return c < layout.written && kernel.width > 2 ? sum : dst.get(x, y, c);
                });
                test::Block table(16 * count, 0);
                EXPECT_EQ(kernel.width > 2, owniFilter_32f({src.data(), src.step()}, {dst.data(), dst.step()},
                                                           dst.size(), taps + count - 1, kernel, table, layout));
                EXPECT_TRUE(sameBits(dst, expected));
            }
}

TEST(LinearParts, stripsHaveTheirSize) {
    EXPECT_EQ(320 + 32, bytesOfBorderStrips({3, 3}, {100, 100}, DataType8u, 1).value());
    EXPECT_EQ(832 * 12 + 32, bytesOfBorderStrips({5, 5}, {4, 100}, DataType32f, 3).value());
}

TEST(LinearParts, theCodeOfAC4FiltersFourChannels) {
    const auto check = []<class T>(T, auto fourChannels) {
        const float taps[] = {0.1f, 0.3f, 0.5f};
        Image<T> src(9, 4, 4, test::gapless), dst(src), expected(src);
        src.fillRandom(1);
        int specSize = 0, bufferSize = 0;
        q6::kroiFilterBorderGetSize({3, 1}, src.size(), dataTypeOf<T>, DataType32f, 4, &specSize, &bufferSize);
        test::Block spec(specSize), buffer(bufferSize);
        q6::kroiFilterBorderInit_32f(taps, {3, 1}, dataTypeOf<T>, 4, RoundNear, spec);
        const auto run = [&](auto filter, Image<T>& to) {
            EXPECT_EQ(StatusOk, filter(src.data(), src.step(), to.data(), to.step(), src.size(), BorderMirror, nullptr,
                                       spec, buffer));
        };
        run(fourChannels, expected);
        run(kroiFilterBorder<T, ChannelsAC4>, dst);
        EXPECT_TRUE(sameBits(dst, expected));
    };
    check(uint8_t(), kroiFilterBorder_8u_C4R);
    check(int16_t(), kroiFilterBorder_16s_C4R);
    check(uint16_t(), kroiFilterBorder_16u_C4R);
    check(float(), kroiFilterBorder_32f_C4R);
}
