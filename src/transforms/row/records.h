// Transforms of rows as other areas use them: records in the caller's memory, and calls that check their arguments.
//
//     krosDFTGetSize<float>(length, DivInvByN, HintNone, &specSize, &initSize, &bufferSize);
//     krosDFTInit<float>(length, DivInvByN, HintNone, block, scratch);
//     krosDFTFwd(row, spectrum, block, buffer);
//
// T is float for real rows, whose spectra are in Pack order (real.h), and Complex32f for complex ones. Blocks are used
// from their first 64-byte boundary; scratch and buffer may be null where their size is 0. Rows may begin at any
// address, and the destination may be the source. Records point into themselves and must not be moved.
#pragma once

#include "frame/alignment.h"
#include "frame/record.h"
#include "transforms/row/dct.h"
#include "transforms/row/sizes.h"

namespace q6::transforms {

template <class T> inline constexpr Signal signalOf = std::is_same_v<T, float> ? Signal::real : Signal::complex;

// FFT and DFT records differ in their tags and sizes only.
template <class T> struct FourierRecord {
    RecordTag tag;
    int32_t extent;  // the order of an FFT, the length of a DFT
    int32_t fwdScaled, invScaled;
    float scale;
    int32_t hint, workSize, reserved;
    std::conditional_t<signalOf<T> == Signal::real, RealDft, ComplexDft> transform;

    int length() const { return transform.length; }
    float scaleOf(Direction direction) const {
        return (direction == Direction::forward ? fwdScaled : invScaled) ? scale : 1;
    }
    // Without checks.
    void run(Direction direction, const T* src, T* dst, void* buffer) const {
        transform.run(direction, (const float*)src, (float*)dst, scaleOf(direction), alignedIn<float>(buffer));
    }
};
using FftSpec_R_32f = FourierRecord<float>;
using FftSpec_C_32fc = FourierRecord<Complex32f>;
using DftSpec_R_32f = FourierRecord<float>;
using DftSpec_C_32fc = FourierRecord<Complex32f>;

struct DctSpec_32f {
    RecordTag tag;
    int32_t length, hint, workSize;
    Dct transform;

    // Without checks.
    void run(const float* src, float* dst, void* buffer) const { transform.run(src, dst, alignedIn<float>(buffer)); }
};

// ---- 2^order values

template <class T>
StatusCode krosFFTGetSize(int order, int flag, int hint, int* specSize, int* initSize, int* bufferSize);
template <class T>
StatusCode krosFFTInit(FourierRecord<T>** spec, int order, int flag, int hint, void* block, void* scratch);
template <class T> StatusCode krosFFTGetBufSize(const FourierRecord<T>* spec, int* bufferSize);
template <class T> StatusCode krosFFTFwd(const T* src, T* dst, const FourierRecord<T>* spec, void* buffer);
template <class T> StatusCode krosFFTInv(const T* src, T* dst, const FourierRecord<T>* spec, void* buffer);
StatusCode krosFFTFwd_RToPerm(const float* src, float* dst, const FftSpec_R_32f* spec, void* buffer);
StatusCode krosFFTInv_PermToR(const float* src, float* dst, const FftSpec_R_32f* spec, void* buffer);

// ---- Any length

template <class T>
StatusCode krosDFTGetSize(int length, int flag, int hint, int* specSize, int* initSize, int* bufferSize);
template <class T> StatusCode krosDFTInit(int length, int flag, int hint, void* block, void* scratch);
template <class T> StatusCode krosDFTFwd(const T* src, T* dst, const void* block, void* buffer);
template <class T> StatusCode krosDFTInv(const T* src, T* dst, const void* block, void* buffer);

// ---- Cosines. A record serves one direction; the sizes are the same for both.

StatusCode krosDCTGetSize(int length, int hint, int* specSize, int* initSize, int* bufferSize);
StatusCode krosDCTInit(Direction direction, DctSpec_32f** spec, int length, int hint, void* block, void* scratch);
StatusCode krosDCT(Direction direction, const float* src, float* dst, const DctSpec_32f* spec, void* buffer);

}  // namespace q6::transforms
