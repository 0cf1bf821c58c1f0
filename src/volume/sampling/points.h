// Where remap and warp look into a volume. A generator of points is all that tells them apart:
//
//     struct Generator {
//         void start(int64_t y, int64_t z);                          // turns to the next destination row
//         template <Sampling> FourPoints next(int64_t count);        // its next `count` points, at most four
//     };
#pragma once

#include "simd/lanes.h"
#include "volume/voxels.h"

namespace q6::volume {

using Four = Lanes<float, 4>;
using FourInts = Lanes<int32_t, 4>;

enum class Sampling { nearest, linear, cubic };

// {make(0), make(1), make(2)}
template <class Make> KRO_INLINE auto eachAxis(Make make) { return std::array{make(0), make(1), make(2)}; }

// The first and the last voxel along each axis of the region that points must lie in, in all lanes.
template <class T> struct Bounds {
    ByAxis<Lanes<T, 4>> first, last;

    explicit Bounds(Cuboid3D region) {
        for (int axis = 0; axis < axes; ++axis) {
            first[axis] = T(cornerOf(region)[axis]);
            last[axis] = T(cornerOf(region)[axis] + sidesOf(region)[axis] - 1);
        }
    }
};

inline constexpr unsigned allFour = 0xF;

struct FourPoints {
    ByAxis<Four> at;
    ByAxis<FourInts> whole;  // rounded in the caller's mode for the nearest voxel, else truncated
    unsigned inside;         // a bit for each point that is sampled; without any, the rest is not set
};

// Tests and converts the first `count` points, in their own precision. Only the cubics let NaN pass. The other points
// are moved to the region's corner, where they do no harm.
template <Sampling sampling, class Real>
KRO_INLINE FourPoints pointsAt(ByAxis<Lanes<Real, 4>> at, int64_t count, const Bounds<Real>& bounds) {
    const auto within = eachAxis([&](int axis) KRO_INLINE_LAMBDA {
        if constexpr (sampling == Sampling::cubic)
            return ~((at[axis] < bounds.first[axis]) | (at[axis] > bounds.last[axis]));
        else return (at[axis] >= bounds.first[axis]) & (at[axis] <= bounds.last[axis]);
    });
    const auto isInside = within[0] & within[1] & within[2];
    FourPoints points;
    points.inside = signBits(isInside) & allFour >> (4 - count);
    if (!points.inside) return points;
    if (points.inside != allFour)
        at = eachAxis([&](int axis) KRO_INLINE_LAMBDA { return select(isInside, at[axis], bounds.first[axis]); });
    points.at = eachAxis([&](int axis) KRO_INLINE_LAMBDA { return toFloat(at[axis]); });
    points.whole = eachAxis([&](int axis) KRO_INLINE_LAMBDA {
        return sampling == Sampling::nearest ? roundToInt(at[axis]) : truncateToInt(at[axis]);
    });
    return points;
}

}  // namespace q6::volume
