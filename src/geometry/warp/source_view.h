// Which positions in the source the span tables of affine and perspective warps stand for.
#pragma once

#include "geometry/warp/record.h"

namespace q6::warp {

// How far pixels may miss an outline: by no more than `distance`, and their positions by no more than leastDistance.
// Where a warp shrinks much, they would lie on the next pixel of the source.
template <class Map> double heldInSource(double distance, std::span<const Point> corners, const Map& backward) {
    double farthest = leastDistance;
    for (const Point corner : corners)
        for (const Point beside : {Point{corner.x + distance, corner.y}, Point{corner.x, corner.y + distance}})
            farthest = std::max(farthest, farthestOf(std::array{backward(beside) - backward(corner)}));
    return distance * (leastDistance / farthest);
}

struct SourceView {
    Bound2DL image, region;  // affine warps show the whole image
    bool isBounded;          // the region was asked for: no border surrounds it
    int interpolation;
    Border border;  // in force

    bool isCubic() const { return interpolation == InterCubicBC; }
    bool isSurroundedByConstant() const { return !isBounded && border.kind() == BorderConstant; }

    Bound2D inner() const;                 // whose taps can be read without a test
    std::optional<Bound2D> outer() const;  // that are written, where a table must tell them

    // The tolerance for cover() with the image of inner(), which has these corners. Around that of a cubic lies more of
    // the source, which is for the border's taps.
    template <class Map> double innerTolerance(const Quad& corners, const Map& backward) const {
        const bool isSurrounded = isCubic() && !border.isInMemory();
        return isSurrounded ? heldInSource(border.tolerance(), corners, backward) : border.tolerance();
    }
};

}  // namespace q6::warp
