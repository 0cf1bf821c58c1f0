#include "geometry/warp/perspective/horizon.h"

namespace q6::warp {

// Keeps the outermost pixels inside a rectangle that is mapped there and back.
static constexpr double margin = 1e-10;

bool checkInfinityCrossover(const Perspective& map, Bound2DL rect) {
    const Bound2D sampled = Bound2DL{rect.x0, rect.y0, rect.x1 - 1, rect.y1 - 1}.real().widened(margin);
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

Span clipDstRect(const Perspective& forward, const Perspective& backward, Bound2D source, Bound2DL destination,
                 Span* table) {
    if (checkInfinityCrossover(backward, destination)) return noSpan;
    const Quad seen = imageOf(destination.real().widened(margin), backward);
    if (!isUsable(seen)) return noSpan;
    const Polygon covered = clipPolygon(seen, source).mapped([&](Point p) { return forward.constantsFirst(p); });
    const bool clockwise = true;  // as the destination's corners, from which it comes
    return cover(covered, clockwise, destination, table);
}

}  // namespace q6::warp
