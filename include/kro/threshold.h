/* Thresholds: elements beyond a limit are clamped to it or replaced. An element equal to its threshold is not beyond
 * it. For an image in black and white call kroiCompareC of kro/compare.h.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * The alpha of 32f AC4 is never written by the functions that replace elements with a value. */
#ifndef KRO_THRESHOLD_H
#define KRO_THRESHOLD_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Elements beyond the threshold become the threshold: those below it with CmpLess, those above it with CmpGreater. NaN
 * becomes the threshold too.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. StatusUnsupportedMode: cmpOp is neither of the two. */
StatusCode kroiThreshold_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t threshold, CmpOp cmpOp);
/* Each channel is judged against its own entry, so one pixel can be changed in one channel and
   kept in another. With CmpLess and thresholds {10, 20, 30}, the pixel (5, 25, 30) becomes (10,
   25, 30): 5 is raised to 10, 25 is already above 20, and 30 equals its threshold and stays. The
   [3] in the parameter is only a pointer to the compiler, so a shorter array is not rejected at
   the call. */
StatusCode kroiThreshold_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], CmpOp cmpOp);
/* The pixel has four channels but threshold has three entries: the alpha has none, so no limit can
   be given for it here. */
StatusCode kroiThreshold_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], CmpOp cmpOp);
/* In the in-place forms one pointer and one step serve for both reading and writing, so the
   elements that were clamped are lost; use the form with pSrc and pDst where they are still
   needed. A second call with the same arguments changes nothing more, as an element equal to its
   threshold is not beyond it. */
StatusCode kroiThreshold_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t threshold, CmpOp cmpOp);
StatusCode kroiThreshold_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], CmpOp cmpOp);
/* The threshold has the type of the elements. For unsigned elements the ends of the range switch
   the clamp off: nothing is below 0 with CmpLess, and nothing is above 65535 with CmpGreater. An
   int that does not fit is converted at the call without an error, so 70000 arrives as 4464 (70000
   - 65536). Check the range before the call if the limit is computed in a wider type. */
StatusCode kroiThreshold_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t threshold, CmpOp cmpOp);
StatusCode kroiThreshold_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t threshold, CmpOp cmpOp);
StatusCode kroiThreshold_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], CmpOp cmpOp);
/* The comparison is signed: with CmpLess and threshold -100, -300 becomes -100 while -50 stays.
   Unsigned data must therefore go to the 16u functions and not be cast to fit here, since the bits
   of 40000 read as int16_t are -25536 and would count as below 0. */
StatusCode kroiThreshold_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t threshold, CmpOp cmpOp);
StatusCode kroiThreshold_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t threshold, CmpOp cmpOp);
StatusCode kroiThreshold_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], CmpOp cmpOp);
/* NaN compares false with every number, so a plain test for "below" or "above" would let it
   through; the rule that it becomes the threshold needs a test of the form "not (element >=
   threshold)" for CmpLess and "not (element <= threshold)" for CmpGreater. With CmpLess and
   threshold 0.5, 0.25 and NaN both become 0.5 and 0.75 stays. After either mode the elements hold
   no NaN, provided that the threshold is not NaN itself. */
StatusCode kroiThreshold_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float threshold, CmpOp cmpOp);
StatusCode kroiThreshold_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], CmpOp cmpOp);
/* To hold an image within two limits, call this once with CmpLess and the lower limit and once
   with CmpGreater and the upper one. For ordinary numbers the order of the two calls does not
   matter while the lower limit is not above the upper. If they are crossed, the later call wins:
   CmpLess with 200 and then CmpGreater with 50 leaves 50 everywhere. */
StatusCode kroiThreshold_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float threshold, CmpOp cmpOp);
StatusCode kroiThreshold_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], CmpOp cmpOp);
StatusCode kroiThreshold_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], CmpOp cmpOp);

