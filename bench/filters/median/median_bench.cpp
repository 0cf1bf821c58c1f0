/*
 * Measures median filters in two groups. Those with borders filter the whole image through
 * bordered, with the mask's width and height as arguments. Those without start inside the image:
 * withinMargin sets up the images and the inner region, and fixed and anchored append the
 * arguments that their functions take after it. Some runs work in place or scatter NaN among the
 * floats.
 */
#include <kro/median.h>

#include <cmath>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, int channels, bool inPlace = false> void bordered(benchmark::State& state) {
    const Size2D mask = {int(state.range(0)), int(state.range(1))};
    Image<T> src(channels), dst(channels);
    int bytes = 0;
    kroiFilterMedianBorderGetBufferSize(size, mask, dataTypeOf<T>, channels, &bytes);
    std::vector<uint8_t> buffer(bytes);
    // The step passed below stays that of dst, which equals that of src as both images have the
    // same type and channels.
    T* const to = inPlace ? src.data() : dst.data();
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), src.step, to, dst.step, size, mask, BorderReplicate, {}, buffer.data());
    });
}
// Odd sides, each used for both width and height.
void squares(benchmark::internal::Benchmark* run) {
    for (const int side : {3, 5, 7, 9, 11, 15, 31}) run->Args({side, side});
}
// Masks that are not square, many of them a single row or column. Each pair is width, then height.
void others(benchmark::internal::Benchmark* run) {
    const Size2D masks[] = {{3, 1},  {1, 5},  {7, 1},   {3, 5},   {5, 3},  {1, 15}, {1, 25}, {3, 7},  {9, 3},  {9, 5},
                            {1, 35}, {35, 1}, {1, 101}, {101, 1}, {3, 13}, {13, 3}, {3, 51}, {51, 3}, {81, 1}, {19, 5}};
    for (const Size2D mask : masks) run->Args({mask.width, mask.height});
}
BENCHMARK(bordered<uint8_t, kroiFilterMedianBorder_8u_C1R, 1>)
    ->Name("Median_8u_C1R")
    ->Apply(squares)
    ->Apply(others)
    ->Args({101, 101})
    ->Args({201, 201});
// Same masks as the squares of Median_8u_C1R, so the two can be compared line by line.
BENCHMARK(bordered<uint8_t, kroiFilterMedianBorder_8u_C1R, 1, true>)->Name("Median_8u_C1R_inPlace")->Apply(squares);
BENCHMARK(bordered<uint8_t, kroiFilterMedianBorder_8u_C3R, 3>)->Name("Median_8u_C3R")->Apply(squares);
BENCHMARK(bordered<uint8_t, kroiFilterMedianBorder_8u_AC4R, 4>)->Name("Median_8u_AC4R")->Args({3, 3})->Args({7, 7});
BENCHMARK(bordered<uint16_t, kroiFilterMedianBorder_16u_C1R, 1>)
    ->Name("Median_16u_C1R")
    ->Apply(squares)
    ->Args({61, 61})
    ->Args({181, 181});
BENCHMARK(bordered<uint16_t, kroiFilterMedianBorder_16u_C3R, 3>)
    ->Name("Median_16u_C3R")
    ->Args({31, 31})
    ->Args({61, 61});
BENCHMARK(bordered<float, kroiFilterMedianBorder_32f_C1R, 1>)
    ->Name("Median_32f_C1R")
    ->Apply(squares)
    ->Apply(others)
    ->Args({231, 231});

// Without borders the region leaves a margin.
constexpr int margin = 7;
// The margin of 7 is half of 15, the largest side used below: a 15x15 mask anchored in its middle
// reaches 7 pixels to each side and still ends inside the image. A larger mask needs a larger
// margin.
const Size2D inner = {size.width - 2 * margin, size.height - 2 * margin};

// call gets source, step, destination, step and region, in that order, and adds the rest itself.
template <class T, int channels, bool withNaN = false, class Call>
void withinMargin(benchmark::State& state, Call call) {
    Image<T> src(channels), dst(channels);
    // Every eleventh element is NaN. As 11 is no multiple of 3, the NaNs of a three-channel image
    // fall on its channels in turn: elements 0, 11 and 22 belong to channels 0, 2 and 1.
    if constexpr (withNaN)
        for (size_t i = 0; i < src.pixels.size(); i += 11) src.pixels[i] = NAN;
    const T* const first = src.at(margin, margin);
    relativeToCopy(state, src.bytes, [&] { call(first, src.step, dst.data(), dst.step, inner); });
}
// Last is the type of the function's final parameter. The benchmark argument is cast to it: a mask
// by default, an int for MedianWeighted.
template <class T, auto function, int channels, class Last = MaskSize> void fixed(benchmark::State& state) {
    withinMargin<T, channels>(state, [&](auto... images) { function(images..., Last(state.range(0))); });
}
BENCHMARK(fixed<uint8_t, kroiFilterMedianCross_8u_C1R, 1>)->Name("MedianCross_8u_C1R")->Arg(33)->Arg(55);
BENCHMARK(fixed<int16_t, kroiFilterMedianCross_16s_AC4R, 4>)->Name("MedianCross_16s_AC4R")->Arg(33)->Arg(55);
BENCHMARK(fixed<uint8_t, kroiFilterMedianColor_8u_C3R, 3>)->Name("MedianColor_8u_C3R")->Arg(33)->Arg(55);
BENCHMARK(fixed<float, kroiFilterMedianColor_32f_C3R, 3>)->Name("MedianColor_32f_C3R")->Arg(33)->Arg(55);
BENCHMARK(fixed<uint8_t, kroiFilterMedianWeightedCenter3x3_8u_C1R, 1, int>)->Name("MedianWeighted")->Arg(3)->Arg(7);

template <class T, auto function, int channels, bool withNaN = false> void anchored(benchmark::State& state) {
    const int side = int(state.range(0));
    // Grows with the mask's area, not the image: 136 * 9 + 200 = 1424 bytes for side 3, 30800 for
    // side 15.
    std::vector<uint8_t> buffer(136 * side * side + 200);
    withinMargin<T, channels, withNaN>(state, [&](auto... images) {
        function(images..., Size2D{side, side}, Point2D{side / 2, side / 2}, buffer.data());
    });
}
BENCHMARK(anchored<float, kroiFilterMedian_32f_C3R, 3>)->Name("Median_32f_C3R")->Arg(3)->Arg(5)->Arg(7);
BENCHMARK(anchored<float, kroiFilterMedian_32f_C3R, 3, true>)->Name("Median_32f_C3R_withNaN")->Arg(7)->Arg(15);
BENCHMARK(anchored<double, kroiFilterMedian_64f_C1R, 1>)->Name("Median_64f_C1R")->Arg(3)->Arg(5)->Arg(7);
