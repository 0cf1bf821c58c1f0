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

/* Addition: dst = src1 + src2; in place, srcDst = srcDst + src.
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

#ifdef __cplusplus
}
#endif
#endif
