#include "filters/linear/twin.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace q6 {
namespace {

using Taps = std::span<const float>;

double numeratorOf(float tap, int divisor) { return std::nearbyint(double(tap) * divisor); }

// How far the taps lie from integers over the divisor, all together. Infinite if the integers do not fit, or if their
// sums with bytes would leave single precision.
double distanceFromFractions(Taps taps, int divisor) {
    double magnitude = 0, distance = 0;
    for (const float tap : taps) {
        const double numerator = numeratorOf(tap, divisor);
        if (!(std::fabs(numerator) < INT16_MAX)) return INFINITY;
        magnitude += std::fabs(numerator);
        distance += std::fabs(double(tap) * divisor - numerator);
    }
    return 255 * magnitude < 0x1p24 ? distance / divisor : INFINITY;
}

// 0 if there is none, here and below.
int exactPowerOfTwo(Taps taps) {
    for (int divisor = 1; divisor <= INT16_MAX; divisor *= 2)
        if (distanceFromFractions(taps, divisor) == 0) return divisor;
    return 0;
}

// Quotients by an odd divisor stay 0.5 / divisor away from every half.
int nearOddDivisor(Taps taps) {
    constexpr double largestDivisor = 4096, safeDistance = 0.4;
    double magnitude = 0, least = INFINITY;
    for (const float tap : taps) {
        magnitude += std::fabs(tap);
        if (tap != 0) least = std::min<double>(least, std::fabs(tap));
    }
    const double additionsError = 2 * (double(taps.size()) + 8) * 0x1p-24 * magnitude;  // in any order and mode
    for (int leastNumerator = 1; leastNumerator <= 4; ++leastNumerator) {
        const int divisor = int(std::nearbyint(std::min(leastNumerator / least, largestDivisor)));
        if (divisor == 1 || divisor % 2 == 0) continue;
        if (255 * (additionsError + distanceFromFractions(taps, divisor)) < safeDistance / divisor) return divisor;
    }
    return 0;
}

}  // namespace

std::optional<IntegerKernel> twinOf(const float* reversed, Size2D size, Cursor& block) {
    const Taps taps(reversed, size_t(size.width) * size_t(size.height));
    int divisor = exactPowerOfTwo(taps);
    if (divisor == 0) divisor = nearOddDivisor(taps);
    if (divisor == 0) return std::nullopt;
    int16_t* const integers = block.take<int16_t>(taps.size(), alignof(int16_t));
    for (size_t i = 0; i < taps.size(); ++i) integers[i] = int16_t(numeratorOf(taps[i], divisor));
    return IntegerKernel(integers, size, divisor);
}

}  // namespace q6
