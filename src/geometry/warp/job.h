// What the affine and the perspective warp work on.
#pragma once

#include "geometry/warp/canvas.h"
#include "geometry/warp/record.h"

namespace q6::warp {

// A call whose arguments have been checked.
struct Job {
    const WarpRecord& record;
    Rows<const uint8_t> src;
    Canvas canvas;
    AnyPixel border;
};

// Writes a constant border to the pixels of a region that its Coverage leaves out. It comes before sampling, because
// it also writes some of the covered ones.
void fillUncovered(const Job& job, Bound2DL region);

}  // namespace q6::warp
