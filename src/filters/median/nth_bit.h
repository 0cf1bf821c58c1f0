// Finding a set bit by its number, without a branch.
#pragma once

#include <array>

#include "simd/lanes.h"

namespace q6::median {

// Of every byte, the places of its set bits from the lowest on.
inline constexpr auto placesInByte = [] {
    std::array<std::array<uint8_t, 8>, 256> places = {};
    for (int byte = 0; byte < 256; ++byte)
        for (int place = 0, found = 0; place < 8; ++place)
            if (byte >> place & 1) places[byte][found++] = uint8_t(place);
    return places;
}();

// The place of the set bit that has n set bits below it. The eight bytes count their bits side by side.
KRO_INLINE int placeOfNthBit(uint64_t bits, int n) {
    constexpr uint64_t eachByte = 0x0101010101010101, signs = 0x80 * eachByte;
    const uint64_t inPairs = bits - (bits >> 1 & 0x55 * eachByte);
    const uint64_t inFours = (inPairs & 0x33 * eachByte) + (inPairs >> 2 & 0x33 * eachByte);
    const uint64_t inBytes = (inFours + (inFours >> 4)) & 0x0F * eachByte;
    const uint64_t upToEachByte = inBytes * eachByte, beforeEachByte = upToEachByte << 8;

    const uint64_t passedBytes = ((n * eachByte | signs) - upToEachByte) & signs;  // a sign stays where n is no less
    const int first = 8 * __builtin_popcountll(passedBytes);
    return first + placesInByte[uint8_t(bits >> first)][n - uint8_t(beforeEachByte >> first)];
}

}  // namespace q6::median
