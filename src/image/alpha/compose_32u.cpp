// Composition of 32u samples: in doubles, or in 64-bit integers with a division made of shifts.
#include "image/alpha/real_rules.h"
#include "simd/wide_products.h"

namespace q6::alpha {
namespace {

using T = uint32_t;
using Integers = Lanes<T, 4>;
using Doubles = Lanes<double, 4>;

// (c * share + 2^31) / (2^32 - 1), rounded down.
KRO_INLINE Integers scaled(Integers c, Integers share) {
    const auto lifted = multiplyWide(c, share) + 0x80000000;
    return highHalves(lifted + 1 + (lifted >> 32));
}

// Results are rounded in the caller's mode, and at most opaque. From 2^52 on, the last bit of a double is worth 1.
KRO_INLINE Integers rounded(Doubles x) { return lowHalves(minimum(x, Doubles(fullOpacity<T>)) + 0x1p52); }

struct Rules {
    using Element = T;

    template <AlphaType type, Grouping grouping>
    KRO_INLINE static Integers colour(Integers c1, Integers a1, Integers c2, Integers a2) {
        if constexpr (isComputedInReals(type)) return rounded(realColour<type, grouping>(c1, a1, c2, a2));
        else if constexpr (type == AlphaPlusPremul) return c1 + minimum(c2, uncovered<T>(c1));
        else if constexpr (type == AlphaOverPremul) return c1 + scaled(c2, uncovered<T>(a1));  // wraps
        else return scaled(c1, firstShare<type, T>(a2));
    }

    template <AlphaType type> KRO_INLINE static Integers alpha(Integers a1, Integers a2) {
        if constexpr (operationOf(type) == AlphaXor) return rounded(realXorAlpha(a1, a2));
        else return colour<premultipliedTwin(type), Grouping::coloursFirst>(a1, a1, a2, a2);
    }

    template <AlphaType type> KRO_INLINE static Integers alphaAlone(Integers a1, Integers a2) {
        return alpha<type>(a1, a2);
    }
};

}  // namespace

KRO_EXPORT_COMPOSITION(32u, ByChannels<Rules>)

}  // namespace q6::alpha
