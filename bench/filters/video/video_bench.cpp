/*
 * Measures decimation by rows and by columns, for two fractions each, and a deinterlacing filter
 * on a whole image.
 */
#include <kro/video.h>

#include "support/relative.h"

using namespace bench;

// The type is taken from the row function, so the column function must have the same signature.
void decimate(benchmark::State& state, decltype(kroiDecimateFilterRow_8u_C1R)* function) {
    Image<uint8_t> src, dst;
    relativeToCopy(state, src.bytes, [&] {
        // Leaves four pixels free on each side.
        function(src.at(4, 4), src.step, {size.width - 8, size.height - 8}, dst.data(), dst.step,
                 DecimateFraction(state.range(0)));
    });
}
BENCHMARK_CAPTURE(decimate, rows, kroiDecimateFilterRow_8u_C1R)->Arg(Decimate1by2)->Arg(Decimate7by10);
BENCHMARK_CAPTURE(decimate, columns, kroiDecimateFilterColumn_8u_C1R)->Arg(Decimate1by2)->Arg(Decimate7by10);

void deinterlace(benchmark::State& state) {
    Image<uint8_t> src, dst;
    relativeToCopy(state, src.bytes,
                   [&] { kroiDeinterlaceFilterCAVT_8u_C1R(src.data(), src.step, dst.data(), dst.step, 400, size); });
}
BENCHMARK(deinterlace);
