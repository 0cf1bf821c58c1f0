// Times next to a yardstick: absolute ones mean little on shared machines, so each benchmark also reports how many
// times longer it takes than copying the source image's bytes, measured turn by turn in the same run.
#pragma once

#include <benchmark/benchmark.h>
#include <kro/types.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstring>
#include <random>
#include <vector>

#include "frame/image.h"

namespace bench {

using q6::dataTypeOf;

inline constexpr Size2D size = {1280, 720};

// An image of bench::size with random content; floats lie between 1 and 2.
template <class T> struct Image {
    explicit Image(int channels = 1)
        : step(size.width * channels * int(sizeof(T))), pixels(size_t(size.width) * size.height * channels) {
        std::mt19937 random(1);
        for (T& pixel : pixels) pixel = std::is_floating_point_v<T> ? T(1 + random() % 65536 / 65536.0) : T(random());
    }
    T* data() { return pixels.data(); }
    int step;
    std::vector<T> pixels;
};

// Runs call() under the benchmark and reports "copies": its time over the time of copying `bytes`.
template <class Call> void relativeToCopy(benchmark::State& state, size_t bytes, Call call) {
    using Clock = std::chrono::steady_clock;
    std::vector<char> from(bytes, 1), to(bytes, 2);
    const auto time = [](auto run) {
        const auto start = Clock::now();
        for (int i = 0; i < 4; ++i) run();
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    double copied = 1e9, called = 1e9;
    for (int turn = 0; turn < 25; ++turn) {
        copied = std::min(copied, time([&] {
                              std::memcpy(to.data(), from.data(), bytes);
                              benchmark::ClobberMemory();
                          }));
        called = std::min(called, time([&] {
                              call();
                              benchmark::ClobberMemory();
                          }));
    }
    for (auto _ : state) call();
    state.counters["copies"] = called / copied;
}

}  // namespace bench
