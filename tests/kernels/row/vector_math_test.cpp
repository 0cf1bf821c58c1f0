/*
 * Compares exponential, logarithm, sine, cosine and arctangent rows with scalar models that repeat
 * the same single-precision steps, so results must match to the last bit. checkRows draws random
 * rows rich in limits, asks a model for value and status of each element, then runs the function
 * out of place and in place. Tables of fixed bit patterns cover what the models leave out, such as
 * large arguments, and guard against a model and a function drifting together. The last tests
 * cover the caller's floating-point environment and the order of argument checks.
 */
#include "kernels/row/vector_math/vector_math.h"
#include "kernels/row/vector_math/exponential.h"

#include <pmmintrin.h>

#include <bit>
#include <cmath>
#include <initializer_list>

#include "support/rounding.h"

using namespace test;

namespace {

float bits(uint32_t pattern) { return std::bit_cast<float>(pattern); }
uint32_t bitsOf(float value) { return std::bit_cast<uint32_t>(value); }
// Setting the top mantissa bit makes a signalling NaN quiet and keeps its sign and payload:
// 0x7F812345 becomes 0x7FC12345.
float quiet(float nan) { return bits(bitsOf(nan) | 0x00400000); }
const float invalid = bits(0xFFC00000);

// What a model predicts for one element; checkRows combines the statuses into one for the row.
struct Expected {
    float value;
    StatusCode status;
};

// Coefficients as bit patterns, the highest first; each operation is rounded to single precision.
float polynomial(float x, std::initializer_list<uint32_t> coefficients) {
    float p = 0;
    // Horner's scheme: the first round just loads the highest coefficient. Merging the product and
    // the sum into a fused multiply-add would skip a rounding and break the bitwise comparisons.
    for (const uint32_t c : coefficients) p = p * x + bits(c);
    return p;
}

Expected exponential(float x) {
    if (std::isnan(x)) return {quiet(x), StatusOk};
    // Infinities must leave before the range checks, which would report overflow or underflow for
    // them.
    if (std::isinf(x)) return {x > 0 ? x : 0.0f, StatusOk};
    if (x > bits(0x42B17217)) return {INFINITY, WarningOverflow};
    if (x < bits(0xC2CFF1B4)) return {0.0f, WarningUnderflow};
    // Writes x as n * ln 2 + r. Adding a constant so large that the sum has no fraction bits, then
    // subtracting it, rounds to the nearest integer. For x = 1, about 1.44 becomes n = 1 and r is
    // about 0.307.
    const float shifted = x * bits(0x3FB8AA3B) + bits(0x4B400000), n = shifted - bits(0x4B400000);
    // ln 2 is subtracted in two parts. The first has enough trailing zero bits for its product
    // with n to be exact, so the cancellation loses nothing.
    const float r = (x - n * bits(0x3F317200)) - n * bits(0x35BFBE8E);
    const int k = int(n);
    // Arguments nearer the ends of the range use the other coefficients below, so the two paths
    // may differ in the last bits.
    if (std::fabs(x) <= bits(0x42AEAC4F)) {
        return {std::ldexp(polynomial(r, {0x3C07D9FE, 0x3D2B8392, 0x3E2AACAC, 0x3EFFFF34, 0x3F7FFFFE, 0x3F800000}), k),
                StatusOk};
    }
    const float p = polynomial(r, {0x3C0950EF, 0x3D2BB1B6, 0x3E2AA9C6, 0x3EFFFE85, 0x3F800001, 0x3F800001});
    // Here ldexp can round into the subnormal range. A negative argument on this path warns of
    // underflow even when the result is not zero: -100 gives the bit pattern 0x1B.
    return {std::ldexp(p, k), x > 0 ? StatusOk : WarningUnderflow};
}

Expected logarithm(float x) {
    if (std::isnan(x)) return {quiet(x), StatusOk};
    // Catches -0 as well, which therefore counts as a singularity and not as a negative number.
    if (x == 0) return {-INFINITY, WarningSingularity};
    if (x < 0) return {invalid, WarningDomain};
    if (std::isinf(x)) return {x, StatusOk};
    // Subnormal arguments skip the reduction: the logarithm is taken in double and rounded once.
    if (!std::isnormal(x)) return {float(std::log(double(x))), StatusOk};
    int k;
    float m = std::frexp(x, &k);  // in [0.5, 1)
    // Centres m around 1 so that r below stays small. For x = 2, frexp gives 0.5 and k = 2;
    // doubling makes m = 1 and k = 1, so r is 0 and the result is just ln 2.
    if (m < bits(0x3F2AAAAB)) {   // into [2/3, 4/3)
        m *= 2;
        --k;
    }
    const float r = m - 1;
    // The two trailing zero coefficients multiply the polynomial by r * r.
    const float t =
        polynomial(r, {0xBE1B6A22, 0x3E2DB86B, 0xBE289358, 0x3E4AFB81, 0xBE80061D, 0x3EAAAEE7, 0xBF000000, 0, 0});
    // The small terms are added first; another order would round differently.
    return {(r + t) + float(k) * bits(0x3F317218), StatusOk};
}

// Sine and cosine of arguments up to 10000, reduced by the multiple k of pi.
struct Reduced {
    float a, shifted, k;
    bool odd;
};
Reduced reduce(float a, float shift = 0) {
    // The large constant rounds the quotient to an integer and leaves the integer's parity in the
    // lowest mantissa bit, where odd is read. For a = 3 the quotient 0.95 gives k = 1, which is
    // odd. A nonzero shift is added before the division, so the cosine can count from a quarter
    // turn earlier.
    const float shifted = (a + shift) * bits(0x3EA2F983) + bits(0x4B400000);
    return {a, shifted, shifted - bits(0x4B400000), (bitsOf(shifted) & 1) != 0};
}
float lessPi(float a, float k) {
    // Pi is split into four parts, subtracted from the largest down, so that the remainder keeps
    // its precision when a is close to k * pi. The order matters for the bits.
    for (const uint32_t part : {0x40490000u, 0x3A7DA000u, 0x34222000u, 0x2CB4611Au}) a = a - k * bits(part);
    return a;
}
// A NaN passes through quietly with StatusOk; only an infinity counts as a domain error.
Expected noNumber(float x) { return std::isnan(x) ? Expected{quiet(x), StatusOk} : Expected{invalid, WarningDomain}; }

Expected sine(float x) {
    if (!std::isfinite(x)) return noNumber(x);
    const Reduced reduced = reduce(std::fabs(x));
    // The parity flips r before the polynomial, while the sign of x is applied at the end, so -0
    // gives -0.
    const float r = lessPi(reduced.a, reduced.k), square = r * r, signedR = reduced.odd ? -r : r;
    const float y = signedR + square * polynomial(square, {0x362EDEF8, 0xB94FB7FF, 0x3C088766, 0xBE2AAAA6}) * signedR;
    return {std::signbit(x) ? -y : y, StatusOk};
}

float sineNearZero(float r) {
    return r + r * r * polynomial(r * r, {0x362EDEF8, 0xB94FB7FF, 0x3C08876A, 0xBE2AAAA7}) * r;
}
// Models the sine output of krosSinCos. Its coefficients differ from those of sine in the last
// bits, so the two models are not interchangeable.
Expected sineOfBoth(float x) {
    if (!std::isfinite(x)) return noNumber(x);
    const Reduced reduced = reduce(std::fabs(x));
    const float y = sineNearZero(lessPi(reduced.a, reduced.k));
    return {reduced.odd != std::signbit(x) ? -y : y, StatusOk};
}
Expected cosineOfBoth(float x) {
    if (!std::isfinite(x)) return noNumber(x);
    if (x == 0) return {1, StatusOk};
    const Reduced reduced = reduce(std::fabs(x));
    // The sign of this rough remainder tells on which side of k * pi the argument lies, and so
    // which half turn to add to k. For x = 1, k is 0 and head is positive, so r is 1 - pi/2, about
    // -0.571; its sine is about -0.540, and the negation gives cos 1 = 0.540.
    const float head = (reduced.a - reduced.k * bits(0x40490000)) - reduced.k * bits(0x3A7DA000);
    const float y = sineNearZero(lessPi(reduced.a, reduced.k + std::copysign(0.5f, head)));
    return {reduced.odd != !std::signbit(head) ? -y : y, StatusOk};
}

// The reduction and polynomial run in double and only the result is rounded to float. As k is a
// double, it may also be a half-integer, which the cosine relies on.
double sineInDoubles(float a, double k) {
    const double r = (a - k * 3.1415926535846666) - k * 5.126688303189038e-12, z = r * r;
    const double head = (2.605780638722852e-06 * z - 0.00019809602902257352) * z + 0.0083330662460856901;
    const double p = head * z - 0.16666659550427829;
    return r + z * p * r;
}
Expected accurateSine(float x) {
    if (!std::isfinite(x)) return noNumber(x);
    const Reduced reduced = reduce(std::fabs(x));
    const float y = float(sineInDoubles(reduced.a, reduced.k));
    return {reduced.odd != std::signbit(x) ? -y : y, StatusOk};
}
Expected accurateCosine(float x) {
    if (!std::isfinite(x)) return noNumber(x);
    // Uses cos a = sin(a + pi/2). For a = 1 the shifted quotient 0.82 gives k = 1; then r is 1 -
    // pi/2 and the odd k flips the sign. The sign of x plays no part, as the cosine is even.
    const Reduced reduced = reduce(std::fabs(x), bits(0x3FC90FDB));
    const float y = float(sineInDoubles(reduced.a, reduced.k - 0.5));
    return {reduced.odd ? -y : y, StatusOk};
}

// Rows of all lengths and addresses; every bit pattern comes up sooner or later, limits often, but no number of a
// larger magnitude than the given one.
StatusCode same(StatusCode status) { return status; }
template <class Function>
void checkRows(Function function, Expected (*reference)(float), std::initializer_list<uint32_t> limits,
               StatusCode (*statusOf)(StatusCode) = same, float largest = INFINITY) {
    std::mt19937 random(1);
    const auto next = [&]() -> float {
        const uint32_t pattern = random();
        switch (random() % 8) {
        case 0: return bits(pattern);
        // Takes a limit or a direct neighbour of its bit pattern. One below the pattern 0 wraps to
        // 0xFFFFFFFF, a NaN.
        case 1: return bits(limits.begin()[pattern % limits.size()] + random() % 3 - 1);
        // The usual case: numbers of magnitude up to 128.
        default: return std::ldexp(float(int32_t(pattern)), -24 - int(random() % 10));
        }
    };
    for (int round = 0; round < 300; ++round)
        for (const int length : widths) {
            Image<float> src(length, 1), dst(length, 1), expected(length, 1);
            StatusCode status = StatusOk;
            // Every fourth round draws only elements without a warning, since random rows of any
            // length would rarely be free of them.
            const bool ordinary = round % 4 == 0;
            src.fill([&](int, int, int) {
                float x = next();
                while ((ordinary && reference(x).status != StatusOk) || (std::isfinite(x) && std::fabs(x) > largest))
                    x = next();
                return x;
            });
            expected.fill([&](int x, int, int) {
                const Expected e = reference(src.get(x, 0));
                // With several kinds of warning in a row, the last one visited decides the status.
                if (e.status != StatusOk) status = e.status;
                return e.value;
            });
            EXPECT_EQ(statusOf(status), function(src.data(), dst.data(), length));
            ASSERT_TRUE(sameBits(dst, expected));
            // The in-place run comes last because it destroys src; expected was computed
            // beforehand.
            EXPECT_EQ(statusOf(status), function(src.data(), src.data(), length));
            ASSERT_TRUE(sameBits(src, expected));
        }
}

}  // namespace

