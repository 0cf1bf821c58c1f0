// Floats through the curves of a record.
#pragma once

#include "image/lookup/record.h"

namespace q6::lookup {

// Source and destination may be the same; the alpha of AC4 is not written.
template <Layout layout>
void applyCurves(Size2D size, Rows<float> dst, Rows<const float> src, const LutRecord& record, int interpolation);

}  // namespace q6::lookup
