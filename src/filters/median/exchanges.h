// Medians of floats with a rule for NaN and -0: a sort by exchanges, which never move a NaN. The fast kernels run all
// the same, and the windows that hold such a value are found again by the rule. Only large masks look for NaN before.
// Denormals must not be read as zeros.
#pragma once

#include "filters/median/windows.h"

namespace q6::median {

// Lines of three and five pixels move their largest value to the end, again and again.
void findMediansOfShortLines(const Windows<float>& windows);

// Any mask: every value meets all later ones.
void findMediansByExchanges(const Windows<float>& windows);

}  // namespace q6::median
