/*
 * Times mirroring, into a second image and in place, and transposing. MIRROR registers both forms
 * of a function at once, and the axis is part of the benchmark's name.
 */
#include <kro/mirror.h>

#include "support/relative.h"

using namespace bench;

template <class T, int channels, int axis, auto function> void mirror(benchmark::State& state) {
    Image<T> src(channels), dst(channels);
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, dst.data(), dst.step, size, axis); });
}
template <class T, int channels, int axis, auto function> void mirrorInPlace(benchmark::State& state) {
    Image<T> image(channels);
    // Each call mirrors what the previous one left, so the contents alternate between two states
    // while the work stays the same.
    relativeToCopy(state, image.bytes, [&] { function(image.data(), image.step, size, axis); });
}
// `t` and `c` are pasted into the function names: 8u and C1 give kroiMirror_8u_C1R and
// kroiMirror_8u_C1IR. `channels` is separate because AC4 is no number.
#define MIRROR(T, channels, axis, t, c)                                                                  \
    BENCHMARK(mirror<T, channels, axis, kroiMirror_##t##_##c##R>)->Name("Mirror_" #t "_" #c "R/" #axis); \
    BENCHMARK(mirrorInPlace<T, channels, axis, kroiMirror_##t##_##c##IR>)->Name("Mirror_" #t "_" #c "IR/" #axis);
MIRROR(uint8_t, 1, AxisHorizontal, 8u, C1)
MIRROR(uint8_t, 1, AxisVertical, 8u, C1)
MIRROR(uint8_t, 3, AxisVertical, 8u, C3)
MIRROR(uint8_t, 4, AxisVertical, 8u, C4)
MIRROR(uint8_t, 4, AxisVertical, 8u, AC4)
MIRROR(uint16_t, 3, AxisVertical, 16u, C3)
MIRROR(float, 1, AxisVertical, 32f, C1)
MIRROR(float, 3, AxisVertical, 32f, C3)
MIRROR(float, 4, AxisBoth, 32f, C4)

template <class T, int channels, auto function, int rows = 0> void transpose(benchmark::State& state) {
    // With `rows` at 0 the full height is used; 15 gives a low, wide source.
    const Size2D region = {size.width, rows ? rows : size.height};
    // The destination has width and height exchanged, so 15 rows become a width of 15. The
    // function itself is told the region of the source.
    Image<T> src(channels, region), dst(channels, {region.height, region.width});
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, dst.data(), dst.step, region); });
}
#define TRANSPOSE(T, channels, name) BENCHMARK(transpose<T, channels, kroi##name>)->Name(#name);
TRANSPOSE(uint8_t, 1, Transpose_8u_C1R)
TRANSPOSE(uint8_t, 3, Transpose_8u_C3R)
TRANSPOSE(uint8_t, 4, Transpose_8u_C4R)
TRANSPOSE(uint16_t, 1, Transpose_16u_C1R)
TRANSPOSE(uint16_t, 3, Transpose_16u_C3R)
TRANSPOSE(uint16_t, 4, Transpose_16u_C4R)
TRANSPOSE(float, 1, Transpose_32f_C1R)
TRANSPOSE(float, 3, Transpose_32f_C3R)
TRANSPOSE(float, 4, Transpose_32f_C4R)
BENCHMARK(transpose<uint8_t, 1, kroiTranspose_8u_C1R, 15>)->Name("Transpose_8u_C1R of 15 rows");
