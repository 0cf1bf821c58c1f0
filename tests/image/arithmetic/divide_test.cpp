// Division of images, by constants, and in a rounding mode of its own.
#include <kro/arithmetic.h>

#include <cmath>

#include "support/arithmetic_forms.h"
#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

// The whole number next to a / b times 2 to the power -factor, saturated; a divisor of 0 gives the limit on a's side.
template <class T> T quotient(T a, T b, int factor, RoundMode mode) {
    using Limits = std::numeric_limits<T>;
    if (a == 0) return 0;
    const bool negative = (a < 0) != (b < 0);
    const int64_t limit = negative ? -int64_t(Limits::min()) : Limits::max();
    if (b == 0 || factor < -40) return negative ? Limits::min() : Limits::max();
    if (factor > 40) return 0;
    const __int128 over = __int128(std::abs(int64_t(a))) << std::max(-factor, 0);
    const __int128 under = __int128(std::abs(int64_t(b))) << std::max(factor, 0);
    __int128 whole = over / under;
    const __int128 rest = 2 * (over % under);
    if (mode != RoundZero && (rest > under || (rest == under && (mode == RoundFinancial || whole % 2)))) ++whole;
    whole = std::min<__int128>(whole, limit);
    return T(negative ? -whole : whole);
}

// The same cut to 16 binary places before it is rounded, which can send what lies just above a half down.
uint16_t cutQuotient(uint16_t a, uint16_t b, int factor) {
    const uint64_t places = (uint64_t(a) << (16 + std::max(-factor, 0))) / (uint64_t(b) << std::max(factor, 0));
    return uint16_t(std::min<uint64_t>((places + 0x7FFF + (places >> 16 & 1)) >> 16, 65535));
}

struct Divide {
    static constexpr bool divides = true;
    template <class T> static T expected(T a, T b, int factor, Use use) {
        if constexpr (std::is_same_v<T, float>) {
            return use.isConstant ? a * (1 / b) : a / b;
        } else if (std::is_same_v<T, uint16_t> && (use.channels > use.written || (use.isConstant && !use.sameForAll)) &&
                   factor <= 16 && factor >= -31) {
            return T(cutQuotient(uint16_t(a), uint16_t(b), factor));
        } else if (std::is_same_v<T, int16_t> && use.channels == 1 && use.isConstant && factor <= 15 && factor >= -30) {
            const float reciprocal = std::ldexp(1.0f, -factor) / b;
            return T(std::nearbyint(std::fmin(std::fmax(a * reciprocal, -32768.0f), 32767.0f)));
        } else {
            return quotient(a, b, factor, RoundNear);
        }
    }
};

TEST(Divide, everyForm) {
    CHECK_TYPES(CHECK_IMAGES, kroiDiv, Divide);
    CHECK_TYPES(CHECK_CONSTANTS, kroiDivC, Divide);
}

unsigned controlOf(RoundMode mode) { return mode == RoundZero ? _MM_ROUND_TOWARD_ZERO : _MM_ROUND_NEAREST; }

