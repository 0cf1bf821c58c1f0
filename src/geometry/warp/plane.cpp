#include "geometry/warp/plane.h"

#include <cfloat>
#include <cmath>

namespace q6::warp {

Bound2D boundOf(std::span<const Point> points) {
    Bound2D bound = {points[0].x, points[0].y, points[0].x, points[0].y};
    for (const Point p : points)
        bound = {std::min(bound.x0, p.x), std::min(bound.y0, p.y), std::max(bound.x1, p.x), std::max(bound.y1, p.y)};
    return bound;
}

bool areFinite(std::span<const Point> points) {
    return std::ranges::all_of(points, [](Point p) { return std::isfinite(p.x) && std::isfinite(p.y); });
}

double farthestOf(std::span<const Point> points) {
    double farthest = 0;
    for (const Point p : points) farthest = std::max({farthest, std::fabs(p.x), std::fabs(p.y)});
    return farthest;
}

bool productsMatch(double p, double q) {
    const double difference = std::fabs(p) > 1e-200 ? (p - q) / p : q;
    return std::fabs(difference) <= negligible;
}

QuadShape checkQuad(const Quad& quad) {
    int clockwiseTurns = 0;
    for (int i = 0; i < 4; ++i) {
        const double turn = cross(quad[i] - quad[(i + 3) % 4], quad[(i + 1) % 4] - quad[i]);
        if (turn == 0) return QuadDegenerate;
        clockwiseTurns += turn > 0;
    }
    return clockwiseTurns == 4 ? QuadClockwise : clockwiseTurns == 0 ? QuadAnticlockwise : QuadNotConvex;
}

std::optional<Affine> inverseOf(const Affine& map) {
    const double det = map.determinant();
    if (!(std::fabs(det) >= DBL_EPSILON)) return {};
    const auto [c00, c01, c02, c10, c11, c12] = map;
    return Affine{c11 / det,          negated(c01) / det, (c01 * c12 - c11 * c02) / det,
                  negated(c10) / det, c00 / det,          (c10 * c02 - c00 * c12) / det};
}

Affine withoutRounding(const Affine& map, Bound2DL rect) {
    const auto [c00, c01, c02, c10, c11, c12] = map;
    const Affine whole = {std::round(c00), std::round(c01), std::round(c02),
                          std::round(c10), std::round(c11), std::round(c12)};
    const Quad given = imageOf(rect.real(), map), meant = imageOf(rect.real(), whole);
    Quad misses;
    for (int i = 0; i < 4; ++i) misses[i] = given[i] - meant[i];
    return whole.movesPixels() && farthestOf(misses) < farBeside ? whole : map;
}

// The transform with this linear part that carries one point onto the other.
static Affine anchored(double c00, double c01, double c10, double c11, Point from, Point to) {
    return {c00, c01, (to.x - c00 * from.x) - c01 * from.y, c10, c11, (to.y - c10 * from.x) - c11 * from.y};
}

Affine affineBetween(Bound2DL from, const Quad& to) {
    const Point top = to[1] - to[0], side = to[2] - to[1];
    const double perColumn = 1 / double(from.x1 - from.x0), perRow = 1 / double(from.y1 - from.y0);
    const Point corner = {double(from.x0), double(from.y0)};
    return anchored(top.x * perColumn, side.x * perRow, top.y * perColumn, side.y * perRow, corner, to[0]);
}

Affine affineBetween(const Quad& from, Bound2DL to) {
    const Point top = from[1] - from[0], side = from[2] - from[1];
    const double reciprocal = 1 / cross(top, side);
    const double across = double(to.x1 - to.x0) * reciprocal, down = double(to.y1 - to.y0) * reciprocal;
    const Point corner = {double(to.x0), double(to.y0)};
    return anchored(side.y * across, negated(side.x * across), negated(top.y * down), top.x * down, from[0], corner);
}

Affine affineBetween(const Quad& from, const Quad& to) {
    const Point top = from[1] - from[0], side = from[2] - from[1];
    const Point newTop = to[1] - to[0], newSide = to[2] - to[1];
    const double reciprocal = 1 / cross(top, side);
    const double c00 = (side.y * newTop.x - top.y * newSide.x) * reciprocal;
    const double c01 = (newSide.x * top.x - newTop.x * side.x) * reciprocal;
    const double c10 = (side.y * newTop.y - top.y * newSide.y) * reciprocal;
    const double c11 = (top.x * newSide.y - side.x * newTop.y) * reciprocal;
    return anchored(c00, c01, c10, c11, from[2], to[2]);
}

Point Perspective::operator()(Point p) const {
    const auto sum = [&](int row) {
        return (c[row][0] * p.x + c[row][1] * p.y) + c[row][2];
    };
    return {sum(0) / sum(2), sum(1) / sum(2)};
}

Point Perspective::constantsFirst(Point p) const {
    const auto sum = [&](int row) {
        return (c[row][0] * p.x + c[row][2]) + c[row][1] * p.y;
    };
    return {sum(0) / sum(2), sum(1) / sum(2)};
}

Quad imageOfPixels(Bound2DL rect, const Perspective& map) {
    return imageOf(rect.real(), [&](Point p) { return map.constantsFirst(p); });
}

Perspective adjugateOf(const Perspective& map) {
    Perspective adjugate;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const double *const a = map.c[(column + 1) % 3], *const b = map.c[(column + 2) % 3];
            const int i = (row + 1) % 3, j = (row + 2) % 3;
            adjugate.c[row][column] = a[i] * b[j] - a[j] * b[i];
        }
    }
    return adjugate;
}

// Heckbert's formulas.
Perspective perspectiveFromUnitSquare(const Quad& to) {
    const Point right = to[1] - to[2], bottom = to[3] - to[2];
    const Point skew = {to[0].x - to[1].x + to[2].x - to[3].x, to[0].y - to[1].y + to[2].y - to[3].y};
    const double g = cross(skew, bottom) / cross(right, bottom), h = cross(right, skew) / cross(right, bottom);
    return {{{to[1].x - to[0].x + g * to[1].x, to[3].x - to[0].x + h * to[3].x, to[0].x},
             {to[1].y - to[0].y + g * to[1].y, to[3].y - to[0].y + h * to[3].y, to[0].y},
             {g, h, 1}}};
}

Perspective perspectiveBetween(Bound2D from, const Quad& to) {
    Perspective map = perspectiveFromUnitSquare(to);
    for (double* const row : map.c) {
        row[0] /= from.x1 - from.x0;
        row[1] /= from.y1 - from.y0;
        row[2] = (row[2] - from.x0 * row[0]) - from.y0 * row[1];
    }
    return map;
}

Perspective perspectiveBetween(const Quad& from, const Quad& to) {
    const Perspective second = perspectiveFromUnitSquare(to), first = adjugateOf(perspectiveFromUnitSquare(from));
    Perspective product;
    for (int row = 0; row < 3; ++row) {
        const double* const a = second.c[row];
        for (int column = 0; column < 3; ++column)
            product.c[row][column] = a[0] * first.c[0][column] + a[1] * first.c[1][column] + a[2] * first.c[2][column];
    }
    return product;
}

}  // namespace q6::warp
