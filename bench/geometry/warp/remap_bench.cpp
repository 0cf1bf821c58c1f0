/*
 * Times remapping, where a pair of maps gives the source position of each destination pixel,
 * relative to a copy of the source. The maps are filled before timing starts, so their cost isn't
 * counted. remap uses a smooth distortion that reads the source nearly in row order, and
 * turnSquare a quarter turn that reads it column by column.
 */
#include <kro/remap.h>

#include <cmath>

#include "support/relative.h"

using namespace bench;

// A mild lens distortion about the image's centre, with every position inside.
template <class T, auto function, int channels, int interpolation> void remap(benchmark::State& state) {
    using F = std::conditional_t<std::is_same_v<T, double>, double, float>;
    // Double images take double maps, and other pixel types float maps.
    Image<F> xMap, yMap;
    // Half the diagonal, so that the ratio below reaches 1 at the corner (0, 0) when width and
    // height are even.
    const double radius = std::hypot(size.width, size.height) / 2;
    for (int y = 0; y < size.height; ++y) {
        for (int x = 0; x < size.width; ++x) {
            const double dx = x - size.width / 2, dy = y - size.height / 2;
            // The scale grows from 0.9 at the centre to 0.99 at the farthest corner, which keeps
            // positions inside. At 1280 x 720 the pixel (0, 0) reads from (640 - 633.6, 360 -
            // 356.4) = (6.4, 3.6).
            const double scale = 0.9 + 0.09 * std::pow(std::hypot(dx, dy) / radius, 2);
            *xMap.at(x, y) = F(size.width / 2 + dx * scale);
            *yMap.at(x, y) = F(size.height / 2 + dy * scale);
        }
    }
    Image<T> src(channels), dst(channels);
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), size, src.step, {0, 0, size.width, size.height}, xMap.data(), xMap.step, yMap.data(),
                 yMap.step, dst.data(), dst.step, size, interpolation);
    });
}

// A quarter turn of a square image, whose rows lie a power of two apart.
template <class T, auto function, int interpolation> void turnSquare(benchmark::State& state) {
    constexpr int side = 2048;
    // Hides the common size, so the maps and images below must be given this one explicitly.
    constexpr Size2D size = {side, side};
    Image<float> xMap(1, size), yMap(1, size);
    // The pixel (0, 0) reads from (0, 2047) and (1, 0) from (0, 2046), so each step along a
    // destination row moves up one source row. The positions are whole numbers.
    for (int y = 0; y < side; ++y) {
        for (int x = 0; x < side; ++x) {
            *xMap.at(x, y) = float(y);
            *yMap.at(x, y) = float(side - 1 - x);
        }
    }
    Image<T> src(1, size), dst(1, size);
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), size, src.step, {0, 0, side, side}, xMap.data(), xMap.step, yMap.data(), yMap.step,
                 dst.data(), dst.step, size, interpolation);
    });
}

// Gives the combined flags a single name, since REMAP pastes Inter and the method into one word.
constexpr int InterSmoothLinear = InterLinear | InterSmoothEdge;

// Layout and channels are separate because AC4 names another function than C4, though both have
// four channels.
#define REMAP(t, T, layout, channels, method)                                 \
    BENCHMARK(remap<T, kroiRemap_##t##_##layout##R, channels, Inter##method>) \
        ->Name("Remap_" #t "_" #layout "R/" #method)

REMAP(8u, uint8_t, C1, 1, Nearest);
REMAP(8u, uint8_t, C3, 3, Nearest);
REMAP(8u, uint8_t, C1, 1, Linear);
REMAP(8u, uint8_t, C1, 1, SmoothLinear);
REMAP(8u, uint8_t, C3, 3, Linear);
REMAP(8u, uint8_t, C4, 4, Linear);
REMAP(8u, uint8_t, AC4, 4, Linear);
REMAP(16u, uint16_t, C1, 1, Linear);
REMAP(32f, float, C1, 1, Linear);
REMAP(32f, float, C3, 3, Linear);
REMAP(64f, double, C1, 1, Linear);
REMAP(8u, uint8_t, C1, 1, Cubic);
REMAP(8u, uint8_t, C3, 3, Cubic);
REMAP(32f, float, C1, 1, Cubic);
REMAP(8u, uint8_t, C1, 1, CubicBC);
REMAP(8u, uint8_t, C1, 1, Lanczos);
REMAP(64f, double, C1, 1, Lanczos);

#define TURN(t, T, method) \
    BENCHMARK(turnSquare<T, kroiRemap_##t##_C1R, Inter##method>)->Name("Remap_" #t "_C1R/" #method "/turnSquare")

TURN(8u, uint8_t, Nearest);
TURN(32f, float, Nearest);
TURN(32f, float, Linear);
