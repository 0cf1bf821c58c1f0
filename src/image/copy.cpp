// Copies between images of the same element type: whole pixels, some of their channels, or other numbers of channels.
#include <kro/copy.h>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/channels.h"

namespace q6 {

// Moves pixels without looking at their values: the callers' types are recast to pixels of bytes
// or of unsigned elements, and row functions do the work. kroiCopy covers whole pixels and parts
// of them, kroiCopyToPlanes and kroiCopyFromPlanes go between interleaved pixels and planes, and
// kroiDup spreads one byte over a pixel. The exported functions test pointers first and the size
// second, then pass rows with the steps as given.
template <class T, int channels> using Moving = Pixel<uint8_t, sizeof(T) * channels>;   // only a pixel's size matters

// Copies the first `size` bytes of every pixel P to a pixel Q.
template <int size, Others others, class P, class Q>
[[gnu::noinline]] void copyParts(Size2DL region, Rows<P> dst, Rows<const Q> src) {
    // Q is read and P is written; both hold at least `size` bytes, but their own sizes may differ.
    forEachRow(region, [](int64_t count, P* to, const Q* from) KRO_INLINE_LAMBDA {
        // Without other bytes in either pixel a row is one solid block. Otherwise the row function
        // of the same name is called, picked by its pointer arguments.
        if constexpr (sizeof(P) == size && sizeof(Q) == size) copyRow(to, from, count);
        else copyParts<size, others>(to, from, count);
    }, dst, src);
}

// Pixels of `from` channels, of which `copied` go to pixels of `to` channels.
template <class T, int from, int to, int copied, class Int>
StatusCode kroiCopy(const T* src, Int srcStep, T* dst, Int dstStep, SizeOf<Int> size) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    Size2DL region = wide(size);
    if constexpr (from == copied && to == copied) {
        using Byte = Pixel<uint8_t, 1>;
        // Whole pixels are counted as bytes, so that all types and channel counts share one
        // instance of copyParts: 100 pixels of 32f_C3 become 100 * 4 * 3 = 1200.
        region.width *= sizeof(T) * copied;
        copyParts<1, Others::untouched>(region, Rows<Byte>{(Byte*)dst, dstStep}, Rows<const Byte>{(const Byte*)src, srcStep});
    } else {
        using P = Moving<T, to>;
        using Q = Moving<T, from>;
        // True for three channels of 8 or 16 bits, which make 3 or 6 bytes, and for 8u_C1C3R.
        // Three channels of 32 bits make 12 bytes and use untouched, as do the other single
        // channels, such as 16u_C1C3R.
        constexpr bool storesBack = sizeof(T) * copied <= 6 && (copied == 3 || (to == 3 && from == 1 && sizeof(T) == 1));
        copyParts<sizeof(T) * copied, storesBack ? Others::storedBack : Others::untouched>(
            region, Rows<P>{(P*)dst, dstStep}, Rows<const Q>{(const Q*)src, srcStep});
    }
    return StatusOk;
}

// Channel c of every pixel goes to plane c, and back.
template <class E, int channels, class... Planes>
[[gnu::noinline]] void split(Size2DL size, Rows<const Pixel<E, channels>> src, Planes... dst) {
    // The rows after the lambda must come in the order of its parameters, source first. The order
    // of the planes decides which channel each one gets.
    forEachRow(size, [](int64_t count, auto* from, auto*... to) KRO_INLINE_LAMBDA { splitRow({to...}, from, count); }, src, dst...);
}
template <class E, int channels, class... Planes>
[[gnu::noinline]] void join(Size2DL size, Rows<Pixel<E, channels>> dst, Planes... src) {
    forEachRow(size, [](int64_t count, auto* to, auto*... from) KRO_INLINE_LAMBDA { joinRows(to, {from...}, count); }, dst, src...);
}

