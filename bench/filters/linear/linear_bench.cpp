/*
 * Measures general linear filters whose kernel is built here, with 16-bit integer or float taps.
 * linear makes the taps, has the spec initialised for them, and then filters the whole image or
 * one small tile. Names carry the type of the taps, because the same function runs with both. Some
 * registrations come in pairs that differ in one respect, such as the kernel's height or the
 * distance between rows.
 */
#include <kro/filters.h>

#include "support/relative.h"

using namespace bench;

// A kernel of positive taps with replicated borders. Tap is the type of the taps.
template <class T, class Tap, int channels, int width, int height, auto filter, bool inPages = false, int tile = 0,
          bool isBlur = false>
void linear(benchmark::State& state) {
    constexpr bool integers = std::is_same_v<Tap, int16_t>;
    const Size2D kernel = {width, height}, region = tile ? Size2D{tile, tile} : size;
    std::vector<Tap> taps;
    int sum = 0;
    for (int i = 0; i < width * height; ++i) {
        // Without isBlur the taps repeat 1, 2, 3, so a 3x3 kernel sums to 18. With it they are the
        // product of 1, 2, 1 across and down: 1 2 1, 2 4 2, 1 2 1, with the sum 16.
        const int tap = isBlur ? (1 + i % width % 2) * (1 + i / width % 2) : 1 + i % 3;
        taps.push_back(Tap(tap));
        sum += tap;
    }
    // Float taps are scaled to a sum of one, for example 1/18, 2/18 and 3/18. Integer taps stay as
    // they are, and their sum is passed to the initialiser instead.
    if (!integers)
        for (Tap& tap : taps) tap = Tap(tap / float(sum));

    int specSize, bufferSize;
    kroiFilterBorderGetSize(kernel, region, dataTypeOf<T>, dataTypeOf<Tap>, channels, &specSize, &bufferSize);
    std::vector<uint8_t> spec(specSize), buffer(bufferSize);
    if constexpr (integers)
        kroiFilterBorderInit_16s(taps.data(), kernel, sum, dataTypeOf<T>, channels, RoundNear,
                                 (FilterBorderSpec*)spec.data());
    else
        kroiFilterBorderInit_32f(taps.data(), kernel, dataTypeOf<T>, channels, RoundNear,
                                 (FilterBorderSpec*)spec.data());
    // Pixels in 4096 bytes, 1024 for one channel of floats. The division must come out even for
    // rows to fill whole pages.
    constexpr int page = 4096 / (channels * sizeof(T));
    // Rounds the width up to whole pages: 1920 floats become 2048. The region filtered keeps its
    // size, so just the distance between rows changes.
    const Size2D whole = {inPages ? (size.width + page - 1) / page * page : size.width, size.height};
    Image<T> src(channels, whole), dst(channels, whole);
    const size_t bytes = size_t(region.width) * region.height * channels * sizeof(T);
    relativeToCopy(state, bytes, [&] {
        filter(src.data(), src.step, dst.data(), dst.step, region, BorderReplicate, nullptr,
               (FilterBorderSpec*)spec.data(), buffer.data());
    });
}
// #Tap keeps apart the runs of one function with int16_t and with float taps.
#define LINEAR_OF(name, T, Tap, channels, width, height)                        \
    BENCHMARK(linear<T, Tap, channels, width, height, kroiFilterBorder_##name>) \
        ->Name("Filter_" #name "_" #Tap "_" #width "x" #height)
#define LINEAR(name, T, Tap, channels, side) LINEAR_OF(name, T, Tap, channels, side, side)
// The last line has no semicolon, as the use of the macro supplies it.
#define LINEAR_SIDES(name, T, Tap, channels) \
    LINEAR(name, T, Tap, channels, 3);       \
    LINEAR(name, T, Tap, channels, 5);       \
    LINEAR(name, T, Tap, channels, 7)
LINEAR_SIDES(8u_C1R, uint8_t, int16_t, 1);
LINEAR_SIDES(8u_C3R, uint8_t, int16_t, 3);
LINEAR_SIDES(8u_C4R, uint8_t, int16_t, 4);
LINEAR_SIDES(16s_C1R, int16_t, int16_t, 1);
LINEAR_SIDES(8u_C1R, uint8_t, float, 1);
LINEAR_SIDES(16u_C1R, uint16_t, float, 1);
LINEAR_SIDES(32f_C1R, float, float, 1);
LINEAR_SIDES(32f_C3R, float, float, 3);
LINEAR_SIDES(32f_C4R, float, float, 4);
// Same function, size and type of taps as the first 3x3 run, so the two differ in the values of
// the taps alone.
BENCHMARK(linear<uint8_t, int16_t, 1, 3, 3, kroiFilterBorder_8u_C1R, false, 0, true>)->Name("Filter_8u_C1R_blur_3x3");
LINEAR(8u_C1R, uint8_t, int16_t, 1, 15);
LINEAR(32f_C1R, float, float, 1, 15);
// More taps than one sum of floats takes.
LINEAR(16u_C1R, uint16_t, float, 1, 31);
LINEAR(32f_C3R, float, float, 3, 31);
// The vertical half of a blur: twice the taps may take twice the time.
LINEAR_OF(8u_C1R, uint8_t, float, 1, 1, 31);
LINEAR_OF(8u_C1R, uint8_t, float, 1, 1, 61);
LINEAR_OF(16u_C1R, uint16_t, float, 1, 1, 31);
LINEAR_OF(16u_C1R, uint16_t, float, 1, 1, 61);
// Rows whole pages apart compete for places in the first cache.
LINEAR_OF(32f_C1R, float, float, 1, 1, 31);
BENCHMARK(linear<float, float, 1, 1, 31, kroiFilterBorder_32f_C1R, true>)->Name("Filter_32f_C1R_float_1x31_pages");
// Small tiles are mostly border, or narrower than the kernel.
BENCHMARK(linear<float, float, 1, 31, 1, kroiFilterBorder_32f_C1R, false, 64>)->Name("Filter_32f_C1R_float_31x1_tile");
BENCHMARK(linear<uint8_t, int16_t, 1, 31, 1, kroiFilterBorder_8u_C1R, false, 64>)
    ->Name("Filter_8u_C1R_int16_t_31x1_tile");
