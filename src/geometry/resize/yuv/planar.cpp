// 4:2:0 images. Their record is a ResizeRecord of the luma plane; the chroma plane has the same ratios, and so takes
// the first half of every table.
#include <initializer_list>

#include "frame/alignment.h"
#include "frame/export.h"
#include "geometry/resize/part.h"
#include "geometry/resize/super/area.h"
#include "geometry/resize/super/coverage.h"
#include "geometry/resize/weights.h"
#include "geometry/resize/yuv/checks.h"
#include "simd/prefetch.h"

namespace q6::resize {

namespace {

constexpr Blocks blocks = {2, TagResizeYuv420};

Size2DL inWholeBlocks(Size2D size) { return {downToEven(size.width), downToEven(size.height)}; }
const ResizeRecord* recordOf(const ResizeYuv420Spec* spec) { return recordIn<ResizeRecord>(spec); }

// ---- Records

// The chroma plane must hold all taps.
bool isChromaTooSmall(int lobes, Size2D src) { return isTooSmallFor(lobes, {src.width / 2, src.height / 2}); }

ByteCount positionBytes(Size2DL size) { return (padded(size.width) + padded(size.height)) * 4; }

// Without the slack for aligning. Sizes are promised to the byte, and leave room to spare; three lobes always fit.
ByteCount recordBytes(Size2DL src, Size2DL dst, int interpolation) {
    constexpr int fixedPart = 336;
    const auto tables = [=](int64_t srcLen, int64_t dstLen) {
        if (interpolation == InterLanczos) return padded(ByteCount(dstLen) * 6 + 162) * 4;
        const ResizeAxis axis = axisOf(srcLen, dstLen);
        const ByteCount entries = ByteCount(axis.coveredPixels()) * axis.dstPeriod;
        return (entries + padded(entries)) * 4;
    };
    return positionBytes(dst) + tables(src.width, dst.width) + tables(src.height, dst.height) + fixedPart;
}

StatusCode getSize(Size2D src, Size2D dst, int interpolation, uint32_t antialiasing, int* specSize, int* initBufSize) {
    if (const StatusCode status = blocks.checkSides(anyNull(specSize, initBufSize), src, dst))
        return answerNothing(status, specSize, initBufSize);
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    const bool isLanczos = interpolation == InterLanczos;
    const bool isServed = interpolation == InterSuper || (isLanczos && !antialiasing);
    if (!isServed) return StatusUnsupportedMode;
    if (isLanczos && isChromaTooSmall(2, src)) return StatusBadSize;
    if (!isLanczos && isEnlarged(wide(src), wide(dst))) return StatusBadSize;
    if (!answer(recordBytes(inWholeBlocks(src), inWholeBlocks(dst), interpolation), specSize))
        return StatusSizeTooLarge;
    answer(isLanczos ? positionBytes(inWholeBlocks(dst)) : 0, initBufSize);
    if (const StatusCode status = blocks.statusOfSides(src, dst)) return status;
    return antialiasing ? WarningAntialiasingIgnored : StatusOk;
}

// addTables(record, block) does what depends on the interpolation.
template <class AddTables>
StatusCode build(ResizeYuv420Spec* spec, Size2D src, Size2D dst, InterpolationType interpolation, AddTables addTables) {
    Cursor block(spec, recordBytes(inWholeBlocks(src), inWholeBlocks(dst), interpolation) + alignmentSlack);
    ResizeRecord& record = *block.take<ResizeRecord>(1, 64);
    record = resize::recordOf(inWholeBlocks(src), inWholeBlocks(dst));
    record.interpolation = interpolation;
    addTables(record, block);
    record.tag = TagResizeYuv420;
    return blocks.statusOfSides(src, dst);
}

// One count serves both planes.
void includeChromaTail(ResizeAxis& axis, int lobes) {
    const int64_t firstOfTail = int64_t(axis.srcLen / 2) - lobes;
    const int64_t tail =
        std::count_if(axis.index, axis.index + axis.dstLen / 2, [=](int32_t index) { return index >= firstOfTail; });
    axis.tailCount = std::max(axis.tailCount, uint32_t(tail));
}

StatusCode lanczosInit(Size2D src, Size2D dst, uint32_t lobes, ResizeYuv420Spec* spec, uint8_t* buffer) {
    if (const StatusCode status = blocks.checkSides(anyNull(spec, buffer), src, dst)) return status;
    if (!isOneOf(lobes, 2u, 3u)) return StatusUnsupportedMode;
    if (isChromaTooSmall(int(lobes), src)) return StatusBadSize;
    return build(spec, src, dst, InterLanczos, [=](ResizeRecord& record, Cursor& block) {
        record.radiusX = record.radiusY = lobes;
        record.borderLeft = record.borderTop = record.borderRight = record.borderBottom = lobes;
        for (ResizeAxis* axis : {&record.axisY, &record.axisX}) axis->index = block.take<int32_t>(axis->dstLen);
        Cursor initBuffer(buffer);
        for (ResizeAxis* axis : {&record.axisY, &record.axisX}) {
            float* const fractions = initBuffer.take<float>(axis->dstLen);
            placePositions(*axis, int(lobes), fractions);
            includeChromaTail(*axis, int(lobes));
            axis->weights32f = block.take<float>(ByteCount(axis->dstLen) * 2 * lobes, 32);
            lanczosWeights(fractions, axis->dstLen, axis->weights32f, int(lobes));
        }
    });
}

StatusCode superInit(Size2D src, Size2D dst, ResizeYuv420Spec* spec) {
    if (const StatusCode status = blocks.checkSides(!spec, src, dst)) return status;
    if (isEnlarged(wide(src), wide(dst))) return StatusBadSize;
    return build(spec, src, dst, InterSuper, addCoverage);
}

// ---- Queries

// Without the tables of positions.
ByteCount rowBytes(const ResizeRecord& record, int64_t width) {
    if (record.interpolation == InterLanczos)
        return (record.radiusX == 2 ? padded(4 * width + 96) : padded(6 * width + 160)) * 4;
    const ResizeAxis& x = record.axisX;
    const int64_t periods = width / x.dstPeriod + std::min<int64_t>(width % x.dstPeriod, 2);
    return (padded(std::min<int64_t>(periods * x.srcPeriod, x.srcLen)) + 1) * 8 * record.axisY.dstPeriod;
}

StatusCode getBufferSize(const ResizeYuv420Spec* spec, Size2D size, int* bufferSize) {
    if (const StatusCode status = blocks.checkBufferQuery(recordOf(spec), size, bufferSize)) return status;
    const ResizeRecord& record = *recordOf(spec);
    const bool isLanczos = record.interpolation == InterLanczos && isOneOf(record.radiusX, 2u, 3u);
    if (!isLanczos && record.interpolation != InterSuper) return StatusUnsupportedMode;
    const Size2DL tile = clipped(record, {0, 0}, inWholeBlocks(size));
    if (!answer(positionBytes(tile) + rowBytes(record, tile.width), bufferSize)) return StatusSizeTooLarge;
    return blocks.statusOfTile(record.destination(), size);
}

StatusCode getBorderSize(const ResizeYuv420Spec* spec, BorderSize* border) {
    if (anyNull(spec, border)) return StatusNullPointer;
    const ResizeRecord& record = *recordOf(spec);
    if (record.tag != blocks.tag) return StatusRecordMismatch;
    *border = {record.borderLeft, record.borderTop, record.borderRight, record.borderBottom};
    return StatusOk;
}

Point2DL lumaOrigin(const ResizeRecord& record, Point2D offset) {
    const Point2DL first = sourceOffset(record, widePoint(offset));
    return {downToEven(first.x), downToEven(first.y)};
}

StatusCode getSrcRoi(const ResizeYuv420Spec* spec, Point2D offset, Size2D size, Point2D* srcOffset, Size2D* srcSize) {
    if (anyNull(spec, srcOffset, srcSize)) return StatusNullPointer;
    const ResizeRecord& record = *recordOf(spec);
    if (const StatusCode status = blocks.checkPlace(record, offset, size)) return status;
    const auto endOf = [&](const ResizeAxis& axis, int64_t end) {
        return downToEven((record.interpolation == InterSuper ? axis.endCovered(end) : axis.index[end - 1] + 1) + 1);
    };
    const Point2DL first = lumaOrigin(record, offset);
    const Size2DL tile = clippedTo(record.destination(), offset, size);
    *srcOffset = {int(first.x), int(first.y)};
    *srcSize = {int(endOf(record.axisX, offset.x + tile.width) - first.x),
                int(endOf(record.axisY, offset.y + tile.height) - first.y)};
    return blocks.statusOfTile(record.destination(), size);
}

StatusCode getSrcOffset(const ResizeYuv420Spec* spec, Point2D offset, Point2D* srcOffset) {
    Size2D ofOneBlock;
    return getSrcRoi(spec, offset, {2, 2}, srcOffset, &ofOneBlock);
}

// ---- Resizing

// One plane of a tile, in its own pixels. Luma has one channel; chroma has two, and half the lengths.
struct Plane {
    int channels;
    Rows<const uint8_t> src;  // from `origin` on
    Rows<uint8_t> dst;
    Point2DL origin, offset;
    Size2DL size;
};

Plane planeOf(int channels, Rows<const uint8_t> src, Rows<uint8_t> dst, const ResizeRecord& record, Point2D offset,
              Size2D size) {
    const Point2DL origin = lumaOrigin(record, offset);
    const Size2DL tile = clipped(record, widePoint(offset), inWholeBlocks(size));
    return {channels,
            src,
            dst,
            {origin.x / channels, origin.y / channels},
            {offset.x / channels, offset.y / channels},
            {tile.width / channels, tile.height / channels}};
}

template <int channels>
void interpolate(const Plane& plane, const ResizeRecord& record, unsigned border, uint8_t* buffer) {
    const int taps = 2 * int(record.radiusX);
    const auto partOfPlane = [&](ResizeAxis axis, int64_t first, int64_t count) {
        axis.srcLen /= channels;
        axis.dstLen /= channels;
        return partOf<float>(axis, taps, first, count, border, BorderInMem, BorderInMem);
    };
    const Tile<uint8_t> tile = {plane.src.from(-plane.origin.x * channels, -plane.origin.y), plane.dst,
                                partOfPlane(record.axisX, plane.offset.x, plane.size.width),
                                partOfPlane(record.axisY, plane.offset.y, plane.size.height), alignedIn<float>(buffer)};
    if (taps == 4) floatingTile<4, channels>(tile);
    else floatingTile<6, channels>(tile);
}

StatusCode resizeLanczos(const uint8_t* srcY, int srcYStep, const uint8_t* srcUV, int srcUVStep, uint8_t* dstY,
                         int dstYStep, uint8_t* dstUV, int dstUVStep, Point2D offset, Size2D size, unsigned border,
                         const uint8_t*, const ResizeYuv420Spec* spec, uint8_t* buffer) {
    const bool hasNull = anyNull(srcY, srcUV, dstY, dstUV, spec, buffer);
    if (const StatusCode status = blocks.checkCall(hasNull, recordOf(spec), InterLanczos, offset, size, border))
        return status;
    const ResizeRecord& record = *recordOf(spec);
    interpolate<1>(planeOf(1, {srcY, srcYStep}, {dstY, dstYStep}, record, offset, size), record, border, buffer);
    interpolate<2>(planeOf(2, {srcUV, srcUVStep}, {dstUV, dstUVStep}, record, offset, size), record, border, buffer);
    return blocks.statusOfTile(record.destination(), size);
}

StatusCode resizeSuper(const uint8_t* srcY, int srcYStep, const uint8_t* srcUV, int srcUVStep, uint8_t* dstY,
                       int dstYStep, uint8_t* dstUV, int dstUVStep, Point2D offset, Size2D size,
                       const ResizeYuv420Spec* spec, uint8_t* buffer) {
    const bool hasNull = anyNull(srcY, srcUV, dstY, dstUV, spec, buffer);
    if (const StatusCode status = blocks.checkCall(hasNull, recordOf(spec), InterSuper, offset, size)) return status;
    const ResizeRecord& record = *recordOf(spec);
    const int64_t lumaBytes = record.bytesOfAllTiles(1, record.srcHeight), chromaBytes = lumaBytes / 2;
    for (const Plane& plane : {planeOf(1, {srcY, srcYStep}, {dstY, dstYStep}, record, offset, size),
                               planeOf(2, {srcUV, srcUVStep}, {dstUV, dstUVStep}, record, offset, size)})
        averageArea(areaOfTile(record, plane.src, plane.origin, plane.dst, plane.offset, plane.size, plane.channels,
                               isWorthAsking(lumaBytes + chromaBytes), buffer));
    return blocks.statusOfTile(record.destination(), size);
}

}  // namespace

KRO_EXPORT(kroiResizeYUV420GetSize, getSize)
KRO_EXPORT(kroiResizeYUV420LanczosInit, lanczosInit)
KRO_EXPORT(kroiResizeYUV420SuperInit, superInit)
KRO_EXPORT(kroiResizeYUV420GetBufferSize, getBufferSize)
KRO_EXPORT(kroiResizeYUV420GetBorderSize, getBorderSize)
KRO_EXPORT(kroiResizeYUV420GetSrcOffset, getSrcOffset)
KRO_EXPORT(kroiResizeYUV420GetSrcRoi, getSrcRoi)
KRO_EXPORT(kroiResizeYUV420Lanczos_8u_P2R, resizeLanczos)
KRO_EXPORT(kroiResizeYUV420Super_8u_P2R, resizeSuper)

}  // namespace q6::resize
