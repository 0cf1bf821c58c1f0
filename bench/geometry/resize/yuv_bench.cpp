// The arguments are the destination's width and height.
#include <kro/resize_yuv.h>

#include "support/relative.h"

using namespace bench;

// No lobes: super-sampling.
template <int lobes> void planar(benchmark::State& state) {
    const Size2D to = {int(state.range(0)), int(state.range(1))};
    // The chroma rows are as wide as the luma rows but half as many, so images of full height have
    // room to spare.
    Image<uint8_t> luma, chroma, toLuma(1, to), toChroma(1, to);  // chroma fills the upper half
    int specBytes = 0, initBytes = 0, bufferBytes = 0;
    kroiResizeYUV420GetSize(size, to, lobes ? InterLanczos : InterSuper, 0, &specBytes, &initBytes);
    std::vector<uint8_t> record(specBytes), init(initBytes);
    ResizeYuv420Spec* const spec = (ResizeYuv420Spec*)record.data();
    // An ordinary if will do, as both calls compile whatever lobes is. Super-sampling takes no
    // init memory.
    if (lobes) kroiResizeYUV420LanczosInit(size, to, lobes, spec, init.data());
    else kroiResizeYUV420SuperInit(size, to, spec);
    // The size depends on the filled record, so the init call comes first.
    kroiResizeYUV420GetBufferSize(spec, to, &bufferBytes);
    std::vector<uint8_t> buffer(bufferBytes);
    // Takes the function as an argument, so each use below brings its own matching border
    // arguments, or none.
    const auto call = [&](auto function, auto... border) {
        function(luma.data(), luma.step, chroma.data(), chroma.step, toLuma.data(), toLuma.step, toChroma.data(),
                 toChroma.step, {0, 0}, to, border..., spec, buffer.data());
    };
    // Luma has one byte per pixel and chroma half as much: 1280 x 720 pixels make 921600 + 460800
    // = 1382400 bytes.
    relativeToCopy(state, luma.bytes * 3 / 2, [&] {
        if (lobes) call(kroiResizeYUV420Lanczos_8u_P2R, BorderReplicate, nullptr);
        else call(kroiResizeYUV420Super_8u_P2R);
    });
}
BENCHMARK(planar<0>)->Name("ResizeYUV420Super_8u_P2R")->Args({640, 360})->Args({854, 480})->Args({960, 540});
BENCHMARK(planar<2>)->Name("ResizeYUV420Lanczos_8u_P2R/2")->Args({854, 480})->Args({1920, 1080});
BENCHMARK(planar<3>)->Name("ResizeYUV420Lanczos_8u_P2R/3")->Args({854, 480})->Args({1920, 1080});

template <int interpolation> void packedRegion(benchmark::State& state) {
    const Size2D to = {int(state.range(0)), int(state.range(1))};
    const Rect2D region = {0, 0, size.width, size.height};
    // Two channels, as packed 4:2:2 has a luma byte and one of the two chroma bytes per pixel.
    Image<uint8_t> src(2), dst(2, to);
    int bytes = 0;
    kroiResizeYCbCr422GetBufSize(region, to, interpolation, &bytes);
    std::vector<uint8_t> buffer(bytes);
    // There is no record to prepare, so apart from the buffer's allocation the whole job is timed.
    relativeToCopy(state, src.bytes, [&] {
        kroiResizeYCbCr422_8u_C2R(src.data(), size, src.step, region, dst.data(), dst.step, to, interpolation,
                                  buffer.data());
    });
}
// The name serves both as the end of the interpolation constant and as the label.
#define REGION(name) \
    BENCHMARK(packedRegion<Inter##name>)->Name("ResizeYCbCr422_8u_C2R/" #name)->Args({854, 480})->Args({1920, 1080})
REGION(Nearest);
REGION(Linear);
REGION(Cubic);
REGION(Lanczos);
