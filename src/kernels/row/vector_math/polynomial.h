// Polynomials in a fixed order of operations, for single values and for lanes.
#pragma once

#include "simd/lanes.h"

namespace q6::vectorMath {

// c0 + c1 x + c2 x^2 + ..., from the highest coefficient down.
template <class X, class C> KRO_INLINE X polynomial(X, C c0) { return X(c0); }
template <class X, class C, class... More> KRO_INLINE X polynomial(X x, C c0, More... more) {
    return polynomial(x, more...) * x + c0;
}

}  // namespace q6::vectorMath
