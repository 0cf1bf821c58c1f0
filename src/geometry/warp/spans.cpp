#include "geometry/warp/spans.h"

#include <bit>
#include <cmath>
#include <functional>

namespace q6::warp {
namespace {

// ---- Clipping, one side of the rectangle at a time (Sutherland and Hodgman)

// The coordinate that a side bounds, and the one that runs along it.
struct Axes {
    double Point::*across;
    double Point::*along;
};
constexpr Axes upright = {&Point::x, &Point::y}, level = {&Point::y, &Point::x};

// Where an edge crosses a side, reckoned from its first end.
Point crossingOf(Point p, Point q, Axes axes, double side) {
    Point crossing;
    crossing.*axes.across = side;
    crossing.*axes.along =
        (side - p.*axes.across) * (q.*axes.along - p.*axes.along) / (q.*axes.across - p.*axes.across) + p.*axes.along;
    return crossing;
}

// Perspective throws corners beside its horizon so far out that they keep no digits for what their edges cross. The
// nearer end has them.
bool isAlmostInfinite(double coordinate, double otherEnd) {
    return std::fabs(coordinate) > 1e9 && std::fabs(otherEnd) < std::fabs(coordinate);
}

// `isBeyond` tells of a coordinate and the side's own whether the first is cut off.
template <class Beyond> Polygon clippedAt(const Polygon& polygon, Axes axes, double side, Beyond isBeyond) {
    Polygon kept;
    for (int i = 0; i < polygon.size(); ++i) {
        const Point p = polygon[i], q = polygon[i + 1];
        const double from = p.*axes.across, to = q.*axes.across;
        const bool leaves = isBeyond(side, from) && isBeyond(to, side);
        const bool enters = isBeyond(from, side) && isBeyond(side, to);
        if (leaves || enters)
            kept.add(isAlmostInfinite(from, to) ? crossingOf(q, p, axes, side) : crossingOf(p, q, axes, side));
        if (!isBeyond(to, side)) kept.add(q);
    }
    return kept;
}

bool areTwoUnitsApartAtMost(double a, double b) {
    return std::bit_cast<uint64_t>(a) - std::bit_cast<uint64_t>(b) + 2 <= 4;
}

// Crossings leave near copies of the rectangle's corners between two vertices on one side; they become exact ones.
void snap(Point p, Point& q, Point r, Axes axes, double low, double high) {
    const double side = p.*axes.across;
    const bool isBetweenTwoOnASide = side == r.*axes.across && (side == low || side == high);
    const bool isBesideOne = p.*axes.along == q.*axes.along || q.*axes.along == r.*axes.along;
    if (isBetweenTwoOnASide && isBesideOne && areTwoUnitsApartAtMost(side == low ? low : high, q.*axes.across))
        q.*axes.across = side;
}

Polygon withoutRepeats(Polygon polygon, Bound2D rect) {
    for (int i = 1; i < polygon.size(); ++i) {
        snap(polygon[i - 1], polygon[i], polygon[i + 1], upright, rect.x0, rect.x1);
        snap(polygon[i - 1], polygon[i], polygon[i + 1], level, rect.y0, rect.y1);
    }
    Polygon distinct;
    for (int i = 0; i < polygon.size(); ++i)
        if (i == 0 || polygon[i] != polygon[i - 1]) distinct.add(polygon[i]);
    return distinct;
}

// ---- Spans

// How far rounding moved a coordinate off the row or column that it lies on.
double errorOf(double coordinate) {
    const double error = coordinate - std::round(coordinate);
    return std::fabs(error) <= leastDistance ? error : 0;
}

// All vertices go back to their rows and columns, or an image stretched onto a whole destination would lose an
// outermost row.
Polygon withWholeVertices(const Polygon& polygon) {
    return polygon.mapped([](Point p) { return p - Point{errorOf(p.x), errorOf(p.y)}; });
}

// How far an edge may miss a pixel that it covers. Vertices that go back take their edges along.
double hairOf(const Polygon& polygon) {
    double farthest = 0;
    for (const Point p : polygon.points())
        farthest = std::max({farthest, std::fabs(errorOf(p.x)), std::fabs(errorOf(p.y))});
    return 1e-8 + farthest;
}

// So far out that no corner of a clipped part is taken for one on the rectangle's outermost rows and columns.
Bound2D surroundingsOf(Bound2DL rect) { return rect.real().widened(2 * leastDistance); }

Span wholeBetween(double low, double high) { return {saturatedInt(std::ceil(low)), saturatedInt(std::floor(high))}; }

int topVertexOf(const Polygon& part) {
    return int(std::ranges::min_element(part.points(), {}, &Point::y) - part.points().begin());
}

// What the first row holds when all vertices lie in it.
Span spanOfFlat(const Polygon& part) {
    const Bound2D bound = boundOf(part.points());
    const int last = saturatedInt(std::floor(bound.x1));
    return {part.size() == 1 ? last : saturatedInt(std::ceil(bound.x0)), last};
}

}  // namespace

Polygon clipPolygon(const Polygon& polygon, Bound2D rect) {
    if (polygon.size() == 0 || !areFinite(polygon.points())) return {};
    const Bound2D bound = boundOf(polygon.points());
    if (rect.y0 > bound.y1 || bound.y0 > rect.y1 || rect.x0 > bound.x1 || bound.x0 > rect.x1) return {};
    if (rect.holds({bound.x0, bound.y0}) && rect.holds({bound.x1, bound.y1})) return polygon;

    Polygon part = polygon;
    if (bound.y0 < rect.y0) part = clippedAt(part, level, rect.y0, std::less());
    if (bound.y1 > rect.y1) part = clippedAt(part, level, rect.y1, std::greater());
    if (bound.x0 < rect.x0) part = clippedAt(part, upright, rect.x0, std::less());
    if (bound.x1 > rect.x1) part = clippedAt(part, upright, rect.x1, std::greater());
    return areFinite(part.points()) ? withoutRepeats(part, rect) : Polygon();  // crossings of huge edges overflow
}

Span rowsCovered(const Polygon& part, double hair, Bound2DL rect) {
    if (part.size() == 0) return noSpan;
    const Bound2D bound = boundOf(part.points()).widened(hair);
    const Span rows = intersection(wholeBetween(bound.y0, bound.y1), rowsIn(rect));
    return rows.isEmpty() || wholeBetween(bound.x0, bound.x1).isEmpty() ? noSpan : rows;
}

CoveredSpans::CoveredSpans(const Polygon& polygon, bool clockwise, Bound2DL rect)
    : hair(hairOf(polygon)),
      part(clipPolygon(withWholeVertices(polygon), surroundingsOf(rect))),
      columns(columnsIn(rect)),
      rows(rowsCovered(part, hair, rect)),
      onward(part, hair, topVertexOf(part), 1),
      backward(part, hair, topVertexOf(part), part.size() - 1),
      left(clockwise ? backward : onward),
      right(clockwise ? onward : backward),
      y(rows.first),
      bandEnd(rows.first - 1) {}

bool CoveredSpans::Chain::advance(const Chain& other) {
    while (true) {
        const Point from = polygon[vertex];
        vertex = (vertex + stride) % polygon.size();
        const Point to = polygon[vertex];
        if (from.y != to.y) {
            start = from;
            slope = (to.x - from.x) / (to.y - from.y);
            spread = hair + hair * std::fabs(slope);
            ends = {std::min(from.x, to.x) - hair, std::max(from.x, to.x) + hair};
            return true;
        }
        if (meets(other)) return false;
    }
}

// To the next edges. False at the polygon's end, which one that is not convex reaches before its last row.
bool CoveredSpans::advance() {
    if (edges == part.size() || (edges > 0 && onward.meets(backward))) return false;
    const bool goesOn =
        onward.bottom() < backward.bottom()
            ? onward.advance(backward)
            : backward.advance(onward) && (backward.top() < onward.bottom() || onward.advance(backward));
    edges = goesOn ? edges + 1 : part.size();
    if (goesOn) bandEnd = std::min(left.bottom(), right.bottom());
    return goesOn;
}

Span CoveredSpans::next() {
    while (y > bandEnd && advance()) continue;
    const int row = int(y++);
    const Span span = row <= bandEnd + hair ? wholeBetween(left.crossing(row).first, right.crossing(row).last)
                      : row == rows.first   ? spanOfFlat(part)
                                            : noSpan;
    return intersection(span, columns);
}

Span cover(const Polygon& polygon, bool clockwise, Bound2DL rect, Span* table) {
    // Cut beforehand, since a turn that counts in a huge image may be no more than rounding in the part that is seen.
    CoveredSpans spans(clipPolygon(polygon, surroundingsOf(rect)), clockwise, rect);
    for (int i = 0; table && i < spans.rows.count(); ++i) store(table + i, spans.next());
    return spans.rows;
}

}  // namespace q6::warp
