// The horizon of a perspective transform is the line on which its denominator vanishes. A rectangle that it crosses has
// no convex image: the part beyond the line comes back from the other side of the plane.
#pragma once

#include "geometry/warp/spans.h"

namespace q6::warp {

// Whether the map fails to carry a rectangle onto a convex quadrangle. Its last column and row are not looked at.
bool checkInfinityCrossover(const Perspective& map, Bound2DL rect);

// What cover() gives for the image of `source`, found from the destination's side, so that the forward map's horizon
// may cross the source. noSpan also where the backward map's horizon crosses the destination.
Span clipDstRect(const Perspective& backward, Bound2D source, Bound2DL destination, Span* table);

}  // namespace q6::warp
