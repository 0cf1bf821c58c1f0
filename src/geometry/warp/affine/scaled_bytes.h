// Linear interpolation of bytes where the warp only scales and shifts: the general sampler's pixels, in a fraction of
// its time. All rows of a band have their taps in the same columns, so those are found once, as shuffles.
#pragma once

#include "geometry/warp/affine/sums.h"
#include "geometry/warp/canvas.h"
#include "geometry/warp/sampler.h"

namespace q6::warp {

// The same run in several rows.
struct Band {
    Span columns, rows;
    RowStarts starts;  // at the first row
    int sums;
};

// False where this way does not serve or does not pay; the band may then be written in part.
bool scaleBytes(const Sampler<float>& sampler, const Canvas& canvas, const Band& band);

}  // namespace q6::warp
