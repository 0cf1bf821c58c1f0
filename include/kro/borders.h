/* Images with a border: a source is copied into a larger region, and the pixels around it are made.
 * kro/types.h explains names, arguments and the common statuses.
 *
 * The source of srcRoiSize lands topBorderHeight rows below and leftBorderWidth pixels to the right of the first pixel
 * of the destination. dstRoiSize is the size of the whole, borders included, so that the right and the bottom border
 * take what remains. Borders may be empty, and larger than the source.
 *
 * In place, pSrcDst leads to the first pixel of the source, which lies inside the larger region already, and only the
 * border around it is written. Calls with pSrc equal to pDst do the same, and use dstStep; but for constant borders
 * source and destination must not overlap.
 *
 * StatusBadSize is also given when a border is negative or the source with its top and left border does not fit into
 * the destination. */
#ifndef KRO_BORDERS_H
#define KRO_BORDERS_H

#include <kro/types.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Constant border: every border pixel gets the value.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiCopyConstBorder_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, uint8_t value);
/* Sizes and borders count pixels, not channel values: a left border of 2 pixels is 6 values wide
   here, filled as value[0], value[1], value[2] and again from value[0]. As a parameter, value is
   only a pointer, so the compiler does not check that three entries stand behind it. */
StatusCode kroiCopyConstBorder_8u_C3R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint8_t value[3]);
/* This form needs four values. Since array parameters are pointers, it has the same C type as the
   C3R and AC4R forms of 8u, and a call of the wrong one compiles. */
StatusCode kroiCopyConstBorder_8u_C4R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint8_t value[4]);
/* The value has three entries where the C4R form has four, so the caller states nothing for a
   fourth channel. */
StatusCode kroiCopyConstBorder_8u_AC4R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint8_t value[3]);
/* With one channel the value is passed directly and converted at the call like any C argument:
   65536 becomes 0 and -1 becomes 65535. The function sees only the converted number, so no status
   can tell. */
StatusCode kroiCopyConstBorder_16u_C1R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, uint16_t value);
/* The element type of the array has to match. C converts single arguments, but not what a pointer
   leads to, so colours held as int or uint8_t must first be copied into uint16_t entries. */
StatusCode kroiCopyConstBorder_16u_C3R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint16_t value[3]);
/* Right and bottom follow from the other arguments. For a source of 4 x 3 pixels in a destination
   of 10 x 8, with topBorderHeight 2 and leftBorderWidth 3, the right border is 10 - 3 - 4 = 3
   pixels wide and the bottom one 8 - 2 - 3 = 3 rows high. */
StatusCode kroiCopyConstBorder_16u_C4R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint16_t value[4]);
/* The height of the top border comes before the width of the left one. Swapping them can go
   unnoticed: for 4 x 3 pixels in 10 x 8, borders of 2 and 3 fit either way round, and the source
   merely lands in the wrong place. */
StatusCode kroiCopyConstBorder_16u_AC4R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint16_t value[3]);
/* A value beyond -32768 to 32767 is converted before the function starts, so it cannot notice that
   the number was out of range. */
StatusCode kroiCopyConstBorder_16s_C1R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, int16_t value);
/* The borders must leave room for the source: with 4 x 3 pixels in a destination of 10 x 8,
   leftBorderWidth can be at most 6 and topBorderHeight at most 5. One more of either gives
   StatusBadSize. */
StatusCode kroiCopyConstBorder_16s_C3R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int16_t value[3]);
/* With equal sizes both borders have to be 0, and the call is a plain copy. Any positive border
   would push the source out of the destination and gives StatusBadSize. */
StatusCode kroiCopyConstBorder_16s_C4R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int16_t value[4]);
StatusCode kroiCopyConstBorder_16s_AC4R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int16_t value[3]);
/* A floating-point argument loses its fraction on the way into value: 2.7 becomes 2 and -2.7
   becomes -2. */
StatusCode kroiCopyConstBorder_32s_C1R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, int32_t value);
/* Both sizes have the same type, so the compiler accepts them in the wrong order. Unless they are
   equal, a destination passed as the source does not fit into the smaller region, and
   StatusBadSize reveals the mistake. */
