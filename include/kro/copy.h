/* Images copied, filled and taken apart: only bits move, whatever the elements hold.
 * kro/types.h explains names, arguments and the common statuses. */
#ifndef KRO_COPY_H
#define KRO_COPY_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Copies a region.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C1R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C3R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_AC4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Copies a region, with 64-bit steps and sizes.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_8u_AC4R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16u_AC4R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_16s_AC4R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32s_C1R_L(const int32_t* pSrc, int64_t srcStep, int32_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32s_C3R_L(const int32_t* pSrc, int64_t srcStep, int32_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32s_C4R_L(const int32_t* pSrc, int64_t srcStep, int32_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32s_AC4R_L(const int32_t* pSrc, int64_t srcStep, int32_t* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32f_C1R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32f_C3R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32f_C4R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Size2DL roiSize);
StatusCode kroiCopy_32f_AC4R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Size2DL roiSize);

/* Copies one channel into a channel of an image with as many channels; the others are never written. The pointers lead
 * to the channel's element in the first pixel. It may be another one in the destination than in the source, and both
 * may be channels of one image.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C3CR(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C4CR(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C3CR(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C4CR(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C3CR(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C4CR(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C3CR(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C4CR(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C3CR(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C4CR(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Takes one channel out of three or four. pSrc leads to the channel's element in the first pixel.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C3C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C4C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C3C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C4C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C3C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C4C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C3C1R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C4C1R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C3C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C4C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Puts one channel into three or four. The others keep their values: kroiCopy_8u_C1C3R may store them back, so threads
 * must not fill the channels of one image with it at the same time, and all other forms never write them. pDst leads to
 * the channel's element in the first pixel.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C1C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C1C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C1C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C1C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C1C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C1C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C1C3R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C1C4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C1C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C1C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Drops the fourth channel, or leaves room for it: the destination's fourth channel keeps its value.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_AC4C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C3AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_AC4C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C3AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_AC4C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C3AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_AC4C3R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C3AC4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_AC4C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C3AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Takes an image apart into planes of one channel each. pDst has a pointer to each plane; all have the same step.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C3P3R(const uint8_t* pSrc, int srcStep, uint8_t* const pDst[3], int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_C4P4R(const uint8_t* pSrc, int srcStep, uint8_t* const pDst[4], int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C3P3R(const uint16_t* pSrc, int srcStep, uint16_t* const pDst[3], int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_C4P4R(const uint16_t* pSrc, int srcStep, uint16_t* const pDst[4], int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C3P3R(const int16_t* pSrc, int srcStep, int16_t* const pDst[3], int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_C4P4R(const int16_t* pSrc, int srcStep, int16_t* const pDst[4], int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C3P3R(const int32_t* pSrc, int srcStep, int32_t* const pDst[3], int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_C4P4R(const int32_t* pSrc, int srcStep, int32_t* const pDst[4], int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C3P3R(const float* pSrc, int srcStep, float* const pDst[3], int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_C4P4R(const float* pSrc, int srcStep, float* const pDst[4], int dstStep, Size2D roiSize);

/* Puts planes together as channels. pSrc has a pointer to each plane; all have the same step.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_P3C3R(const uint8_t* const pSrc[3], int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_8u_P4C4R(const uint8_t* const pSrc[4], int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_P3C3R(const uint16_t* const pSrc[3], int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16u_P4C4R(const uint16_t* const pSrc[4], int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_P3C3R(const int16_t* const pSrc[3], int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_16s_P4C4R(const int16_t* const pSrc[4], int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_P3C3R(const int32_t* const pSrc[3], int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32s_P4C4R(const int32_t* const pSrc[4], int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_P3C3R(const float* const pSrc[3], int srcStep, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiCopy_32f_P4C4R(const float* const pSrc[4], int srcStep, float* pDst, int dstStep, Size2D roiSize);

/* Makes an image of three or four equal channels.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiDup_8u_C1C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiDup_8u_C1C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);

/* Copies the pixels whose mask byte is not 0; the others keep their values, and may be stored back. The mask has one
 * byte for each pixel.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopy_8u_C1MR(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_8u_C3MR(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_8u_C4MR(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_8u_AC4MR(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16u_C1MR(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16u_C3MR(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16u_C4MR(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16u_AC4MR(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16s_C1MR(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16s_C3MR(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16s_C4MR(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_16s_AC4MR(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32s_C1MR(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32s_C3MR(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32s_C4MR(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32s_AC4MR(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32f_C1MR(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32f_C3MR(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32f_C4MR(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiCopy_32f_AC4MR(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);

/* How a managed copy uses the memory. Flags may be joined. */
typedef enum CopyManagedFlags {
    CopyCached = 0,
    CopyStreamStores = 1,      /* the destination bypasses the caches */
    CopyStreamLoads = 2        /* the source is read with streaming loads */
} CopyManagedFlags;

/* Copies a region the way that flags say: CopyManagedFlags, whose other bits mean nothing. The result is the same.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiCopyManaged_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, int flags);

/* Fills a region with one pixel.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiSet_8u_C1R(uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_8u_C3R(const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_8u_C4R(const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_8u_AC4R(const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16u_C1R(uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16u_C3R(const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16u_C4R(const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16u_AC4R(const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16s_C1R(int16_t value, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16s_C3R(const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16s_C4R(const int16_t value[4], int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16s_AC4R(const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32s_C1R(int32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32s_C3R(const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32s_C4R(const int32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32s_AC4R(const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32f_C1R(float value, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32f_C3R(const float value[3], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32f_C4R(const float value[4], float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32f_AC4R(const float value[3], float* pDst, int dstStep, Size2D roiSize);

/* Fills one channel of three or four; the others are never written. pDst leads to the channel's element in the first
 * pixel.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiSet_8u_C3CR(uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_8u_C4CR(uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16u_C3CR(uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16u_C4CR(uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16s_C3CR(int16_t value, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_16s_C4CR(int16_t value, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32s_C3CR(int32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32s_C4CR(int32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32f_C3CR(float value, float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiSet_32f_C4CR(float value, float* pDst, int dstStep, Size2D roiSize);

/* Fills the pixels whose mask byte is not 0; the others keep their values, and may be stored back. The mask has one
 * byte for each pixel.
 * Statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiSet_8u_C1MR(uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_8u_C3MR(const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_8u_C4MR(const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_8u_AC4MR(const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16u_C1MR(uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16u_C3MR(const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16u_C4MR(const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16u_AC4MR(const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16s_C1MR(int16_t value, int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16s_C3MR(const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16s_C4MR(const int16_t value[4], int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_16s_AC4MR(const int16_t value[3], int16_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32s_C1MR(int32_t value, int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32s_C3MR(const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32s_C4MR(const int32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32s_AC4MR(const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32f_C1MR(float value, float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32f_C3MR(const float value[3], float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32f_C4MR(const float value[4], float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);
StatusCode kroiSet_32f_AC4MR(const float value[3], float* pDst, int dstStep, Size2D roiSize, const uint8_t* pMask, int maskStep);

#ifdef __cplusplus
}
#endif

#endif
