/*
 * Registers a benchmark family for each listed Fourier or cosine transform and times it next to
 * copying the source. The ADD lines run while statics are initialised, and add() stores a closure
 * that does the work later. When a size is run, the closure has prepare() query three memory
 * sizes, allocate, and fill the specification, and only then times the transform. The type of the
 * init function picks the overload of prepare().
 */
#include <kro/transforms.h>

#include <bit>

#include "support/relative.h"

using namespace bench;

namespace {

// The query writes the three sizes, allocate() turns them into memory, and init fills spec; in
// another order init would get empty vectors.
struct Blocks {
    int specSize = 0, initSize = 0, bufferSize = 0;
    std::vector<uint8_t> spec, scratch, buffer;

    void allocate() {
        spec.resize(specSize);
        scratch.resize(initSize);
        buffer.resize(bufferSize);
    }
};

template <class Spec>
void prepare(Blocks& blocks, auto query, StatusCode (*init)(int, int, int, HintAlgorithm, Spec*, uint8_t*),
             Size2D size) {
    // The trailing zeros are the logarithm only for powers of two: 256 gives 8, but 1280 = 5 * 256
    // gives 8 as well. So the FFT lines list no other sizes.
    const int orderX = std::countr_zero(unsigned(size.width)), orderY = std::countr_zero(unsigned(size.height));
    query(orderX, orderY, DivInvByN, HintNone, &blocks.specSize, &blocks.initSize, &blocks.bufferSize);
    blocks.allocate();
    init(orderX, orderY, DivInvByN, HintNone, (Spec*)blocks.spec.data(), blocks.scratch.data());
}
template <class Spec>
void prepare(Blocks& blocks, auto query, StatusCode (*init)(Size2D, int, HintAlgorithm, Spec*, uint8_t*), Size2D size) {
    query(size, DivInvByN, HintNone, &blocks.specSize, &blocks.initSize, &blocks.bufferSize);
    blocks.allocate();
    init(size, DivInvByN, HintNone, (Spec*)blocks.spec.data(), blocks.scratch.data());
}
void prepare(Blocks& blocks, auto query, decltype(kroiDCTFwdInit_32f) init, Size2D size) {
    query(size, &blocks.specSize, &blocks.initSize, &blocks.bufferSize);
    blocks.allocate();
    init((DctSpec2D_32f*)blocks.spec.data(), size, blocks.scratch.data());
}

template <class T, class Spec>
void add(const char* name, auto query, auto init,
         StatusCode (*transform)(const T*, int, T*, int, const Spec*, uint8_t*), int channels,
         std::initializer_list<Size2D> sizes) {
    // Captures copies, since add() has returned by the time this runs.
    const auto measure = [=](benchmark::State& state) {
        const Size2D size = {int(state.range(0)), int(state.range(1))};
        Blocks blocks;
        prepare(blocks, query, init, size);
        // A complex element counts as two floats, so its image gets 2 * channels channels of float
        // values.
        constexpr int floats = sizeof(T) / sizeof(float);
        Image<float> src(floats * channels, size), dst(floats * channels, size);
        relativeToCopy(state, src.bytes, [&] {
            transform((const T*)src.data(), src.step, (T*)dst.data(), dst.step, (const Spec*)blocks.spec.data(),
                      blocks.buffer.data());
        });
    };
    auto* const family = benchmark::RegisterBenchmark(name, measure);
    for (const Size2D size : sizes) family->Args({size.width, size.height});
}

// With FFT and R_32f this names kroiFFTGetSize_R_32f and kroiFFTInit_R_32f. The commas in the list
// of sizes split it into several macro arguments, which __VA_ARGS__ joins again.
#define ADD(family, kind, function, ...) \
    add(#function, kroi##family##GetSize_##kind, kroi##family##Init_##kind, kroi##function, __VA_ARGS__)

const bool areAdded = [] {
    ADD(FFT, R_32f, FFTFwd_RToPack_32f_C1R, 1, {{16, 16}, {32, 32}, {64, 64}, {256, 256}, {1024, 1024}});
    ADD(FFT, R_32f, FFTInv_PackToR_32f_C1R, 1, {{256, 256}, {1024, 1024}});
    ADD(FFT, R_32f, FFTFwd_RToPack_32f_C3R, 3, {{256, 256}});
    ADD(FFT, R_32f, FFTFwd_RToPack_32f_C4R, 4, {{256, 256}});
    ADD(FFT, C_32fc, FFTFwd_CToC_32fc_C1R, 1, {{256, 256}, {1024, 1024}});
    ADD(DFT, R_32f, DFTFwd_RToPack_32f_C1R, 1,
        {{12, 12}, {1280, 720}, {1279, 720}, {1021, 720}, {1024, 750}, {750, 450}, {375, 375}, {596, 68}});
    ADD(DFT, R_32f, DFTFwd_RToPack_32f_C1R, 1, {{500, 1}, {1, 500}});
    ADD(DFT, R_32f, DFTInv_PackToR_32f_C1R, 1, {{1280, 720}, {375, 375}});
    ADD(DFT, C_32fc, DFTFwd_CToC_32fc_C1R, 1, {{640, 480}, {47, 47}, {1, 500}});
    ADD(DCTFwd, 32f, DCTFwd_32f_C1R, 1, {{12, 12}, {16, 16}, {24, 24}, {31, 31}, {375, 375}, {512, 512}, {640, 480}});
    ADD(DCTInv, 32f, DCTInv_32f_C1R, 1, {{512, 512}});
    ADD(DCTFwd, 32f, DCTFwd_32f_AC4R, 4, {{256, 256}});
    return true;
}();

}  // namespace