// Every pair of the values at every factor, in every mode.
template <class T> struct Pairs {
    StatusCode (*plain)(const T*, int, const T*, int, T*, int, Size2D, int);
    StatusCode (*rounded)(const T*, int, const T*, int, T*, int, Size2D, RoundMode, int);
    StatusCode (*byConstants)(const T*, int, const T*, T*, int, Size2D, int);

    void check(const std::vector<T>& values) const {
        checkImages(values);
        checkConstants(values);
    }

    void checkImages(const std::vector<T>& values) const {
        const int count = int(values.size());
        Image<T> src1(count, count), src2(src1), dst(src1), result(src1);
        src1.fill([&](int x, int, int) { return values[x]; });
        src2.fill([&](int, int y, int) { return values[y]; });
        for (const int factor : factorsBetween(-33, 18)) {
            for (const RoundMode mode : {RoundNear, RoundZero, RoundFinancial}) {
                result.fill([&](int x, int y, int) { return quotient(values[y], values[x], factor, mode); });
                EXPECT_EQ(WarningDivByZero, rounded(src1.data(), src1.step(), src2.data(), src2.step(), dst.data(),
                                                    dst.step(), dst.size(), mode, factor));
                ASSERT_TRUE(sameBits(dst, result)) << "factor " << factor << " mode " << mode;
                if (mode == RoundFinancial) continue;
                const CallersRounding callers(controlOf(mode));  // which plain division follows
                EXPECT_EQ(WarningDivByZero, plain(src1.data(), src1.step(), src2.data(), src2.step(), dst.data(),
                                                  dst.step(), dst.size(), factor));
                ASSERT_TRUE(sameBits(dst, result)) << "factor " << factor << " plain, mode " << mode;
            }
        }
    }

    // Constants that are all the same: every value by every other.
    void checkConstants(const std::vector<T>& values) const {
        const int count = int(values.size());
        Image<T> pixels((count + 2) / 3, 1, 3), quotients(pixels), expected(pixels);
        const auto value = [&](int x, int c) {
            return values[std::min(3 * x + c, count - 1)];
        };
        pixels.fill([&](int x, int, int c) { return value(x, c); });
        for (int factor = -34; factor <= 19; ++factor)
            for (const RoundMode mode : {RoundNear, RoundZero})
                for (const T divisor : values) {
                    if (divisor == 0) continue;
                    const T divisors[] = {divisor, divisor, divisor};
                    const RoundMode used = std::is_same_v<T, uint16_t> && divisor == 1 ? RoundNear : mode;
                    expected.fill([&](int x, int, int c) { return quotient(value(x, c), divisor, factor, used); });
                    const CallersRounding callers(controlOf(mode));
                    EXPECT_EQ(StatusOk, byConstants(pixels.data(), pixels.step(), divisors, quotients.data(),
                                                    quotients.step(), pixels.size(), factor));
                    ASSERT_TRUE(sameBits(quotients, expected)) << "factor " << factor << " divisor " << +divisor;
                }
    }
};

template <class T> std::vector<T> telling() {  // values whose quotients come close to halves, and the limits
    std::vector<T> values = {0,   1,   2,   3,   5,   6,     7,     10,    14,    91,    122,
                             183, 255, 256, 315, 457, 10590, 21181, 28334, 31770, 32766, 32767};
    for (const int value : {-1, -2, -3, -7, -457, -10590, -32767, -32768, 32768, 32769, 49153, 65521, 65534, 65535}) {
        if (value >= std::numeric_limits<T>::min() && value <= std::numeric_limits<T>::max())
            values.push_back(T(value));
    }
    return values;
}

TEST(Divide, everyFactorModeAndTelling) {
    Pairs<uint8_t>{kroiDiv_8u_C1RSfs, kroiDiv_Round_8u_C1RSfs, kroiDivC_8u_C3RSfs}.check(everyByte());
    Pairs<uint16_t>{kroiDiv_16u_C1RSfs, kroiDiv_Round_16u_C1RSfs, kroiDivC_16u_C3RSfs}.check(telling<uint16_t>());
    Pairs<int16_t>{kroiDiv_16s_C1RSfs, kroiDiv_Round_16s_C1RSfs, kroiDivC_16s_C3RSfs}.check(telling<int16_t>());
}

