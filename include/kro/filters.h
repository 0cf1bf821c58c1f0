/* Filters over a neighbourhood of each pixel, with borders.
 *
 * A region is its first pixel, the bytes from one row to the next, and its size in pixels. The mask of mw x mh pixels
 * lies on a pixel with (mw - 1) / 2 columns left of it and (mh - 1) / 2 rows above it, rounded down. What the masks see
 * beyond the region is made as `border` says: BorderReplicate, BorderMirror or BorderConstant. To the kind one can add
 * the sides beyond which the image goes on in memory, as far as the masks reach (BorderInMemTop and so on): pixels
 * there are read, and the border continues them. BorderInMem alone stands for all four sides.
 *
 * Filters build borders in a work buffer that the caller provides, of the size that the family's query gives for the
 * same region and mask. It may start at any address; its content does not matter before or after. */
#ifndef KRO_FILTERS_H
#define KRO_FILTERS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Box filter: every pixel becomes the mean of the pixels under the mask.
 *
 * pSrc and pDst may be the same, then dstStep serves both. borderValue is read for BorderConstant alone: one value for
 * each channel, three for AC4. AC4 leaves the destination's fourth channel as it is.
 * Integer means are rounded to nearest: halves up in 8u C3, 16u C3, C4 and AC4, 16s C4 and AC4, to even in the other
 * layouts. 8u C1 in place rounds halves up as well, except within reach of a border that is made.
 * 32f means are single-precision sums times the reciprocal of the mask's area. The sums run on from pixel to pixel, so
 * an infinity or NaN also reaches pixels to the right of the masks that hold it, and below them.
 * StatusNullPointer: a pointer is null, or borderValue is null with BorderConstant. StatusBadStep: a step is below 1.
 * StatusBadSize, StatusBadMaskSize: a width or height is below 1. StatusBadBorder: the border type is none of the above. */
StatusCode kroiFilterBoxBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint8_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint8_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint8_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint8_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const uint16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const int16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const int16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const int16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const int16_t* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const float* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const float* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const float* borderValue, uint8_t* pBuffer);
StatusCode kroiFilterBoxBorder_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, Size2D maskSize, unsigned border, const float* borderValue, uint8_t* pBuffer);

/* The work buffer's size in bytes, for dataType DataType8u, 16u, 16s or 32f and 1, 3 or 4 channels (4 for AC4).
 * StatusNullPointer: pBufferSize is null. StatusBadSize, StatusBadMaskSize: a width or height is below 1.
 * StatusUnsupportedDataType, StatusUnsupportedChannels: none of the above. StatusSizeTooLarge: the size exceeds int. */
StatusCode kroiFilterBoxBorderGetBufferSize(Size2D roiSize, Size2D maskSize, DataType dataType, int numChannels, int* pBufferSize);

#ifdef __cplusplus
}
#endif
#endif
