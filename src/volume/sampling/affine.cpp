// Volumes sampled at the points that the inverse of an affine transform gives.
#include <cmath>

#include "frame/export.h"
#include "geometry/warp/bilinear/bilinear.h"
#include "simd/gather.h"
#include "volume/sampling/crossing.h"
#include "volume/sampling/sampler.h"

namespace q6::volume {
namespace {

using Vector = ByAxis<double>;
using Matrix = ByAxis<Vector>;  // its columns

constexpr int translation = 3;  // the last column of the coefficients

Vector columnOf(const AffineCoeffs3D coeffs, int k) {
    return eachAxis([=](int r) { return load(coeffs[r] + k); });
}
Matrix linearPartOf(const AffineCoeffs3D coeffs) {
    return eachAxis([=](int k) { return columnOf(coeffs, k); });
}

double determinantOf(const Matrix& m) {
    return m[0][0] * (m[1][1] * m[2][2] - m[2][1] * m[1][2]) - m[1][0] * (m[0][1] * m[2][2] - m[2][1] * m[0][2]) +
           m[2][0] * (m[0][1] * m[1][2] - m[1][1] * m[0][2]);
}

// Taken cyclically, the other rows and columns bring the sign along.
double cofactorOf(const Matrix& m, int row, int column) {
    const Vector &a = m[(column + 1) % axes], &b = m[(column + 2) % axes];
    return a[(row + 1) % axes] * b[(row + 2) % axes] - b[(row + 1) % axes] * a[(row + 2) % axes];
}

struct Inverse {
    Matrix steps;  // of the source point, for one destination voxel along each axis
    Vector origin;

    explicit Inverse(const AffineCoeffs3D coeffs) {
        const Matrix forward = linearPartOf(coeffs);
        const double scale = 1 / determinantOf(forward);
        for (int r = 0; r < axes; ++r) {
            for (int k = 0; k < axes; ++k) steps[k][r] = cofactorOf(forward, k, r) * scale;
            Matrix replaced = forward;
            replaced[r] = columnOf(coeffs, translation);
            origin[r] = determinantOf(replaced) * -scale;
        }
    }

    // No point that a voxel of dstVoi is taken from has a larger coordinate.
    double farthestFrom(Cuboid3D dstVoi) const {
        double farthest = 0;
        for (int r = 0; r < axes; ++r) {
            farthest += std::fabs(origin[r]);
            for (int k = 0; k < axes; ++k)
                farthest += std::fabs(steps[k][r]) * double(cornerOf(dstVoi)[k] + sidesOf(dstVoi)[k]);
        }
        return farthest;
    }
};

// Points are reached by repeated additions, from plane to plane, row to row and voxel to voxel: their rounding is part
// of the result.
class AffinePoints {
public:
    AffinePoints(const AffineCoeffs3D coeffs, const Inverse& inverse, Cuboid3D dstVoi, Cuboid3D region)
        : steps(inverse.steps),
          region(region),
          limits(limitsOf(region, coeffs, steps)),
          crossing(steps[0], inverse.farthestFrom(dstVoi), dstVoi.width, region, limits) {
        for (int r = 0; r < axes; ++r) {
            plane[r] = (steps[1][r] * dstVoi.y + inverse.origin[r]) + steps[2][r] * dstVoi.z;
            toFirstColumn[r] = steps[0][r] * dstVoi.x;
            stride[r] = steps[0][r];
        }
    }

    KRO_INLINE int64_t start(int64_t y, int64_t z, int64_t) {
        if (y == 0 && z > 0) plane = sumOf(plane, steps[2]);
        row = y == 0 ? plane : sumOf(row, steps[1]);
        const Vector first = sumOf(row, toFirstColumn);
        pair = eachAxis([&](int r) KRO_INLINE_LAMBDA { return lanesOf(first[r], first[r] + steps[0][r]); });
        column = 0;
        const Crossing::Row crossed = crossing.rowFrom(first);
        inside = crossed.inside;
        return crossed.end;
    }

    template <Sampling sampling> KRO_INLINE FourPoints next(int64_t count) {
        const auto at = eachAxis([&](int r) KRO_INLINE_LAMBDA {
            const Pair first = pair[r], second = (first + stride[r]) + stride[r];
            pair[r] = (second + stride[r]) + stride[r];
            return lanesOf(first, second);
        });
        const int64_t x = column;
        column += 4;
        return pointsAt<sampling>(at, count, region, limits, inside.first <= x && column <= inside.end);
    }

private:
    using Pair = Lanes<double, 2>;

    KRO_INLINE static Vector sumOf(Vector a, Vector b) { return {a[0] + b[0], a[1] + b[1], a[2] + b[2]}; }

