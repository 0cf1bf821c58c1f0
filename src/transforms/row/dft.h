// Discrete Fourier transforms of complex rows of any length, without checks: what the records of records.h hold.
//
//     const ComplexDft dft = ComplexDft::build(memory, 1280, scratch);
//     dft.run(Direction::forward, row, spectrum, 1.0f, work);
//
// Forward transforms sum x[n] exp(-2 pi i n k / length), inverse ones the same with a plus; the result is multiplied by
// `scale`. Rows may begin at any address, and the destination may be the source. The scratch and work memory begin on a
// 64-byte boundary; sizes.h tells how much there must be of them and of the memory for tables.
#pragma once

#include <variant>

#include "transforms/row/fft.h"
#include "transforms/row/plan.h"

namespace q6::transforms {

// Up to `longest` points, and 32.
struct SmallDft {
    static constexpr int longest = 16;
    int length;

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;
    void runSideBySide(Direction direction, SideBySide& rows) const;  // below `longest`
};

// Odd primes up to `longest` as plain sums, without work memory: one butterfly.
struct DirectDft {
    static constexpr int longest = 50;
    OddRadix radix;

    static DirectDft build(Cursor& memory, int length) { return {{length, tableOfRoots(memory, length)}}; }

    void run(Direction direction, const float* src, float* dst, float scale, float*) const {
        forward(Directed{direction, src}, Scaled{Directed{direction, dst}, scale});
    }
    void runSideBySide(Direction direction, SideBySide& rows) const;

    // The forward transform between any places; the sink may be the source.
    template <class Source, class Sink> void forward(Source from, Sink to) const {
        radix([&](int j) { return from.read(j, 1); }, [&](int k, Group value) { to.write(k, 1, value); });
    }
};

struct ComplexDft;

// Any length as a convolution with a chirp, which a longer and faster transform computes. The work memory holds a row
// of that length, then the work memory of that transform.
struct ChirpDft {
    int length;
    const float* chirp;          // exp(-i pi k^2 / length), in Groups
    const float* chirpSpectrum;  // of the conjugated chirp, over the convolution's length; in Groups
    const ComplexDft* convolution;

    static int convolutionLength(int length);
    static ChirpDft build(Cursor& memory, int length, void* scratch);

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;

    // Real rows of odd length, with spectra in Pack order.
    void runOnReal(Direction direction, const float* src, float* dst, float scale, float* work) const;
    // Two of them in the time of one, as the parts of a complex row; `both` holds 2 * length floats. Each then has
    // rounding errors as large as those of the other.
    void runOnTwoReal(Direction direction, const float* const (&src)[2], float* const (&dst)[2], float scale,
                      float* both, float* work) const;
};

enum class Method { small, fft, largeFft, plan, direct, chirp };
Method methodFor(int length);

struct ComplexDft {
    int length;
    std::variant<SmallDft, Fft, LargeFft, Plan, DirectDft, ChirpDft> way;  // in the order of Method

    static ComplexDft build(Cursor& memory, int length, void* scratch);
    static ComplexDft buildPowerOfTwo(Cursor& memory, int order, const QuarterWave& wave);

    Method method() const { return Method(way.index()); }
    // Whether the work memory begins with a row of all points, which may also be the destination.
    bool hasWorkRow() const { return isOneOf(method(), Method::fft, Method::plan, Method::chirp); }
    // The work memory may hold the source and the destination from this float on.
    int64_t spareFrom() const;

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;

    bool runsSideBySide() const;  // whether that is possible, and faster
    void runSideBySide(Direction direction, SideBySide& rows, float scale) const;
};

}  // namespace q6::transforms
