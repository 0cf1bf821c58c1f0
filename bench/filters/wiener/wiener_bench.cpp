/*
 * Measures Wiener filters for several pixel types, channel counts and mask sides, with a given
 * noise level or an estimated one. No border is passed, so the region is smaller than the image.
 */
#include <kro/wiener.h>

#include "support/relative.h"

using namespace bench;

// A level of 0 has the noise estimated.
template <class T>
void wiener(benchmark::State& state,
            StatusCode (*filter)(const T*, int, T*, int, Size2D, Size2D, Point2D, float*, uint8_t*), int channels,
            int side, float level) {
    Image<T> src(channels), dst(channels);
    // As many positions as the mask has inside the image: a width of 100 and a side of 5 give 96.
    const Size2D region = {size.width - side + 1, size.height - side + 1};
    int bytes = 0;
    kroiFilterWienerGetBufferSize(region, {side, side}, channels, &bytes);
    std::vector<uint8_t> buffer(bytes);
    relativeToCopy(state, src.bytes, [&] {
        // Filled anew in each call, because the filter gets a pointer it may write through. A
        // level of 0 must be 0 again the next time. Four entries suffice for up to four channels.
        float noise[] = {level, level, level, level};
        filter(src.data(), src.step, dst.data(), dst.step, region, {side, side}, {side - 1, side - 1}, noise,
               buffer.data());
    });
}
BENCHMARK_CAPTURE(wiener, 8u_C1_5x5, kroiFilterWiener_8u_C1R, 1, 5, 0.01f);
BENCHMARK_CAPTURE(wiener, 8u_C1_5x5_estimated, kroiFilterWiener_8u_C1R, 1, 5, 0);
BENCHMARK_CAPTURE(wiener, 8u_C1_7x7, kroiFilterWiener_8u_C1R, 1, 7, 0.01f);
BENCHMARK_CAPTURE(wiener, 8u_C1_181x181, kroiFilterWiener_8u_C1R, 1, 181, 0.01f);
BENCHMARK_CAPTURE(wiener, 8u_C1_183x183, kroiFilterWiener_8u_C1R, 1, 183, 0.01f);
BENCHMARK_CAPTURE(wiener, 8u_C3_5x5, kroiFilterWiener_8u_C3R, 3, 5, 0.01f);
BENCHMARK_CAPTURE(wiener, 8u_AC4_5x5, kroiFilterWiener_8u_AC4R, 4, 5, 0.01f);
BENCHMARK_CAPTURE(wiener, 16s_C1_7x7, kroiFilterWiener_16s_C1R, 1, 7, 0.01f);
BENCHMARK_CAPTURE(wiener, 32f_C1_5x5, kroiFilterWiener_32f_C1R, 1, 5, 0.01f);
