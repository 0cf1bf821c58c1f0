// Conversion of floats to integers with a round mode.
#pragma once

#include <kro/convert.h>

#include "image/convert/checks.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

template <class To, Layout layout>
[[gnu::noinline]] void convert(Rows<const float> src, Rows<To> dst, Size2DL size, int roundMode) {
    withRounding(roundMode, [=](auto rounding) KRO_INLINE_LAMBDA {
        using Rounding = decltype(rounding);
        constexpr bool makesNaNZero =
            std::is_same_v<To, uint16_t> && std::is_same_v<Rounding, HalvesAway> && !layout.keepsAlpha();
        const auto quick = [](auto a) KRO_INLINE_LAMBDA {
            return saturate<To>(Rounding::round(a));
        };
        const auto careful = [](auto a) KRO_INLINE_LAMBDA {
            if constexpr (makesNaNZero) a = withoutNaN(a);
            return roundTo<To, Rounding>(a);
        };
        const Size2DL elements = {size.width * layout.channels, size.height};
        forEachRow(
            elements,
            [=](int64_t length, To* d, const float* s)
                KRO_INLINE_LAMBDA { mapFloatRow<16 / sizeof(To), layout>(quick, careful, length, d, s); },
            dst, src);
    });
}

template <class To, Layout layout>
StatusCode kroiConvert(const float* src, int srcStep, To* dst, int dstStep, Size2D size, int roundMode) {
    const StatusCode status = checkImages(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    convert<To, shared<layout>>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size), roundMode);
    return StatusOk;
}

}  // namespace q6
