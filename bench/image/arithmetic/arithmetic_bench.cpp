/*
 * Times addition, subtraction, multiplication and division by constants, relative to a copy of the
 * destination. images takes two source images, constants one image and fixed values, and doubles a
 * factor of type double with a hint and a rounding mode. The integer scale factor is an optional
 * template argument, so that functions with and without one share the same code. small is the
 * exception: it reports plain time for tiny regions, where the cost of the call itself weighs
 * more.
 */
#include <kro/arithmetic.h>

#include "support/relative.h"

using namespace bench;

// The pack factor is empty for functions without a scale factor, and then adds nothing to the
// call.
template <class T, auto function, int channels, int... factor> void images(benchmark::State& state) {
    Image<T> src1(channels), src2(channels), dst(channels);
    relativeToCopy(state, dst.bytes, [&] {
        function(src1.data(), src1.step, src2.data(), src2.step, dst.data(), dst.step, size, factor...);
    });
}
template <class T, auto function, int channels, int... factor> void constants(benchmark::State& state) {
    Image<T> src(channels), dst(channels);
    // One value per channel, up to four. None is zero, so the same values also serve as divisors
    // for DivC.
    const T values[] = {3, 5, 7, 9};
    relativeToCopy(state, dst.bytes, [&] {
        // Functions with one channel take the value itself and the others a pointer to the values,
        // so the wrong call must not be compiled.
        if constexpr (channels == 1) function(src.data(), src.step, values[0], dst.data(), dst.step, size, factor...);
        else function(src.data(), src.step, values, dst.data(), dst.step, size, factor...);
    });
}
// Width and factor are template arguments, so the region has a fixed size. The images keep their
// full size and step, and just 8 rows of them are used.
template <auto function, int width, int... factor> void small(benchmark::State& state) {
    Image<uint8_t> src1, src2, dst;
    for (auto _ : state)
        function(src1.data(), src1.step, src2.data(), src2.step, dst.data(), dst.step, {width, 8}, factor...);
}
// __VA_OPT__ adds the comma only if a factor follows. The factor also ends the label, as in
// "Add_8u_C1RSfs 1".
#define IMAGES(name, T, channels, ...) \
    BENCHMARK(images<T, kroi##name, channels __VA_OPT__(, ) __VA_ARGS__>)->Name(#name " " #__VA_ARGS__)
#define CONSTANTS(name, T, channels, ...) \
    BENCHMARK(constants<T, kroi##name, channels __VA_OPT__(, ) __VA_ARGS__>)->Name(#name " " #__VA_ARGS__)
IMAGES(Add_8u_C1RSfs, uint8_t, 1, 0);
IMAGES(Add_8u_C1RSfs, uint8_t, 1, 1);
IMAGES(Add_8u_C1RSfs, uint8_t, 1, 2);
IMAGES(Add_8u_AC4RSfs, uint8_t, 4, 0);
IMAGES(Add_16s_C1RSfs, int16_t, 1, 0);
IMAGES(Add_16s_C1RSfs, int16_t, 1, 1);
IMAGES(Add_16u_C1RSfs, uint16_t, 1, 2);
IMAGES(Add_32f_C1R, float, 1);
IMAGES(Sub_8u_C1RSfs, uint8_t, 1, 0);
IMAGES(Sub_8u_C1RSfs, uint8_t, 1, 1);
IMAGES(Sub_16s_C1RSfs, int16_t, 1, 0);
IMAGES(Mul_8u_C1RSfs, uint8_t, 1, 0);
IMAGES(Mul_8u_C1RSfs, uint8_t, 1, 8);
IMAGES(Mul_16s_C1RSfs, int16_t, 1, 0);
IMAGES(Mul_16s_C1RSfs, int16_t, 1, 15);
IMAGES(Mul_16u_C1RSfs, uint16_t, 1, 0);
IMAGES(Mul_16u_C1RSfs, uint16_t, 1, 16);
IMAGES(Mul_32f_C1R, float, 1);
CONSTANTS(AddC_8u_C1RSfs, uint8_t, 1, 0);
CONSTANTS(AddC_8u_C3RSfs, uint8_t, 3, 0);
CONSTANTS(AddC_32f_C1R, float, 1);
CONSTANTS(MulC_8u_C1RSfs, uint8_t, 1, 0);
CONSTANTS(MulC_8u_C3RSfs, uint8_t, 3, 2);
CONSTANTS(MulC_16s_C1RSfs, int16_t, 1, 0);
CONSTANTS(MulC_32f_C1R, float, 1);
CONSTANTS(MulC_32f_C3R, float, 3);
IMAGES(Add_16s_AC4RSfs, int16_t, 4, 0);
IMAGES(Add_32f_AC4R, float, 4);
// The divisor is 3 here, and 3, 5 and 7 for the three channels below.
CONSTANTS(DivC_8u_C1RSfs, uint8_t, 1, 1);
CONSTANTS(DivC_16u_C3RSfs, uint16_t, 3, 0);
IMAGES(MulScale_8u_C1R, uint8_t, 1);
IMAGES(MulScale_16u_C1R, uint16_t, 1);
CONSTANTS(MulCScale_8u_C3R, uint8_t, 3);
template <class T, auto function, HintAlgorithm hint = HintFast, RoundMode roundMode = RoundNear>
void doubles(benchmark::State& state) {
    Image<T> src, dst;
    // Passed by address even for a single channel, so it needs to be a variable.
    const double constant = 0.3;
    relativeToCopy(state, dst.bytes,
                   [&] { function(src.data(), src.step, &constant, dst.data(), dst.step, size, hint, roundMode); });
}
// The same function under three settings: the defaults, the accurate hint, and financial rounding
// without a hint.
BENCHMARK(doubles<uint8_t, kroiMulC64f_8u_C1R>)->Name("MulC64f_8u_C1R");
BENCHMARK(doubles<uint8_t, kroiMulC64f_8u_C1R, HintAccurate>)->Name("MulC64f_8u_C1R accurate");
BENCHMARK(doubles<uint8_t, kroiMulC64f_8u_C1R, HintNone, RoundFinancial>)->Name("MulC64f_8u_C1R financial");
BENCHMARK(doubles<float, kroiMulC64f_32f_C1R>)->Name("MulC64f_32f_C1R");
BENCHMARK(doubles<float, kroiMulC64f_32f_C1R, HintAccurate>)->Name("MulC64f_32f_C1R accurate");
// 16 x 8 and 50 x 8 pixels. 50 is no multiple of 16, so a loop over blocks of 16 would leave 2
// pixels per row.
BENCHMARK(small<kroiAdd_8u_C1RSfs, 16, 0>);
BENCHMARK(small<kroiAdd_8u_C1RSfs, 50, 0>);
