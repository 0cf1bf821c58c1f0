// Multiplication by constants in double precision, with a choice of accuracy and rounding.
#include <kro/arithmetic.h>

#include <cmath>

#include "frame/export.h"
#include "frame/rounding.h"
#include "image/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

// Real is the type in which constants and products are rounded, in the current mode, as the result is.
struct InCurrentMode {
    // Constants beyond the limit saturate every integer but 0, as the limit does. Products with it still fit in 32
    // bits, except those of 16u.
    template <class T>
    static constexpr double limit = std::is_same_v<T, float> || std::is_same_v<T, uint16_t> ? INFINITY : 32768;
    template <class T, class Real, int N> KRO_INLINE static Lanes<T, N> finish(Lanes<Real, N> product) {
        if constexpr (std::is_same_v<T, float>) return toFloat(product);
        else if constexpr (limit<T> < INFINITY) return saturate<T>(roundToInt(product));
        else return roundTo<T, NearestEven>(product);
    }
};

// Integers to nearest with halves away from zero, but after the product was rounded to single precision in the current
// mode. NaN gives 0.
struct Financial {
    template <class T> static constexpr double limit = INFINITY;
    template <class T, int N> KRO_INLINE static Lanes<T, N> finish(Lanes<double, N> product) {
        using Limits = std::numeric_limits<T>;
        using L = Lanes<float, N>;
        const L below = minimum(withoutNaN(toFloat(product)), L(float(Limits::max())));
        const L limited = maximum(below, L(float(Limits::min())));
        const auto magnitude = (truncateToInt(absolute(limited) * 2.0f) + 1) >> 1;
        const auto sign = bitsAs<int32_t>(limited) >> 31;
        return saturate<T>((magnitude ^ sign) - sign);
    }
};

template <class Real, class Rounding, class T>
[[gnu::noinline]] static void multiply(Size2DL size, Rows<T> dst, Rows<const T> src, const double* constants,
                                       Layout layout) {
    constexpr int N = 16 / sizeof(T);
    constexpr double limit = Rounding::template limit<T>;
    Real values[4];
    for (int c = 0; c < layout.channels; ++c) values[c] = Real(std::min(std::max(load(constants + c), -limit), limit));
    const Repeated<Real> factors(values, layout);
    if constexpr (std::is_same_v<Real, float>) {
        mapImage<N, C1>([](Lanes<T, N> a, Lanes<float, N> b) KRO_INLINE_LAMBDA {
            return Rounding::template finish<T>(toFloat(a) * b);
        }, size, dst, src, factors);
    } else {
        mapImage<N, C1>(Long([](Lanes<T, N> a, Lanes<double, N> b) KRO_INLINE_LAMBDA {
            return Rounding::template finish<T>(widen<double>(a) * b);
        }), size, dst, src, factors);
    }
}

template <class T, Layout layout>
StatusCode kroiMulC64f(const T* src, int srcStep, const double* constants, T* dst, int dstStep, Size2D size,
                       HintAlgorithm hint, RoundMode roundMode) {
    if (anyNull(src, constants, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    const Size2DL elements = {int64_t(size.width) * layout.channels, size.height};
    const Rows<T> to = {dst, dstStep};
    const Rows<const T> from = {src, srcStep};
    if (roundMode == RoundFinancial) {
        using Rounding = std::conditional_t<std::is_same_v<T, float>, InCurrentMode, Financial>;
        multiply<double, Rounding>(elements, to, from, constants, layout);
    } else {
        const RoundingScope scope(roundMode == RoundZero ? _MM_ROUND_DOWN
                                  : roundMode == RoundNear ? _MM_ROUND_NEAREST : _MM_GET_ROUNDING_MODE());
        if (hint == HintAccurate) multiply<double, InCurrentMode>(elements, to, from, constants, layout);
        else multiply<float, InCurrentMode>(elements, to, from, constants, layout);
    }
    return StatusOk;
}

template <class T, Layout layout>
StatusCode kroiMulC64f(T* srcDst, int step, const double* constants, Size2D size, HintAlgorithm hint,
                       RoundMode roundMode) {
    return kroiMulC64f<T, layout>(srcDst, step, constants, srcDst, step, size, hint, roundMode);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_TYPE(type, T)                                \
    KRO_EXPORT(kroiMulC64f_##type##_C1R, kroiMulC64f<T, C1>)  \
    KRO_EXPORT(kroiMulC64f_##type##_C3R, kroiMulC64f<T, C3>)  \
    KRO_EXPORT(kroiMulC64f_##type##_C4R, kroiMulC64f<T, C4>)  \
    KRO_EXPORT(kroiMulC64f_##type##_C1IR, kroiMulC64f<T, C1>) \
    KRO_EXPORT(kroiMulC64f_##type##_C3IR, kroiMulC64f<T, C3>) \
    KRO_EXPORT(kroiMulC64f_##type##_C4IR, kroiMulC64f<T, C4>)
KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(16s, int16_t)
KRO_EXPORT_TYPE(32f, float)
