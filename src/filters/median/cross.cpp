// Medians of integers whose surroundings the caller provides: over a cross, with a weighted centre, of three planes.
#include <kro/median.h>

#include "filters/median/small_masks.h"
#include "frame/export.h"
#include "kernels/map_image.h"

namespace q6::median {
namespace {

template <class T, Layout layout>
StatusCode filterCross(const T* src, int srcStep, T* dst, int dstStep, Size2D size, MaskSize mask) {
    if (const StatusCode status = checkImages(src, srcStep, dst, dstStep, size)) return status;
    if (!isOneOf(mask, Mask3x3, Mask5x5)) return StatusBadMaskSize;
    const Windows<T> windows = squaresAround<layout>(src, srcStep, dst, dstStep, size, mask == Mask3x3 ? 3 : 5);
    inRegisters(mask == Mask3x3 ? byNetwork<T, crosses<3, 3>, 3> : byNetwork<T, crosses<5, 5>, 5>, windows);
    return StatusOk;
}

StatusCode filterWeightedCenter(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, int weight) {
    if (const StatusCode status = checkImages(src, srcStep, dst, dstStep, size)) return status;
    if (weight < 1) return StatusBadWeight;
    const bool outweighsNeighbours = weight > 8;
    const auto windows = squaresAround<C1>(src, srcStep, dst, dstStep, size, outweighsNeighbours ? 1 : 3);
    if (weight <= 2 || outweighsNeighbours) findMedians(windows);
    else if (weight <= 4) inRegisters(byNetwork<uint8_t, rectangles<3, 3, 3>, 3>, windows);
    else if (weight <= 6) inRegisters(byNetwork<uint8_t, rectangles<3, 3, 5>, 3>, windows);
    else inRegisters(byNetwork<uint8_t, rectangles<3, 3, 7>, 3>, windows);
    return weight % 2 ? StatusOk : WarningEvenWeight;
}

StatusCode medianOfPlanes(const uint8_t* const planes[3], int srcStep, uint8_t* dst, int dstStep, Size2D size) {
    if (anyNull(planes, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyNull(planes[0], planes[1], planes[2])) return StatusNullPointer;
    const auto plane = [&](int i) {
        return Rows<const uint8_t>{planes[i], srcStep};
    };
    const auto middle = [](auto a, auto b, auto c) KRO_INLINE_LAMBDA {
        return minimum(maximum(minimum(a, b), c), maximum(a, b));
    };
    mapImage<16, C1>(middle, wide(size), Rows<uint8_t>{dst, dstStep}, plane(0), plane(1), plane(2));
    return StatusOk;
}

}  // namespace

KRO_EXPORT_C1_C3_AC4(kroiFilterMedianCross_8u, R, filterCross, uint8_t)
KRO_EXPORT_C1_C3_AC4(kroiFilterMedianCross_16u, R, filterCross, uint16_t)
KRO_EXPORT_C1_C3_AC4(kroiFilterMedianCross_16s, R, filterCross, int16_t)
KRO_EXPORT(kroiFilterMedianWeightedCenter3x3_8u_C1R, filterWeightedCenter)
KRO_EXPORT(kroiMedian_8u_P3C1R, medianOfPlanes)

}  // namespace q6::median
