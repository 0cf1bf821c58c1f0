/* One level of a separable wavelet transform and its inverse, with the caller's low-pass and high-pass filters.
 * kro/types.h explains names, arguments and the common statuses.
 *
 *     const float low[2] = {0.70710678f, 0.70710678f}, high[2] = {0.70710678f, -0.70710678f};      // Haar's
 *     const Size2D half = {srcSize.width / 2, srcSize.height / 2};
 *     int specSize, bufferSize;
 *     kroiWTFwdGetSize_32f(1, 2, 1, 2, 1, &specSize, &bufferSize);
 *     WtFwdSpec* pSpec = malloc(specSize);
 *     uint8_t* pBuffer = malloc(bufferSize);
 *     kroiWTFwdInit_32f_C1R(pSpec, low, 2, 1, high, 2, 1);
 *     kroiWTFwd_32f_C1R(pSrc, srcStep, pApprox, step, pDetailH, step, pDetailV, step, pDetailD, step, half, pSpec,
 *                       pBuffer);
 *
 * The way back takes other filters. If the pair is orthonormal, as here, they have the taps in reverse order, and the
 * anchor is len - 1 - anchor:
 *
 *     const float lowBack[2] = {low[1], low[0]}, highBack[2] = {high[1], high[0]};
 *     kroiWTInvGetSize_32f(1, 2, 0, 2, 0, &specSize, &bufferSize);
 *     WtInvSpec* pInvSpec = malloc(specSize);
 *     uint8_t* pInvBuffer = malloc(bufferSize);
 *     kroiWTInvInit_32f_C1R(pInvSpec, lowBack, 2, 0, highBack, 2, 0);
 *     kroiWTInv_32f_C1R(pApprox, step, pDetailH, step, pDetailV, step, pDetailD, step, half, pDst, dstStep, pInvSpec,
 *                       pInvBuffer);
 *
 * roiSize is the size of each of the four subbands; the image is twice as wide and twice as high.
 *
 *                          low-pass along the rows    high-pass along the rows
 *   low-pass in columns    pApprox                    pDetailV
 *   high-pass in columns   pDetailH                   pDetailD
 *
 * No border is made: what the filters reach beyond a region must be readable. Haar's reach nothing. Those of 5/3 and
 * 9/7 all have the middle of their low-pass filter as anchor, and take images with a border from kroiCopyMirrorBorder.
 * The n pixels of a subband then go on mirrored, too: s[-1] = s[1] and s[n] = s[n - 1] where it is low-pass,
 * s[-1] = s[0] and s[n] = s[n - 2] where it is high-pass.
 *
 * No two images may overlap. Sums are in single precision, in the caller's rounding mode. */
#ifndef KRO_WAVELETS_H
#define KRO_WAVELETS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct WtFwdSpec WtFwdSpec;
typedef struct WtInvSpec WtInvSpec;

/* The sizes of the record and of the work buffer, for 1 or 3 channels and regions of any size, and the record, which
 * keeps its own copy of the taps.
 * Statuses: StatusNullPointer, StatusUnsupportedChannels, StatusSizeTooLarge. StatusBadSize: a filter has fewer than
 * two taps. StatusBadAnchor: an anchor is not the index of a tap. */
StatusCode kroiWTFwdGetSize_32f(int channels, int lenLow, int anchorLow, int lenHigh, int anchorHigh, int* pSpecSize, int* pBufferSize);
StatusCode kroiWTInvGetSize_32f(int channels, int lenLow, int anchorLow, int lenHigh, int anchorHigh, int* pSpecSize, int* pBufferSize);
StatusCode kroiWTFwdInit_32f_C1R(WtFwdSpec* pSpec, const float* pTapsLow, int lenLow, int anchorLow, const float* pTapsHigh, int lenHigh, int anchorHigh);
StatusCode kroiWTFwdInit_32f_C3R(WtFwdSpec* pSpec, const float* pTapsLow, int lenLow, int anchorLow, const float* pTapsHigh, int lenHigh, int anchorHigh);
StatusCode kroiWTInvInit_32f_C1R(WtInvSpec* pSpec, const float* pTapsLow, int lenLow, int anchorLow, const float* pTapsHigh, int lenHigh, int anchorHigh);
StatusCode kroiWTInvInit_32f_C3R(WtInvSpec* pSpec, const float* pTapsLow, int lenLow, int anchorLow, const float* pTapsHigh, int lenHigh, int anchorHigh);

/* Analysis: down the columns, then along the rows, result[i] is the sum of taps[j] * source[2 * i + anchor - j].
 * It reads len - anchor - 1 pixels before the region and anchor - 1 behind it, the larger of the two filters' each.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. StatusRecordMismatch: the record is for the other
 * direction or layout, or damaged. */
StatusCode kroiWTFwd_32f_C1R(const float* pSrc, int srcStep, float* pApprox, int approxStep, float* pDetailH, int detailHStep, float* pDetailV, int detailVStep, float* pDetailD, int detailDStep, Size2D roiSize, const WtFwdSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWTFwd_32f_C3R(const float* pSrc, int srcStep, float* pApprox, int approxStep, float* pDetailH, int detailHStep, float* pDetailV, int detailVStep, float* pDetailD, int detailDStep, Size2D roiSize, const WtFwdSpec* pSpec, uint8_t* pBuffer);

/* Synthesis: in both directions, result[i] is the sum of taps[j] * subband[(i + anchor - j) / 2] over the j for which
 * that index is whole, and the four subbands' results are added. In each direction a subband is read from
 * (len - anchor - 1) / 2 pixels before its region to (anchor + 1) / 2 behind it, by the filter that it has there.
 * The statuses are those of the analysis. */
StatusCode kroiWTInv_32f_C1R(const float* pApprox, int approxStep, const float* pDetailH, int detailHStep, const float* pDetailV, int detailVStep, const float* pDetailD, int detailDStep, Size2D roiSize, float* pDst, int dstStep, const WtInvSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiWTInv_32f_C3R(const float* pApprox, int approxStep, const float* pDetailH, int detailHStep, const float* pDetailV, int detailVStep, const float* pDetailD, int detailDStep, Size2D roiSize, float* pDst, int dstStep, const WtInvSpec* pSpec, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
