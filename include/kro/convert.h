/* Conversion between element types, scaling, channel order, and packed one-bit images.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * Two arguments come again and again. roundMode is a RoundMode; every value other than RoundZero and RoundNear rounds
 * to nearest, halves away from zero. hint is a HintAlgorithm; every value other than HintAccurate means the fast
 * form.
 *
 * No function turns colours into grey, which template matching, transforms and Otsu's threshold want. A loop does, and
 * is fast if it is compiled with -O3 -msse4.2:
 *
 *     const uint8_t* bgr = pSrc;
 *     uint8_t* grey = pDst;
 *     for (int y = 0; y < roiSize.height; ++y, bgr += srcStep, grey += dstStep)
 *         for (int x = 0; x < roiSize.width; ++x)
 *             grey[x] = (uint8_t)((29 * bgr[3 * x] + 150 * bgr[3 * x + 1] + 77 * bgr[3 * x + 2] + 128) >> 8);
 *
 * Without these options, four calls for each row take half the loop's time in rows of some 250 pixels and more, but
 * longer than it below 50. They weigh the channels, take them apart and add them up; the three roundings can move the
 * result by a level, rarely by two:
 *
 *     const uint8_t weights[3] = {29, 150, 77};             // of blue, green and red, in 256ths
 *     const Size2D row = {roiSize.width, 1};
 *     uint8_t* pWeighted = malloc(3 * row.width);
 *     uint8_t* const planes[3] = {malloc(row.width), malloc(row.width), malloc(row.width)};
 *     const uint8_t* bgr = pSrc;
 *     uint8_t* grey = pDst;
 *     for (int y = 0; y < roiSize.height; ++y, bgr += srcStep, grey += dstStep) {
 *         kroiMulC_8u_C3RSfs(bgr, srcStep, weights, pWeighted, srcStep, row, 8);
 *         kroiCopy_8u_C3P3R(pWeighted, srcStep, planes, dstStep, row);
 *         kroiAdd_8u_C1IRSfs(planes[0], dstStep, planes[1], dstStep, row, 0);
 *         kroiAdd_8u_C1RSfs(planes[1], dstStep, planes[2], dstStep, grey, dstStep, row, 0);
 *     }
 */
#ifndef KRO_CONVERT_H
#define KRO_CONVERT_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The same values in another type, saturated where they don't fit.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiConvert_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16u_C3R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16u_C4R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16u_AC4R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16s_C3R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16s_C4R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u16s_AC4R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32s_C3R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32s_C4R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32s_AC4R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32f_C3R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32f_C4R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8u32f_AC4R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32s_C1R(const int8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32s_C3R(const int8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32s_C4R(const int8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32s_AC4R(const int8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32f_C1R(const int8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32f_C3R(const int8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32f_C4R(const int8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32f_AC4R(const int8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s64f_C1R(const int8_t* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u8u_C1R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u8u_C3R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u8u_C4R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u8u_AC4R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32f_C3R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32f_C4R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32f_AC4R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s8u_C1R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s8u_C3R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s8u_C4R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s8u_AC4R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32f_C1R(const int16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32f_C3R(const int16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32f_C4R(const int16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32f_AC4R(const int16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8u_C1R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8u_C3R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8u_C4R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8u_AC4R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8s_C1R(const int32_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8s_C3R(const int32_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8s_C4R(const int32_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s8s_AC4R(const int32_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);

