// Rows of complex numbers: conjugated, split into their parts and joined from them. In floats only bits move, so zeros
// keep their signs and NaNs what they hold. Arguments are checked.
#pragma once

#include "kernels/row/channels.h"
#include "kernels/row/map.h"

namespace q6 {

struct Complex64f {
    double re, im;
};
template <class Complex> using PartOf = decltype(Complex::re);  // of Complex16s, Complex32f and Complex64f

// In 16s, -32768 becomes 32767.
template <class Complex> StatusCode krosConj(const Complex* src, Complex* dst, int len) {
    using T = PartOf<Complex>;
    if (anyNull(src, dst)) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    constexpr int N = 16 / sizeof(T);
    const auto isImaginary = interleave(Mask<T, N>(0), Mask<T, N>(-1));
    const auto conjugate = [=](Lanes<T, 2 * N> parts) KRO_INLINE_LAMBDA {
        if constexpr (std::is_integral_v<T>) return subtractSaturated(parts ^ isImaginary, isImaginary);
        else return parts ^ (bitsAs<T>(isImaginary) & T(-0.0));
    };
    mapRow<2 * N>(conjugate, 2 * int64_t(len), (T*)dst, (const T*)src);
    return StatusOk;
}

template <class Complex>
StatusCode krosCplxToReal(const Complex* src, PartOf<Complex>* dstRe, PartOf<Complex>* dstIm, int len) {
    if (anyNull(src, dstRe, dstIm)) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    splitRow({dstRe, dstIm}, (const Pixel<PartOf<Complex>, 2>*)src, len);
    return StatusOk;
}

// A part that is null stands for zeros; one of them must be there.
template <class Complex>
StatusCode krosRealToCplx(const PartOf<Complex>* srcRe, const PartOf<Complex>* srcIm, Complex* dst, int len) {
    if (anyNull(dst)) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    if (!srcRe && !srcIm) return StatusNullPointer;
    if (srcRe && srcIm) joinRows((Pixel<PartOf<Complex>, 2>*)dst, {srcRe, srcIm}, len);
    else if (srcRe)
        for (int i = 0; i < len; ++i) store(dst + i, {load(srcRe + i), 0});
    else
        for (int i = 0; i < len; ++i) store(dst + i, {0, load(srcIm + i)});
    return StatusOk;
}

}  // namespace q6
