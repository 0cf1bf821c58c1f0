// Butterflies: forward transforms of a few points, of single values or of four side by side.
//
//     butterfly<5>([&](int j) { return x[j]; }, [&](int k, Group value) { y[k] = value; });
//
// Every input is asked for once, when it is needed, and all of them before the first output is given.
#pragma once

#include "frame/rounding.h"
#include "transforms/row/roots.h"

namespace q6::transforms {

template <int n, class In, class Out> KRO_INLINE void butterfly(In in, Out out);

template <class In, class Out> KRO_INLINE void butterflyOfFour(In in, Out out) {
    const auto x0 = in(0), x2 = in(2);
    const auto evenSum = x0 + x2, evenDifference = x0 - x2;
    const auto x1 = in(1), x3 = in(3);
    const auto oddSum = x1 + x3, oddDifference = x1 - x3;
    out(0, evenSum + oddSum);
    out(2, evenSum - oddSum);
    out(1, minusI(evenDifference, oddDifference));
    out(3, plusI(evenDifference, oddDifference));
}

// The square root of a half: the nearest float, and the next one, which the results of FFTs are fixed with.
inline constexpr float halfRoot = 0.70710677f, halfRootOfFft = 0.70710683f;

template <class In, class Out> KRO_INLINE void butterflyOfEight(float c, In in, Out out) {
    using Value = decltype(in(0));
    const float minusC = opaque(-c);  // or the compiler negates the products, which round differently up and down
    Value even[4], odd[4];
    butterflyOfFour([&](int j) KRO_INLINE_LAMBDA { return in(2 * j + 1); },
                    [&](int k, Value value) KRO_INLINE_LAMBDA { odd[k] = value; });
    const Value first = odd[1] * c;  // turned by an eighth, and by three
    odd[1] = {first.re + first.im, first.im - first.re};
    odd[3] = {odd[3].re * minusC + odd[3].im * c, odd[3].im * minusC - odd[3].re * c};
    butterflyOfFour([&](int j) KRO_INLINE_LAMBDA { return in(2 * j); },
                    [&](int k, Value value) KRO_INLINE_LAMBDA { even[k] = value; });
    unrolled<4>([&](int k) KRO_INLINE_LAMBDA {
        out(k, k == 2 ? minusI(even[k], odd[k]) : even[k] + odd[k]);
        out(k + 4, k == 2 ? plusI(even[k], odd[k]) : even[k] - odd[k]);
    });
}

// Odd lengths. The sums of x[j] and x[n - j] meet only cosines and their differences only sines, which halves the
// products and gives two outputs at a time. `length` has size(), root(k) and eachPair(step), for the pairs from 0 on.
template <int mostPairs, class Length, class In, class Out>
KRO_INLINE void butterflyOfOdd(const Length& length, In in, Out out) {
    using Value = decltype(in(0));
    const int n = length.size();
    Value sums[mostPairs], differences[mostPairs];
    const Value x0 = in(0);
    Value total = x0;
    length.eachPair([&](int j) KRO_INLINE_LAMBDA {
        const Value a = in(j + 1), b = in(n - 1 - j);
        sums[j] = a + b;
        differences[j] = a - b;
        total = total + sums[j];
    });
    out(0, total);
    length.eachPair([&](int pair) KRO_INLINE_LAMBDA {
        const int k = pair + 1;
        Value cosines = x0 + sums[0] * length.root(k).re, sines = differences[0] * length.root(k).im;
        int angle = k;
        length.eachLaterPair([&](int j) KRO_INLINE_LAMBDA {
            angle = angle + k < n ? angle + k : angle + k - n;
            cosines = cosines + sums[j] * length.root(angle).re;
            sines = sines + differences[j] * length.root(angle).im;
        });
        out(k, plusI(cosines, sines));
        out(n - k, minusI(cosines, sines));
    });
}

template <int n> struct OddLength {
    KRO_INLINE static int size() { return n; }
    KRO_INLINE static Root root(int k) { return exactRoots<n>[k]; }
    template <class Step> KRO_INLINE static void eachPair(Step step) { unrolled<n / 2>(step); }
    template <class Step> KRO_INLINE static void eachLaterPair(Step step) {
        unrolled<n / 2 - 1>([&](int j) KRO_INLINE_LAMBDA { step(j + 1); });
    }
};

// p and q have no common factor, so no twiddles stand between the two steps.
template <int p, int q, class In, class Out> KRO_INLINE void butterflyOfCoprimes(In in, Out out) {
    using Value = decltype(in(0));
    constexpr int n = p * q;
    // Output k is that of the remainders k % p and k % q; these two have the remainders 1 and 0, and 0 and 1.
    constexpr auto unit = [](int modulus, int other) {
        int k = 0;
        while (k % modulus != 1) k += other;
        return k;
    };
    constexpr int unitOfP = unit(p, q), unitOfQ = unit(q, p);
    Value inner[p][q];
    unrolled<p>([&](int g) KRO_INLINE_LAMBDA {
        butterfly<q>([&](int j) KRO_INLINE_LAMBDA { return in((q * g + p * j) % n); },
                     [&](int k, Value value) KRO_INLINE_LAMBDA { inner[g][k] = value; });
    });
    unrolled<q>([&](int ofQ) KRO_INLINE_LAMBDA {
        butterfly<p>([&](int g) KRO_INLINE_LAMBDA { return inner[g][ofQ]; },
                     [&](int ofP, Value value) KRO_INLINE_LAMBDA { out((ofP * unitOfP + ofQ * unitOfQ) % n, value); });
    });
}

template <class In, class Out> KRO_INLINE void butterflyOfNine(In in, Out out) {
    using Value = decltype(in(0));
    Value inner[3][3];
    unrolled<3>([&](int g) KRO_INLINE_LAMBDA {
        butterfly<3>([&](int j) KRO_INLINE_LAMBDA { return in(g + 3 * j); },
                     [&](int k, Value value) KRO_INLINE_LAMBDA {
                         const Root twiddle = exactRoots<9>[g * k];
                         inner[g][k] = g * k == 0 ? value : value * Value{twiddle.re, twiddle.im};
                     });
    });
    unrolled<3>([&](int k) KRO_INLINE_LAMBDA {
        butterfly<3>([&](int g) KRO_INLINE_LAMBDA { return inner[g][k]; },
                     [&](int third, Value value) KRO_INLINE_LAMBDA { out(k + 3 * third, value); });
    });
}

// From 1 to 15 points.
template <int n, class In, class Out> KRO_INLINE void butterfly(In in, Out out) {
    if constexpr (n == 1) {
        out(0, in(0));
    } else if constexpr (n == 2) {
        const auto x0 = in(0), x1 = in(1);
        out(0, x0 + x1);
        out(1, x0 - x1);
    } else if constexpr (n == 4) butterflyOfFour(in, out);
    else if constexpr (n == 8) butterflyOfEight(halfRoot, in, out);
    else if constexpr (n == 9) butterflyOfNine(in, out);
    else if constexpr (n == 12) butterflyOfCoprimes<4, 3>(in, out);
    else if constexpr (n == 15) butterflyOfCoprimes<3, 5>(in, out);
    else if constexpr (n % 2 == 0) butterflyOfCoprimes<2, n / 2>(in, out);
    else butterflyOfOdd<n / 2>(OddLength<n>(), in, out);
}

// ---- Radices: what passes know of a butterfly. Input j lies in the row rowOf(j) of a block.

template <int n> struct Radix {
    static constexpr int most = n;
    KRO_INLINE static int size() { return n; }
    KRO_INLINE static int rowOf(int j) { return j; }
    template <class In, class Out> KRO_INLINE void operator()(In in, Out out) const { butterfly<n>(in, out); }
};

// 4 or 8 in transforms of powers of two, whose rows lie in bit-reversed order.
template <int n, bool isFixedToTheBit = true> struct BinaryRadix : Radix<n> {
    KRO_INLINE static int rowOf(int j) { return ((j & 1) << 2 | (j & 2) | j >> 2) / (8 / n); }
    template <class In, class Out> KRO_INLINE void operator()(In in, Out out) const {
        if constexpr (n == 4) butterflyOfFour(in, out);
        else butterflyOfEight(isFixedToTheBit ? halfRootOfFft : halfRoot, in, out);
    }
};

// Any odd number up to `most`, with a table of its roots.
struct OddRadix {
    static constexpr int most = 149;
    int n;
    const Root* roots;

    KRO_INLINE int size() const { return n; }
    KRO_INLINE static int rowOf(int j) { return j; }
    KRO_INLINE Root root(int k) const { return roots[k]; }
    template <class Step> KRO_INLINE void eachPair(Step step) const {
        int j = 0;
        do step(j);
        while (++j < n / 2);
    }
    template <class Step> KRO_INLINE void eachLaterPair(Step step) const {
        for (int j = 1; j < n / 2; ++j) step(j);
    }
    template <class In, class Out> KRO_INLINE void operator()(In in, Out out) const {
        butterflyOfOdd<most / 2>(*this, in, out);
    }
};

}  // namespace q6::transforms
