// Orthonormal cosine transforms of rows of any length, without checks: DCT-II forward and DCT-III back. What dft.h says
// of rows and memory holds here too.
#pragma once

#include "transforms/row/real.h"

namespace q6::transforms {

struct Dct {
    static constexpr int longestShort = 35;
    int length;
    Direction direction;
    float scaleDc, scaleAc;  // of frequency 0, and of the others
    const float* table;      // direct sums: the cosines of 4 * length steps of a turn; else the factors of the spectrum
    const RealDft* dft;      // of the reordered row, or null

    // Lengths with formulas of their own, and those that get only the memory for direct sums.
    static constexpr bool isFixed(int length) { return isOneOf(length, 1, 2, 4, 8); }
    static constexpr bool isShort(int length) { return length <= longestShort && !isPowerOfTwo(length); }

    static Dct build(Cursor& memory, int length, Direction direction, void* scratch);

    void run(const float* src, float* dst, float* work) const;

    bool runsSideBySide() const { return !dft || dft->runsSideBySide(); }
    void runSideBySide(SideBySide& rows) const;
};

}  // namespace q6::transforms
