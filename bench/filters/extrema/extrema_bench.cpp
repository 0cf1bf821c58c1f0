/*
 * Measures maximum and minimum filters with borders, and a 3x3 dilation without them. The side of
 * the square mask is the benchmark argument, and one variant puts a NaN among the floats to show
 * what it costs.
 */
#include <kro/extrema_filters.h>

#include <cmath>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, int channels, bool withNaN = false> void filter(benchmark::State& state) {
    const Size2D mask = {int(state.range(0)), int(state.range(0))};
    Image<T> src(channels), dst(channels);
    // A single NaN in the whole image. The constexpr keeps the assignment out of integer forms,
    // where converting NaN would be undefined.
    if constexpr (withNaN) src.pixels[5000] = NAN;
    int bytes = 0;
    kroiFilterMaxBorderGetBufferSize(size, mask, dataTypeOf<T>, channels, &bytes);
    std::vector<uint8_t> buffer(bytes);
    relativeToCopy(state, src.bytes, [&] {
        // The braces give a zero or a null pointer, whichever the function takes as border value.
        function(src.data(), src.step, dst.data(), dst.step, size, mask, BorderReplicate, {}, buffer.data());
    });
}

void masks(benchmark::internal::Benchmark* benchmark) {
    for (const int side : {3, 5, 7, 15, 31}) benchmark->Arg(side);
}
BENCHMARK(filter<uint8_t, kroiFilterMaxBorder_8u_C1R, 1>)->Name("FilterMax_8u_C1R")->Apply(masks);
BENCHMARK(filter<uint8_t, kroiFilterMaxBorder_8u_C3R, 3>)->Name("FilterMax_8u_C3R")->Apply(masks);
BENCHMARK(filter<uint8_t, kroiFilterMinBorder_8u_AC4R, 4>)->Name("FilterMin_8u_AC4R")->Arg(3)->Arg(15);
BENCHMARK(filter<uint16_t, kroiFilterMaxBorder_16u_C1R, 1>)->Name("FilterMax_16u_C1R")->Arg(3)->Arg(15);
BENCHMARK(filter<float, kroiFilterMaxBorder_32f_C1R, 1>)->Name("FilterMax_32f_C1R")->Apply(masks);
BENCHMARK(filter<float, kroiFilterMaxBorder_32f_C1R, 1, true>)->Name("FilterMax_32f_C1R_withNaN")->Apply(masks);

void dilate(benchmark::State& state) {
    Image<double> src, dst;
    relativeToCopy(state, src.bytes, [&] {
        // Starting at (1, 1) with two fewer columns and rows keeps each pixel's 3x3 neighbourhood
        // inside the source.
        kroiDilate3x3_64f_C1R(src.at(1, 1), src.step, dst.data(), dst.step, {size.width - 2, size.height - 2});
    });
}
BENCHMARK(dilate)->Name("Dilate3x3_64f_C1R");
