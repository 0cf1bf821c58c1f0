// Which positions in the source the span tables of affine and perspective warps stand for.
#pragma once

#include <cmath>

#include "geometry/warp/record.h"

namespace q6::warp {

// How far pixels may miss an outline: by no more than `distance`, and their positions by no more than a hundredth of
// the source's pixels. Where a warp shrinks much, they would lie on the next one.
template <class Map> double heldInSource(double distance, std::span<const Point> corners, const Map& backward) {
    constexpr double mostInSource = 1e-2;
    double farthest = mostInSource;
    for (const Point corner : corners) {
        const Point position = backward(corner);
        for (const Point beside : {Point{corner.x + distance, corner.y}, Point{corner.x, corner.y + distance}}) {
            const Point move = backward(beside) - position;
            farthest = std::max({farthest, std::fabs(move.x), std::fabs(move.y)});
        }
    }
    return distance * (mostInSource / farthest);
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
    // the source, which is for the border's taps. A replicated border allows too little to reach it.
    template <class Map> double innerTolerance(const Quad& corners, const Map& backward) const {
        const bool isSurrounded = isCubic() && border.kind() != BorderReplicate && !border.isInMemory();
        return isSurrounded ? heldInSource(leastDistance, corners, backward) : border.tolerance();
    }
};

}  // namespace q6::warp
