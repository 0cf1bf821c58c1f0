// Pixels against a Gaussian mean: one pass along the rows and one down the columns, in single precision.
#include <algorithm>

#include "filters/adaptive/adaptive.h"
#include "frame/row_ring.h"
#include "simd/array_of.h"

namespace q6::adaptive {
namespace {

// The order in which one pass adds its terms. A pair is the sum of two taps that have the same weight.
enum class Terms {
    pairsThenCentre,  // the pairs from the outside in
    centreThenPairs,
    centreInnerOuter,  // radius 2
    oneByOne           // no pairs
};

enum class Delta { none, afterFirstTerm, last };  // when it is subtracted

struct Factor {
    const float* weights;
    int64_t radius;
    float delta;
    Terms terms;

    // tap(k) gives the lanes under weight k.
    template <Delta when, class Tap> KRO_INLINE auto applied(Tap tap) const {
        const int64_t last = 2 * radius;
        const auto single = [&](int64_t k) KRO_INLINE_LAMBDA {
            return tap(k) * load(weights + k);
        };
        const auto pair = [&](int64_t k) KRO_INLINE_LAMBDA {
            return (tap(k) + tap(last - k)) * load(weights + k);
        };
        auto sum = terms == Terms::pairsThenCentre ? pair(0) : single(terms == Terms::oneByOne ? 0 : radius);
        if (when == Delta::afterFirstTerm) sum = sum - delta;
        if (terms == Terms::pairsThenCentre) {
            for (int64_t k = 1; k < radius; ++k) sum = sum + pair(k);
            sum = sum + single(radius);
        } else if (terms == Terms::oneByOne) {
            for (int64_t k = 1; k <= last; ++k) sum = sum + single(k);
        } else {
            for (int64_t k = 0; k < radius; ++k) sum = sum + pair(terms == Terms::centreThenPairs ? k : 1 - k);
        }
        return when == Delta::last ? sum - delta : sum;
    }
};

// Rows of floats are padded to a multiple of the short step.
constexpr int longStep = 32, shortStep = 8;

// use(step, x) along a row.
template <class Use> KRO_INLINE void alongRow(int64_t length, Use use) {
    int64_t x = 0;
    for (; x + longStep <= length; x += longStep) use(Constant<longStep>(), x);
    for (; x < length; x += shortStep) use(Constant<shortStep>(), x);
}

// Of a step's pixels only `left` may exist; the others are 0.
template <int N> KRO_INLINE Lanes<float, N> loadPixels(const uint8_t* pixels, int64_t left) {
    if (N == longStep || left >= N) return loadWidened<float, N>(pixels);
    const auto few = toFloat(loadUpTo16(pixels, left));
    return eachRegister<Lanes<float, N>>([&](int i) KRO_INLINE_LAMBDA { return few.r[i % few.registers]; });
}

// threshold(step, x) gives what the pixels of row y must exceed.
template <class Threshold> KRO_INLINE void compareRow(const Comparison& piece, int64_t y, Threshold threshold) {
    const uint8_t* const src = piece.src.row(y);
    uint8_t* const dst = piece.dst.row(y);
    const int64_t width = piece.size.width;
    const Outcomes outcomes = {piece.above, piece.notAbove};
    alongRow(width, [&](auto step, int64_t x) KRO_INLINE_LAMBDA {
        const auto thresholds = threshold(step, x);
        const auto isAbove = loadPixels<step>(src + x, width - x) > thresholds;
#pragma GCC unroll 2
        for (int first = 0; first < decltype(step)::value; first += 16) {
            const auto sixteen = eachRegister<Lanes<int32_t, 16>>(
                [&](int i) KRO_INLINE_LAMBDA { return isAbove.r[(first / 4 + i) % isAbove.registers]; });
            const int64_t count = step == longStep ? 16 : std::min<int64_t>(step, width - x);
            storeUpTo16(dst + x + first, outcomes(sixteen), count);
        }
    });
}

// A row with the pixels beside it that masks see.
float* takeSeenRow(Comparison& piece) {
    const int64_t length = roundedUp(roundedUp(piece.size.width, shortStep) + 2 * piece.radius, shortStep);
    float* const row = piece.scratch.take<float>(length, 16);
    std::fill_n(row, length, 0.0f);
    return row;
}

[[gnu::noinline]] void filterAlong(const uint8_t* first, int64_t width, Factor factor, float* seen, float* sums) {
    const int64_t length = width + 2 * factor.radius;
    alongRow(length,
             [&](auto step, int64_t x) KRO_INLINE_LAMBDA { loadPixels<step>(first + x, length - x).store(seen + x); });
    alongRow(width, [&](auto step, int64_t x) KRO_INLINE_LAMBDA {
        const auto tap = [&](int64_t k) KRO_INLINE_LAMBDA {
            return Lanes<float, decltype(step)::value>::load(seen + x + k);
        };
        factor.applied<Delta::none>(tap).store(sums + x);
    });
}

// A ring keeps the filtered rows, so none is read after the row above it has been written.
template <Delta when> void rowsFirst(Comparison& piece, const Factor along, const Factor down) {
    const int64_t side = piece.side(), pitch = roundedUp(piece.size.width, shortStep);
    RowRing<float> ring(piece.scratch.take<float>(side * pitch, 16), side, pitch);
    float* const seen = takeSeenRow(piece);
    const auto filter = [&](int64_t y) {
        filterAlong(piece.src.at(-piece.radius, y), piece.size.width, along, seen, ring.turn());
    };
    for (int64_t y = -piece.radius; y < piece.radius; ++y) filter(y);
    for (int64_t y = 0; y < piece.size.height; ++y) {
        filter(y + piece.radius);
        compareRow(piece, y, [&, ring](auto step, int64_t x) KRO_INLINE_LAMBDA {
            return down.applied<when>(
                [&](int64_t k) KRO_INLINE_LAMBDA { return Lanes<float, decltype(step)::value>::load(ring[k] + x); });
        });
    }
}

void columnsFirst(Comparison& piece, const Factor factor) {
    float* const sums = takeSeenRow(piece);
    const int64_t length = piece.size.width + 2 * piece.radius;
    for (int64_t y = 0; y < piece.size.height; ++y) {
        const Rows<const uint8_t> seen = piece.src.from(-piece.radius, y - piece.radius);
        for (int64_t next = 0; next < length; next += shortStep) {
            const int64_t x = std::max<int64_t>(std::min(next, length - shortStep), 0);  // the last step ends the row
            const auto tap = [&](int64_t k) KRO_INLINE_LAMBDA {
                return loadPixels<shortStep>(seen.at(x, k), length);
            };
            factor.applied<Delta::none>(tap).store(sums + x);
        }
        compareRow(piece, y, [&](auto step, int64_t x) KRO_INLINE_LAMBDA {
            return factor.applied<Delta::afterFirstTerm>(
                [&](int64_t k) KRO_INLINE_LAMBDA { return Lanes<float, decltype(step)::value>::load(sums + x + k); });
        });
    }
}

}  // namespace

void compareWithGauss(Comparison piece, const float* weights, Order order) {
    const auto factor = [&](Terms terms) {
        return Factor{weights, piece.radius, piece.delta, terms};
    };
    const Factor usual = factor(Terms::pairsThenCentre);
    if (order == Order::narrow) {
        columnsFirst(piece, piece.radius <= 2 ? usual : factor(Terms::centreThenPairs));
    } else if (order == Order::narrowInPlace) {
        const Factor both = piece.radius <= 2 ? usual : factor(Terms::oneByOne);
        rowsFirst<Delta::afterFirstTerm>(piece, both, both);
    } else if (piece.radius == 2) {
        rowsFirst<Delta::last>(piece, factor(Terms::centreThenPairs), factor(Terms::centreInnerOuter));
    } else {
        rowsFirst<Delta::last>(piece, usual, usual);
    }
}

}  // namespace q6::adaptive
