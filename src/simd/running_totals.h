// Totals that run along a row, N elements at a step and each channel for itself. The sums of a sliding window are the
// totals of what enters less what leaves:
//
//     RunningTotals<int32_t, 12, 3> windows = {sumsOfWindowBefore};
//     windows.after(entering - leaving).store(sums + i);
//
// Floats are grouped by steps, so this is not for sums whose order of additions is fixed pixel by pixel.
#pragma once

#include "simd/lanes.h"

namespace q6 {

template <class T, int N, int channels = 1> struct RunningTotals {
    using Values = Lanes<T, N>;
    Values soFar = T(0);  // one pixel, repeated

    // Takes the next terms, and gives the totals with each of them, or those just before each.
    KRO_INLINE Values after(Values terms) {
        const Values sums = runningSums<channels>(terms);
        return carry(sums) + sums;
    }
    KRO_INLINE Values before(Values terms) {
        const Values sums = runningSums<channels>(terms);
        return carry(sums) + movedUp<channels>(sums);
    }

private:
    // The next step waits for this one addition only.
    KRO_INLINE Values carry(Values sums) {
        const Values old = soFar;
        soFar = old + repeatedLast<channels, N>(sums);
        return old;
    }
};

}  // namespace q6
