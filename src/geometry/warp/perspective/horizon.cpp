#include "geometry/warp/perspective/horizon.h"

namespace q6::warp {

bool checkInfinityCrossover(const Perspective& map, Bound2DL rect) {
    // Widened, a single row has an area, too.
    const Bound2D sampled = Bound2DL{rect.x0, rect.y0, rect.x1 - 1, rect.y1 - 1}.real().widened(negligible);
    int positive = 0, negative = 0;
    for (const double x : {sampled.x0, sampled.x1}) {
        for (const double y : {sampled.y0, sampled.y1}) {
            const double denominator = (map.c[2][0] * x + map.c[2][1] * y) + map.c[2][2];
            positive += denominator > 0;
            negative += denominator < 0;
        }
    }
    const bool liesOnOneSide = positive == 4 || negative == 4;
    return !liesOnOneSide || !isUsable(imageOf(sampled, map));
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

Span clipDstRect(const Perspective& backward, Bound2D source, Bound2DL destination, Span* table) {
    if (checkInfinityCrossover(backward, destination)) return noSpan;
    if (!isUsable(imageOf(destination.real().widened(negligible), backward))) return noSpan;

    // Cut where its pixels leave the source, the destination keeps its own corners. Mapped there and back, they would
    // come to lie beside themselves, and an outermost row or column would be lost.
    const Quad corners = imageOf(destination.real(), [](Point p) { return p; });
    const auto valueOf = [&](int row, Point p) {
        const auto& c = backward.c[row];
        return (c[0] * p.x + c[1] * p.y) + c[2];
    };
    const double sign = valueOf(2, corners[0]) > 0 ? 1 : -1;
    Polygon covered = corners;
    const auto cut = [&](int row, double side, double inward) {
        covered = partWhere(covered, [&](Point p) { return inward * (valueOf(row, p) - side * valueOf(2, p)); });
    };
    cut(0, source.x0, sign);
    cut(0, source.x1, -sign);
    cut(1, source.y0, sign);
    cut(1, source.y1, -sign);
    return cover(covered, destination, table);
}

}  // namespace q6::warp
