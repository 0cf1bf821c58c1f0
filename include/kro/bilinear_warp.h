/* Bilinear warps: a rectangle or quadrangle of the source is stretched onto a convex quadrangle. They need no record.
 * kro/types.h explains names, arguments and the common statuses, kro/warp_coefficients.h the coefficients.
 *
 *     const Rect2D srcRoi = {0, 0, srcSize.width, srcSize.height}, dstRoi = {0, 0, dstSize.width, dstSize.height};
 *     const double quad[4][2] = {{20, 10}, {90, 0}, {99, 70}, {0, 50}};      // where the corners go
 *     double coeffs[2][4];
 *     int bufferSize;
 *     kroiGetBilinearTransform(srcRoi, quad, coeffs);
 *     kroiWarpBilinearGetBufferSize(srcSize, srcRoi, dstRoi, WarpForward, coeffs, InterLinear, &bufferSize);
 *     uint8_t* pBuffer = malloc(bufferSize);
 *     kroiWarpBilinear_8u_C1R(pSrc, srcSize, srcStep, srcRoi, pDst, dstStep, dstRoi, coeffs, InterLinear, pBuffer);
 *
 * pSrc and pDst are pixel (0, 0) of the whole images, and regions and coordinates count from there. srcRoi is cut to
 * the source, and ends at the centres of its outermost pixels; dstRoi must lie in the destination. Only pixels of
 * dstRoi that come from within srcRoi, but for rounding, are written. Taps may leave srcRoi, but never the source.
 *
 * Positions are in single precision: to 1/2048 of a pixel from column or row 4096 on. Nearest, and linear on the affine
 * route below, can be more precise.
 *
 * InterNearest, InterLinear and InterCubic are those of kro/remap.h, also in small sources, except that nearest rounds
 * in the caller's mode. Coefficients whose xy terms are both 0 take an affine route: there nearest rounds halves up,
 * and so does linear with 8u.
 *
 * Statuses of all, in this order: StatusNullPointer. StatusBadSize: also a negative origin. StatusBadStep: one below 1;
 * on the affine route it comes first. StatusBadInterpolation. Nothing is written after WarningNoIntersection (srcRoi
 * begins beyond the source) and WarningNoOverlap (nothing of it lands in dstRoi). */
#ifndef KRO_BILINEAR_WARP_H
#define KRO_BILINEAR_WARP_H

#include <kro/warp.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The size in bytes of the work buffer, for any type and layout. direction is WarpForward for kroiWarpBilinear and
 * WarpBackward for kroiWarpBilinearBack; the other arguments are those of the warp.
 * Statuses: those of the warps, StatusBadDirection and StatusSizeTooLarge. After a warning no size is written, and the
 * warp has nothing to do. */
StatusCode kroiWarpBilinearGetBufferSize(Size2D srcSize, Rect2D srcRoi, Rect2D dstRoi, int direction, const double coeffs[2][4], int interpolation, int* pBufSize);
StatusCode kroiWarpBilinearQuadGetBufferSize(Size2D srcSize, Rect2D srcRoi, const double srcQuad[4][2], Rect2D dstRoi, const double dstQuad[4][2], int interpolation, int* pBufSize);

/* Coefficients that map the source to the destination. Where the xy terms are 0 but for rounding, InterCubicBC (the
 * Catmull-Rom spline) is allowed too. With InterSmoothEdge, pixels just outside a slanted edge are blended with their
 * neighbours inside.
 * Statuses: StatusBadRect: the cut srcRoi has a side of 1. StatusBadCoefficients: its image is degenerate, not convex
 * or not finite, or coefficients without xy terms are singular. */
StatusCode kroiWarpBilinear_8u_C1R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint8_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_8u_C3R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint8_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_8u_C4R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint8_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_16u_C1R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint16_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_16u_C3R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint16_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_16u_C4R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint16_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_32f_C1R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, float* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_32f_C3R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, float* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinear_32f_C4R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, float* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);

/* Coefficients that map the destination to the source. InterSmoothEdge has no effect.
 * Statuses: StatusBadCoefficients: the terms in x and y alone are singular, or a region's image is degenerate, not
 * convex or not finite. */
StatusCode kroiWarpBilinearBack_8u_C1R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint8_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_8u_C3R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint8_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_8u_C4R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint8_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_16u_C1R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint16_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_16u_C3R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint16_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_16u_C4R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, uint16_t* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_32f_C1R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, float* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_32f_C3R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, float* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearBack_32f_C4R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, float* pDst, int dstStep, Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* pBuffer);

/* Carries srcQuad onto dstQuad, vertex by vertex. InterSmoothEdge acts only if srcQuad lies within srcRoi and
 * dstQuad is not a rectangle along the axes.
 * Statuses: StatusBadQuad: a quadrangle is degenerate, not convex or not finite. */
StatusCode kroiWarpBilinearQuad_8u_C1R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], uint8_t* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_8u_C3R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], uint8_t* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_8u_C4R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], uint8_t* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_16u_C1R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], uint16_t* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_16u_C3R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], uint16_t* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_16u_C4R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], uint16_t* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_32f_C1R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], float* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_32f_C3R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], float* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);
StatusCode kroiWarpBilinearQuad_32f_C4R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2], float* pDst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
