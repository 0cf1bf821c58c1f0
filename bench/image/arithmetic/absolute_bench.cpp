/*
 * Times the absolute value of 16-bit signed and float images with one channel, relative to a copy
 * of the source.
 */
#include <kro/arithmetic.h>

#include "support/relative.h"

using namespace bench;

template <class T, auto function> void absolute(benchmark::State& state) {
    Image<T> src, dst;
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, dst.data(), dst.step, size); });
}
BENCHMARK(absolute<int16_t, kroiAbs_16s_C1R>)->Name("Abs_16s_C1R");
BENCHMARK(absolute<float, kroiAbs_32f_C1R>)->Name("Abs_32f_C1R");
