// The record of oriented-gradient histograms. It lies at the caller's pointer, whatever its address: load() it.
#pragma once

#include <kro/hog.h>

#include "frame/image.h"
#include "frame/record.h"

namespace q6::hog {

inline constexpr int cellsPerBlock = 4, mostBins = 16;

// What a pixel gives to the cells of its block: upper left, lower left, upper right, lower right.
struct CellWeights {
    float cell[cellsPerBlock];
};

// The weights of a block's pixels follow it, row by row.
struct HogRecord {
    RecordTag tag;
    HogConfig config;
    int32_t cellsPerBlockX, cellsPerBlockY;
    int32_t blockLength, descriptorLength;  // in floats
};

inline bool isHogRecord(const HogSpec* spec) { return tagAt(spec) == TagHog; }
inline HogConfig configOf(const HogSpec* spec) { return load((const HogRecord*)spec).config; }
inline const CellWeights* blockWeightsOf(const HogSpec* spec) {
    return (const CellWeights*)((const HogRecord*)spec + 1);
}

// How many blocks fit across and down, and the pixels that they cover.
constexpr Size2DL blocksIn(Size2D size, const HogConfig& config) {
    return {(size.width - config.blockSize) / config.blockStride + 1,
            (size.height - config.blockSize) / config.blockStride + 1};
}
constexpr Size2DL trimmed(Size2D size, const HogConfig& config) {
    const Size2DL blocks = blocksIn(size, config);
    return {(blocks.width - 1) * config.blockStride + config.blockSize,
            (blocks.height - 1) * config.blockStride + config.blockSize};
}

constexpr bool holdsWindow(Size2D region, const HogConfig& config) {
    return region.width >= config.windowSize.width && region.height >= config.windowSize.height;
}

constexpr ByteCount descriptorLength(const HogConfig& config) {
    return areaOf(blocksIn(config.windowSize, config)) * cellsPerBlock * config.binCount;
}

}  // namespace q6::hog