TEST(Divide, cutsQuotientsOfAlphaImagesAndUnequalConstants) {
    std::vector<uint16_t> values = telling<uint16_t>();
    values.erase(values.begin());  // no zero
    for (const uint16_t near : {16384, 16385, 16386, 24577, 32770, 40961}) values.push_back(near);
    const int count = int(values.size());
    Image<uint16_t> src1(count, count, 4), src2(src1), dst(src1), result(src1);
    src1.fill([&](int x, int, int) { return values[x]; });
    src2.fill([&](int, int y, int) { return values[y]; });
    for (int factor = -31; factor <= 16; ++factor) {
        result.fill(
            [&](int x, int y, int c) { return c < 3 ? cutQuotient(values[y], values[x], factor) : dst.get(x, y, c); });
        EXPECT_EQ(StatusOk, kroiDiv_16u_AC4RSfs(src1.data(), src1.step(), src2.data(), src2.step(), dst.data(),
                                                dst.step(), dst.size(), factor));
        ASSERT_TRUE(sameBits(dst, result)) << "factor " << factor;
    }
    const uint16_t pixel[] = {32768, 32768, 32768}, constants[] = {65535, 1, 1};
    uint16_t quotients[3];
    EXPECT_EQ(StatusOk, kroiDivC_16u_C3RSfs(pixel, 6, constants, quotients, 6, {1, 1}, 0));
    EXPECT_EQ(0, quotients[0]);
    EXPECT_EQ(StatusOk, kroiDivC_16u_C1RSfs(pixel, 6, 65535, quotients, 6, {1, 1}, 0));
    EXPECT_EQ(1, quotients[0]);
}

TEST(Divide, wholeQuotientsByAConstantStayWholeInEveryMode) {
    inEveryRounding([] {
        for (int16_t divisor = 1; divisor < 200; ++divisor) {
            int16_t quotients[19];
            for (int i = 0; i < 19; ++i) quotients[i] = int16_t((i - 9) * divisor);
            kroiDivC_16s_C1IRSfs(divisor, quotients, 38, {19, 1}, 0);
            for (int i = 0; i < 19; ++i) ASSERT_EQ(i - 9, quotients[i]) << "divisor " << divisor;
        }
    });
}

TEST(Divide, halvesByAConstantAreExactWhereItsReciprocalIsNot) {
    const uint16_t pixels[] = {147, 343, 735};  // 1.5, 3.5 and 7.5 times 49 * 2
    uint16_t quotients[3];
    for (const int factor : {-7, -8, -9}) {
        kroiDivC_16u_C1RSfs(pixels, 6, uint16_t(98 << -factor), quotients, 6, {3, 1}, factor);
        EXPECT_TRUE(quotients[0] == 2 && quotients[1] == 4 && quotients[2] == 8) << "factor " << factor;
    }
}

TEST(Divide, everyByteByEveryConstant) {
    Image<uint8_t> src(256, 1, 3), dst(src), wanted(src);
    src.fill([](int x, int, int) { return x; });
    for (int divisor = 1; divisor < 256; ++divisor)
        for (int factor = 0; factor <= 10; ++factor) {
            const uint8_t values[] = {uint8_t(divisor), uint8_t(256 - divisor), 1};
            kroiDivC_8u_C3RSfs(src.data(), src.step(), values, dst.data(), dst.step(), dst.size(), factor);
            wanted.fill([&](int x, int, int c) { return quotient(uint8_t(x), values[c], factor, RoundNear); });
            ASSERT_TRUE(sameBits(dst, wanted)) << "divisor " << divisor << ", factor " << factor;
        }
}

TEST(Divide, unequalConstantsAroundWhereTheCutBeginsToShow) {
    Image<uint16_t> src(65536, 1, 3), dst(src), wanted(src);
    src.fill([](int x, int, int) { return x; });
    for (const int factor : {-4, 0, 1, 5})
        for (const int limit : {32768, 32771}) {
            const uint16_t last = uint16_t(limit >> std::max(factor, 0)), values[] = {6, uint16_t(last - 1), last};
            const CallersRounding callers(_MM_ROUND_UP);
            kroiDivC_16u_C3RSfs(src.data(), src.step(), values, dst.data(), dst.step(), dst.size(), factor);
            wanted.fill([&](int x, int, int c) { return cutQuotient(uint16_t(x), values[c], factor); });
            EXPECT_TRUE(sameBits(dst, wanted)) << "factor " << factor;
        }
}

