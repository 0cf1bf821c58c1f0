// Runs a linear filter on regions of all kinds and compares it, pixel by pixel, with an expected value that is computed
// from the pixels under the kernel. The results of narrow and wide pieces are rounded apart, so the walk knows the
// pieces.
#pragma once

#include <kro/filters.h>

#include <algorithm>
#include <optional>
#include <vector>

#include "support/bordered.h"
#include "support/memory.h"

namespace test {

struct Piece {
    int x, y, width, height;
    bool isBuilt;  // filtered in a packed copy of its surroundings
};

inline std::vector<Piece> piecesOf(Size2D region, Size2D kernel, unsigned type) {
    const int left = (kernel.width - 1) / 2, top = (kernel.height - 1) / 2;
    int right = kernel.width - 1 - left, bottom = kernel.height - 1 - top;
    const bool isSmall = region.width <= kernel.width || region.height <= kernel.height;
    const bool makesTop = top && !(type & BorderInMemTop), makesBottom = bottom && !(type & BorderInMemBottom);
    const bool makesLeft = left && !(type & BorderInMemLeft), makesRight = right && !(type & BorderInMemRight);
    if (!makesTop && !makesBottom && !makesLeft && !makesRight) return {{0, 0, region.width, region.height, false}};
    if (isSmall) return {{0, 0, region.width, region.height, true}};
    if ((type & 15) == BorderMirror) {
        right += kernel.width == 2;
        bottom += kernel.height == 2;
    }

    std::vector<Piece> pieces;
    int x = 0, y = 0, width = region.width, height = region.height;
    if (makesTop) {
        pieces.push_back({0, 0, width, top, true});
        y += top;
        height -= top;
    }
    if (makesBottom) {
        pieces.push_back({0, y + height - bottom, width, bottom, true});
        height -= bottom;
    }
    if (makesLeft) {
        pieces.push_back({0, y, left, height, true});
        x += left;
        width -= left;
    }
    if (makesRight) {
        pieces.push_back({x + width - right, y, right, height, true});
        width -= right;
    }
    pieces.push_back({x, y, width, height, false});
    return pieces;
}

template <class T>
using Filter = StatusCode (*)(const T*, int, T*, int, Size2D, unsigned, const T*, const FilterBorderSpec*, uint8_t*);

// What expected() is given: the piece, the result's place in it, and the pixels under the kernel in one channel.
template <class T> struct Window {
    Piece piece;
    int x, y, channel;
    const T* pixels;  // in a plane of that channel
    int planeWidth;
    uintptr_t address, step;  // of the first pixel where the filter reads it, if there is one channel

    const T* row(int j) const { return pixels + j * planeWidth; }
    int floatsBeforeBoundary(int j) const { return int((4 - (address + j * step) / 4 % 4) % 4); }
};

// The memory that the queries ask for, not a byte more.
class FilterMemory {
public:
    FilterMemory(Size2D kernel, Size2D region, DataType dataType, DataType kernelType, int channels) {
        EXPECT_EQ(StatusOk,
                  kroiFilterBorderGetSize(kernel, region, dataType, kernelType, channels, &specSize, &bufferSize));
        specBlock.emplace(specSize);
        bufferBlock.emplace(bufferSize);
    }
    FilterBorderSpec* spec() { return *specBlock; }
    uint8_t* buffer() { return *bufferBlock; }

private:
    int specSize = 0, bufferSize = 0;
    std::optional<Block> specBlock, bufferBlock;
};

// One channel of all that the windows of a region see, row by row.
template <class T> std::vector<T> planeOf(const Seen<T>& seen, Region all, int channel) {
    std::vector<T> plane(size_t(all.width) * all.height);
    T* next = plane.data();
    for (int y = all.y; y < all.y + all.height; ++y)
        for (int x = all.x; x < all.x + all.width; ++x) *next++ = seen.get(x, y, channel);
    return plane;
}

template <class T, class Expected>
void checkFilter(Filter<T> filter, int channels, Size2D region, Size2D kernel, unsigned type, FilterMemory& memory,
                 Expected expected, bool isFlat = false, int gapBetweenRows = 24) {
    const int marginX = kernel.width, marginY = kernel.height;
    Image<T> image(region.width + 2 * marginX, region.height + 2 * marginY, channels,
                   {sizeof(T) > 2 ? 16 : 3, sizeof(T) > 2 ? gapBetweenRows : 5 * int(sizeof(T))});
    image.fillRandom(unsigned(region.width + 7 * kernel.width + type));
    if (isFlat)
        image.fill([&](int x, int y, int) { return T(sizeof(T) == 1 ? 200 + (x + y) % 2 : 30000 + (x * x + y) % 9); });
    const std::vector<T> value(borderConstants, borderConstants + channels);
    const T* const source = image.at(marginX, marginY);
    Image<T> result(region.width, region.height, channels, {3, 24}), wanted(result);

    const Seen<T> seen(image, {marginX, marginY, region.width, region.height}, kernel, type);
    const Region all = {marginX - (kernel.width - 1) / 2, marginY - (kernel.height - 1) / 2,
                        region.width + kernel.width - 1, region.height + kernel.height - 1};
    for (int c = 0; c < channels; ++c) {
        const std::vector<T> plane = planeOf(seen, all, c);
        for (const Piece& piece : piecesOf(region, kernel, type)) {
            const uintptr_t first = piece.isBuilt ? 0 : uintptr_t(image.at(all.x + piece.x, all.y + piece.y));
            const uintptr_t step = piece.isBuilt ? (piece.width + kernel.width - 1) * sizeof(T) : image.step();
            for (int y = 0; y < piece.height; ++y)
                for (int x = 0; x < piece.width; ++x) {
                    const T* const pixels = plane.data() + (piece.y + y) * all.width + piece.x + x;
                    const Window<T> window = {piece, x, y, c, pixels, all.width, first + y * step + x * sizeof(T),
                                              step};
                    wanted.set(piece.x + x, piece.y + y, c, expected(window));
                }
        }
    }
    ASSERT_EQ(StatusOk, filter(source, image.step(), result.data(), result.step(), region, type, value.data(),
                               memory.spec(), memory.buffer()));
    ASSERT_TRUE(sameBits(result, wanted))
        << channels << " channels, kernel " << kernel.width << " x " << kernel.height << ", border " << type;
}

inline constexpr unsigned borderTypes[] = {BorderReplicate,
                                           BorderMirror,
                                           BorderConstant,
                                           BorderInMem,
                                           BorderMirror | BorderInMemTop | BorderInMemRight,
                                           BorderConstant | BorderInMemLeft,
                                           BorderReplicate | BorderInMemBottom};

}  // namespace test
