/*
 * Times bilinear warps, which carry a rectangle to a quadrangle, relative to a copy of the source.
 * byCoefficients first derives coefficients from a quad, then uses them for both the buffer size
 * and the timed call, forward or back. byQuads passes a source and a destination quad directly and
 * has no coefficients. The quads are written for one image size and scaled to the one in use.
 */
#include <kro/bilinear_warp.h>
#include <kro/warp_coefficients.h>

#include "support/relative.h"

using namespace bench;

// The corners in an image of 1280 x 720.
struct Quad {
    // Expects exactly four points: a fifth would be written past the array, and with fewer the
    // rest stays unset.
    Quad(std::initializer_list<Point2D> points) {
        for (int i = 0; const Point2D point : points) {
            // In an image of 1920 x 1080, the point (1270, 30) becomes (1905, 45).
            corners[i][0] = point.x * size.width / 1280.0;
            corners[i++][1] = point.y * size.height / 720.0;
        }
    }
    double corners[4][2];
};
const Rect2D whole = {0, 0, size.width, size.height};
const Quad general = {{20, 10}, {1270, 30}, {1250, 715}, {5, 690}};
const Quad another = {{5, 25}, {1260, 5}, {1275, 700}, {30, 715}};
// A parallelogram: opposite corners add up to (1279, 723) both ways, so the map from a rectangle
// is affine. Two of its corners lie outside the image, at x = 1299 and x = -20.
const Quad affine = {{20, 4}, {1299, 36}, {1259, 719}, {-20, 687}};

// The quad is a template argument by reference, so it must be an object of static storage, like
// those above.
template <class T, auto function, int channels, int direction, int interpolation, auto& quad>
void byCoefficients(benchmark::State& state) {
    double coeffs[2][4];
    int bytes = 0;
    kroiGetBilinearTransform(whole, quad.corners, coeffs);
    // The direction is used just here and must agree with function, which has its own direction
    // built in.
    kroiWarpBilinearGetBufferSize(size, whole, whole, direction, coeffs, interpolation, &bytes);
    std::vector<uint8_t> buffer(bytes);
    Image<T> src(channels), dst(channels);
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), size, src.step, whole, dst.data(), dst.step, whole, coeffs, interpolation, buffer.data());
    });
}

void byQuads(benchmark::State& state) {
    int bytes = 0;
    // Takes the same quads and interpolation as the timed call, since the buffer is meant for that
    // very warp.
    kroiWarpBilinearQuadGetBufferSize(size, whole, another.corners, whole, general.corners, InterLinear, &bytes);
    std::vector<uint8_t> buffer(bytes);
    Image<uint8_t> src, dst;
    relativeToCopy(state, src.bytes, [&] {
        kroiWarpBilinearQuad_8u_C1R(src.data(), size, src.step, whole, another.corners, dst.data(), dst.step, whole,
                                    general.corners, InterLinear, buffer.data());
    });
}
BENCHMARK(byQuads)->Name("WarpBilinearQuad_8u_C1R/Linear");

#define WARP(name, direction, t, T, channels, method, quad)                                                   \
    BENCHMARK(byCoefficients<T, kroi##name##_##t##_C##channels##R, channels, direction, Inter##method, quad>) \
        ->Name(#name "_" #t "_C" #channels "R/" #method "/" #quad)
// The variadic part supplies type, channels, method and quad, so these two differ in function and
// direction alone.
#define FORWARD(...) WARP(WarpBilinear, WarpForward, __VA_ARGS__)
#define BACK(...) WARP(WarpBilinearBack, WarpBackward, __VA_ARGS__)

FORWARD(8u, uint8_t, 1, Nearest, general);
FORWARD(8u, uint8_t, 1, Linear, general);
FORWARD(8u, uint8_t, 3, Linear, general);
FORWARD(32f, float, 1, Linear, general);
FORWARD(8u, uint8_t, 1, Cubic, general);
// These three repeat general runs with the affine quad, so that the effect of the shape can be
// read off.
FORWARD(8u, uint8_t, 1, Nearest, affine);
FORWARD(8u, uint8_t, 1, Linear, affine);
FORWARD(8u, uint8_t, 3, Linear, affine);
BACK(8u, uint8_t, 1, Nearest, general);
BACK(8u, uint8_t, 1, Linear, general);
