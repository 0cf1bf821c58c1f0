/*
 * Times threshold functions whose limits are fixed at compile time, and the Otsu search on an
 * image as constructed and on a flat one.
 */
#include <kro/threshold.h>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, auto... arguments> void threshold(benchmark::State& state) {
    Image<T> src, dst;
    // The limits are written as plain integers and cast one by one to the pixel type, so 1 becomes
    // 1.0f for float. They follow `size` in the order of the registration.
    relativeToCopy(state, src.bytes,
                   [&] { function(src.data(), src.step, dst.data(), dst.step, size, T(arguments)...); });
}
BENCHMARK(threshold<uint8_t, kroiThreshold_LT_8u_C1R, 100>)->Name("LT_8u_C1R");
BENCHMARK(threshold<uint8_t, kroiThreshold_GTVal_8u_C1R, 100, 7>)->Name("GTVal_8u_C1R");
BENCHMARK(threshold<uint8_t, kroiThreshold_LTValGTVal_8u_C1R, 100, 7, 200, 9>)->Name("LTValGTVal_8u_C1R");
BENCHMARK(threshold<int16_t, kroiThreshold_LTVal_16s_C1R, 100, 7>)->Name("LTVal_16s_C1R");
BENCHMARK(threshold<float, kroiThreshold_LT_32f_C1R, 1>)->Name("LT_32f_C1R");
BENCHMARK(threshold<float, kroiThreshold_LTVal_32f_C1R, 1, 7>)->Name("LTVal_32f_C1R");

void otsu(benchmark::State& state, bool flat) {
    Image<uint8_t> src;
    // One grey level everywhere means that no threshold can split the pixels into two groups that
    // both have members.
    if (flat) std::fill(src.pixels.begin(), src.pixels.end(), uint8_t(7));
    uint8_t level;
    relativeToCopy(state, src.bytes, [&] { kroiComputeThreshold_Otsu_8u_C1R(src.data(), src.step, size, &level); });
}
BENCHMARK_CAPTURE(otsu, noise, false)->Name("Otsu_8u_C1R");
BENCHMARK_CAPTURE(otsu, flat, true)->Name("Otsu_8u_C1R flat");
