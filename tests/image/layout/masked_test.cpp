/*
 * Compares masked copy and set functions with a pixel-by-pixel model. Each row of functions goes
 * to checkMasked, which runs it over the placements, the widths and four kinds of mask. The copy
 * is checked first, and the set then works on the image the copy left, so its expected values
 * start from that state. A separate test fixes the order in which bad arguments are reported.
 */
#include <kro/copy.h>

#include "support/image.h"

using namespace test;

template <class T> struct MaskedCase {
    // Channels from written upwards must keep the destination's value, even under a selected
    // pixel.
    int channels, written;
    StatusCode (*copy)(const T*, int, T*, int, Size2D, const uint8_t*, int);
    StatusCode (*setOne)(T, T*, int, Size2D, const uint8_t*, int);  // one of these two
    StatusCode (*setSeveral)(const T*, T*, int, Size2D, const uint8_t*, int);
};

// Masks with nothing, with everything, with long runs and with single pixels selected.
void fillMask(Image<uint8_t>& mask, int kind) {
    mask.fillRandom(unsigned(kind));
    mask.fill([&](int x, int y, int) -> int {
        // The random byte has to be read here, because the returned value replaces it in the same
        // image.
        const int random = mask.get(x, y);
        if (kind == 0) return 0;
        // Forcing the lowest bit leaves varied nonzero bytes, so values other than 255 must select
        // a pixel too.
        if (kind == 1) return random | 1;
        // Kind 2 makes runs of 20 that shift by 5 a row: row 0 selects x from 20 to 39, row 1 from
        // 15 to 34.
        return kind == 2 ? (x + 5 * y) / 20 % 2 * 255 : random < 128 ? 0 : random;
    });
}

template <class T> void checkMasked(const MaskedCase<T>& tested) {
    for (const Placement placement : placements)
        for (const int width : widths)
            for (int kind = 0; kind < 4; ++kind) {
                Image<T> src(width, 3, tested.channels, placement), dst(src), expected(src);
                Image<uint8_t> mask(width, 3, 1, placement);
                src.fillRandom(width);
                fillMask(mask, kind);
                // Unselected pixels come from dst as it is now, so this must run before the tested
                // call changes dst.
                const auto expect = [&](auto value) {
                    expected.fill([&](int x, int y, int c) {
                        return mask.get(x, y) && c < tested.written ? value(x, y, c) : dst.get(x, y, c);
                    });
                };

                expect([&](int x, int y, int c) { return src.get(x, y, c); });
                EXPECT_EQ(StatusOk, tested.copy(src.data(), src.step(), dst.data(), dst.step(), dst.size(), mask.data(),
                                                mask.step()));
                ASSERT_TRUE(sameBits(dst, expected)) << tested.channels << " channels, mask " << kind;

                std::vector<T> values(size_t(tested.written));
                // The values differ by channel, so a mixed-up channel order shows.
                for (size_t c = 0; c < values.size(); ++c) values[c] = T(100 + c);
                expect([&](int, int, int c) { return values[size_t(c)]; });
                const auto set = [&](auto function, auto value) {
                    return function(value, dst.data(), dst.step(), dst.size(), mask.data(), mask.step());
                };
                if (tested.setOne) EXPECT_EQ(StatusOk, set(tested.setOne, values[0]));
                else EXPECT_EQ(StatusOk, set(tested.setSeveral, values.data()));
                ASSERT_TRUE(sameBits(dst, expected)) << tested.channels << " channels, mask " << kind;
            }
}

#define MASKED_CASES(t, T)                                                                                 \
    for (const MaskedCase<T>& tested :                                                                     \
         std::initializer_list<MaskedCase<T>>{{1, 1, kroiCopy_##t##_C1MR, kroiSet_##t##_C1MR, nullptr},    \
                                              {3, 3, kroiCopy_##t##_C3MR, nullptr, kroiSet_##t##_C3MR},    \
                                              {4, 4, kroiCopy_##t##_C4MR, nullptr, kroiSet_##t##_C4MR},    \
                                              {4, 3, kroiCopy_##t##_AC4MR, nullptr, kroiSet_##t##_AC4MR}}) \
    checkMasked(tested)

TEST(Masked, changesSelectedPixelsAlone) {
    MASKED_CASES(8u, uint8_t);
    MASKED_CASES(16u, uint16_t);
    MASKED_CASES(16s, int16_t);
    MASKED_CASES(32s, int32_t);
    MASKED_CASES(32f, float);
}

TEST(Masked, checksPointersThenSize) {
    // The steps are 0 throughout, yet the pointer or the size must be what is reported.
    const uint8_t values[4] = {}, mask[1] = {1};
    uint8_t pixel[4] = {};
    EXPECT_EQ(StatusNullPointer, kroiCopy_8u_C1MR(values, 0, pixel, 0, {0, 0}, nullptr, 0));
    EXPECT_EQ(StatusNullPointer, kroiCopy_8u_AC4MR(nullptr, 0, pixel, 0, {0, 0}, mask, 0));
    EXPECT_EQ(StatusNullPointer, kroiSet_8u_C3MR(nullptr, pixel, 0, {0, 0}, mask, 0));
    EXPECT_EQ(StatusNullPointer, kroiSet_8u_C1MR(0, pixel, 0, {0, 0}, nullptr, 0));
    EXPECT_EQ(StatusBadSize, kroiCopy_8u_C4MR(values, 0, pixel, 0, {0, 1}, mask, 0));
    EXPECT_EQ(StatusBadSize, kroiSet_8u_AC4MR(values, pixel, 0, {1, 0}, mask, 0));
}
