// The arctangent of the pairs that its kernels leave out: NaN, infinities, and very small or large magnitudes.
#pragma once

namespace q6::vectorMath {

// The angle of (x, y) for any two floats, computed in pairs of doubles and rounded once. NaN stays NaN, that of y
// before that of x. The processor rounds to nearest and keeps subnormal values.
float angleOfAny(float y, float x);

}  // namespace q6::vectorMath