template <class T>
void checkRounding(StatusCode (*divide)(const T*, int, const T*, int, T*, int, Size2D, RoundMode, int),
                   StatusCode (*divideInPlace)(const T*, int, T*, int, Size2D, RoundMode, int), int channels,
                   int written) {
    for (const RoundMode mode : {RoundZero, RoundNear, RoundFinancial})
        for (const int factor : {0, 1, -3}) {
            Image<T> divisors(19, 2, channels), image(divisors), wanted(divisors);
            divisors.fill([](int x, int y, int c) { return 1 + (x + y + c) % 8; });
            image.fillRandom(factor + 9);
            wanted.fill([&](int x, int y, int c) {
                return c < written ? quotient(image.get(x, y, c), divisors.get(x, y, c), factor, mode)
                                   : image.get(x, y, c);
            });
            Image<T> dst(image);
            EXPECT_EQ(StatusOk, divide(divisors.data(), divisors.step(), image.data(), image.step(), dst.data(),
                                       dst.step(), dst.size(), mode, factor));
            EXPECT_TRUE(sameBits(dst, wanted)) << "mode " << mode << ", factor " << factor;
            EXPECT_EQ(StatusOk, divideInPlace(divisors.data(), divisors.step(), image.data(), image.step(),
                                              image.size(), mode, factor));
            EXPECT_TRUE(sameBits(image, wanted)) << "mode " << mode << ", factor " << factor;
        }
}

TEST(Divide, ownRoundingInEveryForm) {
    checkRounding(kroiDiv_Round_8u_C1RSfs, kroiDiv_Round_8u_C1IRSfs, 1, 1);
    checkRounding(kroiDiv_Round_8u_C3RSfs, kroiDiv_Round_8u_C3IRSfs, 3, 3);
    checkRounding(kroiDiv_Round_8u_C4RSfs, kroiDiv_Round_8u_C4IRSfs, 4, 4);
    checkRounding(kroiDiv_Round_8u_AC4RSfs, kroiDiv_Round_8u_AC4IRSfs, 4, 3);
    checkRounding(kroiDiv_Round_16u_C1RSfs, kroiDiv_Round_16u_C1IRSfs, 1, 1);
    checkRounding(kroiDiv_Round_16u_C3RSfs, kroiDiv_Round_16u_C3IRSfs, 3, 3);
    checkRounding(kroiDiv_Round_16u_C4RSfs, kroiDiv_Round_16u_C4IRSfs, 4, 4);
    checkRounding(kroiDiv_Round_16u_AC4RSfs, kroiDiv_Round_16u_AC4IRSfs, 4, 3);
    checkRounding(kroiDiv_Round_16s_C1RSfs, kroiDiv_Round_16s_C1IRSfs, 1, 1);
    checkRounding(kroiDiv_Round_16s_C3RSfs, kroiDiv_Round_16s_C3IRSfs, 3, 3);
    checkRounding(kroiDiv_Round_16s_C4RSfs, kroiDiv_Round_16s_C4IRSfs, 4, 4);
    checkRounding(kroiDiv_Round_16s_AC4RSfs, kroiDiv_Round_16s_AC4IRSfs, 4, 3);
}

TEST(Divide, alphaIsNoDivisorAndStays) {
    for (const int factor : {0, 9, 20, -40}) {
        const uint16_t src1[] = {1, 2, 3, 0, 4, 5, 6, 0, 7, 8, 9, 0},
                       src2[] = {10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 110, 120};
        uint16_t dst[] = {1, 1, 1, 77, 1, 1, 1, 78, 1, 1, 1, 79};
        EXPECT_EQ(StatusOk, kroiDiv_16u_AC4RSfs(src1, 24, src2, 24, dst, 24, {3, 1}, factor));
        EXPECT_EQ(StatusOk, kroiDiv_Round_16u_AC4RSfs(src1, 24, src2, 24, dst, 24, {3, 1}, RoundZero, factor));
        const uint16_t zeroInside[] = {1, 2, 0, 1, 1, 1, 1, 1, 1, 1, 1, 1};
        EXPECT_EQ(WarningDivByZero, kroiDiv_16u_AC4RSfs(zeroInside, 24, src2, 24, dst, 24, {3, 1}, factor));
        EXPECT_EQ(65535, dst[2]);
        EXPECT_TRUE(dst[3] == 77 && dst[7] == 78 && dst[11] == 79);
    }
}

