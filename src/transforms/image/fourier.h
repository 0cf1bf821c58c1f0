// What other areas can do with Fourier transforms of images. kro/transforms.h describes sizes, records and spectra.
//
//     kroiFFTGetSize<float>(orderX, orderY, DivInvByN, HintNone, &specSize, &initSize, &bufferSize);
//     kroiFFTInit<float>(orderX, orderY, DivInvByN, HintNone, block, scratch);
//     const FourierRecord2D& record = *recordIn<FourierRecord2D>(block);
//     transformReal<C1>(Direction::forward, record, image, spectrum, buffer);
//
// T is float for real images and Complex32f for complex ones.
#pragma once

#include "transforms/row/records.h"

namespace q6::transforms {

// FFT and DFT records differ in their tags and sizes only. A real image has all but rowSpecC, a complex one the first
// two. The record of the columns is null where that of the rows has their length and kind.
struct FourierRecord2D {
    RecordTag tag;
    int32_t extentX, extentY;  // orders, or lengths
    int32_t hint, workSize;
    const FourierRecord<Complex32f>*rowSpecC, *colSpecC;
    const FourierRecord<float>*rowSpecR, *colSpecR;

    const FourierRecord<Complex32f>& complexColumns() const { return *(colSpecC ? colSpecC : rowSpecC); }
    const FourierRecord<float>& realColumns() const { return *(colSpecR ? colSpecR : rowSpecR); }
    Size2DL size() const { return {rowSpecR ? rowSpecR->length() : rowSpecC->length(), complexColumns().length()}; }
};

// These check their arguments, as the exported functions do.
template <class T>
StatusCode kroiFFTGetSize(int orderX, int orderY, int flag, HintAlgorithm hint, int* specSize, int* initSize,
                          int* bufferSize);
template <class T> StatusCode kroiFFTInit(int orderX, int orderY, int flag, int hint, void* block, uint8_t* scratch);
template <class T>
StatusCode kroiDFTGetSize(Size2D size, int flag, HintAlgorithm hint, int* specSize, int* initSize, int* bufferSize);
template <class T> StatusCode kroiDFTInit(Size2D size, int flag, int hint, void* block, uint8_t* scratch);

// ---- Without checks, for FFT and DFT records alike. dst may be src, and the buffer may begin at any address.

// Between a real image and RCPack2D, in the layouts C1, C3, C4 and AC4.
template <Layout layout>
void transformReal(Direction direction, const FourierRecord2D& record, Rows<const float> src, Rows<float> dst,
                   void* buffer);

// Its two halves, for images of which only some rows matter: forward the rows come first, back the columns.
template <Layout layout>
void transformRealRows(Direction direction, const FourierRecord2D& record, Rows<const float> src, Rows<float> dst,
                       int64_t rows, void* buffer);
template <Layout layout>
void transformPackedColumns(Direction direction, const FourierRecord2D& record, Rows<const float> src, Rows<float> dst,
                            void* buffer);

void transformComplex(Direction direction, const FourierRecord2D& record, Rows<const Complex32f> src,
                      Rows<Complex32f> dst, void* buffer);

}  // namespace q6::transforms
