// Magnitudes and phases of complex images and of packed spectra, and complex images from both.
#include <kro/spectra.h>

#include "frame/export.h"
#include "kernels/row/magnitude.h"
#include "kernels/row/vector_math/vector_math.h"
#include "transforms/packed/packed.h"

namespace q6 {
namespace {

using RowFunction = StatusCode (*)(const Complex32f* src, float* dst, int64_t length);
// Giving the names the type RowFunction fixes one signature, so that they can serve as template
// arguments below.
constexpr RowFunction magnitudes = krosMagnitude, phases = krosPhase;

// Channels are treated as further values of a row: 5 pixels of 3 channels are 15 values. The width
// is widened before the product, which could overflow an int.
constexpr Size2DL elementsOf(Size2D size, int channels) { return {int64_t(size.width) * channels, size.height}; }

template <RowFunction function, int channels>
StatusCode ofComplex(const Complex32f* src, int srcStep, float* dst, int dstStep, Size2D size) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    // Adapts the order of arguments, as forEachRow passes the length first. The status of the row
    // function is dropped; null pointers and empty sizes have been turned away above.
    const auto row = [](int64_t length, const Complex32f* from, float* to) {
        function(from, to, length);
    };
    forEachRow(elementsOf(size, channels), row, Rows<const Complex32f>{src, srcStep}, Rows<float>{dst, dstStep});
    return StatusOk;
}

// Magnitudes and phases are separate images that share one step.
template <int channels>
StatusCode kroiPolarToCart(const float* srcMagn, const float* srcPhase, int srcStep, Size2D size, Complex32f* dst,
                           int dstStep) {
    if (anyNull(srcMagn, srcPhase, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    const auto row = [](int64_t length, const float* magnitude, const float* phase, Complex32f* to) {
        krosPolarToCart(magnitude, phase, to, length);
    };
    forEachRow(elementsOf(size, channels), row, Rows<const float>{srcMagn, srcStep},
               Rows<const float>{srcPhase, srcStep}, Rows<Complex32f>{dst, dstStep});
    return StatusOk;
}

// The work buffer holds one row of the whole spectrum, on a 64-byte boundary.
ByteCount bufferBytes(Size2D size, int channels) { return ByteCount(size.width) * channels * sizeof(Complex32f) + 64; }

// Serves magnitudes and phases alike. The height plays no part, since the buffer holds a single
// row: 5 pixels of 3 channels take 5 * 3 * 8 + 64 = 184 bytes.
StatusCode packedBufferSize(int channels, Size2D size, int* bufferSize) {
    if (anyNull(bufferSize)) return StatusNullPointer;
    if (size.width < 1) return StatusBadSize;
    if (!isOneOf(channels, 1, 3)) return StatusUnsupportedChannels;
    return bufferBytes(size, channels).writeTo(bufferSize);
}

// Expands one row of the spectrum at a time and hands it to the same row functions as complex
// images use.
template <RowFunction function, int channels>
StatusCode ofPacked(const float* src, int srcStep, float* dst, int dstStep, Size2D size, uint8_t* buffer) {
    if (anyNull(src, dst, buffer)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    const int64_t length = elementsOf(size, channels).width;
    // Moving up to a 64-byte boundary costs at most 63 bytes, which the extra 64 in bufferBytes
    // cover, so the caller's buffer may begin anywhere.
    Complex32f* const whole = Cursor(buffer, bufferBytes(size, channels)).take<Complex32f>(length, 64);
    for (int64_t v = 0; v < size.height; ++v) {
        // Row v also reads the opposite packed row, so dst must not be src: for a height of 4, the
        // results of row 1 would replace what row 3 still needs.
        unpackRow<channels>(whole, wide(size), {src, srcStep}, v);
        function(whole, Rows<float>{dst, dstStep}.row(v), length);
    }
    return StatusOk;
}

}  // namespace
}  // namespace q6

using namespace q6;
// The complex entries differ only in the row function and the channel count, which are fixed here
// as template arguments.
KRO_EXPORT(kroiMagnitude_32fc32f_C1R, ofComplex<magnitudes, 1>)
KRO_EXPORT(kroiMagnitude_32fc32f_C3R, ofComplex<magnitudes, 3>)
KRO_EXPORT(kroiPhase_32fc32f_C1R, ofComplex<phases, 1>)
KRO_EXPORT(kroiPhase_32fc32f_C3R, ofComplex<phases, 3>)
KRO_EXPORT(kroiPolarToCart_32fc_C1R, kroiPolarToCart<1>)
KRO_EXPORT(kroiPolarToCart_32fc_C3R, kroiPolarToCart<3>)
KRO_EXPORT(kroiMagnitudePackGetBufferSize_32f, packedBufferSize)
KRO_EXPORT(kroiPhasePackGetBufferSize_32f, packedBufferSize)
KRO_EXPORT(kroiMagnitudePack_32f_C1R, ofPacked<magnitudes, 1>)
KRO_EXPORT(kroiMagnitudePack_32f_C3R, ofPacked<magnitudes, 3>)
KRO_EXPORT(kroiPhasePack_32f_C1R, ofPacked<phases, 1>)
KRO_EXPORT(kroiPhasePack_32f_C3R, ofPacked<phases, 3>)
