// Conversion of one-channel images with a round mode and a scale factor: every type to every narrower or signed one.
#include <kro/convert.h>

#include "frame/export.h"
#include "image/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

// Converts one-channel images with a round mode and a scale factor, on one of two paths picked by
// the source type. Floats and doubles go row by row to krosConvert, which gets mode and factor
// each time. Integers are widened and then finished by a function that withRoundedScale supplies
// once for the image. The second overload works in place by passing one buffer as both source and
// destination.
template <class From, class To>
StatusCode kroiConvert(const From* src, int srcStep, To* dst, int dstStep, Size2D size, int roundMode, int scaleFactor) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    const Rows<const From> from = {src, srcStep};
    const Rows<To> to = {dst, dstStep};
    if constexpr (std::is_floating_point_v<From>) {
        forEachRow(wide(size), [=](int64_t length, To* d, const From* s) { krosConvert(s, d, length, roundMode, scaleFactor); }, to, from);
    } else {
        using Wide = std::conditional_t<std::is_signed_v<From>, int32_t, std::conditional_t<sizeof(From) == 1, uint16_t, From>>;
        // Wide holds every source value unchanged: signed types become int32_t, bytes uint16_t,
        // while uint16_t and uint32_t stay as they are. A 32u value of 3000000000 would turn
        // negative in int32_t.
        withRoundedScale<To, Wide>(scaleFactor, roundMode, [=](auto finish) KRO_INLINE_LAMBDA {
            // The step counts results: 32u to 8u takes 16 elements, or 64 source bytes, for 16
            // bytes of output.
            mapImage<16 / sizeof(To), C1>([=](auto a) KRO_INLINE_LAMBDA { return finish(widen<Wide>(a)); }, wide(size), to, from);
        });
    }
    return StatusOk;
}

// One step serves both views of the buffer, so the two types need the same size, as float and
// uint32_t have.
template <class From, class To> StatusCode kroiConvert(From* srcDst, int step, Size2D size, int roundMode, int scaleFactor) {
    return kroiConvert<From, To>(srcDst, step, (To*)srcDst, step, size, roundMode, scaleFactor);
}

}  // namespace q6

using namespace q6;
// 32f32u appears twice with equal template arguments; the exported signature picks the overload.
KRO_EXPORT(kroiConvert_8u8s_C1RSfs, kroiConvert<uint8_t, int8_t>)
KRO_EXPORT(kroiConvert_16u8s_C1RSfs, kroiConvert<uint16_t, int8_t>)
KRO_EXPORT(kroiConvert_16u16s_C1RSfs, kroiConvert<uint16_t, int16_t>)
KRO_EXPORT(kroiConvert_16s8s_C1RSfs, kroiConvert<int16_t, int8_t>)
KRO_EXPORT(kroiConvert_32u8u_C1RSfs, kroiConvert<uint32_t, uint8_t>)
KRO_EXPORT(kroiConvert_32u8s_C1RSfs, kroiConvert<uint32_t, int8_t>)
KRO_EXPORT(kroiConvert_32u16u_C1RSfs, kroiConvert<uint32_t, uint16_t>)
KRO_EXPORT(kroiConvert_32u16s_C1RSfs, kroiConvert<uint32_t, int16_t>)
KRO_EXPORT(kroiConvert_32u32s_C1RSfs, kroiConvert<uint32_t, int32_t>)
KRO_EXPORT(kroiConvert_32s16u_C1RSfs, kroiConvert<int32_t, uint16_t>)
KRO_EXPORT(kroiConvert_32s16s_C1RSfs, kroiConvert<int32_t, int16_t>)
KRO_EXPORT(kroiConvert_32f8u_C1RSfs, kroiConvert<float, uint8_t>)
KRO_EXPORT(kroiConvert_32f8s_C1RSfs, kroiConvert<float, int8_t>)
KRO_EXPORT(kroiConvert_32f16u_C1RSfs, kroiConvert<float, uint16_t>)
KRO_EXPORT(kroiConvert_32f16s_C1RSfs, kroiConvert<float, int16_t>)
KRO_EXPORT(kroiConvert_32f32u_C1RSfs, kroiConvert<float, uint32_t>)
KRO_EXPORT(kroiConvert_32f32u_C1IRSfs, kroiConvert<float, uint32_t>)
KRO_EXPORT(kroiConvert_32f32s_C1RSfs, kroiConvert<float, int32_t>)
KRO_EXPORT(kroiConvert_64f8u_C1RSfs, kroiConvert<double, uint8_t>)
KRO_EXPORT(kroiConvert_64f8s_C1RSfs, kroiConvert<double, int8_t>)
KRO_EXPORT(kroiConvert_64f16u_C1RSfs, kroiConvert<double, uint16_t>)
KRO_EXPORT(kroiConvert_64f16s_C1RSfs, kroiConvert<double, int16_t>)
