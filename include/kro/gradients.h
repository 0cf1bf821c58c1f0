/* Gradients: both derivatives of an image, their magnitude and their angle.
 * kro/types.h explains names, arguments and the common statuses.
 *
 *     int bufferSize;
 *     kroiGradientVectorGetBufferSize(roiSize, Mask3x3, DataType8u, 1, &bufferSize);
 *     uint8_t* pBuffer = malloc(bufferSize);
 *     kroiGradientVectorSobel_8u16s_C1R(pSrc, srcStep, NULL, 0, NULL, 0, pMag, magStep, pAngle, angleStep, roiSize,
 *                                       Mask3x3, NormL2, BorderReplicate, 0, pBuffer);      // brighter at pi - angle
 *
 * Sides in memory must be readable as far as the mask reaches. No output may overlap the source. */
#ifndef KRO_GRADIENTS_H
#define KRO_GRADIENTS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Gradient vectors. Every output may be null, and its step is then ignored.
 *   pGx, pGy  the derivatives, not normalised; exact for integer sources. Gy is below less above.
 *   pMag      |Gx| + |Gy| for NormL1, the root of Gx^2 + Gy^2 for NormL2; in 16s the nearest integer
 *   pAngle    atan2(Gy, Gx) in radians, from -pi to pi. With 0 to the right and pi / 2 down, the image gets brighter in
 *             this direction for Scharr, but in that of pi - angle for Sobel and Prewitt.
 * C3C1R keeps, for each pixel, the gradient of the channel with the largest Gx^2 + Gy^2, the first of equals; that sum
 * is exact for 8u and in single precision otherwise. It needs borderValue with every kind of border.
 * The border kinds are BorderReplicate, BorderMirror and BorderConstant.
 * Statuses: StatusBadBorder, StatusNullPointer, StatusBadStep, StatusBadSize. StatusStepNotMultiple: a step is not a
 * whole number of elements. StatusBadArgument: pMag is given, and normType is neither norm. StatusBadMaskSize: the
 * operator has no such mask. */

/* Sobel, Mask3x3 or Mask5x5: Gx is left less right. Differences are smoothed by 1 2 1 or 1 4 6 4 1. */
StatusCode kroiGradientVectorSobel_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pGx, int gxStep, int16_t* pGy, int gyStep, int16_t* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint8_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint16_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_16s32f_C1R(const int16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, int16_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_32f_C1R(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, float borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_8u16s_C3C1R(const uint8_t* pSrc, int srcStep, int16_t* pGx, int gxStep, int16_t* pGy, int gyStep, int16_t* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const uint8_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_16u32f_C3C1R(const uint16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const uint16_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_16s32f_C3C1R(const int16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const int16_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorSobel_32f_C3C1R(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const float borderValue[3], uint8_t* pBuffer);

/* Scharr, Mask3x3: Gx is right less left, unlike the others. Differences are smoothed by 3 10 3. */
StatusCode kroiGradientVectorScharr_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pGx, int gxStep, int16_t* pGy, int gyStep, int16_t* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint8_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint16_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_16s32f_C1R(const int16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, int16_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_32f_C1R(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, float borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_8u16s_C3C1R(const uint8_t* pSrc, int srcStep, int16_t* pGx, int gxStep, int16_t* pGy, int gyStep, int16_t* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const uint8_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_16u32f_C3C1R(const uint16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const uint16_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_16s32f_C3C1R(const int16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const int16_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorScharr_32f_C3C1R(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const float borderValue[3], uint8_t* pBuffer);

/* Prewitt, Mask3x3: Gx is left less right. Differences are smoothed by 1 1 1. */
StatusCode kroiGradientVectorPrewitt_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pGx, int gxStep, int16_t* pGy, int gyStep, int16_t* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint8_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint16_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_16s32f_C1R(const int16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, int16_t borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_32f_C1R(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, float borderValue, uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_8u16s_C3C1R(const uint8_t* pSrc, int srcStep, int16_t* pGx, int gxStep, int16_t* pGy, int gyStep, int16_t* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const uint8_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_16u32f_C3C1R(const uint16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const uint16_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_16s32f_C3C1R(const int16_t* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const int16_t borderValue[3], uint8_t* pBuffer);
StatusCode kroiGradientVectorPrewitt_32f_C3C1R(const float* pSrc, int srcStep, float* pGx, int gxStep, float* pGy, int gyStep, float* pMag, int magStep, float* pAngle, int angleStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, const float borderValue[3], uint8_t* pBuffer);

/* The work buffer of all three operators, by the source's type and its 1 or 3 channels.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadMaskSize, StatusUnsupportedDataType, StatusUnsupportedChannels,
 * StatusSizeTooLarge. */
StatusCode kroiGradientVectorGetBufferSize(Size2D roiSize, MaskSize mask, DataType dataType, int numChannels, int* pBufferSize);

/* The Sobel filter: pMag of kroiGradientVectorSobel alone. It has the same statuses, in an order of its own, and
 * refuses BorderMirror. Its query takes the pairs of types that the filter has, and one channel. */
StatusCode kroiFilterSobel_8u16s_C1R(const uint8_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint8_t borderValue, uint8_t* pBuffer);
StatusCode kroiFilterSobel_16u32f_C1R(const uint16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, uint16_t borderValue, uint8_t* pBuffer);
StatusCode kroiFilterSobel_16s32f_C1R(const int16_t* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, int16_t borderValue, uint8_t* pBuffer);
StatusCode kroiFilterSobel_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, MaskSize mask, NormType normType, unsigned borderType, float borderValue, uint8_t* pBuffer);
StatusCode kroiFilterSobelGetBufferSize(Size2D roiSize, MaskSize mask, NormType normType, DataType srcDataType, DataType dstDataType, int numChannels, int* pBufferSize);

#ifdef __cplusplus
}
#endif

#endif
