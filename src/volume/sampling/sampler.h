// The one sampler of remap and warp: a generator (points.h) says where, four points at a time.
//
//     const auto generatorFor = [&](Cuboid3D region) { return Generator(region); };
//     return sample(src, srcVolume, srcVoi, interpolation, dst, dstVoi, generatorFor);
#pragma once

#include "simd/between.h"
#include "simd/ranges.h"
#include "simd/reorder.h"
#include "volume/sampling/cubic.h"

namespace q6::volume {

template <class T> struct NearestSampler {
    static constexpr Sampling sampling = Sampling::nearest;
    Voxels<const T> voxels;
    Bounds<int32_t> bounds;

    KRO_INLINE void operator()(const FourPoints& points, T* to) const {
        // Points a hair outside may be rounded outward, and beyond 2^24 a bound in single precision may lie outside.
        const auto index = eachAxis([&](int axis) KRO_INLINE_LAMBDA {
            return clamped(points.whole[axis], bounds.first[axis], bounds.last[axis]);
        });
#pragma GCC unroll 4
        for (int i = 0; i < 4; ++i)
            if (points.inside >> i & 1)
                store(to + i, load(voxels.plane(index[2].get(i)).at(index[0].get(i), index[1].get(i))));
    }
};

// A point on the region's last voxel lies in the cell before it. Along an axis where the region is one voxel thick,
// that voxel is both ends of the cell.
template <class T> struct LinearSampler {
    static constexpr Sampling sampling = Sampling::linear;
    Voxels<const T> voxels;
    Bounds<int32_t> bounds;
    ByAxis<bool> isThick;

    KRO_INLINE void operator()(const FourPoints& points, T* to) const {
        const auto cell =
            eachAxis([&](int axis) KRO_INLINE_LAMBDA { return minimum(points.whole[axis], bounds.last[axis] - 1); });
        const auto upper = eachAxis([&](int axis) KRO_INLINE_LAMBDA { return points.at[axis] - toFloat(cell[axis]); });
        const auto index =
            eachAxis([&](int axis) KRO_INLINE_LAMBDA { return maximum(cell[axis], bounds.first[axis]); });
        const auto mix = [&](int axis, Four first, Four second) KRO_INLINE_LAMBDA {
            return first * (1.0f - upper[axis]) + second * upper[axis];
        };

        const auto [front, back] = cornersOf(index);
        const auto alongRow = [&](const FourCorners& corners, int64_t down) KRO_INLINE_LAMBDA {
            const Four a = pairsAt(rowBelow(corners[0], down), rowBelow(corners[1], down));
            const Four b = pairsAt(rowBelow(corners[2], down), rowBelow(corners[3], down));
            return mix(0, picked<0, 2, 0, 2>(a, b), picked<1, 3, 1, 3>(a, b));
        };
        const auto inPlane = [&](const FourCorners& corners) KRO_INLINE_LAMBDA {
            return mix(1, alongRow(corners, 0), alongRow(corners, isThick[1] ? voxels.rowStep : 0));
        };
        storeInside(to, mix(2, inPlane(front), inPlane(back)), points.inside);
    }

    using FourCorners = std::array<const T*, 4>;

    // The first voxel of each cell, in its front and its back plane.
    KRO_INLINE std::array<FourCorners, 2> cornersOf(const ByAxis<FourInts>& index) const {
        FourCorners front, back;
#pragma GCC unroll 4
        for (int i = 0; i < 4; ++i) {
            const int64_t x = uint32_t(index[0].get(i)), y = uint32_t(index[1].get(i)), z = uint32_t(index[2].get(i));
            front[i] = voxels.plane(z).at(x, y);
            back[i] = voxels.planes ? voxels.plane(z + isThick[2]).at(x, y)
                                    : rowBelow(front[i], isThick[2] ? voxels.planeStep : 0);
        }
        return {front, back};
    }

    KRO_INLINE Four pairsAt(const T* a, const T* b) const {
        if (isThick[0]) [[likely]]
            return loadTwoPairs(a, b);
        return picked<0, 0, 0, 0>(loadWidened<float, 4, 1>(a), loadWidened<float, 4, 1>(b));
    }

    KRO_INLINE static void storeInside(T* to, Four values, unsigned inside) {
        if (inside == allFour) return storeNarrowed<4>(to, values);
        T all[4];
        storeNarrowed<4>(all, values);
        for (int i = 0; i < 4; ++i)
            if (inside >> i & 1) store(to + i, all[i]);
    }
};

template <class T> struct CubicSampler {
    static constexpr Sampling sampling = Sampling::cubic;
    CubicSource<T> source;

    KRO_INLINE void operator()(const FourPoints& points, T* to) const { sampleCubic(source, points, to); }
};

template <class T, class Generator, class Sampler>
[[gnu::noinline]] void sampleRows(Voxels<T> dst, Cuboid3D region, Generator generator, const Sampler sampler) {
    for (int64_t z = 0; z < region.depth; ++z) {
        for (int64_t y = 0; y < region.height; ++y) {
            T* const row = dst.plane(region.z + z).at(region.x, region.y + y);
            const int64_t width = generator.start(y, z, region.width);
            for (int64_t x = 0; x < width; x += 4) {
                const int64_t count = std::min<int64_t>(4, width - x);
                const FourPoints points = generator.template next<Sampler::sampling>(count);
                if (points.inside) sampler(points, row + x);
            }
        }
    }
}

// generatorFor(region) is told the source region after it was cut to the volume.
template <class T, class GeneratorFor>
StatusCode sample(Voxels<const T> src, Size3D volume, Cuboid3D srcVoi, int interpolation, Voxels<T> dst,
                  Cuboid3D dstVoi, GeneratorFor generatorFor) {
    if (beginsOutside(srcVoi, volume)) return WarningRoiOutsideVolume;
    const Cuboid3D region = cutTo(srcVoi, volume);
    const Bounds<int32_t> bounds(region);
    const auto generator = generatorFor(region);
    src.rowStep = stepRoundedDown<T>(src.rowStep);

    const int shortestSide = std::min({volume.width, volume.height, volume.depth});
    if (interpolation == InterNearest || shortestSide < 2) {
        sampleRows(dst, dstVoi, generator, NearestSampler<T>{src, bounds});
    } else if (interpolation == InterLinear || shortestSide < 4) {
        const auto isThick = eachAxis([&](int axis) { return sidesOf(region)[axis] > 1; });
        sampleRows(dst, dstVoi, generator, LinearSampler<T>{src, bounds, isThick});
    } else {
        const auto last = eachAxis([&](int axis) { return bounds.last[axis].get(0); });
        sampleRows(dst, dstVoi, generator, CubicSampler<T>{{src, last, cubicTableOf(interpolation)}});
    }
    return StatusOk;
}

// What the functions of images get of a volume of one plane.
constexpr Size2D imageOf(Size3D volume) { return {volume.width, volume.height}; }
constexpr Rect2D rectangleOf(Cuboid3D region) { return {region.x, region.y, region.width, region.height}; }

}  // namespace q6::volume
