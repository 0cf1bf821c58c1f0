// Binary patterns refuse no border type: they heed its sides in memory, and repeat the edge beyond the others.
#pragma once

#include "filters/extended_image.h"

namespace q6::lbp {

inline Border borderOf(unsigned type) {
    Border border;
    readBorder(BorderReplicate | (type & BorderInMem), {BorderReplicate}, border);
    return border;
}

}  // namespace q6::lbp
