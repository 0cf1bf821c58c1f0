/* Pixel arithmetic: element by element, with images and with constants.
 *
 * Images are a pointer to the first pixel of a region, the bytes from one row to the next, and the region's size in
 * pixels. C1, C3 and C4 have that many channels; AC4 has four and leaves the destination's fourth as it is. The letter
 * I marks functions that work in place, _L those with 64-bit steps and sizes. A destination may be one of its sources;
 * images that overlap otherwise are not served. Constants are one value, or an array with one value for each channel
 * (AC4: three).
 *
 * Sfs marks integer results with a scale factor: the exact result times 2 to the power -scaleFactor, halves rounded to
 * the even neighbour, saturated. Every factor is valid. Floating-point results follow the caller's rounding mode. */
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

/* Addition: dst = src1 + src2; in place, srcDst = srcDst + src. In place, AC4 images of 32f have 0 added to their alpha,
 * which turns -0.0 into 0.0; kroiAddC does the same.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. Steps may have any value,
 * also 0 or a negative one. */
StatusCode kroiAdd_8u_C1RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C3RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_8u_AC4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C1RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C3RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_AC4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C1RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C3RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_AC4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAdd_32f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAdd_32f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAdd_32f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAdd_8u_C1IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C3IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_8u_AC4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C1IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C3IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16u_AC4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C1IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C3IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_16s_AC4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAdd_32f_C1IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAdd_32f_C3IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAdd_32f_C4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAdd_32f_AC4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAdd_8u_C1RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C3RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_8u_AC4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C1RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C3RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_AC4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C1RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C3RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_AC4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_32f_C1R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAdd_32f_C3R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAdd_32f_C4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAdd_32f_AC4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAdd_8u_C1IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C3IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_8u_C4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_8u_AC4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C1IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C3IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_C4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16u_AC4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C1IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C3IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_C4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_16s_AC4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAdd_32f_C1IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiAdd_32f_C3IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiAdd_32f_C4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiAdd_32f_AC4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Addition of a constant to every pixel: dst = src + value.
 * StatusNullPointer: a pointer is null. StatusBadSize: the width or height is below 1. */
