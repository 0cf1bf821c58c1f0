#include "geometry/warp/bilinear/transform.h"

#include <algorithm>
#include <cmath>

namespace q6::warp {
namespace {

// The edges of a quadrangle, each in the direction of the next vertex.
struct Edges {
    Point top, right, bottom, left;
    explicit Edges(const Quad& q) : top(q[1] - q[0]), right(q[2] - q[1]), bottom(q[3] - q[2]), left(q[0] - q[3]) {}
};

// How far opposite edges are from parallel.
struct Divergence {
    double product;  // their cross product, or 0 where they are parallel but for rounding
    bool isSlight;   // dividing by it would cost digits that show

    // Leaving out what is mere rounding mostly buys speed: Parallel::Nearly would solve such a quadrangle as well, but
    // with a root for every pixel. It is judged beside the corners' areas: the two halves of the product do not tell,
    // since those of edges along the axes are mere rounding. What is left out shows in the smallest corner first, and
    // where it is divided by how far the other edges diverge.
    Divergence(Point a, Point b, double others, double smallestArea, double largestArea) : product(cross(a, b)) {
        const auto isRounding = [=](double p, double beside) {
            return std::fabs(p) <= negligible * std::fabs(beside);
        };
        if (isRounding(product, smallestArea) && (isRounding(others, smallestArea) || isRounding(product, others)))
            product = 0;
        const double lengths = std::hypot(a.x, a.y) * std::hypot(b.x, b.y);
        isSlight = product != 0 && std::fabs(product) <= 1e-6 * std::max(largestArea, lengths);
    }
};

Parallel parallelOf(double topFromBottom, double leftFromRight) {
    const bool rowsDiverge = std::fabs(topFromBottom) > 0, columnsDiverge = std::fabs(leftFromRight) > 0;
    if (rowsDiverge && columnsDiverge) return Parallel::None;
    if (topFromBottom == 0 && columnsDiverge) return Parallel::TopAndBottom;
    return rowsDiverge && leftFromRight == 0 ? Parallel::LeftAndRight : Parallel::Both;
}

}  // namespace

Bilinear bilinearBetween(Bound2D from, const Quad& to) {
    const Edges edges(to);
    const double perArea = 1 / ((from.x1 - from.x0) * (from.y1 - from.y0));
    const auto coordinate = [&](double Point::*of) -> Bilinear::Coordinate {
        const double top = edges.top.*of, bottom = edges.bottom.*of;
        const double xy = negated(bottom + top) * perArea;
        const double x = (top * from.y1 + bottom * from.y0) * perArea;
        const double y = (negated(edges.left.*of * from.x1) - edges.right.*of * from.x0) * perArea;
        return {xy, x, y, (negated(x) - xy * from.y0) * from.x0 + (to[0].*of - y * from.y0)};
    };
    return {coordinate(&Point::x), coordinate(&Point::y)};
}

BilinearInverse bilinearBetween(const Quad& from, Bound2D to) {
    const auto [top, right, bottom, left] = Edges(from);
    const double width = to.x1 - to.x0, height = to.y1 - to.y0;
    const double area = cross(left, top);  // twice that of the corner at the first vertex
    const auto [smallest, largest] = std::minmax({std::fabs(area), std::fabs(cross(top, right)),
                                                  std::fabs(cross(right, bottom)), std::fabs(cross(bottom, left))});
    const Divergence rows(bottom, top, cross(right, left), smallest, largest);
    const Divergence columns(right, left, cross(bottom, top), smallest, largest);
    const double topFromBottom = rows.product, leftFromRight = columns.product;
    const double a = topFromBottom / width, b = leftFromRight / height;
    const Point skew = {bottom.x + top.x, bottom.y + top.y}, first = from[0];

    // Forms by their value at the first vertex. The two differ only in rounding.
    using Form = BilinearInverse::Form;
    const auto formT = [=](double x, double y, double value) {
        return Form{x, y, (value - first.x * x) - first.y * y};
    };
    const auto form = [=](double x, double y, double value) {
        return Form{x, y, value - (x * first.x + y * first.y)};
    };

    BilinearInverse inverse = {};
    inverse.mode = rows.isSlight || columns.isSlight ? Parallel::Nearly : parallelOf(topFromBottom, leftFromRight);
    inverse.first = {to.x0, to.y0};
    inverse.addsRoot = isClockwise(from) ? topFromBottom > 0 : topFromBottom < 0;
    switch (inverse.mode) {
    case Parallel::None:
        inverse.t = formT(negated(skew.y) / (a + a), skew.x / (a + a), negated(area) / (a + a));
        inverse.w = form(left.y * width / a, negated(left.x) * width / a, 0);
        inverse.v = form(negated(skew.y) / b, skew.x / b, to.y0);
        inverse.slope = negated(a) / b;
        break;
    case Parallel::Nearly:
        inverse.t = formT(skew.y / (area + area), negated(skew.x) / (area + area), 0.5);
        inverse.w = form(negated(left.y) * width / area, left.x * width / area, 0);
        inverse.v = form(negated(top.y) * height / area, top.x * height / area, 0);
        inverse.slope = cross(top, bottom) / area / width;
        break;
    case Parallel::TopAndBottom:
        inverse.t = formT(skew.y, negated(skew.x), area);
        inverse.w = form(negated(left.y) * width, left.x * width, 0);
        inverse.v = form(negated(skew.y) / b, skew.x / b, to.y0);
        break;
    case Parallel::LeftAndRight:
        inverse.t = formT(skew.y, negated(skew.x), negated(area));
        inverse.w = form(negated(skew.y) / a, skew.x / a, to.x0);
        inverse.v = form(top.y * height, negated(top.x) * height, 0);
        break;
    case Parallel::Both:
        inverse.w = form(negated(left.y) * width / area, left.x * width / area, to.x0);
        inverse.v = form(negated(top.y) * height / area, top.x * height / area, to.y0);
    }
    return inverse;
}

BilinearPair bilinearBetween(const Quad& from, const Quad& to) {
    constexpr Bound2D unitSquare = {0, 0, 1, 1};
    return {bilinearBetween(from, unitSquare), bilinearBetween(unitSquare, to)};
}

}  // namespace q6::warp
