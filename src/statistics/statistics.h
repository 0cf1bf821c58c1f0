// Sums and means for other areas. Nothing is checked: regions are not empty, and steps are used as they are. Results
// are one value for each channel that the layout writes, and those of the public functions bit for bit.
//
//     double means[3];
//     meansOf<AC4>(rowsOf<float>(src, srcStep), wide(roiSize), means, HintFast);
#pragma once

#include "frame/image.h"

namespace q6 {

// kroiSum and kroiMean, for 8u, 16u, 16s and 32f in C1, C3, C4 and AC4. Only floats heed the hint.
template <Layout layout, class T> void sumsOf(Rows<const T> src, Size2DL size, double* sums, int hint = HintNone);
template <Layout layout, class T> void meansOf(Rows<const T> src, Size2DL size, double* means, int hint = HintNone);

}  // namespace q6
