// Conversion with a round mode and a scale factor: every type to every narrower or signed one.
#include "image/convert/convert_scaled.h"
#include "frame/export.h"

using namespace q6;
// Integers are divided by two to the scale factor; a negative factor multiplies. With RoundNear
// and a factor of 2, 10 is 2.5 and becomes 2, while 14 is 3.5 and becomes 4: the odd 3 adds the
// one that carries. Floating-point sources go to krosConvert instead. No function here checks the
// steps. The in-place one passes one pointer and one step for both images, which fits because
// float and uint32_t are equally wide.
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
KRO_EXPORT(kroiConvert_32f32u_C1IRSfs, kroiConvertInPlace<float, uint32_t>)
KRO_EXPORT(kroiConvert_32f32s_C1RSfs, kroiConvert<float, int32_t>)
KRO_EXPORT(kroiConvert_64f8u_C1RSfs, kroiConvert<double, uint8_t>)
KRO_EXPORT(kroiConvert_64f8s_C1RSfs, kroiConvert<double, int8_t>)
KRO_EXPORT(kroiConvert_64f16u_C1RSfs, kroiConvert<double, uint16_t>)
KRO_EXPORT(kroiConvert_64f16s_C1RSfs, kroiConvert<double, int16_t>)
