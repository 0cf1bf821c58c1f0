// Linear interpolation in floating point.
#include "geometry/resize/floating.h"

namespace q6::resize {

KRO_FLOATING_TYPES(2)
KRO_FLOATING_LAYOUTS(2, double)

}  // namespace q6::resize
