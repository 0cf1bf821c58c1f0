// Rows of powers with the very bits that krosPowOneF and krosExpOneF give, several times as fast. In place, no checks.
#pragma once

#include <cstdint>

namespace q6 {

void raiseRow(float* bases, float exponent, int64_t length);
void exponentiateRow(float* exponents, int64_t length);

}  // namespace q6
