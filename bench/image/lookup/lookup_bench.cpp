/*
 * Times lookups through a curve of levels and through a palette. `curve` makes a table, asks for
 * the size of a spec, allocates and initialises it, and only then measures, so the preparation is
 * not in the figures. Both templates read run-time arguments from the state, so a registration has
 * to supply them.
 */
#include <kro/lookup.h>

#include <cmath>

#include "support/relative.h"

using namespace bench;

// A curve over all values of the source. The arguments are the interpolation and the number of levels.
template <class T, DataType type, auto init, auto function, ChannelCode code> void curve(benchmark::State& state) {
    using Number = std::conditional_t<type == DataType32f, float, int32_t>;
    const auto interpolation = InterpolationType(state.range(0));
    // This relies on the codes of C1, C3 and C4 being their channel counts; the cap at 4 covers
    // AC4.
    const int count = int(state.range(1)), channels = std::min<int>(code, 4);
    const double first = type == DataType32f ? 1 : 0, span = type == DataType32f ? 1 : std::pow(256, sizeof(T));
    std::vector<Number> levels, values;
    for (int k = 0; k < count; ++k) {
        // `count` must be at least 2, or this divides by zero. With 17 levels, uint8_t gets 0, 16,
        // ... 256 and float gets 1, 1.0625, ... 2. The top level lies one past the largest integer
        // pixel, which is why Number is wider than T.
        levels.push_back(Number(first + span * k / (count - 1)));
        // Dividing by `count` and not count - 1 keeps the last value below `span`: for 17 levels
        // of uint8_t it is 256 * sqrt(16 / 17), cut to 248.
        values.push_back(Number(span * std::sqrt(k / double(count))));
    }
    // Every channel shares one curve, and four pointers serve any layout.
    const Number* const allLevels[] = {levels.data(), levels.data(), levels.data(), levels.data()};
    const Number* const allValues[] = {values.data(), values.data(), values.data(), values.data()};
    const int counts[] = {count, count, count, count};
    int bytes = 0;
    kroiLUT_GetSize(interpolation, type, code, size, counts, &bytes);
    std::vector<uint8_t> spec(bytes);
    init(interpolation, code, size, allValues, allLevels, counts, (LutSpec*)spec.data());
    Image<T> src(channels), dst(channels);
    relativeToCopy(state, src.bytes,
                   [&] { function(src.data(), src.step, dst.data(), dst.step, size, (LutSpec*)spec.data()); });
}
// The macro ends without a semicolon so that more ->Args can follow, each adding a run.
#define CURVE(T, type, layout)                                                                               \
    BENCHMARK(curve<T, DataType##type, kroiLUT_Init_##type, kroiLUT_##type##_##layout##R, Channels##layout>) \
        ->Name("LUT_" #type "_" #layout)                                                                     \
        ->Args({InterLinear, 17})
CURVE(uint8_t, 8u, C1);
CURVE(uint8_t, 8u, C3);
CURVE(uint8_t, 8u, C4);
CURVE(uint8_t, 8u, AC4);
CURVE(uint16_t, 16u, C1);
CURVE(uint16_t, 16u, C3);
CURVE(float, 32f, C1)
    ->Args({InterNearest, 17})
    ->Args({InterCubicBC, 17})
    ->Args({InterLinear, 48})
    ->Args({InterLinear, 256})
    ->Args({InterLinear, 1024});
CURVE(float, 32f, C3);
CURVE(float, 32f, AC4);

// The argument is the number of bits.
template <class From, class To, auto function, int perPixel = 1> void palette(benchmark::State& state) {
    Image<From> src;
    // The table is an image used as a flat array. An index of n bits reaches 2^n entries, so 12
    // bits need 4096.
    Image<To> dst(perPixel), table;
    relativeToCopy(state, src.bytes, [&] {
        function(src.data(), src.step, dst.data(), dst.step, size, table.data(), int(state.range(0)));
    });
}
BENCHMARK(palette<uint8_t, uint8_t, kroiLUTPalette_8u_C1R>)->Name("LUTPalette_8u_C1R")->Arg(4)->Arg(7);
BENCHMARK(palette<uint8_t, uint8_t, kroiLUTPalette_8u24u_C1R, 3>)->Name("LUTPalette_8u24u_C1R")->Arg(8);
BENCHMARK(palette<uint8_t, uint32_t, kroiLUTPalette_8u32u_C1R>)->Name("LUTPalette_8u32u_C1R")->Arg(8);
BENCHMARK(palette<uint16_t, uint8_t, kroiLUTPalette_16u8u_C1R>)->Name("LUTPalette_16u8u_C1R")->Arg(12);
