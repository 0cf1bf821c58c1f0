/* Bilateral filters: smoothing that keeps edges.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * Every pixel becomes a weighted mean of its neighbours, which count the less the further away they are and the more
 * their values differ from its own:
 *
 *   weight = exp(-(dx^2 + dy^2) / (2 posSquareSigma)) * exp(-difference^2 / (2 valSquareSigma))
 *
 * Both sigmas are given as squares and should not be negative. If one is 0, the source is copied. Three channels have
 * one difference: the sum of the absolute ones for NormL1, their Euclidean length for NormL2. kroiFilterBilateral takes
 * the neighbours from a square, kroiFilterBilateralBorder from a disc. Both are used like this:
 *
 *     int specSize, bufferSize;
 *     kroiFilterBilateralGetBufferSize(FilterBilateralGauss, roiSize, 5, DataType8u, 3, NormL1, &specSize,
 *                                      &bufferSize);
 *     FilterBilateralSpec* pSpec = malloc(specSize);
 *     uint8_t* pBuffer = malloc(bufferSize);
 *     kroiFilterBilateralInit(FilterBilateralGauss, roiSize, 5, DataType8u, 3, NormL1, 30.0 * 30.0, 2.0 * 2.0, pSpec);
 *     kroiFilterBilateral_8u_C3R(pSrc, srcStep, pDst, dstStep, roiSize, BorderMirror, NULL, pSpec, pBuffer);
 *
 * A record serves regions of any size. Source and destination must not overlap; steps are rounded down to whole
 * elements. Borders are BorderReplicate, BorderMirror or BorderConstant, with any sides in memory; pBorderValue points
 * to one value for each channel or plane. A NaN or an infinity in a window makes that channel's result NaN.
 * 32f sums round in single precision. With n neighbours of about equal weight, a result can be off by up to n / 2^25 of
 * their values: at a level of 30000, by 0.9 for 31 x 31. If that is too much, take the level off the image first. */
#ifndef KRO_BILATERAL_H
#define KRO_BILATERAL_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

enum { FilterBilateralGauss = 100 };   /* the only kind of filter */

/* ---- Square windows */

typedef struct FilterBilateralSpec FilterBilateralSpec;

/* The sizes in bytes of the record and the work buffer. kernelSize is the window's side. dataType is DataType8u,
 * DataType32f or DataType64f, numChannels 1 or 3 (also for planes), distMethod NormL1 or, with three channels, NormL2.
 * Statuses: StatusNullPointer, StatusBadSize. StatusBadMaskSize: kernelSize is even or below 1. StatusUnsupportedMode
 * (filterType, distMethod), StatusUnsupportedDataType, StatusUnsupportedChannels: none of the above.
 * StatusSizeTooLarge: 2^31 bytes or more; the _L form then writes 0 for that size. */
StatusCode kroiFilterBilateralGetBufferSize(int filterType, Size2D roiSize, int kernelSize, DataType dataType, int numChannels, int distMethod, int* pSpecSize, int* pBufferSize);
StatusCode kroiFilterBilateralGetBufferSize_L(int filterType, Size2DL roiSize, int64_t kernelSize, DataType dataType, int numChannels, int distMethod, int64_t* pSpecSize, int64_t* pBufferSize);

/* Builds the record, which serves the filters with and without _L. Arguments and statuses are those of the query. */
StatusCode kroiFilterBilateralInit(int filterType, Size2D roiSize, int kernelSize, DataType dataType, int numChannels, int distMethod, double valSquareSigma, double posSquareSigma, FilterBilateralSpec* pSpec);
StatusCode kroiFilterBilateralInit_L(int filterType, Size2DL roiSize, int64_t kernelSize, DataType dataType, int numChannels, int distMethod, double valSquareSigma, double posSquareSigma, FilterBilateralSpec* pSpec);

/* Filters a region. A neighbour whose difference gives an exponent of -35 or less has no weight. Sums run row by row,
 * in single precision or for 64f in double; 8-bit results are rounded in the caller's mode, normally halves to even. A
 * centre that is not finite makes all channels NaN.
 * Statuses: StatusNullPointer, also for a constant border without values. StatusBadSize. StatusBadStep: srcStep is
 * below 1 or dstStep shorter than a row. StatusBadBorder. StatusRecordMismatch: the record is for other pixels. */
