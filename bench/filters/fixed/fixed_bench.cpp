/*
 * Measures filters with fixed kernels: Sobel, Scharr, Roberts, Laplace, sharpening and high-pass.
 * They share one signature, so add can register any of them at run time under a name, with one
 * argument per mask. The calls to add run while the program's static objects are initialised,
 * before main; the images and the buffer are created later, when a benchmark runs.
 */
#include <kro/fixed_filters.h>

#include "support/relative.h"

using namespace bench;

// A function type, not a pointer. add deduces From, To and Value from the function passed to it.
template <class From, class To, class Value>
using Filter = StatusCode(const From*, int, To*, int, Size2D, MaskSize, unsigned, Value, uint8_t*);

// What differs from a plain run. Callers name just the members they change, as in {.channels = 3}.
struct Form {
    int channels = 1;
    Size2D region = size;
    bool inPlace = false;
};

// A benchmark for each mask.
template <class From, class To, class Value>
void add(const char* name, Filter<From, To, Value>* filter, std::initializer_list<MaskSize> masks, Form form = {}) {
    // Captures by value, since the benchmark runs long after add has returned and its parameters
    // are gone.
    const auto run = [=](benchmark::State& state) {
        Image<From> src(form.channels);
        Image<To> dst(form.channels);
        int bytes = 0;  // the largest buffer of all
        kroiFilterLaplaceBorderGetBufferSize(size, Mask5x5, DataType32f, DataType32f, 4, &bytes);
        std::vector<uint8_t> buffer(bytes);
        // In-place runs are registered for filters whose From and To are the same type, so the
        // steps of both images agree too. The cast lets the other combinations compile.
        To* const to = form.inPlace ? (To*)src.data() : dst.data();
        relativeToCopy(state, size_t(form.region.width) * form.region.height * form.channels * sizeof(From), [&] {
            // Value() is zero for a scalar border and null for a pointer. The mask comes back from
            // the integer stored by Arg below.
            filter(src.data(), src.step, to, dst.step, form.region, MaskSize(state.range(0)), BorderReplicate, Value(),
                   buffer.data());
        });
    };
    auto* const added = benchmark::RegisterBenchmark(name, run);
    for (const MaskSize mask : masks) added->Arg(mask);
}

// The variable exists to have an initialiser: the lambda is called on the spot and registers
// everything.
static const bool areAdded = [] {
    // auto makes these initializer lists of MaskSize, which several calls can share. add reads
    // them before it returns.
    const auto small = {Mask3x3}, both = {Mask3x3, Mask5x5};
    add("SobelVert_8u16s", kroiFilterSobelVertBorder_8u16s_C1R, both);
    add("SobelHoriz_8u16s", kroiFilterSobelHorizBorder_8u16s_C1R, both);
    add("ScharrVert_8u16s", kroiFilterScharrVertMaskBorder_8u16s_C1R, small);
    add("ScharrHoriz_8u16s", kroiFilterScharrHorizMaskBorder_8u16s_C1R, small);
    add("RobertsUp_8u16s", kroiFilterRobertsUpBorder_8u16s_C1R, small);
    // Small regions are compared with a copy of their own bytes, not of the whole image.
    add("SobelVert_8u16s_64x64", kroiFilterSobelVertBorder_8u16s_C1R, both, {.region = {64, 64}});
    add("SobelVert_8u16s_128x128", kroiFilterSobelVertBorder_8u16s_C1R, both, {.region = {128, 128}});
    add("SobelVert_16s", kroiFilterSobelVertBorder_16s_C1R, both);
    add("SobelVert_16s_inPlace", kroiFilterSobelVertBorder_16s_C1R, both, {.inPlace = true});
    add("SobelVert_32f", kroiFilterSobelVertBorder_32f_C1R, both);
    add("SobelHoriz_32f", kroiFilterSobelHorizBorder_32f_C1R, both);
    add("ScharrVert_32f", kroiFilterScharrVertMaskBorder_32f_C1R, small);
    add("ScharrHoriz_32f", kroiFilterScharrHorizMaskBorder_32f_C1R, small);
    add("SobelVert_32f_inPlace", kroiFilterSobelVertBorder_32f_C1R, both, {.inPlace = true});
    add("SobelVert_32f_64x64", kroiFilterSobelVertBorder_32f_C1R, both, {.region = {64, 64}});

    add("Laplace_8u_C1", kroiFilterLaplaceBorder_8u_C1R, both);
    add("Laplace_8u_C3", kroiFilterLaplaceBorder_8u_C3R, both, {.channels = 3});
    add("Laplace_8u_AC4", kroiFilterLaplaceBorder_8u_AC4R, both, {.channels = 4});
    add("Laplace_16s_C1", kroiFilterLaplaceBorder_16s_C1R, both);
    add("Laplace_16s_C3", kroiFilterLaplaceBorder_16s_C3R, both, {.channels = 3});
    add("Laplace_32f_C1", kroiFilterLaplaceBorder_32f_C1R, both);
    add("Laplace_32f_C3", kroiFilterLaplaceBorder_32f_C3R, both, {.channels = 3});
    add("Sharpen_8u_C1", kroiFilterSharpenBorder_8u_C1R, small);
    add("Sharpen_8u_C3", kroiFilterSharpenBorder_8u_C3R, small, {.channels = 3});
    add("Hipass_8u_C1", kroiFilterHipassBorder_8u_C1R, {Mask5x5});
    add("Hipass_32f_C1", kroiFilterHipassBorder_32f_C1R, {Mask5x5});
    add("Hipass_32f_C4", kroiFilterHipassBorder_32f_C4R, {Mask5x5}, {.channels = 4});
    return true;
}();
