// The entries of the volume resize: checks, the destination voxels that a source region covers, and the buffer's size.
#include "frame/export.h"
#include "volume/resize/job.h"

namespace q6::volume {
namespace {

struct Transform {
    ByAxis<double> factor, shift;

    StatusCode check(int interpolation) const {
        for (int axis = 0; axis < axes; ++axis)
            if (!std::isfinite(factor[axis]) || !std::isfinite(shift[axis]) || factor[axis] <= 0)
                return StatusBadResizeFactor;
        return isInterpolation(interpolation) ? StatusOk : StatusBadInterpolation;
    }

    // The voxels within `limits` whose centres lie in the mapped region, or on one of its faces. May be empty.
    Cuboid3D covered(Cuboid3D region, Cuboid3D limits) const {
        ByAxis<int32_t> first, count;
        for (int axis = 0; axis < axes; ++axis) {
            const double lowest = double(cornerOf(limits)[axis]);
            const double highest = lowest + double(sidesOf(limits)[axis]);
            const auto mapped = [&](int64_t face) {
                return double(face) * factor[axis] + shift[axis];
            };
            const double low = std::max(mapped(cornerOf(region)[axis]), lowest);
            const double high = std::min(mapped(cornerOf(region)[axis] + sidesOf(region)[axis]), highest);
            const auto whole = [](double at) {
                return int32_t(std::clamp<double>(at, 0, INT32_MAX));
            };
            first[axis] = whole(low + 0.4999999999);
            count[axis] = whole(high + 0.5000000001) - first[axis];
        }
        return {first[0], first[1], first[2], count[0], count[1], count[2]};
    }
};

ByteCount bufferBytes(Cuboid3D dstVoi, int interpolation) {
    const ByteCount width = dstVoi.width, height = dstVoi.height, depth = dstVoi.depth;
    const auto words = [](ByteCount count, int multiple = 64) {
        return 4 * roundedUp(count, multiple);
    };
    const ByteCount indices = words(width, 16) + words(height, 16) + words(depth, 16) + 64;
    if (interpolation == InterNearest) return indices;
    const ByteCount tables = indices + words(width) + words(height) + words(depth), plane = height * words(width);
    if (interpolation == InterLinear)
        return tables + 2 * plane + words(8 * (width + height) + 64) + words(2 * width + 64);
    const ByteCount rowsAndWeights = 2 * words(4 * width + 192) + words(4 * height + 192) + words(4 * depth + 192);
    return tables + 4 * plane + rowsAndWeights + 512 * (width + height) + 768;
}

template <class T> Voxels<T> withStepsRoundedDown(Voxels<T> voxels) {
    return {voxels.first, voxels.planes, stepRoundedDown<T>(voxels.rowStep), stepRoundedDown<T>(voxels.planeStep)};
}

template <class T>
StatusCode resizeVolume(Voxels<const T> src, Size3D volume, Cuboid3D srcVoi, Voxels<T> dst, Cuboid3D dstVoi,
                        const Transform& transform, int interpolation, uint8_t* buffer) {
    if (src.isNull() || dst.isNull() || anyNull(buffer)) return StatusNullPointer;
    if (hasNoVoxels(volume) || isBadRegion(srcVoi) || isBadRegion(dstVoi)) return StatusBadSize;
    if (const StatusCode status = transform.check(interpolation)) return status;
    if (beginsOutside(srcVoi, volume)) return WarningRoiOutsideVolume;
    const Cuboid3D covered = transform.covered(cutTo(srcVoi, volume), dstVoi);
    if (hasNoVoxels(covered)) return WarningNothingDone;

    Job<T> job = {
        withStepsRoundedDown(src), withStepsRoundedDown(dst), {}, Cursor(buffer, bufferBytes(dstVoi, interpolation))};
    for (int axis = 0; axis < axes; ++axis)
        job.along[axis] = {cornerOf(covered)[axis], sidesOf(covered)[axis], sidesOf(volume)[axis],
                           1 / transform.factor[axis], -transform.shift[axis] / transform.factor[axis]};
    if (interpolation == InterNearest) resizeByNearest(job);
    else if (interpolation == InterLinear) resizeLinearly(job);
    else resizeByCubic(job, interpolation);
    return StatusOk;
}

template <class T>
StatusCode resizeBlock(const T* src, Size3D volume, int srcStep, int srcPlaneStep, Cuboid3D srcVoi, T* dst, int dstStep,
                       int dstPlaneStep, Cuboid3D dstVoi, double xFactor, double yFactor, double zFactor, double xShift,
                       double yShift, double zShift, int interpolation, uint8_t* buffer) {
    return resizeVolume(inOneBlock(src, srcStep, srcPlaneStep), volume, srcVoi, inOneBlock(dst, dstStep, dstPlaneStep),
                        dstVoi, {{xFactor, yFactor, zFactor}, {xShift, yShift, zShift}}, interpolation, buffer);
}

template <class T>
StatusCode resizePlanes(const T* const* src, Size3D volume, int srcStep, Cuboid3D srcVoi, T* const* dst, int dstStep,
                        Cuboid3D dstVoi, double xFactor, double yFactor, double zFactor, double xShift, double yShift,
                        double zShift, int interpolation, uint8_t* buffer) {
    return resizeVolume(inPlanes(src, srcStep), volume, srcVoi, inPlanes(dst, dstStep), dstVoi,
                        {{xFactor, yFactor, zFactor}, {xShift, yShift, zShift}}, interpolation, buffer);
}

StatusCode resizedCuboid(Cuboid3D srcVoi, Cuboid3D* result, double xFactor, double yFactor, double zFactor,
                         double xShift, double yShift, double zShift, int interpolation) {
    const Transform transform = {{xFactor, yFactor, zFactor}, {xShift, yShift, zShift}};
    if (anyNull(result)) return StatusNullPointer;
    if (isBadRegion(srcVoi)) return StatusBadSize;
    if (const StatusCode status = transform.check(interpolation)) return status;
    const Cuboid3D covered = transform.covered(srcVoi, {0, 0, 0, INT32_MAX, INT32_MAX, INT32_MAX});
    const bool isEmpty = hasNoVoxels(covered);
    store(result, isEmpty ? Cuboid3D{} : covered);
    return isEmpty ? WarningNothingDone : StatusOk;
}

StatusCode resizeBufferSize(Cuboid3D srcVoi, Cuboid3D dstVoi, int channels, int interpolation, int* bytes) {
    if (anyNull(bytes)) return StatusNullPointer;
    if (isBadRegion(srcVoi) || isBadRegion(dstVoi)) return StatusBadSize;
    if (channels != 1) return StatusUnsupportedChannels;
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    return bufferBytes(dstVoi, interpolation).writeTo(bytes);
}

}  // namespace
}  // namespace q6::volume

using namespace q6::volume;
KRO_EXPORT(krorGetResizeCuboid, resizedCuboid)
KRO_EXPORT(krorResizeGetBufSize, resizeBufferSize)
#define KRO_EXPORT_TYPE(t, T)                        \
    KRO_EXPORT(krorResize_##t##_C1V, resizeBlock<T>) \
    KRO_EXPORT(krorResize_##t##_C1PV, resizePlanes<T>)
KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(16s, int16_t)
KRO_EXPORT_TYPE(32f, float)
