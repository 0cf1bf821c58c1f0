#include "kernels/row/one_value.h"

#include <bit>
#include <cmath>
#include <limits>

#include "frame/image.h"
#include "kernels/row/exact.h"
#include "kernels/row/turns.h"
#include "simd/gather.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity(),
                 invalid = -std::numeric_limits<double>::quiet_NaN();
constexpr int fractionBits = 52, exponentBias = 1023;
constexpr uint64_t fractionMask = (uint64_t(1) << fractionBits) - 1;

// 2^(i / 64) = H (1 + correction), H being the power cut to a double, of which the fraction bits are kept.
struct Power {
    double correction;
    uint64_t fraction;
};
constexpr auto powers = exact::table<64>([](int i) {
    constexpr int cut = exact::pointAt - fractionBits;
    const exact::Number power = exact::powerOfTwo(i, 64), h = power >> cut, rest = power - (h << cut);
    return Power{double((rest << 55) / h) * 0x1p-127, uint64_t(h) & fractionMask};
});

// ln(256 / (128 + i)), the head short enough that a multiple of ln 2 can be added exactly.
struct Logarithm {
    double head, tail;
};
constexpr auto logarithms = exact::table<129>([](int i) {
    const exact::Number logarithm = exact::logarithm(256, 128 + i), head = exact::nearestMultiple(logarithm, 43);
    return Logarithm{exact::toDouble(head), exact::toDouble(logarithm - head)};
});

// Sine and cosine of i / 64 of a turn. The cosine is a power of two, by which products are exact, and the rest.
struct Angle {
    double cosineRest, sine, sineTail, cosinePower;
};
constexpr auto angles = exact::table<64>([](int i) {
    const exact::Number sine = exact::sineOfTurn(i, 64), cosine = exact::sineOfTurn(i + 16, 64);
    const double nearest = exact::toDouble(sine), power = exact::signedPower(cosine, 0.75);
    return Angle{exact::toDouble(cosine - exact::fromDouble(power)), nearest,
                 exact::toFloat(sine - exact::fromDouble(nearest)), power};
});

// sin(i / 64 of a turn + r - excess). t is r before its last rounding.
double sineNear(int i, double t, double r, double excess) {
    const auto [cosineRest, sine, sineTail, cosinePower] = angles[i & 63];
    const double cosine = cosineRest + cosinePower, square = r * r, fourth = square * square, cube = square * r;
    const double first = cosinePower * r + sine, second = cosineRest * r + first;
    const double firstError = (sine - first) + cosinePower * r, secondError = (first - second) + cosineRest * r;
    const double odd = (square * (1.0 / 120) - 1.0 / 6) + (t * r * (1.0 / 362880) - 1.0 / 5040) * fourth;
    const double even = (square * (1.0 / 24) - 1.0 / 2) + (t * r * (1.0 / 40320) - 1.0 / 720) * fourth;
    const double tail =
        ((((excess * (sine * r - cosine) + sineTail) + firstError) + secondError) + cosine * cube * odd) +
        sine * square * even;
    return second + tail;
}

// sin(x + quarters of a turn) for finite x.
double sine(double x, int quarters) {
    if (std::fabs(x) < 0x1p-252) {
        if (quarters) return 1 - std::fabs(x);
        return std::fabs(x) < std::numeric_limits<double>::min() ? x : (x * 0x1p55 - x) * 0x1p-55;
    }
    if (std::fabs(x) < 90112) {
        const double k = nearestWhole(x * 0x1.45f306dc9c883p+3);
        const double t = x - k * 0x1.921fb544p-4, r = t - k * 0x1.0b4611a6p-38;
        return sineNear(int(k) + 16 * quarters, t, r, k * 0x1.3198a2e037073p-73 - ((t - r) - k * 0x1.0b4611a6p-38));
    }
    // The fraction of a turn with 128 bits: the fraction of x times the bits of 1 / (2 pi) that are worth less than one
    // turn with it.
    const uint64_t pattern = std::bit_cast<uint64_t>(x),
                   significand = (pattern & fractionMask) | (uint64_t(1) << fractionBits);
    const int position = int(pattern >> fractionBits & 0x7FF) - exponentBias - fractionBits;
    using Unsigned = unsigned __int128;
    const Unsigned turn = (Unsigned(significand * turnBits(position)) << 64) +
                          Unsigned(significand) * turnBits(position + 64) +
                          (Unsigned(significand) * turnBits(position + 128) >> 64);
    const int i = int((turn >> 121) + 1) >> 1;
    const exact::Number angle = exact::multiply(exact::Number(turn - (Unsigned(i) << 122)) >> 3, exact::pi);
    const double r = exact::toDouble(angle), excess = exact::toDouble(exact::fromDouble(r) - angle);
    return x < 0 ? -sineNear(i - 16 * quarters, r, r, excess) : sineNear(i + 16 * quarters, r, r, excess);
}

