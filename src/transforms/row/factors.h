// Lengths that are products of small primes, and the radices of their passes.
#pragma once

#include <bit>

#include "frame/sizes.h"
#include "transforms/row/butterflies.h"

namespace q6::transforms {

// How often two divides a length: the order of a power of two.
constexpr int orderOf(int length) { return std::countr_zero(unsigned(length)); }

// The radices of a length, from the first pass to the last.
struct Factors {
    int values[32] = {};
    int count = 0;

    void add(int factor) { values[count++] = factor; }
};

// Whether a length above 16 that is no power of two has a plan of passes.
bool hasSmallFactors(int length);

// Of such a length. They measure the memory of its plan, and unless eight divides the length they are its passes, whose
// order is part of the result. Odd lengths have their primes in descending order. Even ones begin with 2, 4, 6, 8 or 16
// and end with the largest prime; the other primes come between, descending, and then the fours.
Factors standardFactors(int length);

// Larger ones have no butterfly of their own, and need their roots.
inline constexpr int largestFixedRadix = 13;

const OddRadix* radicesOf(Cursor& memory, const Factors& factors);

}  // namespace q6::transforms
