#include "kernels/row/rare_types.h"

#include <cmath>

#include "kernels/row/elements.h"

namespace q6 {
namespace {

// A half in the fields of a float lacks 13 bits of the fraction, and its exponent is too low by 112.
constexpr int lackingBits = 13;
constexpr uint32_t halfSign = 0x8000, halfMagnitude = 0x7FFF, halfInfinity = 0x7C00, floatInfinity = 0x7F800000;

Half toHalf(float x, int roundMode) {
    const float limit = roundMode == RoundZero && std::isfinite(x) ? 0x1.fffffep15f : 0x1p16f;
    const uint32_t bits = std::bit_cast<uint32_t>(std::min(std::fabs(x), limit) * 0x1p-112f), cut = bits >> lackingBits;
    const uint32_t nearest = std::min((bits + 0xFFF + (cut & 1)) >> lackingBits, halfMagnitude);
    return {uint16_t((std::signbit(x) ? halfSign : 0) | (roundMode == RoundZero ? cut & halfMagnitude : nearest))};
}

float toFloat(Half x) {
    const uint32_t magnitude = x.bits & halfMagnitude, exponent = magnitude >= halfInfinity ? floatInfinity : 0;
    return std::bit_cast<float>((x.bits & halfSign) << 16 | exponent | magnitude << lackingBits) * 0x1p112f;
}

int16_t toInteger(Half x, int roundMode, int factor) {
    const uint32_t magnitude = x.bits & halfMagnitude;
    if (magnitude > halfInfinity || (magnitude < halfInfinity && factor > 16)) return 0;
    // Subnormal halves count also where the caller takes subnormal floats for zero.
    const double size = magnitude < 0x400 ? magnitude * 0x1p-24 : toFloat({uint16_t(magnitude)});
    const double scaled = (x.bits & halfSign ? -size : size) * scaleOf(factor);
    return roundedTo<int16_t>(roundMode == RoundZero ? std::trunc(scaled) : scaled);
}

}  // namespace

void krosConvert(const float* src, Half* dst, int64_t length, int roundMode) {
    mapElements([=](float x) { return toHalf(x, roundMode); }, length, dst, src);
}
void krosConvert(const int16_t* src, Half* dst, int64_t length, int roundMode) {
    mapElements([=](int16_t x) { return toHalf(x, roundMode); }, length, dst, src);
}
void krosConvert(const Half* src, float* dst, int64_t length) { mapElements(toFloat, length, dst, src); }
void krosConvert(const Half* src, int16_t* dst, int64_t length, int roundMode, int factor) {
    mapElements([=](Half x) { return toInteger(x, roundMode, factor); }, length, dst, src);
}

void krosConvertTo32s(const double* src, int32_t* dst, int64_t length, int roundMode, int factor) {
    factor = std::clamp(factor, -2044, 2044);  // in two steps, since no double need hold the power
    const double power = powerOfTwo(-(factor / 2)), rest = powerOfTwo(factor / 2 - factor);
    const auto convert = [=](double x) {
        if (std::isnan(x)) return isOneOf(roundMode, RoundZero, RoundNear) ? 0 : INT32_MAX;
        x = x * power * rest;
        if (roundMode == RoundZero) return roundedTo<int32_t>(std::trunc(x));
        return roundedTo<int32_t>(roundMode == RoundNear ? nearestWhole(x) : std::round(x));
    };
    mapElements(convert, length, dst, src);
}

void krosConvertTo32s(const int64_t* src, int32_t* dst, int64_t length, int factor) {
    const auto convert = [shift = std::min(factor, 65)](__int128 x) {
        const __int128 rounded = (x + (__int128(1) << (shift - 1)) - (x < 0)) >> shift;
        return int32_t(std::clamp<__int128>(rounded, INT32_MIN, INT32_MAX));
    };
    mapElements(convert, length, dst, src);
}

}  // namespace q6
