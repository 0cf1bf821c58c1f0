// One element of an image at a position, in plain scalar code: the reference for remap and the bilinear warps.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>

#include "support/rounding.h"

namespace test {

template <class T> using Real = std::conditional_t<std::is_same_v<T, double>, double, float>;

// A value that the compiler cannot rearrange, as it may when it takes rounding to be to nearest.
template <class F> F opaque(F value) {
    const volatile F copy = value;
    return copy;
}

template <class T, class F> T stored(F value) {
    if constexpr (std::is_floating_point_v<T>) return value;
    else return saturated<T>(std::nearbyint(value));
}

enum class Mix { Differences, DifferencesHalfUp, Shares, SharesDownFirst, FixedDown, FixedHalfUp };

// Between 2 x 2 taps that end at column lastX and row lastY at the latest.
template <class T, class P> T linearAt(const Image<T>& src, P x, P y, int c, int lastX, int lastY, Mix mix) {
    using F = Real<T>;
    const int ix = std::max(std::min(int(x), lastX - 1), 0), iy = std::max(std::min(int(y), lastY - 1), 0);
    const F a = src.get(ix, iy, c), b = src.get(ix + 1, iy, c), d = src.get(ix, iy + 1, c),
            e = src.get(ix + 1, iy + 1, c);
    const F fx = F(x - ix), fy = F(y - iy);
    if (mix == Mix::FixedDown || mix == Mix::FixedHalfUp) {
        const auto weighted = [](int p, int q, P fraction) {
            const int weight = std::clamp(int(std::nearbyint(fraction * 16384)), 0, 16384);
            return p * (16384 - weight) + q * weight;
        };
        const int sum = weighted(weighted(a, b, x - ix) >> 8, weighted(d, e, x - ix) >> 8, y - iy);
        return T((sum + (mix == Mix::FixedDown ? 33 : 1 << 19)) >> 20);
    }
    const auto shares = [](F p, F q, F f) {
        return p * (1 - f) + q * f;
    };
    const auto between = [](F p, F q, F f) {
        return p + f * (q - p);
    };
    if (mix == Mix::Shares) return stored<T>(shares(shares(a, b, fx), shares(d, e, fx), fy));
    if (mix == Mix::SharesDownFirst) return stored<T>(shares(shares(a, d, fy), shares(b, e, fy), fx));
    const F value = between(between(a, b, fx), between(d, e, fx), fy);
    return stored<T>(mix == Mix::Differences ? value : std::trunc(value + F(0.5)));
}

template <class T> Mix plainMixOf(const Image<T>& src) {
    if (sizeof(T) == 1) return Mix::FixedDown;
    return src.channels == 1 && (std::is_same_v<T, uint16_t> || std::is_same_v<T, float>) ? Mix::Shares
                                                                                          : Mix::Differences;
}

// 4 x 4 taps from (left, top) on.
template <class T, class F, class Weights>
T fourTapsAt(const Image<T>& src, int left, int top, int c, F tx, F ty, Weights weightsOf, bool alternateRows) {
    const auto sum = [&](std::array<F, 4> p, bool alternate) {
        if (alternate) return (p[0] + p[2]) + (p[1] + p[3]);
        return sizeof(F) == 8 ? ((p[0] + p[1]) + p[2]) + p[3] : (p[0] + p[1]) + (p[2] + p[3]);
    };
    std::array<F, 4> rows, terms;
    for (int j = 0; j < 4; ++j) {
        for (int k = 0; k < 4; ++k) terms[k] = opaque(weightsOf(tx)[k]) * F(src.get(left + k, top + j, c));
        rows[j] = opaque(weightsOf(ty)[j]) * sum(terms, sizeof(F) == 8 && src.channels == 1);
    }
    return stored<T>(sum(rows, alternateRows || src.channels == 1));
}

inline uint8_t fixedCubicAt(const Image<uint8_t>& src, int left, int top, int c, float ux, float uy) {
    const auto weight = [](float fromFirst, int tap) {
        const double u = std::clamp<double>(std::nearbyint(fromFirst * 512), 0, 1536) / 512;
        double product = 16384;
        for (int other = 0; other < 4; ++other)
            if (other != tap) product *= (u - other) / (tap - other);
        return int(std::round(product));
    };
    int sum = 1 << 19;
    for (int j = 0; j < 4; ++j) {
        int row = 0;
        for (int k = 0; k < 4; ++k) row += weight(ux, k) * src.get(left + k, top + j, c);
        sum += weight(uy, j) * (row >> 8);
    }
    return uint8_t(std::clamp(sum >> 20, 0, 255));
}

// The cubic through four samples.
template <class T, class F> T cubicAt(const Image<T>& src, F x, F y, int c, bool smooth = false) {
    const int left = std::clamp(int(x) - 1, 0, src.width - 4), top = std::clamp(int(y) - 1, 0, src.height - 4);
    if constexpr (sizeof(T) == 1)
        if (!smooth) return fixedCubicAt(src, left, top, c, x - left, y - top);
    const bool byPowers = std::is_same_v<T, float> && !smooth;
    const auto weightsOf = [=](F t) -> std::array<F, 4> {
        constexpr F third = 1.0 / 3, sixth = 1.0 / 6;
        const F a = t * sixth, s = t * t, h = t / 2;
        const auto powers = [=](F e0, F e1, F e2, F e3) {
            return (opaque(e3) * (t * s) + opaque(e2) * s) + (opaque(e1) * t + e0);
        };
        if (!byPowers) return {(F(0.5) - a) * s - opaque(third) * t, (h - 1) * (s - 1), t + h * (t - s), (s - 1) * a};
        return {powers(0, -third, 0.5, -sixth), powers(1, -0.5, -1, 0.5), powers(0, 1, 0.5, -0.5),
                powers(0, -sixth, 0, sixth)};
    };
    return fourTapsAt(src, left, top, c, (x - left) - 1, (y - top) - 1, weightsOf, byPowers);
}

}  // namespace test
