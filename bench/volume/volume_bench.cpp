/*
 * Times the library's functions on volumes, mostly cubes of 128 voxels a side, next to copying as
 * much data as the source region holds. The filters and medians first query two sizes, then
 * initialise a specification in one block of memory and pass it with a work buffer to the timed
 * call. Convolution and resizing need just a buffer. Volumes are stored without gaps and their
 * steps are in bytes, but the order in which row and plane steps are passed differs between
 * functions.
 */
#include <kro/volume.h>

#include "support/relative.h"

using namespace bench;

constexpr int side = 128;
constexpr Size3D cube = {side, side, side};

template <class T> struct Volume {
    // The parameter hides the constant of the same name, hence ::side. Members are initialised in
    // the order of their declaration, so row has to stay before plane, which is computed from it:
    // for floats 128 * 4 = 512 and 128 * 512 = 65536 bytes.
    explicit Volume(int side = ::side)
        : size{side, side, side},
          whole{0, 0, 0, side, side, side},
          row(side * int(sizeof(T))),
          plane(side * row),
          voxels(side * side * side) {
        std::mt19937 random(1);
        for (T& voxel : voxels) voxel = std::is_floating_point_v<T> ? T(1 + random() % 65536 / 65536.0) : T(random());
    }
    T* data() { return voxels.data(); }
    Size3D size;
    Cuboid3D whole;
    int row, plane;
    std::vector<T> voxels;
};
// Counts a cube of the default side, whatever side a Volume was given.
template <class T> constexpr size_t bytes = sizeof(T) * side* side* side;

template <class T, auto function> void border(benchmark::State& state) {
    // One voxel of border on both sides makes 1 + 128 + 1 = 130.
    Volume<T> src, dst(side + 2);
    relativeToCopy(state, bytes<T>, [&] {
        function(src.data(), src.plane, src.row, cube, dst.data(), dst.plane, dst.row, dst.size, 1, 1, 1);
    });
}
BENCHMARK(border<uint8_t, krorCopyReplicateBorder_8u_C1V>)->Name("CopyReplicateBorder_8u");
BENCHMARK(border<float, krorCopyReplicateBorder_32f_C1V>)->Name("CopyReplicateBorder_32f");

// The arguments are every weight of a 3x3x3 kernel, and what is added to the first so that it is not symmetric.
template <class T, DataType type, DataType kernelType, auto function> void filter(benchmark::State& state) {
    Volume<T> src, dst;
    const int weight = int(state.range(0));
    int specSize = 0, bufferSize = 0;
    krorFilterBorderGetSize({3, 3, 3}, cube, type, kernelType, 1, &specSize, &bufferSize);
    std::vector<uint8_t> record(specSize), buffer(bufferSize);
    auto* const spec = (FilterBorder3DSpec*)record.data();
    std::vector<int16_t> integers(27, weight);
    integers[0] += int16_t(state.range(1));
    // The divisor is the sum of the equal weights, 2700 for a weight of 100. With {100, 1} the
    // first weight is 101, so the sum exceeds the divisor by one. The float weights are divided
    // beforehand and add up to the weight; they ignore the second argument.
    if (kernelType == DataType16s) krorFilterBorderInit_16s(integers.data(), {3, 3, 3}, 27 * weight, type, 1, spec);
    else krorFilterBorderInit_32f(std::vector<float>(27, weight / 27.0f).data(), {3, 3, 3}, type, 1, spec);
    relativeToCopy(state, bytes<T>, [&] {
        function(src.data(), src.plane, src.row, dst.data(), dst.plane, dst.row, cube, BorderReplicate, nullptr, spec,
                 buffer.data());
    });
}
BENCHMARK(filter<uint8_t, DataType8u, DataType16s, krorFilterBorder_8u_C1V>)
    ->Name("FilterBorder_8u")
    ->Args({1, 0})
    ->Args({25, 0})
    ->Args({100, 0})
    ->Args({100, 1});
BENCHMARK(filter<uint8_t, DataType8u, DataType32f, krorFilterBorder_8u_C1V>)
    ->Name("FilterBorder_8u_floats")
    ->Args({1, 0});
