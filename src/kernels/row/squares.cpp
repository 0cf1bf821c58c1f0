/*
 * Fills rows with magnitudes, squares and square roots through mapRow and mapElements, keeping
 * nothing between calls. Complex roots take one of two ways: principalRoot adds magnitudes and
 * divides, fromSquares takes separate roots of half the modulus plus and minus the real part. The
 * real roots also report negative elements, through a mask or flag that the kernel captures by
 * reference.
 */
#include "kernels/row/squares.h"

#include <cmath>

#include "frame/rounding.h"
#include "kernels/row/elements.h"

namespace q6 {
namespace {

float root(float x) { return krosSqrtOneF(x); }
double root(double x) { return krosSqrtOne(x); }

template <class Complex> Complex principalRoot(Complex z) {
    using T = PartOf<Complex>;
    // Halving first makes a + root(square) equal to (|re| + |z|) / 2. For 3 + 4i: square = 6.25,
    // larger = root(1.5 + 2.5) = 2, smaller = 2 / 2 = 1.
    const T a = std::fabs(z.re) / 2, b = std::fabs(z.im) / 2, square = a * a + b * b;
    // In single precision a square that underflows to 0 counts as zero too. In double precision
    // the divisor 1 keeps a zero from giving 0 / 0.
    const bool isZero = std::is_same_v<T, float> && square == 0;
    const T larger = isZero ? 0 : root(a + root(square)), smaller = isZero ? 0 : b / (larger == 0 ? 1 : larger);
    // With a negative real part the two change places: -3 + 4i gives 1 + 2i.
    const T im = z.re < 0 ? larger : smaller;
    return {z.re < 0 ? smaller : larger, z.im < 0 ? -im : im};
}

// Two squares of -32768 add up to 2^31, which an int cannot hold.
double modulusOf(Complex16s z) { return root(double(z.re) * z.re + double(z.im) * z.im); }

// The root of z from the squares of its parts.
Complex16s fromSquares(Complex16s z, double re, double im, double scale) {
    // The sign enters before the rounding, so that a directed mode sees the signed value.
    return {roundedTo<int16_t>(root(re) * scale), roundedTo<int16_t>(root(im) * (z.im < 0 ? -scale : scale))};
}

[[gnu::noinline]] bool rootsOfDoubles(const double* src, double* dst, int64_t length) {
    Mask<double, 4> negative(0);
    const auto kernel = [&](Lanes<double, 4> a) KRO_INLINE_LAMBDA {
        negative = negative | (a < 0.0);
        return squareRoot(a);
    };
    mapRow<4>(Long(kernel), length, dst, src);
    return any(negative);
}

}  // namespace

void krosAbs(const int32_t* src, int32_t* dst, int64_t length) {
    // INT32_MIN has no positive counterpart. Raised to -2147483647 first, it gives 2147483647.
    mapRow<4>([](auto a) KRO_INLINE_LAMBDA { return absolute(maximum(a, Lanes<int32_t, 4>(-INT32_MAX))); }, length, dst,
              src);
}
void krosAbs(const double* src, double* dst, int64_t length) {
    mapRow<2>([](auto a) KRO_INLINE_LAMBDA { return absolute(a); }, length, dst, src);
}

void krosSqr(const double* src, double* dst, int64_t length) {
    mapRow<2>([](auto a) KRO_INLINE_LAMBDA { return a * a; }, length, dst, src);
}
template <class Complex> void krosSqr(const Complex* src, Complex* dst, int64_t length) {
    mapElements([](Complex z) { return Complex{z.re * z.re - z.im * z.im, 2 * (z.re * z.im)}; }, length, dst, src);
}
template void krosSqr(const Complex32f*, Complex32f*, int64_t);
template void krosSqr(const Complex64f*, Complex64f*, int64_t);

void krosSqr(const Complex16s* src, Complex16s* dst, int64_t length, int factor) {
    const auto scaled = [scale = scaleOf(factor)](double exact) {
        return roundedTo<int16_t>(nearestWhole(exact * scale));
    };
    mapElements(
        [=](Complex16s z) {
            // The difference of squares fits an int, but twice a product can reach 2^31, so 2.0
            // makes it a double. For 3 + 4i and factor 1, -3.5 and 12 are stored as -4 and 12.
            return Complex16s{scaled(z.re * z.re - z.im * z.im), scaled(2.0 * z.re * z.im)};
        },
        length, dst, src);
}

bool krosSqrt(const double* src, double* dst, int64_t length) {
    const QuietScope scope;  // roots of negative values are no exceptions for the caller
    return rootsOfDoubles(src, dst, length);
}

bool krosSqrt(const int32_t* src, int16_t* dst, int64_t length, int factor) {
    bool metNegative = false;
    const auto scaledRoot = [&, scale = scaleOf(factor)](int32_t x) {
        // The flag must see x before the maximum below replaces a negative value by 0.
        metNegative |= x < 0;
        return roundedTo<int16_t>(nearestWhole(root(double(std::max(x, 0))) * scale));
    };
    mapElements(scaledRoot, length, dst, src);
    return metNegative;
}

template <class Complex> void krosSqrt(const Complex* src, Complex* dst, int64_t length) {
    mapElements(principalRoot<Complex>, length, dst, src);
}
template void krosSqrt(const Complex32f*, Complex32f*, int64_t);
template void krosSqrt(const Complex64f*, Complex64f*, int64_t);

void krosSqrtOfWholeModulus(const Complex16s* src, Complex16s* dst, int64_t length) {
    const auto rootOf = [](Complex16s z) {
        // The rounded modulus is never below |re|, so neither numerator is negative. Adding 1
        // rounds the halves up: 1 + 1i has modulus 1, halves 1 and 0, and root 1 + 0i.
        const int modulus = int(nearestWhole(modulusOf(z)));
        return fromSquares(z, (modulus + z.re + 1) / 2, (modulus - z.re + 1) / 2, 1);
    };
    mapElements(rootOf, length, dst, src);
}

void krosSqrt(const Complex16s* src, Complex16s* dst, int64_t length, int factor) {
    const auto rootOf = [scale = scaleOf(factor)](Complex16s z) {
        const double modulus = modulusOf(z);
        return fromSquares(z, (modulus + z.re) / 2, (modulus - z.re) / 2, scale);
    };
    mapElements(rootOf, length, dst, src);
}

void krosSqrtByQuotient(const Complex16s* src, Complex16s* dst, int64_t length, int factor) {
    const auto rootOf = [scale = scaleOf(factor)](Complex16s z) {
        const Complex64f exact = principalRoot(Complex64f{double(z.re), double(z.im)});
        return Complex16s{roundedTo<int16_t>(exact.re * scale), roundedTo<int16_t>(exact.im * scale)};
    };
    mapElements(rootOf, length, dst, src);
}

}  // namespace q6
