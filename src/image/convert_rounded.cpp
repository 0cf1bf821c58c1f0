// Conversion of floats to integers with a round mode.
#include <kro/convert.h>

#include "frame/export.h"
#include "image/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

// Rounds rows of floats to 8- or 16-bit integers in a mode that is known only at run time.
// kroiConvert checks its arguments, recasts layout and size together through shared and
// sharedSize, and calls convert. There withRounding turns the mode into a type, so that the loop
// over the rows is compiled for one rounding. mapFloatRow gets two forms of the same step, quick
// and careful.
template <class To, Layout layout>
[[gnu::noinline]] static void convert(Rows<const float> src, Rows<To> dst, Size2DL size, int roundMode) {
    withRounding(roundMode, [=](auto rounding) KRO_INLINE_LAMBDA {
        using Rounding = decltype(rounding);
        // NaN is taken out beforehand in one combination only: 16u results, HalvesAway, and a
        // layout without a kept alpha. In the others roundTo receives it.
        constexpr bool makesNaNZero =
            std::is_same_v<To, uint16_t> && std::is_same_v<Rounding, HalvesAway> && !layout.keepsAlpha();
        const auto quick = [](auto a) KRO_INLINE_LAMBDA { return saturate<To>(Rounding::round(a)); };
        const auto careful = [](auto a) KRO_INLINE_LAMBDA {
            if constexpr (makesNaNZero) a = withoutNaN(a);
            return roundTo<To, Rounding>(a);
        };
        const Size2DL elements = {size.width * layout.channels, size.height};
        forEachRow(elements, [=](int64_t length, To* d, const float* s) KRO_INLINE_LAMBDA {
            // A step fills 16 bytes of the destination: 16 elements of 8 bits or 8 of 16.
            mapFloatRow<16 / sizeof(To), layout>(quick, careful, length, d, s);
        }, dst, src);
    });
}

template <class To, Layout layout>
StatusCode kroiConvert(const float* src, int srcStep, To* dst, int dstStep, Size2D size, int roundMode) {
    // The first failing test decides the status: a null pointer wins over an empty size, and that
    // over a step of 0 or less.
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    convert<To, shared<layout>>({src, srcStep}, {dst, dstStep}, sharedSize<layout>(size), roundMode);
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiConvert_32f8u_C1R, kroiConvert<uint8_t, C1>)
KRO_EXPORT(kroiConvert_32f8u_C3R, kroiConvert<uint8_t, C3>)
KRO_EXPORT(kroiConvert_32f8u_C4R, kroiConvert<uint8_t, C4>)
KRO_EXPORT(kroiConvert_32f8u_AC4R, kroiConvert<uint8_t, AC4>)
KRO_EXPORT(kroiConvert_32f8s_C1R, kroiConvert<int8_t, C1>)
KRO_EXPORT(kroiConvert_32f8s_C3R, kroiConvert<int8_t, C3>)
KRO_EXPORT(kroiConvert_32f8s_C4R, kroiConvert<int8_t, C4>)
KRO_EXPORT(kroiConvert_32f8s_AC4R, kroiConvert<int8_t, AC4>)
KRO_EXPORT(kroiConvert_32f16u_C1R, kroiConvert<uint16_t, C1>)
KRO_EXPORT(kroiConvert_32f16u_C3R, kroiConvert<uint16_t, C3>)
KRO_EXPORT(kroiConvert_32f16u_C4R, kroiConvert<uint16_t, C4>)
KRO_EXPORT(kroiConvert_32f16u_AC4R, kroiConvert<uint16_t, AC4>)
KRO_EXPORT(kroiConvert_32f16s_C1R, kroiConvert<int16_t, C1>)
KRO_EXPORT(kroiConvert_32f16s_C3R, kroiConvert<int16_t, C3>)
KRO_EXPORT(kroiConvert_32f16s_C4R, kroiConvert<int16_t, C4>)
KRO_EXPORT(kroiConvert_32f16s_AC4R, kroiConvert<int16_t, AC4>)
