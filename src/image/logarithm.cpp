// Natural logarithms.
#include <kro/arithmetic.h>

#include <cmath>

#include "frame/rounding.h"
#include "image/byte_table.h"
#include "image/one_source.h"
#include "kernels/row/fold.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

// Logarithms of integers times the scale, rounded in the current mode; the lowest integer for those below 1. Callers
// compare bits: the constants and the order of the operations are fixed.
template <class T, int N> KRO_INLINE Lanes<T, N> scaledLogarithm(Lanes<T, N> a, float scale) {
    const auto bits = bitsAs<int32_t>(widen<float>(a));     // a = m * 2^e, with m between the roots of 1/2 and 2
    const auto fraction = bits & 0x7FFFFF, below = Lanes<int32_t, N>(0x3504F2) > fraction;
    const auto m = bitsAs<float>((fraction | 0x3F000000) + (below & 0x800000));
    const auto e = toFloat((bits >> 23) - 126 + below);
    const auto t = (m - 1.0f) / (m + 1.0f), u = t * t;
    const auto p = (((u * 0.237624556f + 0.285253823f) * u + 0.400005966f) * u + 0.666666627f) * u + 2.0f;
    const auto whole = saturate<T>(roundToInt(p * (t * scale) + e * (scale * 0.693147182f)));
    return select(maximum(a, Lanes<T, N>(T(1))) == a, whole, Lanes<T, N>(std::numeric_limits<T>::min()));
}

// The first element below 1 in reading order decides.
template <class T> StatusCode warningFor(Size2DL size, Rows<const T> src) {
    constexpr int N = 16 / sizeof(T);
    for (int64_t y = 0; y < size.height; ++y) {
        const T* const row = src.row(y);
        Lanes<T, N> least(T(1));
        foldRow<N>([&](auto a) KRO_INLINE_LAMBDA { least = minimum(least, a); }, size.width, 1, row);
        if (!any(least != T(1))) continue;
        int64_t x = 0;
        while (load(row + x) >= 1) ++x;
        return load(row + x) == 0 ? WarningLnZero : WarningLnNegative;
    }
    return StatusOk;
}

}  // namespace

struct Logarithm {
    static constexpr bool wholeSteps = false;

    template <Layout layout, class T> static StatusCode run(Size2DL size, Rows<T> dst, Rows<const T> src, int factor) {
        const StatusCode status = warningFor(size, src);
        // The caller's rounding mode counts where results are many, and nearest where a few thresholds part them.
        const bool few = sizeof(T) == 1 || factor > (std::is_signed_v<T> ? -1 : -2) || factor < (std::is_signed_v<T> ? -13 : -14);
        const RoundingScope scope(few ? _MM_ROUND_NEAREST : _mm_getcsr() & _MM_ROUND_MASK);
        compute(size, dst, src, std::ldexp(1.0f, -std::clamp(factor, -17, 17)));      // beyond, all is 0 or saturates
        return status;
    }
    template <Layout layout> static StatusCode run(Size2DL size, Rows<float> dst, Rows<const float> src) {
        return firstWarning(krosLn, size, dst, src);
    }

private:
    template <class T> [[gnu::noinline]] static void compute(Size2DL size, Rows<T> dst, Rows<const T> src, float scale) {
        const auto logarithm = [=](auto a) KRO_INLINE_LAMBDA { return scaledLogarithm(a, scale); };
        if constexpr (sizeof(T) == 1) {
            uint8_t table[256];
            fillTable(table, logarithm);
            lookUp<C1>(size, dst, src, table);
        } else {
            mapImage<8, C1>(Long(logarithm), size, dst, src);
        }
    }
};

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_LOGARITHM(type, Sfs, T)                                \
    KRO_EXPORT_PLACES(kroiLn_##type##_C1, Sfs, ofImage<Logarithm, T, C1>) \
    KRO_EXPORT_PLACES(kroiLn_##type##_C3, Sfs, ofImage<Logarithm, T, C3>)
KRO_EXPORT_LOGARITHM(8u, Sfs, uint8_t)
KRO_EXPORT_LOGARITHM(16u, Sfs, uint16_t)
KRO_EXPORT_LOGARITHM(16s, Sfs, int16_t)
KRO_EXPORT_LOGARITHM(32f, , float)
