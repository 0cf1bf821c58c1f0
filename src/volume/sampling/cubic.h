// Cubic interpolation of single points of a volume, with weights from tables.
#pragma once

#include "volume/sampling/points.h"

namespace q6::volume {

// A kernel at the distances 0, 0.01 ... 2, then zeros.
using CubicTable = std::array<float, 208>;
const CubicTable& cubicTableOf(int interpolation);

// The volume has at least four voxels a side. Taps are repeated at its first voxel and at `last`.
template <class T> struct CubicSource {
    Voxels<const T> voxels;
    ByAxis<int32_t> last;
    const CubicTable& table;
};

// Writes to[i] for every point i that is inside. T is uint8_t, uint16_t or float.
template <class T> void sampleCubic(const CubicSource<T>& source, const FourPoints& points, T* to);

}  // namespace q6::volume
