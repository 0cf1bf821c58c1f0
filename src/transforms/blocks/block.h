// What all transforms of 8 x 8 blocks share: straight code for eight rows, and the forms without a step.
#pragma once

#include <array>
#include <utility>

#include "frame/export.h"
#include "frame/image.h"
#include "simd/lanes.h"

namespace q6::blocks {

// {make(0), ..., make(7)}, where each number is a constant.
template <class Make, int... i> KRO_INLINE auto eachOf(Make make, std::integer_sequence<int, i...>) {
    return std::array{make(std::integral_constant<int, i>())...};
}
template <class Make> KRO_INLINE auto eight(Make make) { return eachOf(make, std::make_integer_sequence<int, 8>()); }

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
