// What element-wise functions of one image share: checks, and their two forms, out of place and in place.
//
// A Function has a member template
//     template <Layout layout, class T> StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src, int... factor);
// for images that passed the checks, with shared<layout> and its size. It says in wholeSteps whether one and three
// channels step by whole elements.
#pragma once

#include "frame/export.h"
#include "frame/steps.h"
#include "kernels/map_colours.h"

namespace q6 {

template <class Function, class T, Layout layout, class... Factor>
StatusCode ofImage(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Factor... factor) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if constexpr (Function::wholeSteps && layout.channels < 4) {
        srcStep = stepTowardZero<T>(srcStep);
        dstStep = stepTowardZero<T>(dstStep);
    }
    const Rows<T> to = {dst, dstStep};
    const Rows<const T> from = {src, srcStep};
    return Function::template run<shared<layout>>(sharedSize<layout>(size), to, from, factor...);
}

template <class Function, class T, Layout layout, class... Factor>
StatusCode ofImage(T* srcDst, int srcDstStep, Size2D size, Factor... factor) {
    return ofImage<Function, T, layout>(srcDst, srcDstStep, srcDst, srcDstStep, size, factor...);
}

}  // namespace q6