StatusCode kroiFilterBilateral_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_8u_P3R(const uint8_t* const pSrc[3], const int srcStep[3], uint8_t* const pDst[3], const int dstStep[3], Size2D roiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_32f_P3R(const float* const pSrc[3], const int srcStep[3], float* const pDst[3], const int dstStep[3], Size2D roiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_64f_C1R(const double* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, unsigned borderType, const double* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_64f_C3R(const double* pSrc, int srcStep, double* pDst, int dstStep, Size2D roiSize, unsigned borderType, const double* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_64f_P3R(const double* const pSrc[3], const int srcStep[3], double* const pDst[3], const int dstStep[3], Size2D roiSize, unsigned borderType, const double* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL roiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_8u_P3R_L(const uint8_t* const pSrc[3], const int64_t srcStep[3], uint8_t* const pDst[3], const int64_t dstStep[3], Size2DL roiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_32f_C1R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Size2DL roiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_32f_C3R_L(const float* pSrc, int64_t srcStep, float* pDst, int64_t dstStep, Size2DL roiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_32f_P3R_L(const float* const pSrc[3], const int64_t srcStep[3], float* const pDst[3], const int64_t dstStep[3], Size2DL roiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_64f_C1R_L(const double* pSrc, int64_t srcStep, double* pDst, int64_t dstStep, Size2DL roiSize, unsigned borderType, const double* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_64f_C3R_L(const double* pSrc, int64_t srcStep, double* pDst, int64_t dstStep, Size2DL roiSize, unsigned borderType, const double* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateral_64f_P3R_L(const double* const pSrc[3], const int64_t srcStep[3], double* const pDst[3], const int64_t dstStep[3], Size2DL roiSize, unsigned borderType, const double* pBorderValue, const FilterBilateralSpec* pSpec, uint8_t* pBuffer);

/* ---- Round windows */

typedef struct FilterBilateralBorderSpec FilterBilateralBorderSpec;

/* The sizes in bytes of the record and the work buffer. The window has the neighbours with dx^2 + dy^2 <= radius^2.
 * dataType is DataType8u or DataType32f, numChannels 1 or 3, distMethod NormL1.
 * Statuses: StatusNullPointer, StatusBadSize. StatusBadMaskSize: radius is below 1. StatusUnsupportedMode (filterKind,
 * distMethod), StatusUnsupportedDataType, StatusUnsupportedChannels: none of the above. StatusSizeTooLarge: the buffer
 * has 2^31 bytes or more, or the record's size does not fit; the buffer's size is then 0, as is one that does not
 * fit. */
StatusCode kroiFilterBilateralBorderGetBufferSize(int filterKind, Size2D roiSize, int radius, DataType dataType, int numChannels, int distMethod, int* pSpecSize, int* pBufferSize);
StatusCode kroiFilterBilateralBorderGetBufferSize_L(int filterKind, Size2DL roiSize, int radius, DataType dataType, int numChannels, int distMethod, int64_t* pSpecSize, int64_t* pBufferSize);

/* Builds the record: the _L form for the _L filters, the other for the others. Arguments and statuses are those of the
 * query. */
StatusCode kroiFilterBilateralBorderInit(int filterKind, Size2D roiSize, int radius, DataType dataType, int numChannels, int distMethod, float valSquareSigma, float posSquareSigma, FilterBilateralBorderSpec* pSpec);
StatusCode kroiFilterBilateralBorderInit_L(int filterKind, Size2DL roiSize, int radius, DataType dataType, int numChannels, int distMethod, float valSquareSigma, float posSquareSigma, FilterBilateralBorderSpec* pSpec);

/* Filters a region, in single precision. Weights with an exponent of -25 or less are 0. A constant border without
 * values is 0. 8-bit results are rounded in the caller's mode, normally halves to even. Halves go up instead in regions
 * less than 16 pixels wide, in regions smaller than the window unless all sides are in memory, and where the window
 * reaches into a left or right border but not into an upper or lower one. An infinite centre stays infinite, except
 * with one channel and a radius of 3 or more, where it becomes NaN.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadBorder. StatusRecordMismatch: the record is for other pixels or
 * for the other width of steps. */
StatusCode kroiFilterBilateralBorder_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralBorderSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateralBorder_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D dstRoiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralBorderSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateralBorder_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D dstRoiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralBorderSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateralBorder_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D dstRoiSize, unsigned borderType, const float* pBorderValue, const FilterBilateralBorderSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateralBorder_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralBorderSpec* pSpec, uint8_t* pBuffer);
StatusCode kroiFilterBilateralBorder_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, unsigned borderType, const uint8_t* pBorderValue, const FilterBilateralBorderSpec* pSpec, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
