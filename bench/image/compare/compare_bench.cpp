/*
 * Times the comparison and minimum functions on images of the shared `size`. The function under
 * test is a template argument, so each registration gets an instantiation that calls it directly.
 * The images are built first, and only the lambda handed to relativeToCopy, along with the byte
 * count of the first source, calls the library.
 */
#include <kro/compare.h>
#include <kro/statistics.h>

#include "support/relative.h"

using namespace bench;

// The mask has one channel whatever `channels` is. `condition` is just the last argument of the
// call, which lets CompareEqualEps put its 0 where the others have CmpGreater.
template <class T, int channels, auto function, auto condition = CmpGreater> void images(benchmark::State& state) {
    Image<T> a(channels), b(channels);
    Image<uint8_t> mask;
    relativeToCopy(state, a.bytes,
                   [&] { function(a.data(), a.step, b.data(), b.step, mask.data(), mask.step, size, condition); });
}
template <class T, int channels, auto function> void constant(benchmark::State& state) {
    Image<T> a(channels);
    Image<uint8_t> mask;
    const T values[] = {1, 1, 1, 1};
    relativeToCopy(state, a.bytes, [&] {
        // Single-channel functions take the constant by value, the others an array. Only `if
        // constexpr` works here, since the branch not taken would not compile for the given
        // function.
        if constexpr (channels == 1) function(a.data(), a.step, values[0], mask.data(), mask.step, size, CmpLessEq);
        else function(a.data(), a.step, values, mask.data(), mask.step, size, CmpLessEq);
    });
}
BENCHMARK(images<uint8_t, 1, kroiCompare_8u_C1R>)->Name("Compare_8u_C1R");
BENCHMARK(images<uint8_t, 3, kroiCompare_8u_C3R>)->Name("Compare_8u_C3R");
BENCHMARK(images<uint8_t, 4, kroiCompare_8u_C4R>)->Name("Compare_8u_C4R");
BENCHMARK(images<int16_t, 1, kroiCompare_16s_C1R>)->Name("Compare_16s_C1R");
BENCHMARK(images<float, 1, kroiCompare_32f_C1R>)->Name("Compare_32f_C1R");
BENCHMARK(images<float, 3, kroiCompare_32f_C3R>)->Name("Compare_32f_C3R");
BENCHMARK(images<float, 1, kroiCompareEqualEps_32f_C1R, 0>)->Name("CompareEqualEps_32f_C1R");
BENCHMARK(constant<uint8_t, 1, kroiCompareC_8u_C1R>)->Name("CompareC_8u_C1R");
BENCHMARK(constant<uint8_t, 3, kroiCompareC_8u_C3R>)->Name("CompareC_8u_C3R");
BENCHMARK(constant<uint16_t, 1, kroiCompareC_16u_C1R>)->Name("CompareC_16u_C1R");
BENCHMARK(constant<float, 1, kroiCompareC_32f_C1R>)->Name("CompareC_32f_C1R");
BENCHMARK(constant<float, 4, kroiCompareC_32f_C4R>)->Name("CompareC_32f_C4R");

void smaller(benchmark::State& state) {
    Image<uint8_t> a, b, dst;
    relativeToCopy(state, a.bytes,
                   [&] { kroiMinEvery_8u_C1R(a.data(), a.step, b.data(), b.step, dst.data(), dst.step, size); });
}
void smallerInPlace(benchmark::State& state) {
    Image<uint8_t> a, b;
    // With no separate destination the result lands in one of the operands, so later calls start
    // from what earlier ones left.
    relativeToCopy(state, a.bytes, [&] { kroiMinEvery_8u_C1IR(a.data(), a.step, b.data(), b.step, size); });
}
BENCHMARK(smaller)->Name("MinEvery_8u_C1R");
BENCHMARK(smallerInPlace)->Name("MinEvery_8u_C1IR");
