// Medians of sixteen windows at a time, one in each lane, by counting.
//
// The median's key is found bit by bit: a bit is set if not too many cells are smaller than the key would be with it.
// That is done for one byte of the keys at a time, a digit, so that sixteen windows fill a register whatever the type.
#pragma once

#include <algorithm>

#include "filters/median/keys.h"
#include "frame/sizes.h"
#include "simd/joined.h"

namespace q6::median {

inline constexpr int together = 16;                 // windows
inline constexpr int64_t mostCounted = UINT16_MAX;  // cells of a window
using Counts = Lanes<uint16_t, together>;
template <class T> using Keys = Lanes<Key<T>, together>;

// Digits are kept with their highest bit flipped, since only signed bytes compare in one instruction.
using Digits = Lanes<int8_t, together>;
inline constexpr int8_t lowestDigit = INT8_MIN, highestDigit = INT8_MAX;

// What turns elements into keys and back. `signs` have the elements' highest bits.
template <class T> KRO_INLINE Keys<T> bitsToFlip(Keys<T> signs) {
    const auto isNegative = bitsAs<SignedLike<T>>(signs) < 0;
    if constexpr (std::is_floating_point_v<T>) return bitsAs<Key<T>>(isNegative) | signBit<T>;
    else return bitsToFlip<T>(false);
}

// Byte `place` of each number, but the highest digit where one of the bytes above it is not 0.
template <class K> KRO_INLINE Digits digitsAt(int place, Lanes<K, together> numbers) {
    if constexpr (sizeof(K) > 1) numbers = numbers >> 8 * place;
    if constexpr (sizeof(K) == 8) {
        const auto halves = bitsAs<uint32_t>(numbers);
        return digitsAt(0, evenElements(halves) | bitsAs<uint32_t>(oddElements(halves) != 0));
    } else {
        return bitsAs<int8_t>(saturate<uint8_t>(numbers)) ^ lowestDigit;
    }
}

// How many of the cells from `first` to before `end` have a digit below the limit. They are taken four at a time.
template <class DigitsOf> KRO_INLINE Counts countBelow(Digits limit, int64_t first, int64_t end, DigitsOf digitsOf) {
    constexpr int64_t mostInByte = UINT8_MAX / 4 * 4;
    const auto isBelow = [&](int64_t i) KRO_INLINE_LAMBDA {
        return digitsOf(i) < limit;
    };
    Counts all = 0;
    for (int64_t i = first; i < end;) {
        Digits some = 0;
        for (const int64_t stop = std::min(i + mostInByte, end); i < stop; i += 4)
            some = some - ((isBelow(i) + isBelow(i + 1)) + (isBelow(i + 2) + isBelow(i + 3)));
        all = all + widen<uint16_t>(bitsAs<uint8_t>(some));
    }
    return all;
}

// The digits that have `rank` cells before them; the cells with smaller digits are then taken off the rank.
template <int mostKept, class DigitsOf>
[[gnu::noinline]] Lanes<uint8_t, together> digitsOfRank(Counts& rank, int64_t count, DigitsOf digitsOf) {
    const int64_t padded = roundedUp(count, 4), keptCount = std::min<int64_t>(padded, mostKept);
    const auto paddedDigitsOf = [&](int64_t i) KRO_INLINE_LAMBDA {
        return i < count ? digitsOf(i) : Digits(highestDigit);
    };
    Digits kept[mostKept];
    static_assert(mostKept % 4 == 0, "countBelow takes four at a time");
    for (int64_t i = 0; i < keptCount; ++i) kept[i] = paddedDigitsOf(i);

    Digits found = lowestDigit;
    Counts belowFound = 0;
    for (int bit = 0x80; bit; bit >>= 1) {
        const Digits tried = found + int8_t(bit);
        const Counts below = countBelow(tried, 0, keptCount, [&](int64_t i) KRO_INLINE_LAMBDA { return kept[i]; }) +
                             countBelow(tried, keptCount, padded, paddedDigitsOf);
        const auto isReached = below <= rank;
        belowFound = select(isReached, below, belowFound);
        found = select(saturate<int8_t>(isReached), tried, found);
    }
    rank = rank - belowFound;
    return bitsAs<uint8_t>(found ^ lowestDigit);
}

// The cell of each window that has as many others before it as `ranks` says. bitsOf(i) gives cell i of the windows. The
// digits of `mostKept` cells stay on the stack; those of further ones are made again for every bit.
template <class T, int mostKept, class BitsOf>
KRO_INLINE Keys<T> bitsOfRanks(Counts ranks, int64_t count, BitsOf bitsOf) {
    constexpr int highest = sizeof(T) - 1;
    Keys<T> found = 0;
    for (int place = highest; place >= 0; --place) {
        // The cells that begin as the median does have its sign too: these bits leave just the rest of their keys.
        const Keys<T> beginning = found ^ bitsToFlip<T>(~found);
        auto digits = widen<Key<T>>(digitsOfRank<mostKept>(ranks, count, [=](int64_t i) KRO_INLINE_LAMBDA {
            const Keys<T> bits = bitsOf(i);
            const bool needsOwnSign = std::is_floating_point_v<T> && place == highest;
            return digitsAt(place, bits ^ (needsOwnSign ? bitsToFlip<T>(bits) : beginning));
        }));
        if constexpr (highest > 0) digits = digits << 8 * place;
        found = found | digits;
    }
    return found ^ bitsToFlip<T>(~found);
}

template <class T, int mostKept, class BitsOf> KRO_INLINE Keys<T> bitsOfMedians(int64_t count, BitsOf bitsOf) {
    return bitsOfRanks<T, mostKept>(uint16_t(count / 2), count, bitsOf);
}

}  // namespace q6::median
