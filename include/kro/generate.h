/* Images for trying things out: ramps, rings and noise. The noise is not fit for secrets.
 * kro/types.h explains names, arguments and the common statuses. */
#ifndef KRO_GENERATE_H
#define KRO_GENERATE_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef enum RampAxis { RampAxisX = 0, RampAxisY = 1, RampAxisXY = 2 } RampAxis;

/* A ramp: offset + slope * x, slope * y or slope * x * y, the same in all channels and computed in floats. Along x the
 * values of up to 4096 pixels are running sums, whose last bits depend on where the row lies; integers are rounded in
 * the caller's mode, unless the slope is 0. In all other cases halves are rounded away from zero. Any other axis writes
 * nothing.
 * dstStep is rounded down to whole elements.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiImageRamp_8u_C1R(uint8_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_8u_C3R(uint8_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_8u_C4R(uint8_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_8u_AC4R(uint8_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16u_C1R(uint16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16u_C3R(uint16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16u_C4R(uint16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16u_AC4R(uint16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16s_C1R(int16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16s_C3R(int16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16s_C4R(int16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_16s_AC4R(int16_t* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_32f_C1R(float* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_32f_C3R(float* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_32f_C4R(float* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);
StatusCode kroiImageRamp_32f_AC4R(float* pDst, int dstStep, Size2D roiSize, float offset, float slope, RampAxis axis);

/* Jaehne's rings, which get denser outwards: A * sin(pi * r^2 / (2 * height)) + B at the distance r from the region's
 * centre, the same in all channels. A and B are 128 in 8u, 32768 in 16u and 0.5 in 32f; in 16s A is 16384 and B is 0.
 * Integers are rounded to nearest, halves to even. The image is exactly symmetric about both middle lines.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiImageJaehne_8u_C1R(uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_8u_C3R(uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_8u_C4R(uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_8u_AC4R(uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16u_C1R(uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16u_C3R(uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16u_C4R(uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16u_AC4R(uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16s_C1R(int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16s_C3R(int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16s_C4R(int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_16s_AC4R(int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_32f_C1R(float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_32f_C3R(float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_32f_C4R(float* pDst, int dstStep, Size2D roiSize);
StatusCode kroiImageJaehne_32f_AC4R(float* pDst, int dstStep, Size2D roiSize);

/* Adds noise that is uniform between low and high, a value of its own to every sample. For integers it is rounded in
 * the caller's mode: to nearest, low and high come half as often as the values between them. The same *pSeed gives the
 * same noise, and seeds that are close begin alike: give the next image the seed that the call leaves there.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiAddRandUniform_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t low, uint8_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t low, uint8_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t low, uint8_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t low, uint8_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t low, uint16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t low, uint16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t low, uint16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t low, uint16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t low, int16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t low, int16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t low, int16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t low, int16_t high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float low, float high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float low, float high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float low, float high, uint32_t* pSeed);
StatusCode kroiAddRandUniform_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float low, float high, uint32_t* pSeed);

/* The same with normally distributed noise. For integers it is rounded toward zero: a mean of 100 gives 99.5.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiAddRandGauss_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t mean, uint8_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t mean, uint8_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t mean, uint8_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t mean, uint8_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t mean, uint16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t mean, uint16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t mean, uint16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t mean, uint16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t mean, int16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t mean, int16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t mean, int16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t mean, int16_t stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float mean, float stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float mean, float stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float mean, float stdDev, uint32_t* pSeed);
StatusCode kroiAddRandGauss_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float mean, float stdDev, uint32_t* pSeed);

#ifdef __cplusplus
}
#endif

#endif
