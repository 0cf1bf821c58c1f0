// Running sums gather rounding errors, so they begin afresh after so many steps. Adding up a mask that often costs at
// most one addition a step.
#pragma once

#include <algorithm>

#include "frame/sizes.h"

namespace q6 {

constexpr int64_t longestRun(int64_t maskSide) { return std::max<int64_t>(256, roundedUp(maskSide, 4)); }

}  // namespace q6
