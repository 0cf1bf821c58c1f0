// A family of this area has one form for each of four types and four layouts: kroiImageRamp_8u_C1R is
// kroiImageRamp<uint8_t, C1>.
#pragma once

#include <kro/generate.h>

#include "frame/export.h"

#define KRO_EXPORT_GENERATOR(name, flags)                      \
    KRO_EXPORT_C1_C3_C4_AC4(name##_8u, flags, name, uint8_t)   \
    KRO_EXPORT_C1_C3_C4_AC4(name##_16u, flags, name, uint16_t) \
    KRO_EXPORT_C1_C3_C4_AC4(name##_16s, flags, name, int16_t)  \
    KRO_EXPORT_C1_C3_C4_AC4(name##_32f, flags, name, float)
