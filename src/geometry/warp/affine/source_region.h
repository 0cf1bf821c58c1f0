// The part of the source from which a region of the destination is made.
#pragma once

#include "geometry/warp/record.h"

namespace q6::warp {

// What samplers may read for a region. Callers may hold no more than kroiGetAffineSrcRoi names, but rounding carries
// positions a hair beyond that: they take its outermost pixels, unless the border is constant.
Bound2DL readableFor(Bound2DL region, const WarpRecord& record);

}  // namespace q6::warp
