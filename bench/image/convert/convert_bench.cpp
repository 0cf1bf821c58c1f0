/*
 * Times conversions, scalings and channel swaps by registering them at run time instead of with
 * the BENCHMARK macro. One template, `measure`, takes its pixel types and extra parameters from
 * the signature of the function it is given. The two functions on one-bit images have another
 * order of parameters and are registered by hand.
 */
#include <kro/convert.h>

#include "support/relative.h"

using namespace bench;

// `More` is deduced from the function pointer alone. type_identity_t keeps the trailing values out
// of deduction, so a literal 2 converts to the parameter's own type; otherwise it would deduce int
// and clash with, say, a double.
template <class From, class To, class... More>
void measure(const char* name, StatusCode (*function)(const From*, int, To*, int, Size2D, More...), int channels,
             std::type_identity_t<More>... more) {
    // The lambda runs long after `measure` has returned, hence the capture by value. A pointer
    // among `more` is copied only as a pointer, so what it points to must outlive the
    // registration, as the static `reversed` does.
    benchmark::RegisterBenchmark(name, [=](benchmark::State& state) {
        Image<From> src(channels);
        Image<To> dst(channels);
        relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, dst.data(), dst.step, size, more...); });
    });
}

// Swaps channels 0 and 2 and leaves 1 and 3 in place. Three-channel functions are given the same
// array of four.
static const int reversed[] = {2, 1, 0, 3};

// Initialising this variable is what runs the registrations, since plain calls cannot stand at
// namespace scope.
static const bool registered = [] {
    measure("Convert_8u32f_C1R", kroiConvert_8u32f_C1R, 1);
    measure("Convert_8u16s_C1R", kroiConvert_8u16s_C1R, 1);
    measure("Convert_16s8u_C1R", kroiConvert_16s8u_C1R, 1);
    measure("Convert_16u32f_C1R", kroiConvert_16u32f_C1R, 1);
    measure("Convert_32s8u_C1R", kroiConvert_32s8u_C1R, 1);
    measure("Convert_32s32f_C1R", kroiConvert_32s32f_C1R, 1);
    measure("Convert_8u32f_AC4R", kroiConvert_8u32f_AC4R, 4);
    measure("Convert_32f8u_C1R", kroiConvert_32f8u_C1R, 1, RoundNear);
    measure("Convert_32f8u_C1R financial", kroiConvert_32f8u_C1R, 1, RoundFinancial);
    measure("Convert_32f16s_C1R", kroiConvert_32f16s_C1R, 1, RoundNear);
    measure("Convert_32f8u_C1RSfs", kroiConvert_32f8u_C1RSfs, 1, RoundNear, 1);
    measure("Convert_64f8u_C1RSfs", kroiConvert_64f8u_C1RSfs, 1, RoundNear, 0);
    measure("Convert_32s16s_C1RSfs", kroiConvert_32s16s_C1RSfs, 1, RoundNear, 4);
    measure("ScaleC_8u32f_C1R", kroiScaleC_8u32f_C1R, 1, 1.5, 2, HintFast);
    // The divisor has to be 255.0, as 1 / 255 in integers is 0. A source value of 255 then maps to
    // 1.
    measure("ScaleC_8u32f_C1R to 0..1", kroiScaleC_8u32f_C1R, 1, 1 / 255.0, 0, HintFast);
    measure("ScaleC_8u32f_C1R any constants", kroiScaleC_8u32f_C1R, 1, 0.73, -7.1, HintFast);
    measure("ScaleC_8u_C1R", kroiScaleC_8u_C1R, 1, 1.5, 2, HintFast);
    measure("ScaleC_8u_C1R any constants", kroiScaleC_8u_C1R, 1, 0.73, -7.1, HintFast);
    measure("ScaleC_8u_C1R accurate", kroiScaleC_8u_C1R, 1, 0.73, -7.1, HintAccurate);
    measure("ScaleC_32f8u_C1R", kroiScaleC_32f8u_C1R, 1, 1.5, 2, HintFast);
    measure("ScaleC_16s_C1R", kroiScaleC_16s_C1R, 1, 1.5, 2, HintFast);
    measure("ScaleC_32f_C1R", kroiScaleC_32f_C1R, 1, 1.5, 2, HintFast);
    measure("Scale_16u8u_C1R", kroiScale_16u8u_C1R, 1, HintFast);
    measure("Scale_8u16u_C1R", kroiScale_8u16u_C1R, 1);
    measure("Scale_32f8u_C1R", kroiScale_32f8u_C1R, 1, 1, 2);
    measure("SwapChannels_8u_C3R", kroiSwapChannels_8u_C3R, 3, reversed);
    measure("SwapChannels_8u_C4R", kroiSwapChannels_8u_C4R, 4, reversed);
    measure("SwapChannels_8u_AC4R", kroiSwapChannels_8u_AC4R, 4, reversed);
    measure("SwapChannels_16u_C3R", kroiSwapChannels_16u_C3R, 3, reversed);
    measure("SwapChannels_32f_C3R", kroiSwapChannels_32f_C3R, 3, reversed);
    // `measure` expects `size` right after the destination step, but here a 3 comes between them,
    // and in BinToGray one follows the source step.
    benchmark::RegisterBenchmark("GrayToBin_8u1u_C1R", [](benchmark::State& state) {
        Image<uint8_t> src, dst;
        relativeToCopy(state, src.bytes,
                       [&] { kroiGrayToBin_8u1u_C1R(src.data(), src.step, dst.data(), dst.step, 3, size, 100); });
    });
    benchmark::RegisterBenchmark("BinToGray_1u8u_C1R", [](benchmark::State& state) {
        Image<uint8_t> src, dst;
        relativeToCopy(state, src.bytes,
                       [&] { kroiBinToGray_1u8u_C1R(src.data(), src.step, 3, dst.data(), dst.step, size, 0, 255); });
    });
    return true;
}();
