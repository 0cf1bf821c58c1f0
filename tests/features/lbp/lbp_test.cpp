#include <kro/lbp.h>

#include <bit>
#include <string>

#include "support/bordered.h"
#include "support/memory.h"

using namespace test;

namespace {

// Neighbours by their numbers, as they lie on the image.
using Picture = std::vector<std::string>;
const Picture square = {"012", "7.3", "654"};
const Picture diamond = {"..1..", ".0.2.", "7...3", ".6.4.", "..5.."};
const Picture circle = {".234.", "01.56", "f...7", "ed.98", ".cba."};

const Size2D sizes[] = {{1, 1}, {2, 3}, {3, 9}, {7, 2}, {16, 5}, {37, 7}, {130, 70}, {2100, 6}, {3, 1700}};

template <class T> int codeAt(const Bordered<T>& image, int x, int y, const Picture& picture, int count, int mode) {
    const int side = int(picture.size());
    int code = 0;
    for (int j = 0; j < side; ++j)
        for (int i = 0; i < side; ++i) {
            const char digit = picture[j][i];
            if (digit == '.' || !(image.get(x, y) <= image.get(x + i - side / 2, y + j - side / 2))) continue;
            const int k = digit <= '9' ? digit - '0' : digit - 'a' + 10;
            const int bits[] = {(count - k) % count, k, count - 1 - k, (k + 1) % count};
            code |= 1 << bits[mode & 3];
        }
    return code;
}

template <class T, class Code>
void checkCodes(StatusCode (*function)(const T*, int, Code*, int, Size2D, LbpMode, unsigned), const Picture& picture) {
    std::mt19937 random(1);
    const int reach = int(picture.size()) / 2;
    for (const Size2D size : sizes)
        for (const unsigned sides : {0u, 0xF0u, unsigned(random() & 0xF0), unsigned(random() & 0xF0)}) {
            const int mode = int(random());
            Bordered<T> src(size, 1, reach, sides);
            src.image.fill([&](int, int, int) { return fewValues<T>(random); });
            Image<Code> dst(size.width, size.height), expected = dst;
            expected.fill([&](int x, int y, int) { return codeAt(src, x, y, picture, 8 * sizeof(Code), mode); });
            const unsigned ignored = random() & ~0xF0u;
            ASSERT_EQ(function(src.data(), src.step(), dst.data(), dst.step(), size, mode, sides | ignored), StatusOk);
            ASSERT_TRUE(sameBits(dst, expected)) << "sides " << sides;
        }
    const T pixel = 0;
    Code code;
    EXPECT_EQ(function(&pixel, 1, nullptr, 1, {0, 1}, 0, 0), StatusNullPointer);
    EXPECT_EQ(function(&pixel, 1, &code, 1, {0, 1}, 0, 0), StatusBadSize);
}

TEST(Lbp, Codes) {
    checkCodes(kroiLBPImageMode3x3_8u_C1R, square);
    checkCodes(kroiLBPImageMode3x3_32f8u_C1R, square);
    checkCodes(kroiLBPImageMode5x5_8u_C1R, diamond);
    checkCodes(kroiLBPImageMode5x5_32f8u_C1R, diamond);
    checkCodes(kroiLBPImageMode5x5_8u16u_C1R, circle);
    checkCodes(kroiLBPImageMode5x5_32f16u_C1R, circle);
}

template <class T>
void checkCorrelation(StatusCode (*function)(const T*, int, const T*, int, T*, int, Size2D, int, unsigned)) {
    std::mt19937 random(1);
    for (const Size2D size : sizes)
        for (const int shift : {0, 1, -3, INT32_MAX, INT32_MIN}) {
            const unsigned sides = shift ? random() & 0xF0 : 0;
            const int s = std::clamp(shift, -size.width, size.width);
            Bordered<T> a(size, 1, 2, sides), b(size, 1, {2 + std::abs(s), 2}, sides);
            a.image.fillRandom(1);
            b.image.fillRandom(2);
            if (!shift) b.image.fill([&](int x, int y, int) { return ~a.get(x, y); });  // the largest counts
            Image<T> dst(size.width, size.height), expected = dst;
            expected.fill([&](int x, int y, int) {
                int count = 0;
                for (int j = y - 2; j <= y + 2; ++j)
                    for (int i = x - 2; i <= x + 2; ++i) count += std::popcount(T(a.get(i, j) ^ b.get(i + s, j)));
                return count;
            });
            ASSERT_EQ(function(a.data(), a.step(), b.data(), b.step(), dst.data(), dst.step(), size, shift, sides),
                      StatusOk);
            ASSERT_TRUE(sameBits(dst, expected)) << "sides " << sides << ", shift " << shift;
        }
}

TEST(Lbp, Correlation) {
    checkCorrelation(kroiLBPImageHorizCorr_8u_C1R);
    checkCorrelation(kroiLBPImageHorizCorr_16u_C1R);
}

TEST(Lbp, RunsCleanly) {
    Image<float> src(99, 50);
    Image<uint16_t> codes(99, 50), dst(99, 50);
    EXPECT_TRUE(runsCleanly([&] {
        kroiLBPImageMode5x5_32f16u_C1R(src.data(), src.step(), codes.data(), codes.step(), src.size(), 0, 0);
        kroiLBPImageHorizCorr_16u_C1R(codes.data(), codes.step(), codes.data(), codes.step(), dst.data(), dst.step(),
                                      dst.size(), 3, 0);
    }));
}

}  // namespace