// The logarithm of 2^e m, for doubles and lanes of them. mHead is the first bits of m, b is near 1 / m, and head + tail
// is -ln b.
template <class Real> KRO_INLINE Real logarithmOfParts(Real e, Real m, Real mHead, Real b, Real head, Real tail) {
    const Real r = b * (m - mHead) + (b * mHead - 1);
    const Real whole = e * 0x1.62e42fefa38p-1 + head, sum = whole + r, error = r - (sum - whole);
    const Real square = r * r;
    return sum + (((error + (e * 5.497923018708371e-14 + tail)) +
                   square * square * ((r * 0.2 - 0.16666772842235003 * square) + square * r * (1.0 / 7))) +
                  square * ((r * (1.0 / 3) - 0.5) - square * 0.25));
}

}  // namespace

// e^x = 2^(n / 64) e^r.
double krosExpOne(double x) {
    if (!(std::fabs(x) < 1024)) return x > 0 ? infinity : x < 0 ? 0 : x + x;
    constexpr double shifter = 0x1.8p52;
    const double shifted = x * 0x1.71547652b82fep+6 + shifter, n = shifted - shifter;
    const double r = (x - n * 0x1.62e42fefap-7) - n * 0x1.cf79abc9e3b3ap-46;
    const int32_t whole = int32_t(std::bit_cast<uint64_t>(shifted)), k = whole >> 6;
    const Power& power = powers[whole & 63];
    const double square = r * r, cube = square * r;
    const double p = ((r + power.correction + square * cube * (0.008333368243348653 + 0.001388874731341548 * r)) +
                      cube * (0.16666666666523347 + 0.04166666666952449 * r)) +
                     0x1.ffffffffffffep-2 * square;
    const auto scaled = [&](int exponent) {
        return std::bit_cast<double>(uint64_t(exponent + exponentBias) << fractionBits | power.fraction);
    };
    if (k >= -894 && k <= 1022) return scaled(k) * p + scaled(k);
    // At the ends of the range only the last step may round.
    const long double half = scaled(k >> 1);
    return double((half * p + half) * powerOfTwo(k - (k >> 1)));
}

constinit const std::array<double, 256> powersOfTwoBy256 =
    exact::table<256>([](int i) { return exact::toDouble(exact::powerOfTwo(i, 256)); });

// ln x = e ln 2 - ln B + ln(B m) with x = 2^e m and B near 1 / m.
double krosLogOne(double x) {
    int e = 0;
    if (!(x >= std::numeric_limits<double>::min() && x < infinity)) {
        if (x == 0) return -infinity;
        if (x < 0) return invalid;
        if (!(x < infinity)) return x + x;
        x *= 0x1p128;
        e = -128;
    }
    const uint64_t pattern = std::bit_cast<uint64_t>(x);
    e += int(pattern >> fractionBits) - exponentBias;
    const double m = std::bit_cast<double>((pattern & fractionMask) | std::bit_cast<uint64_t>(1.0));
    const double mHead = std::bit_cast<double>(std::bit_cast<uint64_t>(m) & ~(fractionMask >> 7));
    const int i = int(256 / m + 0.5) - 128;
    return logarithmOfParts<double>(e, m, mHead, (128 + i) / 256.0, logarithms[i].head, logarithms[i].tail);
}

// In two passes, since the processor cannot overlap enough of the steps if each waits for a division and then a table.
void logarithmsOfNormals(const double* src, double* dst, int64_t length) {
    using Doubles = Lanes<double, 4>;
    using Patterns = Lanes<uint64_t, 4>;
    const auto mAt = [=](int64_t i) {
        return (Patterns::load(src + i) & fractionMask) | std::bit_cast<uint64_t>(1.0);
    };
    for (int64_t i = 0; i < length; i += 4) truncateToInt(256.0 / bitsAs<double>(mAt(i)) + 0.5).store(dst + i);

    for (int64_t i = 0; i < length; i += 4) {
        const auto* const b256 = (const int32_t*)(dst + i);
        const auto entry = [=](int lane) -> const Logarithm& {
            return logarithms[load(b256 + lane) - 128];
        };
        const auto column = [=](double Logarithm::*part) KRO_INLINE_LAMBDA {
            return gathered<Doubles>([=](int lane) { return entry(lane).*part; });
        };
        const Patterns exponents = (Patterns::load(src + i) >> fractionBits) | std::bit_cast<uint64_t>(0x1p52);
        const Doubles e = bitsAs<double>(exponents) - (0x1p52 + exponentBias);
        const Doubles m = bitsAs<double>(mAt(i)), mHead = bitsAs<double>(mAt(i) & ~(fractionMask >> 7));
        const Doubles b = widen<double>(Lanes<int32_t, 4>::load(b256)) * (1.0 / 256);
        logarithmOfParts(e, m, mHead, b, column(&Logarithm::head), column(&Logarithm::tail)).store(dst + i);
    }
}

double krosSinOne(double x) { return std::fabs(x) < infinity ? sine(x, 0) : x * -0.0; }
double krosCosOne(double x) { return std::fabs(x) < infinity ? sine(x, 1) : x * -0.0; }

}  // namespace q6
