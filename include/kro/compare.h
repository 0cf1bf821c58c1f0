/* Comparison: masks of the pixels for which a relation holds, which are also images in black and white.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * The destination always has one channel of 8 bits: 255 where the relation holds in every channel of the pixel, else 0.
 * The alpha channel of AC4 images is not compared. */
#ifndef KRO_COMPARE_H
#define KRO_COMPARE_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Two images: the mask of src1 cmpOp src2, for instance of src1 < src2 with CmpLess. A NaN is in no relation to
 * anything. With a cmpOp that is none of the five, nothing is written and the status is StatusOk.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiCompare_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_8u_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_8u_C4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_8u_AC4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16u_C3R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16u_C4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16u_AC4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16s_C1R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16s_C3R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16s_C4R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_16s_AC4R(const int16_t* pSrc1, int src1Step, const int16_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_32f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_32f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompare_32f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);

/* An image and a constant: the mask of src cmpOp value. Otherwise as kroiCompare.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiCompareC_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_8u_C3R(const uint8_t* pSrc, int srcStep, const uint8_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_8u_C4R(const uint8_t* pSrc, int srcStep, const uint8_t pValue[4], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint8_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t value, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16u_C3R(const uint16_t* pSrc, int srcStep, const uint16_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16u_C4R(const uint16_t* pSrc, int srcStep, const uint16_t pValue[4], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint16_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16s_C1R(const int16_t* pSrc, int srcStep, int16_t value, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16s_C3R(const int16_t* pSrc, int srcStep, const int16_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16s_C4R(const int16_t* pSrc, int srcStep, const int16_t pValue[4], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_16s_AC4R(const int16_t* pSrc, int srcStep, const int16_t pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_32f_C1R(const float* pSrc, int srcStep, float value, uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_32f_C3R(const float* pSrc, int srcStep, const float pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_32f_C4R(const float* pSrc, int srcStep, const float pValue[4], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);
StatusCode kroiCompareC_32f_AC4R(const float* pSrc, int srcStep, const float pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, CmpOp cmpOp);

/* Equality within a tolerance, of two images or of an image and a constant: the mask of |src1 - src2| <= eps, computed
 * in single precision. Equal infinities differ by NaN, and so they are not equal.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. StatusNegativeEpsilon: eps is below 0. */
StatusCode kroiCompareEqualEps_32f_C1R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEps_32f_C3R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEps_32f_C4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEps_32f_AC4R(const float* pSrc1, int src1Step, const float* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEpsC_32f_C1R(const float* pSrc, int srcStep, float value, uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEpsC_32f_C3R(const float* pSrc, int srcStep, const float pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEpsC_32f_C4R(const float* pSrc, int srcStep, const float pValue[4], uint8_t* pDst, int dstStep, Size2D roiSize, float eps);
StatusCode kroiCompareEqualEpsC_32f_AC4R(const float* pSrc, int srcStep, const float pValue[3], uint8_t* pDst, int dstStep, Size2D roiSize, float eps);

#ifdef __cplusplus
}
#endif
#endif