BENCHMARK(filter<uint16_t, DataType16u, DataType16s, krorFilterBorder_16u_C1V>)->Name("FilterBorder_16u")->Args({1, 0});
BENCHMARK(filter<float, DataType32f, DataType32f, krorFilterBorder_32f_C1V>)->Name("FilterBorder_32f")->Args({1, 0});

// Under each window lie so many planes, which outgrow the cache.
void filterAcrossPlanes(benchmark::State& state) {
    // A plane is 200 * 200 * 4 = 160000 bytes, so a window of 31 planes spans nearly 5 MB, and a
    // volume takes 32 MB.
    Volume<float> src(200), dst(200);
    const Size3D mask = {1, 1, int(state.range(0))};
    int specSize = 0, bufferSize = 0;
    krorFilterBorderGetSize(mask, src.size, DataType32f, DataType32f, 1, &specSize, &bufferSize);
    std::vector<uint8_t> record(specSize), buffer(bufferSize);
    auto* const spec = (FilterBorder3DSpec*)record.data();
    krorFilterBorderInit_32f(std::vector<float>(mask.depth, 1.0f / mask.depth).data(), mask, DataType32f, 1, spec);
    relativeToCopy(state, src.voxels.size() * sizeof(float), [&] {
        krorFilterBorder_32f_C1V(src.data(), src.plane, src.row, dst.data(), dst.plane, dst.row, src.size,
                                 BorderReplicate, nullptr, spec, buffer.data());
    });
}
BENCHMARK(filterAcrossPlanes)->Name("FilterBorder_32f_acrossPlanes")->Arg(31);

// The argument is the width of the region.
void convolution(benchmark::State& state) {
    const Size3D size = {int(state.range(0)), side, side};
    // A window of 3 fits at 130 - 2 = 128 positions along an axis, so the source is two voxels
    // longer than the result.
    Volume<int16_t> src(side + 2), dst;
    int bufferSize = 0;
    krorFilterGetBufSize(size, {3, 3, 3}, 1, &bufferSize);
    std::vector<uint8_t> buffer(bufferSize);
    const std::vector<int32_t> kernel(27, 1);
    // The yardstick shrinks with the region: 4194304 / 128 * 12 = 393216 bytes for a width of 12.
    relativeToCopy(state, bytes<int16_t> / side * size.width, [&] {
        // The row step comes before the plane step here, unlike in the border filters. The divisor
        // 27 is the sum of the kernel's ones.
        krorFilter_16s_C1V(src.data(), src.row, src.plane, dst.data(), dst.row, dst.plane, size, kernel.data(),
                           {3, 3, 3}, {2, 2, 2}, 27, buffer.data());
    });
}
BENCHMARK(convolution)->Name("Filter_16s")->Arg(side)->Arg(12);

// The arguments are the mask's sides.
template <class T, DataType type, auto function> void median(benchmark::State& state) {
    Volume<T> src, dst;
    const Size3D mask = {int(state.range(0)), int(state.range(1)), int(state.range(2))};
    int specSize = 0, bufferSize = 0;
    krorFilterMedianGetSize(mask, cube, type, 1, &specSize, &bufferSize);
    std::vector<uint8_t> record(specSize), buffer(bufferSize);
    auto* const spec = (FilterMedian3DSpec*)record.data();
    krorFilterMedianInit(mask, type, 1, spec);
    relativeToCopy(state, bytes<T>, [&] {
        function(src.data(), src.plane, src.row, dst.data(), dst.plane, dst.row, cube, BorderReplicate, nullptr, spec,
                 buffer.data());
    });
}
BENCHMARK(median<uint8_t, DataType8u, krorFilterMedian_8u_C1V>)
    ->Name("FilterMedian_8u")
    ->Args({3, 3, 3})
    ->Args({5, 5, 5})
    ->Args({1, 1, 11})
    ->Args({1, 1, 31});
BENCHMARK(median<uint16_t, DataType16u, krorFilterMedian_16u_C1V>)
    ->Name("FilterMedian_16u")
    ->Args({3, 3, 3})
    ->Args({15, 15, 5});
