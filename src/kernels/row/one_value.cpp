// The exponential and the logarithm of one double.
#include "kernels/row/one_value.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "frame/float_environment.h"
#include "frame/image.h"
#include "kernels/row/double_bits.h"
#include "kernels/row/exact.h"
#include "simd/gather.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

using namespace doubleBits;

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

// (power + power * p) * scale, of which only the last step may leave the range of doubles. Not inlined into the
// function that holds the scope.
[[gnu::noinline]] double scaledInLongDoubles(long double power, double p, double scale) {
    return double((power * p + power) * scale);
}

// ln(256 / (128 + i)), the head short enough that a multiple of ln 2 can be added exactly.
constexpr exact::Number headOf(exact::Number logarithm) { return exact::nearestMultiple(logarithm, 43); }
constexpr auto heads = exact::table<129>([](int i) { return exact::toDouble(headOf(exact::logarithm(256, 128 + i))); });
constexpr auto tails = exact::table<129>([](int i) {
    const exact::Number logarithm = exact::logarithm(256, 128 + i);
    return exact::toDouble(logarithm - headOf(logarithm));
});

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
    if (!std::isless(std::fabs(x), 1024)) return exponentialOutOfRange(x);
    if (std::fabs(x) < 0x1p-54) return 1 + x;
    constexpr double shifter = 0x1.8p52;
    const double shifted = x * 0x1.71547652b82fep+6 + shifter, n = shifted - shifter;
    const double r = (x - n * 0x1.62e42fefap-7) - n * 0x1.cf79abc9e3b3ap-46;
    const int32_t whole = int32_t(bitsOf(shifted)), k = whole >> 6;
    const Power& power = powers[whole & 63];
    const double square = r * r, cube = square * r;
    const double p = ((r + power.correction + square * cube * (0.008333368243348653 + 0.001388874731341548 * r)) +
                      cube * (0.16666666666523347 + 0.04166666666952449 * r)) +
                     0x1.ffffffffffffep-2 * square;
    const auto scaled = [&](int exponent) {
        return fromBits(uint64_t(exponent + exponentBias) << fractionBits | power.fraction);
    };
    if (k >= -894 && k <= 1022) return scaled(k) * p + scaled(k);
    const ExtendedPrecisionScope scope;
    return scaledInLongDoubles(scaled(k >> 1), p, powerOfTwo(k - (k >> 1)));
}

constinit const std::array<double, 256> powersOfTwoBy256 =
    exact::table<256>([](int i) { return exact::toDouble(exact::powerOfTwo(i, 256)); });

// ln x = e ln 2 - ln B + ln(B m) with x = 2^e m and B near 1 / m.
double krosLogOne(double x) {
    int e = 0;
    if (!std::isnormal(x) || x < 0) {
        const volatile double zero = 0;  // so that the operations happen, and raise their flags
        if (x == 0) return -1 / zero;
        if (std::isless(x, 0)) return zero * std::numeric_limits<double>::infinity();
        if (!std::isfinite(x)) return x + x;
        x *= 0x1p128;
        e = -128;
    }
    e += exponentOf(x);
    const double m = significandOf(x), mHead = cut(m, 7);
    const int i = int(256 / m + 0.5) - 128;
    return logarithmOfParts<double>(e, m, mHead, (128 + i) / 256.0, heads[i], tails[i]);
}

void squaredPolarFactors(const double* src, double* dst, int64_t length) {
    using Doubles = Lanes<double, 4>;
    using Patterns = Lanes<uint64_t, 4>;
    constexpr int headBits = 7, shift = fractionBits - headBits;
    constexpr uint64_t headMask = ~(fractionMask >> headBits);
    const auto mAt = [=](int64_t i) KRO_INLINE_LAMBDA {
        return (Patterns::load(src + i) & fractionMask) | bitsOf(1.0);
    };
    // 1 / m, rounded to a multiple of 1 / 256. Divisions take long, so these run ahead of what needs them.
    constexpr int64_t ahead = 16;
    const auto makeB = [=](int64_t i) KRO_INLINE_LAMBDA {
        (bitsAs<uint64_t>(1.0 / bitsAs<double>(mAt(i)) + 0x1p-9) & headMask).store(dst + i);
    };
    for (int64_t i = 0; i < std::min(ahead, length); i += 4) makeB(i);

    for (int64_t i = 0; i < length; i += 4) {
        if (i + ahead < length) makeB(i + ahead);
        const auto entriesOf = [=](const auto& table) KRO_INLINE_LAMBDA {
            return gathered<Doubles>([&](int lane) {
                const uint64_t b = load((const uint64_t*)dst + i + lane);
                return table[(b >> shift) - (bitsOf(0.5) >> shift)];
            });
        };
        const Patterns exponents = (Patterns::load(src + i) >> fractionBits) | bitsOf(0x1p52);
        const Doubles e = bitsAs<double>(exponents) - (0x1p52 + exponentBias);
        const Doubles m = bitsAs<double>(mAt(i)), mHead = bitsAs<double>(mAt(i) & headMask), b = Doubles::load(dst + i);
        const Doubles logarithms = logarithmOfParts(e, m, mHead, b, entriesOf(heads), entriesOf(tails));
        (logarithms * -2.0 / Doubles::load(src + i)).store(dst + i);
    }
}

}  // namespace q6
