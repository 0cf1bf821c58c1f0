#include "transforms/wavelets/sums.h"

#include <algorithm>

#include "simd/barriers.h"
#include "simd/few.h"
#include "simd/reorder.h"
#include "transforms/wavelets/pixels.h"

namespace q6::wavelets {
namespace {

// One pixel, or four floats and more. A single pixel fills all lanes, so that none raises an exception of its own.
template <int count> KRO_INLINE Lanes<float, 4> loadFour(const float* from) {
    if constexpr (count == 1) return load(from);
    else if constexpr (count == 3) return picked<0, 1, 2, 2>(loadWidened<float, 4, 3>(from));
    else return Lanes<float, 4>::load(from);
}
template <int count, int N> KRO_INLINE void put(float* to, Lanes<float, N> values) {
    if constexpr (count < 4) storeNarrowed<count>(to, values);
    else values.store(to);
}

// `count` sums side by side for each filter.
template <int filters, int count> struct Sums {
    using Row = Lanes<float, (count < 4 ? 4 : count)>;
    Row of[filters];

    // The sums from x on.
    KRO_INLINE static Sums fromZero(const Term<filters>& term, int64_t x) {
        Sums sums;
        sums.template meet<true>(term, x, 0);
        sums.goOn(term, x, 1);
        return sums;
    }

    KRO_INLINE void goOn(const Term<filters>& term, int64_t x, int64_t firstRow = 0) {
#pragma GCC unroll 1
        for (int64_t m = firstRow; m < term.count; ++m) meet<false>(term, x, m);
    }

private:
    template <bool isFirst> KRO_INLINE void meet(const Term<filters>& term, int64_t x, int64_t m) {
        typename Row::Register taps[filters];
#pragma GCC unroll 2
        for (int f = 0; f < filters; ++f) taps[f] = term.taps[f][m * term.tapDistance].r[0];
        const float* const from = term.rows.at(x, m);
#pragma GCC unroll 8
        for (int i = 0; i < Row::registers; ++i) {
            auto values = loadFour<count>(from + 4 * i).r[0];
            if (filters > 1) values = keptInRegister(values);  // g++ reads them again for the second filter
#pragma GCC unroll 2
            for (int f = 0; f < filters; ++f) of[f].r[i] = (isFirst ? _mm_setzero_ps() : of[f].r[i]) + values * taps[f];
        }
    }
};

// Goes along a row in steps of `wide` elements, then of `narrow` ones, of which the last may overlap the one before.
// Wide steps have enough sums under way to keep the adders busy.
template <int wide, int narrow, class Write> KRO_INLINE void forEachStep(int64_t length, Write write) {
    int64_t x = 0;
    if (wide > narrow && length >= wide) {
        constexpr int longestRest = std::min(2 * narrow, wide - 1);  // for which narrow steps are faster
        for (; length - x > longestRest; x += wide) write(Constant<wide>(), std::min(x, length - wide));
    }
    if (length >= narrow) {
        for (; x < length; x += narrow) write(Constant<narrow>(), std::min(x, length - narrow));
    } else {
        for (; x < length; ++x) write(Constant<1>(), x);
    }
}

}  // namespace

// Terms and pointers are copied: the compiler must take it that every store changes what a reference leads to.

template <int filters>
void writeSums(float* const* rows, int64_t length, const Term<filters>& first, const Term<filters>& second) {
    const auto to = arrayOf<filters>([&](auto f) { return rows[f]; });
    forEachStep<32 / filters, 4>(length, [to, first, second](auto count, int64_t x) KRO_INLINE_LAMBDA {
        auto sums = Sums<filters, count()>::fromZero(first, x);
        sums.goOn(second, x);
#pragma GCC unroll 2
        for (int f = 0; f < filters; ++f) put<count()>(to[f] + x, sums.of[f]);
    });
}
template void writeSums(float* const*, int64_t, const Term<1>&, const Term<1>&);
template void writeSums(float* const*, int64_t, const Term<2>&, const Term<2>&);

template <int channels, int filters>
void writeSumsByParity(float* const* rows, int64_t pixels, const Term<filters>& term) {
    const auto to = arrayOf<filters>([&](auto f) { return rows[f]; });
    const int64_t firstOdd = (pixels + 1) / 2;
    const auto write = [to, firstOdd, term](auto count, int64_t x) KRO_INLINE_LAMBDA {
        // A step that overlaps may begin with an odd pixel.
        const int64_t place = x / 2 + (x % 2 ? firstOdd : 0), next = x / 2 + (x % 2 ? 1 : firstOdd);
        const auto sums = Sums<filters, count() * channels>::fromZero(term, x * channels);
#pragma GCC unroll 2
        for (int f = 0; f < filters; ++f) {
            if constexpr (count() == 1) {
                put<channels>(to[f] + place * channels, sums.of[f]);
            } else {
                everyOtherPixel<channels, 0>(sums.of[f]).store(to[f] + place * channels);
                everyOtherPixel<channels, 1>(sums.of[f]).store(to[f] + next * channels);
            }
        }
    };
    forEachStep<(channels == 1 ? 32 / filters : 8), 8>(pixels, write);
}
template void writeSumsByParity<1>(float* const*, int64_t, const Term<1>&);
template void writeSumsByParity<1>(float* const*, int64_t, const Term<2>&);
template void writeSumsByParity<3>(float* const*, int64_t, const Term<1>&);
template void writeSumsByParity<3>(float* const*, int64_t, const Term<2>&);

template <int channels> void writePairs(float* to, int64_t pairs, const TwoSums& even, const TwoSums& odd) {
    const auto write = [to, even, odd](auto count, int64_t x) KRO_INLINE_LAMBDA {
        const auto sum = [&](const TwoSums& terms) KRO_INLINE_LAMBDA {
            using Row = Sums<1, count() * channels>;
            const auto first = Row::fromZero(terms.first, x * channels).of[0];
            return added(Row::fromZero(terms.second, x * channels).of[0], first);
        };
        float* const pair = to + 2 * x * channels;
        if constexpr (count() == 1) {
            put<channels>(pair, sum(even));
            put<channels>(pair + channels, sum(odd));
        } else {
            pixelsByTurns<channels>(sum(even), sum(odd)).store(pair);
        }
    };
    forEachStep<(channels == 1 ? 16 : 8), 4>(pairs, write);
}
template void writePairs<1>(float*, int64_t, const TwoSums&, const TwoSums&);
template void writePairs<3>(float*, int64_t, const TwoSums&, const TwoSums&);

}  // namespace q6::wavelets
