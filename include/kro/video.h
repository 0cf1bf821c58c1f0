/* For video frames and their codecs: decimation by fixed ratios, deinterlacing and the zigzag order of 8x8 blocks.
 * kro/types.h explains names, arguments and the common statuses. Source and destination must not overlap. */
#ifndef KRO_VIDEO_H
#define KRO_VIDEO_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef enum DecimateFraction {
    Decimate1by2 = 0, Decimate3by5 = 1, Decimate2by3 = 2, Decimate7by10 = 3, Decimate3by4 = 4
} DecimateFraction;

/* Makes the rows or the columns shorter, through a fixed low-pass filter: every whole group of `denominator` pixels
 * gives `numerator` of them, rounded half up. In that direction, pixels before the first group and behind the last are
 * read: 4 and 4 for 1/2, 4 and 3 for 3/5, otherwise 3 and 3. With 3/5 the picture moves by a sixth of a source pixel,
 * to the right or down.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize, StatusBadFraction. */
StatusCode kroiDecimateFilterRow_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, DecimateFraction fraction);
StatusCode kroiDecimateFilterColumn_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, DecimateFraction fraction);

/* Copies the even rows and rebuilds the odd ones: four even rows are mixed by 1 7 7 1, the detail of three odd rows,
 * -4 8 -4, is added, and the sum is divided by 16, halves up. Where that detail is below the threshold in magnitude,
 * the result stays between the pixels above and below: take 65535 for moving scenes, and 0 for nearly still ones. Any
 * threshold loses detail of single rows: 0, 255, 0, 255 all become 0. What stands still needs no call. Nothing outside
 * the region is read.
 * Statuses: StatusNullPointer. StatusBadSize: the width is below 1, or the height odd or below 8. */
StatusCode kroiDeinterlaceFilterCAVT_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, uint16_t threshold, Size2D roiSize);

/* 64 values from row by row into the zigzag order of JPEG (Fwd), and back (Inv). Status: StatusNullPointer. */
StatusCode kroiZigzagFwd8x8_16s_C1(const int16_t* pSrc, int16_t* pDst);
StatusCode kroiZigzagInv8x8_16s_C1(const int16_t* pSrc, int16_t* pDst);

#ifdef __cplusplus
}
#endif

#endif
