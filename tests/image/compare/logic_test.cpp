#include <kro/logic.h>

#include "support/image.h"

using namespace test;

namespace {

// Compares function(a, b, value, dst) and inPlace(a, value, srcDst), where the second image or the only one is also the
// destination, with expected(element of a, element of b, constant).
template <class T, class Expected, class OutOfPlace, class InPlace>
void check(int channels, int written, bool twoImages, Expected expected, OutOfPlace function, InPlace inPlace) {
    for (const Placement placement : placements)
        for (const int width : widths) {
            Image<T> a(width, 3, channels, placement), b(width, 3, channels, odd), dst(width, 3, channels, placement),
                wanted(dst);
            a.fillRandom(width);
            b.fillRandom(width + 1);
            dst.fillRandom(width + 2);
            std::mt19937 random(width);
            const Constants<T> value(written, random);
            const auto compute = [&] {
                wanted.fill([&](int x, int y, int c) {
                    return c < written ? expected(a.get(x, y, c), b.get(x, y, c), value[c]) : dst.get(x, y, c);
                });
            };
            compute();
            EXPECT_EQ(StatusOk, function(a, b, value, dst));
            EXPECT_TRUE(sameBits(dst, wanted));
            dst = twoImages ? b : a;
            compute();
            EXPECT_EQ(StatusOk, inPlace(a, value, dst));
            EXPECT_TRUE(sameBits(dst, wanted));
        }
}

template <class T, class Operation, class OutOfPlace, class InPlace>
void checkImages(int channels, int written, Operation operation, OutOfPlace function, InPlace inPlace) {
    check<T>(
        channels, written, true, [=](T a, T b, T) { return T(operation(a, b)); },
        [=](auto& a, auto& b, auto&, auto& dst) {
            return function(a.data(), a.step(), b.data(), b.step(), dst.data(), dst.step(), dst.size());
        },
        [=](auto& a, auto&, auto& srcDst) {
            return inPlace(a.data(), a.step(), srcDst.data(), srcDst.step(), srcDst.size());
        });
}
template <class T, class Operation, class OutOfPlace, class InPlace>
void checkConstant(int channels, int written, Operation operation, OutOfPlace function, InPlace inPlace) {
    check<T>(
        channels, written, false, [=](T a, T, T value) { return T(operation(a, value)); },
        [=](auto& a, auto&, auto& value, auto& dst) {
            return function(a.data(), a.step(), value, dst.data(), dst.step(), dst.size());
        },
        [=](auto&, auto& value, auto& srcDst) { return inPlace(value, srcDst.data(), srcDst.step(), srcDst.size()); });
}
template <class T, class Operation, class OutOfPlace, class InPlace>
void checkUnary(int channels, int written, Operation operation, OutOfPlace function, InPlace inPlace) {
    check<T>(
        channels, written, false, [=](T a, T, T) { return T(operation(a)); },
        [=](auto& a, auto&, auto&, auto& dst) {
            return function(a.data(), a.step(), dst.data(), dst.step(), dst.size());
        },
        [=](auto&, auto&, auto& srcDst) { return inPlace(srcDst.data(), srcDst.step(), srcDst.size()); });
}

#define CHECK_LAYOUTS(check, T, operation, name)        \
    check<T>(1, 1, operation, name##_C1R, name##_C1IR); \
    check<T>(3, 3, operation, name##_C3R, name##_C3IR); \
    check<T>(4, 4, operation, name##_C4R, name##_C4IR); \
    check<T>(4, 3, operation, name##_AC4R, name##_AC4IR)
#define CHECK_TYPES(check, operation, name)                \
    CHECK_LAYOUTS(check, uint8_t, operation, name##_8u);   \
    CHECK_LAYOUTS(check, uint16_t, operation, name##_16u); \
    CHECK_LAYOUTS(check, int32_t, operation, name##_32s)

}  // namespace

TEST(Logic, imagesWithImagesAndConstants) {
    CHECK_TYPES(checkImages, std::bit_and<>(), kroiAnd);
    CHECK_TYPES(checkImages, std::bit_or<>(), kroiOr);
    CHECK_TYPES(checkImages, std::bit_xor<>(), kroiXor);
    CHECK_TYPES(checkConstant, std::bit_and<>(), kroiAndC);
    CHECK_TYPES(checkConstant, std::bit_or<>(), kroiOrC);
    CHECK_TYPES(checkConstant, std::bit_xor<>(), kroiXorC);
}

TEST(Logic, inversion) { CHECK_LAYOUTS(checkUnary, uint8_t, std::bit_not<>(), kroiNot_8u); }

TEST(Logic, complementIsSignAndMagnitude) {
    const auto complement = [](auto x) {
        using T = decltype(x);
        return x >= 0 || x == std::numeric_limits<T>::min() ? x : T(std::numeric_limits<T>::min() - x);
    };
    CHECK_LAYOUTS(checkUnary, int8_t, complement, kroiComplement_8s);
    CHECK_LAYOUTS(checkUnary, int16_t, complement, kroiComplement_16s);
    CHECK_LAYOUTS(checkUnary, int32_t, complement, kroiComplement_32s);
}

TEST(Logic, onePointerWithTwoSteps) {
    uint8_t pixels[] = {1, 2, 3, 4};
    EXPECT_EQ(StatusOk, kroiNot_8u_C1R(pixels, 2, pixels, 1, {1, 2}));  // the second row comes from the third element
    EXPECT_EQ(254, pixels[0]);
    EXPECT_EQ(252, pixels[1]);
}

TEST(Logic, checksPointersThenStepsThenSize) {
    uint8_t a[4] = {1, 2, 3, 4}, b[4] = {};
    EXPECT_EQ(StatusNullPointer, kroiXor_8u_C1R(a, 0, nullptr, 0, b, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiAnd_8u_AC4IR(nullptr, 0, b, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiOrC_8u_C3R(a, 0, nullptr, b, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiXorC_8u_AC4IR(nullptr, b, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiNot_8u_C1IR(nullptr, 0, {0, 0}));
    EXPECT_EQ(StatusNullPointer, kroiComplement_8s_C3R(nullptr, 0, (int8_t*)b, 0, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiXor_8u_C1R(a, 4, a, 4, b, 0, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiAndC_8u_C1R(a, -4, 1, b, 4, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiNot_8u_C4R(a, 4, b, 0, {0, 0}));
    EXPECT_EQ(StatusBadStep, kroiComplement_8s_C1IR((int8_t*)b, 0, {0, 0}));
    EXPECT_EQ(StatusBadSize, kroiXor_8u_C3R(a, 4, a, 4, b, 4, {0, 1}));
    EXPECT_EQ(StatusBadSize, kroiOrC_8u_C4IR(a, b, 4, {1, -1}));
    EXPECT_EQ(StatusBadSize, kroiComplement_8s_AC4R((int8_t*)a, 4, (int8_t*)b, 4, {-1, 1}));
    for (const uint8_t untouched : b) EXPECT_EQ(0, untouched);
}
