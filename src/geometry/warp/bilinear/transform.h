// Bilinear transforms: those that carry a rectangle onto any convex quadrangle and keep its rows and columns straight.
// As in plane.h, the order of operations is part of the results.
#pragma once

#include "geometry/warp/plane.h"

namespace q6::warp {

struct Bilinear {
    struct Coordinate {
        double xy, x, y, constant;
        constexpr double at(Point p) const { return ((xy * p.x) * p.y + x * p.x) + y * p.y + constant; }
    } x, y;

    constexpr Point operator()(Point p) const { return {x.at(p), y.at(p)}; }
    constexpr bool isAffine() const { return x.xy == 0 && y.xy == 0; }
    constexpr Affine affinePart() const { return {x.x, x.y, x.constant, y.x, y.y, y.constant}; }
};
inline Bilinear bilinearAt(const double coeffs[2][4]) { return load((const Bilinear*)coeffs); }
Bilinear bilinearBetween(Bound2D from, const Quad& to);

// Which opposite sides of a quadrangle are parallel, by the sides of the rectangle that they come from.
enum class Parallel { None, Nearly, TopAndBottom, LeftAndRight, Both };

// The way back from the quadrangle. Three linear forms t, w and v of a point give its place in the rectangle:
//
//     None           (root + first.x, slope root + v), where root = t +- sqrt(t t - w)
//     Nearly         (x + first.x, v / (1 - slope x) + first.y), where x = w / (t + sqrt(t t - slope w))
//     TopAndBottom   (w / t + first.x, v)
//     LeftAndRight   (w, v / t + first.y)
//     Both           (w, v)
//
// Nearly is None without quotients and differences that lose their digits the closer some sides come to parallel.
struct BilinearInverse {
    struct Form {
        double x, y, constant;
    };
    Parallel mode;
    Form t, w, v;
    double slope;
    Point first;  // of the rectangle's corners
    bool addsRoot;
};
BilinearInverse bilinearBetween(const Quad& from, Bound2D to);

// From one quadrangle onto another, by way of the unit square.
struct BilinearPair {
    BilinearInverse toSquare;
    Bilinear fromSquare;
};
BilinearPair bilinearBetween(const Quad& from, const Quad& to);

}  // namespace q6::warp
