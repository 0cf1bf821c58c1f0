#include <kro/block_dct.h>

#include <array>
#include <cmath>

#include "support/memory.h"
#include "support/rounding.h"

using namespace test;
using Eight = std::array<int, 8>;

namespace {

double basis(int k, int n) { return (k ? 0.5 : std::sqrt(0.125)) * std::cos((2 * n + 1) * k * M_PI / 16); }

template <class T> double exactAt(const Image<T>& block, int x, int y, bool isInverse) {
    double sum = 0;
    for (int j = 0; j < 8; ++j)
        for (int i = 0; i < 8; ++i)
            sum += block.get(i, j) * (isInverse ? basis(i, x) * basis(j, y) : basis(x, i) * basis(y, j));
    return sum;
}

template <class T> Image<T> blockOf(int side = 8) { return Image<T>(side, side, 1, {3, 0}); }

// Samples of nine bits for even seeds, anything for odd ones.
Image<int16_t> randomBlock(unsigned seed) {
    Image<int16_t> block = blockOf<int16_t>().fillRandom(seed);
    return seed % 2 ? block : block.fill([&](int x, int y, int) { return block.get(x, y) >> 7; });
}

// ---- The float arithmetic, one value at a time

using Floats = std::array<float, 8>;
constexpr float tan2 = 0.41421357f, twiceCos6 = 0.76536685f;

// What makes up for the gains of the butterflies at frequency (u, v).
float normOf(int u, int v, bool isInverse) {
    const auto c = [](int k) {
        return std::cos(k * M_PI / 16);
    };
    const double t = std::tan(M_PI / 8), d = c(2) - c(6);
    const double factors[2][8] = {{c(4), c(7) / t, 0.5 / c(2), c(5), c(4), c(3), 0.5 / c(6), c(1) / t},
                                  {c(4), c(1) / d, c(2), c(3) / d, c(4), c(5) / d, c(6), c(7) / d}};
    return float(factors[isInverse][u] * factors[isInverse][v] / 4);
}

Floats forwardButterfly(Floats x) {
    float sums[4], differences[4];
    for (int i = 0; i < 4; ++i) {
        sums[i] = x[i] + x[7 - i];
        differences[i] = x[i] - x[7 - i];
    }
    const float e0 = sums[1] + sums[2], e2 = sums[0] - sums[3], e3 = sums[0] + sums[3];
    const float z = (sums[1] - sums[2] + e2) * 0.70710677f;
    const float o0 = differences[3] + differences[2], o2 = differences[1] + differences[0];
    const float p0 = 1.0823922f * differences[0], p1 = twiceCos6 * (differences[2] + differences[1]);
    const float a = tan2 * o0 + o2, b = p0 + p1, c = p0 - p1, d = o0 - tan2 * o2;
    return {e0 + e3, a + b, e2 + z, c - d, e3 - e0, d + c, e2 - z, b - a};
}

Floats inverseButterfly(Floats x, Floats norms) {
    const float e0 = (x[0] + x[4]) * norms[0], e4 = (x[0] - x[4]) * norms[0];
    for (int k = 0; k < 8; ++k) x[k] *= norms[k];
    const float q0 = x[3] - x[5], q1 = x[5] + x[3], q2 = x[7] + x[1], q3 = x[1] - x[7];
    const float m = 0.54119611f * (q1 + q2), r2 = tan2 * q0 + q3 - m, r3 = twiceCos6 * (q2 - q1) - r2;
    const float r4 = tan2 * q3 - q0 - r3, e1 = x[6] + x[2], e3 = (x[2] - x[6]) * 1.4142135f - e1;
    return {e0 + e1 + m,  e3 + e4 + r2, e4 - e3 + r3, e0 - e1 + r4,
            e0 - e1 - r4, e4 - e3 - r3, e3 + e4 - r2, e0 + e1 - m};
}

[[gnu::noinline]] Image<float> floatsOf(const Image<float>& src, const Floats (&norms)[8], bool isInverse) {
    Floats lines[8], columns[8], ones;
    ones.fill(1);
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) lines[y][x] = src.get(x, y);
        lines[y] = isInverse ? inverseButterfly(lines[y], norms[y]) : forwardButterfly(lines[y]);
        for (int x = 0; x < 8; ++x) columns[x][y] = lines[y][x];
    }
    for (Floats& column : columns) column = isInverse ? inverseButterfly(column, ones) : forwardButterfly(column);
    return blockOf<float>().fill([&](int x, int y, int) { return columns[x][y] * (isInverse ? 1 : norms[y][x]); });
}

