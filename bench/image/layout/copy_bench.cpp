/*
 * Times plain copies, copies between interleaved and planar layouts, masked copies and fills. Each
 * kind has a template that allocates images for its layout and hands one call to relativeToCopy.
 * The macros below build the function and the benchmark name from the same token, so the two
 * cannot drift apart.
 */
#include <kro/copy.h>
#include <kro/mirror.h>

#include "support/relative.h"

using namespace bench;

template <class T> using Move = StatusCode (*)(const T*, int, T*, int, Size2D);

// `Move<T>` spells out the signature, so a function with other parameters is rejected at the
// registration. `from` and `to` are the channels allocated, and the byte count is the source's: a
// copy from 1 to 4 channels counts a quarter of what its destination holds.
template <class T, int from, int to, Move<T> function> void copy(benchmark::State& state) {
    Image<T> src(from), dst(to);
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, dst.data(), dst.step, size); });
}
// The semicolon is part of the macro, so the uses below have none.
#define COPY(T, from, to, name) BENCHMARK(copy<T, from, to, kroi##name>)->Name(#name);
COPY(uint8_t, 1, 1, Copy_8u_C1R)
COPY(uint8_t, 4, 4, Copy_8u_AC4R)
COPY(uint16_t, 4, 4, Copy_16u_AC4R)
COPY(float, 4, 4, Copy_32f_AC4R)
COPY(uint8_t, 3, 1, Copy_8u_C3C1R)
COPY(uint8_t, 4, 1, Copy_8u_C4C1R)
COPY(uint8_t, 1, 3, Copy_8u_C1C3R)
COPY(uint8_t, 1, 4, Copy_8u_C1C4R)
COPY(uint8_t, 3, 3, Copy_8u_C3CR)
COPY(uint8_t, 4, 4, Copy_8u_C4CR)
COPY(uint8_t, 3, 4, Copy_8u_C3AC4R)
COPY(uint8_t, 4, 3, Copy_8u_AC4C3R)
COPY(float, 3, 1, Copy_32f_C3C1R)
COPY(float, 1, 3, Copy_32f_C1C3R)
COPY(float, 4, 3, Copy_32f_AC4C3R)
COPY(float, 3, 4, Copy_32f_C3AC4R)
COPY(uint8_t, 1, 3, Dup_8u_C1C3R)
COPY(uint8_t, 1, 4, Dup_8u_C1C4R)

template <class T, int channels, auto function> void split(benchmark::State& state) {
    Image<T> src(channels), planes[channels];
    T* pointers[channels];
    // The planes are all of the default size, which is why the step of the first can stand for
    // every one. They must stay alive during the measurement, as the function sees only pointers.
    for (int c = 0; c < channels; ++c) pointers[c] = planes[c].data();
    relativeToCopy(state, src.bytes, [&] { function(src.data(), src.step, pointers, planes[0].step, size); });
}
template <class T, int channels, auto function> void join(benchmark::State& state) {
    Image<T> dst(channels), planes[channels];
    const T* pointers[channels];
    for (int c = 0; c < channels; ++c) pointers[c] = planes[c].data();
    // Here the interleaved image is the destination, and its bytes are counted, so that `split`
    // and `join` measure against the same amount.
    relativeToCopy(state, dst.bytes, [&] { function(pointers, planes[0].step, dst.data(), dst.step, size); });
}
BENCHMARK(split<uint8_t, 3, kroiCopy_8u_C3P3R>)->Name("Copy_8u_C3P3R");
BENCHMARK(split<uint8_t, 4, kroiCopy_8u_C4P4R>)->Name("Copy_8u_C4P4R");
BENCHMARK(split<float, 3, kroiCopy_32f_C3P3R>)->Name("Copy_32f_C3P3R");
BENCHMARK(join<uint8_t, 3, kroiCopy_8u_P3C3R>)->Name("Copy_8u_P3C3R");
BENCHMARK(join<uint8_t, 4, kroiCopy_8u_P4C4R>)->Name("Copy_8u_P4C4R");
BENCHMARK(join<float, 3, kroiCopy_32f_P3C3R>)->Name("Copy_32f_P3C3R");

// Masks select every pixel with even odds, or in runs.
template <class T, int channels, bool runs, auto function> void masked(benchmark::State& state) {
    Image<T> src(channels), dst(channels);
    Image<uint8_t> mask;
    // Values become 0 or 255. In runs, samples 0 to 99 give 0, 100 to 199 give 1 and so 255, and
    // 200 starts again with 0; runs carry on from one row into the next. Otherwise the lowest bit
    // decides: 6 gives 0 and 7 gives 255.
    for (size_t i = 0; i < mask.pixels.size(); ++i) mask.pixels[i] = (runs ? i / 100 : mask.pixels[i]) % 2 * 255;
    relativeToCopy(state, src.bytes,
                   [&] { function(src.data(), src.step, dst.data(), dst.step, size, mask.data(), mask.step); });
}
#define MASKED(T, channels, name)                                             \
    BENCHMARK(masked<T, channels, false, kroi##name>)->Name(#name "/random"); \
    BENCHMARK(masked<T, channels, true, kroi##name>)->Name(#name "/runs");
MASKED(uint8_t, 1, Copy_8u_C1MR)
MASKED(uint8_t, 3, Copy_8u_C3MR)
MASKED(uint8_t, 4, Copy_8u_AC4MR)
MASKED(uint16_t, 4, Copy_16u_C4MR)
MASKED(float, 1, Copy_32f_C1MR)
MASKED(float, 3, Copy_32f_C3MR)
MASKED(float, 4, Copy_32f_C4MR)

template <class T, int channels, auto function> void fill(benchmark::State& state) {
    Image<T> dst(channels);
    const T value[4] = {1, 2, 3, 4};
    relativeToCopy(state, dst.bytes, [&] {
        // The channel count cannot decide this: Set_8u_C3CR works on three channels but takes a
        // single value. So the test is whether the function accepts a T first, which one expecting
        // a pointer does not.
        constexpr bool oneValue = std::is_invocable_v<decltype(function), T, T*, int, Size2D>;
        if constexpr (oneValue) function(value[0], dst.data(), dst.step, size);
        else function(value, dst.data(), dst.step, size);
    });
}
BENCHMARK(fill<uint8_t, 1, kroiSet_8u_C1R>)->Name("Set_8u_C1R");
BENCHMARK(fill<uint8_t, 3, kroiSet_8u_C3R>)->Name("Set_8u_C3R");
BENCHMARK(fill<uint8_t, 4, kroiSet_8u_AC4R>)->Name("Set_8u_AC4R");
BENCHMARK(fill<uint8_t, 3, kroiSet_8u_C3CR>)->Name("Set_8u_C3CR");
BENCHMARK(fill<float, 1, kroiSet_32f_C1R>)->Name("Set_32f_C1R");
BENCHMARK(fill<float, 4, kroiSet_32f_C4R>)->Name("Set_32f_C4R");
BENCHMARK(fill<float, 4, kroiSet_32f_AC4R>)->Name("Set_32f_AC4R");
