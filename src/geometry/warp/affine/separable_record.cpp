// The tables of a scale and shift, the rectangle that they cover, and their size.
#include <cmath>

#include "frame/float_environment.h"
#include "geometry/resize/weights.h"
#include "geometry/warp/affine/separable.h"

namespace q6::warp {
namespace {

// ---- Rectangles

bool isCubic(const Scaling& scaling) { return scaling.interpolation == InterCubicBC; }

// Stored sizes rely on the answer, and last bits show it.
bool isWorthTables(const Scaling& scaling) {
    if (!scaling.forward.keepsAxes() || scaling.dataType == DataType64f) return false;
    if (scaling.interpolation == InterLinear) return scaling.dataType != DataType8u;
    const double smallerScale = std::min(std::fabs(scaling.forward.c00), std::fabs(scaling.forward.c11));
    return isCubic(scaling) && smallerScale >= 2.0 / 3;
}

enum class Rounding { Inward, Outward };

Span imageOfStretch(double from, double to, double scale, double shift, Rounding rounding, double tolerance) {
    const double a = from * scale + shift, b = to * scale + shift;
    const double low = scale > 0 ? a : b, high = scale > 0 ? b : a;
    if (rounding == Rounding::Inward)
        return {saturatedInt(std::ceil(low - tolerance)), saturatedInt(std::floor(high + tolerance))};
    const double inward = scale > 0 ? roundingDistance : -roundingDistance;  // so a mirrored whole number gains a pixel
    return {saturatedInt(std::floor(low + inward)), saturatedInt(std::ceil(high - inward))};
}

Bound2DL pixelsOf(Bound2D source, const Scaling& scaling, Rounding rounding, double tolerance) {
    const Affine& map = scaling.forward;
    const Span columns = imageOfStretch(source.x0, source.x1, map.c00, map.c02, rounding, tolerance);
    const Span rows = imageOfStretch(source.y0, source.y1, map.c11, map.c12, rounding, tolerance);
    return intersection(Bound2DL{columns.first, rows.first, columns.last, rows.last}, boundOf(scaling.dstSize));
}

// The pixels whose taps can all be read.
Bound2DL pixelsInMemory(const Scaling& scaling, double tolerance) {
    const auto margin = [&](BorderType side, int ofCubic, int ofLinear) {
        if (!isCubic(scaling)) return ofLinear;
        return scaling.border.beyond(side) ? 0 : ofCubic;
    };
    Bound2D source = boundOf(scaling.srcSize).real();
    source.x0 += margin(BorderInMemLeft, 1, 0);
    source.y0 += margin(BorderInMemTop, 1, 0);
    source.x1 -= margin(BorderInMemRight, 2, 1);
    source.y1 -= margin(BorderInMemBottom, 2, 1);
    return pixelsOf(source, scaling, Rounding::Inward, tolerance);
}

// Sizes depend on the answer, and stay as they are: here every side in memory is read, whatever the kind of the border.
bool hasPixelsInMemory(Scaling scaling) {
    scaling.border.type = scaling.border.flags() | BorderUntouched;
    return !pixelsInMemory(scaling, roundingDistance).isEmpty();
}

// The pixels that are written. Linear tables hold them all; cubic ones only get room for them.
std::optional<Bound2DL> pixelsWritten(const Scaling& scaling, double tolerance) {
    if (!isWorthTables(scaling) || !hasPixelsInMemory(scaling)) return {};
    if (scaling.border.type == BorderReplicate) return boundOf(scaling.dstSize);
    const Bound2D source = boundOf(scaling.srcSize).real();
    const Bound2DL pixels =
        scaling.border.type == BorderConstant
            ? pixelsOf(source.widened(reachOf(scaling.interpolation)), scaling, Rounding::Outward, tolerance)
            : pixelsOf(source, scaling, Rounding::Inward, tolerance);
    return pixels.isEmpty() ? std::nullopt : std::optional(pixels);
}

// ---- Tables

struct Place {
    int32_t index;
    float fraction;
};

double positionOf(const SeparableAxis& axis, int64_t destination) {
    return (double(destination) - axis.shift) * axis.scale;
}

// Positions a hair beside the source are those of its outermost pixels: no border has a share in them.
double positionOffBorder(const SeparableAxis& axis, int64_t destination) {
    const double position = positionOf(axis, destination);
    const double inSource = std::clamp<double>(position, 0, axis.srcLength - 1);
    return std::fabs(position - inSource) <= leastDistance * std::fabs(axis.scale) ? inSource : position;
}

// Positions beyond the range of indices take its end.
Place placeOf(double position, Span indices) {
    if (position < indices.first) return {indices.first, 0};
    if (!(position < double(indices.last) + 1)) return {indices.last, 1};
    const int32_t index = int32_t(std::floor(position));
    return {index, float(position - index)};
}

void tabulateLinear(SeparableAxis& axis, int32_t* index, float* weight, bool mixesBorder) {
    const Span inside = {0, axis.srcLength - 2};
    const Span indices = mixesBorder ? Span{-1, axis.srcLength - 1} : inside;
    bool wasInside = false;
    for (int64_t i = 0; i <= axis.dstLast - axis.dstFirst; ++i) {
        const Place place = placeOf(positionOffBorder(axis, axis.dstFirst + i), indices);
        index[i] = place.index;
        weight[i] = place.fraction;
        if (inside.holds(place.index)) wasInside = true;
        else ++(wasInside ? axis.trailCount : axis.leadCount);
    }
}

[[gnu::noinline]] void tabulateCubic(const SeparableAxis& axis, int32_t* index, float* weights, Span indices, float b,
                                     float c) {
    for (int64_t i = 0; i <= axis.dstLast - axis.dstFirst; ++i) {
        const Place place = placeOf(positionOf(axis, axis.dstFirst + i), indices);
        index[i] = place.index;
        resize::cubicWeights(&place.fraction, 1, weights + 4 * i, b, c);
    }
}

}  // namespace

std::optional<RecordSizes> separableTableSizes(const Scaling& scaling) {
    // Callers store sizes, so only pixels that are missed by mere rounding count. The slack has room for the others, at
    // most one on each side.
    const std::optional<Bound2DL> rect = pixelsWritten(scaling, roundingDistance);
    if (!rect) return {};
    constexpr int head = 240, slack = 64;
    const ByteCount table = 4 * (roundedUp(rect->width(), 32) + roundedUp(rect->height(), 32));
    if (!isCubic(scaling)) return RecordSizes{head + 2 * table + slack, slack};
    const ByteCount quarterOfWeights = roundedUp(4 * rect->width(), 32) + roundedUp(4 * rect->height(), 32) + 2 * 96;
    return RecordSizes{head + table + 4 * quarterOfWeights + slack, table + slack};
}

const SeparableTables* buildSeparableTables(const Scaling& scaling, float b, float c, void* place) {
    const double tolerance = std::min(scaling.border.tolerance(), leastDistance);  // no edge is turned
    const std::optional<Bound2DL> written = pixelsWritten(scaling, tolerance);
    if (!written) return nullptr;
    Bound2DL rect = isCubic(scaling) ? pixelsInMemory(scaling, tolerance) : *written;
    if (rect.isEmpty()) rect = boundOf(Size2DL());  // all is sampled in runs

    Cursor block(place, separableTableSizes(scaling)->record);
    const int weightsEach = isCubic(scaling) ? 4 : 1, boundary = isCubic(scaling) ? 32 : 4;
    SeparableTables* const head = block.take<SeparableTables>(1);
    int32_t* const yIndex = block.take<int32_t>(rect.height(), 4);
    int32_t* const xIndex = block.take<int32_t>(rect.width(), 4);
    float* const yWeight = block.take<float>(rect.height() * weightsEach, boundary);
    float* const xWeight = block.take<float>(rect.width() * weightsEach, boundary);

    const Affine& map = scaling.forward;
    const int32_t width = int32_t(scaling.srcSize.width), height = int32_t(scaling.srcSize.height);
    SeparableAxis y = {1 / map.c11, map.c12, int32_t(rect.y0), int32_t(rect.y1), height, yIndex, yWeight, 0, 0};
    SeparableAxis x = {1 / map.c00, map.c02, int32_t(rect.x0), int32_t(rect.x1), width, xIndex, xWeight, 0, 0};
    const Border border = scaling.border;
    if (isCubic(scaling)) {
        const FlushToZeroScope flushing;
        tabulateCubic(y, yIndex, yWeight,
                      {1 - border.beyond(BorderInMemTop), height - 3 + border.beyond(BorderInMemBottom)}, b, c);
        tabulateCubic(x, xIndex, xWeight,
                      {1 - border.beyond(BorderInMemLeft), width - 3 + border.beyond(BorderInMemRight)}, b, c);
    } else {
        tabulateLinear(y, yIndex, yWeight, border.type == BorderConstant);
        tabulateLinear(x, xIndex, xWeight, border.type == BorderConstant);
    }
    store(head, {y, x, rect});
    return head;
}

ByteCount separableBufferBytes(const WarpRecord& record, Size2DL size) {
    const auto row = [](ByteCount values) {
        return roundedUp(values * 4, 32);
    };
    const int taps = record.interpolation == InterCubicBC ? 4 : 2;
    return row(size.width) + row(size.height) + taps * row(ByteCount(size.width) * record.numChannels) + 64;
}

}  // namespace q6::warp
