// A curve evaluated for every value of an integer type.
#pragma once

#include "image/lookup/record.h"

namespace q6::lookup {

// Writes all mapEntries<T> entries, from the lowest input on. A cubic curve must have four points. 8u, 16u and 16s.
template <class T> void buildMap(T* map, const Curve<int32_t>& curve, int interpolation);

}  // namespace q6::lookup
