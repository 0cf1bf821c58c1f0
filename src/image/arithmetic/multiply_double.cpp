// Multiplication by constants in double precision, with a choice of accuracy and rounding.
#include <kro/arithmetic.h>

#include <cmath>

#include "frame/export.h"
#include "frame/float_environment.h"
#include "frame/rounding.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

// Real is the type in which constants and products are rounded, in the current mode; Conversion makes integers of them.
// Constants beyond the limit of a rounding saturate every integer but 0, as the limit does. Products with it fit in 32
// bits, except those of 16u.
template <class Conversion> struct Converted {
    template <class T>
    static constexpr double limit = std::is_same_v<T, float> ? INFINITY : std::numeric_limits<T>::max() + 1.0;
    template <class T, class Real, int N> KRO_INLINE static Lanes<T, N> finish(Lanes<Real, N> product) {
        if constexpr (std::is_same_v<T, float>) return toFloat(product);
        else if constexpr (std::is_same_v<T, uint16_t>) return roundTo<T, Conversion>(product);
        else return saturate<T>(Conversion::round(product));
    }
};

// RoundZero for integers: only the result goes down, so that 10 * 0.2 is 2. Truncating is quicker, but lifts what is
// negative.
struct Down {
    template <class T, int N> KRO_INLINE static Lanes<int32_t, N> round(Lanes<T, N> a) {
        return truncateToInt(roundWhole<_MM_FROUND_TO_NEG_INF>(a));
    }
};
template <class T> using RoundedDown = Converted<std::conditional_t<std::is_signed_v<T>, Down, TowardZero>>;

// Integers to nearest with halves away from zero, but after the product was rounded to single precision in the current
// mode.
struct Financial {
    template <class T> static constexpr double limit = std::numeric_limits<T>::max() + 0.5;
    template <class T, int N> KRO_INLINE static Lanes<T, N> finish(Lanes<double, N> product) {
        auto single = toFloat(product);
        if constexpr (std::is_same_v<T, uint16_t>) single = minimum(single, Lanes<float, N>(65536));
        const auto halves = truncateToInt(single + single);
        return saturate<T>((halves - (halves > 0)) >> 1);
    }
};

template <class Real, class Rounding, class T>
[[gnu::noinline]] static void multiply(Size2DL size, Rows<T> dst, Rows<const T> src, const double* constants,
                                       Layout layout) {
    constexpr int N = 16 / sizeof(T);
    constexpr double highest = Rounding::template limit<T>, lowest = std::is_unsigned_v<T> ? 0 : -highest;
    Real values[4] = {};
    for (int c = 0; c < layout.channels; ++c) {
        const double constant = load(constants + c);
        const bool isLost = std::is_integral_v<T> && constant != constant;  // NaN makes integers 0
        values[c] = Real(isLost ? 0 : std::min(std::max(constant, lowest), highest));
    }
    const auto kernel = [](Lanes<T, N> a, Lanes<Real, N> b) KRO_INLINE_LAMBDA {
        return Rounding::template finish<T>(widen<Real>(a) * b);
    };
    const Repeated<Real> factors(values, layout);
    if constexpr (sizeof(T) < 4 && sizeof(Real) > 4) mapImage<N, C1>(Long(kernel), size, dst, src, factors);
    else mapImage<N, C1>(kernel, size, dst, src, factors);
}

template <class Rounding, class T>
static void multiplyWith(HintAlgorithm hint, Size2DL size, Rows<T> dst, Rows<const T> src, const double* constants,
                         Layout layout) {
    if (hint == HintAccurate) multiply<double, Rounding>(size, dst, src, constants, layout);
    else multiply<float, Rounding>(size, dst, src, constants, layout);
}

template <class T> static unsigned roundingFor(RoundMode roundMode, unsigned callers) {
    if (roundMode == RoundZero && std::is_same_v<T, float>) return _MM_ROUND_DOWN;  // negative products too
    return isOneOf(roundMode, RoundZero, RoundNear) ? _MM_ROUND_NEAREST : callers;
}

template <class T, Layout layout>
StatusCode kroiMulC64f(const T* src, int srcStep, const double* constants, T* dst, int dstStep, Size2D size,
                       HintAlgorithm hint, RoundMode roundMode) {
    if (anyNull(src, constants, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    const Size2DL elements = sharedSize<layout>(size);
    const Rows<T> to = {dst, dstStep};
    const Rows<const T> from = {src, srcStep};
    if (roundMode == RoundFinancial) {
        using Rounding = std::conditional_t<std::is_same_v<T, float>, Converted<InCurrentMode>, Financial>;
        multiply<double, Rounding>(elements, to, from, constants, layout);
    } else {
        const unsigned callers = currentRounding();  // no RoundingScope: the flags that products raise are to stay
        kro_set_rc_ssx(roundingFor<T>(roundMode, callers));
        if (roundMode == RoundZero && std::is_integral_v<T>)
            multiplyWith<RoundedDown<T>>(hint, elements, to, from, constants, layout);
        else multiplyWith<Converted<InCurrentMode>>(hint, elements, to, from, constants, layout);
        kro_set_rc_ssx(callers);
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
#define KRO_EXPORT_TYPE(type, T)                               \
    KRO_EXPORT_C1_C3_C4(kroiMulC64f_##type, R, kroiMulC64f, T) \
    KRO_EXPORT_C1_C3_C4(kroiMulC64f_##type, IR, kroiMulC64f, T)
KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(16s, int16_t)
KRO_EXPORT_TYPE(32f, float)
