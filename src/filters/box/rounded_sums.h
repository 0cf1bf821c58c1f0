// The orders in which sums of floats add their terms.
#pragma once

#include "filters/longest_run.h"
#include "frame/image.h"
#include "simd/few.h"

namespace q6::box {

// start + term(0) + ... + term(count - 1), of floats or lanes of them. The terms of whole eights go to the chains by
// turns; the first chain begins with `start`. The chains are added in pairs, then the other terms one by one.
template <int chains, class Term, class Value = std::invoke_result_t<Term, int64_t>>
Value sumInChains(int64_t count, Term term, Same<Value> start = 0.0f) {
    const int64_t inChains = count & -8;
    Value sum = start;
    if (inChains > 0) {
        Value sums[chains];
        for (int k = 0; k < chains; ++k) sums[k] = k ? Value(0.0f) : start;
        for (int64_t i = 0; i < inChains; i += chains)
            for (int k = 0; k < chains; ++k) sums[k] = sums[k] + term(i + k);
        for (int half = chains / 2; half > 0; half /= 2)
            for (int k = 0; k < half; ++k) sums[k] = sums[k] + sums[k + half];
        sum = sums[0];
    }
    for (int64_t i = inChains; i < count; ++i) sum = sum + term(i);
    return sum;
}

// One by one, beginning with the first term and not with a zero.
inline float sumFromFirst(const float* terms, int64_t count) {
    float sum = load(terms);
    for (int64_t i = 1; i < count; ++i) sum += load(terms + i);
    return sum;
}

}  // namespace q6::box
