/*
 * Times image resizing by super-sampling and by antialiased linear or Lanczos filters, measured
 * against a copy of the source. Setup has a fixed order: ask for the record and init sizes, fill
 * the record, then ask the filled record for the work buffer's size. In resize this happens before
 * the timed call, while lanczosRecord times the filling itself. The macros build function names
 * from type and channels and register them with their sizes.
 */
#include <kro/resize_smooth.h>

#include "support/relative.h"

using namespace bench;

// The arguments are the widths and heights of source and destination. A radius of 0 is super-sampling.
template <class T, int channels, int radius, auto function> void resize(benchmark::State& state) {
    const Size2D from = {int(state.range(0)), int(state.range(1))}, to = {int(state.range(2)), int(state.range(3))};
    Image<T> src(channels, from), dst(channels, to);
    // Any radius other than 0 and 1 means Lanczos, so 3 gives a Lanczos filter of radius 3.
    constexpr int interpolation = radius == 0 ? InterSuper : radius == 1 ? InterLinear : InterLanczos;
    int specBytes = 0, initBytes = 0, bufferBytes = 0;
    kroiResizeGetSize_8u(from, to, interpolation, radius, &specBytes, &initBytes);
    std::vector<uint8_t> record(specBytes), init(initBytes);
    // The record lives in the vector's bytes, so the vector must outlast every call that takes
    // spec.
    ResizeSpec* const spec = (ResizeSpec*)record.data();
    if (radius == 0) kroiResizeSuperInit_8u(from, to, spec);
    else if (radius == 1) kroiResizeAntialiasingLinearInit(from, to, spec, init.data());
    else kroiResizeAntialiasingLanczosInit(from, to, radius, spec, init.data());
    // This reads the record, so it has to follow the init call above.
    kroiResizeGetBufferSize_8u(spec, to, channels, &bufferBytes);
    std::vector<uint8_t> buffer(bufferBytes);
    // The pack carries the border arguments, which the super-sampling functions don't have.
    const auto call = [&](auto... border) {
        function(src.data(), src.step, dst.data(), dst.step, {0, 0}, to, border..., spec, buffer.data());
    };
    relativeToCopy(state, src.bytes, [&] {
        // The choice must be made at compile time, since function accepts just one of the two
        // argument lists.
        if constexpr (radius == 0) call();
        else call(BorderReplicate, nullptr);
    });
}

// The record alone.
void lanczosRecord(benchmark::State& state) {
    const Size2D from = {int(state.range(0)), int(state.range(1))}, to = {int(state.range(2)), int(state.range(3))};
    int specBytes = 0, initBytes = 0;
    kroiResizeGetSize_8u(from, to, InterLanczos, 1, &specBytes, &initBytes);
    std::vector<uint8_t> record(specBytes), init(initBytes);
    // No pixels are touched here. The yardstick is a copy of one byte per source pixel, 307200
    // bytes for 640 x 480.
    relativeToCopy(state, size_t(from.width) * from.height,
                   [&] { kroiResizeAntialiasingLanczosInit(from, to, 3, (ResizeSpec*)record.data(), init.data()); });
}
BENCHMARK(lanczosRecord)
    ->Name("ResizeAntialiasingLanczosInit")
    ->Args({640, 480, 320, 240})
    ->Args({size.width, size.height, 854, 480});

// Ends without a semicolon so that callers can chain further sizes.
#define RESIZE(name, T, channels, radius, label)                              \
    BENCHMARK(resize<T, channels, radius, kroiResize##name##_C##channels##R>) \
        ->Name("Resize" #name "_C" #channels "R" label)                       \
        ->Args({size.width, size.height, 854, 480})                           \
        ->Args({size.width, size.height, 499, 281})                           \
        ->Args({size.width, size.height, 160, 90})
#define SUPER(type, T, channels)                    \
    RESIZE(Super_##type, T, channels, 0, "")        \
        ->Args({size.width, size.height, 640, 360}) \
        ->Args({size.width, size.height, 320, 180}) \
        ->Args({size.width, size.height, 256, 144}) \
        ->Args({size.width, size.height, 960, 540}) \
        ->Args({1920, 1080, 1280, 720})
// The first benchmark is closed here and the second by the caller's semicolon. 1920 x 1080 to 16 x
// 9 shrinks 120 times each way.
#define ANTIALIASING(type, T, channels)                                                \
    RESIZE(Antialiasing_##type, T, channels, 1, "/Linear")->Args({1920, 1080, 16, 9}); \
    RESIZE(Antialiasing_##type, T, channels, 3, "/Lanczos")->Args({1920, 1080, 16, 9})

SUPER(8u, uint8_t, 1);
SUPER(8u, uint8_t, 3);
SUPER(8u, uint8_t, 4);
SUPER(16u, uint16_t, 1);
SUPER(32f, float, 1);
ANTIALIASING(8u, uint8_t, 1);
ANTIALIASING(8u, uint8_t, 3);
ANTIALIASING(8u, uint8_t, 4);
ANTIALIASING(32f, float, 1);
