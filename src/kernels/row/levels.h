// The levels of a curve or a histogram. Interval k reaches from level k to just below level k + 1.
#pragma once

#include "kernels/row/fold.h"

namespace q6 {

// At least two numbers, at any address.
template <class Number> struct Levels {
    const Number* levels;
    int count;

    Number level(int64_t k) const { return load(levels + k); }
    Number first() const { return level(0); }
    Number last() const { return level(count - 1); }
    int intervals() const { return count - 1; }

    bool spans(Number value) const { return first() <= value && value < last(); }
    bool holds(int interval, Number value) const { return level(interval) <= value && value < level(interval + 1); }

    // Whether a rule for lanes of neighbours holds for all of them. It must hold for two zeros.
    template <class Rule> bool holdsThroughout(Rule rule) const {
        constexpr int N = 64 / sizeof(Number);
        Mask<Number, N> holds = SignedLike<Number>(-1);
        foldRow<N>([&](auto lower, auto upper) KRO_INLINE_LAMBDA { holds = holds & rule(lower, upper); }, intervals(),
                   0, levels, levels + 1);
        return !any(~holds);
    }

    // Levels may repeat; none is NaN.
    bool isSorted() const {
        return holdsThroughout([](auto lower, auto upper) KRO_INLINE_LAMBDA { return lower <= upper; });
    }

    // The interval of a value that the levels span. If they are not sorted, callers can see which ones are asked.
    int searchByHalves(Number value) const {
        int interval = 0;
        for (int open = intervals(); open > 1;) {
            const int half = open / 2;
            const bool isBelow = level(interval + half) > value;
            interval += isBelow ? 0 : half;
            open = isBelow ? half : open - half;
        }
        return interval;
    }
};

}  // namespace q6
