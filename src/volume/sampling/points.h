// Where remap and warp look into a volume. A generator of points is all that tells them apart:
//
//     struct Generator {
//         int64_t start(int64_t y, int64_t z, int64_t width);        // turns to the next destination row
//         template <Sampling> FourPoints next(int64_t count);        // its next `count` points, at most four
//     };
//
// start() tells how many of the row's `width` points are to be looked at: those behind them lie outside.
#pragma once

#include "simd/lanes.h"
#include "volume/voxels.h"

namespace q6::volume {

using Four = Lanes<float, 4>;
using FourInts = Lanes<int32_t, 4>;

enum class Sampling { nearest, linear, cubic };

// {make(0), make(1), make(2)}
template <class Make> KRO_INLINE auto eachAxis(Make make) { return std::array{make(0), make(1), make(2)}; }

// The first and the last voxel along each axis of a region, or what lies `margin` beside them, in all lanes.
template <class T> struct Bounds {
    ByAxis<Lanes<T, 4>> first, last;

    explicit Bounds(Cuboid3D region, T margin = 0) {
        for (int axis = 0; axis < axes; ++axis) {
            first[axis] = T(cornerOf(region)[axis]) - margin;
            last[axis] = T(cornerOf(region)[axis] + sidesOf(region)[axis] - 1) + margin;
        }
    }
};

inline constexpr unsigned allFour = 0xF;

struct FourPoints {
    ByAxis<Four> at;
    ByAxis<FourInts> whole;  // rounded in the caller's mode for the nearest voxel, else truncated
    unsigned inside;         // a bit for each point that is sampled; without any, the rest is not set
};

template <Sampling sampling, class Real> KRO_INLINE FourPoints converted(ByAxis<Lanes<Real, 4>> at, unsigned inside) {
    FourPoints points;
    points.at = eachAxis([&](int axis) KRO_INLINE_LAMBDA { return toFloat(at[axis]); });
    points.whole = eachAxis([&](int axis) KRO_INLINE_LAMBDA {
        return sampling == Sampling::nearest ? roundToInt(at[axis]) : truncateToInt(at[axis]);
    });
    points.inside = inside;
    return points;
}

// Tests and converts the first `count` points, in their own precision, unless all four are known to lie in the region.
// Those within `limits` are sampled, on the region's faces where they miss it. Only the cubics let NaN pass.
template <Sampling sampling, class Real>
KRO_INLINE FourPoints pointsAt(ByAxis<Lanes<Real, 4>> at, int64_t count, const Bounds<Real>& region,
                               const Bounds<Real>& limits, bool areKnown = false) {
    const auto insideOf = [&](const Bounds<Real>& bounds) KRO_INLINE_LAMBDA {
        const auto within = eachAxis([&](int axis) KRO_INLINE_LAMBDA {
            if constexpr (sampling == Sampling::cubic)
                return ~((at[axis] < bounds.first[axis]) | (at[axis] > bounds.last[axis]));
            else return (at[axis] >= bounds.first[axis]) & (at[axis] <= bounds.last[axis]);
        });
        return signBits(within[0] & within[1] & within[2]) & allFour >> (4 - count);
    };
    // Nearest voxels are cut to the region anyway.
    const Bounds<Real>& needNoMove = sampling == Sampling::nearest ? limits : region;
    if (areKnown || insideOf(needNoMove) == allFour) return converted<sampling>(at, allFour);
    FourPoints points;
    points.inside = insideOf(limits);
    if (!points.inside) return points;
    const auto moved = eachAxis(
        [&](int axis) KRO_INLINE_LAMBDA { return minimum(region.last[axis], maximum(region.first[axis], at[axis])); });
    return converted<sampling>(moved, points.inside);
}

}  // namespace q6::volume