/* Elements below the threshold, and NaN, become the threshold.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiThreshold_LT_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t threshold);
/* The direction is fixed by the function, so there is no cmpOp and no StatusUnsupportedMode; the
   result is that of kroiThreshold with CmpLess, the larger of element and threshold. For unsigned
   elements an entry of 0 leaves its channel as it is: with {0, 128, 0} the pixel (7, 100, 3)
   becomes (7, 128, 3). */
StatusCode kroiThreshold_LT_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_LT_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_LT_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t threshold);
StatusCode kroiThreshold_LT_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_LT_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_LT_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t threshold);
StatusCode kroiThreshold_LT_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3]);
StatusCode kroiThreshold_LT_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3]);
StatusCode kroiThreshold_LT_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t threshold);
StatusCode kroiThreshold_LT_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3]);
StatusCode kroiThreshold_LT_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3]);
/* A threshold of 0 removes the negative elements and keeps the others: -5 becomes 0 and 12 stays.
   To leave a channel of signed elements unchanged, the neutral threshold is -32768 and not 0 as
   for the unsigned types. */
StatusCode kroiThreshold_LT_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t threshold);
StatusCode kroiThreshold_LT_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3]);
StatusCode kroiThreshold_LT_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3]);
StatusCode kroiThreshold_LT_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t threshold);
StatusCode kroiThreshold_LT_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3]);
StatusCode kroiThreshold_LT_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3]);
/* NaN ends up at the lower limit, so a threshold of 0 both removes negative elements and turns NaN
   into 0. Positive infinity is above any finite threshold and stays; it takes the GT counterpart
   to bring it down to a finite limit. */
StatusCode kroiThreshold_LT_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float threshold);
StatusCode kroiThreshold_LT_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3]);
StatusCode kroiThreshold_LT_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3]);
StatusCode kroiThreshold_LT_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float threshold);
StatusCode kroiThreshold_LT_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3]);
StatusCode kroiThreshold_LT_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3]);

/* Elements above the threshold, and NaN, become the threshold.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiThreshold_GT_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t threshold);
/* The result is the smaller of element and threshold, the mirror image of the LT functions. With
   {255, 200, 255} only the middle channel can change, because no 8-bit element is above 255: the
   pixel (250, 220, 10) becomes (250, 200, 10). */
StatusCode kroiThreshold_GT_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_GT_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_GT_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t threshold);
StatusCode kroiThreshold_GT_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_GT_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3]);
StatusCode kroiThreshold_GT_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t threshold);
StatusCode kroiThreshold_GT_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3]);
StatusCode kroiThreshold_GT_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3]);
StatusCode kroiThreshold_GT_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t threshold);
StatusCode kroiThreshold_GT_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3]);
StatusCode kroiThreshold_GT_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3]);
/* The neutral threshold for an upper limit is 32767, the largest int16_t. A negative limit is
   allowed by the type: with -10, the elements 5 and 0 become -10 while -20 stays, so the limit
   applies to the signed value and not to the magnitude. */
StatusCode kroiThreshold_GT_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t threshold);
StatusCode kroiThreshold_GT_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3]);
StatusCode kroiThreshold_GT_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3]);
StatusCode kroiThreshold_GT_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t threshold);
StatusCode kroiThreshold_GT_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3]);
StatusCode kroiThreshold_GT_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3]);
/* NaN goes to the upper limit here but to the lower one in the LT functions, so when both are used
   to hold an image within 0 and 1, the first call decides where NaN lands. LT with 0 first turns
   NaN into 0, which GT with 1 then keeps; GT with 1 first turns it into 1, which LT with 0 then
   keeps. Do not swap the two calls in code where NaN can occur. */
StatusCode kroiThreshold_GT_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float threshold);
StatusCode kroiThreshold_GT_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3]);
StatusCode kroiThreshold_GT_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3]);
StatusCode kroiThreshold_GT_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float threshold);
StatusCode kroiThreshold_GT_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3]);
StatusCode kroiThreshold_GT_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3]);

