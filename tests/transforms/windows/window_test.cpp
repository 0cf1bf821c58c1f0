#include "kernels/row/window.h"

#include <kro/window_functions.h>

#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

enum Kind { bartlett, hamming };

std::vector<float> lineOf(Kind kind, int length) {
    std::vector<float> weights(length, 1);
    (kind == bartlett ? q6::krosWinBartlett : q6::krosWinHamming)(weights.data(), length);
    return weights;
}

float roundWeight(Kind kind, Size2D size, int x, int y) {
    const float a = size.width / 2.0f, b = size.height / 2.0f, k = (kind == bartlett ? 2 : 2 * M_PI) / size.width;
    const float dx = a - std::min(x, size.width - 1 - x), dy = b - std::min(y, size.height - 1 - y);
    const float r = std::sqrt(dx * dx + dy * dy * (a / b * (a / b)));
    const bool isInside = dx * dx * (1 / (a * a)) + dy * dy * (1 / (b * b)) < 1;
    if (kind == bartlett) return isInside ? 1 - r * k : 0;
    const float t = isInside ? (a - r) * k : 0, m = t * 0.318309873f, e = std::trunc(m) + 0.5f;
    const float d = std::fabs(t - e * 3.140625f - e * 9.67502594e-4f - e * 1.50990672e-7f - e * 5.11590770e-12f -
                              e * 1.07806051e-14f);
    const float z = d * d, p = ((2.63003380e-6f * z - 1.98206646e-4f) * z + 8.33321549e-3f) * z - 0.166666657f;
    const float sine = p * (z * d) + d;
    return 0.54f - (m > 0.5f ? -sine : sine) * 0.46f;
}

template <class T> void checkWindow(Kind kind, bool isSeparable, auto query, auto apply, auto applyInPlace) {
    for (const Size2D size : {Size2D{3, 3}, {4, 4}, {5, 4}, {6, 7}, {19, 30}, {47, 5}, {64, 64}, {2103, 4}}) {
        Image<T> src(size.width, size.height), dst(size.width, size.height, 1, gapless), expected = dst;
        src.fillRandom(size.width);
        const auto row = lineOf(kind, size.width), column = lineOf(kind, size.height);
        const auto product = [&](float pixel, int x, int y) {
            const bool isInTail = sizeof(T) == 4 && x >= size.width / 4 * 4;
            if (isSeparable) return isInTail ? pixel * row[x] * column[y] : pixel * column[y] * row[x];
            if (2 * y + 1 == size.height) return pixel * row[x];
            return pixel * (2 * x + 1 == size.width ? column[y] : roundWeight(kind, size, x, y));
        };
        expected.fill([&](int x, int y, int) {
            const float result = product(src.get(x, y), x, y);
            return sizeof(T) == 4 ? T(result) : saturated<T>(std::nearbyint(result));
        });
        int bytes = 0;
        ASSERT_EQ(query(DataType8u, size, &bytes), StatusOk);
        Block buffer(bytes, 1);
        ASSERT_TRUE(runsCleanly([&] { apply(src.data(), src.step(), dst.data(), dst.step(), size, buffer); }));
        ASSERT_TRUE(sameBits(dst, expected));
        ASSERT_EQ(applyInPlace(src.data(), src.step(), size, buffer), StatusOk);
        ASSERT_TRUE(sameBits(src, expected));
    }
}

#define FORMS(name, type) kroiWin##name##GetBufferSize, kroiWin##name##_##type##_C1R, kroiWin##name##_##type##_C1IR
#define TEST_WINDOW(name, ...)                                \
    TEST(Window, name) {                                      \
        checkWindow<uint8_t>(__VA_ARGS__, FORMS(name, 8u));   \
        checkWindow<uint16_t>(__VA_ARGS__, FORMS(name, 16u)); \
        checkWindow<float>(__VA_ARGS__, FORMS(name, 32f));    \
    }
TEST_WINDOW(Bartlett, bartlett, false)
TEST_WINDOW(Hamming, hamming, false)
TEST_WINDOW(BartlettSep, bartlett, true)
TEST_WINDOW(HammingSep, hamming, true)

TEST(Window, KnownWeights) {
    const auto weightAt = [](auto apply, Size2D size, int x, int y) {
        std::vector<float> image(size.width * size.height, 1);
        apply(image.data(), 4 * size.width, size, Block(256));
        return image[y * size.width + x];
    };
    EXPECT_EQ(weightAt(kroiWinBartlett_32f_C1IR, {5, 4}, 1, 1), 0.21897501f);
    EXPECT_EQ(weightAt(kroiWinBartlett_32f_C1IR, {6, 6}, 1, 1), 0.057190955f);
    EXPECT_EQ(weightAt(kroiWinHamming_32f_C1IR, {4, 4}, 1, 2), 0.26137808f);
    EXPECT_EQ(weightAt(kroiWinHamming_32f_C1IR, {5, 5}, 3, 1), 0.13110706f);
    EXPECT_EQ(weightAt(kroiWinHamming_32f_C1IR, {3, 3}, 0, 0), 0.080000043f);
}

TEST(Window, SizesAndChecks) {
    int size = 0;
    EXPECT_EQ(kroiWinHammingGetBufferSize(DataType32f, {3, 3}, &size), StatusOk);
    EXPECT_EQ(kroiWinHammingGetBufferSize(DataType16s, {2, 3}, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiWinHammingGetBufferSize(DataType16s, {2, 3}, &size), StatusBadSize);
    EXPECT_EQ(kroiWinHammingGetBufferSize(DataType16s, {3, 3}, &size), StatusUnsupportedDataType);
    EXPECT_EQ(kroiWinHammingGetBufferSize(DataType8u, {1 << 30, 3}, &size), StatusSizeTooLarge);
    EXPECT_EQ(size, 96);
    uint8_t p[1] = {};
    EXPECT_EQ(kroiWinBartlett_8u_C1IR(p, 0, {3, 2}, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiWinBartlett_8u_C1IR(p, 0, {3, 2}, p), StatusBadSize);
    EXPECT_EQ(kroiWinBartlett_8u_C1IR(p, 0, {3, 3}, p), StatusBadStep);
}

}  // namespace
