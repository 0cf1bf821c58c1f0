// Regions filled with one pixel, or one channel of them with one value.
#include <kro/copy.h>

#include "frame/export.h"
#include "frame/image.h"
#include "image/layout/part_filling.h"

namespace q6 {

// A pixel gets the first `written` bytes of the value; the rest of it is neither read nor written.
template <int written, class P> [[gnu::noinline]] static void fill(Size2DL size, Rows<P> dst, const P* value) {
    const FillingOf<written, P> filling(value);
    const auto row = [&](int64_t count, P* to) KRO_INLINE_LAMBDA {
        filling.fill(to, count);
    };
    forEachRow(size, row, dst);
}

template <class T, Layout layout> StatusCode kroiSet(Constants<T, layout> value, T* dst, int dstStep, Size2D size) {
    using P = PixelBytes<T, layout.channels>;
    if (anyNull(valuesOf(value), dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    fill<sizeof(T) * layout.written>(wide(size), rowsOf<P>(dst, dstStep), (const P*)valuesOf(value));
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