StatusCode kroiAddC_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C3RSfs(const uint8_t* pSrc, int srcStep, const uint8_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t pValue[4], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_8u_AC4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C3RSfs(const uint16_t* pSrc, int srcStep, const uint16_t pValue[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t pValue[4], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_AC4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t pValue[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t value, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C3RSfs(const int16_t* pSrc, int srcStep, const int16_t pValue[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C4RSfs(const int16_t* pSrc, int srcStep, const int16_t pValue[4], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_AC4RSfs(const int16_t* pSrc, int srcStep, const int16_t pValue[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_32f_C1R(const float* pSrc, int srcStep, float value, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAddC_32f_C3R(const float* pSrc, int srcStep, const float pValue[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAddC_32f_C4R(const float* pSrc, int srcStep, const float pValue[4], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAddC_32f_AC4R(const float* pSrc, int srcStep, const float pValue[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAddC_8u_C1IRSfs(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C3IRSfs(const uint8_t pValue[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C4IRSfs(const uint8_t pValue[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_8u_AC4IRSfs(const uint8_t pValue[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C1IRSfs(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C3IRSfs(const uint16_t pValue[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C4IRSfs(const uint16_t pValue[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16u_AC4IRSfs(const uint16_t pValue[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C1IRSfs(int16_t value, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C3IRSfs(const int16_t pValue[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C4IRSfs(const int16_t pValue[4], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_16s_AC4IRSfs(const int16_t pValue[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiAddC_32f_C1IR(float value, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAddC_32f_C3IR(const float pValue[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAddC_32f_C4IR(const float pValue[4], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAddC_32f_AC4IR(const float pValue[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAddC_8u_C1RSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t value, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C3RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t pValue[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t pValue[4], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_8u_AC4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t pValue[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C1RSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t value, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C3RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t pValue[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t pValue[4], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_AC4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t pValue[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C1RSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t value, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C3RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t pValue[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t pValue[4], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_AC4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t pValue[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_32f_C1R_L(const float* pSrc, int64_t srcStep, float value, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAddC_32f_C3R_L(const float* pSrc, int64_t srcStep, const float pValue[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAddC_32f_C4R_L(const float* pSrc, int64_t srcStep, const float pValue[4], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAddC_32f_AC4R_L(const float* pSrc, int64_t srcStep, const float pValue[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiAddC_8u_C1IRSfs_L(uint8_t value, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C3IRSfs_L(const uint8_t pValue[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_8u_C4IRSfs_L(const uint8_t pValue[4], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_8u_AC4IRSfs_L(const uint8_t pValue[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C1IRSfs_L(uint16_t value, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C3IRSfs_L(const uint16_t pValue[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_C4IRSfs_L(const uint16_t pValue[4], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16u_AC4IRSfs_L(const uint16_t pValue[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C1IRSfs_L(int16_t value, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C3IRSfs_L(const int16_t pValue[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_C4IRSfs_L(const int16_t pValue[4], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_16s_AC4IRSfs_L(const int16_t pValue[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiAddC_32f_C1IR_L(float value, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiAddC_32f_C3IR_L(const float pValue[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiAddC_32f_C4IR_L(const float pValue[4], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiAddC_32f_AC4IR_L(const float pValue[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Subtraction: dst = src2 - src1, the second image minus the first; in place, srcDst = srcDst - src.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. */
StatusCode kroiSub_8u_C1RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_8u_C3RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_8u_C4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_8u_AC4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_C1RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_C3RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_C4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_AC4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_C1RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_C3RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_C4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_AC4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSub_32f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSub_32f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSub_32f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSub_8u_C1IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_8u_C3IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_8u_C4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_8u_AC4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_C1IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_C3IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_C4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16u_AC4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_C1IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_C3IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_C4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_16s_AC4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSub_32f_C1IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSub_32f_C3IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSub_32f_C4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSub_32f_AC4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSub_8u_C1RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_8u_C3RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_8u_C4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_8u_AC4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_C1RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_C3RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_C4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_AC4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_C1RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_C3RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_C4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_AC4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_32f_C1R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSub_32f_C3R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSub_32f_C4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSub_32f_AC4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSub_8u_C1IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_8u_C3IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_8u_C4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_8u_AC4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_C1IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_C3IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_C4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16u_AC4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_C1IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_C3IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_C4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_16s_AC4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSub_32f_C1IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiSub_32f_C3IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiSub_32f_C4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiSub_32f_AC4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Subtraction of a constant from every pixel: dst = src - value.
 * StatusNullPointer: a pointer is null. StatusBadSize: the width or height is below 1. */
StatusCode kroiSubC_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C3RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_8u_AC4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C3RSfs(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_AC4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t value, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C3RSfs(const int16_t* pSrc, int srcStep, const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C4RSfs(const int16_t* pSrc, int srcStep, const int16_t value[4], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_AC4RSfs(const int16_t* pSrc, int srcStep, const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_32f_C1R(const float* pSrc, int srcStep, float value, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSubC_32f_C3R(const float* pSrc, int srcStep, const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSubC_32f_C4R(const float* pSrc, int srcStep, const float value[4], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSubC_32f_AC4R(const float* pSrc, int srcStep, const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSubC_8u_C1IRSfs(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C3IRSfs(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C4IRSfs(const uint8_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_8u_AC4IRSfs(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C1IRSfs(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C3IRSfs(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C4IRSfs(const uint16_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16u_AC4IRSfs(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C1IRSfs(int16_t value, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C3IRSfs(const int16_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C4IRSfs(const int16_t value[4], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_16s_AC4IRSfs(const int16_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSubC_32f_C1IR(float value, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSubC_32f_C3IR(const float value[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSubC_32f_C4IR(const float value[4], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSubC_32f_AC4IR(const float value[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSubC_8u_C1RSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t value, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C3RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[4], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_8u_AC4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C1RSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t value, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C3RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t value[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t value[4], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_AC4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t value[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C1RSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t value, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C3RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[4], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_AC4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_32f_C1R_L(const float* pSrc, int64_t srcStep, float value, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSubC_32f_C3R_L(const float* pSrc, int64_t srcStep, const float value[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSubC_32f_C4R_L(const float* pSrc, int64_t srcStep, const float value[4], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSubC_32f_AC4R_L(const float* pSrc, int64_t srcStep, const float value[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiSubC_8u_C1IRSfs_L(uint8_t value, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C3IRSfs_L(const uint8_t value[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_8u_C4IRSfs_L(const uint8_t value[4], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_8u_AC4IRSfs_L(const uint8_t value[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C1IRSfs_L(uint16_t value, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C3IRSfs_L(const uint16_t value[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_C4IRSfs_L(const uint16_t value[4], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16u_AC4IRSfs_L(const uint16_t value[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C1IRSfs_L(int16_t value, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C3IRSfs_L(const int16_t value[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_C4IRSfs_L(const int16_t value[4], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_16s_AC4IRSfs_L(const int16_t value[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiSubC_32f_C1IR_L(float value, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiSubC_32f_C3IR_L(const float value[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiSubC_32f_C4IR_L(const float value[4], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiSubC_32f_AC4IR_L(const float value[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Multiplication: dst = src1 * src2; in place, srcDst = srcDst * src.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. */
StatusCode kroiMul_8u_C1RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_8u_C3RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_8u_C4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_8u_AC4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_C1RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_C3RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_C4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_AC4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_C1RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_C3RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_C4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_AC4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMul_32f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMul_32f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMul_32f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMul_8u_C1IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_8u_C3IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_8u_C4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_8u_AC4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_C1IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_C3IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_C4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16u_AC4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_C1IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_C3IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_C4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_16s_AC4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMul_32f_C1IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMul_32f_C3IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMul_32f_C4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMul_32f_AC4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMul_8u_C1RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_8u_C3RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_8u_C4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_8u_AC4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_C1RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_C3RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_C4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_AC4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_C1RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_C3RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_C4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_AC4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_32f_C1R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMul_32f_C3R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMul_32f_C4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMul_32f_AC4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMul_8u_C1IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_8u_C3IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_8u_C4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_8u_AC4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_C1IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_C3IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_C4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16u_AC4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_C1IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_C3IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_C4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_16s_AC4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMul_32f_C1IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiMul_32f_C3IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiMul_32f_C4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiMul_32f_AC4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Multiplication of every pixel by a constant: dst = src * value.
 * StatusNullPointer: a pointer is null. StatusBadSize: the width or height is below 1. */
StatusCode kroiMulC_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C3RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_8u_AC4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C3RSfs(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_AC4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t value, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C3RSfs(const int16_t* pSrc, int srcStep, const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C4RSfs(const int16_t* pSrc, int srcStep, const int16_t value[4], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_AC4RSfs(const int16_t* pSrc, int srcStep, const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_32f_C1R(const float* pSrc, int srcStep, float value, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulC_32f_C3R(const float* pSrc, int srcStep, const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulC_32f_C4R(const float* pSrc, int srcStep, const float value[4], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulC_32f_AC4R(const float* pSrc, int srcStep, const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulC_8u_C1IRSfs(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C3IRSfs(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C4IRSfs(const uint8_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_8u_AC4IRSfs(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C1IRSfs(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C3IRSfs(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C4IRSfs(const uint16_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16u_AC4IRSfs(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C1IRSfs(int16_t value, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C3IRSfs(const int16_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C4IRSfs(const int16_t value[4], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_16s_AC4IRSfs(const int16_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiMulC_32f_C1IR(float value, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulC_32f_C3IR(const float value[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulC_32f_C4IR(const float value[4], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulC_32f_AC4IR(const float value[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulC_8u_C1RSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t value, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C3RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[4], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_8u_AC4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C1RSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t value, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C3RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t value[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t value[4], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_AC4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t value[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C1RSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t value, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C3RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[4], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_AC4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_32f_C1R_L(const float* pSrc, int64_t srcStep, float value, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMulC_32f_C3R_L(const float* pSrc, int64_t srcStep, const float value[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMulC_32f_C4R_L(const float* pSrc, int64_t srcStep, const float value[4], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMulC_32f_AC4R_L(const float* pSrc, int64_t srcStep, const float value[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiMulC_8u_C1IRSfs_L(uint8_t value, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C3IRSfs_L(const uint8_t value[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_8u_C4IRSfs_L(const uint8_t value[4], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_8u_AC4IRSfs_L(const uint8_t value[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C1IRSfs_L(uint16_t value, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C3IRSfs_L(const uint16_t value[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_C4IRSfs_L(const uint16_t value[4], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16u_AC4IRSfs_L(const uint16_t value[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C1IRSfs_L(int16_t value, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C3IRSfs_L(const int16_t value[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_C4IRSfs_L(const int16_t value[4], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_16s_AC4IRSfs_L(const int16_t value[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiMulC_32f_C1IR_L(float value, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiMulC_32f_C3IR_L(const float value[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiMulC_32f_C4IR_L(const float value[4], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiMulC_32f_AC4IR_L(const float value[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Multiplication by constants in double precision, stored in the image's own type: dst = src * pConst.
 * HintAccurate forms the products in double precision; with every other hint constants and products are rounded to
 * single precision. RoundNear rounds to nearest, halves to the even neighbour; RoundZero rounds down, also negative
 * products; RoundFinancial rounds halves away from zero, ignores the hint, and rounds 32f in the caller's mode; every
 * other value stands for the caller's mode. Integers saturate.
 * StatusNullPointer: a pointer is null. StatusBadSize: the width or height is below 1. */
StatusCode kroiMulC64f_8u_C1R(const uint8_t* pSrc, int srcStep, const double pConst[1], uint8_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_8u_C3R(const uint8_t* pSrc, int srcStep, const double pConst[3], uint8_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_8u_C4R(const uint8_t* pSrc, int srcStep, const double pConst[4], uint8_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16u_C1R(const uint16_t* pSrc, int srcStep, const double pConst[1], uint16_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16u_C3R(const uint16_t* pSrc, int srcStep, const double pConst[3], uint16_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16u_C4R(const uint16_t* pSrc, int srcStep, const double pConst[4], uint16_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16s_C1R(const int16_t* pSrc, int srcStep, const double pConst[1], int16_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16s_C3R(const int16_t* pSrc, int srcStep, const double pConst[3], int16_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16s_C4R(const int16_t* pSrc, int srcStep, const double pConst[4], int16_t* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_32f_C1R(const float* pSrc, int srcStep, const double pConst[1], float* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_32f_C3R(const float* pSrc, int srcStep, const double pConst[3], float* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_32f_C4R(const float* pSrc, int srcStep, const double pConst[4], float* pDst, int dstStep, Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, const double pConst[1], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, const double pConst[3], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, const double pConst[4], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, const double pConst[1], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, const double pConst[3], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, const double pConst[4], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16s_C1IR(int16_t* pSrcDst, int srcDstStep, const double pConst[1], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16s_C3IR(int16_t* pSrcDst, int srcDstStep, const double pConst[3], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_16s_C4IR(int16_t* pSrcDst, int srcDstStep, const double pConst[4], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_32f_C1IR(float* pSrcDst, int srcDstStep, const double pConst[1], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_32f_C3IR(float* pSrcDst, int srcDstStep, const double pConst[3], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);
StatusCode kroiMulC64f_32f_C4IR(float* pSrcDst, int srcDstStep, const double pConst[4], Size2D roiSize, HintAlgorithm hint, RoundMode roundMode);

/* Multiplication of fractions, where 255 or 65535 stands for 1: dst = src1 * src2 / 255 (16u: / 65535), rounded down;
 * in place, srcDst = srcDst * src / 255.
 * StatusNullPointer: an image pointer is null. StatusBadStep: a step is below 1. StatusBadSize: the width or height is
 * below 1. */
StatusCode kroiMulScale_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_C4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_AC4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_C3R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_C4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_AC4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_C1IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_C3IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_C4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_8u_AC4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_C1IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_C3IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_C4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulScale_16u_AC4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Multiplication of fractions by constants: dst = src * constant / 255 (16u: / 65535), rounded down.
 * StatusNullPointer: a pointer is null. StatusBadStep: a step is below 1. StatusBadSize: the width or height is below
 * 1. */
StatusCode kroiMulCScale_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_C3R(const uint8_t* pSrc, int srcStep, const uint8_t pConst[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_C4R(const uint8_t* pSrc, int srcStep, const uint8_t pConst[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint8_t pConst[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_C3R(const uint16_t* pSrc, int srcStep, const uint16_t pConst[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_C4R(const uint16_t* pSrc, int srcStep, const uint16_t pConst[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint16_t pConst[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_C1IR(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_C3IR(const uint8_t pConst[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_C4IR(const uint8_t pConst[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_8u_AC4IR(const uint8_t pConst[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_C1IR(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_C3IR(const uint16_t pConst[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_C4IR(const uint16_t pConst[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiMulCScale_16u_AC4IR(const uint16_t pConst[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Division of images: dst = src2 / src1, in place srcDst = srcDst / src. Integers are the quotient times 2 to the
 * power -scaleFactor, rounded in the current mode of the floating-point environment (to nearest, halves to even,
 * unless the caller changed it) and saturated; 16u AC4 cuts the quotient to 16 binary places and rounds that to
 * nearest. Where the divisor is 0 the result is the type's limit on the dividend's side, infinite for 32f, or for a
 * dividend of 0 it is 0, for 32f the NaN 0x7FC00000. Alpha is never a divisor.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1; 16u C3 and C4 look at
 * this first. StatusBadStep: a step is below 1; 16u takes any step. WarningDivByZero: a divisor was 0. */
StatusCode kroiDiv_8u_C1RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C3RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_8u_AC4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C1RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C3RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_AC4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C1RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C3RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_AC4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDiv_32f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDiv_32f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDiv_32f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDiv_8u_C1IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C3IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_8u_AC4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C1IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C3IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16u_AC4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C1IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C3IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_16s_AC4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDiv_32f_C1IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDiv_32f_C3IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDiv_32f_C4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDiv_32f_AC4IR(const float* pSrc, int srcStep, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDiv_8u_C1RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C3RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_8u_AC4RSfs_L(const uint8_t* pSrc1, int64_t src1Step, const uint8_t* pSrc2, int64_t src2Step, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C1RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C3RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_AC4RSfs_L(const uint16_t* pSrc1, int64_t src1Step, const uint16_t* pSrc2, int64_t src2Step, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C1RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C3RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_AC4RSfs_L(const int16_t* pSrc1, int64_t src1Step, const int16_t* pSrc2, int64_t src2Step, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_32f_C1R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDiv_32f_C3R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDiv_32f_C4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDiv_32f_AC4R_L(const float* pSrc1, int64_t src1Step, const float* pSrc2, int64_t src2Step, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDiv_8u_C1IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C3IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_8u_C4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_8u_AC4IRSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C1IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C3IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_C4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16u_AC4IRSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C1IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C3IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_C4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_16s_AC4IRSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDiv_32f_C1IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiDiv_32f_C3IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiDiv_32f_C4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiDiv_32f_AC4IR_L(const float* pSrc, int64_t srcStep, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Division by constants, one for each written channel: dst = src / value. Integers are rounded as in kroiDiv, with two
 * exceptions. 16s C1 multiplies by the single-precision reciprocal, which can send a half to either side. 16u AC4, C3
 * and C4 cut the quotient to 16 binary places first, C3 and C4 only if their constants differ. 32f multiplies by the
 * rounded reciprocal.
 * StatusNullPointer: an image pointer or the pointer to the constants is null. StatusBadSize: the width or height is
 * below 1. StatusBadStep: a step is below 1; 16u takes any step. StatusDivByZero: a constant is 0. */
StatusCode kroiDivC_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C3RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_8u_AC4RSfs(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C3RSfs(const uint16_t* pSrc, int srcStep, const uint16_t pValue[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t pValue[4], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_AC4RSfs(const uint16_t* pSrc, int srcStep, const uint16_t pValue[3], uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t value, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C3RSfs(const int16_t* pSrc, int srcStep, const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C4RSfs(const int16_t* pSrc, int srcStep, const int16_t value[4], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_AC4RSfs(const int16_t* pSrc, int srcStep, const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_32f_C1R(const float* pSrc, int srcStep, float value, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDivC_32f_C3R(const float* pSrc, int srcStep, const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDivC_32f_C4R(const float* pSrc, int srcStep, const float value[4], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDivC_32f_AC4R(const float* pSrc, int srcStep, const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDivC_8u_C1IRSfs(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C3IRSfs(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C4IRSfs(const uint8_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_8u_AC4IRSfs(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C1IRSfs(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C3IRSfs(const uint16_t pValue[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C4IRSfs(const uint16_t pValue[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16u_AC4IRSfs(const uint16_t pValue[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C1IRSfs(int16_t value, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C3IRSfs(const int16_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C4IRSfs(const int16_t value[4], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_16s_AC4IRSfs(const int16_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiDivC_32f_C1IR(float value, float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDivC_32f_C3IR(const float value[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDivC_32f_C4IR(const float value[4], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDivC_32f_AC4IR(const float value[3], float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiDivC_8u_C1RSfs_L(const uint8_t* pSrc, int64_t srcStep, uint8_t value, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C3RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[4], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_8u_AC4RSfs_L(const uint8_t* pSrc, int64_t srcStep, const uint8_t value[3], uint8_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C1RSfs_L(const uint16_t* pSrc, int64_t srcStep, uint16_t value, uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C3RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t pValue[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t pValue[4], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_AC4RSfs_L(const uint16_t* pSrc, int64_t srcStep, const uint16_t pValue[3], uint16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C1RSfs_L(const int16_t* pSrc, int64_t srcStep, int16_t value, int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C3RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[4], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_AC4RSfs_L(const int16_t* pSrc, int64_t srcStep, const int16_t value[3], int16_t* pDst, int64_t dstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_32f_C1R_L(const float* pSrc, int64_t srcStep, float value, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDivC_32f_C3R_L(const float* pSrc, int64_t srcStep, const float value[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDivC_32f_C4R_L(const float* pSrc, int64_t srcStep, const float value[4], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDivC_32f_AC4R_L(const float* pSrc, int64_t srcStep, const float value[3], float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiDivC_8u_C1IRSfs_L(uint8_t value, uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C3IRSfs_L(const uint8_t value[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_8u_C4IRSfs_L(const uint8_t value[4], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_8u_AC4IRSfs_L(const uint8_t value[3], uint8_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C1IRSfs_L(uint16_t value, uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C3IRSfs_L(const uint16_t pValue[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_C4IRSfs_L(const uint16_t pValue[4], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16u_AC4IRSfs_L(const uint16_t pValue[3], uint16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C1IRSfs_L(int16_t value, int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C3IRSfs_L(const int16_t value[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_C4IRSfs_L(const int16_t value[4], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_16s_AC4IRSfs_L(const int16_t value[3], int16_t* pSrcDst, int64_t srcDstStep, Size2DL roiSize, int scaleFactor);
StatusCode kroiDivC_32f_C1IR_L(float value, float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiDivC_32f_C3IR_L(const float value[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiDivC_32f_C4IR_L(const float value[4], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);
StatusCode kroiDivC_32f_AC4IR_L(const float value[3], float* pSrcDst, int64_t srcDstStep, Size2DL roiSize);

/* Division of images in a rounding mode of its own: dst = src2 / src1, in place srcDst = srcDst / src, times 2 to the
 * power -scaleFactor, rounded by roundMode (RoundZero, RoundNear or RoundFinancial) and saturated. Where the divisor
 * is 0 the result is the type's limit on the dividend's side, or 0 for a dividend of 0.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. StatusBadStep: a step is
 * below 1. StatusBadRoundMode: roundMode is none of the three. WarningDivByZero: a divisor was 0. */
StatusCode kroiDiv_Round_8u_C1RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_C3RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_C4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_AC4RSfs(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_C1RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_C3RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_C4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_AC4RSfs(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_C1RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_C3RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_C4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_AC4RSfs(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, int16_t* pDst, int dstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_C1IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_C3IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_C4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_8u_AC4IRSfs(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_C1IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_C3IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_C4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16u_AC4IRSfs(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_C1IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_C3IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_C4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);
StatusCode kroiDiv_Round_16s_AC4IRSfs(const int16_t* pSrc, int srcStep, int16_t* pSrcDst, int srcDstStep, Size2D roiSize, RoundMode roundMode, int scaleFactor);

/* Square: dst = src * src; integers times 2 to the power -scaleFactor, to nearest, halves to even, saturated.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. StatusBadStep: a step is
 * below 1. */
StatusCode kroiSqr_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_8u_C3RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_8u_C4RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_8u_AC4RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_C3RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_C4RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_AC4RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_C3RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_C4RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_AC4RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqr_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqr_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqr_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqr_8u_C1IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_8u_C3IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_8u_C4IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_8u_AC4IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_C1IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_C3IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_C4IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16u_AC4IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_C1IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_C3IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_C4IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_16s_AC4IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqr_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSqr_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSqr_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSqr_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize);

/* Square root; integers times 2 to the power -scaleFactor, to nearest, halves to even, saturated. Of negative values
 * it is 0 in 16s and NaN in 32f.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. StatusBadStep: a step is
 * below 1. WarningSqrtNegative: a value was negative, alpha aside. */
StatusCode kroiSqrt_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_8u_C3RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_8u_AC4RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16u_C3RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16u_AC4RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16s_C3RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16s_AC4RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqrt_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqrt_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSqrt_8u_C1IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_8u_C3IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_8u_AC4IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16u_C1IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16u_C3IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16u_AC4IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16s_C1IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16s_C3IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_16s_AC4IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiSqrt_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSqrt_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSqrt_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiSqrt_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize);

/* Natural logarithm; integers times 2 to the power -scaleFactor, to nearest, saturated. Of zero it is 0 in 8u and 16u,
 * the lowest value in 16s and minus infinity in 32f; of negative values it is the lowest value in 16s and NaN in 32f.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. StatusBadStep: a step is
 * below 1. WarningLnZero, WarningLnNegative: there was such a value. The first row with a warning decides, in 16s by
 * its first such value, in 32f by its last. */
StatusCode kroiLn_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_8u_C3RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16u_C3RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16s_C3RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLn_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLn_8u_C1IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_8u_C3IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16u_C1IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16u_C3IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16s_C1IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_16s_C3IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiLn_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLn_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize);

/* Exponent: e to the power src; integers times 2 to the power -scaleFactor, to nearest, halves up, saturated.
 * StatusNullPointer: an image pointer is null. StatusBadSize: the width or height is below 1. StatusBadStep: a step is
 * below 1. WarningOverflow, WarningUnderflow: a 32f result was too large or too small; the first row with a warning
 * decides. */
StatusCode kroiExp_8u_C1RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_8u_C3RSfs(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16u_C1RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16u_C3RSfs(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16s_C1RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16s_C3RSfs(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiExp_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiExp_8u_C1IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_8u_C3IRSfs(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16u_C1IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16u_C3IRSfs(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16s_C1IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_16s_C3IRSfs(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int scaleFactor);
StatusCode kroiExp_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiExp_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize);

/* Shifts of the bits by a constant count, one for each written channel. A left shift drops what leaves the element; a
 * right shift fills with zeros, for signed elements with copies of the sign. Any count is right: from the element's
 * width on nothing is left but the filling.
 * StatusNullPointer: a pointer is null. StatusBadStep: a step is below 1. StatusBadSize: the width or height is below
 * 1. */
StatusCode kroiLShiftC_8u_C1R(const uint8_t* pSrc, int srcStep, uint32_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_C3R(const uint8_t* pSrc, int srcStep, const uint32_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_C4R(const uint8_t* pSrc, int srcStep, const uint32_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint32_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_C1R(const uint16_t* pSrc, int srcStep, uint32_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_C3R(const uint16_t* pSrc, int srcStep, const uint32_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_C4R(const uint16_t* pSrc, int srcStep, const uint32_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint32_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_C1R(const int32_t* pSrc, int srcStep, uint32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_C3R(const int32_t* pSrc, int srcStep, const uint32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_C4R(const int32_t* pSrc, int srcStep, const uint32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_AC4R(const int32_t* pSrc, int srcStep, const uint32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_C1R(const uint8_t* pSrc, int srcStep, uint32_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_C3R(const uint8_t* pSrc, int srcStep, const uint32_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_C4R(const uint8_t* pSrc, int srcStep, const uint32_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint32_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_C1R(const uint16_t* pSrc, int srcStep, uint32_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_C3R(const uint16_t* pSrc, int srcStep, const uint32_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_C4R(const uint16_t* pSrc, int srcStep, const uint32_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint32_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_C1R(const int16_t* pSrc, int srcStep, uint32_t value, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_C3R(const int16_t* pSrc, int srcStep, const uint32_t value[3], int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_C4R(const int16_t* pSrc, int srcStep, const uint32_t value[4], int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_AC4R(const int16_t* pSrc, int srcStep, const uint32_t value[3], int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_C1R(const int32_t* pSrc, int srcStep, uint32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_C3R(const int32_t* pSrc, int srcStep, const uint32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_C4R(const int32_t* pSrc, int srcStep, const uint32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_AC4R(const int32_t* pSrc, int srcStep, const uint32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_C1IR(uint32_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_C3IR(const uint32_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_C4IR(const uint32_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_8u_AC4IR(const uint32_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_C1IR(uint32_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_C3IR(const uint32_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_C4IR(const uint32_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_16u_AC4IR(const uint32_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_C1IR(uint32_t value, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_C3IR(const uint32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_C4IR(const uint32_t value[4], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiLShiftC_32s_AC4IR(const uint32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_C1IR(uint32_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_C3IR(const uint32_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_C4IR(const uint32_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_8u_AC4IR(const uint32_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_C1IR(uint32_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_C3IR(const uint32_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_C4IR(const uint32_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16u_AC4IR(const uint32_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_C1IR(uint32_t value, int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_C3IR(const uint32_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_C4IR(const uint32_t value[4], int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_16s_AC4IR(const uint32_t value[3], int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_C1IR(uint32_t value, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_C3IR(const uint32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_C4IR(const uint32_t value[4], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiRShiftC_32s_AC4IR(const uint32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Dot products: pDp[c] is the sum of src1 * src2 over all pixels in channel c; AC4 leaves alpha out. Steps may be
 * negative.
 * StatusNullPointer: a pointer is null. StatusBadSize: the width or height is below 1, or a step is 0. */
StatusCode kroiDotProd_8u64f_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_8u64f_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_8u64f_C4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_8u64f_AC4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16u64f_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16u64f_C3R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16u64f_C4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16u64f_AC4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16s64f_C1R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16s64f_C3R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16s64f_C4R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_16s64f_AC4R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32u64f_C1R(const uint32_t* pSrc1, int src1Step, const uint32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32u64f_C3R(const uint32_t* pSrc1, int src1Step, const uint32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32u64f_C4R(const uint32_t* pSrc1, int src1Step, const uint32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32u64f_AC4R(const uint32_t* pSrc1, int src1Step, const uint32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32s64f_C1R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32s64f_C3R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32s64f_C4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32s64f_AC4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32f64f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32f64f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32f64f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, Size2D roiSize, double* pDp);
StatusCode kroiDotProd_32f64f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, Size2D roiSize, double* pDp);

/* Dot products of columns: pDst[x] is the sum of pTaps[i] * ppSrcRow[i][x] over tapsLen rows. The destination must not
 * overlap a source row.
 * StatusNullPointer: a pointer is null, also one to a row. StatusBadSize: dstWidth or tapsLen is below 1. */
StatusCode kroiDotProdCol_32f_L2(const float* const ppSrcRow[], const float* pTaps, int tapsLen, float* pDst, int dstWidth);
StatusCode kroiDotProdCol_64f_L2(const double* const ppSrcRow[], const double* pTaps, int tapsLen, double* pDst, int dstWidth);

#ifdef __cplusplus
}
#endif
#endif
