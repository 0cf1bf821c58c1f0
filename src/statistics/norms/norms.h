// Norms for other areas, unchecked like `statistics.h`.
#pragma once

#include "frame/image.h"

namespace q6 {

// kroiNorm_L2_32f_C1R with HintAccurate.
double accurateNormL2(Rows<const float> src, Size2DL size);

}  // namespace q6
