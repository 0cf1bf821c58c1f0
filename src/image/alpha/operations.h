// Porter and Duff's compositions and their sum, whatever the element type.
//
// Every result is c1 * firstShare + c2 * secondShare, with colours that are multiplied by their own alphas:
//
//                    over     in    out      atop     xor      plus
//     firstShare     1        a2    1 - a2   a2       1 - a2   1
//     secondShare    1 - a1   0     0        1 - a1   1 - a1   1
//
// The element types differ in how they group, divide and round that.
#pragma once

#include <kro/composition.h>

#include "frame/image.h"
#include "simd/lanes.h"

namespace q6::alpha {

inline constexpr int operations = 6, alphaTypes = 2 * operations;

constexpr AlphaType operationOf(AlphaType type) { return AlphaType(type % operations); }
constexpr AlphaType premultipliedTwin(AlphaType type) { return AlphaType(type % operations + operations); }
constexpr bool isPremultiplied(AlphaType type) { return type >= operations; }
constexpr bool showsSecond(AlphaType type) { return !isOneOf(operationOf(type), AlphaIn, AlphaOut); }

// The value that stands for 1, and the nearest reals to its reciprocal and to that of its square.
template <class T> inline constexpr T fullOpacity = std::is_floating_point_v<T> ? T(1) : std::numeric_limits<T>::max();
template <class T, class Real> inline constexpr Real perOpaque = Real(1.0L / fullOpacity<T>);
template <class T, class Real> inline constexpr Real perOpaqueSquared = Real(1.0L / fullOpacity<T> / fullOpacity<T>);

// 1 - alpha on the scale of T, for numbers and lanes of any type that holds it.
template <class T, class V> KRO_INLINE V uncovered(V alpha) { return V(V(fullOpacity<T>) - alpha); }

// What the first image is multiplied by in the operations in, out, atop and xor.
template <AlphaType type, class T, class V> KRO_INLINE V firstShare(V a2) {
    static_assert(!isOneOf(operationOf(type), AlphaOver, AlphaPlus));
    if constexpr (isOneOf(operationOf(type), AlphaIn, AlphaAtop)) return a2;
    else return uncovered<T>(a2);
}

}  // namespace q6::alpha
