// Medians of floats with a rule for NaN and -0: a sort by exchanges, which never move a NaN. The fast kernels run all
// the same, and the windows that hold such a value are found again by the rule. Denormals must not be read as zeros.
#pragma once

#include "filters/median/windows.h"

namespace q6::median {

// Lines of three and five pixels move their largest value to the end, again and again.
void findMediansOfShortLines(const Windows<float>& windows);

// Any mask: every value meets all later ones. `values` has room for one window, at any address.
void findMediansByExchanges(const Windows<float>& windows, float* values);

}  // namespace q6::median
