/*
 * Checks multiplication by one double constant per channel against a reference that repeats the
 * expected precision and rounding. The reference, expected, works in whatever rounding mode the
 * processor is set to, so check first sets the mode that suits the case, fills the result, and
 * only then switches to the caller's mode for the tested calls. Those calls must match bit for bit
 * and leave the caller's mode as it was. Separate tests pin down single values where the hints and
 * modes part, the floating point flags left behind, and the order of the argument checks.
 */
#include <kro/arithmetic.h>

#include <cmath>

#include "support/rounding.h"

using namespace test;

namespace {

// One element, in the rounding mode that is set. The volatile values keep the compiler from rounding beforehand.
template <class T> T expected(T element, double constant, int hint, int roundMode) {
    const bool isDown = std::is_integral_v<T> && roundMode == RoundZero;
    // The argument only carries the type to calculate in. With float the constant is rounded
    // before the product is: 0.50000001 becomes 0.5f, so the extra digits are gone before the
    // multiplication.
    const auto product = [&](auto exact) {
        volatile decltype(exact) a = decltype(exact)(element), c = decltype(exact)(constant), p = a * c;
        return p;
    };
    if constexpr (std::is_same_v<T, float>) {
        if (hint != HintAccurate && roundMode != RoundFinancial) return product(float());
        volatile double wide = product(double());
        volatile float result = float(wide);
        return result;
    } else if (roundMode == RoundFinancial) {
        // Financial rounding passes through float before halves go away from zero, and that step
        // shows: 1 * 2.49999999 becomes 2.5f and then 3, while the double alone would give 2.
        // Limiting comes first, so the cast to T stays in range.
        volatile double wide = product(double());
        volatile float single = float(wide);
        const double limited =
            std::fmax(std::fmin(single, std::numeric_limits<T>::max()), std::numeric_limits<T>::min());
        return T(std::copysign(std::floor(std::fabs(limited) + 0.5), limited));
    } else {
        volatile double p = hint == HintAccurate ? product(double()) : double(product(float()));
        // For integers RoundZero goes down, not towards zero: 5 * -0.5 = -2.5 gives -3. The other
        // modes rely on the rounding mode that check has set.
        return saturated<T>(isDown ? std::floor(p) : std::nearbyint(p));
    }
}

template <class T> struct Case {
    int channels;
    StatusCode (*outOfPlace)(const T*, int, const double*, T*, int, Size2D, HintAlgorithm, RoundMode);
    StatusCode (*inPlace)(T*, int, const double*, Size2D, HintAlgorithm, RoundMode);
};

template <class T> void check(const Case<T>& tested) {
    const double sets[][4] = {
        {0.3, -0.5, 1.5, 2.5}, {0.50000001, 2.49999999, 1e10, -1e10}, {1 / 3.0, 1, 0, -1}, {0.1, 1e-3, 7.7, 255}};
    int turn = 0;
    // The modes run through the three named ones and 5, which the reference treats as the caller's
    // own rounding. Both hints are tried with each, while turn rotates constants, placements and
    // the caller's mode.
    for (const int width : widths)
        for (const int roundMode : {int(RoundZero), int(RoundNear), int(RoundFinancial), 5})
            for (const HintAlgorithm hint : {HintFast, HintAccurate}) {
                const double* const constants = sets[turn % 4];
                Image<T> src(width, 2, tested.channels, placements[turn++ % 3]), dst(src), result(src);
                src.fillRandom(turn);
                const unsigned callers = turn % 3 ? _MM_ROUND_NEAREST : _MM_ROUND_UP;
                {
                    // Floats with RoundZero are rounded down by the processor. Integers need the
                    // product rounded to nearest instead, because expected takes the floor itself
                    // afterwards.
                    const unsigned ofZero = std::is_same_v<T, float> ? _MM_ROUND_DOWN : _MM_ROUND_NEAREST;
                    const unsigned unlessZero = roundMode == RoundNear ? _MM_ROUND_NEAREST : callers;
                    const CallersRounding ofResults(roundMode == RoundZero ? ofZero : unlessZero);
                    result.fill(
                        [&](int x, int y, int c) { return expected(src.get(x, y, c), constants[c], hint, roundMode); });
                }
                const CallersRounding ofCalls(callers);
                EXPECT_EQ(StatusOk, tested.outOfPlace(src.data(), src.step(), constants, dst.data(), dst.step(),
                                                      dst.size(), hint, RoundMode(roundMode)));
                // This call overwrites src, so it comes after the reference and the out of place
                // call, which both read src.
                EXPECT_EQ(StatusOk,
                          tested.inPlace(src.data(), src.step(), constants, src.size(), hint, RoundMode(roundMode)));
                EXPECT_EQ(callers, _MM_GET_ROUNDING_MODE());
                ASSERT_TRUE(sameBits(dst, result))
                    << "mode " << roundMode << ", hint " << hint << ", first constant " << constants[0];
                ASSERT_TRUE(sameBits(src, result));
            }
}

TEST(MultiplyDouble, everyTypeLayoutModeAndHint) {
    check<uint8_t>({1, kroiMulC64f_8u_C1R, kroiMulC64f_8u_C1IR});
    check<uint8_t>({3, kroiMulC64f_8u_C3R, kroiMulC64f_8u_C3IR});
    check<uint8_t>({4, kroiMulC64f_8u_C4R, kroiMulC64f_8u_C4IR});
    check<uint16_t>({1, kroiMulC64f_16u_C1R, kroiMulC64f_16u_C1IR});
    check<uint16_t>({3, kroiMulC64f_16u_C3R, kroiMulC64f_16u_C3IR});
    check<uint16_t>({4, kroiMulC64f_16u_C4R, kroiMulC64f_16u_C4IR});
    check<int16_t>({1, kroiMulC64f_16s_C1R, kroiMulC64f_16s_C1IR});
    check<int16_t>({3, kroiMulC64f_16s_C3R, kroiMulC64f_16s_C3IR});
    check<int16_t>({4, kroiMulC64f_16s_C4R, kroiMulC64f_16s_C4IR});
    check<float>({1, kroiMulC64f_32f_C1R, kroiMulC64f_32f_C1IR});
    check<float>({3, kroiMulC64f_32f_C3R, kroiMulC64f_32f_C3IR});
    check<float>({4, kroiMulC64f_32f_C4R, kroiMulC64f_32f_C4IR});
}

TEST(MultiplyDouble, telltaleValues) {
    const auto bytes = [](uint8_t element, double constant, HintAlgorithm hint, RoundMode mode) {
        EXPECT_EQ(StatusOk, kroiMulC64f_8u_C1IR(&element, 1, &constant, {1, 1}, hint, mode));
        return int(element);
    };
    const auto shorts = [](int16_t element, double constant, RoundMode mode) {
        EXPECT_EQ(StatusOk, kroiMulC64f_16s_C1IR(&element, 2, &constant, {1, 1}, HintNone, mode));
        return int(element);
    };
    EXPECT_EQ(0, bytes(1, 0.50000001, HintNone, RoundNear));
    EXPECT_EQ(1, bytes(1, 0.50000001, HintAccurate, RoundNear));
    // In float 95 * 0.3 lands just above 28.5 and goes up. In double the product rounds to exactly
    // 28.5, a tie that goes to the even 28.
    EXPECT_EQ(29, bytes(95, 0.3, HintFast, RoundNear));
    EXPECT_EQ(28, bytes(95, 0.3, HintAccurate, RoundNear));
    EXPECT_EQ(2, bytes(10, 0.2, HintNone, RoundZero));
    // The double nearest to 0.3 is slightly too small, but the product rounds to exactly 3 before
    // the floor is taken. Rounding it down would give 2.
    EXPECT_EQ(3, bytes(10, 0.3, HintAccurate, RoundZero));
    EXPECT_EQ(3, bytes(1, 2.49999999, HintNone, RoundFinancial));
    EXPECT_EQ(255, bytes(1, 1e12, HintAccurate, RoundNear));
    EXPECT_EQ(0, bytes(1, NAN, HintNone, RoundFinancial));
    EXPECT_EQ(-3, shorts(5, -0.5, RoundZero));
    EXPECT_EQ(-2, shorts(10, -0.2, RoundZero));
    EXPECT_EQ(-2, shorts(5, -0.5, RoundNear));
    EXPECT_EQ(-3, shorts(5, -0.5, RoundFinancial));
    EXPECT_EQ(-32768, shorts(1, -1e10, RoundNear));
}

TEST(MultiplyDouble, raisedFlagsStay) {
    const CallersRounding callers(_MM_ROUND_UP);
    const double constants[] = {1e30, -1e30};
    uint16_t word = 65535;
    EXPECT_EQ(StatusOk, kroiMulC64f_16u_C1IR(&word, 2, constants + 1, {1, 1}, HintNone, RoundFinancial));
    float large = 1e30f;
    EXPECT_EQ(StatusOk, kroiMulC64f_32f_C1IR(&large, 4, constants, {1, 1}, HintNone, RoundZero));
    // Compares the whole control and status register: the exception masks and the caller's mode
    // must be intact, and of the flags only overflow and inexact may be set. They stem from 1e30 *
    // 1e30, which RoundZero turns into the largest float instead of infinity.
    EXPECT_EQ(unsigned(_MM_MASK_MASK | _MM_ROUND_UP | _MM_EXCEPT_OVERFLOW | _MM_EXCEPT_INEXACT), _mm_getcsr());
    EXPECT_TRUE(word == 0 && large == std::numeric_limits<float>::max());
}

TEST(MultiplyDouble, checksPointersThenSize) {
    float p[1] = {1};
    const double c[1] = {1};
    // Size and steps are zero as well, so the null constants must be noticed first.
    EXPECT_EQ(StatusNullPointer, kroiMulC64f_32f_C1R(p, 0, nullptr, p, 0, {0, 0}, HintNone, RoundNear));
    EXPECT_EQ(StatusBadSize, kroiMulC64f_32f_C1R(p, 0, c, p, 0, {1, 0}, HintNone, RoundNear));
}

}  // namespace