// The indices c name the planes and, by their number, give the channels of a pixel: 0, 1, 2 means
// three.
template <class T, int... c>
StatusCode kroiCopyToPlanes(const T* src, int srcStep, T* const* dst, int dstStep, Size2D size) {
    using E = UnsignedLike<T>;
    // The array is tested before its entries are read, and one missing plane refuses the call
    // before anything is written.
    if (anyNull(src, dst) || anyNull(dst[c]...)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    split(wide(size), Rows<const Pixel<E, sizeof...(c)>>{(const Pixel<E, sizeof...(c)>*)src, srcStep}, Rows<E>{(E*)dst[c], dstStep}...);
    return StatusOk;
}
template <class T, int... c>
StatusCode kroiCopyFromPlanes(const T* const* src, int srcStep, T* dst, int dstStep, Size2D size) {
    using E = UnsignedLike<T>;
    if (anyNull(src, dst) || anyNull(src[c]...)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    // Each index adds one plane, and all planes share srcStep.
    join(wide(size), Rows<Pixel<E, sizeof...(c)>>{(Pixel<E, sizeof...(c)>*)dst, dstStep}, Rows<const E>{(const E*)src[c], srcStep}...);
    return StatusOk;
}

template <int channels>
StatusCode kroiDup(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size) {
    using P = Pixel<uint8_t, channels>;
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    // Every channel gets the byte, the fourth included, whereas kroiCopy_8u_C1C4R copies to just
    // one of the four.
    forEachRow(wide(size), [](int64_t count, P* to, const uint8_t* from) KRO_INLINE_LAMBDA { repeatRow(to, from, count); },
               Rows<P>{(P*)dst, dstStep}, Rows<const uint8_t>{src, srcStep});
    return StatusOk;
}

}  // namespace q6

using namespace q6;
// The numbers are the channels of the source, those of the destination, and those copied. Copying
// starts at the channel pointed to, so C3CR can move another one if the caller offsets the
// pointers. The _L forms have the same arguments; Int follows from their signature.
#define KRO_EXPORT_COPY(t, T)                                \
    KRO_EXPORT(kroiCopy_##t##_C1R, kroiCopy<T, 1, 1, 1>)     \
    KRO_EXPORT(kroiCopy_##t##_C3R, kroiCopy<T, 3, 3, 3>)     \
    KRO_EXPORT(kroiCopy_##t##_C4R, kroiCopy<T, 4, 4, 4>)     \
    KRO_EXPORT(kroiCopy_##t##_AC4R, kroiCopy<T, 4, 4, 3>)    \
    KRO_EXPORT(kroiCopy_##t##_C1R_L, kroiCopy<T, 1, 1, 1>)   \
    KRO_EXPORT(kroiCopy_##t##_C3R_L, kroiCopy<T, 3, 3, 3>)   \
    KRO_EXPORT(kroiCopy_##t##_C4R_L, kroiCopy<T, 4, 4, 4>)   \
    KRO_EXPORT(kroiCopy_##t##_AC4R_L, kroiCopy<T, 4, 4, 3>)  \
    KRO_EXPORT(kroiCopy_##t##_C3C1R, kroiCopy<T, 3, 1, 1>)   \
    KRO_EXPORT(kroiCopy_##t##_C4C1R, kroiCopy<T, 4, 1, 1>)   \
    KRO_EXPORT(kroiCopy_##t##_C1C3R, kroiCopy<T, 1, 3, 1>)   \
    KRO_EXPORT(kroiCopy_##t##_C1C4R, kroiCopy<T, 1, 4, 1>)   \
    KRO_EXPORT(kroiCopy_##t##_C3CR, kroiCopy<T, 3, 3, 1>)    \
    KRO_EXPORT(kroiCopy_##t##_C4CR, kroiCopy<T, 4, 4, 1>)    \
    KRO_EXPORT(kroiCopy_##t##_C3AC4R, kroiCopy<T, 3, 4, 3>)  \
    KRO_EXPORT(kroiCopy_##t##_AC4C3R, kroiCopy<T, 4, 3, 3>)  \
    KRO_EXPORT(kroiCopy_##t##_C3P3R, kroiCopyToPlanes<T, 0, 1, 2>)       \
    KRO_EXPORT(kroiCopy_##t##_C4P4R, kroiCopyToPlanes<T, 0, 1, 2, 3>)    \
    KRO_EXPORT(kroiCopy_##t##_P3C3R, kroiCopyFromPlanes<T, 0, 1, 2>)     \
    KRO_EXPORT(kroiCopy_##t##_P4C4R, kroiCopyFromPlanes<T, 0, 1, 2, 3>)
KRO_EXPORT_COPY(8u, uint8_t)
KRO_EXPORT_COPY(16u, uint16_t)
KRO_EXPORT_COPY(16s, int16_t)
KRO_EXPORT_COPY(32s, int32_t)
KRO_EXPORT_COPY(32f, float)
KRO_EXPORT(kroiDup_8u_C1C3R, kroiDup<3>)
KRO_EXPORT(kroiDup_8u_C1C4R, kroiDup<4>)
