/*
 * Measures resizing to several destination sizes: whole images in resize, tile by tile in inTiles,
 * and a separate filter-based function in filter. The first two build a Record, which initialises
 * the spec for one pair of sizes and one interpolation, ask it for a work buffer, and pass it
 * wherever a spec is expected. Sizes, spec and buffer are settled before the lambda, so what is
 * compared with the copy is the resizing alone.
 */
#include <kro/resize.h>

#include "support/relative.h"

using namespace bench;

// Owns the memory of a resize spec and converts to a pointer to it. The pointer is valid as long
// as the Record lives.
class Record {
public:
    Record(InterpolationType interpolation, HintAlgorithm mode, Size2D to, bool hasDoubles = false) {
        int specBytes = 0, initBytes = 0;
        // Only doubles have a query and a linear initialiser of their own here. Specs for 16-bit
        // and 32-bit pixels come from the 8u functions too.
        const auto getSize = hasDoubles ? kroiResizeGetSize_64f : kroiResizeGetSize_8u;
        getSize(size, to, interpolation, 0, &specBytes, &initBytes);
        block.resize(specBytes);
        init.resize(initBytes);
        // Cubic and Lanczos initialisers also take the init memory, nearest and linear do not. Any
        // interpolation not named here ends up as linear.
        if (interpolation == InterNearest) kroiResizeNearestInit_8u(size, to, *this);
        else if (interpolation == InterCubicBC) kroiResizeCubicInit_8u(size, to, 0, 0.5f, *this, init.data());
        else if (interpolation == InterLanczos) kroiResizeLanczosInit_8u(size, to, 3, *this, init.data());
        else (hasDoubles ? kroiResizeLinearInit_64f : kroiResizeLinearInit_8u)(size, to, *this);
        // Comes after the initialiser, since it changes the spec that was just written.
        kroiResizeSetMode(mode, *this);
    }
    operator ResizeSpec*() { return (ResizeSpec*)block.data(); }

    // The size is for one tile, so a caller that works in small tiles can do with a smaller buffer
    // than one for the whole destination.
    std::vector<uint8_t> bufferFor(Size2D tile, int channels) {
        int bytes = 0;
        kroiResizeGetBufferSize_8u(*this, tile, channels, &bytes);
        return std::vector<uint8_t>(bytes);
    }

private:
    std::vector<uint8_t> block, init;
};

// The arguments are the destination's width and height.
template <class T, int channels, InterpolationType interpolation, HintAlgorithm mode, auto function>
void resize(benchmark::State& state) {
    const Size2D to = {int(state.range(0)), int(state.range(1))};
    Image<T> src(channels), dst(channels, to);
    // Eight bytes mean double here, the one such type that is registered.
    Record spec(interpolation, mode, to, sizeof(T) == 8);
    std::vector<uint8_t> buffer = spec.bufferFor(to, channels);
    // The copy has the source's bytes whatever the destination's size, so the sizes share one
    // yardstick.
    relativeToCopy(state, src.bytes, [&] {
        // Nearest functions take no border arguments. The choice must be constexpr, as the other
        // call would not compile.
        if constexpr (interpolation == InterNearest)
            function(src.data(), src.step, dst.data(), dst.step, {0, 0}, to, spec, buffer.data());
        else
            function(src.data(), src.step, dst.data(), dst.step, {0, 0}, to, BorderReplicate, nullptr, spec,
                     buffer.data());
    });
}

