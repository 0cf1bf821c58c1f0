// Medians under the common masks, such as 3x3x3 and 5x5x5. A window is a stack of layers, one for each row of the mask,
// which it shares with the windows above and below it.
#pragma once

#include "volume/filters/windows.h"

namespace q6::volume {

// Does nothing and answers false when the mask or the plane is not suitable. Where a window holds NaN, the result is
// yet to be corrected. T is uint8_t, uint16_t, int16_t, float or double.
template <class T> bool mediansByLayers(const Windows<T>& windows);

}  // namespace q6::volume
