/*
 * Measures adaptive thresholding with a box and with a Gaussian mask, for several square masks.
 * The benchmark argument is the mask's side. The Gaussian form needs its spec initialised with the
 * same size and mask before the first call, while the box form takes the mask directly.
 */
#include <kro/adaptive_threshold.h>

#include "support/relative.h"

using namespace bench;

template <bool isGauss> void threshold(benchmark::State& state) {
    const Size2D mask = {int(state.range(0)), int(state.range(0))};
    Image<uint8_t> src, dst;
    int specSize = 0, bufferSize = 0;
    kroiThresholdAdaptiveGaussGetBufferSize(size, mask, DataType8u, 1, &specSize, &bufferSize);
    std::vector<uint8_t> memory(specSize), buffer(bufferSize);
    auto* const spec = (ThresholdAdaptiveGaussSpec*)memory.data();
    kroiThresholdAdaptiveGaussInit(size, mask, DataType8u, 1, spec, 0);
    relativeToCopy(state, src.bytes, [&] {
        // A plain if is enough: both calls compile for either value of isGauss.
        if (isGauss)
            kroiThresholdAdaptiveGauss_8u_C1R(src.data(), src.step, dst.data(), dst.step, size, 2, 255, 0,
                                              BorderReplicate, 0, spec, buffer.data());
        else
            kroiThresholdAdaptiveBox_8u_C1R(src.data(), src.step, dst.data(), dst.step, size, mask, 2, 255, 0,
                                            BorderReplicate, 0, buffer.data());
    });
}
BENCHMARK(threshold<false>)->Name("ThresholdAdaptiveBox_8u_C1R")->Arg(3)->Arg(11)->Arg(31);
BENCHMARK(threshold<true>)->Name("ThresholdAdaptiveGauss_8u_C1R")->Arg(3)->Arg(5)->Arg(11)->Arg(31);
