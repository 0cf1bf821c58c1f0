#include <kro/statistics.h>

#include "support/statistics.h"

using namespace test;

template <class T> using InPlace = StatusCode (*)(const T*, int, T*, int, Size2D);
template <class T> using OutOfPlace = StatusCode (*)(const T*, int, const T*, int, T*, int, Size2D);

template <class T>
void check(bool isMax, int channels, int written, InPlace<T> inPlace, OutOfPlace<T> outOfPlace = nullptr) {
    std::mt19937 random(1);
    withImages<T>(channels, [&](Image<T>& a) {
        Image<T> b(a), expected(a), dst(a);
        for (Image<T>* image : {&a, &b}) image->fill([&](int, int, int) { return fewValues<T>(random); });
        expected.fill([&](int x, int y, int c) {
            const T first = a.get(x, y, c), second = b.get(x, y, c);
            return c < written && (isMax ? first > second : first < second) ? first : second;
        });
        if (outOfPlace) {
            ASSERT_EQ(outOfPlace(a.data(), a.step(), b.data(), b.step(), dst.data(), dst.step(), a.size()), StatusOk);
            ASSERT_TRUE(sameBits(dst, expected));
        }
        ASSERT_EQ(inPlace(a.data(), a.step(), b.data(), b.step(), a.size()), StatusOk);
        ASSERT_TRUE(sameBits(b, expected));
    });
}

#define CHECK_TYPE(isMax, name, ...)                            \
    check(isMax, 1, 1, name##_C1IR __VA_OPT__(, ) __VA_ARGS__); \
    check(isMax, 3, 3, name##_C3IR);                            \
    check(isMax, 4, 4, name##_C4IR);                            \
    check(isMax, 4, 3, name##_AC4IR)
#define CHECK(isMax, name)                         \
    CHECK_TYPE(isMax, name##_8u, name##_8u_C1R);   \
    CHECK_TYPE(isMax, name##_16u, name##_16u_C1R); \
    CHECK_TYPE(isMax, name##_16s);                 \
    CHECK_TYPE(isMax, name##_32f, name##_32f_C1R)

TEST(Every, Minimum) { CHECK(false, kroiMinEvery); }
TEST(Every, Maximum) { CHECK(true, kroiMaxEvery); }

TEST(Every, RowsGoFromTopToBottom) {
    uint8_t image[] = {1, 9, 5, 5, 7, 2, 8, 8};
    EXPECT_TRUE(runsCleanly([&] { kroiMinEvery_8u_C1IR(image, 2, image + 2, 2, {2, 3}); }));
    EXPECT_EQ(std::to_array(image), (std::array<uint8_t, 8>{1, 9, 1, 5, 1, 2, 1, 2}));
}

TEST(Every, Statuses) {
    uint8_t pixel = 0;
    EXPECT_EQ(kroiMinEvery_8u_C1IR(&pixel, 0, nullptr, 0, {0, 1}), StatusNullPointer);
    EXPECT_EQ(kroiMinEvery_8u_C1IR(&pixel, 0, &pixel, 0, {0, 1}), StatusBadSize);
    EXPECT_EQ(kroiMinEvery_8u_C1IR(&pixel, 1, &pixel, 0, {1, 1}), StatusBadStep);
}
