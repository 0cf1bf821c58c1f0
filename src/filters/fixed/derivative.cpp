// What all derivative filters share: the work buffer, the argument checks, and which kernel gets which piece.
#include "filters/fixed/derivative.h"

#include "filters/extended_image.h"
#include "frame/export.h"
#include "frame/overlap.h"
#include "frame/steps.h"

namespace q6::fixed {
namespace {

constexpr int boundary = 32;

// The parts of the work buffer in bytes. Their sum is a promise to callers who stored it.
struct DerivativeBuffer {
    DerivativeBuffer(Size2DL region, int radius, int element) {
        const int stripDepth = radius == 1 ? 3 : 7;  // of the deepest region that is copied whole
        const ByteCount stripLength = std::max(region.width, region.height) + 2 * radius;
        strips = roundedUp(stripLength * stripDepth * element, boundary);
        if (element == 1) return;  // 8u is never filtered in place
        waitingBands = roundedUp(ByteCount(region.width + region.height) * 2 * radius * element, boundary);
        ring = roundedUp(ByteCount(region.width) * 4, boundary) * 2 * radius;
    }
    ByteCount total() const { return ring + waitingBands + strips + boundary; }

    ByteCount ring = 0, waitingBands = 0, strips = 0;
};

StatusCode derivativeBufferSize(Size2D size, MaskSize mask, DataType from, DataType to, int channels, int* bytes) {
    if (!bytes) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (!isOneOf(mask, Mask3x3, Mask5x5)) return StatusBadMaskSize;
    const bool ofIntegers = isOneOf(from, DataType8u, DataType16s) && to == DataType16s;
    const bool ofFloats = from == DataType32f && to == DataType32f;
    if (!ofIntegers && !ofFloats) return StatusUnsupportedDataType;
    if (channels != 1) return StatusUnsupportedChannels;
    return DerivativeBuffer(wide(size), sideOf(mask) / 2, bytesOf(from)).total().writeTo(bytes);
}

StatusCode derivativeBufferSizeOf3x3(Size2D size, MaskSize mask, DataType from, DataType to, int channels, int* bytes) {
    if (mask != Mask3x3) return StatusBadMaskSize;
    return derivativeBufferSize(size, mask, from, to, channels, bytes);
}

StatusCode derivativeBufferSizeWithout16s(Size2D size, MaskSize mask, DataType from, DataType to, int channels,
                                          int* bytes) {
    if (from == DataType16s) return StatusUnsupportedDataType;
    return derivativeBufferSize(size, mask, from, to, channels, bytes);
}

template <class From, class To>
Kernel<From, To> kernelFor(const Block<From, To>& block, Place place, const DerivativeKernels<From, To>& kernels) {
    constexpr int leastDirectStep = 16;
    if (kernels.plain && (place != Place::interior || block.source.step < leastDirectStep)) return kernels.plain;
    const bool inPlace = (const void*)block.source.first == block.destination.first;
    return inPlace && kernels.inPlace ? kernels.inPlace : kernels.direct;
}

template <class From, class To>
void filterPieces(Rows<const From> source, Rows<To> destination, Size2DL region, int side, Border border, From value,
                  uint8_t* buffer, const DerivativeKernels<From, To>& kernels) {
    const DerivativeBuffer parts(region, side / 2, sizeof(From));
    Cursor memory(buffer, parts.total());
    void* const ring = memory.take<uint8_t>(parts.ring, boundary);
    To* const waitingBands = (To*)memory.take<uint8_t>(parts.waitingBands);
    From* const strips = (From*)memory.take<uint8_t>(parts.strips);

    ExtendedImage<From> image(source, region, {side, side}, border, &value);
    const bool orderShows = rowsOverlap(destination, region.width);
    const Pieces pieces = image.pieces({.free = !kernels.plain && !orderShows, .smallest = -1});
    // Filters that can work in place write their bands last; that costs a copy, so only where it shows.
    const bool inPlace = (const void*)source.first == destination.first;
    const bool bandsWait = kernels.inPlace && (inPlace || orderShows) && !pieces.areWholeCopy();
    Results<To> results(destination, bandsWait ? waitingBands : nullptr);
    for (const Piece& piece : pieces) {
        const Block<From, To> block = {image.around(piece, strips), results.of(piece), piece.width, piece.height, ring};
        kernelFor(block, piece.place, kernels)(block);
    }
    results.moveBandsHome();
}

}  // namespace

template <class From, class To>
StatusCode runDerivative(Rows<const From> source, Rows<To> destination, Size2D size, MaskSize mask, unsigned borderType,
                         From value, uint8_t* buffer, const DerivativeKernels<From, To> (&for3x3And5x5)[2]) {
    if (anyNull(source.first, destination.first, buffer)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (!isWholeStep<From>(source.step) || !isWholeStep<To>(destination.step)) return StatusStepNotMultiple;
    const DerivativeKernels<From, To>& kernels = for3x3And5x5[mask == Mask5x5];
    if (!isOneOf(mask, Mask3x3, Mask5x5) || !kernels.direct) return StatusBadMaskSize;
    if (!isReplicateMirrorOrConstant(borderType)) return StatusBadBorder;
    const Border border = borderOf(borderType);
    filterPieces(source, destination, wide(size), sideOf(mask), border, value, buffer, kernels);
    return StatusOk;
}

template StatusCode runDerivative(Rows<const uint8_t>, Rows<int16_t>, Size2D, MaskSize, unsigned, uint8_t, uint8_t*,
                                  const DerivativeKernels<uint8_t, int16_t> (&)[2]);
template StatusCode runDerivative(Rows<const int16_t>, Rows<int16_t>, Size2D, MaskSize, unsigned, int16_t, uint8_t*,
                                  const DerivativeKernels<int16_t> (&)[2]);
template StatusCode runDerivative(Rows<const float>, Rows<float>, Size2D, MaskSize, unsigned, float, uint8_t*,
                                  const DerivativeKernels<float> (&)[2]);

}  // namespace q6::fixed

using namespace q6::fixed;
KRO_EXPORT(kroiFilterSobelVertBorderGetBufferSize, derivativeBufferSize)
KRO_EXPORT(kroiFilterSobelHorizBorderGetBufferSize, derivativeBufferSize)
KRO_EXPORT(kroiFilterSobelNegVertBorderGetBufferSize, derivativeBufferSizeWithout16s)
KRO_EXPORT(kroiFilterSobelVertSecondBorderGetBufferSize, derivativeBufferSizeWithout16s)
KRO_EXPORT(kroiFilterSobelHorizSecondBorderGetBufferSize, derivativeBufferSizeWithout16s)
KRO_EXPORT(kroiFilterScharrVertMaskBorderGetBufferSize, derivativeBufferSizeOf3x3)
KRO_EXPORT(kroiFilterScharrHorizMaskBorderGetBufferSize, derivativeBufferSizeOf3x3)
KRO_EXPORT(kroiFilterPrewittVertBorderGetBufferSize, derivativeBufferSizeOf3x3)
KRO_EXPORT(kroiFilterPrewittHorizBorderGetBufferSize, derivativeBufferSizeOf3x3)
KRO_EXPORT(kroiFilterRobertsDownBorderGetBufferSize, derivativeBufferSizeOf3x3)
KRO_EXPORT(kroiFilterRobertsUpBorderGetBufferSize, derivativeBufferSizeOf3x3)