// ---- The fixed-point arithmetic, one value at a time

int limited(int a) { return std::clamp(a, -32768, 32767); }
int add(int a, int b) { return limited(a + b); }
int sub(int a, int b) { return limited(a - b); }
int high(int a, int factor) { return a * factor >> 16; }
int shifted(int a, int bits) { return int16_t(a * (1 << bits)); }
int tan3(int a) { return add(high(a, -21746), a); }
int cos4(int a) { return add(high(a, -19195), a); }
int64_t weight(int row, int k, int n) {
    const int gain = row % 4 == 0 ? 4 : std::min(row, 8 - row);
    return std::lround(65536 * std::cos(gain * M_PI / 16) * basis(k, n));
}

Eight forwardColumn(Eight x) {
    int a[4], b[4];
    for (int i = 0; i < 4; ++i) {
        a[i] = add(x[i], x[7 - i]);
        b[i] = shifted(sub(x[i], x[7 - i]), i == 1 || i == 2 ? 4 : 3);
    }
    const int p12 = add(shifted(a[1], 3), shifted(a[2], 3)), m12 = sub(shifted(a[1], 3), shifted(a[2], 3));
    const int p03 = shifted(add(a[0], a[3]), 3), m03 = shifted(sub(a[0], a[3]), 3);
    const int h1 = high(add(b[1], b[2]), 23170) | 1, h2 = high(sub(b[1], b[2]), 23170);
    const int p3 = add(b[3], h2), m3 = sub(b[3], h2), p0 = add(b[0], h1), m0 = sub(b[0], h1);
    return {add(p03, p12),
            add(high(p3, 13036), p0) | 1,
            add(high(m12, 27146), m03) | 1,
            sub(m0, tan3(m3)),
            sub(p03, p12),
            add(tan3(m0), m3),
            sub(high(m03, 27146), m12) | 1,
            sub(high(p0, 13036), p3)};
}

Image<int16_t> forwardOf(const Image<int16_t>& src) {
    Eight columns[8];
    for (int x = 0; x < 8; ++x) {
        for (int y = 0; y < 8; ++y) columns[x][y] = src.get(x, y);
        columns[x] = forwardColumn(columns[x]);
    }
    return blockOf<int16_t>().fill([&](int u, int v, int) {
        int64_t sum = 1 << 19;
        for (int n = 0; n < 4; ++n) sum += weight(v, u, n) * (u % 2 ? sub : add)(columns[n][v], columns[7 - n][v]);
        return int32_t(sum) >> 20;
    });
}

// One column of a picture of 8, 4 or 2 rows, before the last shift.
Eight inverseColumn(Eight r, int side) {
    const int m35 = add(tan3(r[5]), r[3]), p35 = sub(r[5], tan3(r[3]));
    const int m17 = add(high(r[7], 13036), r[1]), p17 = sub(high(r[1], 13036), r[7]);
    const int z1 = sub(m17, m35), z2 = sub(p17, p35), twice = add(r[0], r[0]);
    const int e26 = add(high(r[6], 27146), r[2]), m26 = sub(high(r[2], 27146), r[6]);
    const int s04 = add(r[0], r[4]), m04 = sub(r[0], r[4]);
    Eight a = {add(s04, e26), add(m04, m26), sub(m04, m26), sub(s04, e26)};
    Eight b = {add(m35, m17), cos4(add(z1, z2)), cos4(sub(z1, z2)), add(p17, p35)}, result = {};
    if (side == 4) {
        a = {add(add(m26, e26), twice), sub(twice, add(m26, e26))};
        b = {add(b[0], b[1]), add(b[2], b[3])};
    } else if (side == 2) {
        a = {add(twice, twice)};
        b = {add(add(b[0], b[3]), add(cos4(z1), cos4(z1)))};
    }
    for (int y = 0; y < side / 2; ++y) {
        result[y] = add(a[y], b[y]);
        result[side - 1 - y] = sub(a[y], b[y]);
    }
    return result;
}

