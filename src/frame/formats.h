// Checks of what a caller says about an image: the types and channel counts that most families come in, and its step.
#pragma once

#include "frame/image.h"

namespace q6 {

constexpr bool isCommonType(int dataType) {
    return isOneOf(dataType, DataType8u, DataType16u, DataType16s, DataType32f);
}
constexpr bool isCommonChannelCount(int channels) { return isOneOf(channels, 1, 3, 4); }

template <class T> constexpr bool isWholeStep(int64_t step) { return step % int64_t(sizeof(T)) == 0; }

}  // namespace q6
