// A family of this area has one form for each of four types and four layouts: kroiImageRamp_8u_C1R is
// kroiImageRamp<uint8_t, C1>.
#pragma once

#include <kro/generate.h>

#include "frame/export.h"

#define KRO_EXPORT_GENERATOR_LAYOUTS(name, flags, function, T) \
    KRO_EXPORT(name##_C1##flags, function<T, C1>)              \
    KRO_EXPORT(name##_C3##flags, function<T, C3>)              \
    KRO_EXPORT(name##_C4##flags, function<T, C4>)              \
    KRO_EXPORT(name##_AC4##flags, function<T, AC4>)
#define KRO_EXPORT_GENERATOR(name, flags)                           \
    KRO_EXPORT_GENERATOR_LAYOUTS(name##_8u, flags, name, uint8_t)   \
    KRO_EXPORT_GENERATOR_LAYOUTS(name##_16u, flags, name, uint16_t) \
    KRO_EXPORT_GENERATOR_LAYOUTS(name##_16s, flags, name, int16_t)  \
    KRO_EXPORT_GENERATOR_LAYOUTS(name##_32f, flags, name, float)
