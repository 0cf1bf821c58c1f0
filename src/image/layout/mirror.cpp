// Regions mirrored about their axes and diagonals.
#include <kro/mirror.h>

#include "frame/export.h"
#include "frame/overlap.h"
#include "image/layout/mirror.h"
#include "image/layout/transpose.h"

namespace q6 {

constexpr bool isStraight(int axis) { return axis == AxisHorizontal || axis == AxisVertical || axis == AxisBoth; }
constexpr Reversed reversedBy(int axis) { return {axis != AxisVertical, axis != AxisHorizontal}; }

template <class Part, class P> [[gnu::noinline]] static void mirror(Size2DL size, Rows<P> image, Reversed reversed) {
    const int64_t exchanged = reversed.rows ? size.height / 2 : 0;
    for (int64_t y = 0; y < exchanged; ++y) {
        P* const a = image.row(y);
        P* const b = image.row(size.height - 1 - y);
        if (reversed.columns) exchangeRows<true, Part>(a, b, size.width);
        else exchangeRows<false, Part>(a, b, size.width);
    }
    if (reversed.columns)  // the middle row, or all of them
        for (int64_t y = exchanged; y < size.height - exchanged; ++y) reverseRow<Part>(image.row(y), size.width);
}

template <class T> StatusCode mirrorDiagonally(const T* src, int srcStep, T* dst, int dstStep, Size2D size, int axis) {
    constexpr int bytes = sizeof(T);
    using P = PixelBytes<T, 1>;
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep) || srcStep % bytes || dstStep % bytes) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    const Size2DL to = wide(size), from = {to.height, to.width};
    if (overlap(rowsOf<uint8_t>(src, srcStep), {from.width * bytes, from.height}, rowsOf<uint8_t>(dst, dstStep),
                {to.width * bytes, to.height}))
        return StatusUnsupportedMode;
    const auto source = rowsOf<P>(src, srcStep);
    const auto destination = rowsOf<P>(dst, dstStep);
    if (axis == Axis135) transpose(from, destination.upsideDown(to.height), source.upsideDown(from.height));
    else transpose(from, destination, source);
    return StatusOk;
}

template <class T, Layout layout> StatusCode kroiMirror(T* srcDst, int step, Size2D size, int axis) {
    using P = PixelBytes<T, layout.channels>;
    if (anyNull(srcDst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (!isStraight(axis)) return StatusBadAxis;
    mirror<PixelBytes<T, layout.written>>(wide(size), rowsOf<P>(srcDst, step), reversedBy(axis));
    return StatusOk;
}

template <class T, Layout layout>
StatusCode kroiMirror(const T* src, int srcStep, T* dst, int dstStep, Size2D size, int axis) {
    using P = PixelBytes<T, layout.channels>;
    if constexpr (layout.channels == 1)
        if (axis == Axis45 || axis == Axis135) return mirrorDiagonally(src, srcStep, dst, dstStep, size, axis);
    if (src == dst && srcStep == dstStep) return kroiMirror<T, layout>(dst, dstStep, size, axis);
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (!isStraight(axis)) return StatusBadAxis;
    const auto destination = rowsOf<P>(dst, dstStep);
    mirror<PixelBytes<T, layout.written>>(wide(size), destination, rowsOf<P>(src, srcStep), reversedBy(axis));
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT_LAYOUTS(kroiMirror_8u, , kroiMirror, uint8_t)
KRO_EXPORT_LAYOUTS(kroiMirror_16u, , kroiMirror, uint16_t)
KRO_EXPORT_LAYOUTS(kroiMirror_16s, , kroiMirror, int16_t)
KRO_EXPORT_LAYOUTS(kroiMirror_32s, , kroiMirror, int32_t)
KRO_EXPORT_LAYOUTS(kroiMirror_32f, , kroiMirror, float)
