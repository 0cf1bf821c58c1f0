// Order-preserving keys: integers that compare as the elements do, and give them back bit for bit.
//
//     const Key<float> key = keyOf(value);                 // unsigned: its digits can be counted
//     store(to, valueOf<float>(key));
//
// Keys order all floats: NaNs with a sign, -infinity to -0, +0 to infinity, the other NaNs.
#pragma once

#include <bit>

#include "simd/float_order.h"

namespace q6::median {

template <class T> using Key = UnsignedLike<T>;
template <class T> inline constexpr Key<T> signBit = Key<T>(1) << (8 * sizeof(T) - 1);

// All bits for a negative float, whose magnitude runs the wrong way, and the sign bit for other signed values.
template <class T> constexpr Key<T> bitsToFlip(bool isNegative) {
    if constexpr (std::is_floating_point_v<T>) return signBit<T> | Key<T>(-Key<T>(isNegative));
    else return std::is_signed_v<T> ? signBit<T> : 0;
}

template <class T> constexpr Key<T> keyOf(T value) {
    const auto bits = std::bit_cast<Key<T>>(value);
    return bits ^ bitsToFlip<T>(bits & signBit<T>);
}
template <class T> constexpr T valueOf(Key<T> key) {
    return std::bit_cast<T>(Key<T>(key ^ bitsToFlip<T>(!(key & signBit<T>))));
}

// Byte `place` of a key, counted from the lowest.
template <class K> constexpr int digitOf(K key, int place) { return uint8_t(key >> (8 * place)); }

// Lanes for long runs of minima and maxima. Floats become signed keys, of which some processors compare twice as many
// at a time; everything else stays as it is.
template <class T, int N> KRO_INLINE auto comparable(Lanes<T, N> values) {
    if constexpr (std::is_same_v<T, float>) return inOrder(bitsAs<int32_t>(values));
    else return values;
}
template <class T, class C, int N> KRO_INLINE Lanes<T, N> fromComparable(Lanes<C, N> keys) {
    return bitsAs<T>(comparable(bitsAs<T>(keys)));  // the same bits flip back
}

}  // namespace q6::median
