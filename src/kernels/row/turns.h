// What the sines and cosines share: the whole binary expansion of 1 / (2 pi), with which arguments of any size are
// reduced to a part of a turn (Payne and Hanek's method), and the tables of such parts.
#pragma once

#include <array>
#include <cstdint>

#include "kernels/row/double_bits.h"

namespace q6 {

// 64 bits of the fraction, from the bit that is worth 2^-(position + 1) down. position lies from -64 to 1152.
inline uint64_t turnBits(int position) {
    static constexpr uint64_t fraction[] = {0,
                                            0x28BE60DB9391054A,
                                            0x7F09D5F47D4D3770,
                                            0x36D8A5664F10E410,
                                            0x7F9458EAF7AEF158,
                                            0x6DC91B8E909374B8,
                                            0x01924BBA82746487,
                                            0x3F877AC72C4A69CF,
                                            0xBA208D7D4BAED121,
                                            0x3A671C09AD17DF90,
                                            0x4E64758E60D4CE7D,
                                            0x272117E2EF7E4A0E,
                                            0xC7FE25FFF7816603,
                                            0xFBCBC462D6829B47,
                                            0xDB4D9FB3C9F2C26D,
                                            0xD3D18FD9A797FA8B,
                                            0x5D49EEB1FAF97C5E,
                                            0xCF41CE7DE294A4BA,
                                            0x9AFED7EC47E35742,
                                            0x1580CC11BF1EDAEA};
    const int word = (position + 64) / 64, bit = (position + 64) % 64;
    return fraction[word] << bit | (bit ? fraction[word + 1] >> (64 - bit) : 0);
}

// The fraction of |x| / (2 pi) in 128 bits, for finite x from 2^-12 on. What the lowest products add below them is left
// out.
inline unsigned __int128 fractionOfTurn(double x) {
    using namespace doubleBits;
    const int position = exponentOf(x) - fractionBits;
    const uint64_t m = (bitsOf(x) & fractionMask) | (fractionMask + 1), mHigh = m >> 32, mLow = m & 0xFFFFFFFF;
    const uint64_t next = turnBits(position + 128), nextHigh = next >> 32, nextLow = next & 0xFFFFFFFF;
    const unsigned __int128 window = (unsigned __int128)turnBits(position) << 64 | turnBits(position + 64);
    return m * window + mHigh * nextHigh + (mLow * nextHigh >> 32) + (mHigh * nextLow >> 32);
}

// Sine and cosine of a part of a turn. The cosine is a power of two, by which products are exact, and the rest.
template <class Real> struct TabledAngle { Real cosineRest, sine, sineTail, cosinePower; };
extern const std::array<TabledAngle<double>, 64> anglesBy64;  // i / 64 of a turn

}  // namespace q6
