/* Pixel arithmetic: element by element, with images and with constants.
 *
 * Images are a pointer to the first pixel of a region, the bytes from one row to the next, and the region's size in
 * pixels. C1, C3 and C4 have that many channels; AC4 has four and leaves the destination's fourth as it is. The letter
 * I marks functions that work in place. */
#ifndef KRO_ARITHMETIC_H
#define KRO_ARITHMETIC_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Absolute value: dst = |src|; 16s saturates -32768 to 32767.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1.
 * StatusBadStep: a step is below 1. */
StatusCode kroiAbs_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAbs_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAbs_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize);

#ifdef __cplusplus
}
#endif
#endif
