/*
 * Times affine warps about the image's centre for several pixel types, interpolations, borders and
 * motions, relative to a copy of the source. The motion picks the image size, angle, scale and
 * number of rows per call. From these come the coefficients, then the record, then the work
 * buffer, and just the warping calls are timed. The macros at the end paste the function's name
 * together and put motion and border into the label.
 */
#include <kro/warp.h>

#include <cmath>

#include "support/relative.h"

using namespace bench;

// The values index degrees and scales in warp, so a new motion needs an entry at the same place in
// both arrays. The names also appear in the benchmark labels.
enum Motion { turn, turnSteeply, turnSquare, enlarge, enlargeInStrips, shrink, halve };

// About the image's centre: by 15 or 80 degrees, or to 1.3, 0.7 or 0.5 times the size. A strip has 16 rows. Steep turns
// are of an image whose rows cross so many others that some advance together. So is the quarter turn of a square image,
// whose rows lie a power of two apart.
template <class T, int type, auto function, int channels, int interpolation, Motion motion, int border>
void warp(benchmark::State& state) {
    // Hides the common size within this function, which is why the last case has to spell out
    // bench::size.
    const Size2D size = motion == turnSteeply  ? Size2D{4800, 4800}
                        : motion == turnSquare ? Size2D{2048, 2048}
                                               : bench::size;
    const double degrees[] = {15, 80, 90, 0, 0, 0, 0}, scales[] = {1, 1, 1, 1.3, 1.3, 0.7, 0.5};
    const double angle = degrees[motion] * M_PI / 180, scale = scales[motion];
    // The centre is found by integer division, so an odd width or height rounds down before it
    // becomes a double.
    const double c = scale * std::cos(angle), s = scale * std::sin(angle), x = size.width / 2, y = size.height / 2;
    // The offsets map the centre to itself plus a quarter pixel in x and y. For the square turn c
    // is about 0 and s is 1, so (0, 0) goes to about (0.25, 2048.25). The quarter keeps that turn
    // from landing on whole pixels, where there would be nothing to interpolate. The four zeros in
    // values are the border's colour, enough for four channels.
    const double coeffs[2][3] = {{c, s, x - c * x - s * y + 0.25}, {-s, c, y + s * x - c * y + 0.25}}, values[4] = {};
    int specBytes = 0, initBytes = 0, bufferBytes = 0;
    kroiWarpAffineGetSize(size, size, type, coeffs, interpolation, WarpForward, border, &specBytes, &initBytes);
    std::vector<uint8_t> memory(specBytes), initBuffer(initBytes);
    WarpSpec* const spec = (WarpSpec*)memory.data();
    // Cubic needs two more parameters and init memory, so it has a call of its own. The other two
    // share a signature, which lets one pointer stand for either.
    if (interpolation == InterCubicBC) {
        kroiWarpAffineCubicInit(size, size, type, coeffs, WarpForward, channels, 0, 0.5, border, values, 0, spec,
                                initBuffer.data());
    } else {
        const auto init = interpolation == InterNearest ? kroiWarpAffineNearestInit : kroiWarpAffineLinearInit;
        init(size, size, type, coeffs, WarpForward, channels, border, values, 0, spec);
    }
    // Needs the initialised record, so it can't move up to the other size query.
    kroiWarpGetBufferSize(spec, size, &bufferBytes);
    std::vector<uint8_t> buffer(bufferBytes);
    Image<T> src(channels, size), dst(channels, size);
    // Without strips the loop below runs once and covers the whole image.
    const int rows = motion == enlargeInStrips ? 16 : size.height;
    relativeToCopy(state, src.bytes, [&] {
        // The destination pointer and the offset {0, y} must advance together, because the offset
        // tells the function which part of the whole image the pointer stands for. The last strip
        // may be shorter: 1080 rows make 67 strips of 16 and one of 8. This y hides the centre's y
        // above.
        for (int y = 0; y < size.height; y += rows)
            function(src.data(), src.step, dst.at(0, y), dst.step, {0, y},
                     {size.width, std::min(rows, size.height - y)}, spec, buffer.data());
    });
}

