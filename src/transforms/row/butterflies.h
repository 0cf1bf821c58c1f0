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

// ---- Odd lengths. The sums of x[j] and x[n - j] meet only cosines and their differences only sines, which halves the
// products and gives two outputs at a time. A length is an OddLength, or an OddRadix.

template <class Value> struct Folded { Value sum, difference; };

// Where x[0] joins the sums of cosines, which shows in their last bits.
enum class Zeroth { first, last };

// fold(j) is asked for the pairs from 1 to n / 2. Then total(x0 and all sums) is called, and for k from 1 to n / 2
// out(k, x0 and the sums times cosines, the differences times negated sines), perhaps twice.
template <Zeroth zeroth, class Length, class Value, class Fold, class Total, class Out>
KRO_INLINE void sumFolded(const Length& length, Value x0, Fold fold, Total total, Out out) {
    const auto opened = [&](Value term) KRO_INLINE_LAMBDA {
        return zeroth == Zeroth::first ? x0 + term : term;
    };
    const auto closed = [&](Value terms) KRO_INLINE_LAMBDA {
        return zeroth == Zeroth::last ? terms + x0 : terms;
    };
    Folded<Value> pairs[Length::most / 2 + 1];
    pairs[1] = fold(1);
    Value all = opened(pairs[1].sum);
    length.eachLaterPair([&](int j) KRO_INLINE_LAMBDA {
        pairs[j] = fold(j);
        all = all + pairs[j].sum;
    });
    total(closed(all));
    length.eachRunOfFrequencies([&](int first) KRO_INLINE_LAMBDA {
        constexpr int run = Length::frequenciesInRun;
        Value cosines[run], sines[run];
        int angles[run];
        unrolled<run>([&](int i) KRO_INLINE_LAMBDA {
            angles[i] = first + i;
            cosines[i] = opened(length.timesCosine(pairs[1].sum, angles[i]));
            sines[i] = length.timesSine(pairs[1].difference, angles[i]);
        });
        length.eachLaterPair([&](int j) KRO_INLINE_LAMBDA {
            unrolled<run>([&](int i) KRO_INLINE_LAMBDA {
                const int next = angles[i] + first + i;
                angles[i] = next < length.size() ? next : next - length.size();
                cosines[i] = cosines[i] + length.timesCosine(pairs[j].sum, angles[i]);
                sines[i] = length.plusSine(sines[i], pairs[j].difference, angles[i]);
            });
        });
        unrolled<run>([&](int i) KRO_INLINE_LAMBDA { out(first + i, closed(cosines[i]), sines[i]); });
    });
}

template <class Length, class In, class Out> KRO_INLINE void butterflyOfOdd(const Length& length, In in, Out out) {
    using Value = decltype(in(0));
    const int n = length.size();
    const auto fold = [&](int j) KRO_INLINE_LAMBDA {
        const Value a = in(j), b = in(n - j);
        return Folded<Value>{a + b, a - b};
    };
    sumFolded<Zeroth::first>(
        length, in(0), fold, [&](Value total) KRO_INLINE_LAMBDA { out(0, total); },
        [&](int k, Value cosines, Value sines) KRO_INLINE_LAMBDA {
            out(k, plusI(cosines, sines));
            out(n - k, minusI(cosines, sines));
        });
}

// Straight code, with the constants of half a turn.
template <int n> struct OddLength {
    static constexpr int most = n;
    KRO_INLINE static int size() { return n; }
    template <class Step> KRO_INLINE static void eachLaterPair(Step step) {
        unrolled<n / 2 - 1>([&](int j) KRO_INLINE_LAMBDA { step(j + 2); });
    }
    static constexpr int frequenciesInRun = 1;
    template <class Step> KRO_INLINE static void eachRunOfFrequencies(Step step) {
        unrolled<n / 2>([&](int k) KRO_INLINE_LAMBDA { step(k + 1); });
    }
    template <class Value> KRO_INLINE static Value timesCosine(Value a, int k) {
        return sealed(a * exactRoots<n>[k].re);
    }
    template <class Value> KRO_INLINE static Value timesSine(Value a, int k) { return sealed(a * exactRoots<n>[k].im); }
    template <class Value> KRO_INLINE static Value plusSine(Value sum, Value a, int k) {
        return k <= n / 2 ? sum + timesSine(a, k) : sum - timesSine(a, n - k);
    }
};

// ---- Products of two lengths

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
                         inner[g][k] = g * k == 0 ? value : value * sealed(Value{twiddle.re, twiddle.im});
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
    else butterflyOfOdd(OddLength<n>(), in, out);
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

// Any odd number from 5 up to `most`, with a table of its roots.
struct OddRadix {
    static constexpr int most = 149;  // stored sizes and last bits rely on it
    int n;
    const Root* roots;

    KRO_INLINE int size() const { return n; }
    KRO_INLINE static int rowOf(int j) { return j; }
    template <class Step> KRO_INLINE void eachLaterPair(Step step) const {
        for (int j = 2; j <= n / 2; ++j) step(j);
    }
    // Two sums at a time, since each waits for its own last addition. The last run may repeat a frequency.
    static constexpr int frequenciesInRun = 2;
    template <class Step> KRO_INLINE void eachRunOfFrequencies(Step step) const {
        for (int k = 1; k <= n / 2; k += frequenciesInRun) step(std::min(k, n / 2 - 1));
    }
    template <class Value> KRO_INLINE Value timesCosine(Value a, int k) const { return a * roots[k].re; }
    template <class Value> KRO_INLINE Value timesSine(Value a, int k) const { return a * roots[k].im; }
    template <class Value> KRO_INLINE Value plusSine(Value sum, Value a, int k) const { return sum + timesSine(a, k); }
    template <class In, class Out> KRO_INLINE void operator()(In in, Out out) const { butterflyOfOdd(*this, in, out); }
};

}  // namespace q6::transforms
