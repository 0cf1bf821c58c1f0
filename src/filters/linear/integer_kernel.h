// A kernel of 16-bit integers, laid out for the instructions that multiply two taps with two pixels and add the
// products. The tables lie in a caller's block.
//
//     IntegerKernel kernel(reversedTaps, size, divisor);
//     kernel.layRows(block);
//     kernel.layColumns(block);
//     kernel.layShortcut(block);  // for 8u
#pragma once

#include <bit>

#include "frame/image.h"
#include "frame/sizes.h"

namespace q6 {

// Rows or columns of taps, one behind the other, each in pairs: (t0, t1), (t2, t3) and so on, an odd last one with 0.
// Every pair is repeated to fill a register.
template <class Tap> struct PairedTaps {
    const Tap* pairs = nullptr;
    int length = 0, lines = 0;

    explicit operator bool() const { return pairs; }
};

// Taps that are bytes meet 8u pixels twice as fast, with sums of 16 bits.
struct PairedBytes : PairedTaps<int8_t> {
    int linesAtOnce = 0;  // whose sums 16 bits hold, unsigned
    int bias = 0;         // what lifts the lowest of these sums to 0
};

// The exponent of a divisor that is a power of two, and 0 for all others.
constexpr int shiftOf(int64_t divisor) { return isPowerOfTwo(divisor) ? std::countr_zero(uint64_t(divisor)) : 0; }

inline constexpr int widestProduct = 256;  // in taps: a row of the column's sums lies on the stack

struct IntegerKernel {
    const int16_t* reversed;  // the taps, the last one first
    Size2D size;
    int divisor;
    int64_t magnitude = 0;  // the sum of the absolute taps

    PairedTaps<int16_t> rows, columns;
    // The shortcut: the rows in bytes, or the column of a kernel that has only one. If there is a rowFactor, the kernel
    // is the product of that and a column, which these bytes are.
    PairedBytes bytes;
    PairedTaps<int16_t> rowFactor;

    IntegerKernel(const int16_t* reversed, Size2D size, int divisor);

    int64_t count() const { return int64_t(size.width) * size.height; }
    int tap(int64_t x, int64_t y) const { return reversed[count() - 1 - (y * size.width + x)]; }
    bool isColumn() const { return size.width == 1; }

    void layRows(Cursor& block);      // wide pieces need them unless there is a shortcut
    void layColumns(Cursor& block);   // for narrow pieces, and for kernels of one column
    bool layShortcut(Cursor& block);  // false if there is none; takes no more than the rows
};

}  // namespace q6
