// Sines and cosines. Arguments up to 10000 are reduced by the nearest multiple of pi, and one odd polynomial gives the
// sine of what is left; the cosine is the sine a quarter turn further.
#include <bit>

#include "kernels/row/exact.h"
#include "kernels/row/one_value.h"
#include "kernels/row/turns.h"
#include "kernels/row/vector_math/map_function.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6 {
namespace {

using vectorMath::polynomial;

// ---- Larger arguments: the nearest 256th of a turn, and what is left, by the bits of 1 / (2 pi).

struct LargeAngle {
    int part;
    float rest, tail;
};

LargeAngle reduceLarge(float x) {
    const auto bits = [](uint32_t pattern) {
        return std::bit_cast<float>(pattern);
    };
    const uint32_t pattern = std::bit_cast<uint32_t>(x), sign = pattern & 0x80000000, exponent = pattern >> 23 & 0xFF;
    const uint64_t m = (pattern & 0x7FFFFF) | 0x800000, mHigh = m >> 16, mLow = m & 0xFFFF;
    const uint64_t next = turnBits(int(exponent) - 86) >> 32, nextHigh = next >> 16, nextLow = next & 0xFFFF;
    // The fraction of a turn. What the lowest product adds here is left out, as is all that the others add below.
    const uint64_t turn =
        m * turnBits(int(exponent) - 150) + mHigh * nextHigh + (mLow * nextHigh >> 16) + (mHigh * nextLow >> 16);

    // Its first 23 bits, the next 23 and the last 18, as floats with the sign of x.
    const uint32_t oneBits = 0x3F800000 | sign, middleBits = 0x34000000 | sign, lastBits = 0x28800000 | sign;
    const float first = bits(oneBits | uint32_t(turn >> 41));
    const float middle = bits(middleBits | (turn >> 18 & 0x7FFFFF)) - bits(middleBits);
    const float last = bits(lastBits | uint32_t(turn & 0x3FFFF) << 5) - bits(lastBits);

    constexpr float shifter = 0x1.8p15f;  // its addition rounds to a multiple of 1 / 256
    const float shifted = shifter + first, start = first - (shifted - shifter);
    const float sum = start + middle, high = bits(std::bit_cast<uint32_t>(sum) & 0xFFFFF000), low = sum - high;
    const float tail = last + (middle + (start - sum));

    constexpr float twoPi = 0x1.921fb6p+2f, twoPiHead = 0x1.922p+2f, twoPiTail = -0x1.2aeef4p-16f;
    const float product = twoPiHead * high,
                more = (twoPiHead * low + high * twoPiTail) + (tail * twoPi + low * twoPiTail);
    const float rest = more + product;
    return {int(std::bit_cast<uint32_t>(shifted) & 0xFF), rest, more + (product - rest)};
}

// Sine and cosine of i / 256 of a turn. The cosine is a power of two, by which products are exact, and the rest.
struct Sine {
    float cosineRest, sine, sineTail, cosinePower;
};
constexpr auto sines = exact::table<256>([](int i) {
    const exact::Number sine = exact::sineOfTurn(i, 256), cosine = exact::sineOfTurn(i + 64, 256);
    const float nearest = exact::toFloat(sine), power = float(exact::signedPower(cosine, 0.7071));
    return Sine{exact::toFloat(cosine - exact::fromDouble(power)), nearest,
                exact::toFloat(sine - exact::fromDouble(nearest)), power};
});

float sineOf(LargeAngle angle) {
    const auto [cosineRest, sine, sineTail, cosinePower] = sines[angle.part & 0xFF];
    const float r = angle.rest, square = r * r;
    const float odd = ((0x1.1110b8p-7f * square - 0x1.555556p-3f) * square) * r,
                even = square * (0x1.5554f8p-5f * square - 0.5f);
    const float exactly = r * cosinePower, first = sine + exactly, firstError = exactly + (sine - first);
    const float nearly = r * cosineRest, second = first + nearly, secondError = nearly + (first - second);
    const float slope = (cosineRest + cosinePower) - r * sine;
    const float error = (firstError + secondError) + odd * slope;
    return second + (((sineTail + angle.tail * slope) + sine * even) + error);
}

// What all functions here share. Each result is the sine of the argument plus so many 256ths of a turn.
template <int N, int... shifts> struct Trigonometric {
    using Values = Lanes<float, N>;
    static constexpr int sources = 1, results = sizeof...(shifts);

    KRO_INLINE static auto isLarge(Values x) { return ~(absolute(x) <= 10000.0f); }
    KRO_INLINE static bool hasSpecial(const Values* x) { return any(isLarge(*x)); }

    static StatusCode finish(const Values* x, Values* y) {
        StatusCode status = StatusOk;
        for (uint32_t large = signBits(isLarge(*x)); large; large &= large - 1) {
            const int i = __builtin_ctz(large);
            const float value = x->get(i);
            const bool isFinite = __builtin_fabsf(value) < std::numeric_limits<float>::infinity();
            if (!isFinite && value == value) status = WarningDomain;
            const LargeAngle angle = isFinite ? reduceLarge(value) : LargeAngle{};
            const auto result = [&](int shift) {
                return isFinite ? sineOf({angle.part + shift, angle.rest, angle.tail}) : value * 0.0f;
            };
            Values* to = y;
            (to++->set(i, result(shifts)), ...);
        }
        return status;
    }
};

// ---- The ordinary arguments

constexpr float shifter = 0x1.8p23f;  // its addition rounds to a whole number
constexpr float inversePi = 0x1.45f306p-2f, halfPi = 0x1.921fb6p+0f;

template <int N> KRO_INLINE Lanes<float, N> signOf(Lanes<float, N> x) { return x & -0.0f; }
template <int N> KRO_INLINE Lanes<float, N> signOfOdd(Lanes<float, N> shifted) {
    return bitsAs<float>(bitsAs<uint32_t>(shifted) << 31);
}

// a - k pi, the first three products being exact.
template <int N> KRO_INLINE Lanes<float, N> reduceHead(Lanes<float, N> a, Lanes<float, N> k) {
    return (a - k * 0x1.92p+1f) - k * 0x1.fb4p-11f;
}
template <int N> KRO_INLINE Lanes<float, N> reduceTail(Lanes<float, N> r, Lanes<float, N> k) {
    return (r - k * 0x1.444p-23f) - k * 0x1.68c234p-38f;
}

struct PlainSine : Trigonometric<16, 0> {
    KRO_INLINE static void main(const Values* x, Values* y) {
        const Values a = absolute(*x), shifted = a * inversePi + shifter, k = shifted - shifter;
        const Values r = reduceTail(reduceHead(a, k), k), square = r * r, signedR = r ^ signOfOdd(shifted);
        const Values p = polynomial(square, -0x1.55554cp-3f, 0x1.110eccp-7f, -0x1.9f6ffep-13f, 0x1.5dbdfp-19f);
        *y = (signedR + square * p * signedR) ^ signOf(*x);
    }
};

struct SineAndCosine : Trigonometric<8, 0, 64> {
    KRO_INLINE static Values sine(Values r) {
        const Values square = r * r;
        return r + square * polynomial(square, -0x1.55554ep-3f, 0x1.110ed4p-7f, -0x1.9f6ffep-13f, 0x1.5dbdfp-19f) * r;
    }
    KRO_INLINE static void main(const Values* x, Values* y) {
        const Values a = absolute(*x), shifted = a * inversePi + shifter, k = shifted - shifter,
                     odd = signOfOdd(shifted);
        const Values head = reduceHead(a, k), side = signOf(head), quarter = k + (side | 0.5f);
        y[0] = sine(reduceTail(head, k) ^ odd) ^ signOf(*x);
        const Values cosine = sine(reduceTail(reduceHead(a, quarter), quarter) ^ odd ^ side ^ -0.0f);
        y[1] = select(*x == 0.0f, Values(1.0f), cosine);
    }
};

// In double precision, rounded once.
template <bool cosine> struct Accurate : Trigonometric<8, cosine ? 64 : 0> {
    using Values = Lanes<float, 8>;
    KRO_INLINE static void main(const Values* x, Values* y) {
        const Values a = absolute(*x), shifted = (cosine ? a + halfPi : a) * inversePi + shifter;
        const auto k = widen<double>(cosine ? (shifted - shifter) - 0.5f : shifted - shifter);
        const auto r = (widen<double>(a) - k * 0x1.921fb5444p+1) - k * 0x1.68c234c4c6629p-38, square = r * r;
        const auto p = polynomial(square, -0x1.55554bc836587p-3, 0x1.110ed3804ca96p-7, -0x1.9f6ffeea73463p-13,
                                  0x1.5dbdf0e4c7deep-19);
        *y = toFloat(r + square * p * r) ^ signOfOdd(shifted);
        if constexpr (!cosine) *y = *y ^ signOf(*x);
    }
};

// The sine of a quarter turn less the magnitude.
struct DoubleCosine {
    using Values = Lanes<double, 4>;
    static constexpr int sources = 1, results = 1;

