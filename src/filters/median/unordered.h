// NaN and -0: the floats among which minima and maxima do not tell one median. Where a filter has a rule for them, the
// fast kernels run all the same, and the few windows that hold one are found again by that rule.
#pragma once

#include "filters/median/keys.h"
#include "filters/median/windows.h"

namespace q6::median {

template <class T> bool isNegativeZero(T value) { return std::bit_cast<Key<T>>(value) == signBit<T>; }

template <class T> bool holdsUnordered(const T* row, int64_t length) {
    constexpr int lanes = 32 / sizeof(T);
    Mask<T, lanes> found = 0;
    bool foundOne = false;
    const auto step = [&](int64_t x) KRO_INLINE_LAMBDA {
        const auto values = Lanes<T, lanes>::load(row + x);
        found = found | (values != values) | (bitsAs<Key<T>>(values) == signBit<T>);
    };
    const auto each = [&](int64_t x) {
        foundOne |= __builtin_isnan(load(row + x)) || isNegativeZero(load(row + x));
    };
    inSteps<lanes>(length, step, each);
    return foundOne || any(found);
}

// True when some window holds a NaN or -0.
template <class T> bool seesUnordered(const Windows<T>& windows) {
    for (int64_t y = 0; y < windows.seenHeight(); ++y)
        if (holdsUnordered(windows.src.row(y), windows.seenLength())) return true;
    return false;
}

// A median by exchanges that never move a NaN. A rule gets a window's values, row by row and at any address, and may
// reorder them.
using Rule = float(float* values, int64_t count);
Rule medianOfThree, medianOfFive, medianByExchanges;

// findMedians with a rule. `values` has room for one window.
void findMedians(const Windows<float>& windows, Rule* rule, float* values);

}  // namespace q6::median