StatusCode kroiCopyConstBorder_32s_C3R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int32_t value[3]);
StatusCode kroiCopyConstBorder_32s_C4R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int32_t value[4]);
StatusCode kroiCopyConstBorder_32s_AC4R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int32_t value[3]);
/* The value is narrowed to single precision at the call: 0.1 arrives as the float nearest to it,
   and 16777217 normally as 16777216. Code that later looks for border pixels must compare with the
   float, not with the number it started from. */
StatusCode kroiCopyConstBorder_32f_C1R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, float value);
/* The entries belong to the channels by position: {0, 0.5f, 1} gives every border pixel 0 in its
   first channel, 0.5 in the second and 1 in the third. The same number in all channels has to be
   written three times. */
StatusCode kroiCopyConstBorder_32f_C3R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const float value[3]);
StatusCode kroiCopyConstBorder_32f_C4R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const float value[4]);
StatusCode kroiCopyConstBorder_32f_AC4R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const float value[3]);
/* The border lies before and after pSrcDst, so the pointer has to be moved into the buffer first.
   With 2 rows above and 3 pixels to the left it is the start of the whole region plus 2 *
   srcDstStep + 3. */
StatusCode kroiCopyConstBorder_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, uint8_t value);
/* With three values for each pixel, the source begins 3 * leftBorderWidth elements into its row:
   element 6 for a border of 2 pixels. Moving the pointer by only 2 elements would start in the
   middle of a pixel and shift the channels. */
StatusCode kroiCopyConstBorder_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint8_t value[3]);
/* One step serves source and destination, as both are the same memory. It has to span a whole row
   of dstRoiSize: at least 40 bytes for a destination 10 pixels wide, even if the source fills only
   16 of them. With less, the border of one row would land in the next. */
StatusCode kroiCopyConstBorder_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint8_t value[4]);
StatusCode kroiCopyConstBorder_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint8_t value[3]);
/* The source keeps its values, so the call can be repeated with another value to repaint the
   border, as long as the sizes and borders stay the same. */
StatusCode kroiCopyConstBorder_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, uint16_t value);
/* The function gets a pointer and sizes, but not the bounds of the buffer. The caller has to make
   sure that topBorderHeight rows above and leftBorderWidth pixels to the left of pSrcDst belong to
   it, and the rows and pixels that remain below and to the right. */
StatusCode kroiCopyConstBorder_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint16_t value[3]);
StatusCode kroiCopyConstBorder_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint16_t value[4]);
StatusCode kroiCopyConstBorder_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const uint16_t value[3]);
/* If the sizes are equal and both borders 0, there is no border and nothing is written. */
StatusCode kroiCopyConstBorder_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, int16_t value);
StatusCode kroiCopyConstBorder_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int16_t value[3]);
StatusCode kroiCopyConstBorder_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int16_t value[4]);
StatusCode kroiCopyConstBorder_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int16_t value[3]);
/* The copying form does the same when pSrc equals pDst. Its pDst is then the first pixel of the
   source, not the first of the whole destination as in a real copy, and its srcStep plays no part. */
StatusCode kroiCopyConstBorder_32s_C1IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, int32_t value);
StatusCode kroiCopyConstBorder_32s_C3IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int32_t value[3]);
StatusCode kroiCopyConstBorder_32s_C4IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int32_t value[4]);
StatusCode kroiCopyConstBorder_32s_AC4IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const int32_t value[3]);
/* The border pixels need no content before the call, since they are overwritten. An image computed
   straight into the middle of a larger buffer therefore gets its border without a second copy. */
StatusCode kroiCopyConstBorder_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, float value);
StatusCode kroiCopyConstBorder_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const float value[3]);
/* dstRoiSize counts the source as well as the border: for 1 pixel all around a source of 100 x 80
   it is 102 x 82. */
StatusCode kroiCopyConstBorder_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const float value[4]);
StatusCode kroiCopyConstBorder_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth, const float value[3]);
/* Steps and borders are int64_t in the _L forms. Smaller integers widen at the call without loss,
   but Size2DL is a type of its own, so a Size2D variable cannot be passed and its width and height
   have to be carried over. */
StatusCode kroiCopyConstBorder_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, uint8_t value);
/* An int step ends at 2147483647. A row of 715827883 pixels of three bytes has 2147483649 bytes
   and goes beyond that, so its step fits only an int64_t. */
