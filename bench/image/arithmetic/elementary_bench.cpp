/*
 * Times dot products, division, squares, roots, logarithms, exponentials and shifts, relative to a
 * copy of one source image. Most templates fit several functions by choosing the argument list at
 * compile time: float functions take no scale factor, while integer ones do. The column dot
 * product at the end works differently, as it calls the function once for each output row and sets
 * its yardstick by the number of rows produced.
 */
#include <kro/arithmetic.h>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, int channels> void dotProduct(benchmark::State& state) {
    Image<T> src1(channels), src2(channels);
    // Room for one result per channel, up to four.
    double dot[4];
    // Two images are read, but the yardstick is a copy of one.
    relativeToCopy(state, src1.bytes, [&] { function(src1.data(), src1.step, src2.data(), src2.step, size, dot); });
}
BENCHMARK(dotProduct<uint8_t, kroiDotProd_8u64f_C1R, 1>)->Name("DotProd_8u64f_C1R");
BENCHMARK(dotProduct<uint8_t, kroiDotProd_8u64f_C3R, 3>)->Name("DotProd_8u64f_C3R");
BENCHMARK(dotProduct<uint16_t, kroiDotProd_16u64f_C1R, 1>)->Name("DotProd_16u64f_C1R");
BENCHMARK(dotProduct<int16_t, kroiDotProd_16s64f_C1R, 1>)->Name("DotProd_16s64f_C1R");
BENCHMARK(dotProduct<float, kroiDotProd_32f64f_C1R, 1>)->Name("DotProd_32f64f_C1R");
BENCHMARK(dotProduct<float, kroiDotProd_32f64f_C3R, 3>)->Name("DotProd_32f64f_C3R");
BENCHMARK(dotProduct<float, kroiDotProd_32f64f_C4R, 4>)->Name("DotProd_32f64f_C4R");

// A second image without zeros, so that divisions are ordinary ones.
template <class T> void avoidZeros(Image<T>& image) {
    // Zeros become 1 and other values stay. A float's negative zero also compares equal to 0 and
    // is replaced.
    for (T& pixel : image.pixels) pixel = pixel == 0 ? T(1) : pixel;
}

// Mode is an optional type for an extra argument before the scale factor. With no Mode the pack
// vanishes from the call.
template <class T, auto function, int channels = 1, class... Mode> void divide(benchmark::State& state) {
    Image<T> src1(channels), src2(channels), dst(channels);
    // Just src1 is cleared of zeros, and src2 may still hold some.
    avoidZeros(src1);
    relativeToCopy(state, src1.bytes, [&] {
        // The float function has no scale factor, so the integer call wouldn't compile for it.
        // Integer types pass a factor of 0.
        if constexpr (std::is_same_v<T, float>)
            function(src1.data(), src1.step, src2.data(), src2.step, dst.data(), dst.step, size);
        else function(src1.data(), src1.step, src2.data(), src2.step, dst.data(), dst.step, size, Mode(1)..., 0);
    });
}
BENCHMARK(divide<uint8_t, kroiDiv_8u_C1RSfs>)->Name("Div_8u_C1RSfs");
BENCHMARK(divide<uint16_t, kroiDiv_16u_C1RSfs>)->Name("Div_16u_C1RSfs");
BENCHMARK(divide<int16_t, kroiDiv_16s_C1RSfs>)->Name("Div_16s_C1RSfs");
BENCHMARK(divide<uint16_t, kroiDiv_16u_AC4RSfs, 4>)->Name("Div_16u_AC4RSfs");
BENCHMARK(divide<float, kroiDiv_32f_C1R>)->Name("Div_32f_C1R");
// The channels must be written out here, because Mode comes after them. The call then passes
// RoundMode(1) before the factor.
BENCHMARK(divide<uint8_t, kroiDiv_Round_8u_C1RSfs, 1, RoundMode>)->Name("Div_Round_8u_C1RSfs");

template <class T, auto function> void divideByConstant(benchmark::State& state) {
    Image<T> src, dst;
    relativeToCopy(state, src.bytes, [&] {
        // The literal 3 converts to the function's own type, so one spelling serves both integers
        // and floats.
        if constexpr (std::is_same_v<T, float>) function(src.data(), src.step, 3, dst.data(), dst.step, size);
        else function(src.data(), src.step, 3, dst.data(), dst.step, size, 0);
    });
}
BENCHMARK(divideByConstant<uint8_t, kroiDivC_8u_C1RSfs>)->Name("DivC_8u_C1RSfs");
BENCHMARK(divideByConstant<uint16_t, kroiDivC_16u_C1RSfs>)->Name("DivC_16u_C1RSfs");
BENCHMARK(divideByConstant<int16_t, kroiDivC_16s_C1RSfs>)->Name("DivC_16s_C1RSfs");
BENCHMARK(divideByConstant<float, kroiDivC_32f_C1R>)->Name("DivC_32f_C1R");

