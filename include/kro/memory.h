/* Image memory with aligned rows. It is a convenience: all functions take any other memory too.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * Steps count bytes, whatever the elements are:
 *
 *     int step;
 *     float* pImage = kroiMalloc_32f_C3(640, 480, &step);
 *     float* pRow = (float*)((uint8_t*)pImage + 20 * step);
 *     pRow[3 * 10 + 2] = 1.0f;      // the last channel of pixel (10, 20)
 *     kroiFree(pImage);
 */
#ifndef KRO_MEMORY_H
#define KRO_MEMORY_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Memory for an image of widthPixels x heightPixels, whose rows begin on 64-byte boundaries; the pixels hold anything.
 * The function returns the first pixel and writes the step to pStepBytes. It returns null when pStepBytes is null, a
 * size is below 1 or too large, or memory is short. Test the result, not the step. */
uint8_t* kroiMalloc_8u_C1(int widthPixels, int heightPixels, int* pStepBytes);
uint8_t* kroiMalloc_8u_C2(int widthPixels, int heightPixels, int* pStepBytes);
uint8_t* kroiMalloc_8u_C3(int widthPixels, int heightPixels, int* pStepBytes);
uint8_t* kroiMalloc_8u_C4(int widthPixels, int heightPixels, int* pStepBytes);
uint8_t* kroiMalloc_8u_AC4(int widthPixels, int heightPixels, int* pStepBytes);
uint16_t* kroiMalloc_16u_C1(int widthPixels, int heightPixels, int* pStepBytes);
uint16_t* kroiMalloc_16u_C2(int widthPixels, int heightPixels, int* pStepBytes);
uint16_t* kroiMalloc_16u_C3(int widthPixels, int heightPixels, int* pStepBytes);
uint16_t* kroiMalloc_16u_C4(int widthPixels, int heightPixels, int* pStepBytes);
uint16_t* kroiMalloc_16u_AC4(int widthPixels, int heightPixels, int* pStepBytes);
int16_t* kroiMalloc_16s_C1(int widthPixels, int heightPixels, int* pStepBytes);
int16_t* kroiMalloc_16s_C2(int widthPixels, int heightPixels, int* pStepBytes);
int16_t* kroiMalloc_16s_C3(int widthPixels, int heightPixels, int* pStepBytes);
int16_t* kroiMalloc_16s_C4(int widthPixels, int heightPixels, int* pStepBytes);
int16_t* kroiMalloc_16s_AC4(int widthPixels, int heightPixels, int* pStepBytes);
int32_t* kroiMalloc_32s_C1(int widthPixels, int heightPixels, int* pStepBytes);
int32_t* kroiMalloc_32s_C2(int widthPixels, int heightPixels, int* pStepBytes);
int32_t* kroiMalloc_32s_C3(int widthPixels, int heightPixels, int* pStepBytes);
int32_t* kroiMalloc_32s_C4(int widthPixels, int heightPixels, int* pStepBytes);
int32_t* kroiMalloc_32s_AC4(int widthPixels, int heightPixels, int* pStepBytes);
float* kroiMalloc_32f_C1(int widthPixels, int heightPixels, int* pStepBytes);
float* kroiMalloc_32f_C2(int widthPixels, int heightPixels, int* pStepBytes);
float* kroiMalloc_32f_C3(int widthPixels, int heightPixels, int* pStepBytes);
float* kroiMalloc_32f_C4(int widthPixels, int heightPixels, int* pStepBytes);
float* kroiMalloc_32f_AC4(int widthPixels, int heightPixels, int* pStepBytes);
Complex32s* kroiMalloc_32sc_C1(int widthPixels, int heightPixels, int* pStepBytes);
Complex32s* kroiMalloc_32sc_C2(int widthPixels, int heightPixels, int* pStepBytes);
Complex32s* kroiMalloc_32sc_C3(int widthPixels, int heightPixels, int* pStepBytes);
Complex32s* kroiMalloc_32sc_C4(int widthPixels, int heightPixels, int* pStepBytes);
Complex32s* kroiMalloc_32sc_AC4(int widthPixels, int heightPixels, int* pStepBytes);
Complex32f* kroiMalloc_32fc_C1(int widthPixels, int heightPixels, int* pStepBytes);
Complex32f* kroiMalloc_32fc_C2(int widthPixels, int heightPixels, int* pStepBytes);
Complex32f* kroiMalloc_32fc_C3(int widthPixels, int heightPixels, int* pStepBytes);
Complex32f* kroiMalloc_32fc_C4(int widthPixels, int heightPixels, int* pStepBytes);
Complex32f* kroiMalloc_32fc_AC4(int widthPixels, int heightPixels, int* pStepBytes);
uint8_t* kroiMalloc_8u_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint8_t* kroiMalloc_8u_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint8_t* kroiMalloc_8u_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint8_t* kroiMalloc_8u_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint8_t* kroiMalloc_8u_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint16_t* kroiMalloc_16u_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint16_t* kroiMalloc_16u_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint16_t* kroiMalloc_16u_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint16_t* kroiMalloc_16u_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
uint16_t* kroiMalloc_16u_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int16_t* kroiMalloc_16s_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int16_t* kroiMalloc_16s_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int16_t* kroiMalloc_16s_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int16_t* kroiMalloc_16s_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int16_t* kroiMalloc_16s_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int32_t* kroiMalloc_32s_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int32_t* kroiMalloc_32s_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int32_t* kroiMalloc_32s_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int32_t* kroiMalloc_32s_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
int32_t* kroiMalloc_32s_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
float* kroiMalloc_32f_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
float* kroiMalloc_32f_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
float* kroiMalloc_32f_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
float* kroiMalloc_32f_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
float* kroiMalloc_32f_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32s* kroiMalloc_32sc_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32s* kroiMalloc_32sc_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32s* kroiMalloc_32sc_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32s* kroiMalloc_32sc_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32s* kroiMalloc_32sc_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32f* kroiMalloc_32fc_C1_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32f* kroiMalloc_32fc_C2_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32f* kroiMalloc_32fc_C3_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32f* kroiMalloc_32fc_C4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);
Complex32f* kroiMalloc_32fc_AC4_L(int64_t widthPixels, int64_t heightPixels, int64_t* pStepBytes);

/* Releases what any of these functions returned, also null. */
void kroiFree(void* ptr);

#ifdef __cplusplus
}
#endif
#endif