Image<int16_t> inverseOf(const Image<int16_t>& src, int rowShift = 11, int corner = 8, int side = 8) {
    Eight rounders = {65536, 2901, 2260, 1704, 1024, 455, 512, 373};
    for (int v = 1; v < 8; ++v) rounders[v] <<= rowShift - 11;
    rounders[0] += side == 4 ? 1024 : side == 2 ? 1536 : 0;
    const int merged = 8 / side;
    return blockOf<int16_t>(side).fill([&](int x, int y, int) {
        Eight column;
        for (int v = 0; v < 8; ++v) {
            const double gain = 65536 * std::cos((v % 4 ? std::min(v, 8 - v) : 4) * M_PI / 16);
            int64_t sum = rounders[v];
            for (int u = 0; u < corner && v < corner; ++u) {
                double mean = 0;
                for (int i = 0; i < merged; ++i) mean += basis(u, x * merged + i) / merged;
                sum += std::lround(gain * mean) * src.get(u, v);
            }
            column[v] = limited(int32_t(sum) >> rowShift);
        }
        return inverseColumn(column, side)[y] >> (17 - rowShift + merged / 2);
    });
}

}  // namespace

TEST(BlockDct, floatsAreCloseToTheDefinitionAndComeBack) {
    for (unsigned seed = 0; seed < 40; seed += 2) {
        const Image<int16_t> samples = randomBlock(seed);
        Image<float> src = blockOf<float>().fill([&](int x, int y, int) { return samples.get(x, y); });
        Image<float> spectrum = src, back = src, inPlace = src;
        EXPECT_TRUE(runsCleanly([&] { kroiDCT8x8Fwd_32f_C1(src.data(), spectrum.data()); }));
        EXPECT_EQ(StatusOk, kroiDCT8x8Inv_32f_C1(spectrum.data(), back.data()));
        for (int i = 0; i < 64; ++i) {
            ASSERT_NEAR(exactAt(src, i % 8, i / 8, false), spectrum.get(i % 8, i / 8), 5e-4);
            ASSERT_NEAR(src.get(i % 8, i / 8), back.get(i % 8, i / 8), 5e-4);
        }
        kroiDCT8x8Fwd_32f_C1I(inPlace.data());
        EXPECT_TRUE(sameBits(inPlace, spectrum));
        kroiDCT8x8Inv_32f_C1I(inPlace.data());
        EXPECT_TRUE(sameBits(inPlace, back));
    }
}

TEST(BlockDct, floatsAreExactInEveryRoundingMode) {
    for (const bool isInverse : {false, true}) {
        Floats norms[8];
        for (int i = 0; i < 64; ++i) norms[i / 8][i % 8] = normOf(i % 8, i / 8, isInverse);
        for (unsigned seed = 0; seed < 40; ++seed) {
            const Image<int16_t> samples = randomBlock(seed);
            Image<float> block = blockOf<float>().fill([&](int x, int y, int) { return samples.get(x, y) / 7.0f; });
            const CallersRounding rounding(roundingModes[seed % 4]);
            const Image<float> expected = floatsOf(block, norms, isInverse);
            (isInverse ? kroiDCT8x8Inv_32f_C1I : kroiDCT8x8Fwd_32f_C1I)(block.data());
            ASSERT_TRUE(sameBits(block, expected)) << seed;
        }
    }
}

TEST(BlockDct, forwardInFixedPoint) {
    for (unsigned seed = 0; seed < 200; ++seed) {
        Image<int16_t> src = randomBlock(seed), dst = blockOf<int16_t>(), rows(8, 8);
        const Image<int16_t> expected = forwardOf(src);
        for (int i = 0; i < 64 && seed % 2 == 0; ++i)
            ASSERT_NEAR(exactAt(src, i % 8, i / 8, false), expected.get(i % 8, i / 8), 1);
        rows = src;
        EXPECT_EQ(StatusOk, kroiDCT8x8Fwd_16s_C1R(rows.data(), rows.step(), dst.data()));
        ASSERT_TRUE(sameBits(dst, expected));
        EXPECT_EQ(StatusOk, kroiDCT8x8Fwd_16s_C1(src.data(), dst.fillRandom(1).data()));
        ASSERT_TRUE(sameBits(dst, expected));
        EXPECT_EQ(StatusOk, kroiDCT8x8Fwd_16s_C1I(src.data()));
        ASSERT_TRUE(sameBits(src, expected));

        const Image<uint8_t> bytes = Image<uint8_t>(8, 8).fillRandom(seed);
        const int16_t offset = seed % 3 == 0 ? 0 : seed % 3 == 1 ? -128 : 32767;
        if (offset) kroiDCT8x8FwdLS_8u16s_C1R(bytes.data(), bytes.step(), dst.data(), offset);
        else kroiDCT8x8Fwd_8u16s_C1R(bytes.data(), bytes.step(), dst.data());
        ASSERT_TRUE(sameBits(dst, forwardOf(src.fill([&](int x, int y, int) { return bytes.get(x, y) + offset; }))));
    }
}

