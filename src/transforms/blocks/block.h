// What all transforms of 8 x 8 blocks share: the forms without a step.
#pragma once

#include "frame/export.h"
#include "frame/image.h"
#include "simd/array_of.h"
#include "simd/lanes.h"

namespace q6::blocks {

template <auto kernel, class T> StatusCode ofBlock(const T* src, T* dst) {
    if (anyNull(src, dst)) return StatusNullPointer;
    kernel(src, dst);
    return StatusOk;
}
template <auto kernel, class T> StatusCode ofBlock(T* srcDst) { return ofBlock<kernel, T>(srcDst, srcDst); }

}  // namespace q6::blocks

// kernel(src, dst) as the forms _C1 and _C1I.
#define KRO_EXPORT_BLOCK(name, ...)                         \
    KRO_EXPORT(name##_C1, q6::blocks::ofBlock<__VA_ARGS__>) \
    KRO_EXPORT(name##_C1I, q6::blocks::ofBlock<__VA_ARGS__>)
