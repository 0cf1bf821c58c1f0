// Conversion of floats to integers with a round mode: the functions.
#include "image/convert/convert_rounded.h"
#include "frame/export.h"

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