/* Elements beyond the threshold become the value: those below it with CmpLess, those above it with CmpGreater. NaN is
 * replaced with CmpLess and kept with CmpGreater.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. StatusUnsupportedMode: cmpOp is neither of the two. */
StatusCode kroiThreshold_Val_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t threshold, uint8_t value, CmpOp cmpOp);
/* The value is independent of the threshold and may lie on either side of it. Channels are
   replaced one by one, not as a whole pixel: with CmpLess, thresholds {10, 10, 10} and values {0,
   0, 0}, the pixel (5, 10, 90) becomes (0, 10, 90). The two arrays have the same type, so the
   compiler does not notice if they are passed in the wrong order. */
StatusCode kroiThreshold_Val_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3], CmpOp cmpOp);
/* Two in-place calls in a row work on each other's results. CmpLess with threshold 50 and value
   255, followed by CmpGreater with threshold 200 and value 0, takes 20 to 255 and then to 0. Where
   both ends are to be replaced according to the original elements, call kroiThreshold_LTValGTVal
   instead. */
StatusCode kroiThreshold_Val_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t threshold, uint8_t value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t threshold, uint16_t value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t threshold, uint16_t value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t threshold, int16_t value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t threshold, int16_t value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3], CmpOp cmpOp);
/* Unlike clamping, the treatment of NaN depends on cmpOp here. With threshold 0 and value -1,
   CmpLess turns NaN into -1, while CmpGreater leaves NaN in the result. Switching an existing call
   from one mode to the other therefore also changes whether later steps have to cope with NaN. */
StatusCode kroiThreshold_Val_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float threshold, float value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], const float value[3], CmpOp cmpOp);
/* As the alpha of pDst is not written, it keeps whatever the destination held before the call; it
   is not copied from pSrc. A caller that uses the alpha of a newly allocated destination must fill
   it separately. */
StatusCode kroiThreshold_Val_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], const float value[3], CmpOp cmpOp);
StatusCode kroiThreshold_Val_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float threshold, float value, CmpOp cmpOp);
StatusCode kroiThreshold_Val_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], const float value[3], CmpOp cmpOp);
/* In place the unwritten alpha is simply the one the image already had, so here it survives the
   call without any further step by the caller. */
StatusCode kroiThreshold_Val_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], const float value[3], CmpOp cmpOp);

/* Elements below the threshold, and NaN, become the value.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiThreshold_LTVal_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t threshold, uint8_t value);
StatusCode kroiThreshold_LTVal_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
/* The fourth channel is treated like the other three, with its own threshold and value, so both
   arrays need four entries. With {10, 10, 10, 128} as thresholds and {0, 0, 0, 0} as values, the
   pixel (5, 50, 90, 100) becomes (0, 50, 90, 0). An array of three made for the AC4 form still
   compiles here, but the fourth entry would then be read past its end. */
StatusCode kroiThreshold_LTVal_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[4], const uint8_t value[4]);
/* Takes three entries per array where the C4 form takes four; choose this one when the fourth
   channel is an alpha that has no threshold of its own. */
StatusCode kroiThreshold_LTVal_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
/* Setting value equal to threshold gives the same result as kroiThreshold_LT. With threshold 30
   and value 0 the dark elements are cleared instead: 29 becomes 0, while 30 and above stay, so the
   result has a gap from 1 to 29. */
StatusCode kroiThreshold_LTVal_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t threshold, uint8_t value);
StatusCode kroiThreshold_LTVal_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
StatusCode kroiThreshold_LTVal_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[4], const uint8_t value[4]);
StatusCode kroiThreshold_LTVal_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
StatusCode kroiThreshold_LTVal_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t threshold, uint16_t value);
StatusCode kroiThreshold_LTVal_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_LTVal_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[4], const uint16_t value[4]);
StatusCode kroiThreshold_LTVal_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_LTVal_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t threshold, uint16_t value);
StatusCode kroiThreshold_LTVal_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_LTVal_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[4], const uint16_t value[4]);
StatusCode kroiThreshold_LTVal_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
/* The value can be one that the kept elements cannot take, which makes the replaced ones easy to
   find later: with threshold 0 and value -1, -7 becomes -1, and a -1 in the result always means
   that the element was negative. */
