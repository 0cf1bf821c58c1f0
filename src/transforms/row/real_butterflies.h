// Butterflies of real values, four rows side by side. They compute half of each spectrum, in Pack order.
//
//     const std::array<Four, 12> pack = forwardOfReal<12>(values);
#pragma once

#include <numeric>

#include "simd/array_of.h"
#include "transforms/row/butterflies.h"

namespace q6::transforms {

// ---- Odd lengths. in(i) and out(i, value) are the floats of a row and of its spectrum; all inputs are read first.

template <class Length, class In, class Out> KRO_INLINE void forwardOfOdd(const Length& length, In in, Out out) {
    const auto fold = [&](int j) KRO_INLINE_LAMBDA {
        const Four a = in(j), b = in(length.size() - j);
        return Folded<Four>{a + b, a - b};
    };
    sumFolded<Zeroth::last>(
        length, in(0), fold, [&](Four total) KRO_INLINE_LAMBDA { out(0, total); },
        [&](int k, Four cosines, Four sines) KRO_INLINE_LAMBDA {
            out(2 * k - 1, cosines);
            out(2 * k, sines);
        });
}

template <class Length, class In, class Out> KRO_INLINE void inverseOfOdd(const Length& length, In in, Out out) {
    const auto fold = [&](int k) KRO_INLINE_LAMBDA {  // each frequency stands for its conjugate too
        const Four re = in(2 * k - 1), im = in(2 * k);
        return Folded<Four>{re + re, im + im};
    };
    sumFolded<Zeroth::last>(
        length, in(0), fold, [&](Four total) KRO_INLINE_LAMBDA { out(0, total); },
        [&](int j, Four cosines, Four sines) KRO_INLINE_LAMBDA {
            out(j, cosines + sines);
            out(length.size() - j, cosines - sines);
        });
}

// ---- From 1 to 16 values

template <int n> using Reals = std::array<Four, n>;

template <int n> KRO_INLINE Reals<n> forwardOfReal(const Reals<n>& x, float scale = 1);
template <int n> KRO_INLINE Reals<n> inverseOfReal(const Reals<n>& pack, float scale = 1);

// Any frequency below n of a spectrum: the upper half are conjugates of the lower.
template <int n> KRO_INLINE Group frequencyOf(const Reals<n>& pack, int k) {
    if (k == 0) return {pack[0], 0.0f};
    if (2 * k == n) return {pack[n - 1], 0.0f};
    if (2 * k < n) return {pack[2 * k - 1], pack[2 * k]};
    return {pack[2 * (n - k) - 1], -pack[2 * (n - k)]};
}
template <int n> KRO_INLINE void setFrequency(Reals<n>& pack, int k, Group value) {
    const int kept = std::min(k, n - k);
    pack[kept ? 2 * kept - 1 : 0] = value.re;
    if (kept > 0 && 2 * kept < n) pack[2 * kept] = kept == k ? value.im : -value.im;
}

// p groups of q values are transformed, and then each frequency of the groups across them. Only half of these
// frequencies are needed, and frequency 0 is real again. Where p and q have no common factor, the order of the values
// saves the twiddles (Good and Thomas).
template <int p, int q> struct TwoSteps {
    static constexpr int n = p * q;
    static constexpr bool hasTwiddles = std::gcd(p, q) > 1;

    static constexpr int placeOf(int group, int j) { return hasTwiddles ? group + p * j : (q * group + p * j) % n; }
    // The frequency of the whole that output `across` of the groups' frequency k is.
    static constexpr auto frequencies = [] {
        std::array<std::array<int, p>, q> table = {};
        for (int whole = 0; whole < n; ++whole) table[whole % q][hasTwiddles ? whole / q : whole % p] = whole;
        return table;
    }();
    // Sealed, or the compiler takes the signs of these constants out of their products.
    KRO_INLINE static Group twiddleOf(int group, int k) { return sealed(inAllLanes(exactRoots<n>[group * k])); }

    KRO_INLINE static Reals<n> forward(const Reals<n>& x) {
        const auto groups = arrayOf<p>([&](int group) KRO_INLINE_LAMBDA {
            return forwardOfReal<q>(arrayOf<q>([&](int j) KRO_INLINE_LAMBDA { return x[placeOf(group, j)]; }));
        });
        Reals<n> pack;
        const auto ofZero = forwardOfReal<p>(arrayOf<p>([&](int group) KRO_INLINE_LAMBDA { return groups[group][0]; }));
        unrolled<p / 2 + 1>([&](int across) KRO_INLINE_LAMBDA {
            setFrequency<n>(pack, frequencies[0][across], frequencyOf<p>(ofZero, across));
        });
        unrolled<q / 2>([&](int i) KRO_INLINE_LAMBDA {
            const int k = i + 1;
            butterfly<p>(
                [&](int group) KRO_INLINE_LAMBDA {
                    const Group value = frequencyOf<q>(groups[group], k);
                    return hasTwiddles && group > 0 ? value * twiddleOf(group, k) : value;
                },
                [&](int across, Group value)
                    KRO_INLINE_LAMBDA { setFrequency<n>(pack, frequencies[k][across], value); });
        });
        return pack;
    }

    KRO_INLINE static Reals<n> inverse(const Reals<n>& pack) {
        Reals<p> ofZero;
        unrolled<p / 2 + 1>([&](int across) KRO_INLINE_LAMBDA {
            setFrequency<p>(ofZero, across, frequencyOf<n>(pack, frequencies[0][across]));
        });
        ofZero = inverseOfReal<p>(ofZero);
        Reals<q> groups[p];
        unrolled<q / 2>([&](int i) KRO_INLINE_LAMBDA {
            const int k = i + 1;
            butterfly<p>([&](int across)
                             KRO_INLINE_LAMBDA { return swapped(frequencyOf<n>(pack, frequencies[k][across])); },
                         [&](int group, Group value) KRO_INLINE_LAMBDA {
                             const Group turned = hasTwiddles && group > 0 ? value * twiddleOf(group, k) : value;
                             setFrequency<q>(groups[group], k, swapped(turned));
                         });
        });
        Reals<n> x;
        unrolled<p>([&](int group) KRO_INLINE_LAMBDA {
            groups[group][0] = ofZero[group];
            const Reals<q> values = inverseOfReal<q>(groups[group]);
            unrolled<q>([&](int j) KRO_INLINE_LAMBDA { x[placeOf(group, j)] = values[j]; });
        });
        return x;
    }
};

// How many groups the first of two steps has; 1 for primes.
constexpr int groupsOf(int n) {
    for (const int groups : {4, 2, 3})
        if (n % groups == 0 && n / groups >= 3) return groups;
    return 1;
}

// Lengths but 1, 2 and 4, whose values are scaled before anything else.
template <int n, Direction direction> KRO_INLINE Reals<n> scaledAndTransformed(const Reals<n>& values, float scale) {
    constexpr int groups = groupsOf(n);
    const Reals<n> scaled = arrayOf<n>([&](int i) KRO_INLINE_LAMBDA { return values[i] * scale; });
    if constexpr (groups > 1) {
        using Steps = TwoSteps<groups, n / groups>;
        if constexpr (direction == Direction::forward) return Steps::forward(scaled);
        else return Steps::inverse(scaled);
    } else {
        Reals<n> results;
        const auto in = [&](int i) KRO_INLINE_LAMBDA {
            return scaled[i];
        };
        const auto out = [&](int i, Four value) KRO_INLINE_LAMBDA {
            results[i] = value;
        };
        if constexpr (direction == Direction::forward) forwardOfOdd(OddLength<n>(), in, out);
        else inverseOfOdd(OddLength<n>(), in, out);
        return results;
    }
}

template <int n> KRO_INLINE Reals<n> forwardOfReal(const Reals<n>& x, float scale) {
    if constexpr (n == 1) {
        return x;  // every normalisation of one value is 1
    } else if constexpr (n == 2) {
        return {(x[0] + x[1]) * scale, (x[0] - x[1]) * scale};
    } else if constexpr (n == 4) {
        const Four evens = (x[0] + x[2]) * scale, odds = (x[3] + x[1]) * scale;
        return {evens + odds, (x[0] - x[2]) * scale, (x[3] - x[1]) * scale, evens - odds};
    } else {
        return scaledAndTransformed<n, Direction::forward>(x, scale);
    }
}

template <int n> KRO_INLINE Reals<n> inverseOfReal(const Reals<n>& pack, float scale) {
    if constexpr (n <= 2) {
        return forwardOfReal<n>(pack, scale);
    } else if constexpr (n == 4) {
        const Four evens = (pack[0] + pack[3]) * scale, odds = (pack[0] - pack[3]) * scale;
        const Four re = (pack[1] + pack[1]) * scale, im = (pack[2] + pack[2]) * scale;
        return {evens + re, odds - im, evens - re, odds + im};
    } else {
        return scaledAndTransformed<n, Direction::inverse>(pack, scale);
    }
}

}  // namespace q6::transforms
