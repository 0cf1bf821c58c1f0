// Numbers with 124 bits after the point, for tables: the compiler computes them, and each entry is rounded once, to
// what its users store.
//
//     constexpr auto sines = exact::table<64>([](int i) { return exact::toDouble(exact::sine(exact::pi / 64 * i)); });
#pragma once

#include <array>
#include <cstdint>

namespace q6::exact {

using Number = __int128;
inline constexpr int pointAt = 124;
inline constexpr Number one = Number(1) << pointAt;
inline constexpr Number ln2 = Number(0x0B17217F7D1CF79A) << 64 | 0xBC9E3B39803F2F6B;
inline constexpr Number log2e = Number(0x171547652B82FE17) << 64 | 0x77D0FFDA0D23A7D1;
inline constexpr Number pi = Number(0x3243F6A8885A308D) << 64 | 0x313198A2E0370734;

// Magnitudes below 4.
constexpr Number multiply(Number a, Number b) {
    using Unsigned = unsigned __int128;
    constexpr Unsigned low = (Unsigned(1) << pointAt / 2) - 1;
    const Unsigned x = a < 0 ? -a : a, y = b < 0 ? -b : b;
    const Unsigned xHigh = x >> pointAt / 2, xLow = x & low, yHigh = y >> pointAt / 2, yLow = y & low;
    const Unsigned product =
        xHigh * yHigh + ((xHigh * yLow + xLow * yHigh + (xLow * yLow >> pointAt / 2)) >> pointAt / 2);
    return (a < 0) == (b < 0) ? Number(product) : -Number(product);
}

constexpr Number exponential(Number x) {  // 0 <= x <= 1
    Number sum = one, term = x;
    for (int n = 2; term != 0; term = multiply(term, x) / n++) sum += term;
    return sum;
}
constexpr Number powerOfTwo(int numerator, int denominator) {  // 2^(numerator / denominator), from 1 to 2
    return exponential(ln2 / denominator * numerator);
}
constexpr Number logarithm(int numerator, int denominator) {  // of a ratio from 1/3 to 3
    const Number z = one / (numerator + denominator) * (numerator - denominator), square = multiply(z, z);
    Number sum = 0, power = z;
    for (int n = 1; power != 0; power = multiply(power, square), n += 2) sum += power / n;
    return 2 * sum;
}
constexpr Number arctangent(int64_t numerator, int64_t denominator) {  // of a ratio from 0 to well below 1
    const Number z = one / denominator * numerator, square = multiply(z, z);
    Number sum = 0, power = z;
    for (int n = 1; power != 0; power = -multiply(power, square), n += 2) sum += power / n;
    return sum;
}
constexpr Number sine(Number x) {  // -pi / 2 <= x <= pi / 2
    const Number square = multiply(x, x);
    Number sum = x, term = x;
    for (int n = 2; term != 0; n += 2) sum += term = -multiply(term, square) / (n * (n + 1));
    return sum;
}
constexpr Number sineOfTurn(int part, int parts) {  // the sine of part / parts of a whole turn; four divides parts
    const int quarter = parts / 4;
    part = (part % parts + parts) % parts;
    if (part > 2 * quarter) return -sineOfTurn(part - 2 * quarter, parts);
    if (part == quarter) return one;
    return sine(pi / (2 * quarter) * (part > quarter ? 2 * quarter - part : part));
}

constexpr double toDouble(Number x) { return double(x) * 0x1p-124; }
constexpr float toFloat(Number x) { return float(x) * 0x1p-124f; }
constexpr Number fromDouble(double x) { return Number(x * 0x1p124); }  // exact from 2^-72 on
// The greatest power of two of which x is at least the given part, with the sign of x. 0 for 0.
constexpr double signedPower(Number x, double part) {
    double power = x == 0 ? 0 : 4;
    while (toDouble(x < 0 ? -x : x) < part * power) power /= 2;
    return x < 0 ? -power : power;
}
constexpr Number nearestMultiple(Number x, int bits) {  // of 2^-bits
    const int below = pointAt - bits;
    return (x + (Number(1) << (below - 1))) >> below << below;
}

template <int size, class Make> constexpr auto table(Make make) {
    std::array<decltype(make(0)), size> entries{};
    for (int i = 0; i < size; ++i) entries[i] = make(i);
    return entries;
}

}  // namespace q6::exact
