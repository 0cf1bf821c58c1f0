// The perspective warp's public functions: the checks, and the way to the affine warp for its records.
#include <kro/perspective.h>

#include "frame/export.h"
#include "geometry/warp/affine/paths.h"
#include "geometry/warp/perspective/rows.h"

namespace q6::warp {
namespace {

bool isBuiltFor(const WarpRecord& record, Form form) {
    return record.interpolation == form.interpolation &&
           isOneOf(record.transformKind, TransformAffine, TransformPerspective) && record.dataType == form.dataType &&
           record.numChannels == form.channels;
}

// Unlike the affine warp's, it is saturated also where no int holds the value.
AnyPixel borderPixelOf(const WarpRecord& record) {
    double values[4];
    std::ranges::transform(record.borderValues, values, [&](double value) {
        return record.dataType == DataType32f ? value : std::clamp<double>(value, INT32_MIN, INT32_MAX);
    });
    return pixelOf(values, record.dataType);
}

// The call's region lies within the destination.
StatusCode warpRegion(const Call& call, Form form, const WarpRecord& record) {
    if (record.transformKind == TransformAffine) return warpAffine(call, form);
    if (!record.borderType.isValid()) return StatusBadBorder;
    const int64_t pixelBytes = record.pixelBytes();
    const Rows<const uint8_t> src = call.src.from(-pixelBytes * record.srcRoiX, -int64_t(record.srcRoiY));
    const Canvas canvas = {call.dst.from(-pixelBytes * call.offset.x, -call.offset.y), form.dataType, form.channels};
    const Job job = {record, src, canvas, borderPixelOf(record)};
    return warpPerspectiveRows(job, boundOf(call.size, call.offset), call.buffer);
}

[[gnu::noinline]] StatusCode warpPerspective(Call call, Form form) {
    const auto [x, y] = call.offset;
    const auto [width, height] = call.size;
    if (anyNull(call.src.first, call.dst.first, call.spec, call.buffer)) return StatusNullPointer;
    if (anyBelow(0, width, height)) return StatusBadSize;
    if (isEmpty(call.size)) return WarningNothingDone;
    const WarpRecord record = recordAt(call.spec);
    if (!isBuiltFor(record, form)) return StatusRecordMismatch;
    if (const StatusCode status = checkPlacement(call, record)) return status;

    call.size = {std::min(width, record.dstWidth - x), std::min(height, record.dstHeight - y)};
    const StatusCode status = warpRegion(call, form, record);
    const bool isReduced = call.size.width < width || call.size.height < height;
    return status == StatusOk && isReduced ? WarningRegionReduced : status;
}

template <int interpolation, class T, int channels>
StatusCode kroiWarpPerspective(const T* src, int srcStep, T* dst, int dstStep, Point2D offset, Size2D size,
                               const WarpSpec* spec, uint8_t* buffer) {
    const Call call = {
        rowsOf<uint8_t>(src, srcStep), rowsOf<uint8_t>(dst, dstStep), widePoint(offset), wide(size), spec, buffer};
    return warpPerspective(call, {TagWarpAffine, interpolation, dataTypeOf<T>, channels});
}

}  // namespace
}  // namespace q6::warp

using namespace q6::warp;
#define KRO_EXPORT_TYPES(name, interpolation)                                        \
    KRO_EXPORT_CHANNELS(name##_8u, R, kroiWarpPerspective, interpolation, uint8_t)   \
    KRO_EXPORT_CHANNELS(name##_16u, R, kroiWarpPerspective, interpolation, uint16_t) \
    KRO_EXPORT_CHANNELS(name##_16s, R, kroiWarpPerspective, interpolation, int16_t)  \
    KRO_EXPORT_CHANNELS(name##_32f, R, kroiWarpPerspective, interpolation, float)
KRO_EXPORT_TYPES(kroiWarpPerspectiveNearest, InterNearest)
KRO_EXPORT_TYPES(kroiWarpPerspectiveLinear, InterLinear)
KRO_EXPORT_TYPES(kroiWarpPerspectiveCubic, InterCubicBC)
