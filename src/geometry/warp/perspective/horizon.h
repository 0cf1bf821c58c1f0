// The horizon of a perspective transform is the line on which its denominator vanishes. A rectangle that it crosses has
// no convex image: the part beyond the line comes back from the other side of the plane.
#pragma once

#include "geometry/warp/spans.h"

namespace q6::warp {

// Whether the map fails to carry a rectangle onto a convex quadrangle. Its last column and row are not looked at.
bool checkInfinityCrossover(const Perspective& map, Bound2DL rect);

// The sign of the backward map's denominator where the destination shows the source; 0 if the forward map's horizon
// crosses the source. One that cuts off no more than a thousandth of a pixel only touches it.
int sideOfImage(const Perspective& forward, const Perspective& backward, Bound2D source);

// The image of `source` in the destination, clockwise. It is found from the destination's side, so that the forward
// map's horizon may touch or cross the source. Where the backward map's horizon crosses the destination, `side` says on
// which side of it the source shows.
Polygon partThatShows(const Perspective& backward, Bound2D source, Bound2DL destination, int side = 0);

// What cover() gives for that part; noSpan if a side must be told and is 0.
Span clipDstRect(const Perspective& backward, Bound2D source, Bound2DL destination, int side, Span* table);

// The image of a source region's corners, whose edges are smoothed. Those that the horizon touches have none: points a
// hair within the region take their places.
Quad edgesOfImage(const Perspective& forward, Bound2DL source);

}  // namespace q6::warp
