// Discrete Fourier transforms of rows of any length, without checks: what the records of records.h hold.
//
//     const RealDft dft = RealDft::build(memory, 1280, scratch);
//     dft.run(Direction::forward, row, spectrum, 1.0f, work);
//
// Forward transforms sum x[n] exp(-2 pi i n k / length), inverse ones the same with a plus; the result is multiplied by
// `scale`. Rows may begin at any address, and the destination may be the source. The scratch and work memory begin on a
// 64-byte boundary; sizes.h tells how much there must be of them and of the memory for tables.
#pragma once

#include <variant>

#include "transforms/row/direct.h"
#include "transforms/row/fft.h"
#include "transforms/row/plan.h"

namespace q6::transforms {

// Up to `longest` points, and 32.
struct SmallDft {
    static constexpr int longest = 16;
    int length;

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;
};

// Rows shorter than this fill no register by themselves. runSideBySide transforms four of them at once and in place,
// with the same bits as run(): values[i] has float i of each.
inline constexpr int sideBySideBelow = 16;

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
    // Real values. Their whole spectrum is left in the work memory.
    void forwardOfReal(const float* src, float scale, float* work) const;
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
    // From which float on the work memory may hold the source and the destination.
    int64_t spareFrom() const;

    void run(Direction direction, const float* src, float* dst, float scale, float* work) const;
    void runSideBySide(Direction direction, Four* values, float scale) const;
};

// The spectrum of n real values in n floats. Pack is R0, R1, I1, R2, I2 ... and for even n R(n / 2) at the end; Perm
// has that one in the second place instead.
enum class Order { Pack, Perm };

// Even lengths from 18 on are a complex transform of the pairs of values and a recombination, the others a complex
// transform of their own length.
struct RealDft {
    int length;
    ComplexDft complex;
    const float *realRecTable, *ccsRecTable;  // the factors of the forward and of the inverse recombination

    static RealDft build(Cursor& memory, int length, void* scratch);

    void run(Direction direction, const float* src, float* dst, float scale, float* work,
             Order order = Order::Pack) const;
    void runSideBySide(Direction direction, Four* values, float scale) const;  // in Pack order

    // Odd lengths from 9 on transform two rows in the time of one, as the parts of a complex row. Each then has
    // rounding errors as large as those of the other. `both` holds 2 * length floats.
    void runOnTwo(Direction direction, const float* const (&src)[2], float* const (&dst)[2], float scale, float* both,
                  float* work) const;
};

}  // namespace q6::transforms