TEST(VectorMath, exponential) {
    checkRows(q6::krosExp, exponential,
              {0, 0x80000000, 0x42AEAC4F, 0xC2AEAC4F, 0x42B17217, 0xC2CFF1B4, 0x7F800000, 0xFF800000});
    const float src[] = {1, -1, 10, 0.5f, bits(0x42AEAC50), bits(0x42B17217), bits(0xC2AEAC4F), -100, bits(0xC2CFF1B4)};
    // Independent of the model above. The last two results are subnormal, which is why the row
    // reports underflow.
    const uint32_t results[] = {0x402DF855, 0x3EBC5AB3, 0x46AC14F0, 0x3FD3094C, 0x7E80001B,
                                0x7F7FFF86, 0x00800026, 0x0000001B, 1};
    float dst[9];
    EXPECT_EQ(WarningUnderflow, q6::krosExp(src, dst, 9));
    for (int i = 0; i < 9; ++i) EXPECT_EQ(results[i], bitsOf(dst[i])) << src[i];
}

TEST(VectorMath, exponentialOfLanes) {
    const float src[] = {0, -1, -25, -35};
    const uint32_t results[] = {0x3F800000, 0x3EBC5AB3, 0x2D7451BD, 0x2635BB8C};
    const double doubles[] = {0, -0.0, 1, -1, 0.5, -25};
    // The bits are those the routine must produce, not the nearest doubles: the result for 1 is
    // one unit above the nearest double to e. A change in the last bit therefore fails.
    const uint64_t doubleResults[] = {0x3FF0000000000000, 0x3FF0000000000000, 0x4005BF0A8B14576A,
                                      0x3FD78B56362CEF39, 0x3FFA61298E1E069C, 0x3DAE8A37A45FC32E};
    const auto floats = q6::exponential(q6::Lanes<float, 4>::load(src));
    const auto wide = q6::exponential(q6::Lanes<double, 6>::load(doubles));
    for (int i = 0; i < 4; ++i) EXPECT_EQ(results[i], bitsOf(floats.get(i))) << src[i];
    for (int i = 0; i < 6; ++i) EXPECT_EQ(doubleResults[i], std::bit_cast<uint64_t>(wide.get(i))) << doubles[i];
}

