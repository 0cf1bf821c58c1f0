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
