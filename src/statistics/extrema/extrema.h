// The extremes of float images for other areas, unchecked like `statistics.h`.
#pragma once

#include "frame/image.h"

namespace q6 {

// kroiMinMax, for 32f in C1, C3, C4 and AC4.
template <Layout layout> void extremesOf(Rows<const float> src, Size2DL size, float* min, float* max);

}  // namespace q6