TEST(VectorMath, logarithm) {
    checkRows(
        q6::krosLn, logarithm, {0, 0x80000000, 0x00800000, 0x3F2AAAAB, 0x3F800000, 0x7F7FFFFF, 0x7F800000, 0xFF800000},
        [](StatusCode status) {
            // The model uses general warnings, while krosLn has its own codes for zero and
            // negative arguments.
            return status == WarningSingularity ? WarningLnZero : status == WarningDomain ? WarningLnNegative : status;
        });
    const float src[] = {1, 2, 0.5f, bits(0x7F7FFFFF), bits(0x00800000), bits(1)};
    const uint32_t results[] = {0, 0x3F317218, 0xBF317218, 0x42B17218, 0xC2AEAC50, bitsOf(-103.27893f)};
    float dst[6];
    EXPECT_EQ(StatusOk, q6::krosLn(src, dst, 6));
    for (int i = 0; i < 6; ++i) EXPECT_EQ(results[i], bitsOf(dst[i])) << src[i];
}

TEST(VectorMath, sineAndCosine) {
    const std::initializer_list<uint32_t> limits = {0,          0x80000000, 0x461C3FFF, 0x3FC90FDB,
                                                    0xC0490FDB, 0x00800000, 0x7F800000, 0x33800000};
    // The models reduce arguments only up to 10000, so larger finite ones are redrawn here and
    // tested from a table further down.
    checkRows(q6::krosSin, sine, limits, same, 10000);
    checkRows(q6::krosSinAccurate, accurateSine, limits, same, 10000);
    checkRows(q6::krosCosAccurate, accurateCosine, limits, same, 10000);
    checkRows(
        [](const float* src, float* dst, int length) {
            // krosSinCos writes two rows but checkRows compares one, so the other goes to a
            // scratch row and each output gets its own pass.
            std::vector<float> cosines(length);
            return q6::krosSinCos(src, dst, cosines.data(), length);
        },
        sineOfBoth, limits, same, 10000);
    checkRows(
        [](const float* src, float* dst, int length) {
            std::vector<float> sines(length);
            return q6::krosSinCos(src, sines.data(), dst, length);
        },
        cosineOfBoth, limits, same, 10000);
}

