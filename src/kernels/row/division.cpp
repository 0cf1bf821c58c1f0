/*
 * Divides rows one element at a time, integers in double precision and floating-point numbers in
 * their own type. Most functions here set up a Divider, let mapElements run a lambda over the row
 * that captures it by reference, and return the flag it gathered; krosDivC drops that flag. A zero
 * divisor does not stop a row, it only picks a substitute result.
 */
#include "kernels/row/division.h"

#include <cmath>

#include "kernels/row/elements.h"

namespace q6 {
namespace {

// Divides elements, and notes whether a divisor was zero.
struct Divider {
    double scale = 1;  // of integer quotients
    // Set but not cleared, so one zero anywhere in the row is enough.
    bool metZero = false;

    // -0.0 counts as zero and its sign is ignored: 1 / -0.0 gives INFINITY. A NaN divisor gives
    // NaN and leaves the flag alone.
    template <class T> T real(T dividend, T divisor) {
        if (divisor != 0) return dividend / divisor;
        metZero = true;
        return dividend > 0 ? INFINITY : dividend < 0 ? -INFINITY : NAN;
    }

    // Scaling comes before the division, so there is one rounding: 7 / 2 with factor 1 is 3.5 / 2
    // = 1.75, to nearest 2. Infinities saturate.
    template <class T> T whole(double dividend, double divisor) {
        const double quotient = real(dividend * scale, divisor);
        // 0 / 0 is NaN, which roundedTo would turn into the lowest value. The quotient is computed
        // even so, because real() notes the zero divisor.
        return dividend == 0 ? 0 : roundedTo<T>(quotient);
    }

    template <class Complex> Complex complex(Complex dividend, Complex divisor) {
        using T = PartOf<Complex>;
        using Real = std::conditional_t<std::is_integral_v<T>, double, T>;  // holds the products of 16s exactly
        // Multiplies by the divisor's conjugate, then divides by its squared length: (1 + 2i) / (1
        // + i) has re 3, im 1 and square 2, hence 1.5 + 0.5i.
        const Real a = divisor.re, b = divisor.im;
        const Real square = a * a + b * b, re = a * dividend.re + b * dividend.im,
                   im = a * dividend.im - b * dividend.re;
        // Squares of tiny floats underflow, so a divisor with both parts 1e-30f counts as zero
        // too.
        metZero |= square == 0;
        if constexpr (std::is_integral_v<T>) return {whole<T>(re, square), whole<T>(im, square)};
        else return square == 0 ? Complex{NAN, NAN} : Complex{re / square, im / square};
    }
};

template <class T> bool divideWhole(const T* divisors, const int32_t* dividends, T* dst, int64_t length, int factor) {
    Divider divider = {scaleOf(factor)};
    mapElements([&](int32_t a, T b) { return divider.whole<T>(a, b); }, length, dst, dividends, divisors);
    return divider.metZero;
}

template <class Complex>
bool divideComplex(const Complex* divisors, const Complex* dividends, Complex* dst, int64_t length, int factor = 0) {
    Divider divider = {scaleOf(factor)};
    mapElements([&](Complex a, Complex b) { return divider.complex(a, b); }, length, dst, dividends, divisors);
    return divider.metZero;
}

}  // namespace

bool krosDiv(const double* divisors, const double* dividends, double* dst, int64_t length) {
    Divider divider;
    mapElements([&](double a, double b) { return divider.real(a, b); }, length, dst, dividends, divisors);
    return divider.metZero;
}
bool krosDiv(const int32_t* divisors, const int32_t* dividends, int32_t* dst, int64_t length, int factor) {
    return divideWhole(divisors, dividends, dst, length, factor);
}
bool krosDiv(const int16_t* divisors, const int32_t* dividends, int16_t* dst, int64_t length, int factor) {
    return divideWhole(divisors, dividends, dst, length, factor);
}

bool krosDivCRev(const float* divisors, float dividend, float* dst, int64_t length) {
    Divider divider;
    mapElements([&](float b) { return divider.real(dividend, b); }, length, dst, divisors);
    return divider.metZero;
}
bool krosDivCRev(const uint16_t* divisors, uint16_t dividend, uint16_t* dst, int64_t length) {
    Divider divider;
    // Dividend 1 makes 0 / 0 infinite, thus 65535; whole() would return 0 for a zero dividend.
    mapElements([&](uint16_t b) { return divider.whole<uint16_t>(b ? dividend : 1, b); }, length, dst, divisors);
    return divider.metZero;
}

bool krosDiv(const Complex32f* divisors, const Complex32f* dividends, Complex32f* dst, int64_t length) {
    return divideComplex(divisors, dividends, dst, length);
}
bool krosDiv(const Complex64f* divisors, const Complex64f* dividends, Complex64f* dst, int64_t length) {
    return divideComplex(divisors, dividends, dst, length);
}
bool krosDiv(const Complex16s* divisors, const Complex16s* dividends, Complex16s* dst, int64_t length, int factor) {
    return divideComplex(divisors, dividends, dst, length, factor);
}
void krosDivC(const Complex16s* dividends, Complex16s divisor, Complex16s* dst, int64_t length, int factor) {
    Divider divider = {scaleOf(factor)};
    mapElements([&](Complex16s a) { return divider.complex(a, divisor); }, length, dst, dividends);
}

}  // namespace q6
