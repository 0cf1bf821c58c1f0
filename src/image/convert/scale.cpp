// The range of one element type stretched onto that of another.
#include <kro/convert.h>

#include <cfloat>
#include <cmath>

#include "frame/export.h"
#include "image/convert/checks.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

// Whether finite bounds are so far apart that single precision does not hold their difference, in the current rounding
// mode, or so close to each other that it does not hold 255 over it. Such ranges are scaled in double precision.
static bool isExtreme(float vMin, float vMax) {
    const double range = double(vMax) - vMin;
    if (std::isgreater(range, FLT_MAX)) return std::isfinite(range) && float(range / 2) >= 0x1p127f;
    return std::isgreater(range, 0) && std::isless(range, 255.0 / FLT_MAX);
}
[[gnu::noinline]] static bool isBadRange(float vMin, float vMax) {
    return !isExtreme(vMin, vMax) && std::islessequal(vMax - vMin, 0.0f);
}

// ---- From 8u: the byte repeated in every byte of the result. Signed results begin at their lowest value.

template <class To, Layout layout>
[[gnu::noinline]] static void scaleUp(Rows<const uint8_t> src, Rows<To> dst, Size2DL size) {
    mapImage<16, layout>(
        [](auto a) KRO_INLINE_LAMBDA {
            const auto twice = join(a, a);
            if constexpr (sizeof(To) == 2) return bitsAs<To>(twice ^ uint16_t(std::numeric_limits<To>::min()));
            else return bitsAs<To>(join(twice, twice) ^ uint32_t(std::numeric_limits<To>::min()));
        },
        size, dst, src);
}
template <class To, Layout layout>
StatusCode kroiScale(const uint8_t* src, int srcStep, To* dst, int dstStep, Size2D size) {
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status == StatusOk) scaleUp<To, shared<layout>>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size));
    return status;
}

template <Layout layout>
[[gnu::noinline]] static void scaleUp(Rows<const uint8_t> src, Rows<float> dst, Size2DL size, float vMin, float vMax) {
    if (isExtreme(vMin, vMax)) {
        const auto scale = [=, factor = (double(vMax) - vMin) / 255](auto a) KRO_INLINE_LAMBDA {
            return toFloat(minimum(widen<double>(a) * factor + vMin, Lanes<double, 16>(vMax)));
        };
        return mapImage<16, layout>(Long(scale), size, dst, src);
    }
    const float factor = (vMax - vMin) / 255;
    mapImage<16, layout>([=](auto a) KRO_INLINE_LAMBDA { return toFloat(a) * factor + vMin; }, size, dst, src);
}
template <Layout layout>
StatusCode kroiScale(const uint8_t* src, int srcStep, float* dst, int dstStep, Size2D size, float vMin, float vMax) {
    if (isBadRange(vMin, vMax)) return StatusBadScaleRange;
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status == StatusOk)
        scaleUp<shared<layout>>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size), vMin, vMax);
    return status;
}

// ---- To 8u

// Dividing by 257 (or 0x1010101) and rounding: x - x/256 is x/257 times 256 but for a rest that never matters, except
// that halves go up. In the lower half of the range the accurate form adds one less, which sends them down.
template <class From, Layout layout, bool isAccurate>
[[gnu::noinline]] static void scaleDown(Rows<const From> src, Rows<uint8_t> dst, Size2DL size) {
    using Bits = UnsignedLike<From>;
    constexpr int bits = 8 * sizeof(From);
    constexpr Bits half = Bits(1) << (bits - 9);
    mapImage<16, layout>(
        [](auto a) KRO_INLINE_LAMBDA {
            auto x = bitsAs<Bits>(a);
            if constexpr (std::is_signed_v<From>) x = x ^ Bits(std::numeric_limits<From>::min());
            const auto added = isAccurate ? (x >> (bits - 1)) + Bits(half - 1) : decltype(x)(half);
            return saturate<uint8_t>(bitsAs<SignedLike<From>>((x - (x >> 8) + added) >> (bits - 8)));
        },
        size, dst, src);
}
template <class From, Layout layout>
StatusCode kroiScale(const From* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, int hint) {
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    const auto scale =
        hint == HintAccurate ? scaleDown<From, shared<layout>, true> : scaleDown<From, shared<layout>, false>;
    scale({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size));
    return StatusOk;
}

template <Layout layout>
[[gnu::noinline]] static void scaleDown(Rows<const float> src, Rows<uint8_t> dst, Size2DL size, float vMin,
                                        float vMax) {
    if (isExtreme(vMin, vMax)) {
        const auto scale = [=, factor = 255 / (double(vMax) - vMin)](auto a) KRO_INLINE_LAMBDA {
            const auto clamped = maximum(minimum(a, decltype(a)(vMax)), decltype(a)(vMin));
            return saturate<uint8_t>(roundToInt(widen<double>(clamped) * factor - factor * vMin));
        };
        return mapImage<16, layout>(Long(scale), size, dst, src);
    }
    const float factor = 255 / (vMax - vMin), offset = -(factor * vMin);
    const auto scale = [=](auto a) KRO_INLINE_LAMBDA {
        return saturate<uint8_t>(roundToInt(a * factor + offset));
    };
    const auto clampAndScale = [=](auto a) KRO_INLINE_LAMBDA {
        return scale(maximum(minimum(a, decltype(a)(vMax)), decltype(a)(vMin)));
    };
    // Where the ends of the range become 0 and 255, what lies outside saturates by itself.
    const bool needsClamping = !(vMin * factor + offset <= 0.5f && vMax * factor + offset >= 254.75f);
    const Size2DL elements = {size.width * layout.channels, size.height};
    mapFloatRows<16, layout>(scale, clampAndScale, elements, dst, src, needsClamping);
}
template <Layout layout>
StatusCode kroiScale(const float* src, int srcStep, uint8_t* dst, int dstStep, Size2D size, float vMin, float vMax) {
    const QuietScope toNearest(_MM_ROUND_MASK);  // a refused call leaves no flags either
    if (isBadRange(vMin, vMax)) return StatusBadScaleRange;
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status == StatusOk)
        scaleDown<shared<layout>>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size), vMin, vMax);
    return status;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT_C1_C3_C4_AC4(kroiScale_8u16u, R, kroiScale, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiScale_8u16s, R, kroiScale, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiScale_8u32s, R, kroiScale, int32_t)
KRO_EXPORT(kroiScale_8u32f_C1R, kroiScale<C1>)
KRO_EXPORT(kroiScale_8u32f_C3R, kroiScale<C3>)
KRO_EXPORT(kroiScale_8u32f_C4R, kroiScale<C4>)
KRO_EXPORT(kroiScale_8u32f_AC4R, kroiScale<AC4>)
KRO_EXPORT_C1_C3_C4_AC4(kroiScale_16u8u, R, kroiScale, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiScale_16s8u, R, kroiScale, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiScale_32s8u, R, kroiScale, int32_t)
KRO_EXPORT(kroiScale_32f8u_C1R, kroiScale<C1>)
KRO_EXPORT(kroiScale_32f8u_C3R, kroiScale<C3>)
KRO_EXPORT(kroiScale_32f8u_C4R, kroiScale<C4>)
KRO_EXPORT(kroiScale_32f8u_AC4R, kroiScale<AC4>)