// For functions of one source image. The factor is ignored for float.
template <class T, auto function, int factor = 0> void one(benchmark::State& state) {
    Image<T> src, dst;
    relativeToCopy(state, src.bytes, [&] {
        if constexpr (std::is_same_v<T, float>) function(src.data(), src.step, dst.data(), dst.step, size);
        else function(src.data(), src.step, dst.data(), dst.step, size, factor);
    });
}
BENCHMARK(one<uint8_t, kroiSqr_8u_C1RSfs>)->Name("Sqr_8u_C1RSfs");
BENCHMARK(one<uint16_t, kroiSqr_16u_C1RSfs>)->Name("Sqr_16u_C1RSfs");
BENCHMARK(one<int16_t, kroiSqr_16s_C1RSfs>)->Name("Sqr_16s_C1RSfs");
BENCHMARK(one<float, kroiSqr_32f_C1R>)->Name("Sqr_32f_C1R");
BENCHMARK(one<uint8_t, kroiSqrt_8u_C1RSfs>)->Name("Sqrt_8u_C1RSfs");
BENCHMARK(one<uint16_t, kroiSqrt_16u_C1RSfs>)->Name("Sqrt_16u_C1RSfs");
// The one run of this template with a factor other than 0, hence the suffix in its label.
BENCHMARK(one<uint16_t, kroiSqrt_16u_C1RSfs, -8>)->Name("Sqrt_16u_C1RSfs/-8");
BENCHMARK(one<int16_t, kroiSqrt_16s_C1RSfs>)->Name("Sqrt_16s_C1RSfs");
BENCHMARK(one<float, kroiSqrt_32f_C1R>)->Name("Sqrt_32f_C1R");
BENCHMARK(one<uint8_t, kroiLn_8u_C1RSfs>)->Name("Ln_8u_C1RSfs");
BENCHMARK(one<uint16_t, kroiLn_16u_C1RSfs>)->Name("Ln_16u_C1RSfs");
BENCHMARK(one<int16_t, kroiLn_16s_C1RSfs>)->Name("Ln_16s_C1RSfs");
BENCHMARK(one<float, kroiLn_32f_C1R>)->Name("Ln_32f_C1R");
BENCHMARK(one<uint8_t, kroiExp_8u_C1RSfs>)->Name("Exp_8u_C1RSfs");
BENCHMARK(one<uint16_t, kroiExp_16u_C1RSfs>)->Name("Exp_16u_C1RSfs");
BENCHMARK(one<int16_t, kroiExp_16s_C1RSfs>)->Name("Exp_16s_C1RSfs");
BENCHMARK(one<float, kroiExp_32f_C1R>)->Name("Exp_32f_C1R");

template <class T, auto function> void shift(benchmark::State& state) {
    Image<T> src(3), dst(3);
    // One count per channel: the first shifts by 1 bit, the second by 2 and the third by 3.
    const uint32_t counts[] = {1, 2, 3};
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, counts, dst.data(), dst.step, size); });
}
BENCHMARK(shift<uint8_t, kroiRShiftC_8u_C3R>)->Name("RShiftC_8u_C3R");
BENCHMARK(shift<uint16_t, kroiLShiftC_16u_C3R>)->Name("LShiftC_16u_C3R");

void columnDotProduct(benchmark::State& state) {
    Image<float> src;
    // There are as many taps as rows, more than any count registered below, and they are all 0.5.
    // dst holds a single row, which each call overwrites.
    std::vector<float> taps(size.height, 0.5f), dst(size.width);
    std::vector<const float*> rows;
    // The row pointers are collected before timing. They point into src, which must stay alive and
    // unmoved.
    for (int y = 0; y < size.height; ++y) rows.push_back(src.at(0, y));
    const int count = int(state.range(0));
    // The loop makes size.height - count calls, and the yardstick counts as many rows of floats.
    // With 1080 rows and a count of 7 that is 1073 calls, the last reading rows 1072 to 1078. The
    // count has to stay below the height, as a negative difference would turn into a huge size_t.
    relativeToCopy(state, size_t(size.width) * (size.height - count) * sizeof(float), [&] {
        for (int y = 0; y + count < size.height; ++y)
            kroiDotProdCol_32f_L2(&rows[y], taps.data(), count, dst.data(), size.width);
    });
}
// The argument is the number of rows combined into one.
BENCHMARK(columnDotProduct)->Name("DotProdCol_32f_L2")->Arg(3)->Arg(7)->Arg(30);