    const Matrix steps;
    const Bounds<double> region, limits;
    const Crossing crossing;
    Vector plane, row = {}, toFirstColumn;  // plane and row are the points of column 0
    ByAxis<Pair> stride, pair = {};         // the next two points
    int64_t column = 0;                     // of the first of them
    Crossing::Columns inside = {};
};

// The transform within the only plane of a source, as a bilinear one.
struct InPlane {
    double coeffs[2][4];

    explicit InPlane(const AffineCoeffs3D c) {
        const Vector x = columnOf(c, 0), y = columnOf(c, 1), shift = columnOf(c, translation);
        for (int r = 0; r < 2; ++r) std::ranges::copy(std::array{0.0, x[r], y[r], shift[r]}, coeffs[r]);
    }
};

template <class T>
StatusCode warpVolume(Voxels<const T> src, Size3D volume, Cuboid3D srcVoi, Voxels<T> dst, Cuboid3D dstVoi,
                      const AffineCoeffs3D coeffs, int interpolation, uint8_t* buffer) {
    if (src.isNull() || dst.isNull() || anyNull(coeffs)) return StatusNullPointer;
    if (hasNoVoxels(volume) || isBadRegion(srcVoi) || isBadRegion(dstVoi)) return StatusBadSize;
    if (std::fabs(determinantOf(linearPartOf(coeffs))) < 1e-10) return StatusBadCoefficients;
    const Inverse inverse(coeffs);
    if (!std::isfinite(inverse.farthestFrom(dstVoi))) return StatusBadCoefficients;  // the cubics write 0 for NaN
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    if (volume.depth == 1)
        return warp::bilinear::kroiWarpBilinear<T, C1, WarpForward>(
            src.plane(0).first, imageOf(volume), int(src.rowStep), rectangleOf(srcVoi), dst.plane(0).first,
            int(dst.rowStep), rectangleOf(dstVoi), InPlane(coeffs).coeffs, interpolation, buffer);
    return sample(src, volume, srcVoi, interpolation, dst, dstVoi,
                  [&](Cuboid3D region) { return AffinePoints(coeffs, inverse, dstVoi, region); });
}

template <class T>
StatusCode warpBlock(const T* src, Size3D volume, int srcStep, int srcPlaneStep, Cuboid3D srcVoi, T* dst, int dstStep,
                     int dstPlaneStep, Cuboid3D dstVoi, const AffineCoeffs3D coeffs, int interpolation,
                     uint8_t* buffer) {
    return warpVolume(inOneBlock(src, srcStep, srcPlaneStep), volume, srcVoi, inOneBlock(dst, dstStep, dstPlaneStep),
                      dstVoi, coeffs, interpolation, buffer);
}

template <class T>
StatusCode warpPlanes(const T* const* src, Size3D volume, int srcStep, Cuboid3D srcVoi, T* const* dst, int dstStep,
                      Cuboid3D dstVoi, const AffineCoeffs3D coeffs, int interpolation, uint8_t* buffer) {
    return warpVolume(inPlanes(src, srcStep), volume, srcVoi, inPlanes(dst, dstStep), dstVoi, coeffs, interpolation,
                      buffer);
}

StatusCode warpBufferSize(Size3D volume, Cuboid3D srcVoi, Cuboid3D dstVoi, const AffineCoeffs3D coeffs, int channels,
                          int interpolation, int* bytes) {
    if (anyNull(bytes, coeffs)) return StatusNullPointer;
    if (hasNoVoxels(volume) || isBadRegion(srcVoi) || isBadRegion(dstVoi)) return StatusBadSize;
    if (channels != 1) return StatusUnsupportedChannels;
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    if (volume.depth > 1) return ByteCount(0).writeTo(bytes);
    return warp::bilinear::kroiWarpBilinearGetBufferSize(imageOf(volume), rectangleOf(srcVoi), rectangleOf(dstVoi),
                                                         WarpForward, InPlane(coeffs).coeffs, interpolation, bytes);
}

}  // namespace
}  // namespace q6::volume

using namespace q6::volume;
KRO_EXPORT(krorWarpAffineGetBufSize, warpBufferSize)
KRO_EXPORT(krorWarpAffine_8u_C1V, warpBlock<uint8_t>)
KRO_EXPORT(krorWarpAffine_16u_C1V, warpBlock<uint16_t>)
KRO_EXPORT(krorWarpAffine_32f_C1V, warpBlock<float>)
KRO_EXPORT(krorWarpAffine_8u_C1PV, warpPlanes<uint8_t>)
KRO_EXPORT(krorWarpAffine_16u_C1PV, warpPlanes<uint16_t>)
KRO_EXPORT(krorWarpAffine_32f_C1PV, warpPlanes<float>)
