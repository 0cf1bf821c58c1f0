// The fields of a double, for functions that take their arguments apart.
#pragma once

#include <bit>
#include <cstdint>

namespace q6::doubleBits {

inline constexpr int fractionBits = 52, exponentBias = 1023;
inline constexpr uint64_t fractionMask = (uint64_t(1) << fractionBits) - 1;

constexpr uint64_t bitsOf(double x) { return std::bit_cast<uint64_t>(x); }
constexpr double fromBits(uint64_t bits) { return std::bit_cast<double>(bits); }

// A normal |x| is significand * 2^exponent, with a significand from 1 to below 2.
constexpr int exponentOf(double x) { return int(bitsOf(x) >> fractionBits & 0x7FF) - exponentBias; }
constexpr double significandOf(double x) { return fromBits((bitsOf(x) & fractionMask) | bitsOf(1.0)); }

// Keeps only so many bits of the fraction, which makes products exact.
constexpr double cut(double x, int keptBits) { return fromBits(bitsOf(x) & ~(fractionMask >> keptBits)); }

}  // namespace q6::doubleBits
