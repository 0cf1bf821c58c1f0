// Every pass of a wavelet transform is a weighted sum of rows of floats: of image rows down the columns, and along the
// rows of one row that is moved by a pixel each time. Sums begin with zero and run from the first tap to the last;
// `to` is none of the rows.
#pragma once

#include "transforms/wavelets/record.h"

namespace q6::wavelets {

// The sum over m of taps[m * tapDistance] times row m, for one filter or for two that meet the same rows: what both
// multiply is read once.
template <int filters> struct Term {
    Rows<const float> rows;
    const Lanes<float, 4>* taps[filters];
    int count, tapDistance = 1;
};

// A row for each filter: one sum, which goes on with the second term's products.
template <int filters>
void writeSums(float* const* to, int64_t length, const Term<filters>& first, const Term<filters>& second);

// A row for each filter: the sums of all even pixels, then those of the odd ones.
template <int channels, int filters>
void writeSumsByParity(float* const* to, int64_t pixels, const Term<filters>& term);

// Two sums that are finished before they are added.
struct TwoSums {
    Term<1> first, second;
};

// Even and odd pixels by turns, `pairs` of each.
template <int channels> void writePairs(float* to, int64_t pairs, const TwoSums& even, const TwoSums& odd);

// a + b. Where both are NaN, a stays: compilers exchange the sides of a `+` as they like, and callers compare bits.
template <int N> KRO_INLINE Lanes<float, N> added(Lanes<float, N> a, Lanes<float, N> b) {
#pragma GCC unroll 8
    for (int i = 0; i < a.registers; ++i) asm("addps %1, %0" : "+x"(a.r[i]) : "x"(b.r[i]));
    return a;
}

}  // namespace q6::wavelets
