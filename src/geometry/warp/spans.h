// Which pixels a convex polygon covers: a range of rows, and a span of columns in each.
//
//     CoveredSpans spans(corners, isClockwise(corners), boundOf(dstSize));
//     for (int y = spans.rows.first; y <= spans.rows.last; ++y) writeRun(y, spans.next());
//
// Whatever the vertices are, rows and spans stay within the rectangle.
#pragma once

#include "geometry/warp/plane.h"

namespace q6::warp {

// Columns or rows from the first to the last.
struct Span {
    int32_t first, last;
    constexpr bool isEmpty() const { return first > last; }
    constexpr int32_t count() const { return isEmpty() ? 0 : last - first + 1; }
    constexpr bool holds(int64_t i) const { return first <= i && i <= last; }
    friend constexpr bool operator==(Span, Span) = default;
};
inline constexpr Span noSpan = {-1, -2};
constexpr Span intersection(Span a, Span b) { return {std::max(a.first, b.first), std::min(a.last, b.last)}; }
constexpr Span columnsIn(Bound2DL rect) { return {int32_t(rect.x0), int32_t(rect.x1)}; }
constexpr Span rowsIn(Bound2DL rect) { return {int32_t(rect.y0), int32_t(rect.y1)}; }

// The spans of some rows. They lie in the caller's memory, at any address.
struct WarpSpanTable {
    Span rows = noSpan;
    const Span* spans = nullptr;
    Span operator[](int64_t y) const { return rows.holds(y) ? load(spans + (y - rows.first)) : noSpan; }
};

class Polygon {
public:
    Polygon() = default;
    Polygon(const Quad& quad) {
        for (const Point vertex : quad) add(vertex);
    }
    // A convex polygon gains at most four vertices from a rectangle. Others may lose some here, and come to no harm.
    void add(Point vertex) {
        if (count < int(std::size(vertices))) vertices[count++] = vertex;
    }
    template <class Map> Polygon mapped(const Map& map) const {
        Polygon image;
        for (const Point vertex : points()) image.add(map(vertex));
        return image;
    }

    int size() const { return count; }
    std::span<const Point> points() const { return {vertices, size_t(count)}; }
    Point& operator[](int i) { return vertices[i % count]; }  // the numbers go round
    Point operator[](int i) const { return vertices[i % count]; }

private:
    Point vertices[16] = {};
    int count = 0;
};

// The part within a rectangle; nothing of a polygon that is not finite.
Polygon clipPolygon(const Polygon& polygon, Bound2D rect);
// The rows that such a part covers or misses by a hair; noSpan where it lies between pixels.
Span rowsCovered(const Polygon& part, double hair, Bound2DL rect);

// The pixels of a rectangle that a polygon covers. An edge through the middle of a pixel covers it, also where rounding
// moves the edge a hair away. Tiles cover the same ones as the whole.
class CoveredSpans {
public:
    CoveredSpans(const Polygon& polygon, bool clockwise, Bound2DL rect);
    CoveredSpans(const CoveredSpans&) = delete;  // its chains point into it

    Span next();  // of the next row, from the first on

    const double hair;   // how far an edge may miss a pixel that it covers
    const Polygon part;  // of the polygon, within the rectangle
    const Span columns, rows;

private:
    struct Reach {  // of an edge within a hair of a row
        double first, last;
    };
    // One side of the part, edge by edge from its top vertex down.
    class Chain {
    public:
        Chain(const Polygon& polygon, double hair, int top, int stride)
            : polygon(polygon), hair(hair), stride(stride), vertex(top) {}

        // Goes on to the next edge that is not horizontal. False when it meets the other chain before.
        bool advance(const Chain& other);
        bool meets(const Chain& other) const { return vertex == other.vertex; }
        double top() const { return start.y; }
        double bottom() const { return polygon[vertex].y; }
        Reach crossing(int y) const {
            const double x = (y - start.y) * slope + start.x;
            return {std::max(x - spread, ends.first), std::min(x + spread, ends.last)};
        }

    private:
        const Polygon& polygon;
        const double hair;
        const int stride;
        int vertex;
        Point start = {};
        double slope = 0, spread = 0;
        Reach ends = {};
    };
    bool advance();

    Chain onward, backward;
    const Chain &left, &right;
    int64_t y;       // the next row
    double bandEnd;  // how far down the chains' edges reach
    int edges = 0;   // that were passed
};

// The covered rows, or noSpan. Their spans go to `table`, one for each row; a size query passes none.
Span cover(const Polygon& polygon, bool clockwise, Bound2DL rect, Span* table);

}  // namespace q6::warp
