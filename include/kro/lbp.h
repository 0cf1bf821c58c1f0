/* Local binary patterns: codes with one bit for each neighbour of a pixel, and how two images of codes differ.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * Of borderType only the sides in memory count; beyond the other sides the nearest pixel is repeated, whatever the
 * kind. Steps are used to the byte and may be zero or negative. The destination must not overlap a source.
 * Statuses: StatusNullPointer, StatusBadSize. */
#ifndef KRO_LBP_H
#define KRO_LBP_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Which bit a neighbour gets; only the two lowest bits of a mode count. The N neighbours are numbered clockwise, and
 * the left one is the last. From bit 0 upward a code holds
 *   0: the first, then counter-clockwise     1: the first, then clockwise
 *   2: the last, then counter-clockwise      3: the last, then clockwise */
typedef int32_t LbpMode;

/* A bit is set where the neighbour is at least as large as the pixel; a NaN on either side clears it. */

/* The eight pixels around, from the upper left one on. */
StatusCode kroiLBPImageMode3x3_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, LbpMode mode, unsigned borderType);
StatusCode kroiLBPImageMode3x3_32f8u_C1R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, LbpMode mode, unsigned borderType);

/* The same with those above, right, below and left two pixels away. */
StatusCode kroiLBPImageMode5x5_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, LbpMode mode, unsigned borderType);
StatusCode kroiLBPImageMode5x5_32f8u_C1R(const float* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, LbpMode mode, unsigned borderType);

/* The sixteen pixels nearest to a circle of radius 2, from the one above the left one on. */
StatusCode kroiLBPImageMode5x5_8u16u_C1R(const uint8_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, LbpMode mode, unsigned borderType);
StatusCode kroiLBPImageMode5x5_32f16u_C1R(const float* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, LbpMode mode, unsigned borderType);

/* Compares two images of codes: the number of bits that differ between the codes of the 5x5 pixels around (x, y) in
 * pSrc1 and of those around (x + shift, y) in pSrc2, all added up.
 * shift is limited to the region's width either way. On a side in memory, pSrc2 is read as far as the shifted window
 * reaches. */
StatusCode kroiLBPImageHorizCorr_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, int shift, unsigned borderType);
StatusCode kroiLBPImageHorizCorr_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize, int shift, unsigned borderType);

#ifdef __cplusplus
}
#endif

#endif
