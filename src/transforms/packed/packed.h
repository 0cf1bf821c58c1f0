// What other areas can do with spectra in RCPack2D (layout.h). Nothing is checked; sizes are in pixels.
#pragma once

#include "frame/image.h"

namespace q6 {

enum class Factor { plain, conjugate };

// dst = a times b, or times the conjugate of b, for the layouts C1, C3, C4 and AC4. dst may be a or b.
template <Factor second, Layout layout>
void multiplyPacked(Size2DL size, Rows<float> dst, Rows<const float> a, Rows<const float> b);

// The size.width pixels of vertical frequency v of the whole spectrum, of 1 or 3 channels.
template <int channels> void unpackRow(Complex32f* to, Size2DL size, Rows<const float> packed, int64_t v);

}  // namespace q6
