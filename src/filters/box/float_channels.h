// Window sums over several channels of floats: sums of columns that follow the windows down, and sums of windows that
// slide along these. Both add what enters less what leaves and round each time, so where they begin afresh belongs to
// the results. Where they meet missing pixels, nothing is taken from a sum.
//
//     float* const room = buffer.take<float>(ColumnsOfFloats<C3>::roomFor(columns));
//     filterSeveralChannels<C3, 1>(seen, piece, mask, finish, results, room, rest);     // for each piece
#pragma once

#include <algorithm>

#include "filters/box/rounded_sums.h"
#include "filters/fresh_sums.h"
#include "kernels/map_colours.h"
#include "kernels/row/map.h"
#include "simd/few.h"

namespace q6::box {

// The sum of each column over the rows that the current windows see, channels interleaved.
template <Layout layout> class ColumnsOfFloats {
public:
    static constexpr int64_t roomFor(int64_t columns) { return columns * layout.channels + zerosBehind; }

    // `blocks` has room for the rows of a mask, or of all windows but the first if these are fewer.
    ColumnsOfFloats(Rows<const float> seen, Size2DL piece, Size2DL mask, float* room, float* blocks)
        : seen(seen),
          height(piece.height),
          maskHeight(mask.height),
          length((piece.width + mask.width - 1) * layout.channels),
          sums(room),
          blocks(blocks) {
        __builtin_memset(sums + length, 0, zerosBehind * sizeof(float));
        addUp();
    }

    const float* first() const { return sums; }

    [[gnu::noinline]] void moveDown(bool allOrdinary) {  // as far as the window sums of the last row tell
        ++top;
        if (allOrdinary) {
            const auto next = [](auto sum, auto entering, auto leaving) KRO_INLINE_LAMBDA {
                return sum + (withoutAlpha<layout>(entering) - withoutAlpha<layout>(leaving));
            };
            mapRow<4>(next, length, sums, sums, seen.row(top + maskHeight - 1), seen.row(top - 1));
            endOfBlock = 0;
        } else {
            addUpBlocks();
        }
        if (top == endOfRun) addUp();
    }

private:
    static constexpr int zerosBehind = 4;  // the last window is read in whole registers

    void add(float* to, const float* others, int64_t y) const {
        const auto sum = [](auto sum, auto entering) KRO_INLINE_LAMBDA {
            return sum + withoutAlpha<layout>(entering);
        };
        mapRow<4>(sum, length, to, others, seen.row(y));
    }

    [[gnu::noinline]] void addUp() {
        endOfRun = top + longestRun(maskHeight);
        __builtin_memset(sums, 0, size_t(length) * sizeof(float));
        for (int64_t y = top; y < top + maskHeight; ++y) add(sums, sums, y);
    }

    // Without taking anything from a sum. Rows fall in blocks as high as the mask: each window is the end of one block,
    // whose sums wait in `blocks`, and the beginning of the next, whose sum takes the place of the first.
    [[gnu::noinline]] void addUpBlocks() {
        const auto ofBlock = [&](int64_t y) {
            return blocks + (y - firstOfBlock) * length;
        };
        if (top < endOfBlock) {
            add(blocks, blocks, top + maskHeight - 1);
            const auto sum = [](auto a, auto b) KRO_INLINE_LAMBDA {
                return a + b;
            };
            return mapRow<4>(sum, length, sums, (const float*)blocks, (const float*)ofBlock(top));
        }
        firstOfBlock = top;
        endOfBlock = std::min(top + maskHeight, height);
        __builtin_memset(sums, 0, size_t(length) * sizeof(float));
        const float* below = sums;
        for (int64_t y = top + maskHeight - 1; y >= top; --y) {
            float* const to = y > top && y < endOfBlock ? ofBlock(y) : sums;
            add(to, below, y);
            below = to;
        }
        if (endOfBlock > top + 1) __builtin_memset(blocks, 0, size_t(length) * sizeof(float));
    }

    const Rows<const float> seen;
    const int64_t height, maskHeight, length;
    float *const sums, *const blocks;
    int64_t top = 0;  // the first row that the windows see
    int64_t endOfRun, firstOfBlock = 0, endOfBlock = 0;
};

// Writes pixelAt(i) for every pixel of a row, which begins at element i.
template <Layout layout, class PixelAt> KRO_INLINE void storePixels(float* to, int64_t length, PixelAt pixelAt) {
    int64_t i = 0;
#pragma GCC unroll 4
    for (; i < length - layout.channels; i += layout.channels) {
        const auto pixel = pixelAt(i);
        if constexpr (layout.keepsAlpha()) storePixel<layout>(to + i, pixel);
        else pixel.store(to + i);  // of three channels, a fourth is written that the next pixel replaces
    }
    storePixel<layout>(to + i, pixelAt(i));
}

// Writes finish(sum) for the windows of a row, and tells whether all sums were ordinary. Each sum waits for the one
// before it, and meanwhile that one is finished and looked at, which costs next to nothing.
template <Layout layout, int chains, class Finish>
[[gnu::noinline]] bool finishWindows(const float* columns, int64_t maskWidth, int64_t pixels, Finish finish,
                                     float* to) {
    using Four = Lanes<float, 4>;
    constexpr int channels = layout.channels;
    constexpr int64_t run = 256;  // pixels that are looked at together
    bool allOrdinary = true;
    Four sum = 0.0f;
    for (int64_t x = 0, endOfSums = 0; x < pixels; x += run) {
        const float* const leaving = columns + x * channels;
        const float* const entering = leaving + maskWidth * channels;
        float* const results = to + x * channels;
        const int64_t count = std::min(run, pixels - x), length = count * channels;
        if (x >= endOfSums) {
            sum = sumInChains<chains>(maskWidth, [=](int64_t i) { return Four::load(leaving + i * channels); });
            endOfSums = x + maskWidth;
        }
        LargestBits<float> largest;
        storePixels<layout>(results, length, [&](int64_t i) KRO_INLINE_LAMBDA {
            const Four now = sum;
            largest.take(now);
            sum = now + (Four::load(entering + i) - Four::load(leaving + i));
            return finish(now);
        });
        if (largest.isOrdinary()) continue;
        float sums[run * channels];
        addUpWindows<channels>(leaving, count, maskWidth, sums);
        storePixels<layout>(results, length,
                            [&](int64_t i) KRO_INLINE_LAMBDA { return finish(loadPixel<float, layout>(sums + i)); });
        allOrdinary = false;
        endOfSums = x + run;
    }
    return allOrdinary;
}

// `results` has row(y), where to write the finished sums. `chains` is how many a row's first sum is formed in.
template <Layout layout, int chains, class Finish, class Results>
void filterSeveralChannels(Rows<const float> seen, Size2DL piece, Size2DL mask, Finish finish, Results&& results,
                           float* room, float* rest) {
    ColumnsOfFloats<layout> columns(seen, piece, mask, room, rest);
    bool allOrdinary = true;
    for (int64_t y = 0; y < piece.height; ++y) {
        if (y > 0) columns.moveDown(allOrdinary);
        allOrdinary = finishWindows<layout, chains>(columns.first(), mask.width, piece.width, finish, results.row(y));
    }
}

}  // namespace q6::box