TEST(VectorMath, cosineOfDoubles) {
    double src[] = {0, -0.0, 0x1p-53, 1e-310, 1, -1, 2.5, 100.25, -8e6, 1e10, 1e300}, dst[11];
    EXPECT_EQ(StatusOk, q6::krosCos(src, dst, 11));
    // The first four arguments are so small that the cosine must be exactly 1.
    for (int i = 0; i < 11; ++i) EXPECT_NEAR(std::cos(src[i]), dst[i], i < 4 ? 0 : 4e-16) << src[i];
    src[1] = -INFINITY;
    src[2] = NAN;
    EXPECT_EQ(WarningDomain, q6::krosCos(src, src, 3));
    EXPECT_EQ(1, src[0]);
    EXPECT_TRUE(std::isnan(src[1]) && std::isnan(src[2]));
}

TEST(VectorMath, sineAndCosineOfLargeArguments) {
    // Starts with the first float above 10000 and puts an ordinary 1 among the large arguments, so
    // one row mixes both kinds.
    const float src[] = {bits(0x461C4001), 1, 1e6f, 16777216, -1e6f, bits(0x7F7FFFFF), -INFINITY, bits(0x7F812345)};
    const uint32_t sines[] = {0xBE9CF359, 0x3F576AA4, 0xBEB33259, 0xBF47917C,
                              0x3EB33259, 0xBF0599B3, 0xFFC00000, 0x7FC12345};
    const uint32_t cosines[] = {0xBF73ACDD, 0x3F0A5140, 0x3F6FCEFD, 0x3F2056B4,
                                0x3F6FCEFD, 0x3F5A5F96, 0xFFC00000, 0x7FC12345};
    float sine[8], both[2][8];
    EXPECT_EQ(WarningDomain, q6::krosSin(src, sine, 8));
    EXPECT_EQ(WarningDomain, q6::krosSinCos(src, both[0], both[1], 8));
    for (int i = 0; i < 8; ++i) {
        EXPECT_EQ(sines[i], bitsOf(sine[i])) << src[i];
        // krosSin and krosSinCos must agree bit for bit on these arguments.
        EXPECT_EQ(sines[i], bitsOf(both[0][i])) << src[i];
        EXPECT_EQ(cosines[i], bitsOf(both[1][i])) << src[i];
    }
}

