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
 * layouts. 8u C1 in place rounds halves up as well: everywhere if all sides are readable, else where the mask stays
 * within a region of at least twice its width and height.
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

/* ---- General linear filter: every pixel becomes the sum of the pixels under a kernel, each times its tap.
 *
 * The kernel of kw x kh taps, row by row from the top left, lies on a pixel with (kw - 1) / 2 columns left of it and
 * (kh - 1) / 2 rows above it, rounded down. It is not turned: the first tap meets the top left pixel. A call of
 * kroiFilterBorderGetSize tells how much memory the filter needs, an Init function builds the record, and then any
 * number of calls, also at the same time, may use it, each with a buffer of its own. The record stays where it was
 * built. */

/* Bytes for the record and for the work buffer. kernelType is the type of the kernel's taps: DataType16s, DataType32f
 * or, for 64f images alone, DataType64f. The buffer also serves every smaller region.
 * StatusBadSize: a width or height is below 1. StatusUnsupportedDataType: there is no such filter. StatusBadChannel:
 * not 1 to 4 channels, or not 1 with 64f. StatusNullPointer. StatusSizeTooLarge: 2^31 bytes or more; the buffer size is
 * then 0. */
StatusCode kroiFilterBorderGetSize(Size2D kernelSize, Size2D dstRoiSize, DataType dataType, DataType kernelType, int numChannels, int* pSpecSize, int* pBufferSize);

/* Build the record. The taps of a 16s kernel are divided by `divisor`, which may be negative; dataType is that of the
 * image. Integer results are rounded as roundMode says: RoundZero, RoundNear or RoundFinancial. With 16s kernels
 * RoundAccurate can be added. Without it, some results are rounded faster and less strictly: one-row and one-column
 * kernels in the caller's rounding mode, and RoundZero with a divisor that is a power of two to nearest, away from the
 * region's sides.
 * StatusNullPointer. StatusBadSize: the kernel's width or height is below 1. StatusUnsupportedDataType: 16s kernels
 * serve 8u, 16s and 16u images, 32f kernels also 32f ones, 64f kernels 64f images alone. StatusBadChannel: not 1 to 4
 * channels, or not 1 with 64f. StatusBadRoundMode: no such mode, or not RoundNear with 64f. StatusZeroKernelDivisor.
 * WarningAccurateIgnored: RoundAccurate has no effect here. */
StatusCode kroiFilterBorderInit_16s(const int16_t* pKernel, Size2D kernelSize, int divisor, DataType dataType, int numChannels, int roundMode, uint8_t* pSpec);
StatusCode kroiFilterBorderInit_32f(const float* pKernel, Size2D kernelSize, DataType dataType, int numChannels, int roundMode, uint8_t* pSpec);
StatusCode kroiFilterBorderInit_64f(const double* pKernel, Size2D kernelSize, DataType dataType, int numChannels, int roundMode, uint8_t* pSpec);

/* Adds an offset to every result of an 8u or 16u filter, and with HintAccurate adds RoundAccurate to the round mode;
 * any other hint takes it away. StatusNullPointer. StatusUnsupportedMode: an offset for 16s, 32f or 64f images. */
StatusCode kroiFilterBorderSetMode(HintAlgorithm hint, int offset, uint8_t* pSpec);

/* Filter a region. borderValue, one value for each channel, is read for BorderConstant alone. Source and destination
 * must not overlap.
 * StatusNullPointer: a pointer is null, or borderValue is null with BorderConstant. StatusBadSize: a width or height is
 * below 1. StatusBadStep: srcStep is below 1, or dstStep below a row's bytes. StatusBadBorder: the border type is none
 * of the above. StatusRecordMismatch: the record was built for images of another type. */
StatusCode kroiFilterBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const uint8_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const uint8_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const uint8_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const int16_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const int16_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const int16_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const uint16_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const uint16_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const uint16_t* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const float* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const float* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const float* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBorder_64f_C1R(const double* pSrc, int srcStep, double* pDst, int dstStep, Size2D dstRoiSize, unsigned border, const double* borderValue, const uint8_t* pSpec, uint8_t* pBuffer);

/* ---- 64f filters that make no borders: the pixels that a window reaches around the region are read from memory. */

/* Convolution: every pixel becomes the sum of kernel[j][i] times the pixel (anchor.x - i, anchor.y - j) away. The
 * anchor may lie outside the kernel. The buffer has the size that the query gives for the kernel and the region's
 * width. StatusNullPointer; a null buffer is found last. StatusBadSize: a width or height is below 1. StatusBadStep:
 * srcStep is below the bytes of width + kw - 1 pixels, or dstStep below a row's. StatusSizeTooLarge: 2^31 or more. */
StatusCode kroiFilterGetBufSize_64f_C1R(Size2D kernelSize, int roiWidth, int* pSize);
StatusCode kroiFilter_64f_C1R(const double* pSrc, int srcStep, double* pDst, int dstStep, Size2D dstRoiSize, const double* pKernel, Size2D kernelSize, Point2D anchor, uint8_t* pBuffer);

/* Mean of the pixels under a mask, whose pixel `anchor` lies on the result's. The sums run on from pixel to pixel, so
 * an infinity or NaN also reaches pixels to the right of the masks that hold it, and below them.
 * StatusNullPointer. StatusBadSize: a width or height, also of the mask, is below 1. StatusBadStep: as above. */
StatusCode kroiFilterBox_64f_C1R(const double* pSrc, int srcStep, double* pDst, int dstStep, Size2D dstRoiSize, Size2D maskSize, Point2D anchor);

#ifdef __cplusplus
}
#endif
#endif
