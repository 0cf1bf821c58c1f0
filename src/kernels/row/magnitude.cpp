/*
 * Computes the root of the sum of two squares for rows of complex numbers, once the pointers and
 * then the length have passed their checks. Float results, and 16-bit parts in two rows with
 * factor 0, come from kernels over several lanes. The other integer results go element by element
 * through double, where the scale is applied before rounding and saturation.
 */
#include "kernels/row/magnitude.h"

#include "frame/rounding.h"
#include "kernels/row/elements.h"
#include "kernels/row/map.h"

namespace q6 {
namespace {

// Sums of 16-bit squares reach at most 2^31 and are exact in double; those of 32-bit parts can
// need more than its 53 bits. For 6 and 8 with factor 1, the root 10 becomes 5.
template <class T> T scaledMagnitude(T re, T im, double scale) {
    return roundedTo<T>(nearestWhole(krosSqrtOne(double(re) * re + double(im) * im) * scale));
}

template <class Complex, class T>
[[gnu::noinline]] StatusCode scaledMagnitudes(const Complex* src, T* dst, int64_t length, int factor) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    mapElements([scale = scaleOf(factor)](Complex z) { return scaledMagnitude(z.re, z.im, scale); }, length, dst, src);
    return StatusOk;
}

}  // namespace

StatusCode krosMagnitude(const float* re, const float* im, float* dst, int64_t length) {
    if (anyNull(re, im, dst)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    mapRow<16>([](auto a, auto b) KRO_INLINE_LAMBDA { return squareRoot(a * a + b * b); }, length, dst, re, im);
    return StatusOk;
}

StatusCode krosMagnitude(const int16_t* re, const int16_t* im, int16_t* dst, int64_t length, int factor) {
    if (anyNull(re, im, dst)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    if (factor != 0) {
        mapElements([scale = scaleOf(factor)](int16_t a, int16_t b) { return scaledMagnitude(a, b, scale); }, length,
                    dst, re, im);
        return StatusOk;
    }
    mapRow<8>(
        [](auto a, auto b) KRO_INLINE_LAMBDA {
            // Each 32-bit lane gets a * a + b * b from one neighbouring pair.
            const auto both = interleave(a, b);
            const auto sum = multiplyAddPairs(both, both);  // negative where it is 2^31, which saturates
            // The root of the sum as a float may be off by a little, but lies within 1 of the right integer, so that
            // the sum itself tells which is nearest.
            const auto root = minimum(truncateToInt(squareRoot(absolute(toFloat(sum)))), Lanes<int32_t, 8>(32767));
            // The root goes up by one where the sum exceeds (root + 1/2)^2, which for integers
            // means root * root + root; a true comparison is -1. Parts 2 and 3 give 13, root 3,
            // and 13 > 12 makes it 4; parts 1 and 1 give 2, which is not above 2, so 1 stays.
            return saturate<int16_t>(root - (sum > root * root + root));
        },
        length, dst, re, im);
    return StatusOk;
}

StatusCode krosMagnitude(const Complex32f* src, float* dst, int64_t length) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    // Each complex number travels as one 64-bit element, so that source and destination advance
    // alike.
    mapRow<8>(
        [](auto values) KRO_INLINE_LAMBDA {
            const auto re = evenElements(bitsAs<float>(values)), im = oddElements(bitsAs<float>(values));
            return squareRoot(re * re + im * im);
        },
        length, dst, (const uint64_t*)src);
    return StatusOk;
}

StatusCode krosMagnitude(const Complex16s* src, float* dst, int64_t length) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (length < 1) return StatusBadSize;
    mapRow<4>(
        [](auto values) KRO_INLINE_LAMBDA {
            const auto parts = bitsAs<int16_t>(values);
            // Only two parts of -32768 reach 2^31; it wraps to -2^31, which a float holds exactly,
            // and the absolute value restores it.
            return squareRoot(absolute(toFloat(multiplyAddPairs(parts, parts))));  // 2^31 wraps
        },
        length, dst, (const uint32_t*)src);
    return StatusOk;
}

StatusCode krosMagnitude(const Complex16s* src, int16_t* dst, int64_t length, int factor) {
    return scaledMagnitudes(src, dst, length, factor);
}
StatusCode krosMagnitude(const Complex32s* src, int32_t* dst, int64_t length, int factor) {
    const RoundingScope scope(_MM_ROUND_NEAREST);  // these squares are not exact
    return scaledMagnitudes(src, dst, length, factor);
}

}  // namespace q6
