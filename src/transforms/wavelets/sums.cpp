#include "transforms/wavelets/sums.h"

#include <algorithm>

namespace q6::wavelets {
namespace {

// `count` sums side by side, from x on. A single one fills all lanes, so that none raises an exception of its own.
template <int count> struct Step {
    using Sums = Lanes<float, (count < 4 ? 4 : count)>;
    int64_t x;

    KRO_INLINE Sums products(const Term& term, int64_t m) const {
        const Lanes<float, 4> tap = term.taps[m * term.tapDistance];
        const float* const from = term.rows.at(x, m);
        const Sums values = count == 1 ? Sums(load(from)) : Sums::load(from);
        return eachRegister<Sums>([&](int i) KRO_INLINE_LAMBDA { return values.r[i] * tap.r[0]; });
    }
    KRO_INLINE Sums continued(Sums sums, const Term& term) const {
        for (int64_t m = 0; m < term.count; ++m) sums = sums + products(term, m);
        return sums;
    }
    KRO_INLINE Sums sum(const Term& term) const { return continued(0.0f, term); }

    KRO_INLINE void put(float* row, Sums sums) const {
        if constexpr (count == 1) store(row + x, sums.get(0));
        else sums.store(row + x);
    }
};

// Long steps have enough sums under way to keep the adders busy.
template <class Sum> KRO_INLINE void writeRow(float* to, int64_t length, Sum sum) {
    const auto write = [&](auto step) KRO_INLINE_LAMBDA {
        step.put(to, sum(step));
    };
    int64_t x = 0;
    if (length >= 32) {
        constexpr int longestRest = 8;  // of a row, for which short steps are faster than one that overlaps
        for (; length - x > longestRest; x += 32) write(Step<32>{std::min(x, length - 32)});
    }
    if (length >= 4) {
        for (; x < length; x += 4) write(Step<4>{std::min(x, length - 4)});
    } else {
        for (; x < length; ++x) write(Step<1>{x});
    }
}

}  // namespace

// The terms are copied: the compiler must take it that every store changes what a reference leads to.

void writeSum(float* to, int64_t length, const Term& term) {
    writeRow(to, length, [term](auto step) KRO_INLINE_LAMBDA { return step.sum(term); });
}

void writeSum(float* to, int64_t length, const Term& first, const Term& second) {
    writeRow(to, length,
             [first, second](auto step) KRO_INLINE_LAMBDA { return step.continued(step.sum(first), second); });
}

void writeTwoSums(float* to, int64_t length, const Term& first, const Term& second) {
    writeRow(to, length, [first, second](auto step) KRO_INLINE_LAMBDA {
        const auto finished = step.sum(first);
        return finished + step.sum(second);
    });
}

}  // namespace q6::wavelets
