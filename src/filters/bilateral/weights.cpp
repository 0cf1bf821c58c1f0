#include "filters/bilateral/weights.h"

#include <bit>

#include "kernels/row/powers.h"
#include "kernels/row/vector_math/exponential.h"
#include "simd/differences.h"
#include "simd/gather.h"

namespace q6::bilateral {
namespace {

template <class W> using Block = Lanes<W, block<W>>;

template <Exponent exponent, int channels, class W>
KRO_INLINE Block<W> squaredDistances(Line<W> centres, Line<W> neighbours, int64_t x) {
    const auto difference = [&](int c) KRO_INLINE_LAMBDA {
        const int64_t at = c * centres.pitch + x;
        return Block<W>::load(neighbours.values + at) - Block<W>::load(centres.values + at);
    };
    const auto square = [](Block<W> a) KRO_INLINE_LAMBDA {
        return a * a;
    };
    if constexpr (channels == 1) return square(difference(0));
    else if constexpr (exponent == Exponent::L2)
        return square(difference(0)) + square(difference(1)) + square(difference(2));
    else return square(absolute(difference(0)) + absolute(difference(1)) + absolute(difference(2)));
}

// Only a negative variance makes exponents above 0, and they may be too large for exponential().
template <class W> [[gnu::noinline]] Block<W> growingWeights(Block<W> exponents, W cutOff) {
    const auto counts = bitsAs<W>(exponents > cutOff);
    const Block<W> kept = exponents & counts;
    return eachRegister<Block<W>>([&](int i) { return exponentialOfAny(asLanes<W>(kept.r[i])).r[0]; }) & counts;
}

void turnIntoFallingWeights(double* exponents, double cutOff, double spatial, int64_t count) {
    for (int64_t x = 0; x < count; x += block<double>) {
        const auto given = Block<double>::load(exponents + x);
        const auto counts = bitsAs<double>(given > cutOff);
        (spatial * (exponential(given & counts) & counts)).store(exponents + x);
    }
}

// The exponential in two steps, which takes a tenth less time: the processor overlaps more of such short chains.
void turnIntoFallingWeights(float* exponents, float cutOff, float spatial, int64_t count) {
    using Eight = Lanes<float, 8>;
    const int64_t length = roundedUp(count, block<float>);
    alignas(16) int32_t scales[longestLine];  // added to the bits of the power, which is 1 where the weight must be 0
    for (int64_t x = 0; x < length; x += Eight::size) {
        const Eight given = Eight::load(exponents + x);
        const auto counts = given > cutOff;
        const auto [shifted, rest] = vectorMath::reduceExponent(given & bitsAs<float>(counts));
        rest.store(exponents + x);
        ((bitsAs<int32_t>(shifted) << 23) | (~counts & -std::bit_cast<int32_t>(1.0f))).store(scales + x);
    }
    for (int64_t x = 0; x < length; x += Eight::size) {
        const auto power = bitsAs<int32_t>(vectorMath::exponentialOfReduced(Eight::load(exponents + x)));
        (spatial * bitsAs<float>(power + Lanes<int32_t, 8>::load(scales + x))).store(exponents + x);
    }
}

// In place.
template <class W> void turnIntoWeights(W* exponents, W factor, W cutOff, W spatial, int64_t count) {
    if (!(factor > 0)) return turnIntoFallingWeights(exponents, cutOff, spatial, count);
    for (int64_t x = 0; x < count; x += block<W>)
        (spatial * growingWeights(Block<W>::load(exponents + x), cutOff)).store(exponents + x);
}

template <Exponent exponent, int channels, class W>
void makeExponents(W* exponents, Line<W> centres, Line<W> neighbours, W factor, int64_t count) {
    for (int64_t x = 0; x < count; x += block<W>)
        (squaredDistances<exponent, channels>(centres, neighbours, x) * factor).store(exponents + x);
}

void weighAccurately(float* weights, Line<float> centres, Line<float> neighbours, ComputedWeights<float, 1> rule,
                     float spatial, int64_t count) {
    using Eight = Lanes<float, 8>;
    const auto exponents = [&](int64_t x) KRO_INLINE_LAMBDA {
        const Eight difference = Eight::load(neighbours.values + x) - Eight::load(centres.values + x);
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
void ListedWeights<channels>::weigh(float* weights, Line<float> centres, Line<float> neighbours, float spatial,
                                    int64_t count) const {
    using Levels = Lanes<uint8_t, 16>;
    using Distance = std::conditional_t<channels == 1, uint8_t, uint16_t>;
    alignas(16) Distance found[longestLine];
    for (int64_t x = 0; x < count; x += Levels::size) {
        Lanes<Distance, Levels::size> sum = Distance(0);
#pragma GCC unroll 3
        for (int c = 0; c < channels; ++c) {
            const int64_t at = c * centres.pitch + x;
            const Levels centre = Levels::load(centres.levels + at), neighbour = Levels::load(neighbours.levels + at);
            sum = sum + widen<Distance>(absoluteDifference(centre, neighbour));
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
void ComputedWeights<W, channels>::weigh(W* weights, Line<W> centres, Line<W> neighbours, W spatial,
                                         int64_t count) const {
    if constexpr (std::is_same_v<W, float> && channels == 1) {
        if (exponent == Exponent::oneByOne) return weighAccurately(weights, centres, neighbours, *this, spatial, count);
    }
    if (exponent == Exponent::L2) makeExponents<Exponent::L2, channels>(weights, centres, neighbours, factor, count);
    else makeExponents<Exponent::L1, channels>(weights, centres, neighbours, factor, count);
    turnIntoWeights(weights, factor, cutOff, spatial, count);
}

template <class W, int channels>
void ComputedWeights<W, channels>::weighCentres(W* weights, Line<W> centres, W spatial, int64_t count) const {
    for (int64_t x = 0; x < count; x += block<W>) {
        const auto exponents = squaredDistances<Exponent::L1, channels>(centres, centres, x) * factor;
        (spatial * (Block<W>(1) & bitsAs<W>(exponents > cutOff))).store(weights + x);
    }
}

void listWeights(float* listed, int count, float factor, float cutOff) {
    for (int i = 0; i < roundedUp(count, block<float>); ++i) listed[i] = float(i * i) * factor;
    turnIntoWeights(listed, factor, cutOff, 1.0f, count);
}

template struct ListedWeights<1>;
template struct ListedWeights<3>;
template struct ComputedWeights<float, 1>;
template struct ComputedWeights<float, 3>;
template struct ComputedWeights<double, 1>;
template struct ComputedWeights<double, 3>;

}  // namespace q6::bilateral
