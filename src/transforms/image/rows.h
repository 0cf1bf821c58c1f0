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

// One channel goes straight from row to row; more go through planes at the start of `block`. dst may be src.
template <Layout layout>
void transformRows(Rows<const float> src, Rows<float> dst, Size2DL size, float* block, const LineTransform& transform) {
    if constexpr (layout.channels == 1) {
        transform.run(src, dst, size.height, block);
    } else {
        for (int64_t y = 0; y < size.height; ++y) {
            splitChannels<layout>(src.row(y), block, size.width);
            transform.runInBlock(block, layout.written);
            joinChannels<layout>(block, dst.row(y), size.width);
        }
    }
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
