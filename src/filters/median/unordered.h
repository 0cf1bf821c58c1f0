// NaN and -0: the floats among which minima and maxima do not tell one median. Where a filter has a rule for them, the
// fast kernels run all the same, and the windows that hold one are found again by that rule.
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

// findMedians with the rules, which are sorts by exchanges that never move a NaN. Denormals must not be read as zeros.
void findMediansOfShortLines(const Windows<float>& windows);                // of three and five pixels
void findMediansByExchanges(const Windows<float>& windows, float* values);  // room for one window, at any address

}  // namespace q6::median
