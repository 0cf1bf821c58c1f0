// Medians under small masks of any shape, such as the same pixel of some frames. No window shares work with another.
#pragma once

#include "volume/filters/windows.h"

namespace q6::volume {

// Does nothing and answers false when the mask has too many cells. Where a window holds NaN or zeros of both signs, the
// result is yet to be corrected. T is uint8_t, uint16_t, int16_t, float or double.
template <class T> bool mediansByNetwork(const Windows<T>& windows);

}  // namespace q6::volume
