// The taps of many float kernels, means, blurs and sharpeners among them, are integers over a common divisor. Such a
// twin filters 8u several times as fast, and gives the same pixels
//   - in every round mode if the divisor is a power of two, or 1: single precision is exact then;
//   - rounded to nearest, either way, if it is odd: no sum comes so near to a half that the errors of floats matter.
#pragma once

#include <optional>

#include "filters/linear/integer_kernel.h"

namespace q6 {

// The float taps are in reverse order. The twin's are taken from the block; none of its tables is laid.
std::optional<IntegerKernel> twinOf(const float* reversed, Size2D size, Cursor& block);

inline bool servesInMode(const IntegerKernel& twin, int roundMode) {
    return roundMode != RoundZero || isPowerOfTwo(twin.divisor);
}

}  // namespace q6