// WARP(Linear, 8u, uint8_t, 1, InterLinear, turn, Constant) runs kroiWarpAffineLinear_8u_C1R under
// the label WarpAffineLinear_8u_C1R/turn/Constant.
#define WARP(name, t, T, channels, interpolation, motion, border)                                                \
    BENCHMARK(warp<T, DataType##t, kroiWarpAffine##name##_##t##_C##channels##R, channels, interpolation, motion, \
                   Border##border>)                                                                              \
        ->Name("WarpAffine" #name "_" #t "_C" #channels "R/" #motion "/" #border)
#define NEAREST(t, T, channels, motion, border) WARP(Nearest, t, T, channels, InterNearest, motion, border)
#define LINEAR(t, T, channels, motion, border) WARP(Linear, t, T, channels, InterLinear, motion, border)
#define CUBIC(t, T, channels, motion, border) WARP(Cubic, t, T, channels, InterCubicBC, motion, border)

NEAREST(8u, uint8_t, 1, turn, Constant);
NEAREST(8u, uint8_t, 1, turn, Replicate);
NEAREST(8u, uint8_t, 3, turn, Constant);
NEAREST(32f, float, 1, turn, Constant);
LINEAR(8u, uint8_t, 1, turn, Constant);
LINEAR(8u, uint8_t, 1, turn, Replicate);
LINEAR(8u, uint8_t, 3, turn, Constant);
LINEAR(8u, uint8_t, 3, turn, Replicate);
LINEAR(8u, uint8_t, 4, turn, Constant);
LINEAR(16u, uint16_t, 1, turn, Constant);
LINEAR(16s, int16_t, 3, turn, Constant);
LINEAR(32f, float, 1, turn, Constant);
LINEAR(32f, float, 1, turn, Replicate);
LINEAR(32f, float, 3, turn, Constant);
LINEAR(64f, double, 1, turn, Constant);
CUBIC(8u, uint8_t, 1, turn, Constant);
CUBIC(8u, uint8_t, 3, turn, Constant);
CUBIC(8u, uint8_t, 3, turn, Replicate);
CUBIC(8u, uint8_t, 4, turn, Constant);
CUBIC(32f, float, 1, turn, Constant);
CUBIC(32f, float, 1, turn, Replicate);
CUBIC(64f, double, 1, turn, Constant);
LINEAR(8u, uint8_t, 1, turnSteeply, Constant);
NEAREST(8u, uint8_t, 1, turnSquare, Constant);
NEAREST(32f, float, 1, turnSquare, Constant);
LINEAR(16u, uint16_t, 1, turnSquare, Constant);
LINEAR(32f, float, 1, turnSquare, Constant);
CUBIC(32f, float, 1, turnSquare, Constant);
NEAREST(8u, uint8_t, 1, enlarge, Constant);
LINEAR(8u, uint8_t, 1, enlarge, Constant);
LINEAR(8u, uint8_t, 1, shrink, Constant);
LINEAR(8u, uint8_t, 1, shrink, Replicate);
LINEAR(8u, uint8_t, 3, enlarge, Constant);
LINEAR(32f, float, 1, enlarge, Constant);
CUBIC(8u, uint8_t, 3, enlarge, Constant);
CUBIC(32f, float, 1, enlarge, Constant);
CUBIC(32f, float, 1, shrink, Constant);
CUBIC(32f, float, 1, shrink, Replicate);
CUBIC(8u, uint8_t, 3, shrink, Replicate);
CUBIC(8u, uint8_t, 4, enlarge, Constant);
// Differs from the benchmark above just in the strips, so the two together show what splitting the
// work costs.
CUBIC(8u, uint8_t, 4, enlargeInStrips, Constant);
CUBIC(8u, uint8_t, 4, halve, Constant);
CUBIC(64f, double, 1, enlarge, Constant);
