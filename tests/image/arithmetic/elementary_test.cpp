// Square, square root, logarithm and exponential.
#include <kro/arithmetic.h>

#include <algorithm>
#include <cmath>

#include "support/rounding.h"

using namespace test;

namespace {

// The clamp comes before the minus sign because negating the lowest int, which checkEveryValue
// passes, would overflow. It loses nothing: 2^-5000 takes the largest square far below one half,
// and 2^5000 takes 1 beyond the range of the integer types used here.
long double scaled(long double value, int factor) {
    return std::ldexp(value, -std::max(std::min(factor, 5000), -5000));
}

struct Square {
    static float of(float x) { return x * x; }
    template <class T> static T of(T x, int factor) {
        // The cast comes before the product, since 65535 * 65535 does not fit in int. In the
        // default mode halves go to the even neighbour: 3 with factor 1 is 4.5 and gives 4.
        return saturated<T>(std::nearbyint(scaled((long double)x * x, factor)));
    }
    template <class T> static StatusCode status(T) { return StatusOk; }
};
struct Root {
    // -0.0 is not below 0, so it goes to std::sqrt and stays -0.0. A NaN input takes the same way
    // and, in status, gives no warning.
    static float of(float x) { return x < 0 ? -NAN : std::sqrt(x); }
    template <class T> static T of(T x, int factor) {
        return x < 0 ? 0 : saturated<T>(std::nearbyint(scaled(std::sqrt((long double)x), factor)));
    }
    template <class T> static StatusCode status(T x) { return x < 0 ? WarningSqrtNegative : StatusOk; }
};
struct Logarithm {
    template <class T> static T of(T x, int factor) {
        // Zero and negative values end here, before a logarithm is taken: 0 for unsigned types,
        // -32768 for int16_t, whatever the factor.
        if (x < 1) return std::numeric_limits<T>::min();
        constexpr bool isSigned = std::is_signed_v<T>;
        const bool isSingle = sizeof(T) == 2 && factor <= (isSigned ? -1 : -2) && factor >= (isSigned ? -13 : -14);
        if (isSingle) {
            int e;
            // frexp yields a fraction from 0.5 up to 1, so doubling it and lowering e keeps the
            // product. For x = 3 this gives m = 1.5 and e = 1; m is above the limit and becomes
            // 0.75 with e = 2, and 0.75 * 4 is 3 again.
            float m = 2 * std::frexp(float(x), &e);  // x = m * 2^e with m from 0.707 to 1.414
            --e;
            if (m > 1.41421342f) {
                m /= 2;
                ++e;
            }
            // ln m is 2t plus a series in odd powers of t, which the loop sums in u from the
            // highest term down; the return line adds e * ln 2. Keep the order of these float
            // operations, as another order can round differently. For x = 2 and factor -2, t is 0
            // and e is 1, so the result is 4 * 0.693 = 2.77, rounded to 3.
            const float scale = std::ldexp(1.0f, -factor), t = (m - 1) / (m + 1), u = t * t;
            float p = 0.237624556f * u;
            for (const float k : {0.285253823f, 0.400005966f, 0.666666627f}) p = (p + k) * u;
            return saturated<T>(std::nearbyint((p + 2.0f) * (t * scale) + float(e) * (scale * 0.693147182f)));
        }
        return saturated<T>(std::nearbyint(scaled(std::log((long double)x), factor)));
    }
    template <class T> static StatusCode status(T x) {
        return x == 0 ? WarningLnZero : x < 0 ? WarningLnNegative : StatusOk;
    }
};
struct Exponential {
    // The factor enters the exponent as a multiple of ln 2, computed in floating point, so even
    // the lowest int does not overflow. Zero with factor 1 is exactly 0.5, which nearbyint would
    // send to 0, hence the separate case.
    template <class T> static T of(T x, int factor) {  // 1 / 2 goes up, and nothing else is a half
        return x == 0 && factor == 1 ? 1
                                     : saturated<T>(std::nearbyint(std::exp(x - factor * 0.693147180559945309417L)));
    }
    template <class T> static StatusCode status(T) { return StatusOk; }
};

// The two forms of one type and layout. Factor... is int or nothing.
template <class T, class... Factor> struct Forms {
    StatusCode (*outOfPlace)(const T*, int, T*, int, Size2D, Factor...);
    StatusCode (*inPlace)(T*, int, Size2D, Factor...);

    template <class Function> void check(int channels, int written, const Image<T>& src, Factor... factor) const {
        Image<T> dst(src), expected(src), work(src);
        // Random content lets the test see that channels beyond written keep their old values. The
        // expected image copies them from dst, so it has to be filled before outOfPlace runs.
        dst.fillRandom(channels);
        StatusCode status = StatusOk;  // that of the first value with one, row by row
        expected.fill([&](int x, int y, int c) {
            if (c >= written) return dst.get(x, y, c);
            if (status == StatusOk) status = Function::status(src.get(x, y, c));
            return Function::of(src.get(x, y, c), factor...);
        });
        EXPECT_EQ(status, outOfPlace(src.data(), src.step(), dst.data(), dst.step(), src.size(), factor...));
        EXPECT_TRUE(sameBits(dst, expected));
        // In place, the unwritten channels keep the values of src instead of dst, so only those
        // are replaced; the written ones are read back unchanged.
        expected.fill([&](int x, int y, int c) { return c < written ? expected.get(x, y, c) : src.get(x, y, c); });
        EXPECT_EQ(status, inPlace(work.data(), work.step(), work.size(), factor...));
        EXPECT_TRUE(sameBits(work, expected));
    }

    // Widths and placements, where the scale factor plays no part.
    template <class Function> void checkShapes(int channels, int written, Factor... factor) const {
        for (const Placement placement : wholeSteps)
            for (const int width : widths)
                check<Function>(channels, written, Image<T>(width, 3, channels, placement).fillRandom(width),
                                factor...);
    }
};

template <class T> using Integers = Forms<T, int>;
// Builds the initialiser of Forms, out of place first: PLACES(kroiSqr_8u_C1, RSfs) becomes {
// kroiSqr_8u_C1RSfs, kroiSqr_8u_C1IRSfs }.
#define PLACES(name, R) \
    { name##R, name##I##R }
// The arguments of checkShapes are channels, written channels and factor. The -3 of the 16-bit C3
// forms lies in the single precision range of Logarithm, while the 0 of the C1 forms takes its
// long double branch.
#define CHECK_LAYOUTS(name, Function)                                               \
    Integers<uint8_t> PLACES(name##_8u_C1, RSfs).checkShapes<Function>(1, 1, 0);    \
    Integers<uint8_t> PLACES(name##_8u_C3, RSfs).checkShapes<Function>(3, 3, 1);    \
    Integers<uint16_t> PLACES(name##_16u_C1, RSfs).checkShapes<Function>(1, 1, 0);  \
    Integers<uint16_t> PLACES(name##_16u_C3, RSfs).checkShapes<Function>(3, 3, -3); \
    Integers<int16_t> PLACES(name##_16s_C1, RSfs).checkShapes<Function>(1, 1, 0);   \
    Integers<int16_t> PLACES(name##_16s_C3, RSfs).checkShapes<Function>(3, 3, -3)
#define CHECK_ALPHA(name, Function)                                                 \
    Integers<uint8_t> PLACES(name##_8u_AC4, RSfs).checkShapes<Function>(4, 3, 0);   \
    Integers<uint16_t> PLACES(name##_16u_AC4, RSfs).checkShapes<Function>(4, 3, 2); \
    Integers<int16_t> PLACES(name##_16s_AC4, RSfs).checkShapes<Function>(4, 3, 1);  \
    Forms<float> PLACES(name##_32f_C1, R).checkShapes<Function>(1, 1);              \
    Forms<float> PLACES(name##_32f_C3, R).checkShapes<Function>(3, 3);              \
    Forms<float> PLACES(name##_32f_AC4, R).checkShapes<Function>(4, 3)

TEST(Elementary, everyTypeAndLayout) {
    CHECK_LAYOUTS(kroiSqr, Square);
    CHECK_ALPHA(kroiSqr, Square);
    Integers<uint8_t> PLACES(kroiSqr_8u_C4, RSfs).checkShapes<Square>(4, 4, 0);
    Integers<uint16_t> PLACES(kroiSqr_16u_C4, RSfs).checkShapes<Square>(4, 4, 4);
    Integers<int16_t> PLACES(kroiSqr_16s_C4, RSfs).checkShapes<Square>(4, 4, 20);
    Forms<float> PLACES(kroiSqr_32f_C4, R).checkShapes<Square>(4, 4);
    CHECK_LAYOUTS(kroiSqrt, Root);
    CHECK_ALPHA(kroiSqrt, Root);
    CHECK_LAYOUTS(kroiLn, Logarithm);
    CHECK_LAYOUTS(kroiExp, Exponential);
}

// Every factor, and every value of bytes; of longer integers one in four, in turn.
template <class Function, class T> void checkEveryValue(const Integers<T>& forms) {
    constexpr int skipped = sizeof(T) == 1 ? 1 : 4;
    Image<T> values(256, sizeof(T) == 1 ? 1 : 256 / skipped, 1, gapless);
    const auto checkFactor = [&](int factor) {
        // For 16-bit types factor & 3 picks the quarter of the values in use, also for negative
        // factors (-1 gives 3), so four factors in a row cover the whole range. With remainder 3
        // the last element is 4 * (256 * 63 + 255) + 3 = 65535. For int16_t the cast turns the
        // upper half into negative values.
        values.fill([&](int x, int y, int) { return T(skipped * (256 * y + x) + (factor & (skipped - 1))); });
        forms.template check<Function>(1, 1, values, factor);
    };
    for (int factor = -19; factor <= 36; ++factor) checkFactor(factor);
    for (const int factor : {std::numeric_limits<int>::min(), -1000, 1000, std::numeric_limits<int>::max()})
        checkFactor(factor);
}
#define CHECK_VALUES(name, Function)                                           \
    checkEveryValue<Function>(Integers<uint8_t> PLACES(name##_8u_C1, RSfs));   \
    checkEveryValue<Function>(Integers<uint16_t> PLACES(name##_16u_C1, RSfs)); \
    checkEveryValue<Function>(Integers<int16_t> PLACES(name##_16s_C1, RSfs))

TEST(Elementary, everyValueAndFactorOfSquares) { CHECK_VALUES(kroiSqr, Square); }
TEST(Elementary, everyValueAndFactorOfRoots) { CHECK_VALUES(kroiSqrt, Root); }
TEST(Elementary, everyValueAndFactorOfLogarithms) { CHECK_VALUES(kroiLn, Logarithm); }
TEST(Elementary, everyValueAndFactorOfExponentials) { CHECK_VALUES(kroiExp, Exponential); }

TEST(Elementary, rootsOfSpecialFloatsLeaveNoException) {
    // The first four values must pass without a warning, -0.0 and NaN included; the two negative
    // ones join only in the calls with width 6.
    const float src[] = {-0.0f, INFINITY, 1e-45f, NAN, -1, -INFINITY};
    float dst[6];
    const auto calls = [&] {
        EXPECT_EQ(StatusOk, kroiSqrt_32f_C1R(src, 16, dst, 16, {4, 1}));
        EXPECT_TRUE(std::signbit(dst[0]) && dst[1] == INFINITY && dst[2] == std::sqrt(1e-45f) && std::isnan(dst[3]));
        EXPECT_EQ(WarningSqrtNegative, kroiSqrt_32f_C1R(src, 24, dst, 24, {6, 1}));
        EXPECT_TRUE(std::isnan(dst[4]) && std::isnan(dst[5]));
    };
    EXPECT_FALSE(raisesInvalid(calls));
    {
        const Environment everyExceptionTraps(0);
        EXPECT_EQ(WarningSqrtNegative, kroiSqrt_32f_C1R(src, 24, dst, 24, {6, 1}));
    }
    // The AC4 call has to leave -1 and -2 in the fourth channel alone and report no warning. The
    // C4 call then meets the same two values as input and has to warn.
    float pixels[] = {4, 9, 16, -1, 25, 36, 49, -2};
    EXPECT_EQ(StatusOk, kroiSqrt_32f_AC4IR(pixels, 32, {2, 1}));
    EXPECT_TRUE(pixels[0] == 2 && pixels[3] == -1 && pixels[6] == 7 && pixels[7] == -2);
    EXPECT_EQ(WarningSqrtNegative, kroiSqrt_32f_C4IR(pixels, 32, {2, 1}));
}

TEST(Elementary, floatFormsAgreeWithOneChannel) {
    // Three channels of width 11 hold the same elements as one channel of width 33, so the
    // one-channel result serves as the reference for the other layout.
    const auto check = [](auto oneChannel, auto oneInPlace, auto threeChannels, auto threeInPlace) {
        Image<float> src(11, 2, 3), expected(src), dst(src);
        src.fill([](int x, int y, int c) { return 0.3 + x + 0.1 * y + 0.01 * c; });
        const Size2D elements = {33, 2};
        EXPECT_EQ(StatusOk, oneChannel(src.data(), src.step(), expected.data(), expected.step(), elements));
        EXPECT_EQ(StatusOk, threeChannels(src.data(), src.step(), dst.data(), dst.step(), dst.size()));
        EXPECT_TRUE(sameBits(dst, expected));
        dst = src;
        EXPECT_EQ(StatusOk, oneInPlace(dst.data(), dst.step(), elements));
        EXPECT_TRUE(sameBits(dst, expected));
        EXPECT_EQ(StatusOk, threeInPlace(src.data(), src.step(), src.size()));
        EXPECT_TRUE(sameBits(src, expected));
    };
    check(kroiLn_32f_C1R, kroiLn_32f_C1IR, kroiLn_32f_C3R, kroiLn_32f_C3IR);
    check(kroiExp_32f_C1R, kroiExp_32f_C1IR, kroiExp_32f_C3R, kroiExp_32f_C3IR);
}

TEST(Elementary, firstRowWithWarningDecides) {
    // Within a row the float logarithm reports the negative value although a zero stands before
    // it. Across rows the earlier one wins: -100 underflows in the first row, so the overflow of
    // 100 in the second goes unreported.
    const float zeroThenNegative[2][2] = {{0, -1}, {0, 0}}, small[2][2] = {{-100, 1}, {1, 100}};
    float dst[4];
    EXPECT_EQ(WarningLnNegative, kroiLn_32f_C1R(zeroThenNegative[0], 8, dst, 8, {2, 2}));
    EXPECT_TRUE(dst[0] == -INFINITY && std::isnan(dst[1]));
    EXPECT_EQ(WarningLnZero, kroiLn_32f_C1R(zeroThenNegative[0], 8, dst, 8, {1, 2}));
    EXPECT_EQ(WarningUnderflow, kroiExp_32f_C1R(small[0], 8, dst, 8, {2, 2}));
    EXPECT_EQ(WarningOverflow, kroiExp_32f_C1R(small[1], 8, dst, 8, {2, 1}));
    EXPECT_EQ(INFINITY, dst[1]);
    // The integer form differs: for the row 0, -3 it reports the zero, the first value to warn, as
    // Forms::check assumes too.
    const int16_t integers[] = {1, 2, 0, -3, -3, 0};
    int16_t results[6];
    EXPECT_EQ(WarningLnZero, kroiLn_16s_C1RSfs(integers, 4, results, 4, {2, 3}, 0));
    EXPECT_EQ(WarningLnNegative, kroiLn_16s_C3RSfs(integers + 3, 6, results, 6, {1, 1}, 0));
}

TEST(Elementary, checksPointersThenSizeThenSteps) {
    uint16_t pixel[4] = {1, 2, 3, 4};
    uint16_t* const none = nullptr;
    const auto check = [&](auto outOfPlace, auto inPlace) {
        // The first four calls break the later rules as well, so their status shows which check
        // comes first.
        EXPECT_EQ(StatusNullPointer, outOfPlace(pixel, 0, none, 0, Size2D{0, 0}, 0));
        EXPECT_EQ(StatusNullPointer, inPlace(none, 0, Size2D{0, 0}, 0));
        EXPECT_EQ(StatusBadSize, outOfPlace(pixel, 0, pixel, 0, Size2D{1, 0}, 0));
        EXPECT_EQ(StatusBadSize, inPlace(pixel, 0, Size2D{0, 1}, 0));
        EXPECT_EQ(StatusBadStep, outOfPlace(pixel, 8, pixel, 0, Size2D{1, 1}, 0));
        EXPECT_EQ(StatusBadStep, inPlace(pixel, -8, Size2D{1, 1}, 0));
    };
    check(kroiSqr_16u_C1RSfs, kroiSqr_16u_C1IRSfs);
    check(kroiSqrt_16u_AC4RSfs, kroiSqrt_16u_AC4IRSfs);
    check(kroiLn_16u_C3RSfs, kroiLn_16u_C3IRSfs);
    check(kroiExp_16u_C3RSfs, kroiExp_16u_C3IRSfs);
    EXPECT_EQ(1, pixel[0]);
}

TEST(Elementary, stepsAreWholeElementsOrExact) {
    const uint16_t src[] = {2, 3, 4, 5, 6, 7};
    uint16_t dst[6] = {};
    EXPECT_EQ(StatusOk, kroiSqr_16u_C1RSfs(src, 5, dst, 3, {1, 2}, 0));  // rows 4 and 2 bytes apart
    EXPECT_TRUE(dst[0] == 4 && dst[1] == 16);
    // Step 1 is kept exact here: the second element is read from the bytes 00 03, which make 768
    // in little-endian order, and e^768 saturates.
    EXPECT_EQ(StatusOk, kroiExp_16u_C1RSfs(src, 1, dst, 2, {1, 2}, 0));  // the second row begins with a zero byte
    EXPECT_TRUE(dst[0] == 7 && dst[1] == 65535);
}

}  // namespace