TEST(Divide, floatsByZeroAndExtremes) {
    const float divisors[] = {0.0f, -0.0f, 0.0f, -0.0f, 0.0f, 2e38f, 1e-45f, NAN, -INFINITY};
    const float dividends[] = {1, 1, -1, 0, NAN, 3e38f, 1e-44f, 1, 1};
    const float expected[] = {INFINITY, INFINITY, -INFINITY, NAN, NAN, 3e38f / 2e38f, 7, NAN, -0.0f};
    float dst[9];
    EXPECT_EQ(WarningDivByZero, kroiDiv_32f_C1R(divisors, 36, dividends, 36, dst, 36, {9, 1}));
    EXPECT_EQ(0, std::memcmp(dst, expected, sizeof dst));
    EXPECT_EQ(StatusOk, kroiDiv_32f_C1R(divisors + 5, 16, dividends + 5, 16, dst, 16, {4, 1}));
    const float largest[] = {2e38f, INFINITY, 1, 1};
    EXPECT_EQ(StatusOk, kroiDivC_32f_C4R(dividends + 5, 16, largest, dst, 16, {1, 1}));
    EXPECT_TRUE(dst[0] == 3e38f * (1 / 2e38f) && dst[1] == 0);
}

TEST(Divide, floatsBesideZerosRaiseWhatTheyWouldAlone) {
    const float divisors[] = {0, 0, 1, 2}, dividends[] = {1, -NAN, NAN, 0x1p-126f};  // the last quotient is subnormal
    float dst[4];
    const Environment callers(_MM_MASK_MASK);
    EXPECT_EQ(WarningDivByZero, kroiDiv_32f_C1R(divisors, 16, dividends, 16, dst, 16, {4, 1}));
    EXPECT_EQ(unsigned(_MM_EXCEPT_DIV_ZERO), _mm_getcsr() & _MM_EXCEPT_MASK);
    EXPECT_TRUE(std::isnan(dst[1]) && !std::signbit(dst[1]));
}

TEST(Divide, subnormalDivisorsAreZerosForCallersWhoReadThemSo) {
    const float divisors[] = {-1e-40f, 1e-40f, -1e-40f, 3}, dividends[] = {1, -1, 1e-40f, -6};
    const float expected[] = {INFINITY, -INFINITY, NAN, -2};
    float dst[4];
    const Environment callers(_MM_MASK_MASK | _MM_DENORMALS_ZERO_ON);
    EXPECT_EQ(WarningDivByZero, kroiDiv_32f_C1R(divisors, 16, dividends, 16, dst, 16, {4, 1}));
    EXPECT_EQ(0, std::memcmp(dst, expected, sizeof dst));
}

// Each beside 3, whose quotients stay those by its own reciprocal.
TEST(Divide, constantsWhoseReciprocalsAreInfinite) {
    for (const float divisor : {1e-45f, -1e-40f, 2.9e-39f}) {
        const float divisors[] = {divisor, 3, divisor, 3};
        Image<float> src(7, 2, 4), dst(src);
        src.fill([=](int x, int, int c) { return divisors[c] * float(x) / 8; });
        const auto check = [&](StatusCode status, int written) {
            EXPECT_EQ(StatusOk, status);
            for (int x = 0; x < 7; ++x) {
                EXPECT_FLOAT_EQ(src.get(x, 1, 0) / divisor, dst.get(x, 1, 0)) << "divisor " << divisor;
                EXPECT_EQ(src.get(x, 1, 1) * (1 / 3.0f), dst.get(x, 1, 1));
                EXPECT_EQ(written < 4 ? 7 : src.get(x, 1, 3) * (1 / 3.0f), dst.get(x, 1, 3));
            }
        };
        dst.fill([](int, int, int) { return 7; });
        check(kroiDivC_32f_AC4R(src.data(), src.step(), divisors, dst.data(), dst.step(), dst.size()), 3);
        dst = src;
        check(kroiDivC_32f_C4IR(divisors, dst.data(), dst.step(), dst.size()), 4);
    }
}

