// Thresholds: elements beyond a limit are clamped to it or replaced by a value.
#include <kro/threshold.h>

#include "frame/export.h"
#include "image/map_large.h"
#include "kernels/map_colours.h"

namespace q6 {
namespace {

// Integers as signed ones in the same order: those take one instruction to compare.
template <class T, int N> KRO_INLINE auto comparable(Lanes<T, N> a) {
    if constexpr (std::is_unsigned_v<T>) return bitsAs<SignedLike<T>>(a ^ T(T(1) << (8 * sizeof(T) - 1)));
    else return a;
}
// NaN is below every limit and above none.
template <class L> KRO_INLINE auto isBelow(L a, L limit) {
    if constexpr (std::is_floating_point_v<typename L::Element>) return isGreaterOrNaN(limit, a);
    else return comparable(a) < comparable(limit);
}
template <class L> KRO_INLINE auto isAbove(L a, L limit) { return comparable(limit) < comparable(a); }

// What becomes of an element. The order of operands decides what is made of NaN and of zeros with different signs.
struct ClampBelow {
    template <class L> KRO_INLINE L operator()(L a, L limit) const { return maximum(a, limit); }
};
struct ClampAbove {
    template <class L> KRO_INLINE L operator()(L a, L limit) const { return minimum(a, limit); }
};
struct ReplaceBelow {
    template <class L> KRO_INLINE L operator()(L a, L limit, L value) const {
        return select(isBelow(a, limit), value, a);
    }
};
struct ReplaceAbove {
    template <class L> KRO_INLINE L operator()(L a, L limit, L value) const {
        return select(isAbove(a, limit), value, a);
    }
};
struct ReplaceBoth {
    template <class L> KRO_INLINE L operator()(L a, L low, L lowValue, L high, L highValue) const {
        return select(isBelow(a, low), lowValue, select(isAbove(a, high), highValue, a));
    }
};

template <class T, class... Values>
StatusCode check(const T* src, int srcStep, const T* dst, int dstStep, Size2D size, const Values*... values) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (anyNull(values...)) return StatusNullPointer;
    return StatusOk;
}

template <class Operation, class... From>
[[gnu::noinline]] void replaceColours(Size2D size, Rows<float> dst, const From&... from) {
    mapColours<4, AC4>(Operation(), wide(size), dst, from...);
}

template <class Operation, Layout layout, class T, class... Values>
StatusCode apply(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const Values*... values) {
    const Rows<T> to = {dst, dstStep};
    const Rows<const T> from = {src, srcStep};
    constexpr bool replaces = sizeof...(values) > 1;
    if constexpr (replaces && std::is_same_v<T, float> && layout.keepsAlpha())  // these never write alpha
        replaceColours<Operation>(size, to, from, Repeated<T>(values, layout)...);
    else if constexpr (std::is_same_v<Operation, ReplaceBoth>)  // too long to gain from streaming
        mapShared<Operation, layout>(size, to, from, Repeated<T>(values, layout)...);
    else mapLargeShared<Operation, layout>(size, to, from, Repeated<T>(values, layout)...);
    return StatusOk;
}

}  // namespace

template <class T, Layout layout>
StatusCode kroiThreshold(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Constants<T, layout> threshold,
                         CmpOp op) {
    const T* const limit = valuesOf(threshold);
    if (const StatusCode status = check(src, srcStep, dst, dstStep, size, limit)) return status;
    if (op == CmpLess) return apply<ClampBelow, layout>(src, srcStep, dst, dstStep, size, limit);
    if (op == CmpGreater) return apply<ClampAbove, layout>(src, srcStep, dst, dstStep, size, limit);
    return StatusUnsupportedMode;
}

