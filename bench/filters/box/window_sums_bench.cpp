/*
 * Measures sums over windows: two-dimensional ones with borders in windows, and sums along a row
 * or a column without borders in lines. The macros paste the function's name together and use it
 * as the benchmark's name too, so the types given beside it must match that function's signature.
 */
#include <kro/window_sums.h>

#include "support/relative.h"

using namespace bench;

template <class T, class Sum, auto function, int channels> void windows(benchmark::State& state) {
    const Size2D mask = {int(state.range(0)), int(state.range(0))};
    Image<T> src(channels);
    Image<Sum> dst(channels);
    int bytes = 0;
    kroiSumWindowGetBufferSize(size, mask, dataTypeOf<T>, channels, &bytes);
    std::vector<uint8_t> buffer(bytes);
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), src.step, dst.data(), dst.step, size, mask, BorderReplicate, nullptr, buffer.data());
    });
}

void masks(benchmark::internal::Benchmark* benchmark) {
    for (const int side : {5, 15, 31}) benchmark->Arg(side);
}
// name is both pasted after kroi and turned into a string. What follows Sum is the number of
// channels.
#define WINDOWS(name, T, Sum, ...) BENCHMARK(windows<T, Sum, kroi##name, __VA_ARGS__>)->Name(#name)->Apply(masks)
WINDOWS(SumWindow_8u32s_C1R, uint8_t, int32_t, 1);
// Adds two sides around 128 under the same name as the line above.
BENCHMARK(windows<uint8_t, int32_t, kroiSumWindow_8u32s_C1R, 1>)->Name("SumWindow_8u32s_C1R")->Arg(127)->Arg(129);
WINDOWS(SumWindow_8u32s_C3R, uint8_t, int32_t, 3);
WINDOWS(SumWindow_8u32s_AC4R, uint8_t, int32_t, 4);
WINDOWS(SumWindow_16u32f_C1R, uint16_t, float, 1);
WINDOWS(SumWindow_16s32f_C3R, int16_t, float, 3);
WINDOWS(SumWindow_32f_C1R, float, float, 1);
WINDOWS(SumWindow_32f_C3R, float, float, 3);

template <class T, auto function, int channels> void lines(benchmark::State& state) {
    constexpr int mask = 15;
    Image<T> src(channels);
    Image<float> dst(channels);
    relativeToCopy(state, src.bytes, [&] {
        // No border is passed, so the region leaves room for a full mask: a width of 100 has 100 -
        // 15 + 1 = 86 starts, and the window at the last one, 85, ends at pixel 99.
        function(src.data(), src.step, dst.data(), dst.step, {size.width - mask + 1, size.height - mask + 1}, mask, 0);
    });
}
#define LINES(name, T, channels) BENCHMARK(lines<T, kroi##name, channels>)->Name(#name)
LINES(SumWindowRow_8u32f_C1R, uint8_t, 1);
LINES(SumWindowRow_8u32f_C3R, uint8_t, 3);
LINES(SumWindowRow_16s32f_C1R, int16_t, 1);
LINES(SumWindowRow_16u32f_C4R, uint16_t, 4);
LINES(SumWindowColumn_8u32f_C1R, uint8_t, 1);
LINES(SumWindowColumn_16u32f_C1R, uint16_t, 1);
