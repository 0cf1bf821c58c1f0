// Conversion of floats to integers with a round mode: the functions.
#include "image/convert/convert_rounded.h"
#include "frame/export.h"

using namespace q6;
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_32f8u, R, kroiConvert, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_32f8s, R, kroiConvert, int8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_32f16u, R, kroiConvert, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiConvert_32f16s, R, kroiConvert, int16_t)
