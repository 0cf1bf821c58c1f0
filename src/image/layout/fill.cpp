// Regions filled with one pixel, or one channel of them with one value.
#include <kro/copy.h>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/copy.h"

namespace q6 {

// Part is what a pixel P gets; where it is smaller, the rest of P is neither read nor written.
template <class Part, class P> [[gnu::noinline]] static void fill(Size2DL size, Rows<P> dst, const Part* value) {
    if constexpr (sizeof(Part) == sizeof(P)) {
        const Filling<P> filling((const P*)value);
        forEachRow(
            size, [&](int64_t count, P* row) KRO_INLINE_LAMBDA { filling.fill(row, count); }, dst);
    } else {
        const Part part = load(value);
        forEachRow(
            size,
            [=](int64_t count, P* row) KRO_INLINE_LAMBDA {
#pragma GCC unroll 8
                for (int64_t x = 0; x < count; ++x) store((Part*)(row + x), part);
            },
            dst);
    }
}

template <class T, Layout layout> StatusCode kroiSet(Constants<T, layout> value, T* dst, int dstStep, Size2D size) {
    if (anyNull(valuesOf(value), dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    fill(wide(size), rowsOf<PixelBytes<T, layout.channels>>(dst, dstStep),
         (const PixelBytes<T, layout.written>*)valuesOf(value));
    return StatusOk;
}

inline constexpr Layout oneOfC3 = {3, 1}, oneOfC4 = {4, 1};

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_SET(t, T)                            \
    KRO_EXPORT_C1_C3_C4_AC4(kroiSet_##t, R, kroiSet, T) \
    KRO_EXPORT(kroiSet_##t##_C3CR, kroiSet<T, oneOfC3>) \
    KRO_EXPORT(kroiSet_##t##_C4CR, kroiSet<T, oneOfC4>)
KRO_EXPORT_SET(8u, uint8_t)
KRO_EXPORT_SET(16u, uint16_t)
KRO_EXPORT_SET(16s, int16_t)
KRO_EXPORT_SET(32s, int32_t)
KRO_EXPORT_SET(32f, float)
