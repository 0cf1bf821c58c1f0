// What every volume function is written in: volumes as planes of rows, their sizes, and the checks that several share.
//
//     const Voxels<const T> src = inOneBlock(pSrc, rowStep, planeStep);     // or inPlanes(pSrcPlanes, rowStep)
//     const T* const voxel = src.plane(z).at(x, y);
#pragma once

#include <kro/volume.h>

#include <algorithm>
#include <array>

#include "frame/image.h"
#include "frame/steps.h"

namespace q6::volume {

// Steps are bytes, of any value and sign.
template <class T> struct Voxels {
    T* first;
    T* const* planes;  // null when all lie in one block
    int64_t rowStep, planeStep;

    bool isNull() const { return !first && !planes; }
    Rows<T> plane(int64_t z) const { return {planes ? load(planes + z) : rowBelow(first, z * planeStep), rowStep}; }
};
template <class T> Voxels<T> inOneBlock(T* first, int64_t rowStep, int64_t planeStep) {
    return {first, nullptr, rowStep, planeStep};
}
template <class T> Voxels<T> inPlanes(T* const* planes, int64_t rowStep) { return {nullptr, planes, rowStep, 0}; }

template <class Int> using VolumeSizeOf = std::conditional_t<std::is_same_v<Int, int64_t>, Size3DL, Size3D>;
template <class Size> constexpr Size3DL wideVolume(Size size) { return {size.width, size.height, size.depth}; }
template <class Size> constexpr Size2DL planeOf(Size size) { return {size.width, size.height}; }
template <class Size> constexpr ByteCount cellsOf(Size size) { return areaOf(planeOf(size)) * size.depth; }

// Some code treats x, y and z alike.
inline constexpr int axes = 3;
template <class T> using ByAxis = std::array<T, axes>;
template <class Size> constexpr ByAxis<int64_t> sidesOf(Size size) { return {size.width, size.height, size.depth}; }
constexpr ByAxis<int64_t> cornerOf(Cuboid3D region) { return {region.x, region.y, region.z}; }

template <class Size> constexpr bool hasNoVoxels(Size size) { return anyBelow(1, size.width, size.height, size.depth); }
constexpr bool isBadRegion(Cuboid3D region) { return hasNoVoxels(region) || anyBelow(0, region.x, region.y, region.z); }
constexpr bool beginsOutside(Cuboid3D region, Size3D volume) {
    return region.x >= volume.width || region.y >= volume.height || region.z >= volume.depth;
}
// The part within the volume of a region that begins there.
constexpr Cuboid3D cutTo(Cuboid3D region, Size3D volume) {
    region.width = std::min(region.width, volume.width - region.x);
    region.height = std::min(region.height, volume.height - region.y);
    region.depth = std::min(region.depth, volume.depth - region.z);
    return region;
}

constexpr bool isCubic(int interpolation) { return interpolation >= InterCubic && interpolation <= InterCubicSoft; }
constexpr bool isInterpolation(int code) { return isOneOf(code, InterNearest, InterLinear) || isCubic(code); }

}  // namespace q6::volume