StatusCode kroiThreshold_LTVal_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t threshold, int16_t value);
StatusCode kroiThreshold_LTVal_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
StatusCode kroiThreshold_LTVal_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[4], const int16_t value[4]);
StatusCode kroiThreshold_LTVal_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
StatusCode kroiThreshold_LTVal_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t threshold, int16_t value);
StatusCode kroiThreshold_LTVal_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
StatusCode kroiThreshold_LTVal_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[4], const int16_t value[4]);
StatusCode kroiThreshold_LTVal_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
/* NaN counts as below, whatever the threshold. Nothing is below negative infinity, so with that as
   the threshold only NaN is replaced and the numbers stay as they are, which makes this a way to
   fill gaps marked by NaN. */
StatusCode kroiThreshold_LTVal_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float threshold, float value);
StatusCode kroiThreshold_LTVal_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], const float value[3]);
/* Here the fourth channel is compared and written like the rest, NaN included. That is the
   difference from the 32f AC4 form, which leaves the alpha of the destination alone, so the two
   cannot be exchanged just by lengthening the arrays. */
StatusCode kroiThreshold_LTVal_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[4], const float value[4]);
StatusCode kroiThreshold_LTVal_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], const float value[3]);
StatusCode kroiThreshold_LTVal_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float threshold, float value);
StatusCode kroiThreshold_LTVal_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], const float value[3]);
StatusCode kroiThreshold_LTVal_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[4], const float value[4]);
StatusCode kroiThreshold_LTVal_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], const float value[3]);

/* Elements above the threshold become the value; NaN is kept.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. */
StatusCode kroiThreshold_GTVal_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t threshold, uint8_t value);
/* A threshold of 255 leaves its channel unchanged. With thresholds {200, 255, 200} and values {0,
   0, 0}, the pixel (201, 255, 200) becomes (0, 255, 200): 201 is above its limit, while 255 and
   200 only equal theirs. */
StatusCode kroiThreshold_GTVal_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
/* Needs four entries in each array, as the fourth channel has its own threshold and value; to
   leave that channel as it is, give it the threshold 255. */
StatusCode kroiThreshold_GTVal_8u_C4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[4], const uint8_t value[4]);
StatusCode kroiThreshold_GTVal_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
StatusCode kroiThreshold_GTVal_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t threshold, uint8_t value);
StatusCode kroiThreshold_GTVal_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
StatusCode kroiThreshold_GTVal_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[4], const uint8_t value[4]);
StatusCode kroiThreshold_GTVal_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t threshold[3], const uint8_t value[3]);
StatusCode kroiThreshold_GTVal_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t threshold, uint16_t value);
StatusCode kroiThreshold_GTVal_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_GTVal_16u_C4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[4], const uint16_t value[4]);
StatusCode kroiThreshold_GTVal_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_GTVal_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t threshold, uint16_t value);
StatusCode kroiThreshold_GTVal_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_GTVal_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[4], const uint16_t value[4]);
StatusCode kroiThreshold_GTVal_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t threshold[3], const uint16_t value[3]);
StatusCode kroiThreshold_GTVal_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t threshold, int16_t value);
StatusCode kroiThreshold_GTVal_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
StatusCode kroiThreshold_GTVal_16s_C4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[4], const int16_t value[4]);
StatusCode kroiThreshold_GTVal_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
StatusCode kroiThreshold_GTVal_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t threshold, int16_t value);
StatusCode kroiThreshold_GTVal_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
StatusCode kroiThreshold_GTVal_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[4], const int16_t value[4]);
StatusCode kroiThreshold_GTVal_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t threshold[3], const int16_t value[3]);
/* An ordinary "element > threshold" has the required effect on NaN, since it is false for NaN and
   the element stays. Positive infinity is above any finite threshold and is replaced. To get rid
   of NaN as well, use an LTVal call too; this function does not remove it for any threshold. */
