// The forms that composition is exported in: their checks, and the walk over rows and planes.
//
// An element type brings a struct with its Element and, for every AlphaType, the rows that its forms need. Lengths
// count samples, and the destination may be either source.
//
//     pixels<type>(length, dst, src1, src2)                   four channels, of which the last is alpha
//     alphas<type>(length, dst, a1, a2)                       alphas alone; premultiplied types other than atop
//     plane<type>(length, dst, c1, a1, c2, a2)                a plane of colours, with two planes of alphas
//     constant<type, layout>(length, dst, c1, a1, c2, a2)     two constant alphas; the layout is C1 or AC4
//
// Rows without gaps are not joined into one, since some results depend on their place in the row.
#pragma once

#include <array>

#include "frame/export.h"
#include "frame/overlap.h"
#include "image/alpha/operations.h"
#include "kernels/map_image.h"
#include "kernels/row/copy.h"

namespace q6::alpha {

inline constexpr int alphaPlane = 3;  // and so many planes of colours come before it

template <class T> bool lacksPlane(const T* const planes[4]) {
    return !planes || anyNull(planes[0], planes[1], planes[2], planes[3]);
}

inline StatusCode checkImages(bool lacksImage, Size2D size) {
    if (lacksImage) return StatusNullPointer;
    return isEmpty(size) ? StatusBadSize : StatusOk;
}
inline StatusCode check(bool lacksImage, Size2D size, unsigned type, unsigned types = alphaTypes) {
    if (const StatusCode status = checkImages(lacksImage, size)) return status;
    return type < types ? StatusOk : StatusBadAlphaType;
}

// What `pick` answers for a type that is only known at run time: pick<type>() is asked for each of them.
template <int types = alphaTypes, class Pick> auto chosenFor(AlphaType type, Pick) {
    static constexpr auto table = []<int... i>(std::integer_sequence<int, i...>) {
        return std::array{Pick().template operator()<AlphaType(i)>()...};
    }
    (std::make_integer_sequence<int, types>());
    return table[type];
}

// A row as mapRow's destination.
template <Layout layout, class T> KRO_INLINE auto destinationIn(T* row) {
    if constexpr (layout.keepsAlpha()) return KeepAlpha<T>{row};
    else return row;
}

// Calls row(length, dst, src1, src2) for every row. Floats are also defined where the destination is a source moved
// along its rows: they then go pixel by pixel from the left, and see what was written before them.
template <int channels, class Row, class T>
KRO_INLINE void composeRows(Row row, Size2D size, Rows<T> dst, Rows<const T> src1, Rows<const T> src2) {
    const int64_t length = int64_t(size.width) * channels;
    for (int64_t y = 0; y < size.height; ++y) {
        const auto isMoved = [to = dst.row(y), length](const T* from) {
            return from != to && overlap(from, to, length);
        };
        const bool goesByPixels = std::is_same_v<T, float> && (isMoved(src1.row(y)) || isMoved(src2.row(y)));
        const int64_t together = goesByPixels ? channels : length;
        for (int64_t i = 0; i < length; i += together) row(together, dst.at(i, y), src1.at(i, y), src2.at(i, y));
    }
}

template <class T> void secondAlphas(int64_t length, T* dst, const T*, const T* a2) { copyRow(dst, a2, length); }

// ---- Alphas from the pixels

template <class Kernels, class T = typename Kernels::Element>
StatusCode composeAlphas(const T* src1, int src1Step, const T* src2, int src2Step, T* dst, int dstStep, Size2D size,
                         AlphaType type) {
    if (const StatusCode status = check(anyNull(src1, src2, dst), size, type)) return status;
    const auto row = chosenFor(type, []<AlphaType each>() {
        if constexpr (operationOf(each) == AlphaAtop) return &secondAlphas<T>;
        else return &Kernels::template alphas<premultipliedTwin(each)>;
    });
    composeRows<1>(row, size, Rows<T>{dst, dstStep}, {src1, src1Step}, {src2, src2Step});
    return StatusOk;
}

template <class Kernels, class T = typename Kernels::Element>
StatusCode composePixels(const T* src1, int src1Step, const T* src2, int src2Step, T* dst, int dstStep, Size2D size,
                         AlphaType type) {
    if (const StatusCode status = check(anyNull(src1, src2, dst), size, type)) return status;
    const auto row = chosenFor(type, []<AlphaType each>() { return &Kernels::template pixels<each>; });
    composeRows<4>(row, size, Rows<T>{dst, dstStep}, {src1, src1Step}, {src2, src2Step});
    return StatusOk;
}
template <class Kernels, class T = typename Kernels::Element>
StatusCode composePixels(const T* src, int srcStep, T* srcDst, int srcDstStep, Size2D size, AlphaType type) {
    return composePixels<Kernels>(src, srcStep, srcDst, srcDstStep, srcDst, srcDstStep, size, type);
}

// The alpha plane comes last: in place, the colours need what it held before.
template <class Kernels, class T = typename Kernels::Element>
StatusCode composePlanes(const T* const src1[4], int src1Step, const T* const src2[4], int src2Step, T* const dst[4],
                         int dstStep, Size2D size, AlphaType type) {
    const bool lacksImage = lacksPlane(src1) || lacksPlane(src2) || lacksPlane(dst);
    if (const StatusCode status = check(lacksImage, size, type)) return status;
    const auto row = chosenFor(type, []<AlphaType each>() { return &Kernels::template plane<each>; });
    const Rows<const T> a1 = {src1[alphaPlane], src1Step}, a2 = {src2[alphaPlane], src2Step};
    for (int plane = 0; plane < alphaPlane; ++plane) {
        const Rows<const T> c1 = {src1[plane], src1Step}, c2 = {src2[plane], src2Step};
        for (int64_t y = 0; y < size.height; ++y)
            row(size.width, rowBelow(dst[plane], y * dstStep), c1.row(y), a1.row(y), c2.row(y), a2.row(y));
    }
    return composeAlphas<Kernels>(a1.first, src1Step, a2.first, src2Step, dst[alphaPlane], dstStep, size, type);
}
template <class Kernels, class T = typename Kernels::Element>
StatusCode composePlanes(const T* const src[4], int srcStep, T* const srcDst[4], int srcDstStep, Size2D size,
                         AlphaType type) {
    return composePlanes<Kernels, T>(src, srcStep, srcDst, srcDstStep, srcDst, srcDstStep, size, type);
}

// ---- Constant alphas

template <class Kernels, Layout layout, class T = typename Kernels::Element>
StatusCode composeConstant(const T* src1, int src1Step, T alpha1, const T* src2, int src2Step, T alpha2, T* dst,
                           int dstStep, Size2D size, AlphaType type) {
    if (const StatusCode status = check(anyNull(src1, src2, dst), size, type)) return status;
    const auto row =
        chosenFor(type, []<AlphaType each>() { return &Kernels::template constant<each, shared<layout>>; });
    const Rows<const T> first = {src1, src1Step};
    const Rows<const T> second = showsSecond(type) ? Rows<const T>{src2, src2Step} : first;  // else it is never read
    const auto withAlphas = [=](int64_t length, T* to, const T* c1, const T* c2) {
        row(length, to, c1, alpha1, c2, alpha2);
    };
    composeRows<layout.channels>(withAlphas, size, Rows<T>{dst, dstStep}, first, second);
    return StatusOk;
}
template <class Kernels, Layout layout, class T = typename Kernels::Element>
StatusCode composeConstant(const T* src, int srcStep, T alpha1, T* srcDst, int srcDstStep, T alpha2, Size2D size,
                           AlphaType type) {
    return composeConstant<Kernels, layout>(src, srcStep, alpha1, srcDst, srcDstStep, alpha2, srcDst, srcDstStep, size,
                                            type);
}

template <class Kernels, class T = typename Kernels::Element>
StatusCode composeConstantPlanes(const T* const src1[4], int src1Step, T alpha1, const T* const src2[4], int src2Step,
                                 T alpha2, T* const dst[4], int dstStep, Size2D size, AlphaType type) {
    const bool lacksImage = lacksPlane(src1) || lacksPlane(src2) || lacksPlane(dst);
    if (const StatusCode status = check(lacksImage, size, type)) return status;
    for (int plane = 0; plane < alphaPlane; ++plane)
        composeConstant<Kernels, C1>(src1[plane], src1Step, alpha1, src2[plane], src2Step, alpha2, dst[plane], dstStep,
                                     size, type);
    return StatusOk;
}
template <class Kernels, class T = typename Kernels::Element>
StatusCode composeConstantPlanes(const T* const src[4], int srcStep, T alpha1, T* const srcDst[4], int srcDstStep,
                                 T alpha2, Size2D size, AlphaType type) {
    return composeConstantPlanes<Kernels, T>(src, srcStep, alpha1, srcDst, srcDstStep, alpha2, srcDst, srcDstStep, size,
                                             type);
}

}  // namespace q6::alpha

