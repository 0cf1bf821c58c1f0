/* Window functions: an image multiplied by weights that fall from its middle to its edges, as before a Fourier
 * transform.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * With t going from 0 to 1 along a row or column, its window is 1 - |2 t - 1| for Bartlett and 0.54 - 0.46 cos(2 pi t)
 * for Hamming. Round windows depend on r, how far a pixel's outer corner lies from the middle, which is 1 on the
 * ellipse that fits the region: where its centre lies dx and dy from the middle of W x H pixels,
 *     r = hypot((|dx| + 1/2) / (W/2), (|dy| + 1/2) / (H/2)).
 * Only the middle row of an odd height and the middle column of an odd width take the window of a row or column.
 * Products are computed in floats, and integers rounded in the caller's mode.
 * Here StatusBadSize means a width or height below 3. */
#ifndef KRO_WINDOW_FUNCTIONS_H
#define KRO_WINDOW_FUNCTIONS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* The size in bytes of a window's work buffer. dataType is DataType8u, DataType16u or DataType32f.
 * Statuses: StatusNullPointer, StatusBadSize. StatusUnsupportedDataType: none of the above. StatusSizeTooLarge: 2^31
 * bytes or more. */
StatusCode kroiWinBartlettGetBufferSize(DataType dataType, Size2D roiSize, int* pSize);
StatusCode kroiWinBartlettSepGetBufferSize(DataType dataType, Size2D roiSize, int* pSize);
StatusCode kroiWinHammingGetBufferSize(DataType dataType, Size2D roiSize, int* pSize);
StatusCode kroiWinHammingSepGetBufferSize(DataType dataType, Size2D roiSize, int* pSize);

/* A cone: 1 - r, and 0 outside the ellipse.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiWinBartlett_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlett_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlett_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlett_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlett_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlett_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);

/* A raised cosine: 0.54 + 0.46 cos(pi r), and 0.08 outside the ellipse.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiWinHamming_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHamming_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHamming_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHamming_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHamming_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHamming_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);

/* Separable windows: the product of a row's window and a column's.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiWinBartlettSep_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlettSep_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlettSep_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlettSep_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlettSep_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinBartlettSep_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHammingSep_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHammingSep_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHammingSep_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHammingSep_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHammingSep_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, uint8_t* pBuffer);
StatusCode kroiWinHammingSep_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t* pBuffer);

#ifdef __cplusplus
}
#endif

#endif
