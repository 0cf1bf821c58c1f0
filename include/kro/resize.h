/* Resizing: nearest neighbours, linear, cubic and Lanczos interpolation, and a filter that smooths what it shrinks.
 * kro/types.h explains names, arguments and the common statuses. Interpolation skips pixels when it shrinks much;
 * kro/resize_smooth.h has methods that do not. Premultiply images with alpha (kro/composition.h), or edges get dark.
 *
 * A record holds the tables for one pair of sizes and one interpolation, and serves any number of calls:
 *
 *     const Point2D origin = {0, 0};
 *     int specSize, initSize, bufferSize;
 *     kroiResizeGetSize_8u(srcSize, dstSize, InterCubicBC, 0, &specSize, &initSize);
 *     ResizeSpec* pSpec = malloc(specSize);
 *     uint8_t* pInitBuf = malloc(initSize);
 *     kroiResizeCubicInit_8u(srcSize, dstSize, 0.0f, 0.5f, pSpec, pInitBuf);
 *     kroiResizeGetBufferSize_8u(pSpec, dstSize, 3, &bufferSize);
 *     uint8_t* pBuffer = malloc(bufferSize);
 *     kroiResizeCubic_8u_C3R(pSrc, srcStep, pDst, dstStep, origin, dstSize, BorderReplicate, NULL, pSpec, pBuffer);
 *
 * Positions. The centre of destination pixel i lies at (i + 0.5) * source length / destination length - 0.5 in the
 * source, along each axis. Rows are filtered first, then columns. Taps of weight 0 count as well: a NaN spoils every
 * pixel that has a tap on it, also in the rows around it where the height stays the same.
 *
 * Tiles. A call computes the tile of dstSize at dstOffset in the record's destination; what reaches beyond that is cut
 * off. pDst points at the tile's first pixel, pSrc at the source pixel that kroiResizeGetSrcOffset tells: the first one
 * for the offset (0, 0). Tiles have the pixels that one call would give, and may run in several threads on one record.
 * Exceptions are cubic, Lanczos and antialiasing sums of one channel in floating point, whose order depends on the
 * tile's width: floats can differ in their last bits, and integers, above all those of 16 bits, by one. `border` is the
 * same for all tiles: it speaks of the sides of the whole source, and within those a tile reads the pixels around it.
 * With the record and the buffer from above, this makes the lower half alone:
 *
 *     const Point2D at = {0, dstSize.height / 2};
 *     const Size2D tileSize = {dstSize.width, dstSize.height - at.y};
 *     Point2D from;
 *     kroiResizeGetSrcOffset_8u(pSpec, at, &from);
 *     kroiResizeCubic_8u_C3R(pSrc + from.y * srcStep + 3 * from.x, srcStep, pDst + at.y * dstStep + 3 * at.x, dstStep,
 *                            at, tileSize, BorderReplicate, NULL, pSpec, pBuffer);
 *
 * Records of the _L functions serve only those, and the others only the others. _L sides must be below 2^25. */
#ifndef KRO_RESIZE_H
#define KRO_RESIZE_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct ResizeSpec ResizeSpec;

/* How many pixels beyond each side of a source region the taps may reach. */
typedef struct BorderSize { uint32_t borderLeft, borderTop, borderRight, borderBottom; } BorderSize;

/* The bytes of a record and of its initialiser's buffer. `interpolation` is InterNearest, InterLinear, InterCubicBC,
 * InterLanczos or InterSuper; `antialiasing` is not 0 for the records of the antialiasing initialisers.
 * Statuses: StatusNullPointer. WarningNothingDone: a side is 0, and so are the answers. StatusBadSize: a side is
 * negative, a source side is below 2 (linear) or 4 (cubic, Lanczos), or super-sampling would enlarge.
 * StatusBadInterpolation. StatusUnsupportedDataType (_L): not 8u, 16u, 16s, 32f or, for linear, 64f.
 * StatusUnsupportedMode: the interpolation is 0 or does not exist for 64f. StatusSizeTooLarge.
 * WarningAntialiasingIgnored: nearest and super-sampling have none. */
