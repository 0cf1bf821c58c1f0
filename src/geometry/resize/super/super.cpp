// The initialisers and calls of super-sampling.
#include <kro/resize_smooth.h>

#include <algorithm>
#include <cmath>

#include "frame/export.h"
#include "geometry/resize/checks.h"
#include "geometry/resize/sizes.h"
#include "geometry/resize/super/area.h"
#include "geometry/resize/super/coverage.h"
#include "simd/prefetch.h"

namespace q6::resize {

namespace {

struct Shifts {
    double x = 0, y = 0;
    uint32_t edgeFlag = 0;
};

void build(ResizeSpec* spec, RecordTag tag, Size2DL src, Size2DL dst, int dataType, Shifts shifts = {}) {
    const auto unlessTiny = [](double shift) {
        return std::isless(std::fabs(shift), tolerance) ? 0 : shift;
    };
    Cursor block(spec, recordSizes(src, dst, InterSuper, false, false).record);
    ResizeRecord& record = *block.take<ResizeRecord>(1, 64);
    record = recordOf(src, dst);
    record.calcType = DataType32f;
    record.mode = HintAccurate;
    record.dataType = dataType;
    record.edgeFlag = shifts.edgeFlag;
    record.shiftX = unlessTiny(shifts.x);
    record.shiftY = unlessTiny(shifts.y);
    addCoverage(record, block);
    record.tag = tag;
}

StatusCode checkShrinking(const ResizeSpec* spec, Size2DL src, Size2DL dst) {
    if (const StatusCode status = checkSides(!spec, src, dst)) return status;
    return isEnlarged(src, dst) ? StatusBadSize : StatusOk;
}

template <class Int> StatusCode initFor(SizeOf<Int> srcSize, SizeOf<Int> dstSize, int dataType, ResizeSpec* spec) {
    const Size2DL src = wide(srcSize), dst = wide(dstSize);
    if (const StatusCode status = checkShrinking(spec, src, dst)) return status;
    if (isTooLarge<Int>(src, dst)) return StatusSizeTooLarge;
    if (!isCommonType(dataType)) return StatusUnsupportedDataType;
    build(spec, resizeTag<Int>, src, dst, dataType);
    return StatusOk;
}
StatusCode init(Size2D src, Size2D dst, ResizeSpec* spec) { return initFor<int>(src, dst, DataType8u, spec); }

template <class T>
StatusCode shiftInit(Size2D src, Size2D dst, unsigned border, const T*, uint32_t edgeFlag, uint32_t channels,
                     ResizeSpec* spec, double shiftX, double shiftY) {
    if (const StatusCode status = checkShrinking(spec, wide(src), wide(dst))) return status;
    if (border != BorderUntouched) return StatusBadBorder;
    if (!isOneOf(channels, 1u, 3u, 4u)) return StatusUnsupportedChannels;
    build(spec, TagResize, wide(src), wide(dst), dataTypeOf<T>, {shiftX, shiftY, edgeFlag});
    return StatusOk;
}

template <class T> [[gnu::noinline]] StatusCode average(const TileCall& call, RecordTag tag, int channels) {
    if (const StatusCode status = checkTileCall(call, tag, dataTypeOf<T>, InterSuper)) return status;
    const ResizeRecord& record = call.record();
    // A shifted image may reach beyond the destination, and is followed there as far as the tile goes.
    const Size2DL size = isShifted(record) ? call.size : clipped(record, call.offset, call.size);
    // Only wild shifts lead beyond the source, and their images miss the tile.
    Point2DL origin = sourceOffset(record, call.offset);
    origin = {std::min(origin.x, record.srcWidth), std::min(origin.y, record.srcHeight)};
    const bool isLarge = isWorthAsking(record.bytesOfAllTiles(channels * sizeof(T), record.srcHeight));
    const Area<T> area =
        areaOfTile(record, rowsOf<T>(call.src, call.srcStep), origin, rowsOf<T>(call.dst, call.dstStep), call.offset,
                   size, channels, isLarge, call.buffer);
    const StatusCode status = statusOfTile(record, call.size);
    if (!isShifted(record)) averageArea(area);
    else if (!averageShiftedArea(area) && status == StatusOk) return WarningNothingDone;
    return status;
}

template <class T, int channels, class Int>
StatusCode resizeSuper(const T* src, Int srcStep, T* dst, Int dstStep, PointOf<Int> offset, SizeOf<Int> size,
                       const ResizeSpec* spec, uint8_t* buffer) {
    return average<T>({src, srcStep, dst, dstStep, widePoint(offset), wide(size), spec, buffer}, resizeTag<Int>,
                      channels);
}

}  // namespace

#define KRO_EXPORT_SUPER(type, T)                             \
    KRO_EXPORT(kroiResizeSuperInit_##type, init)              \
    KRO_EXPORT(kroiResizeSuperShiftInit_##type, shiftInit<T>) \
    KRO_EXPORT_CHANNELS_AND_WIDTHS(kroiResizeSuper_##type, resizeSuper, T)
KRO_EXPORT_SUPER(8u, uint8_t)
KRO_EXPORT_SUPER(16u, uint16_t)
KRO_EXPORT_SUPER(16s, int16_t)
KRO_EXPORT_SUPER(32f, float)
KRO_EXPORT(kroiResizeSuperInit_L, initFor<int64_t>)

}  // namespace q6::resize