TEST(Divide, checksInTheOrderOfTheFamily) {
    uint8_t byte[4] = {1, 2, 3, 4};
    uint16_t word[4] = {1, 2, 3, 4};
    const uint8_t zeros[4] = {};
    const uint16_t zeroInside[4] = {2, 0, 2, 2};
    uint8_t* const noBytes = nullptr;
    uint16_t* const noWords = nullptr;
    EXPECT_EQ(StatusNullPointer, kroiDiv_8u_C3RSfs(byte, 0, noBytes, 0, byte, 0, {0, 0}, 0));
    EXPECT_EQ(StatusBadSize, kroiDiv_8u_C3IRSfs(byte, 0, byte, 0, {0, 1}, 0));
    EXPECT_EQ(StatusBadStep, kroiDiv_8u_AC4RSfs(byte, 4, byte, -4, byte, 4, {1, 1}, 0));
    EXPECT_EQ(StatusBadSize, kroiDiv_16u_C3IRSfs(noWords, 0, word, 0, {0, 1}, 0));
    EXPECT_EQ(StatusNullPointer, kroiDiv_16u_AC4IRSfs(noWords, 0, word, 0, {0, 1}, 0));
    EXPECT_EQ(StatusNullPointer, kroiDivC_8u_C3RSfs(byte, 0, noBytes, byte, 0, {0, 1}, 0));
    EXPECT_EQ(StatusBadStep, kroiDivC_8u_C1IRSfs(0, byte, 0, {1, 1}, 0));
    EXPECT_EQ(StatusDivByZero, kroiDivC_8u_AC4IRSfs(zeros, byte, 4, {1, 1}, 99));
    EXPECT_EQ(StatusDivByZero, kroiDivC_16u_C3RSfs(word, 0, zeroInside, word, 0, {1, 1}, 0));
    const float one = 1;
    float dst = 7;
    EXPECT_EQ(StatusDivByZero, kroiDivC_32f_C1R(&one, 4, -0.0f, &dst, 4, {1, 1}));
    EXPECT_EQ(StatusBadStep, kroiDiv_8u_C1RSfs_L(byte, -1, byte, 1, byte, 1, {1, 1}, 0));
    EXPECT_EQ(StatusBadSize, kroiDiv_8u_C1RSfs_L(byte, int64_t(1) << 31, byte, 1, byte, 1, {0, 1}, 0));
    EXPECT_EQ(StatusBadStep, kroiDiv_Round_8u_C1RSfs(byte, 1, byte, 0, byte, 1, {1, 1}, RoundMode(3), 0));
    EXPECT_EQ(StatusBadRoundMode, kroiDiv_Round_8u_C1RSfs(byte, 1, byte, 1, byte, 1, {1, 1}, RoundMode(3), 0));
    EXPECT_TRUE(byte[0] == 1 && word[0] == 1 && dst == 7);
}

TEST(Divide, threeFloatConstantsRaiseNothing) {
    const float divisors[] = {2, 3, 5};
    float pixel[] = {1, 2, 3};
    EXPECT_TRUE(runsCleanly([&] { kroiDivC_32f_C3IR(divisors, pixel, 12, {1, 1}); }));
}

TEST(Divide, ownRoundingLeavesTheCallersRegister) {
    const int16_t src1[] = {2, 3}, src2[] = {5, 5};
    int16_t dst[2];
    const CallersRounding callers(_MM_ROUND_TOWARD_ZERO);
    const unsigned before = _mm_getcsr();
    EXPECT_EQ(StatusOk, kroiDiv_Round_16s_C1RSfs(src1, 4, src2, 4, dst, 4, {2, 1}, RoundNear, 0));
    EXPECT_EQ(before, _mm_getcsr());
    EXPECT_TRUE(dst[0] == 2 && dst[1] == 2);
}

}  // namespace
