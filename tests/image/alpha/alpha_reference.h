// Composition one sample at a time, in plain arithmetic. `type` is an AlphaType.
#pragma once

#include <kro/composition.h>

#include <algorithm>

#include "support/rounding.h"

namespace reference {

// What is being composed, and where.
struct Place {
    enum Form { pixels, planes, constantRun, constantPixels } form;
    int i, length;  // in pixels for `pixels`, else in samples
    bool isInPlace = false;

    bool isInTail() const { return i >= length / 4 * 4; }
};

using Int = int64_t;
inline Int nearest(Int x, Int divisor) { return x < 0 ? -nearest(-x, divisor) : (x + divisor / 2) / divisor; }
inline Int converted(double x) {
    return std::fabs(std::nearbyint(x) + 0.5) < 0x1p31 ? Int(std::nearbyint(x)) : INT32_MIN;
}

inline Int ofTwoFactors(int type, Int m, Int c1, Int a1, Int c2, Int a2) {
    const Int sums[] = {c1 * a1 + c2 * a2,       c1 * m + c2 * (m - a1),        c1 * a2,      c1 * (m - a2),
                        c1 * a2 + c2 * (m - a1), c1 * (m - a2) + c2 * (m - a1), (c1 + c2) * m};
    return std::min(m, nearest(sums[type - AlphaPlus], m));
}
inline Int ofThreeFactors(int type, Int m, Int c1, Int a1, Int c2, Int a2) {
    const Int second = type == AlphaIn || type == AlphaOut ? 0 : c2 * a2 * (m - a1);
    return c1 * a1 * (type == AlphaIn || type == AlphaAtop ? a2 : m - a2) + second;
}

template <class T> struct Rules;

template <> struct Rules<uint8_t> {
    static uint8_t colour(int type, Place at, Int c1, Int a1, Int c2, Int a2) {
        if (type >= AlphaPlus) return ofTwoFactors(type, 255, c1, a1, c2, a2);
        const bool isTail = at.form != Place::pixels && at.isInTail();
        if (type == AlphaOver) {
            const Int x = c2 * a2 * (255 - a1);
            return nearest(c1 * a1 + (isTail ? (x + 128 + ((x + 128) >> 8)) >> 8 : nearest(x, 255)), 255);
        }
        const Int p = ofThreeFactors(type, 255, c1, a1, c2, a2), u = p + 32768, h = u >> 16;
        if (isTail) return (u - h + (u >> 7)) >> 16;
        return (u + 511 * h + (p % 65536 >> 7) + (h >= 128 ? 511 : 0)) >> 16;
    }
    static uint8_t alpha(int type, Place at, Int a1, Int a2) {
        return type < 6 ? colour(type, at, 255, a1, 255, a2) : colour(type, at, a1, a1, a2, a2);
    }
    static uint8_t alone(int type, Int a1, Int a2) { return ofTwoFactors(type, 255, a1, a1, a2, a2); }
};

template <> struct Rules<uint16_t> {
    static constexpr Int m = 65535;
    static constexpr float k1 = 0x1.0001p-16f, k2 = 0x1.0002p-32f;
    static Int d(Int x) { return (x + 32768 + ((x + 32768) >> 16)) >> 16; }
    static uint16_t rounded(float x) { return std::clamp<Int>(converted(x), 0, m); }

    static bool isInteger(int type, Place at) {
        if (at.form == Place::pixels) return !at.isInTail() && at.i % 4 >= 2;
        const bool hasHalves = at.form == Place::planes && (type == AlphaAtop || type == AlphaXor);
        return at.isInTail() || (hasHalves && at.i < at.length / 16 * 16 && at.i % 16 >= 8);
    }
    static uint16_t withWeights(int type, bool isAC4, float c1, Int a1, float c2, Int a2) {
        const float f1 = a1, f2 = a2, r1 = m - a1, r2 = m - a2, second = float((m - a1) * a2) * k2;
        const float outside = isAC4 ? f1 * k2 * r2 : float((m - a2) * a1) * k2;
        switch (type) {
        case AlphaOver: return rounded(c1 * (f1 * k1) + c2 * second);
        case AlphaIn: return rounded(c1 * (f1 * k2 * f2));
        case AlphaOut: return rounded(c1 * outside);
        case AlphaXor: return rounded(c1 * outside + c2 * (isAC4 ? r1 * k2 * f2 : second));
        }
        if (isAC4) return rounded(c1 * (f1 * (f2 * k2)) + c2 * (f2 * k2 * r1));
        return rounded(c1 * (float(a1 * a2) * k2) + c2 * second);
    }
    static uint16_t colour(int type, Place at, Int c1, Int a1, Int c2, Int a2) {
        if (type >= AlphaPlus) return ofTwoFactors(type, m, c1, a1, c2, a2);
        if (isInteger(type, at)) {
            if (type == AlphaOver) return d(d(c2 * a2 * (m - a1)) + c1 * a1);
            const Int z = ofThreeFactors(type, m, c1, a1, c2, a2) + (Int(1) << 31);
            return (z + (z >> 15) - (z >> 32)) >> 32;
        }
        if (at.form >= Place::constantRun) return withWeights(type, at.form == Place::constantPixels, c1, a1, c2, a2);
        const float share = type == AlphaOver ? m : type == AlphaIn || type == AlphaAtop ? a2 : m - a2;
        if (type != AlphaIn && type != AlphaOut)
            return rounded((float(c1) * a1 * share + float(c2) * a2 * (m - a1)) * k2);
        return rounded((at.form == Place::pixels ? c1 * share * a1 : float(c1) * a1 * share) * k2);
    }
    static uint16_t alpha(int type, Place at, Int a1, Int a2) {
        if (type < AlphaPlus && !isInteger(type, at)) return colour(type, at, m, a1, m, a2);
        return type == AlphaXor ? a1 + a2 + d(-2 * a1 * a2) : alone(type % 6 + 6, a1, a2);
    }
    static uint16_t alone(int type, Int a1, Int a2) { return ofTwoFactors(type, m, a1, a1, a2, a2); }
};

// The floating-point colours of 16s, 32s and 32u.
template <class Real> struct Reals {
    Real m, k1, k2;

    Real colour(int type, bool hasWeights, Real c1, Real a1, Real c2, Real a2) const {
        const Real r1 = m - a1, r2 = m - a2;
        switch (type) {
        case AlphaOver: return (c1 * a1 + (hasWeights ? c2 * (r1 * k1 * a2) : c2 * k1 * r1 * a2)) * k1;
        case AlphaIn: return hasWeights ? c1 * (k2 * a1 * a2) : c1 * k2 * a1 * a2;
        case AlphaOut: return hasWeights ? c1 * (k2 * a1 * r2) : c1 * k2 * a1 * r2;
        case AlphaAtop: return (hasWeights ? c1 * (a1 * a2) + c2 * (r1 * a2) : (c1 * a1 + c2 * r1) * a2) * k2;
        case AlphaXor: return (c1 * (r2 * a1) + c2 * (r1 * a2)) * k2;
        case AlphaPlus: return (c1 * a1 + c2 * a2) * k1;
        case AlphaAtopPremul: return (c1 * a2 + c2 * r1) * k1;
        default: return (c1 * r2 + c2 * r1) * k1;
        }
    }
    Real xorAlpha(Real a1, Real a2) const { return colour(AlphaXorPremul, true, a1, a1, a2, a2); }
    Real product(int type, Real a1, Real a2) const {
        return type == AlphaOver ? (m - a1) * a2 : a1 * (type == AlphaIn ? a2 : m - a2);
    }
};

template <class T, class Divide> Int inIntegers(int type, Divide divide, Int c1, Int a1, Int c2, Int a2) {
    constexpr Int m = std::numeric_limits<T>::max();
    if (type == AlphaPlusPremul) return test::saturated<T>(c1 + c2);
    return type == AlphaOverPremul ? c1 + divide(c2, m - a1) : divide(c1, type == AlphaInPremul ? a2 : m - a2);
}
inline bool isInteger(int type) { return type >= 6 && type != AlphaAtopPremul && type != AlphaXorPremul; }

template <> struct Rules<int16_t> {
    using T = int16_t;
    static constexpr Reals<float> reals = {32767, 0x1.0002p-15f, 0x1.0004p-30f};
    static Int q(Int t) { return int32_t(int32_t(t) + Int(int32_t(t) >> 15)) >> 15; }
    static Int scaled(Int c, Int a) { return q(c * a + 16384); }

    static T colour(int type, Place at, Int c1, Int a1, Int c2, Int a2) {
        const bool hasWeights = type != AlphaAtop || at.form != Place::pixels || at.i < at.length / 8 * 8;
        const Int result = isInteger(type) ? inIntegers<T>(type, scaled, c1, a1, c2, a2)
                                           : converted(reals.colour(type, hasWeights, c1, a1, c2, a2));
        return type >= AlphaPlus && type != AlphaInPremul && type != AlphaOutPremul ? test::saturated<T>(result)
                                                                                    : result;
    }
    static T alpha(int type, Place, Int a1, Int a2) {
        if (type % 6 == AlphaXor) return converted(reals.xorAlpha(a1, a2));
        if (type >= AlphaAtop) return alone(type % 6 + 6, a1, a2);
        return (type == AlphaOver ? a1 : 0) + q(converted(reals.product(type, a1, a2) + 16384));
    }
    static T alone(int type, Int a1, Int a2) {
        if (type == AlphaAtopPremul) return a2;
        if (type != AlphaXorPremul) return inIntegers<T>(type, scaled, a1, a1, a2, a2);
        return q(converted(reals.product(AlphaOut, a1, a2) + 16384 + reals.product(AlphaOver, a1, a2)));
    }
};

template <> struct Rules<int32_t> {
    using T = int32_t;
    static constexpr Reals<double> reals = {INT32_MAX, 4.656612875245797e-10, 2.168404346990493e-19};
    static Int divided(Int x) {
        return x < 0 ? nearest(x, INT32_MAX) : (x + (1 << 30) + ((x + (1 << 30)) >> 31)) >> 31;
    }
    static Int scaled(Int c, Int a) { return divided(c * a); }

    static T colour(int type, Place at, Int c1, Int a1, Int c2, Int a2) {
        if (isInteger(type)) {
            const Int result = inIntegers<T>(type, scaled, c1, a1, c2, a2);
            return type == AlphaOverPremul ? test::saturated<T>(result) : result;
        }
        const bool isPaired = type == AlphaAtop && !at.isInPlace && at.i < at.length / 2 * 2;
        const double result = reals.colour(type, at.form != Place::pixels || isPaired, c1, a1, c2, a2);
        return converted(type >= AlphaPlus ? std::clamp<double>(result, INT32_MIN, INT32_MAX) : result);
    }
    static T alpha(int type, Place, Int a1, Int a2) {
        if (type % 6 == AlphaXor) return converted(reals.xorAlpha(a1, a2));
        if (type >= AlphaAtop) return alone(type % 6 + 6, a1, a2);
        return converted((type == AlphaOver ? a1 : 0) + divided(Int(reals.product(type, a1, a2))));
    }
    static T alone(int type, Int a1, Int a2) {
        if (type == AlphaAtopPremul) return a2;
        if (type != AlphaXorPremul) return inIntegers<T>(type, scaled, a1, a1, a2, a2);
        const double p = reals.product(AlphaOut, a1, a2), q = reals.product(AlphaOver, a1, a2), sum = 0x1p30 + p + q;
        if (std::fabs(sum) >= 0x1.fp62) return INT32_MIN;
        const Int t = Int(sum);
        return converted(p + q >= 0 ? (t + (t >> 31)) >> 31 : nearest(t - (1 << 30), INT32_MAX));
    }
};

template <> struct Rules<uint32_t> {
    using T = uint32_t;
    static constexpr Reals<double> reals = {UINT32_MAX, 0x1.00000001p-32, 0x1.00000002p-64};
    static Int scaled(uint64_t c, uint64_t a) { return (c * a + 0x80000000) / UINT32_MAX; }

    static T colour(int type, Place at, Int c1, Int a1, Int c2, Int a2) {
        if (isInteger(type)) return inIntegers<T>(type, scaled, c1, a1, c2, a2);
        return test::saturated<T>(std::nearbyint(reals.colour(type, at.form != Place::pixels, c1, a1, c2, a2)));
    }
    static T alpha(int type, Place, Int a1, Int a2) { return alone(type % 6 + 6, a1, a2); }
    static T alone(int type, Int a1, Int a2) { return type == AlphaAtopPremul ? a2 : colour(type, {}, a1, a1, a2, a2); }
};

template <> struct Rules<float> {
    static float colour(int type, Place, float c1, float a1, float c2, float a2) {
        const float p1 = type < 6 ? c1 * a1 : c1, p2 = type < 6 ? c2 * a2 : c2, inside = c1 * (type < 6 ? a1 * a2 : a2);
        const double outside = p1 * (1.0 - a2), second = p2 * (1.0 - a1);
        const double results[] = {p1 + second, inside, outside, inside + second, outside + second, p1 + p2};
        return float(results[type % 6]);
    }
    static float alpha(int type, Place, float a1, float a2) { return alone(type % 6 + 6, a1, a2); }
    static float alone(int type, float a1, float a2) {
        return type == AlphaAtopPremul ? a2 : colour(type, {}, a1, a1, a2, a2);
    }
};

}  // namespace reference
