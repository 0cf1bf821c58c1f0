#include "filters/median/rectangles.h"

template void q6::median::findMedians(const Windows<double>&);
