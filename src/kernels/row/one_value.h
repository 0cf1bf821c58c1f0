// Elementary functions of one value: no checks, no status, a result for every argument. They follow the caller's
// rounding mode, except that floors and ceilings round in their own direction.
#pragma once

#include <smmintrin.h>

#include <array>
#include <bit>
#include <cstdint>
#include <limits>

namespace q6 {

// 2^exponent, from -1022 to 1023: all that are normal numbers.
inline double powerOfTwo(int exponent) { return std::bit_cast<double>(uint64_t(exponent + 1023) << 52); }

inline double krosFloorOne(double x) { return __builtin_floor(x); }
inline float krosFloorOneF(float x) { return __builtin_floorf(x); }
inline double krosCeilOne(double x) { return __builtin_ceil(x); }
inline double nearestWhole(double x) {  // halves to even, in every rounding mode
    return _mm_cvtsd_f64(_mm_round_pd(_mm_set_sd(x), _MM_FROUND_TO_NEAREST_INT | _MM_FROUND_NO_EXC));
}
inline double krosFabsOne(double x) { return __builtin_fabs(x); }

// NaN for negative values; unlike the C library's functions these leave errno alone.
inline double krosSqrtOne(double x) {
    const __m128d value = _mm_set_sd(x);
    return _mm_cvtsd_f64(_mm_sqrt_sd(value, value));
}
inline float krosSqrtOneF(float x) { return _mm_cvtss_f32(_mm_sqrt_ss(_mm_set_ss(x))); }

// An overflow or an underflow, made by an operation that raises it and rounds it in the caller's mode.
template <class T> T outOfRange(bool isLarge, T sign = 1) {
    const volatile T end = isLarge ? std::numeric_limits<T>::max() : std::numeric_limits<T>::min();
    return isLarge ? sign * end * end : sign * (end * end);
}

// e^x where x is far beyond the range of T's exponents, infinite or NaN.
template <class T> T exponentialOutOfRange(T x) {
    if (__builtin_isfinite(x)) return outOfRange<T>(x > 0);
    return x == -std::numeric_limits<T>::infinity() ? 0 : x + x;
}

double krosExpOne(double x);
double krosLogOne(double x);  // -infinity for zeros, NaN for negative values
double krosSinOne(double x);  // of radians; within one unit in the last place, however large x is
double krosCosOne(double x);
double krosPowOne(double x, double y);  // x^y; a power of two is exact
float krosPowOneF(float x, float y);

// krosLogOne(x) * -2 / x of positive normal values: the same bits, in less time. The length is a multiple of four; not
// in place.
void squaredPolarFactors(const double* src, double* dst, int64_t length);
// krosSinOne in the same way, of magnitudes from 2^-252 to 90112. Zeros give a zero.
void sinesByTable(const double* src, double* dst, int64_t length);

// e^x as exactly as floats need, for a double or lanes. powerOf(s) is 2^(n / 256) for the n in the low bits of s.
template <class D, class PowerOf> [[gnu::always_inline]] inline D shortExponential(D x, PowerOf powerOf) {
    constexpr double shifter = 0x1.8p52;
    const D t = x * 0x1.71547652b82fep+8, shifted = t + shifter, r = t - (shifted - shifter);
    return powerOf(shifted) * ((1.0 + 0.0027076061740685963 * r) + 3.665565596910106e-06 * (r * r));
}

// Computed in double precision and rounded once; inline, since filters call it for every pixel.
extern const std::array<double, 256> powersOfTwoBy256;  // 2^(i / 256)
inline constexpr float leastExponent = 0x1p-28f;        // for the polynomial, which could round to the other side of 1
inline float krosExpOneF(float x) {
    if (!(__builtin_fabsf(x) < 128)) return exponentialOutOfRange(x);
    if (__builtin_fabsf(x) < leastExponent) return 1 + x;
    return float(shortExponential(double(x), [](double shifted) {
        const int32_t n = int32_t(std::bit_cast<uint64_t>(shifted));
        return std::bit_cast<double>(std::bit_cast<uint64_t>(powersOfTwoBy256[n & 255]) + (uint64_t(n >> 8) << 52));
    }));
}

}  // namespace q6
