#include "kernels/row/arithmetic.h"

#include <cmath>
#include <cstring>

#include "support/image.h"

using namespace test;

namespace {

template <class T, class Call, class Expected> void checkRow(Call call, Expected expected) {
    for (const int width : widths) {
        Image<T> a(width, 1), b(a), dst(a), result(a);
        a.fillRandom(width);
        b.fillRandom(width + 1);
        result.fill([&](int x, int, int) { return expected(a.get(x, 0), b.get(x, 0)); });
        call(a.data(), b.data(), dst.data(), width);
        ASSERT_TRUE(sameBits(dst, result));
        call(a.data(), b.data(), b.data(), width);
        ASSERT_TRUE(sameBits(b, result));
    }
}

TEST(RowArithmetic, twoRows) {
    checkRow<uint8_t>(q6::krosAdd<uint8_t>, [](int a, int b) { return std::min(a + b, 255); });
    checkRow<uint16_t>(q6::krosAdd<uint16_t>, [](int a, int b) { return std::min(a + b, 65535); });
    checkRow<float>(q6::krosAdd<float>, [](float a, float b) { return a + b; });
    checkRow<float>(q6::krosSub, [](float a, float b) { return b - a; });
    checkRow<float>([](auto... p) { q6::krosMul(p...); }, [](float a, float b) { return a * b; });
}

TEST(RowArithmetic, constants) {
    checkRow<float>([](auto a, auto, auto dst, int n) { q6::krosAddC(a, dst, n, 1.5f); },
                    [](float a, float) { return a + 1.5f; });
    checkRow<float>([](auto a, auto, auto dst, int n) { q6::krosSubC(a, dst, n, 1.5f); },
                    [](float a, float) { return a - 1.5f; });
    checkRow<float>([](auto a, auto, auto dst, int n) { q6::krosMulC(a, dst, n, 1.1f); },
                    [](float a, float) { return a * 1.1f; });
    checkRow<double>([](auto a, auto, auto dst, int n) { q6::krosMulC(a, dst, n, 1.1); },
                     [](double a, double) { return a * 1.1; });
    for (const int width : widths) {
        Image<float> src(width, 1), sums(src), expected(src);
        src.fillRandom(width);
        sums.fillRandom(width + 1);
        expected.fill([&](int x, int, int) {
            const float product = src.get(x, 0) * 1.1f;
            return sums.get(x, 0) + product;
        });
        q6::krosAddProductC(src.data(), sums.data(), width, 1.1f);
        ASSERT_TRUE(sameBits(sums, expected));
    }
}

TEST(RowArithmetic, constantsOfZeroAndOneCopyOrClear) {
    const uint32_t signalling = 0x7FA00000;
    float src[] = {-0.0f, 1e-45f, -INFINITY, 0, -3}, dst[5];
    std::memcpy(&src[3], &signalling, 4);
    const auto isCopy = [&] {
        return std::memcmp(src, dst, sizeof src) == 0;
    };
    q6::krosAddC(src, dst, 5, 0);
    EXPECT_TRUE(isCopy());
    q6::krosSubC(src, dst, 5, -0.0f);
    EXPECT_TRUE(isCopy());
    q6::krosMulC(src, dst, 5, 1.0f);
    EXPECT_TRUE(isCopy());
    q6::krosMulC(src, dst, 5, -0.0f);
    for (const float x : dst) EXPECT_TRUE(x == 0 && !std::signbit(x));
}

TEST(RowArithmetic, checksPointersThenLength) {
    float x = 1;
    Complex32f z = {};
    EXPECT_EQ(StatusNullPointer, q6::krosAdd<float>(&x, &x, nullptr, 0));
    EXPECT_EQ(StatusBadSize, q6::krosSub(&x, &x, &x, 0));
    EXPECT_EQ(StatusNullPointer, q6::krosMul(nullptr, &z, &z, 1));
    EXPECT_EQ(StatusBadSize, q6::krosMul(&z, &z, &z, -1));
    for (const float value : {0.0f, 1.0f, 2.0f}) {
        EXPECT_EQ(StatusNullPointer, q6::krosMulC<float>(nullptr, &x, 0, value));
        EXPECT_EQ(StatusBadSize, q6::krosMulC(&x, &x, 0, value));
        EXPECT_EQ(StatusBadSize, q6::krosAddC(&x, &x, 0, value));
        EXPECT_EQ(StatusNullPointer, q6::krosSubC(&x, nullptr, 1, value));
        EXPECT_EQ(StatusNullPointer, q6::krosAddProductC(nullptr, &x, 1, value));
    }
    EXPECT_EQ(1, x);
}

TEST(RowArithmetic, complexProductsRoundEachRealProduct) {
    const float one = 1 + 0x1p-12f;
    const Complex32f a[] = {{1, 2}, {one, 1}, {3, -1}}, b[] = {{3, 4}, {one, 1 + 0x1p-11f}, {0, 2}};
    const Complex32f products[] = {{-5, 10}, {0, 2 + 0x1p-10f}, {2, 6}};
    Complex32f dst[3];
    q6::krosMul(a, b, dst, 3);
    EXPECT_EQ(0, std::memcmp(dst, products, sizeof dst));
}

}  // namespace
