// Roots of unity, and the tables that transforms keep them in. A root (k, n) is exp(-2 pi i k / n).
#pragma once

#include <algorithm>
#include <array>

#include "frame/sizes.h"
#include "kernels/row/exact.h"
#include "transforms/row/values.h"

namespace q6::transforms {

using Root = Complex<float>;

// All roots of a small n, correctly rounded by the compiler.
template <int n>
inline constexpr std::array<Root, n> exactRoots = exact::table<n>([](int k) {
    return Root{exact::toFloat(exact::sineOfTurn(4 * k + n, 4 * n)), -exact::toFloat(exact::sineOfTurn(4 * k, 4 * n))};
});

// A root of any n, times a factor: computed in double precision and rounded once. 0 <= k < n.
Root rootOfUnity(int64_t k, int64_t n, double factor = 1);

// All roots of any n.
const Root* tableOfRoots(Cursor& memory, int n);

// The sines of a quarter turn, from which powers of two copy all their roots.
class QuarterWave {
public:
    // Up to 2^fixedOrder points the sines are constants. More are computed, in 2^order + 4 bytes of `scratch`.
    static constexpr int fixedOrder = 10;
    QuarterWave(int order, void* scratch);

    // n is a power of two up to 2^order, and 0 <= k < n.
    Root root(int64_t k, int64_t n) const;

private:
    const float* sines;
    int order;
};

// Tables begin where no group straddles two cache lines.
inline constexpr int tableBoundary = 32;

// The twiddles of a pass: for every four k below `span`, and within them for j from 1 to radix - 1, the real parts of
// twiddle(j, k) and then the imaginary parts. The last k may be fewer than four. Returns the end of what it wrote.
template <class Twiddle> constexpr float* writeTwiddles(float* to, int radix, int64_t span, Twiddle twiddle) {
    for (int64_t k = 0; k < span; k += 4) {
        const int count = int(std::min<int64_t>(4, span - k));
        for (int j = 1; j < radix; ++j) {
            for (int lane = 0; lane < count; ++lane) {
                const Root root = twiddle(j, k + lane);
                to[lane] = root.re;
                to[count + lane] = root.im;
            }
            to += 2 * count;
        }
    }
    return to;
}
constexpr int64_t twiddleFloats(int radix, int64_t span) { return 2 * (radix - 1) * span; }

// The twiddles of one k in such a table.
struct TwiddlesOfOne {
    const float* first;
    int64_t lanes;

    KRO_INLINE TwiddlesOfOne(const float* table, int radix, int64_t span, int64_t k)
        : first(table + twiddleFloats(radix, k & ~3) + k % 4), lanes(std::min<int64_t>(4, span - (k & ~3))) {}
    KRO_INLINE Root operator()(int j) const { return {first[(2 * j - 2) * lanes], first[(2 * j - 1) * lanes]}; }
};

// A table for the frequencies from 1 to `last`, at least 4, in whole groups: the last group may overlap the one before
// it. frequencyAt tells which frequency a place of the table is for.
constexpr int64_t frequencyAt(int64_t place, int64_t last) { return std::min(place & ~3, last - 4) + place % 4 + 1; }

template <class Factor> const float* tableOfFrequencies(Cursor& memory, int64_t last, Factor factor) {
    const int64_t places = roundedUp(last, 4);
    float* const table = memory.take<float>(2 * places, tableBoundary);
    writeTwiddles(table, 2, places, [&](int, int64_t place) { return factor(frequencyAt(place, last)); });
    return table;
}

// The factor of one frequency in such a table.
KRO_INLINE Root factorOfFrequency(const float* table, int64_t last, int64_t k) {
    const int64_t places = roundedUp(last, 4), place = k <= places - 4 ? k - 1 : places - 1 - (last - k);
    return TwiddlesOfOne(table, 2, places, place)(1);
}

// Calls step(k, place) for every fourth frequency from 1 to `last`; `place` is theirs in a table of frequencies.
template <class Step> KRO_INLINE void forFrequencies(int64_t last, Step step) {
    int64_t place = 0;
    for (; place + 4 < last; place += 4) step(place + 1, place);
    step(last - 3, place);
}

}  // namespace q6::transforms