TEST(BlockDct, inverseInFixedPoint) {
    const struct {
        decltype(&kroiDCT8x8Inv_16s_C1) apart;
        decltype(&kroiDCT8x8Inv_16s_C1I) inPlace;
        int rowShift, corner, side;
    } forms[] = {{kroiDCT8x8Inv_16s_C1, kroiDCT8x8Inv_16s_C1I, 11, 8, 8},
                 {kroiDCT8x8Inv_A10_16s_C1, kroiDCT8x8Inv_A10_16s_C1I, 12, 8, 8},
                 {kroiDCT8x8Inv_4x4_16s_C1, kroiDCT8x8Inv_4x4_16s_C1I, 11, 4, 8},
                 {kroiDCT8x8Inv_2x2_16s_C1, kroiDCT8x8Inv_2x2_16s_C1I, 11, 2, 8},
                 {kroiDCT8x8To4x4Inv_16s_C1, kroiDCT8x8To4x4Inv_16s_C1I, 12, 8, 4},
                 {kroiDCT8x8To2x2Inv_16s_C1, kroiDCT8x8To2x2Inv_16s_C1I, 12, 8, 2}};
    for (const auto& form : forms)
        for (unsigned seed = 0; seed < 100; ++seed) {
            Image<int16_t> src = randomBlock(seed), dst = blockOf<int16_t>(form.side), over = src;
            EXPECT_EQ(StatusOk, form.apart(src.data(), dst.data()));
            ASSERT_TRUE(sameBits(dst, inverseOf(src, form.rowShift, form.corner, form.side)));
            std::memcpy((char*)over.data(), (char*)dst.data(), size_t(2 * form.side * form.side));
            form.inPlace(src.data());
            ASSERT_TRUE(sameBits(src, over));
        }
}

TEST(BlockDct, inverseToRows) {
    for (unsigned seed = 0; seed < 40; ++seed) {
        const Image<int16_t> src = randomBlock(seed), samples = inverseOf(src);
        for (int i = 0; i < 64 && seed % 2 == 0; ++i)
            ASSERT_NEAR(std::clamp(exactAt(src, i % 8, i / 8, true), -512.0, 511.0), samples.get(i % 8, i / 8), 1.5);
        Image<int16_t> rows(8, 8);
        EXPECT_EQ(StatusOk, kroiDCT8x8Inv_16s_C1R(src.data(), rows.data(), rows.step()));
        ASSERT_TRUE(sameBits(rows, samples));

        Image<uint8_t> bytes(8, 8);
        const auto clipped = [&](int offset, int low, int top) {
            return Image<uint8_t>(8, 8).fill([&](int x, int y, int) {
                return std::min(std::max<int>(int16_t(samples.get(x, y) + offset), low), top);
            });
        };
        kroiDCT8x8Inv_16s8u_C1R(src.data(), bytes.data(), bytes.step());
        ASSERT_TRUE(sameBits(bytes, clipped(0, 0, 255)));
        for (const auto [offset, low, top] : {std::array{128, 16, 235}, {32767, 0, 255}, {0, 200, 100}}) {
            kroiDCT8x8InvLSClip_16s8u_C1R(src.data(), bytes.data(), bytes.step(), offset, low, top);
            ASSERT_TRUE(sameBits(bytes, clipped(offset, low, top)));
        }
    }
}

TEST(BlockDct, statuses) {
    int16_t block[64] = {};
    uint8_t bytes[64] = {};
    EXPECT_EQ(StatusNullPointer, kroiDCT8x8Fwd_32f_C1I(nullptr));
    EXPECT_EQ(StatusNullPointer, kroiDCT8x8To2x2Inv_16s_C1(block, nullptr));
    EXPECT_EQ(StatusNullPointer, kroiDCT8x8Fwd_8u16s_C1R(nullptr, 0, block));
    EXPECT_EQ(StatusBadStep, kroiDCT8x8FwdLS_8u16s_C1R(bytes, 0, block, 0));
    EXPECT_EQ(StatusBadStep, kroiDCT8x8Inv_16s8u_C1R(block, bytes, -8));
    EXPECT_EQ(StatusBadStep, kroiDCT8x8InvLSClip_16s8u_C1R(block, bytes, 0, 0, 0, 255));
}