// Ends without a semicolon, so a use can chain further sizes, as Nearest_16u does. mode is both
// pasted after Hint and put in the name.
#define RESIZE(name, T, channels, interpolation, mode)                                           \
    BENCHMARK(resize<T, channels, interpolation, Hint##mode, kroiResize##name##_C##channels##R>) \
        ->Name("Resize" #name "_C" #channels "R/" #mode)                                         \
        ->Args({640, 360})                                                                       \
        ->Args({854, 480})                                                                       \
        ->Args({1920, 1080})                                                                     \
        ->Args({160, 90})
// Registers one, three and four channels. The interpolation and the mode pass through as the
// variable arguments.
#define LAYOUTS(name, T, ...)        \
    RESIZE(name, T, 1, __VA_ARGS__); \
    RESIZE(name, T, 3, __VA_ARGS__); \
    RESIZE(name, T, 4, __VA_ARGS__)

LAYOUTS(Nearest_8u, uint8_t, InterNearest, Accurate);
RESIZE(Nearest_16u, uint16_t, 1, InterNearest, Accurate)->Args({2560, 1440});
LAYOUTS(Nearest_32f, float, InterNearest, Accurate);
LAYOUTS(Linear_8u, uint8_t, InterLinear, Fast);
LAYOUTS(Linear_8u, uint8_t, InterLinear, Accurate);
LAYOUTS(Linear_16u, uint16_t, InterLinear, Accurate);
LAYOUTS(Linear_32f, float, InterLinear, Accurate);
RESIZE(Linear_64f, double, 1, InterLinear, Accurate);
LAYOUTS(Cubic_8u, uint8_t, InterCubicBC, Fast);
LAYOUTS(Cubic_8u, uint8_t, InterCubicBC, Accurate);
RESIZE(Cubic_16s, int16_t, 1, InterCubicBC, Accurate);
RESIZE(Cubic_32f, float, 1, InterCubicBC, Accurate);
LAYOUTS(Lanczos_8u, uint8_t, InterLanczos, Fast);
LAYOUTS(Lanczos_8u, uint8_t, InterLanczos, Accurate);
RESIZE(Lanczos_32f, float, 1, InterLanczos, Accurate);

// Some callers have only a few rows at a time, or want a tile. The arguments are the tiles' width and height.
template <int channels, InterpolationType interpolation, auto function> void inTiles(benchmark::State& state) {
    const Size2D to = {854, 480}, tile = {int(state.range(0)), int(state.range(1))};
    Image<uint8_t> src(channels), dst(channels, to);
    Record spec(interpolation, HintFast, to);
    std::vector<uint8_t> buffer = spec.bufferFor(tile, channels);
    relativeToCopy(state, src.bytes, [&] {
        // Walks the destination row of tiles by row of tiles. For 854x480, tiles of 854x8 take 60
        // calls and those of 64x64 take 14 * 8 = 112.
        Point2D at, from;
        for (at.y = 0; at.y < to.height; at.y += tile.height)
            for (at.x = 0; at.x < to.width; at.x += tile.width) {
                // The tile's place is known in the destination, and the spec turns it into the
                // matching place in the source. Both pointers must be moved there, and the
                // function still gets the destination offset.
                kroiResizeGetSrcOffset_8u(spec, at, &from);
                const uint8_t* const pSrc = src.at(from.x, from.y);
                uint8_t* const pDst = dst.at(at.x, at.y);
                if constexpr (interpolation == InterNearest)
                    function(pSrc, src.step, pDst, dst.step, at, tile, spec, buffer.data());
                else function(pSrc, src.step, pDst, dst.step, at, tile, BorderReplicate, nullptr, spec, buffer.data());
            }
    });
}
#define IN_TILES(name, channels, interpolation)                                       \
    BENCHMARK(inTiles<channels, interpolation, kroiResize##name##_8u_C##channels##R>) \
        ->Name("Resize" #name "_8u_C" #channels "R/Tiles")                            \
        ->Args({854, 1})                                                              \
        ->Args({854, 8})                                                              \
        ->Args({64, 64})
IN_TILES(Nearest, 1, InterNearest);
IN_TILES(Linear, 1, InterLinear);
IN_TILES(Linear, 3, InterLinear);
IN_TILES(Cubic, 1, InterCubicBC);
IN_TILES(Cubic, 3, InterCubicBC);
IN_TILES(Lanczos, 3, InterLanczos);

// This function has its own kind of spec and takes neither a work buffer nor a border, so it does
// without Record.
void filter(benchmark::State& state) {
    const Size2D to = {int(state.range(0)), int(state.range(1))};
    Image<uint8_t> src, dst(1, to);
    int bytes = 0;
    kroiResizeFilterGetSize_8u_C1R(size, to, ResizeFilterLanczos, &bytes);
    std::vector<uint8_t> record(bytes);
    ResizeFilterSpec* const spec = (ResizeFilterSpec*)record.data();
    kroiResizeFilterInit_8u_C1R(spec, size, to, ResizeFilterLanczos);
    relativeToCopy(state, src.bytes,
                   [&] { kroiResizeFilter_8u_C1R(src.data(), src.step, size, dst.data(), dst.step, to, spec); });
}
BENCHMARK(filter)
    ->Name("ResizeFilter_8u_C1R/Lanczos")
    ->Args({640, 360})
    ->Args({854, 480})
    ->Args({1920, 1080})
    ->Args({160, 90});
