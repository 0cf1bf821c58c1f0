// Conversion between element types where values fit or saturate. Linear scaling by one stands on it, too.
#pragma once

#include <kro/convert.h>

#include <algorithm>

#include "image/convert/checks.h"
#include "image/map_large.h"
#include "kernels/map_colours.h"
#include "kernels/row/channels.h"
#include "kernels/row/convert.h"

namespace q6 {

// Some functions let another thread write the destination's alpha meanwhile: for them it is `untouched`.
template <class From, class To, Layout layout, Others others>
[[gnu::noinline]] void convert(Rows<const From> src, Rows<To> dst, Size2DL size) {
    constexpr int step = 16 / std::min(sizeof(From), sizeof(To));
    const auto converted = [](auto a) KRO_INLINE_LAMBDA {
        return convertTo<To>(a);
    };
    if constexpr (!layout.keepsAlpha()) mapLarge<step>(converted, size, dst, src);
    else if constexpr (others == Others::untouched) mapColours<step, layout>(converted, size, dst, src);
    else mapImage<step, layout>(converted, size, dst, src);
}

template <class From, class To, Layout layout, Checks checks = stepsToo, Others others = Others::storedBack>
StatusCode kroiConvert(const From* src, int srcStep, To* dst, int dstStep, Size2D size) {
    const StatusCode status = checkImages<checks>(src, srcStep, dst, dstStep, size);
    if (status != StatusOk) return status;
    convert<From, To, shared<layout>, others>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size));
    return StatusOk;
}

}  // namespace q6