    KRO_INLINE static Values complement(Values x) { return 0x1.921fb54442d18p+0 - absolute(x); }
    KRO_INLINE static void main(const Values* x, Values* y) {
        constexpr double shifter = 0x1.8p52;
        const Values a = absolute(*x), shifted = complement(*x) * 0x1.45f306dc9c883p-2 + shifter,
                     k = 0.5 - (shifted - shifter);
        const Values r =
            (((k * 0x1.921fb4p+1 - a) + k * 0x1.4442dp-23) + k * 0x1.846988p-47) + k * 0x1.8cc51701b839ap-71;
        const Values square = r * r, signedR = r ^ bitsAs<double>(bitsAs<uint64_t>(shifted) << 63);
        const Values p =
            polynomial(square, -0x1.55555555554a7p-3, 0x1.111111110a4a8p-7, -0x1.a01a019a5b87bp-13,
                       0x1.71de38030feap-19, -0x1.ae63546002231p-26, 0x1.60e6857a2f22p-33, -0x1.9f0d60811aac8p-41);
        *y = select(complement(*x) == complement(Values(0.0)), Values(1.0), signedR + p * (square * signedR));
    }

    KRO_INLINE static auto isLarge(Values x) { return ~(absolute(complement(x)) <= 0x1p23); }
    KRO_INLINE static bool hasSpecial(const Values* x) { return any(isLarge(*x)); }
    static StatusCode finish(const Values* x, Values* y) {
        for (uint32_t large = signBits(isLarge(*x)); large; large &= large - 1) {
            const int i = __builtin_ctz(large);
            y->set(i, krosCosOne(x->get(i)));
        }
        return any(absolute(*x) == std::numeric_limits<double>::infinity()) ? WarningDomain : StatusOk;
    }
};

}  // namespace

StatusCode krosSin(const float* src, float* dst, int64_t length) {
    return vectorMath::mapFunction<PlainSine>(length, {src}, {dst});
}
StatusCode krosSinAccurate(const float* src, float* dst, int64_t length) {
    return vectorMath::mapFunction<Accurate<false>>(length, {src}, {dst});
}
StatusCode krosCosAccurate(const float* src, float* dst, int64_t length) {
    return vectorMath::mapFunction<Accurate<true>>(length, {src}, {dst});
}
StatusCode krosSinCos(const float* src, float* sines, float* cosines, int64_t length) {
    return vectorMath::mapFunction<SineAndCosine>(length, {src}, {sines, cosines});
}

StatusCode krosCos(const double* src, double* dst, int64_t length) {
    return vectorMath::mapFunction<DoubleCosine>(length, {src}, {dst});
}

}  // namespace q6