StatusCode kroiResizeGetSize_8u(Size2D srcSize, Size2D dstSize, int interpolation, uint32_t antialiasing, int* pSpecSize, int* pInitBufSize);
StatusCode kroiResizeGetSize_16u(Size2D srcSize, Size2D dstSize, int interpolation, uint32_t antialiasing, int* pSpecSize, int* pInitBufSize);
StatusCode kroiResizeGetSize_16s(Size2D srcSize, Size2D dstSize, int interpolation, uint32_t antialiasing, int* pSpecSize, int* pInitBufSize);
StatusCode kroiResizeGetSize_32f(Size2D srcSize, Size2D dstSize, int interpolation, uint32_t antialiasing, int* pSpecSize, int* pInitBufSize);
StatusCode kroiResizeGetSize_64f(Size2D srcSize, Size2D dstSize, int interpolation, uint32_t antialiasing, int* pSpecSize, int* pInitBufSize);
StatusCode kroiResizeGetSize_L(Size2DL srcSize, Size2DL dstSize, int dataType, int interpolation, uint32_t antialiasing, int64_t* pSpecSize, int64_t* pInitBufSize);

/* Initialisers. Linear records for 8u are fast unless the hint is HintAccurate; cubic and Lanczos records are accurate
 * unless it is HintFast. Accurate records serve 8u, 16u, 16s and 32f alike, fast ones only 8u, and 64f has its own.
 * valueB and valueC choose the cubic: (0, 0.5) is Catmull-Rom, (1, 0) the B-spline. numLobes is 2 or 3.
 * pInitBuf must stay valid for as long as the record's mode may be changed.
 * Statuses: StatusNullPointer. WarningNothingDone: a side is 0, and no record is built. StatusBadSize: a side is
 * negative, or a source side is below the number of taps: 2 (linear), 4 (cubic) or 2 * numLobes.
 * StatusUnsupportedMode: numLobes. StatusUnsupportedDataType and StatusSizeTooLarge (_L). */