/* The same values in another type, with any step. Negative ones become 0 in unsigned types, and 32s and 32u the nearest
 * float in the caller's rounding mode.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiConvert_8s8u_C1Rs(const int8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s16u_C1Rs(const int8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s16s_C1R(const int8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_8s32u_C1Rs(const int8_t* pSrc, int srcStep, uint32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32u_C1R(const uint16_t* pSrc, int srcStep, uint32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32s_C1R(const uint16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32s_C3R(const uint16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32s_C4R(const uint16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16u32s_AC4R(const uint16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s16u_C1Rs(const int16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32u_C1Rs(const int16_t* pSrc, int srcStep, uint32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32s_C1R(const int16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32s_C3R(const int16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32s_C4R(const int16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_16s32s_AC4R(const int16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32u32f_C1R(const uint32_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s32u_C1Rs(const int32_t* pSrc, int srcStep, uint32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiConvert_32s32f_C1R(const int32_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Floats rounded to integers by roundMode. NaN becomes the upper limit; but halves away from zero make it 0 in 16u,
 * unless the layout is AC4.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiConvert_32f8u_C1R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8u_C3R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8u_C4R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8u_AC4R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8s_C1R(const float* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8s_C3R(const float* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8s_C4R(const float* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f8s_AC4R(const float* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16u_C1R(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16u_C3R(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16u_C4R(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16u_AC4R(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16s_C1R(const float* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16s_C3R(const float* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16s_C4R(const float* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode);
StatusCode kroiConvert_32f16s_AC4R(const float* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode);

/* dst = src * 2^-scaleFactor, rounded by roundMode.
 * NaN becomes 0 or a limit of the type; which one depends on the types, roundMode and scaleFactor.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiConvert_8u8s_C1RSfs(const uint8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_16u8s_C1RSfs(const uint16_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_16u16s_C1RSfs(const uint16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_16s8s_C1RSfs(const int16_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32u8u_C1RSfs(const uint32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32u8s_C1RSfs(const uint32_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32u16u_C1RSfs(const uint32_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32u16s_C1RSfs(const uint32_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32u32s_C1RSfs(const uint32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32s16u_C1RSfs(const int32_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32s16s_C1RSfs(const int32_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f8u_C1RSfs(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f8s_C1RSfs(const float* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f16u_C1RSfs(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f16s_C1RSfs(const float* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f32u_C1RSfs(const float* pSrc, int srcStep, uint32_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f32u_C1IRSfs(float* pSrcDst, int srcDstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_32f32s_C1RSfs(const float* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_64f8u_C1RSfs(const double* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_64f8s_C1RSfs(const double* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_64f16u_C1RSfs(const double* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);
StatusCode kroiConvert_64f16s_C1RSfs(const double* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int roundMode, int scaleFactor);

/* dst = src * mVal + aVal, rounded in the caller's rounding mode. The fast form computes in single precision, also for
 * 64f results, and saturates 32s at 2147483520; the accurate form computes in double precision, and so does 64f to 64f
 * in both. NaN becomes the lower limit of an integer type. Source and destination may be the same image when their
 * elements are equally large.
 * With mVal 1 and aVal 0 the call is kroiConvert for the same types, or a copy, with that function's statuses; but not
 * with 64f. Integers in place return StatusOk at once. An aVal nearer to 0 than 2^-52 counts as 0 there: kroiAddC adds
 * it to floats that are as small.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiScaleC_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u8s_C1R(const uint8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8u64f_C1R(const uint8_t* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s8u_C1R(const int8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s_C1R(const int8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s_C1IR(int8_t* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s16u_C1R(const int8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s16s_C1R(const int8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s32s_C1R(const int8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s32f_C1R(const int8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_8s64f_C1R(const int8_t* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u8u_C1R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u8s_C1R(const uint16_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u16s_C1R(const uint16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u32s_C1R(const uint16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16u64f_C1R(const uint16_t* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s8u_C1R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s8s_C1R(const int16_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s16u_C1R(const int16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s32s_C1R(const int16_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s32f_C1R(const int16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_16s64f_C1R(const int16_t* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s8u_C1R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s8s_C1R(const int32_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s16u_C1R(const int32_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s16s_C1R(const int32_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s_C1R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s_C1IR(int32_t* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s32f_C1R(const int32_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32s64f_C1R(const int32_t* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f8u_C1R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f8s_C1R(const float* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f16u_C1R(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f16s_C1R(const float* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f32s_C1R(const float* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_32f64f_C1R(const float* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f8u_C1R(const double* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f8s_C1R(const double* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f16u_C1R(const double* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f16s_C1R(const double* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f32s_C1R(const double* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f32f_C1R(const double* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f_C1R(const double* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, double mVal, double aVal, int hint);
StatusCode kroiScaleC_64f_C1IR(double* pSrcDst, int srcDstStep, Size2D roiSize, double mVal, double aVal, int hint);

/* The range of one type stretched onto that of another: 0 and 255 in 8u stand for the limits of the other integer type,
 * or for vMin and vMax in 32f. To 8u, the accurate form is to nearest, and the fast one is one too large for 128 values
 * of the source. Floats outside vMin and vMax count as these, NaN as vMax. They are scaled in single precision, unless
 * vMax - vMin or 255 / (vMax - vMin) overflows there.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. StatusBadScaleRange: vMax is not above vMin. */