StatusCode kroiCopyConstBorder_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint8_t value[3]);
StatusCode kroiCopyConstBorder_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint8_t value[4]);
StatusCode kroiCopyConstBorder_8u_AC4R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint8_t value[3]);
/* The opposite mistake compiles in C: an int64_t border of 4294967298, passed to the form without
   _L, does not fit its int and usually arrives as 2. Code with 64-bit sizes should stay with the
   _L forms throughout. */
StatusCode kroiCopyConstBorder_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, uint16_t value);
StatusCode kroiCopyConstBorder_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint16_t value[3]);
StatusCode kroiCopyConstBorder_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint16_t value[4]);
StatusCode kroiCopyConstBorder_16u_AC4R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint16_t value[3]);
StatusCode kroiCopyConstBorder_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, int16_t value);
StatusCode kroiCopyConstBorder_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int16_t value[3]);
StatusCode kroiCopyConstBorder_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int16_t value[4]);
StatusCode kroiCopyConstBorder_16s_AC4R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int16_t value[3]);
/* The suffix widens the geometry, not the pixels: value is still converted to 32 bits at the call. */
StatusCode kroiCopyConstBorder_32s_C1R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, int32_t value);
StatusCode kroiCopyConstBorder_32s_C3R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int32_t value[3]);
StatusCode kroiCopyConstBorder_32s_C4R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int32_t value[4]);
StatusCode kroiCopyConstBorder_32s_AC4R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int32_t value[3]);
/* A function pointer for the form without _L cannot hold this one, because the arguments differ in
   width. A table that selects functions needs one pointer type for each width. */
StatusCode kroiCopyConstBorder_32f_C1R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, float value);
StatusCode kroiCopyConstBorder_32f_C3R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const float value[3]);
/* A pixel of four floats has 16 bytes, so a row of 134217728 pixels already has 2^31 bytes, one
   more than an int can hold. */
StatusCode kroiCopyConstBorder_32f_C4R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const float value[4]);
StatusCode kroiCopyConstBorder_32f_AC4R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const float value[3]);
/* The offset to pSrcDst has to be computed in 64 bits. With int operands, 50000 rows times a step
   of 50000 is 2500000000 and overflows before the result reaches an int64_t. */
StatusCode kroiCopyConstBorder_8u_C1IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, uint8_t value);
StatusCode kroiCopyConstBorder_8u_C3IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint8_t value[3]);
StatusCode kroiCopyConstBorder_8u_C4IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint8_t value[4]);
StatusCode kroiCopyConstBorder_8u_AC4IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint8_t value[3]);
StatusCode kroiCopyConstBorder_16u_C1IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, uint16_t value);
StatusCode kroiCopyConstBorder_16u_C3IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint16_t value[3]);
/* For an even border, each side of dstRoiSize is that of the source plus twice the border. An odd
   difference leaves the extra pixel to the right or below: 7 more columns with leftBorderWidth 3
   make a right border of 4. */
StatusCode kroiCopyConstBorder_16u_C4IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint16_t value[4]);
StatusCode kroiCopyConstBorder_16u_AC4IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const uint16_t value[3]);
StatusCode kroiCopyConstBorder_16s_C1IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, int16_t value);
StatusCode kroiCopyConstBorder_16s_C3IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int16_t value[3]);
StatusCode kroiCopyConstBorder_16s_C4IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int16_t value[4]);
StatusCode kroiCopyConstBorder_16s_AC4IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int16_t value[3]);
/* srcRoiSize decides which pixels are spared. If it is smaller than the real source, the columns
   and rows left out count as border and are overwritten with the value. */
StatusCode kroiCopyConstBorder_32s_C1IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, int32_t value);
StatusCode kroiCopyConstBorder_32s_C3IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int32_t value[3]);
StatusCode kroiCopyConstBorder_32s_C4IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int32_t value[4]);
StatusCode kroiCopyConstBorder_32s_AC4IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const int32_t value[3]);
/* If srcRoiSize is larger than the real source but still fits, the surplus counts as source, and
   whatever the memory held there stays in place of the border. */
