/* Remap: each pixel of the destination takes the value of the source at a position that two maps give.
 * kro/types.h explains names, arguments and the common statuses.
 *
 *     const Rect2D srcRoi = {0, 0, srcSize.width, srcSize.height};
 *     const int mapStep = dstSize.width * (int)sizeof(float);
 *     float *xMap = malloc(mapStep * dstSize.height), *yMap = malloc(mapStep * dstSize.height);
 *     for (int y = 0, i = 0; y < dstSize.height; ++y)      // once, for a lens or any other distortion
 *         for (int x = 0; x < dstSize.width; ++x, ++i) {
 *             xMap[i] = (float)(x + 0.001 * y * y);
 *             yMap[i] = (float)y;
 *         }
 *     kroiRemap_8u_C3R(pSrc, srcSize, srcStep, srcRoi, xMap, mapStep, yMap, mapStep, pDst, dstStep, dstSize,
 *                      InterLinear);
 *
 * pSrc is pixel (0, 0) of the whole source, and the position (x, y) is the centre of the pixel in column x of row y.
 * The maps are as large as the destination region. Steps count bytes exactly. The destination overlaps nothing else.
 * Floats are coarse positions in large images: 16u results can be 32 levels off before column and row 8192, 64 before
 * 16384. Work in tiles there, with pSrc, srcSize, srcRoi and positions that begin some pixels above and left of what
 * the tile needs.
 *
 * Maps that shrink much skip pixels: shrink the source first, as kro/warp.h tells.
 *
 * A pixel is written where its position lies in srcRoi, which is cut to the source and ends at the centres of its
 * outermost pixels: {0, 0, 4, 4} reaches from 0 to 3. Since computed positions miss an edge by rounding, those up to a
 * thousandth of a pixel outside count as on the edge. Other pixels stay as they are, also those whose position is NaN.
 * Enlarging the source, or shrinking it first, puts the rim's positions up to half a pixel outside: clamp those, and no
 * others, to keep it.
 *
 * Taps may leave srcRoi, but never the source. Those of weight 0 count as well: a NaN spoils every pixel that has a tap
 * on it, and in the last column and row so can the -3.4 * 10^38 of a missing pixel.
 *
 *   InterNearest   the nearest pixel, bit for bit; halves go up
 *   InterLinear    2 x 2 taps; 8u has weights of 14 bits and is rounded down, so each pass darkens it by half a level
 *   InterCubic     the cubic through 4 x 4 samples, which move inward at the source's edge; 8u is in fixed point
 *   InterCubicBC   the Catmull-Rom spline, 4 x 4 taps
 *   InterLanczos   three lobes, 6 x 6 taps; the weights come from a table, except for 64f
 *
 * Other integer results are rounded in the caller's mode and saturated. Where taps of the last two methods would leave
 * the source they repeat its edge; such pixels are computed in double precision, with halves rounded up. A source with
 * a side below 6 has InterCubic in place of InterLanczos, below 4 InterLinear at most, and of 1 InterNearest.
 *
 * With InterSmoothEdge added, the edge of srcRoi fades into what the destination holds, over the positions up to one
 * pixel outside it. Each of these shows a single pixel of the edge, so the rim of an enlarged image has steps.
 * InterLinear and InterCubic then mix 8u in floating point too, and round to nearest.
 *
 * Statuses, in this order: StatusNullPointer. StatusBadSize: also a negative origin of srcRoi. StatusBadInterpolation.
 * StatusBadStep: one below 1. WarningNoIntersection: srcRoi begins beyond the source, and nothing is written. */
#ifndef KRO_REMAP_H
#define KRO_REMAP_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

StatusCode kroiRemap_8u_C1R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_8u_C3R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_8u_C4R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_8u_AC4R(const uint8_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16u_C1R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16u_C3R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16u_C4R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16u_AC4R(const uint16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16s_C1R(const int16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16s_C3R(const int16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16s_C4R(const int16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_16s_AC4R(const int16_t* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, int16_t* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_32f_C1R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, float* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_32f_C3R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, float* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_32f_C4R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, float* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_32f_AC4R(const float* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const float* xMap, int xMapStep, const float* yMap, int yMapStep, float* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_64f_C1R(const double* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double* xMap, int xMapStep, const double* yMap, int yMapStep, double* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_64f_C3R(const double* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double* xMap, int xMapStep, const double* yMap, int yMapStep, double* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_64f_C4R(const double* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double* xMap, int xMapStep, const double* yMap, int yMapStep, double* pDst, int dstStep, Size2D dstRoiSize, int interpolation);
StatusCode kroiRemap_64f_AC4R(const double* pSrc, Size2D srcSize, int srcStep, Rect2D srcRoi, const double* xMap, int xMapStep, const double* yMap, int yMapStep, double* pDst, int dstStep, Size2D dstRoiSize, int interpolation);

#ifdef __cplusplus
}
#endif

#endif