StatusCode kroiScale_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16u_C3R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16u_C4R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16u_AC4R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16s_C3R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16s_C4R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u16s_AC4R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u32s_C1R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u32s_C3R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u32s_C4R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u32s_AC4R(const uint8_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiScale_8u32f_C1R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_8u32f_C3R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_8u32f_C4R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_8u32f_AC4R(const uint8_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_16u8u_C1R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16u8u_C3R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16u8u_C4R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16u8u_AC4R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16s8u_C1R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16s8u_C3R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16s8u_C4R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_16s8u_AC4R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_32s8u_C1R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_32s8u_C3R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_32s8u_C4R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_32s8u_AC4R(const int32_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int hint);
StatusCode kroiScale_32f8u_C1R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_32f8u_C3R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_32f8u_C4R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);
StatusCode kroiScale_32f8u_AC4R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, float vMin, float vMax);

/* Channels in another order: channel i of the destination becomes channel order[i] of the source. order has an entry
 * for each channel that is written, for AC4 three; entries may repeat. From three channels to four, an entry of 3
 * writes val, and a larger one leaves that channel of the destination as it is.
 * Statuses: StatusNullPointer, StatusBadSize. StatusBadStep: a step is 0; negative ones are valid.
 * StatusBadChannelOrder: an entry names no channel. */
StatusCode kroiSwapChannels_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_8u_C3C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const int* order, uint8_t val);
StatusCode kroiSwapChannels_8u_C4C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16u_C3C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const int* order, uint16_t val);
StatusCode kroiSwapChannels_16u_C4C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_16s_C3C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int* order, int16_t val);
StatusCode kroiSwapChannels_16s_C4C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32s_C3R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32s_C4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32s_AC4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32s_C3C4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const int* order, int32_t val);
StatusCode kroiSwapChannels_32s_C4C3R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const int* order);
StatusCode kroiSwapChannels_32f_C3C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const int* order, float val);
StatusCode kroiSwapChannels_32f_C4C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const int* order);

/* From packed one-bit images (1u): a bit of 0 becomes loVal and one of 1 hiVal. Such images have eight pixels in a
 * byte, the first in the lowest bit. The bit offset says in which bit of its first byte each row begins; only its value
 * modulo 8 counts.
 * Statuses: StatusNullPointer, StatusBadStep. StatusBadSize: also when the bit offset is negative. */
StatusCode kroiBinToGray_1u8u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t loVal, uint8_t hiVal);
StatusCode kroiBinToGray_1u16u_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t loVal, uint16_t hiVal);
StatusCode kroiBinToGray_1u16s_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset, int16_t* pDst, int dstStep, Size2D roiSize, int16_t loVal, int16_t hiVal);
StatusCode kroiBinToGray_1u32f_C1R(const uint8_t* pSrc, int srcStep, int srcBitOffset, float* pDst, int dstStep, Size2D roiSize, float loVal, float hiVal);

/* To packed one-bit images, as in kroiBinToGray: pixels above the threshold set their bit, all others, also NaN, clear
 * it. Bits outside the region keep their value.
 * Statuses: StatusNullPointer, StatusBadStep. StatusBadSize: also when the bit offset is negative. */
StatusCode kroiGrayToBin_8u1u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, int dstBitOffset, Size2D roiSize, uint8_t threshold);
StatusCode kroiGrayToBin_16u1u_C1R(const uint16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, int dstBitOffset, Size2D roiSize, uint16_t threshold);
StatusCode kroiGrayToBin_16s1u_C1R(const int16_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, int dstBitOffset, Size2D roiSize, int16_t threshold);
StatusCode kroiGrayToBin_32f1u_C1R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, int dstBitOffset, Size2D roiSize, float threshold);

#ifdef __cplusplus
}
#endif
#endif