StatusCode kroiCopyConstBorder_32f_C1IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, float value);
StatusCode kroiCopyConstBorder_32f_C3IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const float value[3]);
StatusCode kroiCopyConstBorder_32f_C4IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const float value[4]);
StatusCode kroiCopyConstBorder_32f_AC4IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth, const float value[3]);

/* Replicated border: every border pixel repeats the nearest pixel of the source.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiCopyReplicateBorder_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Whole pixels are repeated, their three channels together: pixels A B C D with 2 more on either
   side become A A | A B C D | D D. The C1R form over three times the width would repeat a single
   channel value instead. */
StatusCode kroiCopyReplicateBorder_8u_C3R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* In the corners the nearest pixel is a corner of the source. With 2 rows above and 3 pixels to
   the left, all 6 pixels of the upper left corner equal the source's first pixel. */
StatusCode kroiCopyReplicateBorder_8u_C4R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_AC4R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A single pixel is enough as a source: 1 x 1 fills the whole destination with its value. */
StatusCode kroiCopyReplicateBorder_16u_C1R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* For a filter that reaches r pixels to each side, the destination needs 2r more columns and rows
   than the source: with r = 2 and 100 x 80 pixels it is 104 x 84, with both borders 2. The filter
   then starts at pixel (2, 2). */
StatusCode kroiCopyReplicateBorder_16u_C3R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Column x of the destination shows source column x - leftBorderWidth, raised to 0 and lowered to
   the width less 1; rows go likewise. With a left border of 3 and a source 4 wide, x = 1 gives -2
   and so column 0, and x = 9 gives 6 and so column 3. */
StatusCode kroiCopyReplicateBorder_16u_C4R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_AC4R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Border values are copies, so the border brings in no number that the source lacks, and its
   minimum and maximum stay those of the source. */
StatusCode kroiCopyReplicateBorder_16s_C1R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C3R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C4R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_AC4R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* The C1R, C3R, C4R and AC4R forms of one type have the same parameters, so the compiler cannot
   catch a wrong number of channels. A row of 4 pixels with three channels has 12 values, of which
   the C1R form would take only the first 4 as its source. */
StatusCode kroiCopyReplicateBorder_32s_C1R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C3R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C4R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_AC4R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A slope does not go on in the border: the row 1 2 3 continues as 3 3, not as 4 5. Differences
   between the edge pixel and the border next to it are 0, which matters for gradients taken
   afterwards. */
StatusCode kroiCopyReplicateBorder_32f_C1R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C3R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C4R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_AC4R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* The border is a copy and does not follow the source. After a pixel at the edge has changed, the
   call has to be repeated before anything reads the border. */
StatusCode kroiCopyReplicateBorder_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A second call with the same arguments changes nothing, as the source pixels it reads are not
   written. */
StatusCode kroiCopyReplicateBorder_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_AC4IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A border made here can be widened by taking the bordered region as the new source. The result is
   the same as from one call with the sum of the borders, because the outermost pixels already
   equal the nearest ones of the source. */
StatusCode kroiCopyReplicateBorder_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_AC4IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* If the source is a part of a larger image, its border pixels are that image's own pixels and are
   lost. The form that copies into a separate destination keeps them. */
StatusCode kroiCopyReplicateBorder_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_AC4IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C1IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C3IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C4IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_AC4IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* An edge pixel that is NaN is repeated in the border pixels nearest to it, and one in a corner
   fills the whole corner of the border. Filters that read the border then meet it more often than
   the source has it. */
StatusCode kroiCopyReplicateBorder_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_AC4IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* This differs from the form without _L only in the types of steps, sizes and borders, so code can
   move from one to the other without new geometry. */
StatusCode kroiCopyReplicateBorder_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_AC4R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_AC4R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* With two bytes for each value, a row of up to 1073741823 pixels has fewer than 2^31 bytes. From
   1073741824 pixels on, its length no longer fits an int. */
StatusCode kroiCopyReplicateBorder_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_AC4R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C1R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C3R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C4R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_AC4R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C1R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C3R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C4R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_AC4R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* Here too the pixels around pSrcDst have to belong to the buffer, and the products that lead to
   it need 64 bits before they are added. */
