// The bytes that callers provide for a record and for its initialiser.
#pragma once

#include "geometry/arguments.h"

namespace q6::resize {

inline constexpr int alignmentSlack = 64;

constexpr ByteCount padded(ByteCount count) { return roundedUp(count, 32); }

// For sides from 1 to 2^31 - 1 and an interpolation that has records. The room serves the fast and the accurate mode.
RecordSizes recordSizes(Size2DL src, Size2DL dst, int interpolation, bool isDouble, bool isAntialiased);

}  // namespace q6::resize
