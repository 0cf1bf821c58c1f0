/*
 * Samples up to four points of a volume, each from 4 x 4 x 4 voxels. sampleCubic() splits the
 * points into whole voxels and fractions, and blends entries of a kernel table into four weights
 * per axis. Points whose taps all exist load whole rows of voxels, while the others pick each
 * voxel by a clamped index. Both paths share planeTerms(), which weights along x, y and z and
 * leaves the last sum to them.
 */
#include "volume/sampling/cubic.h"

#include "simd/between.h"
#include "simd/gather.h"
#include "simd/pair_sums.h"
#include "volume/edge_rounding.h"

namespace q6::volume {
namespace {

constexpr int entriesPerVoxel = 100;

// Fills entries 0 to 199, for distances 0 to 1.99, and leaves the other eight at 0. Those zeros
// are read: distance 2 is entry 200, and blending loads the one behind it too.
template <class Kernel> constexpr CubicTable tableOf(Kernel kernel) {
    CubicTable table = {};
    for (int i = 0; i < 2 * entriesPerVoxel; ++i) table[i] = float(kernel(double(i) / entriesPerVoxel));
    return table;
}

constexpr double lagrange(double d) {
    return d < 1 ? (d * d * d - 2 * d * d - d + 2) / 2 : (-d * d * d + 6 * d * d - 11 * d + 6) / 6;
}

// With b = 0 the weight is 1 at d = 0 and 0 at d = 1, so that a point on a voxel keeps its value.
// With b = 1 and c = 0 these are 4/6 and 1/6, which blends in the neighbours even there.
constexpr auto cubicWith(double b, double c) {
    return [=](double d) {
        if (d < 1) return ((12 - 9 * b - 6 * c) * d * d * d + (-18 + 12 * b + 6 * c) * d * d + (6 - 2 * b)) / 6;
        return ((-b - 6 * c) * d * d * d + (6 * b + 30 * c) * d * d + (-12 * b - 48 * c) * d + (8 * b + 24 * c)) / 6;
    };
}

// The first one is that of InterCubic.
constexpr CubicTable tables[] = {tableOf(lagrange), tableOf(cubicWith(1, 0)), tableOf(cubicWith(0, 0.5)),
                                 tableOf(cubicWith(0.5, 0.3))};

// The taps lie at -1 to 2, and their weights between the table's entries. NaN is as far as can be from all of them.
KRO_INLINE Four weightsOf(float fraction, const CubicTable& table) {
    constexpr float taps[] = {-1, 0, 1, 2};
    // A fraction of 0.25 lies 1.25, 0.25, 0.75 and 1.75 from the taps: entries 125, 25, 75 and
    // 175. The cut at 2 keeps indices within the table.
    const Four places = minimum(absolute(Four::load(taps) - fraction), Four(2.0f)) * float(entriesPerVoxel);
    const FourInts entries = truncateToInt(places);
    const Four front = loadTwoPairs(&table[entries.get(0)], &table[entries.get(1)]);
    const Four back = loadTwoPairs(&table[entries.get(2)], &table[entries.get(3)]);
    return between(picked<0, 2, 0, 2>(front, back), picked<1, 3, 1, 3>(front, back), places - toFloat(entries));
}

using FourTaps = std::array<int64_t, 4>;

// With last = 9, whole = 8 gives 7, 8, 9, 9. At the low end voxel 0 is repeated, and 1 and 2 exist
// because no side of the volume is shorter than four.
KRO_INLINE FourTaps tapsAround(int64_t whole, int64_t last) {
    if (whole <= 0) return {0, 0, 1, 2};
    const int64_t centre = std::min(whole, last);
    return {centre - 1, centre, std::min(centre + 1, last), std::min(centre + 2, last)};
}

// Lane i is the sum of terms(i), added in pairs of neighbours.
template <class Terms> KRO_INLINE Four sumsOf(Terms terms) {
    return totalsOfFour(terms(0), terms(1), terms(2), terms(3));
}

// The weighted sums of the four planes. row(plane, j) gives the taps of row j.
template <class T, class Row>
KRO_INLINE Four planeTerms(Voxels<const T> voxels, FourTaps planes, const ByAxis<Four>& weights, Row row) {
    // The weighted planes are returned unadded, because each caller adds them in its own order.
    return weights[2] * sumsOf([&](int k) KRO_INLINE_LAMBDA {
               const Rows<const T> plane = voxels.plane(planes[k]);
               return weights[1] * sumsOf([&](int j) KRO_INLINE_LAMBDA { return weights[0] * row(plane, j); });
           });
}

// Inside and at the edges, planes are added in different orders and integers rounded by different rules.
template <class T>
KRO_INLINE void sampleInterior(const CubicSource<T>& source, ByAxis<int64_t> whole, ByAxis<Four> weights, T* to) {
    const int64_t z = whole[2];
    const auto row = [&](Rows<const T> plane, int j) KRO_INLINE_LAMBDA {
        return loadWidened<float, 4>(plane.at(whole[0] - 1, whole[1] - 1 + j));
    };
    const Four terms = planeTerms(source.voxels, {z - 1, z, z + 1, z + 2}, weights, row);
    // Adds planes 0 and 2, and 1 and 3, then both sums. sampleEdge() pairs 0 with 1 and 2 with 3,
    // which can round differently.
    const Four halves = terms + picked<2, 3, 0, 1>(terms);
    storeNarrowed<1>(to, halves + picked<1, 0, 3, 2>(halves));
}

template <class T>
[[gnu::noinline]] void sampleEdge(const CubicSource<T>& source, ByAxis<int64_t> whole, ByAxis<Four> weights, T* to) {
    const auto taps = eachAxis([&](int axis) { return tapsAround(whole[axis], source.last[axis]); });
    const auto row = [&](Rows<const T> plane, int j) KRO_INLINE_LAMBDA {
        const auto tap = [&](int i) KRO_INLINE_LAMBDA {
            return float(load(plane.at(taps[0][i], taps[1][j])));
        };
        return gathered<Four>(tap);
    };
    const Four terms = planeTerms(source.voxels, taps[2], weights, row);
    const Four sum = sumsOf([&](int) KRO_INLINE_LAMBDA { return terms; });
    if constexpr (std::is_integral_v<T>) storeNarrowed<1>(to, roundedAtEdge<T>(sum));
    else storeNarrowed<1>(to, sum);
}

}  // namespace

// `interpolation` must be InterCubic or one of the three values after it, in the order of the
// tables.
const CubicTable& cubicTableOf(int interpolation) { return tables[interpolation - InterCubic]; }

template <class T> void sampleCubic(const CubicSource<T>& source, const FourPoints& points, T* to) {
    const auto fractions = eachAxis([&](int axis) { return points.at[axis] - toFloat(points.whole[axis]); });
    // With last = 9, whole voxels 1 to 7 are clear: 7 reads 6 to 9.
    const auto isClear =
        eachAxis([&](int axis) { return (points.whole[axis] > 0) & (points.whole[axis] < source.last[axis] - 1); });
    const unsigned interior = signBits(isClear[0] & isClear[1] & isClear[2]);
    ByAxis<Four> weights[4];
    for (int i = 0; i < 4; ++i)
        weights[i] =
            eachAxis([&](int axis) KRO_INLINE_LAMBDA { return weightsOf(fractions[axis].get(i), source.table); });
#pragma GCC unroll 1
    for (int i = 0; i < 4; ++i) {
        // to[i] keeps its old value if the point is not inside.
        if (!(points.inside >> i & 1)) continue;
        const auto whole = eachAxis([&](int axis) KRO_INLINE_LAMBDA { return int64_t(points.whole[axis].get(i)); });
        if (interior >> i & 1) sampleInterior(source, whole, weights[i], to + i);
        else sampleEdge(source, whole, weights[i], to + i);
    }
}
// Callers see only the declaration, so each voxel type needs its instantiation here.
template void sampleCubic(const CubicSource<uint8_t>&, const FourPoints&, uint8_t*);
template void sampleCubic(const CubicSource<uint16_t>&, const FourPoints&, uint16_t*);
template void sampleCubic(const CubicSource<float>&, const FourPoints&, float*);

}  // namespace q6::volume
