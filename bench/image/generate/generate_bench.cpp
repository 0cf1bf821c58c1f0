/*
 * Times functions that add noise, draw test patterns or apply a window. A family template fits
 * each signature, and TIME joins a family to a function and its name.
 */
#include <kro/generate.h>
#include <kro/window_functions.h>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, int channels> void noise(benchmark::State& state) {
    Image<T> image(channels);
    // The seed and the image live across calls: the function gets a pointer to the seed and works
    // in place, so each call goes on from the state the last one left.
    uint32_t seed = 1;
    relativeToCopy(state, image.bytes, [&] { function(image.data(), image.step, size, 0, 9, &seed); });
}
template <class T, auto function, int channels> void ramp(benchmark::State& state) {
    Image<T> image(channels);
    relativeToCopy(state, image.bytes,
                   [&] { function(image.data(), image.step, size, 1, 0.1f, RampAxis(state.range(0))); });
}
template <class T, auto function, int channels> void rings(benchmark::State& state) {
    Image<T> image(channels);
    relativeToCopy(state, image.bytes, [&] { function(image.data(), image.step, size); });
}
// The unnamed int takes the channel count that TIME passes to every family. Both images here have
// the default layout.
template <class T, auto function, int> void window(benchmark::State& state) {
    Image<T> src, dst;
    int bytes = 0;
    kroiWinHammingGetBufferSize(DataType32f, size, &bytes);
    std::vector<uint8_t> buffer(bytes);
    relativeToCopy(state, src.bytes,
                   [&] { function(src.data(), src.step, dst.data(), dst.step, size, buffer.data()); });
}
// There is no semicolon inside, so that a use can go on with ->DenseRange, whose two ends are both
// included. `ramp` reads state.range(0) and needs such an argument.
#define TIME(family, name, T, channels) BENCHMARK(family<T, kroi##name, channels>)->Name(#name)
TIME(noise, AddRandUniform_8u_C1IR, uint8_t, 1);
TIME(noise, AddRandUniform_8u_AC4IR, uint8_t, 4);
TIME(noise, AddRandUniform_32f_C1IR, float, 1);
TIME(noise, AddRandGauss_8u_C1IR, uint8_t, 1);
TIME(noise, AddRandGauss_32f_C1IR, float, 1);
TIME(ramp, ImageRamp_8u_C1R, uint8_t, 1)->DenseRange(RampAxisX, RampAxisXY);
TIME(ramp, ImageRamp_8u_AC4R, uint8_t, 4)->DenseRange(RampAxisX, RampAxisXY);
TIME(rings, ImageJaehne_8u_C1R, uint8_t, 1);
TIME(rings, ImageJaehne_32f_C3R, float, 3);
TIME(window, WinBartlett_8u_C1R, uint8_t, 1);
TIME(window, WinHamming_32f_C1R, float, 1);
TIME(window, WinHammingSep_32f_C1R, float, 1);
