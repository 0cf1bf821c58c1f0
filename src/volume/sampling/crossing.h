// Where the rows of an affine warp cross its source region: found once for a row, so that most points need no test.
#pragma once

#include <cmath>

#include "geometry/warp/plane.h"
#include "volume/sampling/points.h"

namespace q6::volume {

// A point that misses the region by no more, a millionth of a voxel, is meant to lie on its face. Coefficients carry
// the rounding of the coordinates that they were made from, and slabs reach a point by other additions than the whole.
inline constexpr double hair = warp::roundingDistance;

// The region with the points that count as its faces. Angles that come from a short pi or from single precision move a
// face off the plane of voxels that it is meant for, as they do with the edges of images: then it takes in all of them.
// `steps` lead from each destination voxel along each axis to the next one's point.
inline Bounds<double> limitsOf(Cuboid3D region, const AffineCoeffs3D forward, const ByAxis<ByAxis<double>>& steps) {
    Bounds<double> limits(region, hair);
    const auto half = eachAxis([&](int axis) { return double(sidesOf(region)[axis] - 1) / 2; });
    const auto middle = eachAxis([&](int axis) { return double(cornerOf(region)[axis]) + half[axis]; });
    const auto scale = eachAxis([&](int axis) {
        return std::hypot(load(forward[0] + axis), load(forward[1] + axis), load(forward[2] + axis));
    });
    for (int to = 0; to < axes; ++to) {
        const ByAxis<double> coeffs = load((const ByAxis<double>*)forward[to]);
        for (int axis = 0; axis < axes; ++axis) {
            const int a = (axis + 1) % axes, b = (axis + 2) % axes;
            const double tilt = std::fabs(coeffs[a]) * half[a] + std::fabs(coeffs[b]) * half[b];
            const double turn = std::max(std::fabs(coeffs[a]) / scale[a], std::fabs(coeffs[b]) / scale[b]);
            const double most = warp::slackOf(turn, 1, 2 * (half[a] * scale[a] + half[b] * scale[b]));
            if (tilt > most) continue;
            const auto isMeantForPlane = [&](double face) {
                const double plane =
                    coeffs[axis] * face + coeffs[a] * middle[a] + coeffs[b] * middle[b] + load(forward[to] + axes);
                return std::fabs(plane - std::round(plane)) + tilt <= most;
            };
            const double first = middle[axis] - half[axis], last = middle[axis] + half[axis];
            const double slack = hair + most * std::fabs(steps[to][axis]);
            if (isMeantForPlane(first))
                limits.first[axis] = minimum(limits.first[axis], Lanes<double, 4>(first - slack));
            if (isMeantForPlane(last)) limits.last[axis] = maximum(limits.last[axis], Lanes<double, 4>(last + slack));
        }
    }
    return limits;
}

class Crossing {
public:
    struct Columns {
        int64_t first, end;
    };
    struct Row {
        Columns inside;  // where all points lie in the region
        int64_t end;     // from here on none is within its limits
    };

    // `step` leads from each point of a row to the next one. No coordinate is larger than `farthest`.
    Crossing(const ByAxis<double>& step, double farthest, int64_t width, Cuboid3D region, const Bounds<double>& limits)
        : width(width) {
        constexpr int64_t fewestColumns = 16;                                // that pay for the search
        isKnown = width >= fewestColumns && farthest * double(width) < 1e9;  // beyond, rounding could exceed a hair
        for (int axis = 0; axis < axes; ++axis) {
            const bool isLevel = std::fabs(step[axis]) * double(width) < hair;
            columnsPerVoxel[axis] = isLevel ? 0 : 1 / step[axis];
            double entry = double(cornerOf(region)[axis]), exit = entry + double(sidesOf(region)[axis] - 1);
            double firstLimit = limits.first[axis].get(0), lastLimit = limits.last[axis].get(0);
            double inward = hair;
            if (columnsPerVoxel[axis] < 0) {
                std::swap(entry, exit);
                std::swap(firstLimit, lastLimit);
                inward = -hair;
            }
            const double margin = step[axis] == 0 ? 0 : 2 * inward;
            inner.entry[axis] = entry + margin, inner.exit[axis] = exit - margin;
            outer.entry[axis] = firstLimit - 2 * inward, outer.exit[axis] = lastLimit + 2 * inward;
        }
    }

    KRO_INLINE Row rowFrom(const ByAxis<double>& start) const {
        if (!isKnown) return {{0, 0}, width};
        return {columnsBetween(inner, start), columnsBetween(outer, start).end};
    }

private:
    // Where rows come in and leave.
    struct Faces {
        ByAxis<double> entry, exit;
    };

    KRO_INLINE Columns columnsBetween(const Faces& faces, const ByAxis<double>& start) const {
        double low = 0, high = double(width - 1);
        for (int axis = 0; axis < axes; ++axis) {
            const double toEntry = faces.entry[axis] - start[axis], toExit = faces.exit[axis] - start[axis];
            if (columnsPerVoxel[axis] == 0) {
                if (toEntry > 0 || toExit < 0) return {0, 0};
            } else {
                low = std::max(low, toEntry * columnsPerVoxel[axis]);
                high = std::min(high, toExit * columnsPerVoxel[axis]);
            }
        }
        return low <= high ? Columns{int64_t(std::ceil(low)), int64_t(high) + 1} : Columns{0, 0};
    }

    const int64_t width;
    bool isKnown;
    Faces inner, outer;
    ByAxis<double> columnsPerVoxel;  // 0 where rows keep their coordinate
};

}  // namespace q6::volume
