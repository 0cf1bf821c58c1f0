// The checks of the two images of a conversion.
#pragma once

#include "frame/image.h"

namespace q6 {

// Which arguments a function checks, and in which order, is its own: callers see what wins.
enum Checks { stepsToo, widthFirst, anyStep };

template <Checks checks = stepsToo>
StatusCode checkImages(const void* src, int srcStep, const void* dst, int dstStep, Size2D size) {
    if (checks == widthFirst && size.width < 1) return StatusBadSize;
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (checks != anyStep && anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    return StatusOk;
}

}  // namespace q6
