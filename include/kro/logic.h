/* Logic: the bits of images, combined with those of other images or of constants, or inverted.
 * kro/types.h explains names, arguments and the common statuses. */
#ifndef KRO_LOGIC_H
#define KRO_LOGIC_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Bitwise and: dst = src1 & src2; in place, srcDst = srcDst & src.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiAnd_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_8u_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_8u_C4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_8u_AC4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_8u_C1IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_8u_C3IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_8u_C4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_8u_AC4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_16u_C3R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_16u_C4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_16u_AC4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_16u_C1IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_16u_C3IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_16u_C4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_16u_AC4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_32s_C1R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_32s_C3R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_32s_C4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_32s_AC4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAnd_32s_C1IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_32s_C3IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_32s_C4IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAnd_32s_AC4IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Bitwise and with a constant: dst = src & value.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiAndC_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_8u_C3R(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_8u_C4R(const uint8_t* pSrc, int srcStep, const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_8u_C1IR(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_8u_C3IR(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_8u_C4IR(const uint8_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_8u_AC4IR(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_16u_C3R(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_16u_C4R(const uint16_t* pSrc, int srcStep, const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_16u_C1IR(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_16u_C3IR(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_16u_C4IR(const uint16_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_16u_AC4IR(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_32s_C1R(const int32_t* pSrc, int srcStep, int32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_32s_C3R(const int32_t* pSrc, int srcStep, const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_32s_C4R(const int32_t* pSrc, int srcStep, const int32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_32s_AC4R(const int32_t* pSrc, int srcStep, const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiAndC_32s_C1IR(int32_t value, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_32s_C3IR(const int32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_32s_C4IR(const int32_t value[4], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiAndC_32s_AC4IR(const int32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Bitwise or: dst = src1 | src2; in place, srcDst = srcDst | src.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiOr_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_8u_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_8u_C4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_8u_AC4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_8u_C1IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_8u_C3IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_8u_C4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_8u_AC4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_16u_C3R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_16u_C4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_16u_AC4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_16u_C1IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_16u_C3IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_16u_C4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_16u_AC4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_32s_C1R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_32s_C3R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_32s_C4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_32s_AC4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOr_32s_C1IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_32s_C3IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_32s_C4IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOr_32s_AC4IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Bitwise or with a constant: dst = src | value.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiOrC_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_8u_C3R(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_8u_C4R(const uint8_t* pSrc, int srcStep, const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_8u_C1IR(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_8u_C3IR(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_8u_C4IR(const uint8_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_8u_AC4IR(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_16u_C3R(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_16u_C4R(const uint16_t* pSrc, int srcStep, const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_16u_C1IR(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_16u_C3IR(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_16u_C4IR(const uint16_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_16u_AC4IR(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_32s_C1R(const int32_t* pSrc, int srcStep, int32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_32s_C3R(const int32_t* pSrc, int srcStep, const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_32s_C4R(const int32_t* pSrc, int srcStep, const int32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_32s_AC4R(const int32_t* pSrc, int srcStep, const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiOrC_32s_C1IR(int32_t value, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_32s_C3IR(const int32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_32s_C4IR(const int32_t value[4], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiOrC_32s_AC4IR(const int32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Bitwise exclusive or: dst = src1 ^ src2; in place, srcDst = srcDst ^ src.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiXor_8u_C1R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_8u_C3R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_8u_C4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_8u_AC4R(const uint8_t* pSrc1, int src1Step, const uint8_t* pSrc2, int src2Step, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_8u_C1IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_8u_C3IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_8u_C4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_8u_AC4IR(const uint8_t* pSrc, int srcStep, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_16u_C1R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_16u_C3R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_16u_C4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_16u_AC4R(const uint16_t* pSrc1, int src1Step, const uint16_t* pSrc2, int src2Step, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_16u_C1IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_16u_C3IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_16u_C4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_16u_AC4IR(const uint16_t* pSrc, int srcStep, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_32s_C1R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_32s_C3R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_32s_C4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_32s_AC4R(const int32_t* pSrc1, int src1Step, const int32_t* pSrc2, int src2Step, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXor_32s_C1IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_32s_C3IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_32s_C4IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXor_32s_AC4IR(const int32_t* pSrc, int srcStep, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Bitwise exclusive or with a constant: dst = src ^ value.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiXorC_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t value, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_8u_C3R(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_8u_C4R(const uint8_t* pSrc, int srcStep, const uint8_t value[4], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_8u_AC4R(const uint8_t* pSrc, int srcStep, const uint8_t value[3], uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_8u_C1IR(uint8_t value, uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_8u_C3IR(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_8u_C4IR(const uint8_t value[4], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_8u_AC4IR(const uint8_t value[3], uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t value, uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_16u_C3R(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_16u_C4R(const uint16_t* pSrc, int srcStep, const uint16_t value[4], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_16u_AC4R(const uint16_t* pSrc, int srcStep, const uint16_t value[3], uint16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_16u_C1IR(uint16_t value, uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_16u_C3IR(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_16u_C4IR(const uint16_t value[4], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_16u_AC4IR(const uint16_t value[3], uint16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_32s_C1R(const int32_t* pSrc, int srcStep, int32_t value, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_32s_C3R(const int32_t* pSrc, int srcStep, const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_32s_C4R(const int32_t* pSrc, int srcStep, const int32_t value[4], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_32s_AC4R(const int32_t* pSrc, int srcStep, const int32_t value[3], int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiXorC_32s_C1IR(int32_t value, int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_32s_C3IR(const int32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_32s_C4IR(const int32_t value[4], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiXorC_32s_AC4IR(const int32_t value[3], int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Bitwise not: dst = ~src.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiNot_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiNot_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiNot_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiNot_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiNot_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiNot_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiNot_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiNot_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize);

/* Sign and magnitude from two's complement, and back again: negative values keep their sign bit, and the other bits
 * become the magnitude (8s: -1 becomes 0x81). The lowest value stays as it is.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiComplement_8s_C1R(const int8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_8s_C3R(const int8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_8s_C4R(const int8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_8s_AC4R(const int8_t* pSrc, int srcStep, int8_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_8s_C1IR(int8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_8s_C3IR(int8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_8s_C4IR(int8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_8s_AC4IR(int8_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_32s_C1R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_32s_C3R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_32s_C4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_32s_AC4R(const int32_t* pSrc, int srcStep, int32_t* pDst, int dstStep, Size2D roiSize);
StatusCode kroiComplement_32s_C1IR(int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_32s_C3IR(int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_32s_C4IR(int32_t* pSrcDst, int srcDstStep, Size2D roiSize);
StatusCode kroiComplement_32s_AC4IR(int32_t* pSrcDst, int srcDstStep, Size2D roiSize);

#ifdef __cplusplus
}
#endif
#endif
