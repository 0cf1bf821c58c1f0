// Comparison of images with each other and with constants.
#include <kro/compare.h>

#include "frame/export.h"
#include "image/map_large.h"
#include "kernels/row/copy.h"
#include "simd/bytes.h"

namespace q6 {
namespace {

// The relations mark elements: those that hold with all bits or those that fail with any bits, whichever is quicker.
// The greater ones are these with the sides exchanged: since NaN is in no relation, they are not the opposites.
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
    template <class L> KRO_INLINE auto operator()(L a, L b) const { return a == b; }
};
struct Within {
    template <class T> static constexpr bool marksFailures = false;
    float tolerance;
    template <class L> KRO_INLINE auto operator()(L a, L b) const { return absolute(a - b) <= tolerance; }
};

// The masks of 16 pixels from the marks of their channels. What is compared in four bytes of marks has all bits set.
template <int channels, bool marksFailures>
KRO_INLINE Lanes<uint8_t, 16> inEveryChannel(Lanes<int8_t, 16 * channels> marks, int32_t compared) {
    if constexpr (channels == 1) {
        if constexpr (marksFailures) return bitsAs<uint8_t>(marks == 0);
        else return bitsAs<uint8_t>(marks);
    } else {
        Lanes<int32_t, 16> pixels;
        if constexpr (channels == 4) {
            pixels = bitsAs<int32_t>(marks) & compared;
        } else {
            const Bytes<64> four = moved<64>(asBytes(marks), [](int i) { return i % 4 < 3 ? i / 4 * 3 + i % 4 : -1; });
            pixels = asLanes<int32_t>(four);
        }
        if constexpr (marksFailures) return bitsAs<uint8_t>(saturate<int8_t>(pixels) == 0);  // no mark narrows to 0
        else return bitsAs<uint8_t>(saturate<int8_t>(pixels == compared));
    }
}

// Out of line for all layouts with so many channels, and for images as well as constants.
template <class Relation, int channels, class T>
[[gnu::noinline]] void mark(Relation relation, const PixelRows<channels, T>& a, const PixelRows<channels, T>& b,
                            Rows<uint8_t> mask, Size2D size, int32_t compared) {
    constexpr bool marksFailures = Relation::template marksFailures<T>;
    const auto kernel = [=](auto a, auto b) KRO_INLINE_LAMBDA {
        return inEveryChannel<channels, marksFailures>(saturate<int8_t>(relation(a, b)), compared);
    };
    if constexpr (channels * sizeof(T) == 1) return mapLarge<16>(kernel, wide(size), mask, a, b);
    if constexpr (channels == 1) {  // else reading the sources takes most of the time
        if (streamIfWorth<16>(kernel, wide(size), mask, a, b)) return;
    }
    mapImage<16, C1>(kernel, wide(size), mask, a, b);
}

template <Layout layout, class T> struct Comparison {
    using Source = PixelRows<layout.channels, T>;
    static constexpr int32_t compared = layout.written == 4 ? -1 : 0xFFFFFF;

    static StatusCode run(CmpOp op, const Source& a, const Source& b, Rows<uint8_t> mask, Size2D size) {
        switch (op) {
        case CmpLess: mark(Less(), a, b, mask, size, compared); break;
        case CmpLessEq: mark(LessOrEqual(), a, b, mask, size, compared); break;
        case CmpEq: mark(Equal(), a, b, mask, size, compared); break;
        case CmpGreaterEq: mark(LessOrEqual(), b, a, mask, size, compared); break;
        case CmpGreater: mark(Less(), b, a, mask, size, compared); break;
        }
        return StatusOk;
    }
    static StatusCode run(float tolerance, const Source& a, const Source& b, Rows<uint8_t> mask, Size2D size) {
        if (tolerance < 0) return StatusNegativeEpsilon;
        mark(Within{tolerance}, a, b, mask, size, compared);
        return StatusOk;
    }
};

}  // namespace

// The condition is a CmpOp or, for floats, a tolerance.
template <class T, Layout layout, class Condition>
StatusCode kroiCompare(const T* src1, int src1Step, const T* src2, int src2Step, uint8_t* dst, int dstStep, Size2D size,
                       Condition condition) {
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    return Comparison<layout, T>::run(condition, Rows<const T>{src1, src1Step}, Rows<const T>{src2, src2Step},
                                      {dst, dstStep}, size);
}

template <class T, Layout layout, class Condition>
StatusCode kroiCompareC(const T* src, int srcStep, Constants<T, layout> value, uint8_t* dst, int dstStep, Size2D size,
                        Condition condition) {
    if (anyNull(src, valuesOf(value), dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    if constexpr (std::is_same_v<Constants<T, layout>, uint8_t>) {
        const bool neverHolds = (condition == CmpLess && value == 0) || (condition == CmpGreater && value == 255);
        if (neverHolds) {
            const uint8_t no = 0;
            forEachRow(
                wide(size), [&](int64_t width, uint8_t* row) { fillRow(row, width, &no); },
                Rows<uint8_t>{dst, dstStep});
            return StatusOk;
        }
    }
    return Comparison<layout, T>::run(condition, Rows<const T>{src, srcStep}, Repeated<T>(valuesOf(value), layout),
                                      {dst, dstStep}, size);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_COMPARISON(name, type, T, Condition)              \
    KRO_EXPORT(name##_##type##_C1R, kroiCompare<T, C1, Condition>)   \
    KRO_EXPORT(name##_##type##_C3R, kroiCompare<T, C3, Condition>)   \
    KRO_EXPORT(name##_##type##_C4R, kroiCompare<T, C4, Condition>)   \
    KRO_EXPORT(name##_##type##_AC4R, kroiCompare<T, AC4, Condition>) \
    KRO_EXPORT(name##C_##type##_C1R, kroiCompareC<T, C1, Condition>) \
    KRO_EXPORT(name##C_##type##_C3R, kroiCompareC<T, C3, Condition>) \
    KRO_EXPORT(name##C_##type##_C4R, kroiCompareC<T, C4, Condition>) \
    KRO_EXPORT(name##C_##type##_AC4R, kroiCompareC<T, AC4, Condition>)
KRO_EXPORT_COMPARISON(kroiCompare, 8u, uint8_t, CmpOp)
KRO_EXPORT_COMPARISON(kroiCompare, 16u, uint16_t, CmpOp)
KRO_EXPORT_COMPARISON(kroiCompare, 16s, int16_t, CmpOp)
KRO_EXPORT_COMPARISON(kroiCompare, 32f, float, CmpOp)
KRO_EXPORT_COMPARISON(kroiCompareEqualEps, 32f, float, float)
