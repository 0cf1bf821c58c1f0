// The sine and the cosine of one value: by a table of 64 angles, and for huge arguments by polynomials in long doubles.
#include <cmath>
#include <limits>

#include "frame/float_environment.h"
#include "frame/rounding.h"
#include "kernels/row/exact.h"
#include "kernels/row/one_value.h"
#include "kernels/row/turns.h"
#include "kernels/row/vector_math/polynomial.h"
#include "simd/gather.h"

namespace q6 {

constinit const std::array<TabledAngle<double>, 64> anglesBy64 = exact::table<64>([](int i) {
    const exact::Number sine = exact::sineOfTurn(i, 64), cosine = exact::sineOfTurn(i + 16, 64);
    const double nearest = exact::toDouble(sine), power = exact::signedPower(cosine, 0.75);
    return TabledAngle<double>{exact::toDouble(cosine - exact::fromDouble(power)), nearest,
                               exact::toFloat(sine - exact::fromDouble(nearest)), power};
});

template <int N> KRO_INLINE static Lanes<double, N> nearestWhole(Lanes<double, N> x) {
    return roundWhole<_MM_FROUND_TO_NEAREST_INT>(x);
}

namespace {

using vectorMath::polynomial;

// The cosine is the sine so many quarters of a turn further.
enum Function { sine = 0, cosine = 1 };

double ofTiny(Function function, double x) {
    if (function == cosine) return 1 - std::fabs(x);
    return std::fabs(x) < std::numeric_limits<double>::min() ? x : (x * 0x1p55 - x) * 0x1p-55;
}

// ---- By the table

// sin(angle + r - excess). t is r before its last rounding. D is double or lanes.
template <class D> KRO_INLINE D sineNear(const TabledAngle<D>& angle, D t, D r, D excess) {
    const auto [cosineRest, sine, sineTail, cosinePower] = angle;
    const D cosine = cosineRest + cosinePower, square = r * r, fourth = square * square, cube = square * r;
    const D first = cosinePower * r + sine, second = cosineRest * r + first;
    const D firstError = (sine - first) + cosinePower * r, secondError = (first - second) + cosineRest * r;
    const D odd = (square * (1.0 / 120) - 1.0 / 6) + (t * r * (1.0 / 362880) - 1.0 / 5040) * fourth;
    const D even = (square * (1.0 / 24) - 1.0 / 2) + (t * r * (1.0 / 40320) - 1.0 / 720) * fourth;
    const D tail = ((((excess * (sine * r - cosine) + sineTail) + firstError) + secondError) + cosine * cube * odd) +
                   sine * square * even;
    return second + tail;
}

// k times pi / 32 is taken away in three parts (Cody and Waite). The products with the first two are exact. angleAt(k)
// is the tabled one.
template <class D, class AngleAt> KRO_INLINE D reducedSine(D x, AngleAt angleAt) {
    const D k = nearestWhole(x * 0x1.45f306dc9c883p+3);
    const D t = x - k * 0x1.921fb544p-4, middle = k * 0x1.0b4611a6p-38, r = t - middle;
    return sineNear<D>(angleAt(k), t, r, k * 0x1.3198a2e037073p-73 - ((t - r) - middle));
}
double byTable(Function function, double x) {
    return reducedSine(x, [=](double k) { return anglesBy64[(int(k) + 16 * function) & 63]; });
}

// ---- Huge arguments

struct QuarterTurns {
    int count;
    long double rest;  // in radians, within pi / 4
};

// An even multiple of pi / 4 is taken away in parts, whose products are exact but for the last.
QuarterTurns reduceInParts(double a) {
    const int count = (int(a * 0x1.45f306dc9c883p+0) + 1) / 2;
    const long double m = 2 * count;
    if (a < 0x1p21)
        return {count, ((a + m * -0x1.921fb54443p-1) + m * 0x1.73dcb3b39ap-44) + m * -0x1.45c06e0e68948p-87};
    const long double leading = (a + m * -0x1.921fb544p-1) + m * -0x1.0b4611a6p-35;
    return {count, (leading + m * -0x1.3198a2ep-70) + m * -0x1.b839a252049c1p-105};
}

// No double lies nearer to a quarter turn than 2^-64 of a turn, so that 64 of these 128 bits always count.
QuarterTurns reduceByFraction(double a) {
    constexpr long double halfPi = 0xC.90FDAA22168C235p-3L;
    const unsigned __int128 turn = fractionOfTurn(a), rest = turn << 2;  // read with a sign: from the nearest quarter
    const long double quarters = int64_t(rest >> 64) * 0x1p-64L + uint64_t(rest) * 0x1p-128L;
    return {int((turn >> 125) + 1) / 2, quarters * halfPi};
}

// sin r is r + r * sineSeries(r^2), cos r is 1 + cosineSeries(r^2): Chebyshev's fits within pi / 4.
long double sineSeries(long double z) {
    const long double w = z * z;
    return z * polynomial(w, -0xA.AAAAAAAAAAAAAABp-6L, -0xD.00D00D00D00C515p-16L, -0xD.7322B3F391D79E8p-29L,
                          -0xD.73E2927B2D470EBp-44L) +
           w * polynomial(w, 0x8.888888888888887p-10L, 0xB.8EF1D2AB61615C5p-22L, 0xB.0922FD9EE3F7080p-36L,
                          0xC.920FF23D686843Cp-52L);
}
long double cosineSeries(long double z) {
    const long double w = z * z;
    return z * polynomial(w, -0.5L, -0xB.60B60B60B60B23Fp-13L, -0x9.3F27DBB892E2851p-25L, -0xC.9CA5C5EA8570AA2p-40L) +
           w * polynomial(w, 0xA.AAAAAAAAAAAAAAAp-8L, 0xD.00D00D00CE8335Cp-19L, 0x8.F76C6F561EFF2DAp-32L,
                          0xD.5BBCAA8646CDA68p-48L);
}

// Not inlined into the function that holds the scope.
[[gnu::noinline]] double inLongDoubles(Function function, double x) {
    const double a = std::fabs(x);
    const auto [count, r] = a < 0x1p30 ? reduceInParts(a) : reduceByFraction(a);
    const int quadrant = (count + function) % 4;
    const bool isMirrored = function == sine && x < 0;
    const long double sign = (quadrant >= 2) != isMirrored ? -1 : 1;
    if (quadrant % 2 == 0) return double(sign * r + sineSeries(r * r) * (sign * r));
    return double(sign + cosineSeries(r * r) * sign);
}

double ofAny(Function function, double x) {
    if (!std::isfinite(x)) return opaque(x) * 0.0;
    if (std::fabs(x) < 0x1p-252) return ofTiny(function, x);
    if (std::fabs(x) < 90112) return byTable(function, x);
    const ExtendedPrecisionScope scope;
    return inLongDoubles(function, x);
}

}  // namespace

void sinesByTable(const double* src, double* dst, int64_t length) {
    using Doubles = Lanes<double, 4>;
    const auto angleAt = [](Doubles k) KRO_INLINE_LAMBDA {
        int32_t entries[4];
        (truncateToInt(k) & 63).store(entries);
        const auto column = [&](double TabledAngle<double>::*part) KRO_INLINE_LAMBDA {
            return gathered<Doubles>([&](int lane) { return anglesBy64[entries[lane]].*part; });
        };
        using Angle = TabledAngle<double>;
        return TabledAngle<Doubles>{column(&Angle::cosineRest), column(&Angle::sine), column(&Angle::sineTail),
                                    column(&Angle::cosinePower)};
    };
    for (int64_t i = 0; i < length; i += 4) reducedSine(Doubles::load(src + i), angleAt).store(dst + i);
}

double krosSinOne(double x) { return ofAny(sine, x); }
double krosCosOne(double x) { return ofAny(cosine, x); }

}  // namespace q6
