// What kernels mix with: sums in a stated order, and the neighbours of four places with a lane for each place.
#pragma once

#include "geometry/warp/taps.h"
#include "simd/joined.h"

namespace q6::warp {

template <class F> using Four = Lanes<F, 4>;

template <class F> KRO_INLINE Four<F> realOf(Four<int32_t> index) {
    if constexpr (std::is_same_v<F, float>) return toFloat(index);
    else return widen<double>(index);
}

enum class Order { Sequence, Neighbours, Alternate };

template <Order order, class Term> KRO_INLINE auto sumOf(Term term) {
    if constexpr (order == Order::Sequence) return ((term(0) + term(1)) + term(2)) + term(3);
    else if constexpr (order == Order::Neighbours) return (term(0) + term(1)) + (term(2) + term(3));
    else return (term(0) + term(2)) + (term(1) + term(3));
}

// The cubic with two parameters sums the columns of a block, then their four sums; one kind of block begins with rows.
template <int channels> constexpr Order firstOrder = channels == 1 ? Order::Neighbours : Order::Sequence;
template <class T, int channels>
constexpr Order secondOrder = (channels != 4 && std::is_same_v<T, double>) ? Order::Alternate : Order::Neighbours;
template <class F> constexpr bool sumsRowsFirst(int channels, Taps taps) {
    return channels == 4 && taps == Taps::InMemory && std::is_same_v<F, float>;
}

// The left and the right taps of one row.
template <class F> struct Sides { Four<F> left, right; };

// Four pairs of neighbours, each in one load.
template <class T> KRO_INLINE Sides<MixedAs<T>> pairsAt(const T* a, const T* b, const T* c, const T* d) {
    if constexpr (std::is_same_v<T, double>) {
        return {elementsAt(a, b, c, d), elementsAt(a + 1, b + 1, c + 1, d + 1)};
    } else if constexpr (std::is_same_v<T, float>) {
        const auto pair = [](const float* p) KRO_INLINE_LAMBDA {
            return load((const double*)p);
        };
        const auto pairs = bitsAs<float>(lanesOf(pair(a), pair(b), pair(c), pair(d)));
        return {evenElements(pairs), oddElements(pairs)};
    } else if constexpr (sizeof(T) == 2) {
        using Pair = std::conditional_t<std::is_signed_v<T>, int32_t, uint32_t>;
        const auto pair = [](const T* p) KRO_INLINE_LAMBDA {
            return load((const int32_t*)p);
        };
        const auto pairs = bitsAs<Pair>(lanesOf(pair(a), pair(b), pair(c), pair(d)));
        const Four<Pair> left = std::is_signed_v<T> ? pairs << 16 >> 16 : pairs & 0xFFFF;
        return {toFloat(bitsAs<int32_t>(left)), toFloat(bitsAs<int32_t>(pairs >> 16))};
    } else {
        const auto pair = [](const T* p) KRO_INLINE_LAMBDA {
            return load((const uint16_t*)p);
        };
        const __m128i two = _mm_insert_epi16(_mm_cvtsi32_si128(pair(a)), pair(b), 2);
        const auto pairs = asLanes<int32_t>(_mm_insert_epi16(_mm_insert_epi16(two, pair(c), 4), pair(d), 6));
        return {toFloat(pairs & 0xFF), toFloat(pairs >> 8)};
    }
}

template <class F> KRO_INLINE std::array<Four<F>, 4> transposed(const std::array<Four<F>, 4>& rows) {
    const Lanes<F, 16> all = interleave(interleave(rows[0], rows[2]), interleave(rows[1], rows[3]));
    return {fromJoined<0, 4>(all, all), fromJoined<4, 4>(all, all), fromJoined<8, 4>(all, all),
            fromJoined<12, 4>(all, all)};
}

}  // namespace q6::warp