template <class T, Layout layout>
StatusCode kroiThreshold_Val(const T* src, int srcStep, T* dst, int dstStep, Size2D size,
                             Constants<T, layout> threshold, Constants<T, layout> value, CmpOp op) {
    if (op != CmpLess && op != CmpGreater) return StatusUnsupportedMode;
    const T *const limit = valuesOf(threshold), *const replacement = valuesOf(value);
    if (const StatusCode status = check(src, srcStep, dst, dstStep, size, limit, replacement)) return status;
    if (op == CmpLess) return apply<ReplaceBelow, layout>(src, srcStep, dst, dstStep, size, limit, replacement);
    return apply<ReplaceAbove, layout>(src, srcStep, dst, dstStep, size, limit, replacement);
}

template <class T, Layout layout>
StatusCode kroiThreshold_LTValGTVal(const T* src, int srcStep, T* dst, int dstStep, Size2D size,
                                    Constants<T, layout> thresholdLT, Constants<T, layout> valueLT,
                                    Constants<T, layout> thresholdGT, Constants<T, layout> valueGT) {
    const T *const low = valuesOf(thresholdLT), *const lowValue = valuesOf(valueLT);
    const T *const high = valuesOf(thresholdGT), *const highValue = valuesOf(valueGT);
    const StatusCode status = check(src, srcStep, dst, dstStep, size, low, lowValue, high, highValue);
    if (status != StatusOk) return status;
    for (int c = 0; c < layout.written; ++c)
        if (load(high + c) < load(low + c)) return StatusBadThresholds;
    return apply<ReplaceBoth, layout>(src, srcStep, dst, dstStep, size, low, lowValue, high, highValue);
}

// The exported forms of these functions: with the operator that a name gives, if it does, and in place.
template <auto function, CmpOp... op, class T, class... Values>
StatusCode outOfPlace(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Values... values) {
    return function(src, srcStep, dst, dstStep, size, values..., op...);
}
template <auto function, CmpOp... op, class T, class... Values>
StatusCode inPlace(T* srcDst, int step, Size2D size, Values... values) {
    return function(srcDst, step, srcDst, step, size, values..., op...);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_LAYOUT(name, layout, ...)                \
    KRO_EXPORT(name##_##layout##R, outOfPlace<__VA_ARGS__>) \
    KRO_EXPORT(name##_##layout##IR, inPlace<__VA_ARGS__>)
#define KRO_EXPORT_RULE(name, T, function, ...)                             \
    KRO_EXPORT_LAYOUT(name, C1, function<T, C1> __VA_OPT__(, ) __VA_ARGS__) \
    KRO_EXPORT_LAYOUT(name, C3, function<T, C3> __VA_OPT__(, ) __VA_ARGS__) \
    KRO_EXPORT_LAYOUT(name, AC4, function<T, AC4> __VA_OPT__(, ) __VA_ARGS__)
#define KRO_EXPORT_THRESHOLDS(type, T)                                                      \
    KRO_EXPORT_RULE(kroiThreshold_##type, T, kroiThreshold)                                 \
    KRO_EXPORT_RULE(kroiThreshold_LT_##type, T, kroiThreshold, CmpLess)                     \
    KRO_EXPORT_RULE(kroiThreshold_GT_##type, T, kroiThreshold, CmpGreater)                  \
    KRO_EXPORT_RULE(kroiThreshold_Val_##type, T, kroiThreshold_Val)                         \
    KRO_EXPORT_RULE(kroiThreshold_LTVal_##type, T, kroiThreshold_Val, CmpLess)              \
    KRO_EXPORT_RULE(kroiThreshold_GTVal_##type, T, kroiThreshold_Val, CmpGreater)           \
    KRO_EXPORT_LAYOUT(kroiThreshold_LTVal_##type, C4, kroiThreshold_Val<T, C4>, CmpLess)    \
    KRO_EXPORT_LAYOUT(kroiThreshold_GTVal_##type, C4, kroiThreshold_Val<T, C4>, CmpGreater) \
    KRO_EXPORT_RULE(kroiThreshold_LTValGTVal_##type, T, kroiThreshold_LTValGTVal)
KRO_EXPORT_THRESHOLDS(8u, uint8_t)
KRO_EXPORT_THRESHOLDS(16u, uint16_t)
KRO_EXPORT_THRESHOLDS(16s, int16_t)
KRO_EXPORT_THRESHOLDS(32f, float)
