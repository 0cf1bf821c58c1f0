// The geometry that the bilinear warps and their size queries both work out, so that they agree on it.
#pragma once

#include "geometry/warp/bilinear/transform.h"
#include "geometry/warp/remap/row_sampler.h"
#include "geometry/warp/spans.h"

namespace q6::warp::bilinear {

// Where the source region lands in the destination, or why it does not.
struct Outline {
    StatusCode status;
    Quad corners = {};
};

struct Regions {
    Size2D srcSize;
    Rect2D srcRoi, dstRoi;

    bool areValid() const {
        return !isEmpty(srcSize) && !isEmpty(srcRoi) && !isEmpty(dstRoi) &&
               !anyBelow(0, srcRoi.x, srcRoi.y, dstRoi.x, dstRoi.y);
    }
    Bound2DL source() const { return remap::partOf(srcSize, srcRoi); }  // empty where it misses the image
    Bound2DL destination() const { return remap::partOf({INT32_MAX, INT32_MAX}, dstRoi); }

    // Whether a forward warp takes the affine route. The Catmull-Rom spline has no other: there, xy terms count as 0 if
    // they move no pixel of the source region by more than a thousandth, as do those of corners in single precision.
    bool takeAffineRoute(const Bilinear& forward, int interpolation) const;

    Outline outlineByForward(const Bilinear& forward) const;
    Outline outlineByBackward(const Affine& backward) const;

    // StatusBadQuad, then the warnings about a source region that nothing comes from.
    StatusCode checkQuads(const Quad& from, const Quad& to) const;

    // The pixels of the destination region that a quadrangle covers.
    CoveredSpans covered(const Quad& corners) const { return {corners, destination(), slackOf(corners)}; }
    // Its rows as sizes count them: without those that only rounding keeps it from.
    int64_t countedRows(const Quad& corners) const {
        return rowsCovered(clipPolygon(corners, destination().real()), 0, destination()).count();
    }
};

bool misses(const Quad& quad, Bound2D rect);  // by their bounds
bool leaves(std::span<const Point> vertices, Bound2D rect);

constexpr bool isInterpolation(int word, bool allowsCatmullRom = false) {
    const int method = remap::methodOf(word);
    return isOneOf(method, InterNearest, InterLinear, InterCubic) || (allowsCatmullRom && method == InterCubicBC);
}

}  // namespace q6::warp::bilinear
