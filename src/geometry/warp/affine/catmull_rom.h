// The Catmull-Rom interpolation of the affine warp that has no record.
#pragma once

#include "geometry/warp/canvas.h"
#include "geometry/warp/spans.h"

namespace q6::warp {

// Writes the pixels of the spans, of 8u, 16u or 32f. Those whose taps all lie in the source are mixed in single
// precision and rounded in the current mode, the others as point.h says.
void warpAffineCatmullRom(Rows<const uint8_t> src, Size2D srcSize, const Canvas& canvas, CoveredSpans& spans,
                          const Affine& backward);

}  // namespace q6::warp
