/* Coefficients for the warps, and what they do to a rectangle.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * kro/warp.h shows a turn about the centre. To lose none of the corners, shift the turned image until its bound begins
 * at (0, 0). The destination then needs bound[1][0] - bound[0][0] + 1 columns and bound[1][1] - bound[0][1] + 1 rows,
 * both rounded to nearest:
 *
 *     const Rect2D srcRoi = {0, 0, srcSize.width, srcSize.height};
 *     double coeffs[2][3], bound[2][2];
 *     kroiGetRotateTransform(30, 0, 0, coeffs);
 *     kroiGetAffineBound(srcRoi, bound, coeffs);
 *     kroiGetRotateTransform(30, -bound[0][0], -bound[0][1], coeffs);
 *
 * Row r of the coefficients gives coordinate r of the image of (x, y):
 *
 *   affine        c[r][0] x + c[r][1] y + c[r][2]
 *   bilinear      c[r][0] x y + c[r][1] x + c[r][2] y + c[r][3]
 *   perspective   as affine, divided by what row 2 gives
 *
 * The corners of a rectangle are the centres of its top-left, top-right, bottom-right and bottom-left pixel, in that
 * order. A negative origin is StatusBadSize, and a corner beyond 64 bits StatusSizeTooLarge. */
#ifndef KRO_WARP_COEFFICIENTS_H
#define KRO_WARP_COEFFICIENTS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The affine coefficients that turn an image anticlockwise about the point (0, 0), by an angle in degrees, and then
 * shift it. Those of right angles are exact.
 * Statuses: StatusOutOfRange: the angle is not finite. StatusNullPointer. */
StatusCode kroiGetRotateTransform(double angle, double xShift, double yShift, double coeffs[2][3]);
StatusCode kroiGetRotateTransform_L(double angle, double xShift, double yShift, double coeffs[2][3]);

/* The shifts with which that turn leaves the centre where it is. Status: StatusNullPointer. */
StatusCode kroiGetRotateShift(double xCenter, double yCenter, double angle, double* xShift, double* yShift);
StatusCode kroiGetRotateShift_L(double xCenter, double yCenter, double angle, double* xShift, double* yShift);

/* The coefficients that carry the corners of srcRoi onto quad. Perspective ones have the denominator 1 at the first.
 * Statuses: StatusNullPointer, StatusBadSize. StatusBadQuad: quad is degenerate or not convex. StatusBadRect: a side of
 * srcRoi is 1. WarningNotParallelogram: affine coefficients, which follow the first three vertices, miss the fourth. */
StatusCode kroiGetAffineTransform(Rect2D srcRoi, const double quad[4][2], double coeffs[2][3]);
StatusCode kroiGetAffineTransform_L(Rect2DL srcRoi, const double quad[4][2], double coeffs[2][3]);
StatusCode kroiGetBilinearTransform(Rect2D srcRoi, const double quad[4][2], double coeffs[2][4]);
StatusCode kroiGetPerspectiveTransform(Rect2D srcRoi, const double quad[4][2], double coeffs[3][3]);

/* Where coefficients carry the corners of srcRoi, and the bound of that quadrangle: the least x and y, then the
 * greatest. The result is written also with the error StatusBadCoefficients: the quadrangle is degenerate or not
 * convex. Other statuses: StatusNullPointer, StatusBadSize. */
StatusCode kroiGetAffineQuad(Rect2D srcRoi, double quad[4][2], const double coeffs[2][3]);
StatusCode kroiGetAffineQuad_L(Rect2DL srcRoi, double quad[4][2], const double coeffs[2][3]);
StatusCode kroiGetBilinearQuad(Rect2D srcRoi, double quad[4][2], const double coeffs[2][4]);
StatusCode kroiGetPerspectiveQuad(Rect2D srcRoi, double quad[4][2], const double coeffs[3][3]);
StatusCode kroiGetAffineBound(Rect2D srcRoi, double bound[2][2], const double coeffs[2][3]);
StatusCode kroiGetAffineBound_L(Rect2DL srcRoi, double bound[2][2], const double coeffs[2][3]);
StatusCode kroiGetBilinearBound(Rect2D srcRoi, double bound[2][2], const double coeffs[2][4]);
StatusCode kroiGetPerspectiveBound(Rect2D srcRoi, double bound[2][2], const double coeffs[3][3]);

#ifdef __cplusplus
}
#endif

#endif
