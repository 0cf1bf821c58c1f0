// The affine warp's public functions: the checks, and the choice of a path.
#include "frame/export.h"
#include "geometry/warp/affine/paths.h"
#include "geometry/warp/affine/separable.h"

namespace q6::warp {

static bool isBuiltFor(const WarpRecord& record, Form form) {
    return record.interpolation == form.interpolation && record.transformKind == TransformAffine &&
           record.dataType == form.dataType && record.numChannels == form.channels;
}

static StatusCode warpRegion(const Job& job, Bound2DL region, uint8_t* buffer) {
    const WarpRecord& record = job.record;
    if (record.integerShift) return copyShifted(job, region);
    if (warpTurned(job, region)) return StatusOk;
    if (record.separableTables && suitsSeparablePath(record)) return warpSeparably(job, region, buffer);
    return warpRuns(job, region);
}

StatusCode warpAffine(const Call& call, Form form) {
    const auto [x, y] = call.offset;
    const auto [width, height] = call.size;
    if (call.spec && tagAt(call.spec) != form.tag) return StatusRecordMismatch;
    if (anyNull(call.src.first, call.dst.first, call.spec, call.buffer)) return StatusNullPointer;
    if (std::min(width, height) == 0) return WarningNothingDone;
    const WarpRecord record = recordAt(call.spec);
    if (!isBuiltFor(record, form)) return StatusRecordMismatch;
    if (isEmpty(call.size)) return StatusBadSize;
    if (const StatusCode status = checkPlacement(call, record)) return status;
    if (!record.borderType.isValid()) return StatusBadBorder;

    const Size2DL size = {std::min(width, record.dstWidth - x), std::min(height, record.dstHeight - y)};
    const Canvas canvas = {call.dst.from(-x * record.pixelBytes(), -y), form.dataType, form.channels};
    const Job job = {record, call.src, canvas, pixelOf(record.borderValues, form.dataType)};
    const StatusCode status = warpRegion(job, boundOf(size, call.offset), call.buffer);
    const bool isReduced = size.width < width || size.height < height;
    return status == StatusOk && isReduced ? WarningRegionReduced : status;
}

template <int interpolation, class T, int channels, class Int>
static StatusCode kroiWarpAffine(const T* src, Int srcStep, T* dst, Int dstStep, PointOf<Int> offset, SizeOf<Int> size,
                                 const WarpSpec* spec, uint8_t* buffer) {
    const Call call = {
        rowsOf<uint8_t>(src, srcStep), rowsOf<uint8_t>(dst, dstStep), widePoint(offset), wide(size), spec, buffer};
    return warpAffine(call, {affineTag<Int>, interpolation, dataTypeOf<T>, channels});
}

}  // namespace q6::warp

using namespace q6::warp;
#define KRO_EXPORT_TYPES(name, interpolation)                                           \
    KRO_EXPORT_CHANNELS_AND_WIDTHS(name##_8u, kroiWarpAffine, interpolation, uint8_t)   \
    KRO_EXPORT_CHANNELS_AND_WIDTHS(name##_16u, kroiWarpAffine, interpolation, uint16_t) \
    KRO_EXPORT_CHANNELS_AND_WIDTHS(name##_16s, kroiWarpAffine, interpolation, int16_t)  \
    KRO_EXPORT_CHANNELS_AND_WIDTHS(name##_32f, kroiWarpAffine, interpolation, float)    \
    KRO_EXPORT_CHANNELS_AND_WIDTHS(name##_64f, kroiWarpAffine, interpolation, double)
KRO_EXPORT_TYPES(kroiWarpAffineNearest, InterNearest)
KRO_EXPORT_TYPES(kroiWarpAffineLinear, InterLinear)
KRO_EXPORT_TYPES(kroiWarpAffineCubic, InterCubicBC)
