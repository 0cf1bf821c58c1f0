/*
 * Times bitwise functions on two images, on an image with constants, and on one image alone. The
 * full-size templates pass their call to relativeToCopy, while `small` runs the benchmark loop
 * itself and reports no byte count.
 */
#include <kro/logic.h>

#include "support/relative.h"

using namespace bench;

template <class T, int channels, auto function> void images(benchmark::State& state) {
    Image<T> a(channels), b(channels), dst(channels);
    relativeToCopy(state, a.bytes, [&] { function(a.data(), a.step, b.data(), b.step, dst.data(), dst.step, size); });
}
template <class T, int channels, auto function> void constant(benchmark::State& state) {
    Image<T> src(channels), dst(channels);
    // Four entries suffice for the widest layout; a three-channel function is given the same
    // array.
    const T values[] = {1, 2, 3, 4};
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, values, dst.data(), dst.step, size); });
}
template <class T, auto function> void image(benchmark::State& state) {
    Image<T> src, dst;
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, dst.data(), dst.step, size); });
}
// So few pixels that the call and the ends of rows count.
template <class T, int channels, auto function> void small(benchmark::State& state) {
    // The images keep their default size, so the 8 short rows still lie a full image step apart.
    Image<T> a(channels), b(channels), dst(channels);
    // Both registrations have rows of 15 x 4 = 60 bytes, which vectors of 8, 16 or 32 bytes cannot
    // fill evenly.
    for (auto _ : state) function(a.data(), a.step, b.data(), b.step, dst.data(), dst.step, {15, 8});
}
BENCHMARK(images<uint8_t, 1, kroiAnd_8u_C1R>)->Name("And_8u_C1R");
BENCHMARK(images<uint8_t, 4, kroiXor_8u_AC4R>)->Name("Xor_8u_AC4R");
BENCHMARK(constant<uint8_t, 3, kroiOrC_8u_C3R>)->Name("OrC_8u_C3R");
BENCHMARK(constant<uint16_t, 4, kroiXorC_16u_AC4R>)->Name("XorC_16u_AC4R");
BENCHMARK(image<uint8_t, kroiNot_8u_C1R>)->Name("Not_8u_C1R");
BENCHMARK(image<int16_t, kroiComplement_16s_C1R>)->Name("Complement_16s_C1R");
BENCHMARK(small<int32_t, 1, kroiAnd_32s_C1R>)->Name("And_32s_C1R of 15 x 8");
BENCHMARK(small<uint8_t, 4, kroiXor_8u_AC4R>)->Name("Xor_8u_AC4R of 15 x 8");
