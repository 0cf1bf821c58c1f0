#include "geometry/warp/bilinear/regions.h"

namespace q6::warp::bilinear {

static Outline outlineOf(const Quad& corners) {
    return {isUsable(corners) ? StatusOk : StatusBadCoefficients, corners};
}

bool Regions::takeAffineRoute(const Bilinear& forward, int interpolation) const {
    const double area = double(source().width() - 1) * double(source().height() - 1);
    const auto isRounding = [=](double xy) {
        return std::fabs(xy * area) <= leastDistance;
    };
    const bool isSpline = remap::methodOf(interpolation) == InterCubicBC;
    return forward.isAffine() || (isSpline && isRounding(forward.x.xy) && isRounding(forward.y.xy));
}

Outline Regions::outlineByForward(const Bilinear& forward) const {
    const Bound2DL rect = source();
    if (rect.isEmpty()) return {WarningNoIntersection};
    if (anyBelow(2, rect.width(), rect.height())) return {StatusBadRect};
    return outlineOf(forward.isAffine() ? imageOf(rect.real(), forward.affinePart()) : imageOf(rect.real(), forward));
}

Outline Regions::outlineByBackward(const Affine& backward) const {
    if (source().isEmpty()) return {WarningNoIntersection};
    if (backward.isSingular()) return {StatusBadCoefficients};
    const auto [c00, c01, c02, c10, c11, c12] = backward;
    const double r = 1 / backward.determinant();  // unlike inverseOf(), which divides
    const Affine forward = {c11 * r,          negated(c01 * r), (c01 * c12 - c11 * c02) * r,
                            negated(c10 * r), c00 * r,          (c10 * c02 - c00 * c12) * r};
    return outlineOf(imageOf(source().real(), forward));
}

StatusCode Regions::checkQuads(const Quad& from, const Quad& to) const {
    if (!isUsable(from) || !isUsable(to)) return StatusBadQuad;
    if (source().isEmpty()) return WarningNoIntersection;
    return misses(from, source().real().widened(roundingDistance)) ? WarningNoOverlap : StatusOk;
}

bool misses(const Quad& quad, Bound2D rect) {
    const Bound2D bound = boundOf(quad);
    return bound.x0 > rect.x1 || bound.y0 > rect.y1 || bound.x1 < rect.x0 || bound.y1 < rect.y0;
}

bool leaves(std::span<const Point> vertices, Bound2D rect) {
    return !std::ranges::all_of(vertices, [=](Point vertex) { return rect.holds(vertex); });
}

}  // namespace q6::warp::bilinear
