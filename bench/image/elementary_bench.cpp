/*
 * Times dot products and divisions, by an image and by a constant. Each template builds its
 * images, then hands relativeToCopy the size in bytes of the first source's samples and a lambda
 * with the library call. The integer divisions take one more argument than the float ones, which
 * the templates settle from the pixel type.
 */
#include <kro/arithmetic.h>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, int channels> void dotProduct(benchmark::State& state) {
    Image<T> src1(channels), src2(channels);
    // One result for each channel, so four are enough up to C4.
    double dot[4];
    relativeToCopy(state, src1.pixels.size() * sizeof(T), [&] {
        function(src1.data(), src1.step, src2.data(), src2.step, size, dot);
    });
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
    // This visits samples, not whole pixels, so a fourth channel is changed too. For float, -0.0
    // also compares equal to 0 and becomes 1.
    for (T& pixel : image.pixels) pixel = pixel == 0 ? T(1) : pixel;
}

template <class T, auto function, int channels = 1, class... Factor> void divide(benchmark::State& state) {
    Image<T> src1(channels), src2(channels), dst(channels);
    // Only the image passed first is rid of zeros; src2 keeps the samples it was constructed with.
    // It happens before the measurement and so is not part of it.
    avoidZeros(src1);
    relativeToCopy(state, src1.pixels.size() * sizeof(T), [&] {
        // The float function has no trailing scale argument. Because `function` depends on the
        // template, the call with the wrong number of arguments is discarded instead of failing to
        // compile.
        if constexpr (std::is_same_v<T, float>) function(src1.data(), src1.step, src2.data(), src2.step, dst.data(), dst.step, size);
        else function(src1.data(), src1.step, src2.data(), src2.step, dst.data(), dst.step, size, 0);
    });
}
BENCHMARK(divide<uint8_t, kroiDiv_8u_C1RSfs>)->Name("Div_8u_C1RSfs");
BENCHMARK(divide<uint16_t, kroiDiv_16u_C1RSfs>)->Name("Div_16u_C1RSfs");
BENCHMARK(divide<int16_t, kroiDiv_16s_C1RSfs>)->Name("Div_16s_C1RSfs");
BENCHMARK(divide<uint16_t, kroiDiv_16u_AC4RSfs, 4>)->Name("Div_16u_AC4RSfs");
BENCHMARK(divide<float, kroiDiv_32f_C1R>)->Name("Div_32f_C1R");

template <class T, auto function> void divideByConstant(benchmark::State& state) {
    Image<T> src, dst;
    relativeToCopy(state, src.pixels.size() * sizeof(T), [&] {
        // The literal 3 converts to the parameter type of each function. It is no power of two, so
        // an integer division by it is more than a shift.
        if constexpr (std::is_same_v<T, float>) function(src.data(), src.step, 3, dst.data(), dst.step, size);
        else function(src.data(), src.step, 3, dst.data(), dst.step, size, 0);
    });
}
BENCHMARK(divideByConstant<uint8_t, kroiDivC_8u_C1RSfs>)->Name("DivC_8u_C1RSfs");
BENCHMARK(divideByConstant<uint16_t, kroiDivC_16u_C1RSfs>)->Name("DivC_16u_C1RSfs");
BENCHMARK(divideByConstant<int16_t, kroiDivC_16s_C1RSfs>)->Name("DivC_16s_C1RSfs");
BENCHMARK(divideByConstant<float, kroiDivC_32f_C1R>)->Name("DivC_32f_C1R");
