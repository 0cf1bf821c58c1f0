// Which pixels a convex polygon covers: a range of rows, and a span of columns in each.
//
//     CoveredSpans spans(corners, boundOf(dstSize), slackOf(corners));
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
    static constexpr int capacity = 16;

    Polygon() = default;
    Polygon(const Quad& quad) {
        for (const Point vertex : quad) add(vertex);
    }
    // A convex polygon gains at most four vertices from a rectangle. Others may lose some here, and come to no harm.
    void add(Point vertex) {
        if (count < capacity) vertices[count++] = vertex;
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
    Point vertices[capacity] = {};
    int count = 0;
};

// The part within a rectangle; nothing of a polygon that is not finite.
Polygon clipPolygon(const Polygon& polygon, Bound2D rect);
// The rows that such a part covers or misses by a hair; noSpan where it lies between pixels.
Span rowsCovered(const Polygon& part, double hair, Bound2DL rect);

// Vertices go back to the rows and columns that they miss, or an image stretched onto a whole destination would lose an
// outermost row: by no more than rounding, by leastDistance where an edge runs along the row, and by the tolerance
// where it does so but for a short pi.
Polygon withWholeVertices(const Polygon& polygon, double tolerance);
double slackOf(const Polygon& polygon);  // the tolerance for a whole image: what a short pi adds up to along it
double farthestMove(const Polygon& from, const Polygon& to);  // of their vertices' coordinates

// The outline for smooth edges: sides that pixels are meant to lie on run along them. Rounding alone moves no corner.
Polygon withSidesOnPixels(const Polygon& outline);

// The pixels of a rectangle that a convex polygon covers. An edge through the middle of a pixel covers it, also where
// rounding moves the edge a hair away. Tiles cover the same ones as the whole.
class CoveredSpans {
public:
    // Edges along a row or a column may miss it by the tolerance, others by no more than rounding.
    CoveredSpans(const Polygon& polygon, Bound2DL rect, double tolerance = leastDistance);

    Span next() { return (*this)[y++]; }  // of the next row, from the first on
    Span operator[](int64_t row) const;

    Span rows;

private:
    struct Edge {
        Edge() = default;
        Edge(Point from, Point to, double hair);

        Span rows;  // that it meets or misses by a hair
        Point upper;
        double slope, spread;  // of its crossing with a row, which is as wide as the edge is near
        double first, last;    // the columns between its ends
    };

    const Span columns;
    Edge edges[Polygon::capacity];
    int count = 0;
    int64_t y;  // the next row
};

// The covered rows of a whole destination, or noSpan. Their spans go to `table`, one for each row, which all tiles
// share. A size query passes none, and is told of the rows that only rounding may keep from being covered: callers
// store sizes, and the table gets at most one row more at either end, for which tableBytes() has room.
Span cover(const Polygon& polygon, Bound2DL rect, Span* table, double tolerance = turnedDistance);

}  // namespace q6::warp
