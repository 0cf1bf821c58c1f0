// Every pass of a wavelet transform is a weighted sum of rows of floats: of image rows down the columns, and along the
// rows of one row that is moved by a pixel each time. Sums begin with zero and run from the first tap to the last;
// `to` is none of the rows.
#pragma once

#include "transforms/wavelets/record.h"

namespace q6::wavelets {

// The sum over m of taps[m * tapDistance] times row m.
struct Term {
    Rows<const float> rows;
    const Lanes<float, 4>* taps;
    int count, tapDistance = 1;
};

inline Term termOf(const ColumnsRecord* filter, Rows<const float> rows) { return {rows, filter->taps, filter->count}; }

void writeSum(float* to, int64_t length, const Term& term);

// One sum, which goes on with the second term's products.
void writeSum(float* to, int64_t length, const Term& first, const Term& second);

// Two sums that are finished before they are added.
void writeTwoSums(float* to, int64_t length, const Term& first, const Term& second);

}  // namespace q6::wavelets