StatusCode kroiCopyReplicateBorder_8u_C1IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_C3IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_C4IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_8u_AC4IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* pSrcDst is reached by whole steps for the rows and by elements for the columns. Adding to a
   uint16_t pointer moves it by two bytes for each unit, so a distance in bytes has to be added to
   a byte pointer. */
StatusCode kroiCopyReplicateBorder_16u_C1IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C3IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_C4IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16u_AC4IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C1IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C3IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_C4IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_16s_AC4IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* Borders on two sides alone are possible: with topBorderHeight and leftBorderWidth 0, the whole
   difference of the sizes is made to the right and below, and pSrcDst is the first pixel of the
   entire region. */
StatusCode kroiCopyReplicateBorder_32s_C1IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C3IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_C4IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32s_AC4IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C1IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C3IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_C4IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyReplicateBorder_32f_AC4IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);

/* Mirrored border: the source is reflected about its edge pixels, which are not repeated; back and forth where the
 * border is larger than the source.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiCopyMirrorBorder_8u_C1R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Pixels are reflected whole and their channels keep their order. For the pixels (1, 2, 3) and (4,
   5, 6), a left border of one pixel is 4 5 6. The C1R form over three times the width would make 4
   3 2 of it. */
StatusCode kroiCopyMirrorBorder_8u_C3R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* The row A B C D with 2 pixels on either side becomes C B | A B C D | C B. A and D are not
   doubled, unlike in the replicated border, which gives A A and D D there. */
