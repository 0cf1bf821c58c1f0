/*
 * Times alpha composition, premultiplication and colour keys, relative to a copy of one image.
 * withImages allocates the images and hands their pointers to a lambda that puts them in the order
 * the function wants. The composition mode arrives as the benchmark's argument, except in the two
 * opaque cases, which fix it to plain over. Those show the common situation of a background
 * without transparency.
 */
#include <kro/composition.h>

#include "support/relative.h"

using namespace bench;

// Three images, and the time of call(src1, src2, dst, step) in copies of one of them.
template <class T, class Call> void withImages(benchmark::State& state, int channels, Call call) {
    // The three images have the same type, channels and size, so the step of dst is passed on for
    // all of them.
    Image<T> src1(channels), src2(channels), dst(channels);
    relativeToCopy(state, dst.bytes, [&] { call(src1.data(), src2.data(), dst.data(), dst.step); });
}

template <class T, auto function, int channels> void compose(benchmark::State& state) {
    withImages<T>(state, channels, [&](T* src1, T* src2, T* dst, int step) {
        // range(0) is the mode that COMPOSE registers through Arg.
        function(src1, step, src2, step, dst, step, size, AlphaType(state.range(0)));
    });
}
template <class T, auto function, int channels> void composeConstant(benchmark::State& state) {
    withImages<T>(state, channels, [&](T* src1, T* src2, T* dst, int step) {
        // 100 and 200 are the constant alphas of the first and second image, used because these
        // formats have no alpha channel here.
        function(src1, step, 100, src2, step, 200, dst, step, size, AlphaType(state.range(0)));
    });
}
// The form is the template to use, compose or composeConstant. Each line registers three runs, one
// for each mode.
#define COMPOSE(form, name, T, channels) \
    BENCHMARK(form<T, kroi##name, channels>)->Name(#name)->Arg(AlphaOver)->Arg(AlphaXor)->Arg(AlphaOverPremul)
COMPOSE(compose, AlphaComp_8u_AC4R, uint8_t, 4);
COMPOSE(compose, AlphaComp_16u_AC4R, uint16_t, 4);
COMPOSE(compose, AlphaComp_16s_AC4R, int16_t, 4);
COMPOSE(compose, AlphaComp_32s_AC4R, int32_t, 4);
COMPOSE(compose, AlphaComp_32u_AC4R, uint32_t, 4);
COMPOSE(compose, AlphaComp_32f_AC4R, float, 4);
COMPOSE(composeConstant, AlphaCompC_8u_C3R, uint8_t, 3);
COMPOSE(composeConstant, AlphaCompC_16u_C1R, uint16_t, 1);
COMPOSE(composeConstant, AlphaCompC_32f_C1R, float, 1);

// The usual case of plain over: nothing shines through the background.
void overOpaque(benchmark::State& state) {
    // The images are made here rather than by withImages, because the second has to be changed
    // before timing starts.
    Image<uint8_t> first(4), second(4), dst(4);
    // Alpha is the last of four bytes, so bytes 3, 7, 11 and so on become 255. The colours stay as
    // they were.
    for (size_t i = 3; i < second.pixels.size(); i += 4) second.pixels[i] = 255;
    relativeToCopy(state, dst.bytes, [&] {
        kroiAlphaComp_8u_AC4R(first.data(), first.step, second.data(), second.step, dst.data(), dst.step, size,
                              AlphaOver);
    });
}
BENCHMARK(overOpaque)->Name("AlphaComp_8u_AC4R/opaque");
void crossFade(benchmark::State& state) {
    withImages<uint8_t>(state, 3, [](uint8_t* src1, uint8_t* src2, uint8_t* dst, int step) {
        // With the second alpha at its maximum of 255, over mixes the images with weights 100/255
        // and 155/255, which add up to 1.
        kroiAlphaCompC_8u_C3R(src1, step, 100, src2, step, 255, dst, step, size, AlphaOver);
    });
}
BENCHMARK(crossFade)->Name("AlphaCompC_8u_C3R/opaque");

template <class T, auto function> void premultiply(benchmark::State& state) {
    // The second image is not needed, so its parameter has no name.
    withImages<T>(state, 4, [](T* src, T*, T* dst, int step) { function(src, step, dst, step, size); });
}
BENCHMARK(premultiply<uint8_t, kroiAlphaPremul_8u_AC4R>)->Name("AlphaPremul_8u_AC4R");
BENCHMARK(premultiply<uint16_t, kroiAlphaPremul_16u_AC4R>)->Name("AlphaPremul_16u_AC4R");

template <auto function, int channels> void colourKey(benchmark::State& state) {
    // Four entries, enough for either channel count. The function with three channels gets the
    // same array.
    const uint8_t key[] = {1, 2, 3, 4};
    withImages<uint8_t>(state, channels, [&](uint8_t* src1, uint8_t* src2, uint8_t* dst, int step) {
        function(src1, step, src2, step, dst, step, size, key);
    });
}
BENCHMARK(colourKey<kroiCompColorKey_8u_C3R, 3>)->Name("CompColorKey_8u_C3R");
BENCHMARK(colourKey<kroiCompColorKey_8u_C4R, 4>)->Name("CompColorKey_8u_C4R");
