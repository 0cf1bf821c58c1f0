#include "geometry/warp/perspective/horizon.h"

namespace q6::warp {

static Quad quadOf(Bound2D rect) {
    return imageOf(rect, [](Point p) { return p; });
}

// A numerator of a map, or in row 2 its denominator.
static double valueOf(const Perspective& map, int row, Point p) {
    const auto& c = map.c[row];
    return (c[0] * p.x + c[1] * p.y) + c[2];
}

// The sign of the denominator at all four corners, or 0.
static int signOfDenominator(const Perspective& map, const Quad& corners) {
    int positive = 0, negative = 0;
    for (const Point corner : corners) {
        positive += valueOf(map, 2, corner) > 0;
        negative += valueOf(map, 2, corner) < 0;
    }
    return positive == 4 ? 1 : negative == 4 ? -1 : 0;
}

bool checkInfinityCrossover(const Perspective& map, Bound2DL rect) {
    // Widened, a single row has an area, too.
    const Bound2D sampled = Bound2DL{rect.x0, rect.y0, rect.x1 - 1, rect.y1 - 1}.real().widened(negligible);
    return signOfDenominator(map, quadOf(sampled)) == 0 || !isUsable(imageOf(sampled, map));
}

int sideOfImage(const Perspective& forward, const Perspective& backward, Bound2D source) {
    const Bound2D within = source.widened(-leastDistance);
    const bool isCrossed = signOfDenominator(forward, quadOf(within)) == 0;  // mostly so, and found without divisions
    return isCrossed ? 0 : signOfDenominator(backward, imageOf(within, forward));
}

Quad edgesOfImage(const Perspective& forward, Bound2DL source) {
    const Quad corners = imageOfPixels(source, forward);
    const Quad within = imageOf(source.real().widened(-leastDistance), forward);
    return !isUsable(corners) && isUsable(within) ? within : corners;
}

// The part of a polygon in which a linear form is not negative.
template <class Form> static Polygon partWhere(const Polygon& polygon, Form form) {
    Polygon part;
    for (int i = 0; i < polygon.size(); ++i) {
        const Point p = polygon[i], q = polygon[i + 1], edge = q - p;
        const double from = form(p), to = form(q);
        if (std::min(from, to) < 0 && std::max(from, to) > 0) {
            const double share = from / (from - to);
            part.add({p.x + edge.x * share, p.y + edge.y * share});
        }
        if (to >= 0) part.add(q);
    }
    return part;
}

Polygon partThatShows(const Perspective& backward, Bound2D source, Bound2DL destination, int side) {
    // Cut where its pixels leave the source, the destination keeps its own corners. Mapped there and back, they would
    // come to lie beside themselves, and an outermost row or column would be lost.
    Polygon covered = quadOf(destination.real());
    const double sign = side ? side : valueOf(backward, 2, covered[0]) > 0 ? 1 : -1;
    const auto cut = [&](int row, double edge, double inward) {
        covered = partWhere(
            covered, [&](Point p) { return inward * (valueOf(backward, row, p) - edge * valueOf(backward, 2, p)); });
    };
    cut(0, source.x0, sign);
    cut(0, source.x1, -sign);
    cut(1, source.y0, sign);
    cut(1, source.y1, -sign);
    return covered;
}

Span clipDstRect(const Perspective& backward, Bound2D source, Bound2DL destination, int side, Span* table) {
    const bool isCrossed = checkInfinityCrossover(backward, destination) ||
                           !isUsable(imageOf(destination.real().widened(negligible), backward));
    if (isCrossed && side == 0) return noSpan;
    return cover(partThatShows(backward, source, destination, isCrossed ? side : 0), destination, table);
}

}  // namespace q6::warp
