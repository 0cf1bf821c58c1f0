// Complex transforms that need neither tables nor work memory: up to 16 points, and 32.
#include "transforms/row/dft.h"

namespace q6::transforms {
namespace {

// One butterfly. The inverse is the forward transform with the parts swapped.
template <int n> void fewPoints(Direction direction, const float* src, float* dst, float scale) {
    // For the inverse re is 1 and im is 0, so loads and stores both exchange the parts. Both are
    // needed: one exchange equals a conjugation times i, and the pair of them conjugates the
    // roots.
    const int re = direction == Direction::inverse, im = 1 - re;
    butterfly<n>(
        [&](int j) KRO_INLINE_LAMBDA {
            return Complex<float>{load(src + 2 * j + re), load(src + 2 * j + im)};
        },
        [&](int k, Complex<float> value) KRO_INLINE_LAMBDA {
            store(dst + 2 * k + re, value.re * scale);
            store(dst + 2 * k + im, value.im * scale);
        });
}

// Every normalisation of one point is 1.
void onePoint(Direction, const float* src, float* dst, float) { store((Complex32f*)dst, load((const Complex32f*)src)); }

template <int n>
alignas(16) constexpr auto twiddlesOf = [] {
    std::array<float, twiddleFloats(n / 4, 4)> twiddles = {};
    // j * k stays below n without a remainder: at most 3 * 3 = 9 for 16 points and 7 * 3 = 21 for
    // 32.
    writeTwiddles(twiddles.data(), n / 4, 4, [](int j, int64_t k) { return exactRoots<n>[j * k]; });
    return twiddles;
}();

// Two passes in registers, of radix 4 and of radix n / 4.
template <int n, class Source, class Sink> KRO_INLINE void twoPasses(Source from, Sink to) {
    constexpr int radix = n / 4;
    Group rows[radix];
    // For n = 32 the radix is 8, and lane r of turn i transforms the values 4i + r, then 8, 16 and
    // 24 further on. All input is in `rows` before the second pass writes, so dst may be src.
    unrolled<radix / 4>([&](int i) KRO_INLINE_LAMBDA {
        butterfly<4>([&](int j) KRO_INLINE_LAMBDA { return from.read(4 * i + j * radix); },
                     [&](int k, Group value) KRO_INLINE_LAMBDA { rows[4 * i + k] = value; });
        // Before this a group holds one frequency of four transforms; after it, four frequencies
        // of one transform, which is how the twiddles are laid out.
        transposeFour(rows + 4 * i);
    });
    const auto twiddle = twiddlesAt(twiddlesOf<n>.data(), 4);
    // Row 0 has the factor 1 throughout, and the table starts at j = 1, so it must skip the
    // product. Output k holds the frequencies 4k to 4k + 3.
    butterfly<radix>([&](int j) KRO_INLINE_LAMBDA { return j == 0 ? rows[0] : rows[j] * twiddle(j); },
                     [&](int k, Group value) KRO_INLINE_LAMBDA { to.write(4 * k, 4, value); });
}

template <int n> void inGroups(Direction direction, const float* src, float* dst, float scale) {
    const Interleaved from = {src};
    const auto to = Scaled{Interleaved{dst}, scale};
    if (direction == Direction::forward) twoPasses<n>(from, to);
    else twoPasses<n>(Swapped{from}, Swapped{to});
}

}  // namespace

// `length` must be 1 to 16 or 32, as whatever exceeds `longest` is run as 32 points. The work
// memory is ignored and may be null.
void SmallDft::run(Direction direction, const float* src, float* dst, float scale, float*) const {
    static constexpr void (*kernels[longest])(Direction, const float*, float*, float) = {
        onePoint,      fewPoints<2>,  fewPoints<3>,  fewPoints<4>,  fewPoints<5>,  fewPoints<6>,
        fewPoints<7>,  fewPoints<8>,  fewPoints<9>,  fewPoints<10>, fewPoints<11>, fewPoints<12>,
        fewPoints<13>, fewPoints<14>, fewPoints<15>, inGroups<16>};
    (length <= longest ? kernels[length - 1] : inGroups<32>)(direction, src, dst, scale);
}

}  // namespace q6::transforms
