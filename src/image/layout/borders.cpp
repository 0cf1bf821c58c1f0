// Images with a border around them: constant, replicated, mirrored or periodic.
//
// The rows that hold the source get their left and right border first. Every row above and below is then a copy of a
// finished one, at an index that the kind gives, so borders may be wider and higher than the source.
#include <kro/borders.h>

#include <algorithm>

#include "frame/export.h"
#include "image/layout/border_copy.h"
#include "image/layout/part_filling.h"
#include "kernels/row/channels.h"
#include "kernels/row/reverse.h"

namespace q6 {

namespace {

// Pixels of which the first `size` bytes are moved. The others, an alpha channel, keep their value.
template <int size, Others others, class P> struct Parts {
    KRO_INLINE static void copy(P* to, const P* from, int64_t count) {
        if constexpr (size == sizeof(P)) copyRow(to, from, count);
        else copyParts<size, others>(to, from, count);
    }
    // Pixels before or behind a finished stretch that repeat it with its period. Every step doubles the stretch.
    static void continueLeft(P* row, int64_t count, int64_t period) {
        for (int64_t piece; count > 0; count -= piece, period *= 2) {
            piece = std::min(period, count);
            copy(row + count - piece, row + count - piece + period, piece);
        }
    }
    static void continueRight(P* row, int64_t count, int64_t period) {
        for (int64_t piece; count > 0; count -= piece, row += piece, period *= 2) {
            piece = std::min(period, count);
            copy(row, row - period, piece);
        }
    }
};

// An image within a larger one, whose first pixel `dst` is. A source that lies there already is not moved.
template <int size, Others others, class P> struct Surrounded {
    using Row = Parts<size, others, P>;
    using Fill = FillingOf<size, P>;
    const BorderGeometry& g;
    const Rows<const P> src;
    const Rows<P> dst;
    const int64_t left = g.left, right = g.right(), width = g.src.width, height = g.src.height;
    const Rows<P> inner = dst.from(left, g.top);
    const bool inPlace = src.first == inner.first;

    // The borders beside the source are made from the source, too: what was just written is slow to read.
    template <class MakeSides> KRO_INLINE void eachRow(MakeSides makeSides) const {
        const int64_t bytes = width * int64_t(sizeof(P));
        if (size == sizeof(P) && !inPlace && left <= 1 && right <= 1 && bytes > 16 && bytes <= 256) {
            // The planes of volumes are like this. With so little to do in a row, calls and decisions would show.
            for (int64_t y = 0; y < height; ++y) {
                copyShort(inner.row(y), src.row(y), bytes);
                makeSides(inner.row(y), src.row(y));
            }
            return;
        }
        for (int64_t y = 0; y < height; ++y) {
            const P* const from = src.row(y);
            P* const first = inner.row(y);
            if (!inPlace) Row::copy(first, from, width);
            makeSides(first, from);
        }
    }
    // y counts from the source's first row.
    template <class Make> KRO_INLINE void eachBorderRow(Make make) const {
        for (int64_t y = -g.top; y < 0; ++y) make(dst.row(g.top + y), y);
        for (int64_t y = height; y < g.dst.height - g.top; ++y) make(dst.row(g.top + y), y);
    }
    template <class Finished> KRO_INLINE void repeatRows(Finished finished) const {
        eachBorderRow([=, this](P* row, int64_t y)
                          KRO_INLINE_LAMBDA { Row::copy(row, dst.row(g.top + finished(y)), g.dst.width); });
    }

    KRO_INLINE void fill(const P* value) const {
        const Fill filling(value);
        const int64_t before = left, inside = width, after = right, whole = g.dst.width;  // kept in registers
        eachRow([=](P* first, const P*) KRO_INLINE_LAMBDA {
            filling.fill(first - before, before);
            filling.fill(first + inside, after);
        });
        eachBorderRow([=](P* row, int64_t) KRO_INLINE_LAMBDA { filling.fill(row, whole); });
    }
    KRO_INLINE void replicate() const {
        eachRow([this](P* first, const P* from) KRO_INLINE_LAMBDA {
            Fill(from).fill(first - left, left);
            Fill(from + width - 1).fill(first + width, right);
        });
        repeatRows([this](int64_t y) KRO_INLINE_LAMBDA { return y < 0 ? 0 : height - 1; });
    }
    // Mirrored borders repeat with twice the length of the source, less the two pixels that are not repeated.
    template <bool isMirror> KRO_INLINE void repeat() const {
        const bool reflects = isMirror && width > 1;
        const int64_t reach = reflects ? width - 1 : width, period = reflects ? 2 * reach : width;
        const int64_t before = std::min(left, reach), after = std::min(right, reach);
        eachRow([=, this](P* first, const P* from) KRO_INLINE_LAMBDA {
            P* const end = first + width;
            if (reflects) {
                reverseRow<P>(first - before, from + 1, before);
                reverseRow<P>(end, from + reach - after, after);
            } else {
                Row::copy(first - before, from + width - before, before);
                Row::copy(end, from, after);
            }
            Row::continueLeft(first - left, left - before, period);
            Row::continueRight(end + after, right - after, period);
        });
        repeatRows([this](int64_t y)
                       KRO_INLINE_LAMBDA { return isMirror ? mirrored(y, height) : (y % height + height) % height; });
    }
};

template <BorderCopy kind, int size, Others others, class P>
[[gnu::noinline]] void makeBorders(const BorderGeometry& geometry, Rows<const P> src, Rows<P> dst, const P* value) {
    const Surrounded<size, others, P> image = {geometry, src, dst};
    if constexpr (kind == BorderCopy::constant) image.fill(value);
    else if constexpr (kind == BorderCopy::replicate) image.replicate();
    else image.template repeat<kind == BorderCopy::mirror>();
}

template <BorderCopy kind, class T, Layout layout>
StatusCode borders(const BorderGeometry& geometry, Rows<const T> src, Rows<T> dst, const T* value = nullptr) {
    using P = PixelBytes<T, layout.channels>;
    // A constant border promises never to store to the alpha channel. The others may, where that is faster.
    constexpr Others others =
        layout.keepsAlpha() && kind != BorderCopy::constant && sizeof(T) < 4 ? Others::storedBack : Others::untouched;
    makeBorders<kind, sizeof(T) * layout.written, others>(geometry, rowsOf<P>(src), rowsOf<P>(dst), (const P*)value);
    return StatusOk;
}

// In place the pointer leads to the source inside the larger image.
template <BorderCopy kind, class T, Layout layout>
StatusCode bordersInPlace(const BorderGeometry& geometry, Rows<T> src, const T* value = nullptr) {
    return borders<kind, T, layout>(geometry, src, src.from(-geometry.left * layout.channels, -geometry.top), value);
}

}  // namespace

template <BorderCopy kind, class P>
void copyWithBorder(const BorderGeometry& geometry, Rows<const P> src, Rows<P> dst, const P* value) {
    makeBorders<kind, sizeof(P), Others::untouched>(geometry, src, dst, value);
}
#define INSTANCE(kind, bytes)                                                                                \
    template void copyWithBorder<BorderCopy::kind>(const BorderGeometry&, Rows<const Pixel<uint8_t, bytes>>, \
                                                   Rows<Pixel<uint8_t, bytes>>, const Pixel<uint8_t, bytes>*);
#define INSTANCES(bytes) INSTANCE(constant, bytes) INSTANCE(replicate, bytes) INSTANCE(mirror, bytes)
INSTANCES(1)
INSTANCES(2)
INSTANCES(3)
INSTANCES(4)
INSTANCES(6)
INSTANCES(8)
INSTANCES(12)
INSTANCES(16)
INSTANCE(wrap, 4)

// The three kinds without a value are one function but for the place of one check: equal pointers mean that the source
// is to stay where it is, which replicated and mirrored borders ask first and periodic ones last.
template <BorderCopy kind, class T, Layout layout, class Int>
StatusCode copyBorder(T* srcDst, Int step, SizeOf<Int> srcSize, SizeOf<Int> dstSize, Int top, Int left) {
    const BorderGeometry geometry = {wide(srcSize), wide(dstSize), top, left};
    if (anyNull(srcDst)) return StatusNullPointer;
    if (anyBelow(1, step)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    return bordersInPlace<kind, T, layout>(geometry, Rows<T>{srcDst, step});
}
template <BorderCopy kind, class T, Layout layout, class Int>
StatusCode copyBorder(const T* src, Int srcStep, SizeOf<Int> srcSize, T* dst, Int dstStep, SizeOf<Int> dstSize, Int top,
                      Int left) {
    const auto inPlace = [&] {
        return copyBorder<kind, T, layout, Int>(dst, dstStep, srcSize, dstSize, top, left);
    };
    if (kind != BorderCopy::wrap && src == dst) return inPlace();
    const BorderGeometry geometry = {wide(srcSize), wide(dstSize), top, left};
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    if (src == dst) return inPlace();
    return borders<kind, T, layout>(geometry, Rows<const T>{src, srcStep}, Rows<T>{dst, dstStep});
}

// A constant border never asks whether the pointers are equal. Several channels have their values behind a pointer,
// which is checked last out of place and before the step in place.
template <class T, Layout layout, class Int>
StatusCode kroiCopyConstBorder(const T* src, Int srcStep, SizeOf<Int> srcSize, T* dst, Int dstStep, SizeOf<Int> dstSize,
                               Int top, Int left, const T* value) {
    const BorderGeometry geometry = {wide(srcSize), wide(dstSize), top, left};
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    if (anyNull(value)) return StatusNullPointer;
    return borders<BorderCopy::constant, T, layout>(geometry, Rows<const T>{src, srcStep}, Rows<T>{dst, dstStep},
                                                    value);
}
template <class T, Layout layout, class Int>
StatusCode kroiCopyConstBorder(T* srcDst, Int step, SizeOf<Int> srcSize, SizeOf<Int> dstSize, Int top, Int left,
                               const T* value) {
    const BorderGeometry geometry = {wide(srcSize), wide(dstSize), top, left};
    if (anyNull(srcDst, value)) return StatusNullPointer;
    if (anyBelow(1, step)) return StatusBadStep;
    if (geometry.isBad()) return StatusBadSize;
    return bordersInPlace<BorderCopy::constant, T, layout>(geometry, Rows<T>{srcDst, step}, value);
}
template <class T, Layout, class Int>
StatusCode kroiCopyConstBorder(const T* src, Int srcStep, SizeOf<Int> srcSize, T* dst, Int dstStep, SizeOf<Int> dstSize,
                               Int top, Int left, T value) {
    return kroiCopyConstBorder<T, C1, Int>(src, srcStep, srcSize, dst, dstStep, dstSize, top, left, &value);
}
template <class T, Layout, class Int>
StatusCode kroiCopyConstBorder(T* srcDst, Int step, SizeOf<Int> srcSize, SizeOf<Int> dstSize, Int top, Int left,
                               T value) {
    return kroiCopyConstBorder<T, C1, Int>(srcDst, step, srcSize, dstSize, top, left, &value);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_BORDERS(name, ...)  \
    KRO_EXPORT(name##R, __VA_ARGS__)   \
    KRO_EXPORT(name##IR, __VA_ARGS__)  \
    KRO_EXPORT(name##R_L, __VA_ARGS__) \
    KRO_EXPORT(name##IR_L, __VA_ARGS__)
#define KRO_EXPORT_LAYOUT(t, T, layout)                                                    \
    KRO_EXPORT_BORDERS(kroiCopyConstBorder_##t##_##layout, kroiCopyConstBorder<T, layout>) \
    KRO_EXPORT_BORDERS(kroiCopyReplicateBorder_##t##_##layout, copyBorder<BorderCopy::replicate, T, layout>)
#define KRO_EXPORT_MIRROR(t, T, layout) \
    KRO_EXPORT_BORDERS(kroiCopyMirrorBorder_##t##_##layout, copyBorder<BorderCopy::mirror, T, layout>)
#define KRO_EXPORT_TYPE(t, T)    \
    KRO_EXPORT_LAYOUT(t, T, C1)  \
    KRO_EXPORT_LAYOUT(t, T, C3)  \
    KRO_EXPORT_LAYOUT(t, T, C4)  \
    KRO_EXPORT_LAYOUT(t, T, AC4) \
    KRO_EXPORT_MIRROR(t, T, C1)  \
    KRO_EXPORT_MIRROR(t, T, C3)  \
    KRO_EXPORT_MIRROR(t, T, C4)
KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(16s, int16_t)
KRO_EXPORT_TYPE(32s, int32_t)
KRO_EXPORT_TYPE(32f, float)
KRO_EXPORT_BORDERS(kroiCopyWrapBorder_32s_C1, copyBorder<BorderCopy::wrap, int32_t, C1>)
KRO_EXPORT_BORDERS(kroiCopyWrapBorder_32f_C1, copyBorder<BorderCopy::wrap, float, C1>)
