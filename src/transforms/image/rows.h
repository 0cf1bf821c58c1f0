// Transforms along the rows of an image, and what the entries of all transforms of images check.
#pragma once

#include "transforms/image/columns.h"

namespace q6::transforms {

// A row of pixels is to its channels what an image's rows are to its columns.
template <Layout layout> void splitChannels(const float* pixels, float* planes, int64_t width) {
    using Bundle = RealColumns<layout.written>;
    exchange<1>(Vectors<Bundle>{planes, width}, {}, {pixels, layout.channels * sizeof(float)}, 0);
}
template <Layout layout> void joinChannels(float* planes, float* pixels, int64_t width) {
    using Bundle = RealColumns<layout.written>;
    exchange<1>(Vectors<Bundle>{planes, width}, {pixels, layout.channels * sizeof(float)}, {}, 0);
}

// Four rows of one channel, or the channels of one row. `memory` has transform.bytesSideBySide().
template <Layout layout>
void transformRowsSideBySide(Rows<const float> src, Rows<float> dst, int64_t height, void* memory,
                             const LineTransform& transform) {
    if constexpr (layout.channels == 1) {
        for (int64_t y = 0; y < height; y += 4)
            transform.runOnFourRows(src.from(0, y), dst.from(0, y), int(std::min<int64_t>(4, height - y)), memory);
    } else {
        using Channels = RealColumns<layout.written>;
        const int64_t width = transform.floats();
        for (int64_t y = 0; y < height; ++y) {
            SideBySide channels = transform.sideBySideIn(memory);
            for (int64_t x = 0; x < width; ++x)
                Channels::readLanes(src.at(x * layout.channels, y), channels.values + x);
            transform.run(channels);
            const Four* const results = channels.values;
            for (int64_t x = 0; x < width; ++x) Channels::writeLanes(dst.at(x * layout.channels, y), results + x);
        }
    }
}

// Blocks are sized by the height, so that of a low image may be too small for rows side by side.
inline constexpr int64_t sideBySideOnStack = 16 * 1024;

template <Layout layout>
[[gnu::noinline]] void transformRowsOnStack(Rows<const float> src, Rows<float> dst, int64_t height,
                                            const LineTransform& transform) {
    Four memory[sideBySideOnStack / sizeof(Four)];
    transformRowsSideBySide<layout>(src, dst, height, memory, transform);
}

// Otherwise one channel goes straight from row to row, and more go through planes at the start of the block.
template <Layout layout>
void transformRowsOneByOne(Rows<const float> src, Rows<float> dst, Size2DL size, float* block,
                           const LineTransform& transform) {
    for (int64_t y = 0; y < size.height; ++y) {
        if constexpr (layout.channels == 1) {
            transform.run(src.row(y), dst.row(y), block);
        } else {
            splitChannels<layout>(src.row(y), block, size.width);
            transform.runInBlock(block, layout.written);
            joinChannels<layout>(block, dst.row(y), size.width);
        }
    }
}

// dst may be src.
template <Layout layout>
void transformRows(Rows<const float> src, Rows<float> dst, Size2DL size, WorkBlock block,
                   const LineTransform& transform) {
    const auto [width, height] = size;
    const int64_t bytes = transform.bytesSideBySide();
    int64_t together = 0;
    if (transform.runsSideBySide() && bytes <= std::max(block.bytes, sideBySideOnStack)) {
        const bool lastGoesAlone = layout.channels == 1 && height % 4 == 1 && transform.isFasterAlone();
        together = height - lastGoesAlone;
        if (bytes <= block.bytes) transformRowsSideBySide<layout>(src, dst, together, block.floats, transform);
        else transformRowsOnStack<layout>(src, dst, together, transform);
    }
    if (together == height) return;
    transformRowsOneByOne<layout>(src.from(0, together), dst.from(0, together), {width, height - together},
                                  block.floats, transform);
}

template <class Record>
StatusCode checkTransform(const Record* record, RecordTag tag, const void* src, int srcStep, const void* dst,
                          int dstStep, const void* buffer) {
    if (!record) return StatusNullPointer;
    if (record->tag != tag) return StatusRecordMismatch;
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    return buffer ? StatusOk : StatusNullPointer;
}

}  // namespace q6::transforms