// The five forms that every element type has, and the ten more of 8u and 16u.
#define KRO_EXPORT_COMPOSITION(type, ...)                                       \
    KRO_EXPORT(kroiAlphaComp_##type##_AC1R, composeAlphas<__VA_ARGS__>)         \
    KRO_EXPORT_PLACES(kroiAlphaComp_##type##_AC4, , composePixels<__VA_ARGS__>) \
    KRO_EXPORT_PLACES(kroiAlphaCompC_##type##_C1, , composeConstant<__VA_ARGS__, C1>)
#define KRO_EXPORT_COMPOSITION_LAYOUTS(type, ...)                                       \
    KRO_EXPORT_PLACES(kroiAlphaComp_##type##_AP4, , composePlanes<__VA_ARGS__>)         \
    KRO_EXPORT_PLACES(kroiAlphaCompC_##type##_C3, , composeConstant<__VA_ARGS__, C3>)   \
    KRO_EXPORT_PLACES(kroiAlphaCompC_##type##_C4, , composeConstant<__VA_ARGS__, C4>)   \
    KRO_EXPORT_PLACES(kroiAlphaCompC_##type##_AC4, , composeConstant<__VA_ARGS__, AC4>) \
    KRO_EXPORT_PLACES(kroiAlphaCompC_##type##_AP4, , composeConstantPlanes<__VA_ARGS__>)
