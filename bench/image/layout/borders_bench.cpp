/*
 * Times copying an image into a larger one with a border around it, filled with a constant or from
 * the image itself. One template serves all kinds, as the constant is an optional last argument.
 */
#include <kro/borders.h>

#include "support/relative.h"

using namespace bench;

// 8 pixels on every side.
template <class T, int channels, auto function, auto... value> void border(benchmark::State& state) {
    // The 16 is 8 + 8, the two opposite borders, and must change along with the 8, 8 in the call.
    const Size2D larger = {size.width + 16, size.height + 16};
    Image<T> src(channels), dst(channels, larger);
    relativeToCopy(state, src.bytes,
                   [&] { function(src.data(), src.step, size, dst.data(), dst.step, larger, 8, 8, value...); });
}
// Its address is a template argument, which needs static storage. The AC4 function gets this array
// too, so three entries are all it may read.
constexpr uint8_t colours[] = {1, 2, 3};
BENCHMARK(border<uint8_t, 1, kroiCopyConstBorder_8u_C1R, 7>)->Name("CopyConstBorder_8u_C1R");
BENCHMARK(border<uint8_t, 3, kroiCopyConstBorder_8u_C3R, colours>)->Name("CopyConstBorder_8u_C3R");
BENCHMARK(border<uint8_t, 4, kroiCopyConstBorder_8u_AC4R, colours>)->Name("CopyConstBorder_8u_AC4R");
BENCHMARK(border<uint8_t, 1, kroiCopyReplicateBorder_8u_C1R>)->Name("CopyReplicateBorder_8u_C1R");
BENCHMARK(border<uint8_t, 3, kroiCopyReplicateBorder_8u_C3R>)->Name("CopyReplicateBorder_8u_C3R");
BENCHMARK(border<float, 1, kroiCopyReplicateBorder_32f_C1R>)->Name("CopyReplicateBorder_32f_C1R");
BENCHMARK(border<uint8_t, 4, kroiCopyReplicateBorder_8u_AC4R>)->Name("CopyReplicateBorder_8u_AC4R");
BENCHMARK(border<int32_t, 4, kroiCopyReplicateBorder_32s_AC4R>)->Name("CopyReplicateBorder_32s_AC4R");
BENCHMARK(border<uint8_t, 1, kroiCopyMirrorBorder_8u_C1R>)->Name("CopyMirrorBorder_8u_C1R");
BENCHMARK(border<uint8_t, 3, kroiCopyMirrorBorder_8u_C3R>)->Name("CopyMirrorBorder_8u_C3R");
BENCHMARK(border<float, 1, kroiCopyMirrorBorder_32f_C1R>)->Name("CopyMirrorBorder_32f_C1R");
BENCHMARK(border<int32_t, 1, kroiCopyWrapBorder_32s_C1R>)->Name("CopyWrapBorder_32s_C1R");