// Of magnitudes from 2^-125 up to 2^123, or zero.
float arctangent(float y, float x) {
    const float a = std::fabs(y), b = std::fabs(x), halfPi = bits(0x3FC90FDB);
    float angle = b == 0 && a > 0 ? halfPi : 0;
    if (a > 0 && b > 0) {
        // Keeps the quotient within magnitude 1: for a >= b it uses atan(a / b) = pi/2 - atan(b /
        // a), with the minus sign already in r.
        const float r = a < b ? a / b : -b / a, s = r * r, t = s * s;
        const float even = polynomial(t, {0x3B322CC0, 0x3D2BC384, 0x3DD96474, 0x3E4CB79F, 0x3F800000});
        const float odd = polynomial(t, {0xBC7F2631, 0xBD987629, 0xBE1161F8, 0xBEAAAA49});
        angle = r * (even + s * odd);
        if (a >= b) angle += halfPi;
    }
    // A negative x, including -0, mirrors the angle to pi - angle; the sign of y comes last. So y
    // = 0 with x = -0 gives pi.
    return std::copysign(std::signbit(x) ? -angle + bits(0x40490FDB) : angle, y);
}

TEST(VectorMath, arctangent) {
    std::mt19937 random(1);
    const auto next = [&](int, int, int) {
        const uint32_t pattern = random();
        // About one in five is a zero of either sign. The others are mostly below 1, and some are
        // scaled by powers from 2^-90 to 2^89, which stays within the range of the model.
        return random() % 5 == 0 ? bits(pattern & 0x80000000)
                                 : std::ldexp(float(int32_t(pattern)), random() % 8 ? -31 : int(random() % 180) - 90);
    };
    for (int round = 0; round < 100; ++round)
        for (const int length : widths) {
            Image<float> y(length, 1), x(length, 1), dst(length, 1), expected(length, 1);
            y.fill(next);
            x.fill(next);
            expected.fill([&](int i, int, int) { return arctangent(y.get(i, 0), x.get(i, 0)); });
            EXPECT_EQ(StatusOk, q6::krosAtan2(y.data(), x.data(), dst.data(), length));
            ASSERT_TRUE(sameBits(dst, expected));
            // Overwrites the second operand; the test of long rows below overwrites the first.
            EXPECT_EQ(StatusOk, q6::krosAtan2(y.data(), x.data(), x.data(), length));
            ASSERT_TRUE(sameBits(x, expected));
        }
}

