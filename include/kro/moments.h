/* Moments of images up to the third order: the sums of value * x^m * y^n over a channel, and what follows from them.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * One call measures an image and leaves its moments in a state, which any number of queries then read:
 *
 *     int stateSize;
 *     double spreadInX;
 *     kroiMomentGetStateSize_64f(HintNone, &stateSize);
 *     MomentState* pState = malloc(stateSize);
 *     kroiMomentInit_64f(pState, HintNone);
 *     kroiMoments64f_8u_C1R(pSrc, srcStep, roiSize, pState);
 *     kroiGetCentralMoment_64f(pState, 2, 0, 0, &spreadInX);
 */
#ifndef KRO_MOMENTS_H
#define KRO_MOMENTS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct MomentState MomentState;

/* The size of a state, and its beginning: it has no channels yet. The hint changes nothing.
 * Statuses: StatusNullPointer. */
StatusCode kroiMomentGetStateSize_64f(HintAlgorithm hint, int* pSize);
StatusCode kroiMomentInit_64f(MomentState* pState, HintAlgorithm hint);

/* Measures an image in double precision, with x and y counted from the region's first pixel, and replaces what the
 * state held.
 * Statuses: StatusNullPointer, StatusRecordMismatch, StatusBadStep, StatusBadSize, StatusStepTooSmall (shorter than
 * a row). */
StatusCode kroiMoments64f_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_8u_C3R(const uint8_t* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_8u_AC4R(const uint8_t* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_16u_C1R(const uint16_t* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_16u_C3R(const uint16_t* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_16u_AC4R(const uint16_t* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_32f_C1R(const float* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_32f_C3R(const float* pSrc, int srcStep, Size2D roiSize, MomentState* pState);
StatusCode kroiMoments64f_32f_AC4R(const float* pSrc, int srcStep, Size2D roiSize, MomentState* pState);

/* The moment of order mOrd in x and nOrd in y. Spatial moments take the region's first pixel to lie at roiOffset,
 * central ones are about the centre of mass, (m10 / m00, m01 / m00), where m10 is the spatial moment with mOrd = 1 and
 * nOrd = 0. Normalised moments are divided by m00^((mOrd + nOrd) / 2 + 1). Central moments are differences of spatial
 * ones, which grow with the distance from the region's first pixel: of those of the third order, three or four digits
 * are right for an object of a few pixels that lies 10,000 pixels away. Measure such an object in a region of its own.
 * Statuses: StatusNullPointer, StatusRecordMismatch, StatusBadSize (an order is negative, or their sum above 3),
 * StatusBadChannel, and except for the plain spatial moment StatusZeroMoment (|m00| is not above 2^-52; the
 * normalised spatial query then leaves the plain moment). */
StatusCode kroiGetSpatialMoment_64f(const MomentState* pState, int mOrd, int nOrd, int channel, Point2D roiOffset, double* pValue);
StatusCode kroiGetNormalizedSpatialMoment_64f(const MomentState* pState, int mOrd, int nOrd, int channel, Point2D roiOffset, double* pValue);
StatusCode kroiGetCentralMoment_64f(const MomentState* pState, int mOrd, int nOrd, int channel, double* pValue);
StatusCode kroiGetNormalizedCentralMoment_64f(const MomentState* pState, int mOrd, int nOrd, int channel, double* pValue);

/* Hu's seven invariants, which stay the same when a shape is moved, scaled or turned; the last changes its sign in a
 * mirror.
 * Statuses: StatusNullPointer, StatusRecordMismatch, StatusBadChannel, StatusZeroMoment. */
StatusCode kroiGetHuMoments_64f(const MomentState* pState, int channel, double pHu[7]);

#ifdef __cplusplus
}
#endif

#endif
