// One gradient for a pixel of three channels: that with the largest x^2 + y^2, and the first of equals.
//
//     chooseStrongest<float>({gx, gy}, {{redX, redY}, {greenX, greenY}, {blueX, blueY}}, width);
#pragma once

#include "kernels/row/copy.h"

namespace q6::gradients {

// The two derivatives: as lanes, as a row or as rows.
template <class Part> struct Gradient { Part x, y; };

// Exact for integers. Nothing is stronger than a NaN, and a NaN is stronger than nothing.
KRO_INLINE auto strengthOf(Gradient<Lanes<float, 4>> g) { return g.x * g.x + g.y * g.y; }
KRO_INLINE auto strengthOf(Gradient<Lanes<int16_t, 8>> g) {
    const auto pairs = interleave(g.x, g.y);
    return multiplyAddPairs(pairs, pairs);
}

// Chooses for `count` pixels from x on.
template <int count, class G>
KRO_INLINE void chooseStrongestAt(Gradient<G*> to, const Gradient<const G*> (&channels)[3], int64_t x) {
    constexpr int N = 16 / sizeof(G);
    const auto gradientOf = [&](int c) KRO_INLINE_LAMBDA {
        return Gradient<Lanes<G, N>>{loadWidened<G, N, count>(channels[c].x + x),
                                     loadWidened<G, N, count>(channels[c].y + x)};
    };
    auto best = gradientOf(0);
    auto bestStrength = strengthOf(best);
#pragma GCC unroll 2
    for (int c = 1; c < 3; ++c) {
        const auto candidate = gradientOf(c);
        const auto strength = strengthOf(candidate);
        const auto isStronger = saturate<SignedLike<G>>(strength > bestStrength);
        best = {select(isStronger, candidate.x, best.x), select(isStronger, candidate.y, best.y)};
        bestStrength = maximum(strength, bestStrength);
    }
    storeLow<count * sizeof(G)>(to.x + x, (__m128i)best.x.r[0]);
    storeLow<count * sizeof(G)>(to.y + x, (__m128i)best.y.r[0]);
}

// The result is none of the channels.
template <class G> void chooseStrongest(Gradient<G*> to, const Gradient<const G*> (&from)[3], int64_t width) {
    constexpr int N = 16 / sizeof(G);
    const Gradient<const G*> channels[3] = {from[0], from[1], from[2]};  // a copy that no store can change
    inSteps<N>(
        width, [&](int64_t x) KRO_INLINE_LAMBDA { chooseStrongestAt<N>(to, channels, x); },
        [&](int64_t x) KRO_INLINE_LAMBDA { chooseStrongestAt<1>(to, channels, x); });
}

}  // namespace q6::gradients
