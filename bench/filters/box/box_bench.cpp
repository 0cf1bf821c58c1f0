/*
 * Measures box filters with replicated borders over pixel types, channel counts and square masks,
 * whose side is the benchmark argument. The region is the whole image or, if rows is given, a
 * strip from its top, and the buffer is sized for that region.
 */
#include <kro/filters.h>

#include "support/relative.h"

using namespace bench;

// Of the whole image or a strip of it.
template <class T, auto function, int channels, int rows = 0> void box(benchmark::State& state) {
    // rows = 0 stands for the full height.
    const Size2D region = {size.width, rows ? rows : size.height}, mask = {int(state.range(0)), int(state.range(0))};
    Image<T> src(channels), dst(channels);
    int bytes = 0;
    kroiFilterBoxBorderGetBufferSize(region, mask, dataTypeOf<T>, channels, &bytes);
    std::vector<uint8_t> buffer(bytes);
    // Bytes of one row times the rows filtered, so that a strip of 8 rows is compared with a copy
    // of 8 rows.
    relativeToCopy(state, src.bytes / size.height * region.height, [&] {
        function(src.data(), src.step, dst.data(), dst.step, region, mask, BorderReplicate, nullptr, buffer.data());
    });
}
BENCHMARK(box<uint8_t, kroiFilterBoxBorder_8u_C1R, 1>)
    ->Name("FilterBox_8u_C1R")
    ->Arg(2)
    ->Arg(3)
    ->Arg(5)
    ->Arg(7)
    ->Arg(9)
    ->Arg(31);
BENCHMARK(box<uint8_t, kroiFilterBoxBorder_8u_C3R, 3>)->Name("FilterBox_8u_C3R")->Arg(3)->Arg(5)->Arg(15)->Arg(31);
BENCHMARK(box<uint8_t, kroiFilterBoxBorder_8u_C4R, 4>)->Name("FilterBox_8u_C4R")->Arg(3)->Arg(5)->Arg(31);
BENCHMARK(box<int16_t, kroiFilterBoxBorder_16s_C1R, 1>)->Name("FilterBox_16s_C1R")->Arg(3)->Arg(5)->Arg(31);
BENCHMARK(box<uint16_t, kroiFilterBoxBorder_16u_C3R, 3>)->Name("FilterBox_16u_C3R")->Arg(3)->Arg(31);
BENCHMARK(box<float, kroiFilterBoxBorder_32f_C1R, 1>)
    ->Name("FilterBox_32f_C1R")
    ->Arg(3)
    ->Arg(5)
    ->Arg(7)
    ->Arg(9)
    ->Arg(31);
BENCHMARK(box<float, kroiFilterBoxBorder_32f_C1R, 1, 8>)->Name("FilterBox_32f_C1R_strip")->Arg(3)->Arg(5);
BENCHMARK(box<float, kroiFilterBoxBorder_32f_C3R, 3>)->Name("FilterBox_32f_C3R")->Arg(3)->Arg(31);
BENCHMARK(box<float, kroiFilterBoxBorder_32f_C4R, 4>)->Name("FilterBox_32f_C4R")->Arg(3)->Arg(31);
