// Thresholds: elements beyond a limit are clamped to it or replaced by a value.
#include <kro/threshold.h>

#include "frame/export.h"
#include "image/map_image.h"

namespace q6 {
namespace {

// What becomes of an element. The order of operands decides what is made of NaN and of zeros with different signs.
struct ClampBelow { template <class L> KRO_INLINE L operator()(L a, L threshold) const { return maximum(a, threshold); } };
struct ClampAbove { template <class L> KRO_INLINE L operator()(L a, L threshold) const { return minimum(a, threshold); } };
struct ReplaceBelow {
    template <class L> KRO_INLINE L operator()(L a, L threshold, L value) const { return select(threshold <= a, a, value); }
};
struct ReplaceAbove {
    template <class L> KRO_INLINE L operator()(L a, L threshold, L value) const {
        if constexpr (std::is_floating_point_v<typename L::Element>) return select(threshold < a, value, a);    // keeps NaN
        else return select(a <= threshold, a, value);
    }
};
struct ReplaceBoth {
    template <class L> KRO_INLINE L operator()(L a, L low, L lowValue, L high, L highValue) const {
        return select(low <= a, ReplaceAbove()(a, high, highValue), lowValue);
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

template <class Operation, Layout layout, class T, class... Values>
StatusCode apply(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const Values*... values) {
    mapShared<Operation, layout>(size, Rows<T>{dst, dstStep}, Rows<const T>{src, srcStep}, Repeated<T>(values, layout)...);
    return StatusOk;
}

}  // namespace

// Each function also works in place, where one image is both, and with an operator that its name gives.
template <class T, Layout layout>
StatusCode kroiThreshold(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Constants<T, layout> threshold, CmpOp op) {
    const T* const limit = valuesOf(threshold);
    if (const StatusCode status = check(src, srcStep, dst, dstStep, size, limit)) return status;
    if (op == CmpLess) return apply<ClampBelow, layout>(src, srcStep, dst, dstStep, size, limit);
    if (op == CmpGreater) return apply<ClampAbove, layout>(src, srcStep, dst, dstStep, size, limit);
    return StatusUnsupportedMode;
}
template <class T, Layout layout>
StatusCode kroiThreshold(T* srcDst, int step, Size2D size, Constants<T, layout> threshold, CmpOp op) {
    return kroiThreshold<T, layout>(srcDst, step, srcDst, step, size, threshold, op);
}
template <class T, CmpOp op, Layout layout>
StatusCode kroiThreshold(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Constants<T, layout> threshold) {
    return kroiThreshold<T, layout>(src, srcStep, dst, dstStep, size, threshold, op);
}
template <class T, CmpOp op, Layout layout>
StatusCode kroiThreshold(T* srcDst, int step, Size2D size, Constants<T, layout> threshold) {
    return kroiThreshold<T, layout>(srcDst, step, srcDst, step, size, threshold, op);
}

template <class T, Layout layout>
StatusCode kroiThreshold_Val(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Constants<T, layout> threshold,
                             Constants<T, layout> value, CmpOp op) {
    const T *const limit = valuesOf(threshold), *const replacement = valuesOf(value);
    if (op != CmpLess && op != CmpGreater) return StatusUnsupportedMode;
    if (const StatusCode status = check(src, srcStep, dst, dstStep, size, limit, replacement)) return status;
    if (op == CmpLess) return apply<ReplaceBelow, layout>(src, srcStep, dst, dstStep, size, limit, replacement);
    return apply<ReplaceAbove, layout>(src, srcStep, dst, dstStep, size, limit, replacement);
}
template <class T, Layout layout>
StatusCode kroiThreshold_Val(T* srcDst, int step, Size2D size, Constants<T, layout> threshold, Constants<T, layout> value, CmpOp op) {
    return kroiThreshold_Val<T, layout>(srcDst, step, srcDst, step, size, threshold, value, op);
}
template <class T, CmpOp op, Layout layout>
StatusCode kroiThreshold_Val(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Constants<T, layout> threshold,
                             Constants<T, layout> value) {
    return kroiThreshold_Val<T, layout>(src, srcStep, dst, dstStep, size, threshold, value, op);
}
template <class T, CmpOp op, Layout layout>
StatusCode kroiThreshold_Val(T* srcDst, int step, Size2D size, Constants<T, layout> threshold, Constants<T, layout> value) {
    return kroiThreshold_Val<T, layout>(srcDst, step, srcDst, step, size, threshold, value, op);
}

template <class T, Layout layout>
StatusCode kroiThreshold_LTValGTVal(const T* src, int srcStep, T* dst, int dstStep, Size2D size,
                                    Constants<T, layout> thresholdLT, Constants<T, layout> valueLT,
                                    Constants<T, layout> thresholdGT, Constants<T, layout> valueGT) {
    const T *const low = valuesOf(thresholdLT), *const lowValue = valuesOf(valueLT);
    const T *const high = valuesOf(thresholdGT), *const highValue = valuesOf(valueGT);
    if (const StatusCode status = check(src, srcStep, dst, dstStep, size, low, lowValue, high, highValue)) return status;
    for (int c = 0; c < layout.written; ++c)
        if (load(high + c) < load(low + c)) return StatusBadThresholds;
    return apply<ReplaceBoth, layout>(src, srcStep, dst, dstStep, size, low, lowValue, high, highValue);
}
template <class T, Layout layout>
StatusCode kroiThreshold_LTValGTVal(T* srcDst, int step, Size2D size, Constants<T, layout> thresholdLT, Constants<T, layout> valueLT,
                                    Constants<T, layout> thresholdGT, Constants<T, layout> valueGT) {
    return kroiThreshold_LTValGTVal<T, layout>(srcDst, step, srcDst, step, size, thresholdLT, valueLT, thresholdGT, valueGT);
}

}  // namespace q6

using namespace q6;
#define EXPORT_LAYOUTS(name, function, ...)               \
    KRO_EXPORT(name##_C1R, function<__VA_ARGS__, C1>)     \
    KRO_EXPORT(name##_C3R, function<__VA_ARGS__, C3>)     \
    KRO_EXPORT(name##_AC4R, function<__VA_ARGS__, AC4>)   \
    KRO_EXPORT(name##_C1IR, function<__VA_ARGS__, C1>)    \
    KRO_EXPORT(name##_C3IR, function<__VA_ARGS__, C3>)    \
    KRO_EXPORT(name##_AC4IR, function<__VA_ARGS__, AC4>)
#define EXPORT_LAYOUTS_AND_C4(name, function, ...)        \
    EXPORT_LAYOUTS(name, function, __VA_ARGS__)           \
    KRO_EXPORT(name##_C4R, function<__VA_ARGS__, C4>)     \
    KRO_EXPORT(name##_C4IR, function<__VA_ARGS__, C4>)
#define EXPORT_THRESHOLDS(type, T)                                                                  \
    EXPORT_LAYOUTS(kroiThreshold_##type, kroiThreshold, T)                                          \
    EXPORT_LAYOUTS(kroiThreshold_LT_##type, kroiThreshold, T, CmpLess)                              \
    EXPORT_LAYOUTS(kroiThreshold_GT_##type, kroiThreshold, T, CmpGreater)                           \
    EXPORT_LAYOUTS(kroiThreshold_Val_##type, kroiThreshold_Val, T)                                  \
    EXPORT_LAYOUTS_AND_C4(kroiThreshold_LTVal_##type, kroiThreshold_Val, T, CmpLess)                \
    EXPORT_LAYOUTS_AND_C4(kroiThreshold_GTVal_##type, kroiThreshold_Val, T, CmpGreater)             \
    EXPORT_LAYOUTS(kroiThreshold_LTValGTVal_##type, kroiThreshold_LTValGTVal, T)
EXPORT_THRESHOLDS(8u, uint8_t)
EXPORT_THRESHOLDS(16u, uint16_t)
EXPORT_THRESHOLDS(16s, int16_t)
EXPORT_THRESHOLDS(32f, float)
