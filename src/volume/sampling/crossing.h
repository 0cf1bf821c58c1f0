// Where the rows of an affine warp cross its source region: found once for a row, so that most points need no test.
#pragma once

#include <cmath>

#include "geometry/warp/plane.h"
#include "volume/voxels.h"

namespace q6::volume {

// A point that misses the region by no more, a millionth of a voxel, is meant to lie on its face. Coefficients carry
// the rounding of the coordinates that they were made from, and slabs reach a point by other additions than the whole.
inline constexpr double hair = warp::leastDistance;

class Crossing {
public:
    struct Columns {
        int64_t first, end;
    };
    struct Row {
        Columns inside;  // where all points lie in the region
        int64_t end;     // from here on none is within a hair of it
    };

    // `step` leads from each point of a row to the next one. No coordinate is larger than `farthest`.
    Crossing(const ByAxis<double>& step, double farthest, int64_t width, Cuboid3D region) : width(width) {
        constexpr int64_t fewestColumns = 16;                                // that pay for the search
        isKnown = width >= fewestColumns && farthest * double(width) < 1e9;  // beyond, rounding could exceed a hair
        for (int axis = 0; axis < axes; ++axis) {
            const bool isLevel = std::fabs(step[axis]) * double(width) < hair;
            columnsPerVoxel[axis] = isLevel ? 0 : 1 / step[axis];
            double entry = double(cornerOf(region)[axis]), exit = entry + double(sidesOf(region)[axis] - 1);
            double inward = hair;
            if (columnsPerVoxel[axis] < 0) {
                std::swap(entry, exit);
                inward = -hair;
            }
            const double margin = step[axis] == 0 ? 0 : 2 * inward;
            inner.entry[axis] = entry + margin, inner.exit[axis] = exit - margin;
            outer.entry[axis] = entry - 3 * inward, outer.exit[axis] = exit + 3 * inward;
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
