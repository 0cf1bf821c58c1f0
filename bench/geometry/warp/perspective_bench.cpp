/*
 * Times perspective warps with one fixed slanted view, relative to a copy of the source. The
 * record is sized and filled from the coefficients, the work buffer is sized from the record, and
 * then a single timed call fills the whole destination. Interpolation, pixel type, channels and
 * border come in as template arguments, which the macros at the end also turn into function names
 * and labels.
 */
#include <kro/perspective.h>

#include "support/relative.h"

using namespace bench;

// A page seen at a slant, which covers nine tenths of the destination.
template <class T, int type, auto function, int channels, int interpolation, int border>
void warp(benchmark::State& state) {
    // Relates the width in use to the 1280 for which the coefficients are written.
    const double scale = size.width / 1280.0, values[4] = {};
    // Shifts grow with the image and the perspective terms shrink, so the view stays the same at
    // another size of the same proportions. At 1280 x 720 the corner (1280, 720) has the divisor 1
    // + 0.128 + 0.0576 = 1.1856 and goes to about (1219, 649).
    const double coeffs[3][3] = {
        {1.1, 0.08, -20.25 * scale}, {-0.03, 1.08, 30.25 * scale}, {1e-4 / scale, 8e-5 / scale, 1}};
    // The source region is given as unbounded, so it sets no limit of its own within the image.
    const Rect2D all = kroiWarpGetRectInfinite();
    int specBytes = 0, initBytes = 0, bufferBytes = 0;
    kroiWarpPerspectiveGetSize(size, all, size, type, coeffs, interpolation, WarpForward, border, &specBytes,
                               &initBytes);
    std::vector<uint8_t> memory(specBytes), initBuffer(initBytes);
    WarpSpec* const spec = (WarpSpec*)memory.data();
    // Cubic takes two extra parameters and init memory. Nearest and linear have one signature, so
    // a pointer can choose between them.
    if (interpolation == InterCubicBC) {
        kroiWarpPerspectiveCubicInit(size, all, size, type, coeffs, WarpForward, channels, 0, 0.5, border, values, 0,
                                     spec, initBuffer.data());
    } else {
        const auto init =
            interpolation == InterNearest ? kroiWarpPerspectiveNearestInit : kroiWarpPerspectiveLinearInit;
        init(size, all, size, type, coeffs, WarpForward, channels, border, values, 0, spec);
    }
    // Must follow the init call, as it reads the record.
    kroiWarpGetBufferSize(spec, size, &bufferBytes);
    std::vector<uint8_t> buffer(bufferBytes);
    Image<T> src(channels), dst(channels);
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), src.step, dst.data(), dst.step, {0, 0}, size, spec, buffer.data());
    });
}

// The border is pasted into its constant and also ends the label, as in
// WarpPerspectiveLinear_8u_C1R/Constant.
#define WARP(name, t, T, channels, interpolation, border)                                                     \
    BENCHMARK(warp<T, DataType##t, kroiWarpPerspective##name##_##t##_C##channels##R, channels, interpolation, \
                   Border##border>)                                                                           \
        ->Name("WarpPerspective" #name "_" #t "_C" #channels "R/" #border)
#define NEAREST(t, T, channels, border) WARP(Nearest, t, T, channels, InterNearest, border)
#define LINEAR(t, T, channels, border) WARP(Linear, t, T, channels, InterLinear, border)
#define CUBIC(t, T, channels, border) WARP(Cubic, t, T, channels, InterCubicBC, border)

NEAREST(8u, uint8_t, 1, Constant);
NEAREST(8u, uint8_t, 1, Replicate);
NEAREST(8u, uint8_t, 3, Constant);
LINEAR(8u, uint8_t, 1, Constant);
LINEAR(8u, uint8_t, 1, Replicate);
LINEAR(8u, uint8_t, 3, Constant);
LINEAR(8u, uint8_t, 3, Replicate);
LINEAR(8u, uint8_t, 4, Constant);
// The one benchmark here whose border is Untouched.
LINEAR(16s, int16_t, 1, Untouched);
LINEAR(32f, float, 1, Constant);
LINEAR(32f, float, 1, Replicate);
CUBIC(8u, uint8_t, 1, Constant);
CUBIC(8u, uint8_t, 1, Replicate);
CUBIC(8u, uint8_t, 3, Constant);
CUBIC(32f, float, 1, Constant);