StatusCode kroiThreshold_GTVal_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float threshold, float value);
StatusCode kroiThreshold_GTVal_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], const float value[3]);
StatusCode kroiThreshold_GTVal_32f_C4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[4], const float value[4]);
StatusCode kroiThreshold_GTVal_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float threshold[3], const float value[3]);
StatusCode kroiThreshold_GTVal_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float threshold, float value);
StatusCode kroiThreshold_GTVal_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], const float value[3]);
StatusCode kroiThreshold_GTVal_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[4], const float value[4]);
/* The alpha stays as it was, even if it is above the thresholds of the other channels; the C4 form
   is the one that can change it. */
StatusCode kroiThreshold_GTVal_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float threshold[3], const float value[3]);

/* Elements below thresholdLT, and NaN, become valueLT, and those above thresholdGT become valueGT.
 * Statuses: StatusNullPointer, StatusBadSize, StatusBadStep. StatusBadThresholds: thresholdLT is above thresholdGT in a
 * channel. */
StatusCode kroiThreshold_LTValGTVal_8u_C1R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, uint8_t thresholdLT, uint8_t valueLT, uint8_t thresholdGT, uint8_t valueGT);
/* The arrays come in pairs, threshold then value, first for the lower end and then for the upper.
   All four have the same type, so a wrong order compiles. With thresholdLT 50, valueLT 0,
   thresholdGT 200 and valueGT 255 in each channel, the pixel (20, 50, 220) becomes (0, 50, 255);
   elements from 50 to 200, both ends included, are kept. */
StatusCode kroiThreshold_LTValGTVal_8u_C3R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t thresholdLT[3], const uint8_t valueLT[3], const uint8_t thresholdGT[3], const uint8_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_8u_AC4R(const uint8_t* pSrc, int srcStep, uint8_t* pDst, int dstStep, Size2D roiSize, const uint8_t thresholdLT[3], const uint8_t valueLT[3], const uint8_t thresholdGT[3], const uint8_t valueGT[3]);
/* Both tests apply to the element as it was before the call, so a replaced element is not tested
   again. With thresholdLT 50, valueLT 255, thresholdGT 200 and valueGT 0, 20 becomes 255 and stays
   so, although 255 is above 200. A call of LTVal followed by GTVal would turn it into 0. */
StatusCode kroiThreshold_LTValGTVal_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, uint8_t thresholdLT, uint8_t valueLT, uint8_t thresholdGT, uint8_t valueGT);
/* One crossed channel is enough for StatusBadThresholds: thresholdLT {10, 200, 10} with
   thresholdGT {20, 100, 20} fails because of the middle one, although the other two are in order. */
StatusCode kroiThreshold_LTValGTVal_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t thresholdLT[3], const uint8_t valueLT[3], const uint8_t thresholdGT[3], const uint8_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint8_t thresholdLT[3], const uint8_t valueLT[3], const uint8_t thresholdGT[3], const uint8_t valueGT[3]);
/* Equal thresholds are accepted, as only a thresholdLT above thresholdGT is an error. With both at
   100, 99 becomes valueLT, 101 becomes valueGT and only 100 itself is kept. */
StatusCode kroiThreshold_LTValGTVal_16u_C1R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, uint16_t thresholdLT, uint16_t valueLT, uint16_t thresholdGT, uint16_t valueGT);
StatusCode kroiThreshold_LTValGTVal_16u_C3R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t thresholdLT[3], const uint16_t valueLT[3], const uint16_t thresholdGT[3], const uint16_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_16u_AC4R(const uint16_t* pSrc, int srcStep, uint16_t* pDst, int dstStep, Size2D roiSize, const uint16_t thresholdLT[3], const uint16_t valueLT[3], const uint16_t thresholdGT[3], const uint16_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, uint16_t thresholdLT, uint16_t valueLT, uint16_t thresholdGT, uint16_t valueGT);
StatusCode kroiThreshold_LTValGTVal_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t thresholdLT[3], const uint16_t valueLT[3], const uint16_t thresholdGT[3], const uint16_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D roiSize, const uint16_t thresholdLT[3], const uint16_t valueLT[3], const uint16_t thresholdGT[3], const uint16_t valueGT[3]);
/* With each value equal to its threshold this clamps to a range in one call: for -100 and 100,
   -150 becomes -100, 150 becomes 100 and 30 stays. The values themselves are not bound by the
   order required of the thresholds. */
