// Colours times their pixel's alpha, or times a constant one.
#include "image/alpha/forms.h"
#include "image/alpha/unsigned_rules.h"

namespace q6::alpha {
namespace {

// ---- Alphas from the pixels

template <class T> StatusCode premultiplyPixels(const T* src, int srcStep, T* dst, int dstStep, Size2D size) {
    if (const StatusCode status = checkImages(anyNull(src, dst), size)) return status;
    // The alpha sample is set to full before scaling, so it comes out as 255 * a / 255 = a in
    // bytes. Left as it was, it would be multiplied by itself, and 128 would become 64.
    const auto kernel = [](Samples<T> pixels) KRO_INLINE_LAMBDA {
        return scaled(madeOpaque(pixels), alphasOf(pixels));
    };
    mapImage<Samples<T>::size, C4>(kernel, wide(size), Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep});
    return StatusOk;
}
// Each pixel depends on itself alone, so the source can also be the destination.
template <class T> StatusCode premultiplyPixels(T* srcDst, int step, Size2D size) {
    return premultiplyPixels<T>(srcDst, step, srcDst, step, size);
}

template <class T>
StatusCode premultiplyPlanes(const T* const src[4], int srcStep, T* const dst[4], int dstStep, Size2D size) {
    if (const StatusCode status = checkImages(lacksPlane(src) || lacksPlane(dst), size)) return status;
    const auto kernel = [](Samples<T> c, Samples<T> a) KRO_INLINE_LAMBDA {
        return scaled(c, widen<uint16_t>(a));
    };
    // The three colour passes all read this plane, so the destination's alpha plane is dealt with
    // after them.
    const Rows<const T> alphas = {src[alphaPlane], srcStep};
    for (int plane = 0; plane < alphaPlane; ++plane) {
        const Rows<const T> colours = {src[plane], srcStep};
        mapImage<Samples<T>::size, C1>(kernel, wide(size), Rows<T>{dst[plane], dstStep}, colours, alphas);
    }
    // The same first row is not enough to skip the copy: with different steps, the rows below it
    // lie in different places.
    const bool isInPlace = dst[alphaPlane] == alphas.first && dstStep == srcStep;
    const auto copy = [](int64_t length, T* to, const T* from) {
        copyRow(to, from, length);
    };
    if (!isInPlace) forEachRow(wide(size), copy, Rows<T>{dst[alphaPlane], dstStep}, alphas);
    return StatusOk;
}
template <class T> StatusCode premultiplyPlanes(T* const srcDst[4], int step, Size2D size) {
    return premultiplyPlanes<T>(srcDst, step, srcDst, step, size);
}

// ---- A constant alpha

template <bool writesAlpha, class T> void scaleSamples(Size2DL samples, Rows<T> dst, Rows<const T> src, T alpha) {
    const auto kernel = [=](Samples<T> c) KRO_INLINE_LAMBDA {
        // With writesAlpha, the source's alpha is ignored and the constant takes its place: for an
        // alpha of 128 in bytes, the alpha sample becomes 255 * 128 / 255 = 128, while a colour of
        // 200 becomes about 100.
        return scaled(writesAlpha ? madeOpaque(c) : c, Alphas<T>(alpha));
    };
    mapImage<Samples<T>::size, C1>(kernel, samples, dst, src);
}

template <class T, Layout layout>
StatusCode premultiplyConstant(const T* src, int srcStep, T alpha, T* dst, int dstStep, Size2D size) {
    if (const StatusCode status = checkImages(anyNull(src, dst), size)) return status;
    // The width is widened before it is multiplied, because four channels of 2^30 pixels make 2^32
    // samples, too many for an int.
    const Size2DL samples = {int64_t(size.width) * layout.channels, size.height};
    // A layout that keeps alpha in the compositions has it written here: its fourth sample
    // receives the constant.
    scaleSamples<layout.keepsAlpha(), T>(samples, {dst, dstStep}, {src, srcStep}, alpha);
    return StatusOk;
}
template <class T, Layout layout> StatusCode premultiplyConstant(T alpha, T* srcDst, int step, Size2D size) {
    return premultiplyConstant<T, layout>(srcDst, step, alpha, srcDst, step, size);
}

template <class T>
StatusCode premultiplyConstantPlanes(const T* const src[4], int srcStep, T alpha, T* const dst[4], int dstStep,
                                     Size2D size) {
    // All four source planes must be present, although the alpha plane of the source is never
    // read.
    if (const StatusCode status = checkImages(lacksPlane(src) || lacksPlane(dst), size)) return status;
    for (int plane = 0; plane < alphaPlane; ++plane)
        scaleSamples<false, T>(wide(size), {dst[plane], dstStep}, {src[plane], srcStep}, alpha);
    // The alpha plane is filled with the constant itself, to match the colours that were just
    // scaled by it. This comes after the checks, so a call that fails them writes nothing.
    const Filling<T> filling(&alpha);
    const auto fill = [&](int64_t length, T* row) {
        filling.fill(row, length);
    };
    forEachRow(wide(size), fill, Rows<T>{dst[alphaPlane], dstStep});
    return StatusOk;
}
// In place, the old alphas are lost: they do not affect the colours, and the constant overwrites
// them.
template <class T> StatusCode premultiplyConstantPlanes(T alpha, T* const srcDst[4], int step, Size2D size) {
    return premultiplyConstantPlanes<T>(srcDst, step, alpha, srcDst, step, size);
}

}  // namespace

KRO_EXPORT_PLACES(kroiAlphaPremul_8u_AC4, , premultiplyPixels<uint8_t>)
KRO_EXPORT_PLACES(kroiAlphaPremul_8u_AP4, , premultiplyPlanes<uint8_t>)
KRO_EXPORT_PLACES(kroiAlphaPremul_16u_AC4, , premultiplyPixels<uint16_t>)
KRO_EXPORT_PLACES(kroiAlphaPremul_16u_AP4, , premultiplyPlanes<uint16_t>)

KRO_EXPORT_LAYOUTS(kroiAlphaPremulC_8u, , premultiplyConstant, uint8_t)
KRO_EXPORT_LAYOUTS(kroiAlphaPremulC_16u, , premultiplyConstant, uint16_t)
KRO_EXPORT_PLACES(kroiAlphaPremulC_8u_AP4, , premultiplyConstantPlanes<uint8_t>)
KRO_EXPORT_PLACES(kroiAlphaPremulC_16u_AP4, , premultiplyConstantPlanes<uint16_t>)

}  // namespace q6::alpha
