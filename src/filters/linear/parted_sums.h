// Sums of so many products that single precision alone would lose too much to rounding: flat areas would leave their
// level under a large mean. Here it only adds a few rows of taps, and double precision adds their sums. All results are
// made in the same way, so that tiles and pieces show nowhere.
//
//     PartedSums sums(tile, 0);
//     sums.add(kernel, channels, storePixels, tapsAt);
//     use(sums.rounded());
#pragma once

#include <algorithm>

#include "frame/image.h"
#include "frame/sizes.h"
#include "simd/lanes.h"

namespace q6 {

class PartedSums {
public:
    using Tap = Lanes<float, 4>;  // the same in all lanes

    static constexpr int64_t side = 32;   // of the largest tile of results, in elements
    static constexpr int mostTaps = 512;  // in a part of the kernel

    PartedSums(Size2DL tile, double start)
        : tile(tile), across(int(tile.width + 3) / 4), fours(int(tile.height) * across) {
        std::fill_n(sums, roundedUp(fours, atOnce), start);
    }

    // Takes the kernel in parts. Of each, storePixels(to, x, y, size) stores what the tile's windows show of the source
    // from element (x, y) on, and tapsAt(x, y, size) gives the taps.
    template <class StorePixels, class TapsAt>
    void add(Size2D kernel, int channels, StorePixels storePixels, TapsAt tapsAt) {
        const Size2D largest = partOf(kernel, channels);
        const int64_t pitch = tile.width + (largest.width - 1) * channels;
        for (int y = 0; y < kernel.height; y += largest.height)
            for (int x = 0; x < kernel.width; x += largest.width) {
                const Size2D part = {std::min(largest.width, kernel.width - x),
                                     std::min(largest.height, kernel.height - y)};
                const Size2DL seen = {tile.width + (part.width - 1) * channels, tile.height + part.height - 1};
                storePixels(Rows<float>{pixels, pitch * 4}, int64_t(x) * channels, y, seen);
                std::fill_n(pixels + seen.height * pitch, 4, 0.0f);  // for what completes the last four
                addPart(tapsAt(x, y, part), part, pitch, channels);
            }
    }

    // The sums in single precision. They take the place of the pixels.
    Rows<const float> rounded();

private:
    static constexpr int atOnce = 8;  // fours whose sums stay in registers

    static Size2D partOf(Size2D kernel, int channels);
    void addPart(Rows<const Tap> taps, Size2D part, int64_t pitch, int channels);

    Size2DL tile;
    int across, fours;
    Lanes<double, 4> sums[side * side / 4];
    static constexpr int capacity = 6144;
    float pixels[capacity + 4];
};

}  // namespace q6
