/*
 * Times products of two packed spectra, and the magnitude or phase of one, over a whole frame. The
 * inputs are random floats rather than results of a transform, and the yardstick copies one input,
 * also where two are read. The buffer for polar() is allocated before the timing starts.
 */
#include <kro/spectra.h>

#include "support/relative.h"

using namespace bench;

template <int channels, auto function> void product(benchmark::State& state) {
    Image<float> a(channels), b(channels), dst(channels);
    relativeToCopy(state, a.bytes, [&] { function(a.data(), a.step, b.data(), b.step, dst.data(), dst.step, size); });
}
BENCHMARK(product<1, kroiMulPack_32f_C1R>)->Name("MulPack_32f_C1R");
BENCHMARK(product<1, kroiMulPackConj_32f_C1R>)->Name("MulPackConj_32f_C1R");
BENCHMARK(product<3, kroiMulPack_32f_C3R>)->Name("MulPack_32f_C3R");
BENCHMARK(product<4, kroiMulPack_32f_C4R>)->Name("MulPack_32f_C4R");
BENCHMARK(product<4, kroiMulPack_32f_AC4R>)->Name("MulPack_32f_AC4R");

template <int channels, auto function> void polar(benchmark::State& state) {
    Image<float> src(channels), dst(channels);
    int bytes = 0;
    kroiMagnitudePackGetBufferSize_32f(channels, size, &bytes);
    std::vector<uint8_t> buffer(bytes);
    relativeToCopy(state, src.bytes,
                   [&] { function(src.data(), src.step, dst.data(), dst.step, size, buffer.data()); });
}
BENCHMARK(polar<1, kroiMagnitudePack_32f_C1R>)->Name("MagnitudePack_32f_C1R");
BENCHMARK(polar<3, kroiMagnitudePack_32f_C3R>)->Name("MagnitudePack_32f_C3R");
BENCHMARK(polar<1, kroiPhasePack_32f_C1R>)->Name("PhasePack_32f_C1R");