StatusCode kroiCopyMirrorBorder_8u_C4R(const uint8_t* pSrc, int srcStep, Size2D srcRoiSize, uint8_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A border larger than the source turns again at the far edge: A B C with 5 pixels to the left
   becomes B A B C B | A B C. The pattern repeats every 2 * (3 - 1) = 4 pixels. */
StatusCode kroiCopyMirrorBorder_16u_C1R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* For a source of width w > 1 the period is p = 2(w - 1). The distance of a column from the
   source's first one, without its sign, is taken modulo p, and a result i of w or more becomes p -
   i. With w = 4 and p = 6, a distance of 5 gives column 1. */
StatusCode kroiCopyMirrorBorder_16u_C3R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Rows and columns are reflected independently, so a corner is turned in both directions. With 2
   rows above and 3 pixels to the left, the first destination pixel shows row 2, column 3 of the
   source, provided that it has so many. */
StatusCode kroiCopyMirrorBorder_16u_C4R(const uint16_t* pSrc, int srcStep, Size2D srcRoiSize, uint16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* The reflection turns only once while the border is at most the source's side less 1: up to 3
   pixels for a source 4 wide. A fourth would need a pixel beyond D in A B C D, so it turns there
   and shows C. */
StatusCode kroiCopyMirrorBorder_16s_C1R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C3R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Mirrored borders come for one, three and four channels, but without the AC4 form that constant
   and replicated borders have. */
StatusCode kroiCopyMirrorBorder_16s_C4R(const int16_t* pSrc, int srcStep, Size2D srcRoiSize, int16_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C1R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C3R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C4R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* The picture is symmetric about its edge pixels, so central differences vanish there: in the row
   5 7 9 the pixel 5 gets 7 as its left neighbour, and 7 - 7 = 0. One-sided differences do not
   vanish. */
StatusCode kroiCopyMirrorBorder_32f_C1R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C3R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C4R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* The position of the reflection follows from srcRoiSize alone. If that is one column too small,
   the right border turns one pixel early and overwrites the last real column. */
StatusCode kroiCopyMirrorBorder_8u_C1IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Unlike a replicated border, this one cannot be widened in steps. A B C D with 1 pixel and then 1
   more gives A B A B C D C D, since the second call reflects about the first border, while a
   single call with 2 gives C B A B C D C B. The original source has to be passed each time. */
StatusCode kroiCopyMirrorBorder_8u_C3IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_8u_C4IR(uint8_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C1IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* For three channels, the column part of the offset to pSrcDst is 3 * leftBorderWidth elements, as
   in the other forms that work in place. */
StatusCode kroiCopyMirrorBorder_16u_C3IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C4IR(uint16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C1IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C3IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C4IR(int16_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* As with the other borders, the whole region is overwritten around the source, so nothing that is
   still needed may lie between the end of a source row and the end of its destination row. */
StatusCode kroiCopyMirrorBorder_32s_C1IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C3IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C4IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A border of 2 pixels shows the second and third pixel from the edge, not the edge itself. A
   change to any pixel within that reach makes the border out of date, and the call has to be
   repeated. */
StatusCode kroiCopyMirrorBorder_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C3IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C4IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Borders are 64 bits wide here as well and may be many times the source's size, as the reflection
   goes on without end. */
StatusCode kroiCopyMirrorBorder_8u_C1R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_8u_C3R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_8u_C4R_L(const uint8_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint8_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C1R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C3R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C4R_L(const uint16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, uint16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C1R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C3R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C4R_L(const int16_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int16_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* 32s and 32f pixels have the same size but distinct pointer types, so the compiler tells these
   two forms apart, though not the C1, C3 and C4 forms of one type. */
StatusCode kroiCopyMirrorBorder_32s_C1R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C3R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C4R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C1R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C3R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C4R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* The rules for a single call and for srcRoiSize are those of the form without _L; only the range
   of steps, sizes and borders differs. */
StatusCode kroiCopyMirrorBorder_8u_C1IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_8u_C3IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_8u_C4IR_L(uint8_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C1IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C3IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16u_C4IR_L(uint16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C1IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C3IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_16s_C4IR_L(int16_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* Rows above and below are reflected as the columns are: with 2 rows above, the first row of the
   whole region repeats source row 2 and the next one row 1. */
StatusCode kroiCopyMirrorBorder_32s_C1IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C3IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32s_C4IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C1IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C3IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyMirrorBorder_32f_C4IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);

/* Periodic border: the source is repeated like tiles.
 * Statuses: StatusNullPointer, StatusBadStep, StatusBadSize. */
StatusCode kroiCopyWrapBorder_32s_C1R(const int32_t* pSrc, int srcStep, Size2D srcRoiSize, int32_t* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Column x of the destination shows source column x - leftBorderWidth modulo the width, taken as a
   number from 0 up. For A B C with 4 pixels to the left, x = 0 gives -4 and so column 2, and the
   row begins C A B C | A B C. Periodic borders exist for one channel of 32 bits only. */
StatusCode kroiCopyWrapBorder_32f_C1R(const float* pSrc, int srcStep, Size2D srcRoiSize, float* pDst, int dstStep, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* With a source A B C, leftBorderWidth 2 and a destination 10 wide, the row becomes B C A B C A B
   C A B. As 10 is not a multiple of 3, the result itself does not tile without a seam: its last B
   would meet the first B. */
StatusCode kroiCopyWrapBorder_32s_C1IR(int32_t* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* A corner wraps in both directions. For a source of 4 x 3 pixels with 2 rows above and 3 pixels
   to the left, the first destination pixel shows row -2 modulo 3 = 1 and column -3 modulo 4 = 1. */
StatusCode kroiCopyWrapBorder_32f_C1IR(float* pSrcDst, int srcDstStep, Size2D srcRoiSize, Size2D dstRoiSize, int topBorderHeight, int leftBorderWidth);
/* Each border shows the opposite side of the source: the pixel to the left of the first column is
   the last one of the same row. A filter that follows thus treats the image as periodic. */
StatusCode kroiCopyWrapBorder_32s_C1R_L(const int32_t* pSrc, int64_t srcStep, Size2DL srcRoiSize, int32_t* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
StatusCode kroiCopyWrapBorder_32f_C1R_L(const float* pSrc, int64_t srcStep, Size2DL srcRoiSize, float* pDst, int64_t dstStep, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* Widening in steps fails here too: A B C with 1 pixel on either side and then 1 more gives A C A
   B C A C, while one call with 2 gives B C A B C A B. The source has to stay the original one. */
StatusCode kroiCopyWrapBorder_32s_C1IR_L(int32_t* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);
/* The left and top borders hold copies from the right and lower part of the source, and the
   reverse. A change at one edge therefore makes the border on the far side out of date, not the
   one next to it, until the call is repeated. */
StatusCode kroiCopyWrapBorder_32f_C1IR_L(float* pSrcDst, int64_t srcDstStep, Size2DL srcRoiSize, Size2DL dstRoiSize, int64_t topBorderHeight, int64_t leftBorderWidth);

#ifdef __cplusplus
}
#endif
#endif
