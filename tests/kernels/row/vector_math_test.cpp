#include "kernels/row/vector_math/vector_math.h"

#include <xmmintrin.h>

#include <bit>
#include <cmath>
#include <initializer_list>

#include "support/image.h"

using namespace test;

namespace {

float bits(uint32_t pattern) { return std::bit_cast<float>(pattern); }
uint32_t bitsOf(float value) { return std::bit_cast<uint32_t>(value); }
float quiet(float nan) { return bits(bitsOf(nan) | 0x00400000); }
const float invalid = bits(0xFFC00000);

struct Expected { float value; StatusCode status; };

// Coefficients as bit patterns, the highest first; each operation is rounded to single precision.
float polynomial(float x, std::initializer_list<uint32_t> coefficients) {
    float p = 0;
    for (const uint32_t c : coefficients) p = p * x + bits(c);
    return p;
}

Expected exponential(float x) {
    if (std::isnan(x)) return {quiet(x), StatusOk};
    if (std::isinf(x)) return {x > 0 ? x : 0.0f, StatusOk};
    if (x > bits(0x42B17217)) return {INFINITY, WarningOverflow};
    if (x < bits(0xC2CFF1B4)) return {0.0f, WarningUnderflow};
    const float shifted = x * bits(0x3FB8AA3B) + bits(0x4B400000), n = shifted - bits(0x4B400000);
    const float r = (x - n * bits(0x3F317200)) - n * bits(0x35BFBE8E);
    const int k = int(n);
    if (std::fabs(x) <= bits(0x42AEAC4F)) {
        return {std::ldexp(polynomial(r, {0x3C07D9FE, 0x3D2B8392, 0x3E2AACAC, 0x3EFFFF34, 0x3F7FFFFE, 0x3F800000}), k), StatusOk};
    }
    const float p = polynomial(r, {0x3C0950EF, 0x3D2BB1B6, 0x3E2AA9C6, 0x3EFFFE85, 0x3F800001, 0x3F800001});
    return {std::ldexp(p, k), x > 0 ? StatusOk : WarningUnderflow};
}

Expected logarithm(float x) {
    if (std::isnan(x)) return {quiet(x), StatusOk};
    if (x == 0) return {-INFINITY, WarningSingularity};
    if (x < 0) return {invalid, WarningDomain};
    if (std::isinf(x)) return {x, StatusOk};
    if (!std::isnormal(x)) return {float(std::log(double(x))), StatusOk};
    int k;
    float m = std::frexp(x, &k);                // in [0.5, 1)
    if (m < bits(0x3F2AAAAB)) m *= 2, --k;      // in [2/3, 4/3)
    const float r = m - 1;
    const float t = polynomial(r, {0xBE1B6A22, 0x3E2DB86B, 0xBE289358, 0x3E4AFB81, 0xBE80061D, 0x3EAAAEE7, 0xBF000000, 0, 0});
    return {(r + t) + float(k) * bits(0x3F317218), StatusOk};
}

// Rows of all lengths and addresses; every bit pattern comes up sooner or later, limits often.
template <class Function> void checkRows(Function function, Expected (*reference)(float), std::initializer_list<uint32_t> limits,
                                         StatusCode (*statusOf)(StatusCode) = [](StatusCode status) { return status; }) {
    std::mt19937 random(1);
    const auto next = [&]() -> float {
        const uint32_t pattern = random();
        switch (random() % 8) {
            case 0: return bits(pattern);
            case 1: return bits(limits.begin()[pattern % limits.size()] + random() % 3 - 1);
            default: return std::ldexp(float(int32_t(pattern)), -24 - int(random() % 10));
        }
    };
    for (int round = 0; round < 300; ++round)
        for (const int length : widths) {
            Image<float> src(length, 1), dst(length, 1), expected(length, 1);
            StatusCode status = StatusOk;
            const bool ordinary = round % 4 == 0;
            src.fill([&](int, int, int) {
                float x = next();
                while (ordinary && reference(x).status != StatusOk) x = next();
                return x;
            });
            expected.fill([&](int x, int, int) {
                const Expected e = reference(src.get(x, 0));
                if (e.status != StatusOk) status = e.status;
                return e.value;
            });
            EXPECT_EQ(statusOf(status), function(src.data(), dst.data(), length));
            ASSERT_TRUE(sameBits(dst, expected));
            EXPECT_EQ(statusOf(status), function(src.data(), src.data(), length));
            ASSERT_TRUE(sameBits(src, expected));
        }
}

}  // namespace

TEST(VectorMath, exponential) {
    checkRows(q6::krosExp, exponential, {0, 0x80000000, 0x42AEAC4F, 0xC2AEAC4F, 0x42B17217, 0xC2CFF1B4, 0x7F800000, 0xFF800000});
    const float src[] = {1, -1, 10, 0.5f, bits(0x42AEAC50), bits(0x42B17217), bits(0xC2AEAC4F), -100, bits(0xC2CFF1B4)};
    const uint32_t results[] = {0x402DF855, 0x3EBC5AB3, 0x46AC14F0, 0x3FD3094C, 0x7E80001B, 0x7F7FFF86, 0x00800026, 0x0000001B, 1};
    float dst[9];
    EXPECT_EQ(WarningUnderflow, q6::krosExp(src, dst, 9));
    for (int i = 0; i < 9; ++i) EXPECT_EQ(results[i], bitsOf(dst[i])) << src[i];
}

TEST(VectorMath, logarithm) {
    checkRows(q6::krosLn, logarithm, {0, 0x80000000, 0x00800000, 0x3F2AAAAB, 0x3F800000, 0x7F7FFFFF, 0x7F800000, 0xFF800000},
              [](StatusCode status) { return status == WarningSingularity ? WarningLnZero : status == WarningDomain ? WarningLnNegative : status; });
    const float src[] = {1, 2, 0.5f, bits(0x7F7FFFFF), bits(0x00800000), bits(1)};
    const uint32_t results[] = {0, 0x3F317218, 0xBF317218, 0x42B17218, 0xC2AEAC50, bitsOf(-103.27893f)};
    float dst[6];
    EXPECT_EQ(StatusOk, q6::krosLn(src, dst, 6));
    for (int i = 0; i < 6; ++i) EXPECT_EQ(results[i], bitsOf(dst[i])) << src[i];
}

TEST(VectorMath, ignoresAndRestoresTheCallersFloatingPointEnvironment) {
    const float src[] = {1e-40f, -90, 0.7f, 3, 0};
    float expected[5], dst[5];
    q6::krosExp(src, expected, 5);
    const unsigned saved = _mm_getcsr(), strange = 0xFFC0 & ~0x1F80u;   // upwards or toward zero, flushing, exceptions trap
    _mm_setcsr(strange);
    const StatusCode status = q6::krosExp(src, dst, 5);
    const unsigned after = _mm_getcsr();
    _mm_setcsr(saved);
    EXPECT_EQ(WarningUnderflow, status);
    EXPECT_EQ(strange, after);
    for (int i = 0; i < 5; ++i) EXPECT_EQ(bitsOf(expected[i]), bitsOf(dst[i])) << src[i];
}

TEST(VectorMath, checksPointersThenLength) {
    float x = 1;
    EXPECT_EQ(StatusNullPointer, q6::krosLn(nullptr, &x, 0));
    EXPECT_EQ(StatusNullPointer, q6::krosExp(&x, nullptr, 0));
    EXPECT_EQ(StatusBadSize, q6::krosLn(&x, &x, 0));
    EXPECT_EQ(StatusBadSize, q6::krosExp(&x, &x, -1));
    EXPECT_EQ(1, x);
}