StatusCode kroiResizeNearestInit_8u(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeNearestInit_16u(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeNearestInit_16s(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeNearestInit_32f(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeNearestInit_L(Size2DL srcSize, Size2DL dstSize, int dataType, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_8u(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_16u(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_16s(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_32f(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_64f(Size2D srcSize, Size2D dstSize, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_L(Size2DL srcSize, Size2DL dstSize, int dataType, ResizeSpec* pSpec);
StatusCode kroiResizeLinearInit_8u_L(Size2DL srcSize, Size2DL dstSize, int hint, ResizeSpec* pSpec);
StatusCode kroiResizeCubicInit_8u(Size2D srcSize, Size2D dstSize, float valueB, float valueC, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeCubicInit_16u(Size2D srcSize, Size2D dstSize, float valueB, float valueC, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeCubicInit_16s(Size2D srcSize, Size2D dstSize, float valueB, float valueC, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeCubicInit_32f(Size2D srcSize, Size2D dstSize, float valueB, float valueC, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeCubicInit_L(Size2DL srcSize, Size2DL dstSize, int dataType, float valueB, float valueC, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeCubicInit_8u_L(Size2DL srcSize, Size2DL dstSize, int hint, float valueB, float valueC, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeLanczosInit_8u(Size2D srcSize, Size2D dstSize, uint32_t numLobes, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeLanczosInit_16u(Size2D srcSize, Size2D dstSize, uint32_t numLobes, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeLanczosInit_16s(Size2D srcSize, Size2D dstSize, uint32_t numLobes, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeLanczosInit_32f(Size2D srcSize, Size2D dstSize, uint32_t numLobes, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeLanczosInit_L(Size2DL srcSize, Size2DL dstSize, int dataType, uint32_t numLobes, ResizeSpec* pSpec, uint8_t* pInitBuf);
StatusCode kroiResizeLanczosInit_8u_L(Size2DL srcSize, Size2DL dstSize, uint32_t numLobes, int hint, ResizeSpec* pSpec, uint8_t* pInitBuf);

/* Rebuilds a linear, cubic or Lanczos record for 8u with fixed-point (HintFast) or floating-point weights
 * (HintAccurate). No other call may use the record meanwhile. Asking for the mode that a record has changes nothing.
 * Statuses: StatusNullPointer. StatusUnsupportedMode: another hint, a record without that mode, or antialiasing. */
StatusCode kroiResizeSetMode(int hint, ResizeSpec* pSpec);

/* The bytes of pBuffer for tiles up to dstSize.
 * Statuses: StatusNullPointer. WarningNothingDone: a side is 0, and so is the answer. StatusRecordMismatch.
 * StatusUnsupportedChannels: not 1, 3 or 4. StatusBadSize. StatusSizeTooLarge.
 * WarningRegionReduced: dstSize is larger than the record's destination, and the answer is for that. */
StatusCode kroiResizeGetBufferSize_8u(const ResizeSpec* pSpec, Size2D dstSize, uint32_t numChannels, int* pBufSize);
StatusCode kroiResizeGetBufferSize_16u(const ResizeSpec* pSpec, Size2D dstSize, uint32_t numChannels, int* pBufSize);
StatusCode kroiResizeGetBufferSize_16s(const ResizeSpec* pSpec, Size2D dstSize, uint32_t numChannels, int* pBufSize);
StatusCode kroiResizeGetBufferSize_32f(const ResizeSpec* pSpec, Size2D dstSize, uint32_t numChannels, int* pBufSize);
StatusCode kroiResizeGetBufferSize_64f(const ResizeSpec* pSpec, Size2D dstSize, uint32_t numChannels, int* pBufSize);
StatusCode kroiResizeGetBufferSize_L(const ResizeSpec* pSpec, Size2DL dstSize, uint32_t numChannels, int64_t* pBufSize);

/* What a tile reads: the source pixel that pSrc must point at, the region from there on, and the border around it.
 * Ask in the rounding mode that the call will run in: the pixel can depend on it. Where an image is enlarged, a tile of
 * few pixels can have an empty region, of width or height 0. It reads only the border around that place; at the
 * source's left and top edges, BorderMirror takes it one pixel further.
 * Statuses: StatusNullPointer, StatusBadSize, StatusRecordMismatch. StatusOutOfRange: the offset is not in the
 * destination. WarningRegionReduced: dstRoiSize is larger than the destination. */
StatusCode kroiResizeGetSrcOffset_8u(const ResizeSpec* pSpec, Point2D dstOffset, Point2D* pSrcOffset);
StatusCode kroiResizeGetSrcOffset_16u(const ResizeSpec* pSpec, Point2D dstOffset, Point2D* pSrcOffset);
StatusCode kroiResizeGetSrcOffset_16s(const ResizeSpec* pSpec, Point2D dstOffset, Point2D* pSrcOffset);
StatusCode kroiResizeGetSrcOffset_32f(const ResizeSpec* pSpec, Point2D dstOffset, Point2D* pSrcOffset);
StatusCode kroiResizeGetSrcOffset_64f(const ResizeSpec* pSpec, Point2D dstOffset, Point2D* pSrcOffset);
StatusCode kroiResizeGetSrcOffset_L(const ResizeSpec* pSpec, Point2DL dstOffset, Point2DL* pSrcOffset);
StatusCode kroiResizeGetSrcRoi_8u(const ResizeSpec* pSpec, Point2D dstRoiOffset, Size2D dstRoiSize, Point2D* pSrcOffset, Size2D* pSrcSize);
StatusCode kroiResizeGetSrcRoi_16u(const ResizeSpec* pSpec, Point2D dstRoiOffset, Size2D dstRoiSize, Point2D* pSrcOffset, Size2D* pSrcSize);
StatusCode kroiResizeGetSrcRoi_16s(const ResizeSpec* pSpec, Point2D dstRoiOffset, Size2D dstRoiSize, Point2D* pSrcOffset, Size2D* pSrcSize);
StatusCode kroiResizeGetSrcRoi_32f(const ResizeSpec* pSpec, Point2D dstRoiOffset, Size2D dstRoiSize, Point2D* pSrcOffset, Size2D* pSrcSize);
StatusCode kroiResizeGetSrcRoi_64f(const ResizeSpec* pSpec, Point2D dstRoiOffset, Size2D dstRoiSize, Point2D* pSrcOffset, Size2D* pSrcSize);
StatusCode kroiResizeGetSrcRoi_L(const ResizeSpec* pSpec, Point2DL dstRoiOffset, Size2DL dstRoiSize, Point2DL* pSrcOffset, Size2DL* pSrcSize);
StatusCode kroiResizeGetBorderSize_8u(const ResizeSpec* pSpec, BorderSize* pBorderSize);
StatusCode kroiResizeGetBorderSize_16u(const ResizeSpec* pSpec, BorderSize* pBorderSize);
StatusCode kroiResizeGetBorderSize_16s(const ResizeSpec* pSpec, BorderSize* pBorderSize);
StatusCode kroiResizeGetBorderSize_32f(const ResizeSpec* pSpec, BorderSize* pBorderSize);
StatusCode kroiResizeGetBorderSize_64f(const ResizeSpec* pSpec, BorderSize* pBorderSize);
StatusCode kroiResizeGetBorderSize_L(const ResizeSpec* pSpec, BorderSize* pBorderSize);

/* Nearest neighbour: every pixel is a copy of the one that holds its centre; between two, of the first.
 * Statuses, also of the interpolations below: StatusNullPointer. WarningNothingDone: a side of the tile is 0.
 * StatusRecordMismatch: the record is of another interpolation or interface, or has no weights for this type.
 * StatusBadSize: a side is negative. StatusBadStep: a step is no multiple of the element size; any other is taken.
 * StatusOutOfRange: the offset is not in the destination. StatusUnsupportedMode: the record is for antialiasing.
 * WarningRegionReduced: dstSize is larger than the destination. */
StatusCode kroiResizeNearest_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_32f_C1R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_32f_C3R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeNearest_32f_C4R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, const ResizeSpec* pSpec, uint8_t* pBuffer);

/* Linear interpolation of 2 x 2 pixels. `border` says what taps see beyond the whole source: BorderReplicate,
 * BorderMirror or BorderMirrorRepeat, with any sides in memory. _L functions do not mirror. pBorderValue is not read.
 * Accurate records compute in single precision (64f in double), and round integers in the caller's mode. Fast records
 * have weights of 14 bits and round halves up; pixels with a tap in the border are rounded apart: they can be one off.
 * Statuses: StatusBadBorder, then those of nearest neighbours. */
StatusCode kroiResizeLinear_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_64f_C1R(const double* pSrc, int srcStep, double* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const double* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_64f_C3R(const double* pSrc, int srcStep, double* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const double* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_64f_C4R(const double* pSrc, int srcStep, double* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const double* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_32f_C1R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_32f_C3R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_32f_C4R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_64f_C1R_L(const double* pSrc, int64_t srcStep, double* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const double* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_64f_C3R_L(const double* pSrc, int64_t srcStep, double* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const double* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLinear_64f_C4R_L(const double* pSrc, int64_t srcStep, double* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const double* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);

/* Cubic interpolation of 4 x 4 pixels. Borders, rounding and statuses are those of linear interpolation. Results can
 * overshoot their taps: integers saturate, floats do not. */
StatusCode kroiResizeCubic_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_32f_C1R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_32f_C3R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeCubic_32f_C4R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);

/* Lanczos interpolation of 4 x 4 or 6 x 6 pixels: as cubic interpolation, but no border mirrors. Weights come from a
 * table, which can put 16u 8 levels off; kroiResizeAntialiasing has exact ones, and enlarges, too. */
StatusCode kroiResizeLanczos_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstOffset, Size2D dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint8_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, uint16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const uint16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, int16_t* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const int16_t* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_32f_C1R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_32f_C3R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiResizeLanczos_32f_C4R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Point2DL dstOffset, Size2DL dstSize, unsigned border, const float* pBorderValue, const ResizeSpec* pSpec, uint8_t* pBuffer);

/* The resize filter: a windowed sinc of three lobes, which widens along an axis that shrinks, so that nothing aliases
 * down to about a 900th. Beyond that most of its integer weights are 0, and it skips pixels: shrink in two steps, or
 * with kroiResizeSuper. Edges are replicated. Columns are filtered first, then rows. Each pass has integer weights,
 * rounds halves up and saturates: where hard edges meet, that can change results by 60 levels.
 *
 *     int specSize;
 *     kroiResizeFilterGetSize_8u_C1R(srcSize, dstSize, ResizeFilterLanczos, &specSize);
 *     ResizeFilterSpec* pSpec = malloc(specSize);
 *     kroiResizeFilterInit_8u_C1R(pSpec, srcSize, dstSize, ResizeFilterLanczos);
 *     kroiResizeFilter_8u_C1R(pSrc, srcStep, srcSize, pDst, dstStep, dstSize, pSpec);
 *
 * The record holds the work buffer too, so it serves one call at a time. Calls take the sizes of the record; smaller
 * ones are resized by the record's ratios all the same. Source and destination may overlap.
 * Statuses: StatusNullPointer, StatusBadStep. StatusBadSize: a side is below 1, or larger than the record's.
 * StatusUnsupportedMode: `filter` is no ResizeFilterKind. StatusSizeTooLarge. StatusRecordMismatch. */
typedef enum ResizeFilterKind { ResizeFilterHann = 0, ResizeFilterLanczos = 1 } ResizeFilterKind;
typedef struct ResizeFilterSpec ResizeFilterSpec;
StatusCode kroiResizeFilterGetSize_8u_C1R(Size2D srcSize, Size2D dstSize, int filter, int* pSize);
StatusCode kroiResizeFilterInit_8u_C1R(ResizeFilterSpec* pSpec, Size2D srcSize, Size2D dstSize, int filter);
StatusCode kroiResizeFilter_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D srcSize, uint8_t* pDst, int dstStep, Size2D dstSize, ResizeFilterSpec* pSpec);

#ifdef __cplusplus
}
#endif

#endif
