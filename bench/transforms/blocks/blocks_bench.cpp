// A whole frame, block by block.
#include <kro/block_dct.h>

#include "support/relative.h"

using namespace bench;

// Calls transform(x, y, first element of the block among blocks).
template <class Source, class Transform> void frame(benchmark::State& state, Transform transform) {
    relativeToCopy(state, sizeof(Source) * size.width * size.height, [&] {
        // Only whole blocks are visited: at a height of 100 the last ones start at 88, and the 4
        // rows from 96 on are left out. In the run of blocks each takes 64 elements, so at a width
        // of 1280 the block at x = 16, y = 8 starts at 10240 + 128 = 10368.
        for (int y = 0; y + 8 <= size.height; y += 8)
            for (int x = 0; x + 8 <= size.width; x += 8) transform(x, y, y * size.width + 8 * x);
    });
}

void forward(benchmark::State& state) {
    Image<uint8_t> src;
    // The coefficients form a plain run of blocks, for which dst.step plays no part. It fits
    // because a row holds at least width elements.
    Image<int16_t> dst;
    frame<uint8_t>(
        state, [&](int x, int y, int block) { kroiDCT8x8Fwd_8u16s_C1R(src.at(x, y), src.step, dst.data() + block); });
}
BENCHMARK(forward)->Name("DCT8x8Fwd_8u16s_C1R");

void inverse(benchmark::State& state) {
    Image<int16_t> src;
    Image<uint8_t> dst;
    frame<int16_t>(
        state, [&](int x, int y, int block) { kroiDCT8x8Inv_16s8u_C1R(src.data() + block, dst.at(x, y), dst.step); });
}
BENCHMARK(inverse)->Name("DCT8x8Inv_16s8u_C1R");

template <class T, auto function> void blocks(benchmark::State& state) {
    Image<T> src, dst;
    frame<T>(state, [&](int, int, int block) { function(src.data() + block, dst.data() + block); });
}
BENCHMARK(blocks<float, kroiDCT8x8Fwd_32f_C1>)->Name("DCT8x8Fwd_32f_C1");
BENCHMARK(blocks<float, kroiDCT8x8Inv_32f_C1>)->Name("DCT8x8Inv_32f_C1");
BENCHMARK(blocks<int16_t, kroiDCT8x8Inv_4x4_16s_C1>)->Name("DCT8x8Inv_4x4_16s_C1");
BENCHMARK(blocks<int16_t, kroiDCT8x8To4x4Inv_16s_C1>)->Name("DCT8x8To4x4Inv_16s_C1");
