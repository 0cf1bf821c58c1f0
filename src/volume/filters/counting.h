// Medians under masks of any shape that are too large for a network.
#pragma once

#include "volume/filters/windows.h"

namespace q6::volume {

// For up to median::mostCounted cells. Voxels are ranked by their keys, so where a window holds NaN or zeros of both
// signs, the result is yet to be corrected. T is uint8_t, uint16_t, int16_t, float or double.
template <class T> void mediansByCounting(const Windows<T>& windows);

}  // namespace q6::volume
