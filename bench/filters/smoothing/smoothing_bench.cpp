/*
 * Measures the least-squares smoothing filter with four iterations per call, once for each of two
 * types. The spec is initialised once and then reused by the calls.
 */
#include <kro/least_squares.h>

#include "support/relative.h"

using namespace bench;

template <FilterILSType type> void fourIterations(benchmark::State& state) {
    Image<uint8_t> src, dst;
    int specSize = 0, initSize = 0, bufferSize = 0;
    kroiFilterILSGetBufferSize(type, size, DataType8u, 1, &specSize, &initSize, &bufferSize);
    // One buffer serves both the initialisation and the filter, which never overlap, so it takes
    // the larger size.
    std::vector<uint8_t> memory(specSize), buffer(std::max(initSize, bufferSize));
    auto* const spec = (FilterILSSpec*)memory.data();
    kroiFilterILSInit(type, size, DataType8u, 1, spec, buffer.data(), 1, 0.0001, 0.8, 0.1);
    relativeToCopy(state, src.bytes, [&] {
        kroiFilterILS_8u_C1R(src.data(), src.step, dst.data(), dst.step, size, 4, spec, buffer.data());
    });
}
BENCHMARK(fourIterations<FilterILSNorm>)->Name("FilterILS_8u_C1R/Norm");
BENCHMARK(fourIterations<FilterILSWelsch>)->Name("FilterILS_8u_C1R/Welsch");
