/* Perspective warps: an image as it is seen from another point.
 * kro/types.h explains names, arguments and the common statuses; kro/warp.h explains records, coordinates and borders,
 * and has the initialisers that take two quadrangles in place of coefficients.
 *
 * This straightens a photographed page, so that it fills the destination. Corners begin at the top left:
 *
 *     const Rect2D page = {0, 0, dstSize.width, dstSize.height}, all = kroiWarpGetRectInfinite();
 *     const double corners[4][2] = {{31, 12}, {140, 25}, {152, 130}, {9, 118}};      // in the photo, clockwise
 *     const Point2D origin = {0, 0};
 *     double c[3][3];
 *     int specSize, initSize, bufferSize;
 *     kroiGetPerspectiveTransform(page, corners, c);      // kro/warp_coefficients.h
 *     kroiWarpPerspectiveGetSize(srcSize, all, dstSize, DataType8u, c, InterLinear, WarpBackward, BorderReplicate,
 *                                &specSize, &initSize);
 *     WarpSpec* pSpec = malloc(specSize);
 *     kroiWarpPerspectiveLinearInit(srcSize, all, dstSize, DataType8u, c, WarpBackward, 3, BorderReplicate, NULL, 0,
 *                                   pSpec);
 *     kroiWarpGetBufferSize(pSpec, dstSize, &bufferSize);
 *     uint8_t* pBuffer = malloc(bufferSize);
 *     kroiWarpPerspectiveLinear_8u_C3R(pSrc, srcStep, pDst, dstStep, origin, dstSize, pSpec, pBuffer);
 *
 * If the page shrinks much, shrink the photo first, as kro/warp.h tells, or thin strokes get lost.
 *
 * To put an image into perspective instead, take the rectangle of the source and the places where its corners go, and
 * warp with WarpForward.
 *
 * The coefficients c map (x, y) to ((c[0][0] x + c[0][1] y + c[0][2]) / w, (c[1][0] x + c[1][1] y + c[1][2]) / w),
 * where w is c[2][0] x + c[2][1] y + c[2][2]. Points where w is 0 are mapped to infinity: they are the horizon of their
 * image, and the other image has one too.
 *
 * srcRoi is the part of the source that is warped, in the coordinates of the whole source; taps beside it are read from
 * the image. Borders surround the source only if srcRoi is kroiWarpGetRectInfinite(). With any other rectangle, only
 * the pixels mapped into it are written whatever the kind; the cubic then still takes a constant for taps beyond the
 * image. */
#ifndef KRO_PERSPECTIVE_H
#define KRO_PERSPECTIVE_H

#include <kro/warp.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The srcRoi that stands for the whole source with its border: x and y are -2^30, width and height 2^31 - 1. */
Rect2D kroiWarpGetRectInfinite(void);

/* The sizes in bytes of a perspective warp's record and of the cubic initialiser's buffer. The record's depends on the
 * coefficients: ask again whenever they change. dataType is DataType8u, DataType16u, DataType16s or DataType32f;
 * interpolation is InterNearest, InterLinear or InterCubicBC.
 * Statuses: StatusBadBorder, StatusNullPointer. StatusBadSize: also a source one pixel wide or high, and a record that
 * no int measures. StatusBadRect: srcRoi is empty or does not begin in the source. StatusUnsupportedDataType,
 * StatusBadInterpolation, StatusBadDirection.
 * StatusBadCoefficients: the transform is singular or not finite, or c[2][2] is 0; srcRoi is mapped to a line; a
 * horizon crosses the destination with BorderReplicate; horizons cross both images; or one crosses the source, which
 * misses the destination. If c[2][2] is 0, try the inverse in the other direction. For a bird's-eye view with its
 * surroundings, take BorderUntouched and a srcRoi that begins just below the horizon.
 * WarningNoOverlap: the source misses the destination; the sizes are valid. */
StatusCode kroiWarpPerspectiveGetSize(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3], int interpolation, int direction, int borderType, int* pSpecSize, int* pInitBufSize);

/* Builds the record of a perspective warp, for 1, 3 or 4 channels. The other arguments are those of the affine
 * initialisers.
 * Statuses: those of the query. StatusUnsupportedChannels. StatusUnsupportedMode: smoothEdge with BorderReplicate or
 * BorderConstant. WarningRegionReduced: srcRoi was cut to the source; the cubic tells only with exactly BorderInMem.
 * After WarningNoOverlap the record is valid, and warps with it write nothing; for nearest with the infinite rectangle,
 * only the query and the warps give that warning. After StatusBadCoefficients there may be no record, also where a good
 * one stood: the query refuses the same coefficients and leaves it alone. */
StatusCode kroiWarpPerspectiveNearestInit(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3], int direction, int numChannels, int borderType, const double* pBorderValue, int smoothEdge, WarpSpec* pSpec);
StatusCode kroiWarpPerspectiveLinearInit(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3], int direction, int numChannels, int borderType, const double* pBorderValue, int smoothEdge, WarpSpec* pSpec);
StatusCode kroiWarpPerspectiveCubicInit(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3], int direction, int numChannels, double valueB, double valueC, int borderType, const double* pBorderValue, int smoothEdge, WarpSpec* pSpec, uint8_t* pInitBuf);

/* The perspective warps. pSrc is the first pixel of srcRoi, or of the source if that is infinite or the record is made
 * from quadrangles. pDst is the first pixel of the region, which lies at dstRoiOffset in the destination. Positions are
 * running sums from the region's corner, so a tile can differ from the whole image by their rounding. The record of an
 * affine warp gives that warp.
 * Statuses: StatusNullPointer. StatusBadSize: a negative side. WarningNothingDone: a side of 0. StatusRecordMismatch:
 * the record is not for this function. StatusBadStep: a step is no multiple of the element size; it may be 0 or
 * negative. StatusOutOfRange: the offset is outside the destination. WarningNoOverlap: the source does not reach the
 * region, and the border takes no part in interpolation. WarningRegionReduced: the region was cut to the destination.
 *
 * Nearest: the pixel nearest to the position, halves up, bit for bit. With BorderReplicate, here and for linear, a
 * coordinate that is NaN, or 2^31 or more, counts as lying before the source. For linear, one above the largest float
 * gives NaN, which integers store as their lowest value. */
StatusCode kroiWarpPerspectiveNearest_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveNearest_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);

/* Linear: 2 x 2 pixels, mixed in single precision, with the affine warps' loss beside missing pixels. Integers are
 * rounded in the caller's mode. 8u also takes its positions in single precision: to 1/2048 of a pixel from column or
 * row 4096 on, and to whole ones from 2^23 on. */
StatusCode kroiWarpPerspectiveLinear_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveLinear_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);

/* Cubic: 4 x 4 pixels, mixed in single precision. Integers are rounded in the caller's mode and saturated. Results
 * below the normal numbers become 0. */
StatusCode kroiWarpPerspectiveCubic_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWarpPerspectiveCubic_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Point2D dstRoiOffset, Size2D dstRoiSize, const WarpSpec* pSpec, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
