/*
 * Times convolution, template matching and one step of Richardson-Lucy deconvolution on whole
 * frames, next to copying the source. The functions ask the library how much memory a call needs,
 * allocate it once, and hand only the call itself to relativeToCopy, so neither query nor
 * allocation is measured. The sizes and flags in the query have to fit those of the call.
 */
#include <kro/convolution.h>

#include "support/relative.h"

using namespace bench;

// The arguments are the kernel's sides and the shape.
template <class T, int channels, auto function> void convolve(benchmark::State& state) {
    const Size2D taps = {int(state.range(0)), int(state.range(1))};
    const unsigned shape = state.range(2) ? ShapeValid : ShapeFull;
    // The full shape yields width + taps - 1 columns, 1284 for 5 taps on 1280, so 1285 are enough
    // for either shape. Of the random kernel image only the upper left corner is used.
    Image<T> src(channels), kernel(channels), dst(channels, {size.width + taps.width, size.height + taps.height});
    int bytes = 0;
    kroiConvGetBufferSize(size, taps, dataTypeOf<T>, channels, shape, &bytes);
    std::vector<uint8_t> buffer(bytes);
    // The integer functions take a divisor before the shape and the float ones do not, so the pack
    // holds one value or none.
    const auto call = [&](auto... divisor) {
        function(src.data(), src.step, size, kernel.data(), kernel.step, taps, dst.data(), dst.step, divisor..., shape,
                 buffer.data());
    };
    relativeToCopy(state, src.bytes, [&] {
        if constexpr (sizeof(T) == 4) call();
        else call(taps.width * taps.height * 128);
    });
}
void sides(benchmark::internal::Benchmark* each) {
    each->ArgNames({"width", "height", "valid"})->Args({5, 5, 1})->Args({5, 5, 0})->Args({31, 31, 1});
}
BENCHMARK(convolve<uint8_t, 1, kroiConv_8u_C1R>)->Name("Conv_8u_C1R")->Apply(sides)->Args({1, 9, 1});
BENCHMARK(convolve<uint8_t, 3, kroiConv_8u_C3R>)->Name("Conv_8u_C3R")->Apply(sides);
BENCHMARK(convolve<int16_t, 1, kroiConv_16s_C1R>)->Name("Conv_16s_C1R")->Apply(sides);
BENCHMARK(convolve<int16_t, 4, kroiConv_16s_C4R>)->Name("Conv_16s_C4R")->Args({5, 5, 1});
BENCHMARK(convolve<float, 1, kroiConv_32f_C1R>)->Name("Conv_32f_C1R")->Apply(sides);
BENCHMARK(convolve<float, 3, kroiConv_32f_C3R>)->Name("Conv_32f_C3R")->Args({5, 5, 1})->Args({5, 5, 0});

template <auto function, auto query, unsigned normalisation> void match(benchmark::State& state) {
    const Size2D tpl = {int(state.range(0)), int(state.range(0))};
    Image<uint8_t> src;
    Image<float> dst;
    int bytes = 0;
    query(size, tpl, normalisation | ShapeValid, &bytes);
    std::vector<uint8_t> buffer(bytes);
    relativeToCopy(state, src.bytes, [&] {
        // The template is the upper left corner of the source itself, so the first position is an
        // exact match.
        function(src.data(), src.step, size, src.data(), src.step, tpl, dst.data(), dst.step,
                 normalisation | ShapeValid, buffer.data());
    });
}
BENCHMARK(match<kroiCrossCorrNorm_8u32f_C1R, kroiCrossCorrNormGetBufferSize, CorrNormCoefficient>)
    ->Name("CrossCorrNorm_8u32f_C1R/coefficient")
    ->Arg(16)
    ->Arg(64);
BENCHMARK(match<kroiSqrDistanceNorm_8u32f_C1R, kroiSqrDistanceNormGetBufferSize, CorrNormNone>)
    ->Name("SqrDistanceNorm_8u32f_C1R")
    ->Arg(16)
    ->Arg(64);

// One iteration with a kernel of 5 x 5.
void lucyRichardson(benchmark::State& state) {
    const Size2D maxRoi = {size.width + 4, size.height + 4};
    Image<float> src, dst;
    int bytes = 0;
    kroiDeconvLRGetSize_32f(1, 5, maxRoi, &bytes);
    std::vector<uint8_t> memory(bytes);
    DeconvLrState* const record = (DeconvLrState*)memory.data();
    // The first 25 floats of the source serve as the kernel; they lie between 1 and 2, so none is
    // zero or negative.
    kroiDeconvLRInit_32f_C1R(record, src.data(), 5, maxRoi, 1e-3f);
    relativeToCopy(state, src.bytes,
                   [&] { kroiDeconvLR_32f_C1R(src.data(), src.step, dst.data(), dst.step, size, 1, record); });
}
BENCHMARK(lucyRichardson)->Name("DeconvLR_32f_C1R");