BENCHMARK(median<float, DataType32f, krorFilterMedian_32f_C1V>)
    ->Name("FilterMedian_32f")
    ->Args({3, 3, 3})
    ->Args({5, 5, 5})
    ->Args({3, 3, 1})
    ->Args({7, 7, 1});

// From here on the argument is the interpolation.
void interpolations(benchmark::internal::Benchmark* run) { run->Arg(InterNearest)->Arg(InterLinear)->Arg(InterCubic); }

template <class T, auto function, bool onlyPlanes = false> void resize(benchmark::State& state) {
    Volume<T> src, dst(192);
    // 1.5 * 128 = 192, so the enlarged cube just fills the destination. With onlyPlanes the rows
    // and columns keep their 128 voxels and only the number of planes grows.
    const double across = onlyPlanes ? 1 : 1.5;
    const int interpolation = int(state.range(0));
    int bufferSize = 0;
    krorResizeGetBufSize(src.whole, dst.whole, 1, interpolation, &bufferSize);
    std::vector<uint8_t> buffer(bufferSize);
    relativeToCopy(state, bytes<T>, [&] {
        function(src.data(), cube, src.row, src.plane, src.whole, dst.data(), dst.row, dst.plane, dst.whole, across,
                 across, 1.5, 0, 0, 0, interpolation, buffer.data());
    });
}
BENCHMARK(resize<uint8_t, krorResize_8u_C1V>)->Name("Resize_8u")->Apply(interpolations);
BENCHMARK(resize<uint8_t, krorResize_8u_C1V, true>)->Name("Resize_8u_planes")->Arg(InterNearest);
BENCHMARK(resize<uint16_t, krorResize_16u_C1V>)->Name("Resize_16u")->Arg(InterLinear);
BENCHMARK(resize<float, krorResize_32f_C1V>)->Name("Resize_32f")->Arg(InterLinear);

// A small turn about two axes, enlarged so that nearly every voxel is written.
template <class T, auto function> void warp(benchmark::State& state) {
    Volume<T> src, dst;
    // Each line holds the factors of x, y and z and a shift. The shifts keep the middle about in
    // place: (64, 64, 64) goes to 64 * 1.0 = 64, 64 * 1.27 - 17 = 64.28 and 64 * 1.29 - 18 =
    // 64.56.
    const AffineCoeffs3D coeffs = {{1.18, -0.2, 0.02, 0}, {0.2, 1.17, -0.1, -17}, {0, 0.1, 1.19, -18}};
    relativeToCopy(state, bytes<T>, [&] {
        function(src.data(), cube, src.row, src.plane, src.whole, dst.data(), dst.row, dst.plane, dst.whole, coeffs,
                 int(state.range(0)), nullptr);
    });
}
BENCHMARK(warp<float, krorWarpAffine_32f_C1V>)->Name("WarpAffine_32f")->Apply(interpolations);
BENCHMARK(warp<uint8_t, krorWarpAffine_8u_C1V>)->Name("WarpAffine_8u")->Arg(InterLinear);

void remap(benchmark::State& state) {
    Volume<float> src, dst, xs, ys, zs;
    // The index runs along x, then y, then z, so i % side is x and i / side / side is z. The
    // largest coordinates are 0.9 * 127 + 1 = 115.3 and 0.95 * 127 = 120.65, which stay inside the
    // cube, and most fall between voxels, so there is something to interpolate.
    for (int i = 0; i < side * side * side; ++i) {
        xs.voxels[i] = 0.9f * float(i % side) + 1;
        ys.voxels[i] = 0.9f * float(i / side % side) + 0.05f * float(i % side);
        zs.voxels[i] = 0.9f * float(i / side / side) + 1;
    }
    relativeToCopy(state, bytes<float>, [&] {
        krorRemap_32f_C1V(src.data(), cube, src.row, src.plane, src.whole, xs.data(), ys.data(), zs.data(), xs.row,
                          xs.plane, dst.data(), dst.row, dst.plane, cube, InterLinear);
    });
}
BENCHMARK(remap)->Name("Remap_32f");
