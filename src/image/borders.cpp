// Images with a border around them: constant, replicated, mirrored or periodic.
//
// The rows that hold the source get their left and right border first. Every row above and below is then a copy of a
// finished one, at an index that the kind gives, so borders may be wider and higher than the source.
#include <kro/borders.h>

#include "filters/borders.h"
#include "frame/export.h"
#include "kernels/row/channels.h"
#include "kernels/row/reverse.h"

namespace q6 {

enum class Kind { constant, replicate, mirror, wrap };

namespace {

struct Geometry {
    Size2DL src, dst;
    int64_t top, left;

    template <class Size, class Int> Geometry(Size src, Size dst, Int top, Int left)
        : src(wide(src)), dst(wide(dst)), top(top), left(left) {}
    bool isBad() const {
        return isEmpty(src) || isEmpty(dst) || top < 0 || left < 0 || src.width > dst.width - left || src.height > dst.height - top;
    }
    int64_t right() const { return dst.width - src.width - left; }
};

// Pixels of which the first `size` bytes are moved. The others, an alpha channel, keep their value.
template <int size, Others others, class P> struct Parts {
    static void copy(P* to, const P* from, int64_t count) {
        if constexpr (size == sizeof(P)) copyRow(to, from, count);
        else copyParts<size, others>(to, from, count);
    }
    static void fill(P* to, int64_t count, const P* pixel) {
        using Part = Pixel<uint8_t, size>;
        if constexpr (size == sizeof(P)) fillRow(to, count, pixel);
        else for (const Part part = load((const Part*)pixel); count > 0; --count) store((Part*)to++, part);
    }
    // Pixels before or behind a finished stretch that repeat it with its period.
    static void continueLeft(P* row, int64_t count, int64_t period) {
        for (; count > 0; count -= period) {
            const int64_t piece = std::min(period, count);
            copy(row + count - piece, row + count - piece + period, piece);
        }
    }
    static void continueRight(P* row, int64_t count, int64_t period) {
        for (int64_t x = 0; x < count; x += period) copy(row + x, row + x - period, std::min(period, count - x));
    }
};

// dst is the destination's first pixel; a source that lies there already is not moved.
template <int size, Others others, class P>
[[gnu::noinline]] void makeBorders(Kind kind, const Geometry& g, Rows<const P> src, Rows<P> dst, const P* value) {
    using Row = Parts<size, others, P>;
    const int64_t left = g.left, right = g.right(), width = g.src.width;
    const bool inPlace = src.first == dst.at(left, g.top);
    const int64_t reflected = width - 1, period = kind == Kind::mirror ? 2 * reflected : width;
    for (int64_t y = 0; y < g.src.height; ++y) {
        P* const row = dst.row(g.top + y);
        P* const first = row + left;
        P* const end = first + width;
        if (!inPlace) Row::copy(first, src.row(y), width);
        if (kind == Kind::constant) {
            Row::fill(row, left, value);
            Row::fill(end, right, value);
        } else if (kind == Kind::replicate || (kind == Kind::mirror && width == 1)) {
            Row::fill(row, left, first);
            Row::fill(end, right, end - 1);
        } else if (kind == Kind::mirror) {
            const int64_t before = std::min(left, reflected), after = std::min(right, reflected);
            reverseRow<P>(first - before, first + 1, before);
            reverseRow<P>(end, end - 1 - after, after);
            Row::continueLeft(row, left - before, period);
            Row::continueRight(end + after, right - after, period);
        } else {
            Row::continueLeft(row, left, period);
            Row::continueRight(end, right, period);
        }
    }

    const int64_t height = g.src.height;
    const auto borderRow = [&](int64_t y) {             // y counts from the source's first row
        P* const row = dst.row(g.top + y);
        const auto repeat = [&](int64_t finished) { Row::copy(row, dst.row(g.top + finished), g.dst.width); };
        if (kind == Kind::constant) Row::fill(row, g.dst.width, value);
        else if (kind == Kind::replicate) repeat(y < 0 ? 0 : height - 1);
        else if (kind == Kind::mirror) repeat(mirrored(y, height));
        else repeat((y % height + height) % height);
    };
    for (int64_t y = -g.top; y < 0; ++y) borderRow(y);
    for (int64_t y = height; y < g.dst.height - g.top; ++y) borderRow(y);
}

template <class T, Layout layout>
StatusCode borders(Kind kind, const Geometry& geometry, Rows<const T> src, Rows<T> dst, const T* value = nullptr) {
    using P = Pixel<uint8_t, sizeof(T) * layout.channels>;      // only its size matters
    constexpr int size = sizeof(T) * layout.written;
    const Rows<const P> from = {(const P*)src.first, src.step};
    const Rows<P> to = {(P*)dst.first, dst.step};
    // A constant border promises never to store to the alpha channel. The others may, where that is faster.
    constexpr Others others = layout.keepsAlpha() && sizeof(T) < 4 ? Others::storedBack : Others::untouched;
    if (kind == Kind::constant) makeBorders<size, Others::untouched>(kind, geometry, from, to, (const P*)value);
    else makeBorders<size, others>(kind, geometry, from, to, (const P*)value);
    return StatusOk;
}

// In place the pointer leads to the source inside the larger image.
template <class T, Layout layout>
StatusCode bordersInPlace(Kind kind, const Geometry& geometry, Rows<T> src, const T* value = nullptr) {
    return borders<T, layout>(kind, geometry, src, src.from(-geometry.left * layout.channels, -geometry.top), value);
}

}  // namespace

// The three kinds without a value are one function but for the place of one check: equal pointers mean that the source
// is to stay where it is, which replicated and mirrored borders ask first and periodic ones last.
template <Kind kind, class T, Layout layout, class Int>
StatusCode copyBorder(T* srcDst, Int step, SizeOf<Int> srcSize, SizeOf<Int> dstSize, Int top, Int left) {
    const Geometry geometry(srcSize, dstSize, top, left);
    if (anyNull(srcDst)) return StatusNullPointer;
    if (anyBelow(1, step)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    return bordersInPlace<T, layout>(kind, geometry, Rows<T>{srcDst, step});
}
template <Kind kind, class T, Layout layout, class Int>
StatusCode copyBorder(const T* src, Int srcStep, SizeOf<Int> srcSize, T* dst, Int dstStep, SizeOf<Int> dstSize, Int top, Int left) {
    const auto inPlace = [&] { return copyBorder<kind, T, layout, Int>(dst, dstStep, srcSize, dstSize, top, left); };
    if (kind != Kind::wrap && src == dst) return inPlace();
    const Geometry geometry(srcSize, dstSize, top, left);
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    if (src == dst) return inPlace();
    return borders<T, layout>(kind, geometry, Rows<const T>{src, srcStep}, Rows<T>{dst, dstStep});
}

// A constant border never asks whether the pointers are equal. Several channels have their values behind a pointer,
// which is checked last out of place and before the step in place.
template <class T, Layout layout, class Int>
StatusCode kroiCopyConstBorder(const T* src, Int srcStep, SizeOf<Int> srcSize, T* dst, Int dstStep, SizeOf<Int> dstSize, Int top,
                               Int left, const T* value) {
    const Geometry geometry(srcSize, dstSize, top, left);
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    if (anyNull(value)) return StatusNullPointer;
    return borders<T, layout>(Kind::constant, geometry, Rows<const T>{src, srcStep}, Rows<T>{dst, dstStep}, value);
}
template <class T, Layout layout, class Int>
StatusCode kroiCopyConstBorder(T* srcDst, Int step, SizeOf<Int> srcSize, SizeOf<Int> dstSize, Int top, Int left, const T* value) {
    const Geometry geometry(srcSize, dstSize, top, left);
    if (anyNull(srcDst, value)) return StatusNullPointer;
    if (anyBelow(1, step)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    return bordersInPlace<T, layout>(Kind::constant, geometry, Rows<T>{srcDst, step}, value);
}
template <class T, Layout, class Int>
StatusCode kroiCopyConstBorder(const T* src, Int srcStep, SizeOf<Int> srcSize, T* dst, Int dstStep, SizeOf<Int> dstSize, Int top,
                               Int left, T value) {
    return kroiCopyConstBorder<T, C1, Int>(src, srcStep, srcSize, dst, dstStep, dstSize, top, left, &value);
}
template <class T, Layout, class Int>
StatusCode kroiCopyConstBorder(T* srcDst, Int step, SizeOf<Int> srcSize, SizeOf<Int> dstSize, Int top, Int left, T value) {
    return kroiCopyConstBorder<T, C1, Int>(srcDst, step, srcSize, dstSize, top, left, &value);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_BORDERS(name, ...)           \
    KRO_EXPORT(name##R, __VA_ARGS__)            \
    KRO_EXPORT(name##IR, __VA_ARGS__)           \
    KRO_EXPORT(name##R_L, __VA_ARGS__)          \
    KRO_EXPORT(name##IR_L, __VA_ARGS__)
#define KRO_EXPORT_LAYOUT(t, T, layout)                                                                    \
    KRO_EXPORT_BORDERS(kroiCopyConstBorder_##t##_##layout, kroiCopyConstBorder<T, layout>)                 \
    KRO_EXPORT_BORDERS(kroiCopyReplicateBorder_##t##_##layout, copyBorder<Kind::replicate, T, layout>)
#define KRO_EXPORT_MIRROR(t, T, layout) \
    KRO_EXPORT_BORDERS(kroiCopyMirrorBorder_##t##_##layout, copyBorder<Kind::mirror, T, layout>)
#define KRO_EXPORT_TYPE(t, T)      \
    KRO_EXPORT_LAYOUT(t, T, C1)    \
    KRO_EXPORT_LAYOUT(t, T, C3)    \
    KRO_EXPORT_LAYOUT(t, T, C4)    \
    KRO_EXPORT_LAYOUT(t, T, AC4)   \
    KRO_EXPORT_MIRROR(t, T, C1)    \
    KRO_EXPORT_MIRROR(t, T, C3)    \
    KRO_EXPORT_MIRROR(t, T, C4)
KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(16s, int16_t)
KRO_EXPORT_TYPE(32s, int32_t)
KRO_EXPORT_TYPE(32f, float)
KRO_EXPORT_BORDERS(kroiCopyWrapBorder_32s_C1, copyBorder<Kind::wrap, int32_t, C1>)
KRO_EXPORT_BORDERS(kroiCopyWrapBorder_32f_C1, copyBorder<Kind::wrap, float, C1>)
