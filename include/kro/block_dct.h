/* The cosine transform of one block of 8 x 8 samples, as picture and video codecs use it.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * The transforms are orthonormal: 64 samples of value c have the coefficient 8c at (0, 0) and no other. A block is 64
 * values without gaps, at any address; the coefficient of vertical frequency v and horizontal frequency u has the index
 * 8v + u. Only the forms that end in R have a step, for the rows of their samples.
 *
 * Statuses of all functions: StatusNullPointer, then StatusBadStep where there is a step. */
#ifndef KRO_BLOCK_DCT_H
#define KRO_BLOCK_DCT_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* In single precision, in the caller's rounding mode and a fixed order of operations. */
StatusCode kroiDCT8x8Fwd_32f_C1(const float* pSrc, float* pDst);
StatusCode kroiDCT8x8Fwd_32f_C1I(float* pSrcDst);
StatusCode kroiDCT8x8Inv_32f_C1(const float* pSrc, float* pDst);
StatusCode kroiDCT8x8Inv_32f_C1I(float* pSrcDst);

/* Forward in fixed point. For samples from -256 to 255 every coefficient is within 1 of the exact one; beyond that
 * range, values wrap on the way and the result is not the transform. FwdLS first adds levelOffset to every sample:
 * -128 centres bytes on zero. */
StatusCode kroiDCT8x8Fwd_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8Fwd_16s_C1I(int16_t* pSrcDst);
StatusCode kroiDCT8x8Fwd_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst);
StatusCode kroiDCT8x8Fwd_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst);
StatusCode kroiDCT8x8FwdLS_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int16_t levelOffset);

/* Inverse in fixed point. Samples lie from -512 to 511, and those from -256 to 255 come back within 2; bytes saturate.
 * InvLSClip adds levelOffset (the sum wraps at 16 bits), saturates, raises to clipLow and then lowers to clipHigh. */
StatusCode kroiDCT8x8Inv_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8Inv_16s_C1I(int16_t* pSrcDst);
StatusCode kroiDCT8x8Inv_16s_C1R(const int16_t* pSrc, int16_t* pDst, int dstStep);
StatusCode kroiDCT8x8Inv_16s8u_C1R(const int16_t* pSrc, uint8_t* pDst, int dstStep);
StatusCode kroiDCT8x8InvLSClip_16s8u_C1R(const int16_t* pSrc, uint8_t* pDst, int dstStep, int16_t levelOffset, uint8_t clipLow, uint8_t clipHigh);

/* The same with one bit less of precision on the way. Samples lie from -1024 to 1023, and those from -512 to 511 come
 * back within 2. */
StatusCode kroiDCT8x8Inv_A10_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8Inv_A10_16s_C1I(int16_t* pSrcDst);

/* The same bits as kroiDCT8x8Inv_16s_C1 gives when all coefficients outside the top left 4 x 4 or 2 x 2 are zero. Those
 * are not read. */
StatusCode kroiDCT8x8Inv_4x4_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8Inv_4x4_16s_C1I(int16_t* pSrcDst);
StatusCode kroiDCT8x8Inv_2x2_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8Inv_2x2_16s_C1I(int16_t* pSrcDst);

/* A smaller picture from all coefficients: 4 x 4 means of 2 x 2 samples, from -512 to 511, or 2 x 2 means of 4 x 4
 * samples, from -256 to 255. Only these 16 or 4 values are written, without gaps. */
StatusCode kroiDCT8x8To4x4Inv_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8To4x4Inv_16s_C1I(int16_t* pSrcDst);
StatusCode kroiDCT8x8To2x2Inv_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiDCT8x8To2x2Inv_16s_C1I(int16_t* pSrcDst);

#ifdef __cplusplus
}
#endif

#endif
