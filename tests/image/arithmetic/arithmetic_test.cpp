// Addition, subtraction and multiplication, with images and with constants, in all their forms.
#include <kro/arithmetic.h>

#include <cmath>

#include "support/arithmetic_forms.h"
#include "support/rounding.h"

using namespace test;

namespace {

// The exact result scaled, ties to even, saturated.
template <class Operation> struct Exact {
    // Operation derives from Exact of itself and supplies of(), which is called for floats in
    // their own type and for integers in 64 bits, where even 65535 * 65535 is exact.
    static constexpr bool divides = false;
    // The scale factor has no effect on floats, whose result is simply that of the operation.
    template <class T> static T expected(T a, T b, int factor, Use = {}) {
        if constexpr (std::is_floating_point_v<T>) return Operation::of(a, b);
        else {
            const int64_t exact = Operation::of(int64_t(a), int64_t(b));
            // A factor of 1 halves the result: 5 gives 2.5 and then 2, 7 gives 3.5 and then 4.
            // Negative factors multiply. Stopping at -100 changes nothing, as any result but 0 is
            // saturated long before, and it keeps the negation from overflowing for the smallest
            // int.
            return saturated<T>(std::nearbyint(std::ldexp(double(exact), -std::max(factor, -100))));
        }
    }
};
struct Add : Exact<Add> {
    template <class T> static T of(T a, T b) { return a + b; }
};
// The operands are not interchangeable here: a is the sample of the second source and b that of
// the first.
struct Subtract : Exact<Subtract> {
    template <class T> static T of(T a, T b) { return a - b; }
};
struct Multiply : Exact<Multiply> {
    template <class T> static T of(T a, T b) { return a * b; }
};

TEST(Arithmetic, addsInEveryForm) {
    CHECK_TYPES(CHECK_IMAGES, kroiAdd, Add);
    CHECK_TYPES(CHECK_CONSTANTS, kroiAddC, Add);
}

TEST(Arithmetic, subtractsInEveryForm) {
    CHECK_TYPES(CHECK_IMAGES, kroiSub, Subtract);
    CHECK_TYPES(CHECK_CONSTANTS, kroiSubC, Subtract);
}

TEST(Arithmetic, multipliesInEveryForm) {
    CHECK_TYPES(CHECK_IMAGES, kroiMul, Multiply);
    CHECK_TYPES(CHECK_CONSTANTS, kroiMulC, Multiply);
}

// Every pair of the values, with every factor that makes a difference.
template <class Operation, class T>
void checkPairs(StatusCode (*function)(const T*, int, const T*, int, T*, int, Size2D, int),
                const std::vector<T>& values) {
    // n values make an image of n by n pixels, with the first source varying along x and the
    // second along y.
    const int count = int(values.size());
    Image<T> src1(count, count), src2(src1), dst(src1), result(src1);
    src1.fill([&](int x, int, int) { return values[x]; });
    src2.fill([&](int, int y, int) { return values[y]; });
    // Past these ends the results no longer change: at -17 even a result of 1 becomes 131072,
    // beyond both 16-bit types, and at 34 the largest product, 65535 * 65535, falls below 0.25 and
    // rounds to 0.
    for (const int factor : factorsBetween(-17, 34)) {
        // The second source goes first, so a difference is the second minus the first: 3 in src1
        // and 10 in src2 give 7.
        result.fill([&](int x, int y, int) { return Operation::expected(values[y], values[x], factor); });
        EXPECT_EQ(StatusOk, function(src1.data(), src1.step(), src2.data(), src2.step(), dst.data(), dst.step(),
                                     dst.size(), factor));
        ASSERT_TRUE(sameBits(dst, result)) << "factor " << factor;
    }
}

// Collects the numbers next to powers of two, of both signs, as far as T can hold them. For
// int16_t, bit 15 contributes -32768 and 32767 but not 32768; for uint16_t, bit 16 is needed to
// reach 65535. Some values occur twice, which does no harm.
template <class T> std::vector<T> limitsAndPowers() {
    std::vector<T> values;
    for (int bit = 0; bit <= 16; ++bit)
        for (const int nearby : {-1, 0, 1})
            for (const int sign : {1, -1}) {
                const int value = sign * ((1 << bit) + nearby);
                if (value >= std::numeric_limits<T>::min() && value <= std::numeric_limits<T>::max())
                    values.push_back(T(value));
            }
    for (const int value : {3, 5, 6, 7, 10, 181, 182, 384, 640, 24001, 32001}) values.push_back(T(value));
    return values;
}

TEST(Arithmetic, everyScaleFactorRoundsAndSaturates) {
    checkPairs<Add>(kroiAdd_8u_C1RSfs, everyByte());
    checkPairs<Subtract>(kroiSub_8u_C1RSfs, everyByte());
    checkPairs<Multiply>(kroiMul_8u_C1RSfs, everyByte());
    // All pairs of 16-bit values would take 65536 * 65536 pixels for each factor, so these types
    // use chosen values.
    checkPairs<Add>(kroiAdd_16s_C1RSfs, limitsAndPowers<int16_t>());
    checkPairs<Subtract>(kroiSub_16s_C1RSfs, limitsAndPowers<int16_t>());
    checkPairs<Multiply>(kroiMul_16s_C1RSfs, limitsAndPowers<int16_t>());
    checkPairs<Add>(kroiAdd_16u_C1RSfs, limitsAndPowers<uint16_t>());
    checkPairs<Subtract>(kroiSub_16u_C1RSfs, limitsAndPowers<uint16_t>());
    checkPairs<Multiply>(kroiMul_16u_C1RSfs, limitsAndPowers<uint16_t>());
}

TEST(Arithmetic, fractionsOf16sRoundHalvesToEvenAndSaturate) {
    Image<int16_t> src(65536, 1), dst(src), wanted(src);
    // The 65536 pixels hold each int16_t value once.
    src.fill([](int x, int, int) { return x - 32768; });
    for (const int16_t value : {-32768, -16384, -12288, 1, 16384, 32767}) {
        kroiMulC_16s_C1RSfs(src.data(), src.step(), value, dst.data(), dst.step(), dst.size(), 15);
        // A factor of 15 divides by 32768. With 16384 the odd samples end in halves: 1 gives 0.5
        // and then 0, 3 gives 1.5 and then 2. Just -32768 times itself exceeds the range, with
        // 32768, so an upper limit is enough.
        wanted.fill([&](int x, int, int) { return std::fmin(std::nearbyint((x - 32768) * value / 32768.0), 32767); });
        EXPECT_TRUE(sameBits(dst, wanted)) << value;
    }
}

TEST(Arithmetic, floatsFollowTheirArithmetic) {
    const float src[] = {INFINITY, -3, 0, -INFINITY}, zeros[] = {-0.0f, 0, 0, 0};
    float dst[4];
    // A constant of 0 must not be turned into filling with zeros: infinity times 0 is NaN, and -3
    // times 0 is -0.
    kroiMulC_32f_C1R(src, 16, 0, dst, 16, {4, 1});
    EXPECT_TRUE(std::isnan(dst[0]) && std::signbit(dst[1]) && std::isnan(dst[3]));
    kroiSub_32f_C1R(src, 16, src, 16, dst, 16, {4, 1});
    EXPECT_TRUE(std::isnan(dst[0]) && dst[1] == 0 && std::isnan(dst[3]));
    // Adding 0 is no plain copy either, since -0 + 0 is +0.
    kroiAddC_32f_C1R(zeros, 16, 0, dst, 16, {1, 1});
    EXPECT_FALSE(std::signbit(dst[0]));
}

TEST(Arithmetic, floatAlphaInPlaceTakesTheNeutralElement) {
    // The NaN in the source's alpha would show up in the result if it took part in the arithmetic.
    const float src[] = {1, 2, 3, NAN};
    const auto alphaAfter = [&](auto function, float alpha) {
        float pixel[] = {1, 2, 3, alpha};
        EXPECT_EQ(StatusOk, function(pixel));
        return pixel[3];
    };
    const auto add = [&](float* p) {
        return kroiAdd_32f_AC4IR(src, 16, p, 16, {1, 1});
    };
    const auto addConstant = [&](float* p) {
        return kroiAddC_32f_AC4IR(src, p, 16, {1, 1});
    };
    const auto subtract = [&](float* p) {
        return kroiSub_32f_AC4IR(src, 16, p, 16, {1, 1});
    };
    const auto multiply = [&](float* p) {
        return kroiMul_32f_AC4IR(src, 16, p, 16, {1, 1});
    };
    const auto outOfPlace = [&](float* p) {
        return kroiAdd_32f_AC4R(src, 16, p, 16, p, 16, {1, 1});
    };
    // Adding the neutral 0 turns -0 into +0, while subtracting 0 or multiplying by 1 keeps the
    // sign. Out of place the alpha is not computed at all, so -0 stays even though source and
    // destination are the same memory here.
    EXPECT_FALSE(std::signbit(alphaAfter(add, -0.0f)));
    EXPECT_FALSE(std::signbit(alphaAfter(addConstant, -0.0f)));
    EXPECT_TRUE(std::signbit(alphaAfter(subtract, -0.0f)));
    EXPECT_TRUE(std::signbit(alphaAfter(multiply, -0.0f)));
    EXPECT_TRUE(std::signbit(alphaAfter(outOfPlace, -0.0f)));
    EXPECT_EQ(7, alphaAfter(multiply, 7));
}

TEST(Arithmetic, resultsKnownBeforehandNeedNoSource) {
    // An address that normally is not mapped, so that reading from it would crash the test.
    int16_t* const unreadable = reinterpret_cast<int16_t*>(64);
    int16_t dst[] = {1, 2, 3, 4};
    // The largest sum in magnitude is 65536, and divided by 2 to the 17th it is 0.5, which rounds
    // to 0. The colours are therefore 0 without a look at the sources, and the fourth channel
    // stays 4.
    EXPECT_EQ(StatusOk, kroiAdd_16s_AC4RSfs(unreadable, 8, unreadable, 8, dst, 8, {1, 1}, 17));
    EXPECT_TRUE(dst[0] == 0 && dst[2] == 0 && dst[3] == 4);
    EXPECT_EQ(StatusOk, kroiMulC_16s_C1RSfs(unreadable, 8, 0, dst, 8, {4, 1}, -3));
    EXPECT_EQ(0, dst[3]);
    // Subtracting 0 or multiplying by 1 with a factor of 0 changes nothing, so in place the image
    // is not even touched.
    EXPECT_EQ(StatusOk, kroiSubC_16s_C1IRSfs(0, unreadable, 8, {4, 1}, 0));
    EXPECT_EQ(StatusOk, kroiMulC_16s_C1IRSfs(1, unreadable, 8, {4, 1}, 0));
}

TEST(Arithmetic, unusedAlphaRaisesNoException) {
    const uint32_t signalling = 0x7FA00000;
    float src[] = {1, 2, 3, INFINITY}, dst[4];
    // The bytes are copied because handling a signalling NaN as a float could already turn it into
    // a quiet one. Arithmetic on it raises the invalid exception, so the calls must keep the
    // fourth channel out of their calculations.
    std::memcpy(&src[3], &signalling, 4);
    const auto calls = [&] {
        kroiSub_32f_AC4R(src, 16, src, 16, dst, 16, {1, 1});
        kroiMulC_32f_AC4R(src, 16, src, dst, 16, {1, 1});
        kroiDiv_32f_AC4R(src, 16, src, 16, dst, 16, {1, 1});
        kroiSqr_32f_AC4R(src, 16, dst, 16, {1, 1});
        double dot[3];
        kroiDotProd_32f64f_AC4R(src, 16, src, 16, {1, 1}, dot);
    };
    EXPECT_FALSE(raisesInvalid(calls));
}

TEST(Arithmetic, checksInTheOrderOfTheFamily) {
    uint8_t byte[4] = {1, 2, 3, 4};
    uint16_t word[4] = {1, 2, 3, 4};
    uint8_t* const noBytes = nullptr;
    uint16_t* const noWords = nullptr;
    // Pointers, then size; three and four channels look at the width first, sums and differences of 16u at both.
    EXPECT_EQ(StatusNullPointer, kroiAdd_8u_C1RSfs(byte, 4, byte, 4, noBytes, 4, {0, 1}, 0));
    EXPECT_EQ(StatusNullPointer, kroiSub_8u_AC4IRSfs(noBytes, 4, byte, 4, {0, 1}, 0));
    EXPECT_EQ(StatusBadSize, kroiMul_8u_C1IRSfs(byte, 4, byte, 4, {1, 0}, 0));
    // Three channels look at the width, then at the pointers, then at the height: a width of 0
    // wins over the null pointer, but in the next call a height of 0 does not.
    EXPECT_EQ(StatusBadSize, kroiAdd_8u_C3RSfs(byte, 4, byte, 4, noBytes, 4, {0, 1}, 0));
    EXPECT_EQ(StatusNullPointer, kroiAdd_8u_C3RSfs(byte, 4, byte, 4, noBytes, 4, {1, 0}, 0));
    EXPECT_EQ(StatusBadSize, kroiSub_16u_C4IRSfs(noWords, 4, word, 4, {1, 0}, 0));
    EXPECT_EQ(StatusNullPointer, kroiMul_16u_C4IRSfs(noWords, 4, word, 4, {1, 0}, 0));
    // With constants the pointers come first even for three channels, and the pointer to the
    // constants is among them.
    EXPECT_EQ(StatusNullPointer, kroiAddC_8u_C3RSfs(byte, 4, noBytes, byte, 4, {0, 0}, 0));
    // A constant of 0 makes the result known beforehand, yet the arguments are still checked.
    EXPECT_EQ(StatusNullPointer, kroiMulC_16u_C1IRSfs(0, noWords, 4, {0, 0}, 99));
    EXPECT_EQ(StatusBadSize, kroiMulC_16u_C1IRSfs(0, word, 4, {1, 0}, 99));
    // Large steps change nothing in the checks.
    EXPECT_EQ(StatusBadSize, kroiAdd_8u_C1RSfs_L(byte, int64_t(1) << 31, byte, 4, byte, 4, {0, 1}, 0));
    EXPECT_EQ(StatusNullPointer, kroiMul_8u_C1IRSfs_L(noBytes, int64_t(1) << 40, byte, 4, {1, 1}, 0));
    EXPECT_EQ(1, byte[0]);
}

TEST(Arithmetic, stepsMayBeNegativeOrZero) {
    const int16_t rows[] = {1, 2, 3, 4, 5, 6};
    int16_t dst[6] = {};
    // The first source starts at its last row and goes up, 5 6, 3 4, 1 2, while the step of 0
    // repeats 1 2.
    EXPECT_EQ(StatusOk, kroiAdd_16s_C1RSfs(rows + 4, -4, rows, 0, dst, 4, {2, 3}, 0));
    const int16_t sums[] = {6, 8, 4, 6, 2, 4};
    EXPECT_TRUE(std::equal(dst, dst + 6, sums));
    uint8_t counter = 0;
    // The five rows are the same byte, so each has to read what the previous one wrote: 5 * 3 =
    // 15.
    EXPECT_EQ(StatusOk, kroiAddC_8u_C1IRSfs(3, &counter, 0, {1, 5}, 0));
    EXPECT_EQ(15, counter);
}

TEST(Arithmetic, factorsThatLeaveNothingReadNoSource) {
    const uint8_t* const unreadable = (const uint8_t*)64;
    uint8_t dst[40];
    std::fill(dst, dst + 40, uint8_t(9));
    // A difference of bytes is at most 255, and 255 / 512 rounds to 0.
    EXPECT_EQ(StatusOk, kroiSub_8u_AC4RSfs(unreadable, 40, unreadable, 40, dst, 40, {9, 1}, 9));
    // Nine pixels take 36 bytes. Their fourth channels and the 4 bytes after the row have to keep
    // the 9.
    for (int i = 0; i < 40; ++i) EXPECT_EQ(i < 36 && i % 4 < 3 ? 0 : 9, dst[i]);
}

}  // namespace
