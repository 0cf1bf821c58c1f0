// Discrete Fourier transforms of real rows of any length, without checks. What dft.h says of directions, rows and
// memory holds here too.
//
//     const RealDft dft = RealDft::build(memory, 1280, scratch);
//     dft.run(Direction::forward, row, spectrum, 1.0f, work);
#pragma once

#include "transforms/row/dft.h"

namespace q6::transforms {

// The spectrum of n real values in n floats. Pack is R0, R1, I1, R2, I2 ... and for even n R(n / 2) at the end; Perm
// has that one in the second place instead. Where no order is named it is Pack.
enum class Order { Pack, Perm };

void packFromPerm(float* spectrum, int64_t length);  // of an even length
void permFromPack(float* spectrum, int64_t length);

// Up to SmallDft::longest values, with neither tables nor work memory. The scale is applied at the beginning.
struct SmallRealDft {
    int length;

    void run(Direction direction, const float* src, float* dst, float scale, Order order) const;
    void runSideBySide(Direction direction, SideBySide& rows, float scale) const;
};

// Longer even rows: a complex transform of the pairs of values, and a recombination of its frequencies.
struct HalvedDft {
    ComplexDft complex;
    const float *realRecTable, *ccsRecTable;  // the factors of the forward and of the inverse recombination

    static HalvedDft build(Cursor& memory, int length, void* scratch);
    int length() const { return 2 * complex.length; }

    void run(Direction direction, const float* src, float* dst, float scale, float* work, Order order) const;
    void runSideBySide(Direction direction, SideBySide& rows, float scale) const;  // if the complex transform does
};

// Longer odd rows without large prime factors: a pass for each prime, on half spectra. The work memory holds a row.
struct RealPlan {
    int length, passCount;
    const OddRadix* factors;
    const Root* twiddles;  // a section for each pass after the first

    static RealPlan build(Cursor& memory, int length);

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;
    void runSideBySide(Direction direction, SideBySide& rows, float scale) const;
};

struct RealDft {
    int length;
    std::variant<SmallRealDft, HalvedDft, RealPlan, ChirpDft> way;

    static RealDft build(Cursor& memory, int length, void* scratch);

    // From which float on the work memory may hold the source and the destination.
    int64_t spareFrom() const;

    void run(Direction direction, const float* src, float* dst, float scale, float* work,
             Order order = Order::Pack) const;

    bool runsSideBySide() const;  // whether that is possible, and faster
    void runSideBySide(Direction direction, SideBySide& rows, float scale) const;
};

}  // namespace q6::transforms
