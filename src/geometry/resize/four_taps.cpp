// Cubic and two-lobe Lanczos interpolation in floating point.
#include "geometry/resize/floating.h"

namespace q6::resize {

KRO_FLOATING_TYPES(4)
KRO_FLOATING(4, 2, uint8_t)  // chroma planes

}  // namespace q6::resize
