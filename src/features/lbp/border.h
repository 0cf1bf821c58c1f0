// Binary patterns refuse no border type: they heed its sides in memory, and repeat the edge beyond the others.
#pragma once

#include "filters/border.h"

namespace q6::lbp {

constexpr Border replicatingBorder(unsigned type) { return borderOf(BorderReplicate | (type & BorderInMem)); }

}  // namespace q6::lbp
