#include "filters/bilateral/weights.h"

#include <algorithm>

#include "kernels/row/powers.h"
#include "kernels/row/vector_math/exponential.h"
#include "simd/differences.h"
#include "simd/gather.h"

namespace q6::bilateral {
namespace {

template <class W> using Block = Lanes<W, block<W>>;

template <Exponent exponent, int channels, class W>
KRO_INLINE Block<W> squaredDistances(const W* centres, const W* neighbours, int64_t pitch) {
    const auto difference = [&](int c) KRO_INLINE_LAMBDA {
        return Block<W>::load(neighbours + c * pitch) - Block<W>::load(centres + c * pitch);
    };
    const auto square = [](Block<W> a) KRO_INLINE_LAMBDA {
        return a * a;
    };
    if constexpr (channels == 1) return square(difference(0));
    else if constexpr (exponent == Exponent::L2)
        return square(difference(0)) + square(difference(1)) + square(difference(2));
    else return square(absolute(difference(0)) + absolute(difference(1)) + absolute(difference(2)));
}

// No exponent lies below the cut-off, which also takes the place of NaN.
template <Exponent exponent, int channels, class W>
void makeExponents(W* exponents, const W* centres, const W* neighbours, int64_t pitch, W factor, W cutOff,
                   int64_t count) {
    for (int64_t x = 0; x < count; x += block<W>) {
        const auto squares = squaredDistances<exponent, channels>(centres + x, neighbours + x, pitch);
        maximum(squares * factor, Block<W>(cutOff)).store(exponents + x);
    }
}

// Only a negative variance makes exponents above 0, and they may be too large for exponential().
template <class W> [[gnu::noinline]] Block<W> exponentialOfLarge(Block<W> x) {
    return eachRegister<Block<W>>([&](int i) { return exponentialOfAny(asLanes<W>(x.r[i])).r[0]; });
}

// In place, and apart from makeExponents: the processor overlaps more of two short chains than of one long one.
template <class W> void turnIntoWeights(W* exponents, W factor, W cutOff, W spatial, int64_t count) {
    const auto turn = [&](auto power) KRO_INLINE_LAMBDA {
        for (int64_t x = 0; x < count; x += block<W>) {
            const auto given = Block<W>::load(exponents + x);
            (spatial * (power(given) & bitsAs<W>(given > cutOff))).store(exponents + x);
        }
    };
    if (factor > 0) turn(exponentialOfLarge<W>);
    else turn([](Block<W> x) KRO_INLINE_LAMBDA { return exponential(x); });
}

void weighAccurately(float* weights, const float* centres, const float* neighbours, ComputedWeights<float, 1> rule,
                     float spatial, int64_t count) {
    using Eight = Lanes<float, 8>;
    const auto exponents = [&](int64_t x) KRO_INLINE_LAMBDA {
        const Eight difference = Eight::load(neighbours + x) - Eight::load(centres + x);
        return rule.factor * difference * difference;
    };
    const auto counts = [&](int64_t x) KRO_INLINE_LAMBDA {
        return bitsAs<float>(exponents(x) > rule.cutOff);
    };
    for (int64_t x = 0; x < count; x += Eight::size) (exponents(x) & counts(x)).store(weights + x);
    exponentiateRow(weights, roundedUp(count, Eight::size));
    for (int64_t x = 0; x < count; x += Eight::size)
        (spatial * (Eight::load(weights + x) & counts(x))).store(weights + x);
}

}  // namespace

template <int channels>
void ListedWeights<channels>::weigh(float* weights, const Line<float>& centres, const Line<float>& neighbours,
                                    float spatial, int64_t count) const {
    using Levels = Lanes<uint8_t, 16>;
    using Distance = std::conditional_t<channels == 1, uint8_t, uint16_t>;
    alignas(16) Distance found[longestLine];
    const uint8_t *const ofCentres = centres.levels, *const ofNeighbours = neighbours.levels;
    const int64_t pitch = centres.pitch;
    for (int64_t x = 0; x < count; x += Levels::size) {
        Lanes<Distance, Levels::size> sum = Distance(0);
#pragma GCC unroll 3
        for (int c = 0; c < channels; ++c) {
            const int64_t at = c * pitch + x;
            const Levels difference = absoluteDifference(Levels::load(ofCentres + at), Levels::load(ofNeighbours + at));
            sum = sum + widen<Distance>(difference);
        }
        sum.store(found + x);
    }
    const float* const table = listed;
    for (int64_t x = 0; x < count; x += 8) {
        const auto looked =
            gathered<Lanes<float, 8>>([&](int i) KRO_INLINE_LAMBDA { return load(table + found[x + i]); });
        (spatial * looked).store(weights + x);
    }
}

template <class W, int channels>
void ComputedWeights<W, channels>::weigh(W* weights, const Line<W>& centres, const Line<W>& neighbours, W spatial,
                                         int64_t count) const {
    if constexpr (std::is_same_v<W, float> && channels == 1) {
        if (exponent == Exponent::oneByOne)
            return weighAccurately(weights, centres.values, neighbours.values, *this, spatial, count);
    }
    const auto make =
        exponent == Exponent::L2 ? makeExponents<Exponent::L2, channels, W> : makeExponents<Exponent::L1, channels, W>;
    make(weights, centres.values, neighbours.values, centres.pitch, factor, cutOff, count);
    turnIntoWeights(weights, factor, cutOff, spatial, count);
}

template <class W, int channels>
void ComputedWeights<W, channels>::weighCentres(W* weights, const Line<W>& centres, W spatial, int64_t count) const {
    for (int64_t x = 0; x < count; x += block<W>) {
        const W* const pixels = centres.values + x;
        const auto exponents = squaredDistances<Exponent::L1, channels>(pixels, pixels, centres.pitch) * factor;
        (spatial * (Block<W>(1) & bitsAs<W>(exponents > cutOff))).store(weights + x);
    }
}

void listWeights(float* listed, int count, float factor, float cutOff) {
    for (int i = 0; i < roundedUp(count, block<float>); ++i) listed[i] = std::max(cutOff, float(i * i) * factor);
    turnIntoWeights(listed, factor, cutOff, 1.0f, count);
}

template struct ListedWeights<1>;
template struct ListedWeights<3>;
template struct ComputedWeights<float, 1>;
template struct ComputedWeights<float, 3>;
template struct ComputedWeights<double, 1>;
template struct ComputedWeights<double, 3>;

}  // namespace q6::bilateral
