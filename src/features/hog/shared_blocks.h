// Windows that lie whole strides apart have blocks in common, and a scan of an image asks for each of them a hundred
// times. They are found again in the descriptors that are already written.
//
//     shared.begin(location, descriptor);
//     if (const float* known = shared.find(x, y)) ...
#pragma once

#include <cstdlib>

#include "features/hog/record.h"

namespace q6::hog {

// Where the blocks of a window stand in its descriptor. Lengths and places count floats.
struct DescriptorLayout {
    explicit DescriptorLayout(const HogConfig& config)
        : blocks(blocksIn(config.windowSize, config)),
          blockLength(cellsPerBlock * config.binCount),
          length(blocks.width * blocks.height * blockLength),
          across(config.blocksByColumn ? blocks.height * blockLength : blockLength),
          down(config.blocksByColumn ? blockLength : blocks.width * blockLength) {}

    bool holds(int64_t x, int64_t y) const { return x >= 0 && x < blocks.width && y >= 0 && y < blocks.height; }
    int64_t placeOf(int64_t x, int64_t y) const { return x * across + y * down; }

    const Size2DL blocks;
    const int64_t blockLength, length;
    const int64_t across, down;  // from a block to its neighbours
};

class SharedBlocks {
public:
    explicit SharedBlocks(const HogConfig& config) : layout(config), stride(config.blockStride) {}

    // The next window, which lies in the region. Three earlier ones are asked, which in a scan by rows leave one block
    // to compute: the latest in its column, the latest one stride to the left, and the one just before.
    void begin(Point2D at, const float* descriptor) {
        neighbourCount = 0;
        consider(latestIn(at.x), at);
        if (at.x >= stride) consider(latestIn(at.x - stride), at);
        consider(previous, at);
        previous = {at, descriptor};
        latestIn(at.x) = previous;
    }

    bool hasAny() const { return neighbourCount > 0; }

    // A block of this window in an earlier descriptor, or null.
    const float* find(int64_t x, int64_t y) const {
        for (int i = 0; i < neighbourCount; ++i) {
            const auto [descriptor, shift] = neighbours[i];
            if (layout.holds(x + shift.x, y + shift.y)) return descriptor + layout.placeOf(x + shift.x, y + shift.y);
        }
        return nullptr;
    }

private:
    struct Window {
        Point2D at;
        const float* descriptor;  // null: none yet
    };
    struct Neighbour {
        const float* descriptor;
        Point2D shift;  // which of its blocks this window's first one is, or would be
    };

    // Columns may share a place, which only costs time. A prime number of places keeps those of a scan apart.
    Window& latestIn(int column) { return latest[column % places]; }

    void consider(const Window& earlier, Point2D at) {
        const Point2D distance = {at.x - earlier.at.x, at.y - earlier.at.y};
        if (!earlier.descriptor || distance.x % stride || distance.y % stride) return;
        const Point2D shift = {distance.x / stride, distance.y / stride};
        if (layout.holds(std::abs(shift.x), std::abs(shift.y)))
            neighbours[neighbourCount++] = {earlier.descriptor, shift};
    }

    static constexpr int places = 509;
    const DescriptorLayout layout;
    const int stride;
    Window latest[places] = {}, previous = {};
    Neighbour neighbours[3];
    int neighbourCount = 0;
};

}  // namespace q6::hog
