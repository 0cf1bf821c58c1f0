// Comparison of images with each other or with constants.
#include <kro/compare.h>

#include <cstring>

#include "frame/export.h"
#include "image/map_image.h"
#include "simd/bytes.h"

namespace q6 {
namespace {

// The relations. They mark the elements that fail with any bits or those that hold with all bits, whichever is quicker.
// The greater ones are these with the sides exchanged: a NaN is in no relation, so "less or equal" is not "not greater".
struct Less {
    template <class T> static constexpr bool marksFailures = std::is_unsigned_v<T>;
    template <class T, int N> KRO_INLINE auto operator()(Lanes<T, N> a, Lanes<T, N> b) const {
        if constexpr (std::is_unsigned_v<T>) return b <= a;
        else return a < b;
    }
};
struct LessOrEqual {
    template <class T> static constexpr bool marksFailures = std::is_integral_v<T>;
    template <class T, int N> KRO_INLINE auto operator()(Lanes<T, N> a, Lanes<T, N> b) const {
        if constexpr (std::is_unsigned_v<T>) return bitsAs<SignedLike<T>>(subtractSaturated(a, b));
        else if constexpr (std::is_integral_v<T>) return a > b;
        else return a <= b;
    }
};
struct Equal {
    template <class T> static constexpr bool marksFailures = false;
    template <class T, int N> KRO_INLINE auto operator()(Lanes<T, N> a, Lanes<T, N> b) const { return a == b; }
};
struct Within {
    template <class T> static constexpr bool marksFailures = false;
    float tolerance;
    template <int N> KRO_INLINE auto operator()(Lanes<float, N> a, Lanes<float, N> b) const { return absolute(a - b) <= tolerance; }
};

// The masks of 16 pixels from the marks of their channels, of which `compared` has all bits.
template <int channels, bool marksFailures>
KRO_INLINE Lanes<uint8_t, 16> inEveryChannel(Lanes<int8_t, 16 * channels> marks, int32_t compared) {
    if constexpr (channels == 1) {
        if constexpr (marksFailures) return bitsAs<uint8_t>(marks == 0);
        else return bitsAs<uint8_t>(marks);
    } else {
        Lanes<int32_t, 16> pixels;
        if constexpr (channels == 3) {      // four bytes for each pixel of three
            const auto spread = moved<64>(Bytes<48>{{(__m128i)marks.r[0], (__m128i)marks.r[1], (__m128i)marks.r[2]}},
                                          [](int i) { return i % 4 < 3 ? i / 4 * 3 + i % 4 : -1; });
            pixels = eachRegister<Lanes<int32_t, 16>>([&](int i) KRO_INLINE_LAMBDA { return spread.r[i]; });
        }
        else pixels = bitsAs<int32_t>(marks) & compared;
        if constexpr (marksFailures) return bitsAs<uint8_t>(saturate<int8_t>(pixels) == 0);      // no failure narrows to 0
        else return bitsAs<uint8_t>(saturate<int8_t>(pixels == compared));
    }
}

template <class Relation, int channels, class T>
[[gnu::noinline]] void compare(Relation relation, const PixelRows<channels, T>& a, const PixelRows<channels, T>& b, Rows<uint8_t> mask, Size2D size, int32_t compared) {
    mapImage<16, C1>([=](auto a, auto b) KRO_INLINE_LAMBDA { return 
        inEveryChannel<channels, Relation::template marksFailures<T>>(saturate<int8_t>(relation(a, b)), compared); },
                     wide(size), mask, a, b);
}

template <Layout layout> constexpr int32_t compared = layout.written == 4 ? -1 : 0xFFFFFF;

template <Layout layout, class T>
StatusCode compare(CmpOp op, const PixelRows<layout.channels, T>& a, const PixelRows<layout.channels, T>& b, Rows<uint8_t> mask, Size2D size) {
    switch (op) {
        case CmpLess: compare(Less(), a, b, mask, size, compared<layout>); break;
        case CmpLessEq: compare(LessOrEqual(), a, b, mask, size, compared<layout>); break;
        case CmpEq: compare(Equal(), a, b, mask, size, compared<layout>); break;
        case CmpGreaterEq: compare(LessOrEqual(), b, a, mask, size, compared<layout>); break;
        case CmpGreater: compare(Less(), b, a, mask, size, compared<layout>); break;
    }
    return StatusOk;
}

template <Layout layout>
StatusCode compareWithin(float eps, const PixelRows<layout.channels, float>& a, const PixelRows<layout.channels, float>& b, Rows<uint8_t> mask, Size2D size) {
    if (eps < 0) return StatusNegativeEpsilon;
    compare(Within{eps}, a, b, mask, size, compared<layout>);
    return StatusOk;
}

}  // namespace

template <class T, Layout layout>
StatusCode kroiCompare(const T* src1, int src1Step, const T* src2, int src2Step, uint8_t* dst, int dstStep, Size2D size, CmpOp op) {
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    return compare<layout, T>(op, Rows<const T>{src1, src1Step}, Rows<const T>{src2, src2Step}, {dst, dstStep}, size);
}

template <class T, Layout layout>
StatusCode kroiCompareC(const T* src, int srcStep, Constants<T, layout> value, uint8_t* dst, int dstStep, Size2D size, CmpOp op) {
    if (anyNull(src, valuesOf(value), dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    if constexpr (std::is_same_v<Constants<T, layout>, uint8_t>) {
        if ((op == CmpLess && value == 0) || (op == CmpGreater && value == 255)) {      // nothing is, whatever the source
            forEachRow(wide(size), [](int64_t width, uint8_t* mask) { std::memset(mask, 0, size_t(width)); }, Rows<uint8_t>{dst, dstStep});
            return StatusOk;
        }
    }
    return compare<layout, T>(op, Rows<const T>{src, srcStep}, Repeated<T>(valuesOf(value), layout), {dst, dstStep}, size);
}

template <Layout layout>
StatusCode kroiCompareEqualEps(const float* src1, int src1Step, const float* src2, int src2Step, uint8_t* dst, int dstStep, Size2D size, float eps) {
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    return compareWithin<layout>(eps, Rows<const float>{src1, src1Step}, Rows<const float>{src2, src2Step}, {dst, dstStep}, size);
}

template <Layout layout>
StatusCode kroiCompareEqualEpsC(const float* src, int srcStep, Constants<float, layout> value, uint8_t* dst, int dstStep, Size2D size, float eps) {
    if (anyNull(src, valuesOf(value), dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    return compareWithin<layout>(eps, Rows<const float>{src, srcStep}, Repeated<float>(valuesOf(value), layout), {dst, dstStep}, size);
}

}  // namespace q6

using namespace q6;
#define EXPORT_COMPARISONS(type, T)                              \
    KRO_EXPORT(kroiCompare_##type##_C1R, kroiCompare<T, C1>)     \
    KRO_EXPORT(kroiCompare_##type##_C3R, kroiCompare<T, C3>)     \
    KRO_EXPORT(kroiCompare_##type##_C4R, kroiCompare<T, C4>)     \
    KRO_EXPORT(kroiCompare_##type##_AC4R, kroiCompare<T, AC4>)   \
    KRO_EXPORT(kroiCompareC_##type##_C1R, kroiCompareC<T, C1>)   \
    KRO_EXPORT(kroiCompareC_##type##_C3R, kroiCompareC<T, C3>)   \
    KRO_EXPORT(kroiCompareC_##type##_C4R, kroiCompareC<T, C4>)   \
    KRO_EXPORT(kroiCompareC_##type##_AC4R, kroiCompareC<T, AC4>)
EXPORT_COMPARISONS(8u, uint8_t)
EXPORT_COMPARISONS(16u, uint16_t)
EXPORT_COMPARISONS(16s, int16_t)
EXPORT_COMPARISONS(32f, float)
KRO_EXPORT(kroiCompareEqualEps_32f_C1R, kroiCompareEqualEps<C1>)
KRO_EXPORT(kroiCompareEqualEps_32f_C3R, kroiCompareEqualEps<C3>)
KRO_EXPORT(kroiCompareEqualEps_32f_C4R, kroiCompareEqualEps<C4>)
KRO_EXPORT(kroiCompareEqualEps_32f_AC4R, kroiCompareEqualEps<AC4>)
KRO_EXPORT(kroiCompareEqualEpsC_32f_C1R, kroiCompareEqualEpsC<C1>)
KRO_EXPORT(kroiCompareEqualEpsC_32f_C3R, kroiCompareEqualEpsC<C3>)
KRO_EXPORT(kroiCompareEqualEpsC_32f_C4R, kroiCompareEqualEpsC<C4>)
KRO_EXPORT(kroiCompareEqualEpsC_32f_AC4R, kroiCompareEqualEpsC<AC4>)
