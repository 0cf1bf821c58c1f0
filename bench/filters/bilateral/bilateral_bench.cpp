/*
 * Measures bilateral filters in two families, one given a radius (disc) and one given a side
 * (square), over several pixel types and channel counts. Both ask for the sizes of spec and
 * buffer, initialise the spec in place and then hand the filter call to relativeToCopy. The planar
 * form goes through onPlanes, which gives it the signature of the interleaved filters so that
 * square can run it unchanged.
 */
#include <kro/bilateral.h>

#include "support/relative.h"

using namespace bench;

// Most differences of random pixels have some weight.
template <class T> constexpr float variance = std::is_floating_point_v<T> ? 0.1f : 2500;

template <class T, auto filter, int channels> void disc(benchmark::State& state) {
    const int radius = int(state.range(0));
    Image<T> src(channels), dst(channels);
    int specSize = 0, bufferSize = 0;
    kroiFilterBilateralBorderGetBufferSize(FilterBilateralGauss, size, radius, dataTypeOf<T>, channels, NormL1,
                                           &specSize, &bufferSize);
    std::vector<uint8_t> memory(specSize), buffer(bufferSize);
    // The spec lives in the bytes of memory, which must outlast the filter calls.
    auto* const spec = (FilterBilateralBorderSpec*)memory.data();
    // A variance of 2500 is a deviation of 50 levels, one of 0.1 about 0.32.
    kroiFilterBilateralBorderInit(FilterBilateralGauss, size, radius, dataTypeOf<T>, channels, NormL1, variance<T>, 9,
                                  spec);
    relativeToCopy(state, src.bytes, [&] {
        filter(src.data(), src.step, dst.data(), dst.step, size, BorderReplicate, nullptr, spec, buffer.data());
    });
}
// The form is just turned into a string for the name, so it need not be an identifier. The other
// arguments are those of the template, commas included.
#define DISC(form, ...) BENCHMARK(disc<__VA_ARGS__>)->Name("FilterBilateralBorder_" #form)
DISC(8u_C1R, uint8_t, kroiFilterBilateralBorder_8u_C1R, 1)->Arg(1)->Arg(2)->Arg(4);
DISC(8u_C3R, uint8_t, kroiFilterBilateralBorder_8u_C3R, 3)->Arg(2)->Arg(4);
DISC(32f_C1R, float, kroiFilterBilateralBorder_32f_C1R, 1)->Arg(2)->Arg(4);
DISC(32f_C3R, float, kroiFilterBilateralBorder_32f_C3R, 3)->Arg(2);

template <class T, auto filter, int channels, NormType norm = NormL1> void square(benchmark::State& state) {
    // A side, not a radius: 5 here spans as many pixels as a radius of 2 in disc.
    const int side = int(state.range(0));
    Image<T> src(channels), dst(channels);
    int specSize = 0, bufferSize = 0;
    kroiFilterBilateralGetBufferSize(FilterBilateralGauss, size, side, dataTypeOf<T>, channels, norm, &specSize,
                                     &bufferSize);
    std::vector<uint8_t> memory(specSize), buffer(bufferSize);
    auto* const spec = (FilterBilateralSpec*)memory.data();
    kroiFilterBilateralInit(FilterBilateralGauss, size, side, dataTypeOf<T>, channels, norm, variance<T>, 9, spec);
    relativeToCopy(state, src.bytes, [&] {
        filter(src.data(), src.step, dst.data(), dst.step, size, BorderReplicate, nullptr, spec, buffer.data());
    });
}

// The thirds of an image's memory as its planes.
template <class T, auto filter>
StatusCode onPlanes(const T* src, int srcStep, T* dst, int, Size2D size, unsigned border, const T* values,
                    const FilterBilateralSpec* spec, uint8_t* buffer) {
    // A row of three interleaved channels is cut into one row of each plane. With bytes and a
    // srcStep of 5760, width and step are both 1920. The destination's step goes unused, as source
    // and destination have the same type, channels and size here. Offsets between planes count
    // elements, steps count bytes.
    const int width = srcStep / 3 / int(sizeof(T)), step = width * int(sizeof(T)), steps[] = {step, step, step};
    const int64_t plane = int64_t(width) * size.height;
    const T* const from[] = {src, src + plane, src + 2 * plane};
    T* const to[] = {dst, dst + plane, dst + 2 * plane};
    return filter(from, steps, to, steps, size, border, values, spec, buffer);
}
#define SQUARE(form, ...) BENCHMARK(square<__VA_ARGS__>)->Name("FilterBilateral_" #form)
SQUARE(8u_C1R, uint8_t, kroiFilterBilateral_8u_C1R, 1)->Arg(5)->Arg(9);
SQUARE(8u_C3R, uint8_t, kroiFilterBilateral_8u_C3R, 3)->Arg(5)->Arg(9)->Arg(15);
SQUARE(8u_P3R, uint8_t, (onPlanes<uint8_t, kroiFilterBilateral_8u_P3R>), 3)->Arg(5)->Arg(9)->Arg(15);
// For a single channel the L1 and L2 norms of a difference are equal, so the two are compared on
// three channels.
SQUARE(8u_C3R_L2, uint8_t, kroiFilterBilateral_8u_C3R, 3, NormL2)->Arg(5);
SQUARE(32f_C1R, float, kroiFilterBilateral_32f_C1R, 1)->Arg(5);
SQUARE(64f_C1R, double, kroiFilterBilateral_64f_C1R, 1)->Arg(3);