// Blocks with a special pair go another way than their neighbours, also in place.
TEST(VectorMath, arctangentOfLongRowsWithOneSpecialPair) {
    constexpr int length = 700;
    // The special pair sits at each end of the row and on both sides of position 256.
    for (const int special : {0, 255, 256, length - 1}) {
        Image<float> y(length, 1), x(length, 1), expected(length, 1);
        y.fill([=](int i, int, int) { return i == special ? INFINITY : float(i % 11 - 5); });
        x.fill([=](int i, int, int) { return i == special ? INFINITY : float(i % 7 - 3); });
        expected.fill(
            [&](int i, int, int) { return i == special ? bits(0x3F490FDB) : arctangent(y.get(i, 0), x.get(i, 0)); });
        EXPECT_EQ(StatusOk, q6::krosAtan2(y.data(), x.data(), y.data(), length));
        EXPECT_TRUE(sameBits(y, expected)) << special;
    }
}

TEST(VectorMath, arctangentOfSpecialValues) {
    constexpr uint32_t infinity = 0x7F800000, minus = 0x80000000, one = 0x3F800000, quarterTurn = 0x3FC90FDB,
                       halfTurn = 0x40490FDB;
    // Bit patterns, so that signed zeros, subnormals and NaN payloads are compared exactly. When
    // both operands are NaN the first one is returned, made quiet: 0x7FA00000 becomes 0x7FE00000.
    // No case raises a warning.
    const struct {
        uint32_t y, x, angle;
    } cases[] = {{one, one, 0x3F490FDA},
                 {one, one | minus, 0x4016CBE4},
                 {0x3F000000, 0x40400000, 0x3E291CBE},
                 {0, 0, 0},
                 {minus, 0, minus},
                 {0, minus, halfTurn},
                 {minus, minus, halfTurn | minus},
                 {0, one | minus, halfTurn},
                 {one, minus, quarterTurn},
                 {minus, 1, minus},
                 {1, 0, quarterTurn},
                 {0, infinity, 0},
                 {infinity, 0, quarterTurn},
                 {infinity, infinity, 0x3F490FDB},
                 {infinity, infinity | minus, 0x4016CBE4},
                 {infinity | minus, infinity | minus, 0xC016CBE4},
                 {one | minus, infinity, minus},
                 {one, infinity | minus, halfTurn},
                 {infinity | minus, 0x40A00000, quarterTurn | minus},
                 {0x7FA00000, 0, 0x7FE00000},
                 {0x7FA00000, 0xFFC00001, 0x7FE00000},
                 {one, 0xFFC00001, 0xFFC00001},
                 {0, 0xFFC00001, 0xFFC00001},
                 {1, one, 1},
                 {1, 1, 0x3F490FDB},
                 {0x000116C2, one, 0x000116C2},
                 {0x7D000000, one, quarterTurn},
                 {one, 0x7D000000, 0x02000000},
                 {0x0D800000 | minus, one | minus, halfTurn | minus},
                 {0x01000000, one, 0x01000000}};
    for (const auto& [y, x, angle] : cases) {
        const float first = bits(y), second = bits(x);
        float result;
        EXPECT_EQ(StatusOk, q6::krosAtan2(&first, &second, &result, 1));
        EXPECT_EQ(angle, bitsOf(result)) << std::hex << y << ' ' << x;
    }
}