StatusCode kroiThreshold_LTValGTVal_16s_C1R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, int16_t thresholdLT, int16_t valueLT, int16_t thresholdGT, int16_t valueGT);
StatusCode kroiThreshold_LTValGTVal_16s_C3R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t thresholdLT[3], const int16_t valueLT[3], const int16_t thresholdGT[3], const int16_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_16s_AC4R(const int16_t* pSrc, int srcStep, int16_t* pDst, int dstStep, Size2D roiSize, const int16_t thresholdLT[3], const int16_t valueLT[3], const int16_t thresholdGT[3], const int16_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, int16_t thresholdLT, int16_t valueLT, int16_t thresholdGT, int16_t valueGT);
StatusCode kroiThreshold_LTValGTVal_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t thresholdLT[3], const int16_t valueLT[3], const int16_t thresholdGT[3], const int16_t valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D roiSize, const int16_t thresholdLT[3], const int16_t valueLT[3], const int16_t thresholdGT[3], const int16_t valueGT[3]);
/* NaN takes valueLT and not valueGT, and no NaN is kept as it would be by GTVal alone. With
   thresholdLT 0, valueLT 0, thresholdGT 1 and valueGT 1, NaN becomes 0, 1.5 becomes 1 and 0.5
   stays, the same as LT with 0 followed by GT with 1. */
StatusCode kroiThreshold_LTValGTVal_32f_C1R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, float thresholdLT, float valueLT, float thresholdGT, float valueGT);
StatusCode kroiThreshold_LTValGTVal_32f_C3R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float thresholdLT[3], const float valueLT[3], const float thresholdGT[3], const float valueGT[3]);
/* Replaces elements with a value, so the rule for the 32f alpha holds here too: the alpha in pDst
   is left as it was before the call, and the thresholds and values cover only the other three
   channels. */
StatusCode kroiThreshold_LTValGTVal_32f_AC4R(const float* pSrc, int srcStep, float* pDst, int dstStep, Size2D roiSize, const float thresholdLT[3], const float valueLT[3], const float thresholdGT[3], const float valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D roiSize, float thresholdLT, float valueLT, float thresholdGT, float valueGT);
StatusCode kroiThreshold_LTValGTVal_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float thresholdLT[3], const float valueLT[3], const float thresholdGT[3], const float valueGT[3]);
StatusCode kroiThreshold_LTValGTVal_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D roiSize, const float thresholdLT[3], const float valueLT[3], const float thresholdGT[3], const float valueGT[3]);

/* A threshold for an image, by Otsu's criterion: pThreshold gets the level for which the variance between the elements
 * up to it and those above it is largest; where levels tie, rounding decides. Levels that leave less than 2^-23 of the
 * elements on one side do not count, and without any other it is 0: so for a flat image, also with one odd pixel in
 * 4000 x 4000. To part the two in white and black:
 *
 *     uint8_t threshold;
 *     kroiComputeThreshold_Otsu_8u_C1R(pSrc, srcStep, roiSize, &threshold);
 *     kroiCompareC_8u_C1R(pSrc, srcStep, threshold, pDst, dstStep, roiSize, CmpGreater);      // kro/compare.h
 *
 * Statuses: StatusNullPointer, StatusBadSize. StatusBadStep: the step is below the width. */
StatusCode kroiComputeThreshold_Otsu_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D roiSize, uint8_t* pThreshold);

#ifdef __cplusplus
}
#endif
#endif
