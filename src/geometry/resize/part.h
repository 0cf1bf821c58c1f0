// The part of a record's axis that a tile takes.
#pragma once

#include "geometry/resize/record.h"
#include "geometry/resize/tile.h"

namespace q6::resize {

template <class Weight> const Weight* weightsOf(const ResizeAxis& axis) {
    if constexpr (std::is_same_v<Weight, int16_t>) return axis.weightsQ14;
    else if constexpr (std::is_same_v<Weight, double>) return axis.weights64f;
    else return axis.weights32f;
}

// Whether a position takes the pixel that it lies on as it is. Lanczos filters do, and cubics without B. Where one
// weight is kept, it is that of the next pixel.
template <class Weight> bool isAlone(const Weight* weights, int weightsEach) {
    constexpr Weight whole = std::is_integral_v<Weight> ? fixedOne : 1;
    for (int k = 0; k < weightsEach; ++k)
        if (weights[k] != (k == weightsEach / 2 - 1 ? whole : 0)) return false;
    return true;
}

// Whether all positions take the source pixels of their numbers as they are.
template <class Weight> bool keepsPixels(const ResizeAxis& axis, int weightsEach) {
    return axis.srcLen == axis.dstLen && isAlone(weightsOf<Weight>(axis), weightsEach);
}

// `before` and `behind` are the flags of the axis's two sides.
template <class Weight>
TileAxis<Weight> partOf(const ResizeAxis& axis, int weightsEach, int64_t first, int64_t count, unsigned border,
                        unsigned before, unsigned behind) {
    const TileAxis<Weight> whole = {
        {axis.index, weightsOf<Weight>(axis)}, axis.dstLen, border & before ? 0 : axis.headCount,
        border & behind ? 0 : axis.tailCount,  axis.srcLen, int(border & ~unsigned(BorderInMem))};
    return whole.part(first, count, weightsEach);
}

}  // namespace q6::resize
