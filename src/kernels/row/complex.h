// Rows of complex numbers: conjugated, split into their parts and joined from them. Only bits move, so zeros keep their
// signs and NaNs what they hold. Arguments are checked.
#pragma once

#include "kernels/row/channels.h"
#include "kernels/row/map.h"

namespace q6 {

inline StatusCode krosConj(const Complex32f* src, Complex32f* dst, int len) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    const auto conjugate = [](auto numbers) KRO_INLINE_LAMBDA {
        return numbers ^ (uint64_t(1) << 63);
    };
    mapRow<2>(conjugate, len, (uint64_t*)dst, (const uint64_t*)src);
    return StatusOk;
}

inline StatusCode krosCplxToReal(const Complex32f* src, float* dstRe, float* dstIm, int len) {
    if (anyNull(src, dstRe, dstIm)) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    splitRow({dstRe, dstIm}, (const Pixel<float, 2>*)src, len);
    return StatusOk;
}

// A part that is null stands for zeros; one of them must be there.
inline StatusCode krosRealToCplx(const float* srcRe, const float* srcIm, Complex32f* dst, int len) {
    if (anyNull(dst)) return StatusNullPointer;
    if (len < 1) return StatusBadSize;
    if (!srcRe && !srcIm) return StatusNullPointer;
    if (srcRe && srcIm) joinRows((Pixel<float, 2>*)dst, {srcRe, srcIm}, len);
    else if (srcRe)
        for (int i = 0; i < len; ++i) store(dst + i, {load(srcRe + i), 0});
    else
        for (int i = 0; i < len; ++i) store(dst + i, {0, load(srcIm + i)});
    return StatusOk;
}

}  // namespace q6
