// The orthonormal cosine transform of 64 floats, 8 rows of 8 without gaps, and its inverse. dst may be src.
#pragma once

namespace q6 {

void forwardDct8x8(const float* src, float* dst);
void inverseDct8x8(const float* src, float* dst);

}  // namespace q6
