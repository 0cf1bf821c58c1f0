// Cosine transforms of images: rows, then columns, in both directions. Regions of 8 x 8 are blocks and need no tables.
#include <kro/transforms.h>

#include <cstring>

#include "frame/alignment.h"
#include "frame/export.h"
#include "transforms/blocks/float.h"
#include "transforms/image/rows.h"

namespace q6::transforms {
namespace {

// ---- The record: a header, and behind it the records of its lines

struct DctRecord2D {
    RecordTag tag;
    int32_t width, height, hint, workSize, reserved, is8x8;
    const DctSpec_32f *rowSpec, *colSpec;  // the second is null where the first has the length of the columns
};
constexpr int headerBytes = 64, blockSide = 8, blockArea = blockSide * blockSide;

constexpr RecordTag dct2DTag(Direction direction) {
    return direction == Direction::forward ? TagDct2DFwd : TagDct2DInv;
}
bool isBlock(Size2D size) { return size.width == blockSide && size.height == blockSide; }

struct Measures {
    Sizes whole, row, column;
};

// The work memory holds four channels of a row or of a block, or eight columns.
StatusCode measure(Size2D size, bool hasScratch, Measures& measures) {
    auto& [whole, row, column] = measures;
    ByteCount work = 4 * blockArea * sizeof(float);
    if (!isBlock(size)) {
        for (const auto& [line, length] : {std::pair{&row, size.width}, {&column, size.height}}) {
            if (const StatusCode status = dctSizes(length, *line)) return status;
            if (line->init > 0 && !hasScratch) return StatusNullPointer;
        }
        work = larger(row.buffer + ByteCount(size.width) * 4 * sizeof(float),
                      column.buffer + ByteCount(size.height) * 8 * sizeof(float));
    }
    const ByteCount lines = inBlocks(row.spec) + (size.width == size.height ? 0 : inBlocks(column.spec));
    whole = {withSlack(lines + headerBytes), withSlack(inBlocks(larger(row.init, column.init))),
             withSlack(inBlocks(work)), work};
    return StatusOk;
}

StatusCode kroiDCTGetSize(Size2D size, int* specSize, int* initSize, int* bufferSize) {
    if (anyNull(specSize, initSize, bufferSize)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    Measures measures;
    if (const StatusCode status = measure(size, true, measures)) return status;
    return measures.whole.writeTo(specSize, initSize, bufferSize);
}

template <Direction direction> StatusCode kroiDCTInit(DctSpec2D_32f* spec, Size2D size, uint8_t* scratch) {
    if (!spec) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    DctRecord2D& record = *recordIn<DctRecord2D>(spec);
    std::memset(&record, 0, headerBytes);
    record.width = size.width;
    record.height = size.height;
    record.reserved = 1;
    record.is8x8 = isBlock(size);
    Measures measures;
    if (const StatusCode status = measure(size, scratch != nullptr, measures)) return status;
    if (!measures.whole.fit()) return StatusSizeTooLarge;

    Cursor memory(spec, measures.whole.spec);
    memory.take<uint8_t>(headerBytes, blockBoundary);
    const auto lineOf = [&](int length, const Sizes& sizes) {
        DctSpec_32f* line = nullptr;
        krosDCTInit(direction, &line, length, HintNone, memory.take<uint8_t>(sizes.spec, blockBoundary), scratch);
        return line;
    };
    if (!record.is8x8) record.rowSpec = lineOf(size.width, measures.row);
    if (size.width != size.height) record.colSpec = lineOf(size.height, measures.column);
    record.workSize = int32_t(measures.whole.work.value());
    record.tag = dct2DTag(direction);
    return StatusOk;
}

// ---- The transforms

template <Layout layout>
void transformBlock(Direction direction, Rows<const float> src, Rows<float> dst, float* planes) {
    const auto kernel = direction == Direction::forward ? forwardDct8x8 : inverseDct8x8;
    if constexpr (layout.channels == 1) {
        constexpr int rowBytes = blockSide * sizeof(float);
        if (src.step == rowBytes && dst.step == rowBytes) return kernel(src.first, dst.first);
        for (int y = 0; y < blockSide; ++y) std::memcpy(planes + y * blockSide, src.row(y), rowBytes);
        kernel(planes, planes);
        for (int y = 0; y < blockSide; ++y) std::memcpy(dst.row(y), planes + y * blockSide, rowBytes);
    } else {
        constexpr int pixelBytes = layout.channels * sizeof(float);
        const auto ofRow = [&](int y) {
            return Vectors<RealColumns<layout.written>>{planes + y * blockSide, blockArea};
        };
        for (int y = 0; y < blockSide; ++y)
            for (const int x : {0, 4}) ofRow(y).gatherRows({src.row(y), pixelBytes}, x);
        for (int c = 0; c < layout.written; ++c) kernel(planes + c * blockArea, planes + c * blockArea);
        for (int y = 0; y < blockSide; ++y)
            for (const int x : {0, 4}) ofRow(y).scatterRows({dst.row(y), pixelBytes}, x);
    }
}

template <Layout layout>
void transformLines(const DctRecord2D& record, Rows<const float> src, Rows<float> dst, WorkBlock block) {
    const Size2DL size = {record.width, record.height};
    ColumnPass pass = {dst, dst, size.height, block};
    if (size.width == 1 && size.height > 1) pass.src = src;  // rows of one value are their own transforms
    else transformRows<layout>(src, dst, size, block, LineTransform(*record.rowSpec));
    if (size.height == 1) return;
    const LineTransform ofColumns(record.colSpec ? *record.colSpec : *record.rowSpec);
    if constexpr (layout.keepsAlpha())
        transformColumns(RealColumns<layout.written>(), pass, size.width, layout.channels, ofColumns);
    else transformNeighbours<RealColumns>(pass, size.width * layout.channels, ofColumns);
}

template <Direction direction, Layout layout>
StatusCode kroiDCT(const float* src, int srcStep, float* dst, int dstStep, const DctSpec2D_32f* spec, uint8_t* buffer) {
    constexpr bool checksBufferFirst = direction == Direction::inverse && layout.channels == 4;
    if (checksBufferFirst && !buffer) return StatusNullPointer;
    const DctRecord2D* const record = recordIn<DctRecord2D>(spec);
    if (const StatusCode status = checkTransform(record, dct2DTag(direction), src, srcStep, dst, dstStep, buffer))
        return status;
    float* const block = alignedIn<float>(buffer);
    if (record->is8x8) transformBlock<layout>(direction, {src, srcStep}, {dst, dstStep}, block);
    else transformLines<layout>(*record, {src, srcStep}, {dst, dstStep}, {block, record->workSize});
    return StatusOk;
}

}  // namespace
}  // namespace q6::transforms

using namespace q6;
using namespace q6::transforms;

#define KRO_EXPORT_DCT(name, direction)                \
    KRO_EXPORT(name##GetSize_32f, kroiDCTGetSize)      \
    KRO_EXPORT(name##Init_32f, kroiDCTInit<direction>) \
    KRO_EXPORT_C1_C3_C4_AC4(name##_32f, R, kroiDCT, direction)
KRO_EXPORT_DCT(kroiDCTFwd, Direction::forward)
KRO_EXPORT_DCT(kroiDCTInv, Direction::inverse)