TEST(VectorMath, phaseAndPolarValues) {
    for (const int length : {1, 256, 257, 515}) {
        Image<float> magnitudes(length, 1), phases(length, 1), result(length, 1), expected(length, 1);
        std::vector<Complex32f> values(length);
        magnitudes.fill([](int i, int, int) { return float(i + 1); });
        phases.fill([](int i, int, int) { return i * 0.02f - 2.5f; });
        EXPECT_EQ(StatusOk, q6::krosPolarToCart(magnitudes.data(), phases.data(), values.data(), length));
        for (int i = 0; i < length; ++i) {
            // The products must match bit for bit, so krosPolarToCart has to use the same sine and
            // cosine as krosSinCos.
            EXPECT_EQ(cosineOfBoth(phases.get(i, 0)).value * (i + 1), values[i].re);
            EXPECT_EQ(sineOfBoth(phases.get(i, 0)).value * (i + 1), values[i].im);
        }
        EXPECT_EQ(StatusOk, q6::krosPhase(values.data(), result.data(), length));
        EXPECT_TRUE(
            sameBits(result, expected.fill([&](int i, int, int) { return arctangent(values[i].im, values[i].re); })));
    }
}

TEST(VectorMath, ignoresAndRestoresTheCallersFloatingPointEnvironment) {
    const float src[] = {1e-40f, -90, 0.7f, 3, 0};
    float expected[5], dst[5];
    q6::krosExp(src, expected, 5);
    {
        // Rounds toward zero, flushes subnormals, and leaves out the exception mask bits, so an
        // inexact result computed under these settings would trap.
        const unsigned trapping = _MM_ROUND_TOWARD_ZERO | _MM_FLUSH_ZERO_ON | _MM_DENORMALS_ZERO_ON;
        const Environment callers(trapping);
        EXPECT_EQ(WarningUnderflow, q6::krosExp(src, dst, 5));
        // Equality also shows that no exception flag was left behind in the caller's register.
        EXPECT_EQ(trapping, _mm_getcsr());
    }
    for (int i = 0; i < 5; ++i) EXPECT_EQ(bitsOf(expected[i]), bitsOf(dst[i])) << src[i];
}

TEST(VectorMath, checksPointersThenLength) {
    float x = 1;
    EXPECT_EQ(StatusNullPointer, q6::krosLn(nullptr, &x, 0));
    EXPECT_EQ(StatusNullPointer, q6::krosExp(&x, nullptr, 0));
    EXPECT_EQ(StatusBadSize, q6::krosLn(&x, &x, 0));
    EXPECT_EQ(StatusBadSize, q6::krosExp(&x, &x, -1));
    EXPECT_EQ(StatusBadSize, q6::krosSin(nullptr, &x, 0));  // the trigonometric functions check in the other order
    EXPECT_EQ(StatusNullPointer, q6::krosSinCos(&x, &x, nullptr, 1));
    EXPECT_EQ(1, x);
}
