// Times next to a yardstick: absolute ones mean little on shared machines, so each benchmark also reports how many
// times longer it takes than copying the source image's bytes, measured turn by turn in the same run.
#pragma once

#include <benchmark/benchmark.h>
#include <kro/memory.h>
#include <kro/types.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <random>
#include <span>
#include <vector>

#include "frame/image.h"

namespace bench {

using q6::dataTypeOf;

// Of most images. BENCH_SIZE=3840x2160 in the environment sets another.
inline const Size2D size = [] {
    Size2D size = {1280, 720};
    if (const char* const wanted = std::getenv("BENCH_SIZE")) std::sscanf(wanted, "%dx%d", &size.width, &size.height);
    return size;
}();

// Bytes that lie between the rows of images, as in parts of wider ones. BENCH_GAP=2048 in the environment sets them.
inline const int gap = [] {
    const char* const wanted = std::getenv("BENCH_GAP");
    return wanted ? std::atoi(wanted) : 0;
}();

// An image with random content, in memory as users have it: kroiMalloc pads the rows. Floats lie between 1 and 2.
template <class T> class Image {
    struct Free {
        void operator()(uint8_t* memory) const { kroiFree(memory); }
    };
    std::unique_ptr<uint8_t, Free> memory;
    int channels;

public:
    explicit Image(int channels = 1, Size2D size = bench::size)
        : channels(channels), bytes(sizeof(T) * channels * size.width * size.height) {
        memory.reset(kroiMalloc_8u_C1(size.width * channels * int(sizeof(T)) + gap, size.height, &step));
        pixels = {data(), size_t(step) / sizeof(T) * size.height};
        std::mt19937 random(1);
        for (T& pixel : pixels) pixel = std::is_floating_point_v<T> ? T(1 + random() % 65536 / 65536.0) : T(random());
    }
    T* data() const { return (T*)memory.get(); }
    T* at(int x, int y) const { return (T*)(memory.get() + int64_t(y) * step) + x * channels; }

    const size_t bytes;  // without those between the rows
    int step;
    std::span<T> pixels;  // all elements, with those between the rows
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
