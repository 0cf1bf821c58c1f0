// What addition, subtraction, multiplication and division of images share: the 64 forms that each of them is exported
// in, with a second image or with constants.
//
// An Operation says what to do once the arguments are laid out. It has these static members, where size is in pixels,
// `null` says whether a pointer is null, and leastStep is the least of the steps:
//     template <class T, Layout layout> StatusCode checkImages(bool null, Size2DL size, int64_t leastStep);
//     template <class T, Layout layout> StatusCode checkConstants(bool null, Size2DL size, int64_t leastStep);
//     template <Layout layout, bool inPlace> StatusCode images(size, dst, first, second, scaleFactor...);
//     template <Layout layout, bool inPlace> StatusCode constants(size, dst, first, values, scaleFactor...);
// Subtraction and division take the second operand from the first. T is the element type; values points to one constant
// for each written channel. Integers have a scale factor, floats have none.
#pragma once

#include <algorithm>

#include "frame/export.h"
#include "kernels/map_image.h"

namespace q6 {

// In these layouts most operations on two images look at the size before the pointers.
constexpr bool isC3OrC4(Layout layout) { return layout.channels > 1 && !layout.keepsAlpha(); }

template <class Operation, class T, Layout layout, class Int, class... Factor>
StatusCode withImage(const T* src1, Int src1Step, const T* src2, Int src2Step, T* dst, Int dstStep, SizeOf<Int> size,
                     Factor... factor) {
    const bool null = anyNull(src1, src2, dst);
    const Int leastStep = std::min({src1Step, src2Step, dstStep});
    const StatusCode status = Operation::template checkImages<T, layout>(null, wide(size), leastStep);
    if (status != StatusOk) return status;
    const Rows<const T> first = {src2, src2Step}, second = {src1, src1Step};
    return Operation::template images<layout, false>(wide(size), Rows<T>{dst, dstStep}, first, second, factor...);
}

template <class Operation, class T, Layout layout, class Int, class... Factor>
StatusCode withImage(const T* src, Int srcStep, T* srcDst, Int srcDstStep, SizeOf<Int> size, Factor... factor) {
    const bool null = anyNull(src, srcDst);
    const Int leastStep = std::min(srcStep, srcDstStep);
    const StatusCode status = Operation::template checkImages<T, layout>(null, wide(size), leastStep);
    if (status != StatusOk) return status;
    const Rows<T> dst = {srcDst, srcDstStep};
    const Rows<const T> second = {src, srcStep};
    return Operation::template images<layout, true>(wide(size), dst, Rows<const T>(dst), second, factor...);
}

template <class Operation, class T, Layout layout, class Int, class... Factor>
StatusCode withConstant(const T* src, Int srcStep, Constants<T, layout> value, T* dst, Int dstStep, SizeOf<Int> size,
                        Factor... factor) {
    const T* const values = valuesOf(value);
    const bool null = anyNull(src, values, dst);
    const Int leastStep = std::min(srcStep, dstStep);
    const StatusCode status = Operation::template checkConstants<T, layout>(null, wide(size), leastStep);
    if (status != StatusOk) return status;
    const Rows<const T> first = {src, srcStep};
    return Operation::template constants<layout, false>(wide(size), Rows<T>{dst, dstStep}, first, values, factor...);
}

template <class Operation, class T, Layout layout, class Int, class... Factor>
StatusCode withConstant(Constants<T, layout> value, T* srcDst, Int srcDstStep, SizeOf<Int> size, Factor... factor) {
    const T* const values = valuesOf(value);
    const bool null = anyNull(values, srcDst);
    const StatusCode status = Operation::template checkConstants<T, layout>(null, wide(size), srcDstStep);
    if (status != StatusOk) return status;
    const Rows<T> dst = {srcDst, srcDstStep};
    return Operation::template constants<layout, true>(wide(size), dst, Rows<const T>(dst), values, factor...);
}

}  // namespace q6

// KRO_EXPORT_ARITHMETIC(kroiAdd, withImage, Combine<Addition>) exports kroiAdd_8u_C1RSfs and its 63 other forms.
#define KRO_EXPORT_ARITHMETIC(name, form, Operation)                 \
    KRO_EXPORT_ALL_SIZES(name##_8u, Sfs, form, Operation, uint8_t)   \
    KRO_EXPORT_ALL_SIZES(name##_16u, Sfs, form, Operation, uint16_t) \
    KRO_EXPORT_ALL_SIZES(name##_16s, Sfs, form, Operation, int16_t)  \
    KRO_EXPORT_ALL_SIZES(name##_32f, , form, Operation, float)
#define KRO_EXPORT_ALL_SIZES(name, Sfs, form, Operation, T) \
    KRO_EXPORT_LAYOUTS(name, Sfs, form, Operation, T)       \
    KRO_EXPORT_LAYOUTS(name, Sfs##_L, form, Operation, T)
