#include <kro/arithmetic.h>

#include "support/relative.h"

using namespace bench;

template <class T, auto function, int channels> void dotProduct(benchmark::State& state) {
    Image<T> src1(channels), src2(channels);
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
