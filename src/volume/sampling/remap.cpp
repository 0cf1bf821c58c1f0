// Volumes sampled at the points that three maps hold.
#include "geometry/warp/remap/remap.h"

#include "frame/export.h"
#include "kernels/row/copy_short.h"
#include "volume/sampling/sampler.h"

namespace q6::volume {
namespace {

using Maps = ByAxis<Voxels<const float>>;

// The generator that sample() drives: start() picks a row of each map, then next() reads the
// coordinates four columns at a time. start() has to come first, since the row pointers are null
// until then.
class MappedPoints {
public:
    MappedPoints(const Maps& maps, Cuboid3D region)
        : maps(maps), region(region), limits(region, float(warp::leastDistance)) {}

    // y and z index the maps directly, which works because remap() lets the destination region
    // begin at 0. Maps may point anywhere, so no column can be ruled out ahead and the full width
    // is returned.
    KRO_INLINE int64_t start(int64_t y, int64_t z, int64_t width) {
        rows = eachAxis([&](int axis) KRO_INLINE_LAMBDA { return maps[axis].plane(z).row(y); });
        x = 0;
        return width;
    }

    template <Sampling sampling> KRO_INLINE FourPoints next(int64_t count) {
        const auto at = eachAxis([&](int axis) KRO_INLINE_LAMBDA {
            const float* const from = rows[axis] + x;
            if (count == 4) [[likely]]
                return Four::load(from);
            // Loads count * 4 bytes, four for each float, to stay within the row. A width of 10
            // comes as 4, 4 and 2 points, and the last group reads 8 bytes.
            return asLanes<float>(loadFew(from, count * 4));
        });
        x += 4;
        // Nothing is known about mapped points beforehand, so each group is tested against the
        // region.
        return pointsAt<sampling>(at, count, region, limits);
    }

private:
    // Only a reference: the maps must outlive the generator and its copies, as they do during
    // remap().
    const Maps& maps;
    const Bounds<float> region, limits;  // computed points miss a face by rounding
    ByAxis<const float*> rows = {};
    int64_t x = 0;
};

// A source of one plane is an image, which every destination plane samples through its own x and y maps.
template <class T>
StatusCode remapImage(Rows<const T> src, Size3D volume, Cuboid3D srcVoi, const Maps& maps, Voxels<T> dst,
                      Size3D dstVolume, int interpolation) {
    // One step serves both maps, since remapBlock() and remapPlanes() build all three with the
    // same mapStep.
    const int mapStep = int(maps[0].rowStep);
    for (int z = 0; z < dstVolume.depth; ++z) {
        const StatusCode status = warp::remap::kroiRemap<T, C1>(
            src.first, imageOf(volume), int(src.step), rectangleOf(srcVoi), maps[0].plane(z).first, mapStep,
            maps[1].plane(z).first, mapStep, dst.plane(z).first, int(dst.rowStep), imageOf(dstVolume), interpolation);
        // The first status other than StatusOk ends the loop, with earlier destination planes
        // already written.
        if (status != StatusOk) return status;
    }
    return StatusOk;
}

template <class T>
StatusCode remap(Voxels<const T> src, Size3D volume, Cuboid3D srcVoi, const Maps& maps, Voxels<T> dst, Size3D dstVolume,
                 int interpolation) {
    // The order of the checks decides which status a call with several bad arguments gets. The z
    // map is required even for a source of one plane, which does not read it.
    if (src.isNull() || dst.isNull() || maps[0].isNull() || maps[1].isNull() || maps[2].isNull())
        return StatusNullPointer;
    if (hasNoVoxels(volume) || isBadRegion(srcVoi) || hasNoVoxels(dstVolume)) return StatusBadSize;
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    // Has to branch off before sample(), which would take the nearest voxel for any interpolation
    // when a side is shorter than 2.
    if (volume.depth == 1) return remapImage(src.plane(0), volume, srcVoi, maps, dst, dstVolume, interpolation);
    const Cuboid3D dstVoi = {0, 0, 0, dstVolume.width, dstVolume.height, dstVolume.depth};
    return sample(src, volume, srcVoi, interpolation, dst, dstVoi,
                  [&](Cuboid3D region) { return MappedPoints(maps, region); });
}

// For volumes in one block, where a fixed step leads from plane to plane.
template <class T>
StatusCode remapBlock(const T* src, Size3D volume, int srcStep, int srcPlaneStep, Cuboid3D srcVoi, const float* xMap,
                      const float* yMap, const float* zMap, int mapStep, int mapPlaneStep, T* dst, int dstStep,
                      int dstPlaneStep, Size3D dstVolume, int interpolation) {
    const auto map = [=](const float* first) {
        return inOneBlock(first, mapStep, mapPlaneStep);
    };
    return remap(inOneBlock(src, srcStep, srcPlaneStep), volume, srcVoi, {map(xMap), map(yMap), map(zMap)},
                 inOneBlock(dst, dstStep, dstPlaneStep), dstVolume, interpolation);
}

// For volumes given as an array with a pointer to each plane, so that no plane step is needed.
template <class T>
StatusCode remapPlanes(const T* const* src, Size3D volume, int srcStep, Cuboid3D srcVoi, const float* const* xMap,
                       const float* const* yMap, const float* const* zMap, int mapStep, T* const* dst, int dstStep,
                       Size3D dstVolume, int interpolation) {
    const Maps maps = {inPlanes(xMap, mapStep), inPlanes(yMap, mapStep), inPlanes(zMap, mapStep)};
    return remap(inPlanes(src, srcStep), volume, srcVoi, maps, inPlanes(dst, dstStep), dstVolume, interpolation);
}

}  // namespace
}  // namespace q6::volume

using namespace q6::volume;
// The first three names take volumes in one block, the last three arrays of plane pointers.
KRO_EXPORT(krorRemap_8u_C1V, remapBlock<uint8_t>)
KRO_EXPORT(krorRemap_16u_C1V, remapBlock<uint16_t>)
KRO_EXPORT(krorRemap_32f_C1V, remapBlock<float>)
KRO_EXPORT(krorRemap_8u_C1PV, remapPlanes<uint8_t>)
KRO_EXPORT(krorRemap_16u_C1PV, remapPlanes<uint16_t>)
KRO_EXPORT(krorRemap_32f_C1PV, remapPlanes<float>)
