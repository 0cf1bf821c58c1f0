// Straight code for a few taps, rows or terms.
//
//     const auto products = arrayOf<4>([&](auto k) { return rows[k] * weights[k]; });
#pragma once

#include <array>
#include <utility>

#include "simd/lanes.h"

namespace q6 {

// A number that a lambda takes as `auto n`, and can use as a template argument: n().
template <int n> using Constant = std::integral_constant<int, n>;

// The array of make(0), make(1) and so on, each number a constant.
template <int count, class Make> KRO_INLINE auto arrayOf(Make make) {
    return [&]<int... i>(std::integer_sequence<int, i...>) KRO_INLINE_LAMBDA {
        return std::array{make(Constant<i>())...};
    }
    (std::make_integer_sequence<int, count>());
}

}  // namespace q6
