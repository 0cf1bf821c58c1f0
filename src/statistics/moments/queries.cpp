// What follows from the stored moments, up to Hu's invariants. The formulas are grouped as callers expect their last
// bits.
#include <algorithm>

#include "frame/export.h"
#include "frame/rounding.h"
#include "kernels/row/one_value.h"
#include "statistics/moments/record.h"

namespace q6::moments {
namespace {

constexpr int orders(int p, int q) { return 10 * p + q; }

double thrice(double value) { return opaque(3 * value); }

// With every pixel moved by (x, y).
double spatial(const Moments& m, int p, int q, Point2D offset) {
    const double x = offset.x, y = offset.y;
    switch (orders(p, q)) {
    case orders(0, 0): return m(0, 0);
    case orders(0, 1): return y * m(0, 0) + m(0, 1);
    case orders(0, 2): return 2 * y * m(0, 1) + m(0, 2) + y * y * m(0, 0);
    case orders(0, 3): return ((m(0, 1) * y + m(0, 2)) * 3 + y * y * m(0, 0)) * y + m(0, 3);
    case orders(1, 0): return x * m(0, 0) + m(1, 0);
    case orders(1, 1): return (m(0, 0) * y + m(0, 1)) * x + (y * m(1, 0) + m(1, 1));
    case orders(1, 2):
        return ((m(0, 0) * x + m(1, 0)) * y + 2 * x * m(0, 1)) * y + (x * m(0, 2) + m(1, 2) + 2 * y * m(1, 1));
    case orders(2, 0): return 2 * x * m(1, 0) + m(2, 0) + x * x * m(0, 0);
    case orders(2, 1):
        return (2 * x * m(1, 0) + m(2, 0) + x * x * m(0, 0)) * y + (2 * x * m(1, 1) + m(2, 1) + x * x * m(0, 1));
    default: return ((m(1, 0) * x + m(2, 0)) * 3 + x * x * m(0, 0)) * x + m(3, 0);
    }
}

// About the centre of mass.
double central(const Moments& m, int p, int q) {
    const double perMass = 1 / m(0, 0), x = m(1, 0) * perMass, y = m(0, 1) * perMass;
    switch (orders(p, q)) {
    case orders(0, 0): return m(0, 0);
    case orders(2, 0): return m(2, 0) - x * m(1, 0);
    case orders(1, 1): return m(1, 1) - x * m(0, 1);
    case orders(0, 2): return m(0, 2) - y * m(0, 1);
    case orders(3, 0): return (2 * x * m(1, 0) - thrice(m(2, 0))) * x + m(3, 0);
    case orders(2, 1): return (x * m(0, 1) - m(1, 1)) * (2 * x) + (m(2, 1) - y * m(2, 0));
    case orders(1, 2): return (y * m(1, 0) - m(1, 1)) * (2 * y) + (m(1, 2) - x * m(0, 2));
    case orders(0, 3): return (2 * y * m(0, 1) - thrice(m(0, 2))) * y + m(0, 3);
    default: return 0;
    }
}

bool hasMass(const Moments& m) { return __builtin_fabs(m(0, 0)) > 0x1p-52; }
double normalisingFactor(const Moments& m, int order) { return krosPowOne(m(0, 0), (order + 2) * -0.5); }

std::array<double, 7> huInvariants(const Moments& m) {
    const double second = normalisingFactor(m, 2), third = normalisingFactor(m, 3);
    const double n20 = central(m, 2, 0) * second, n11 = central(m, 1, 1) * second, n02 = central(m, 0, 2) * second;
    const double n30 = central(m, 3, 0) * third, n21 = central(m, 2, 1) * third;
    const double n12 = central(m, 1, 2) * third, n03 = central(m, 0, 3) * third;
    const double elongation = n20 - n02;
    const double skewX = n30 - thrice(n12), skewY = 3 * n21 - n03;
    const double sumX = n30 + n12, sumY = n21 + n03, squareX = sumX * sumX, squareY = sumY * sumY;
    return {n20 + n02,
            elongation * elongation + 4 * (n11 * n11),
            skewX * skewX + skewY * skewY,
            squareX + squareY,
            skewX * sumX * (squareX - thrice(squareY)) + skewY * sumY * (3 * squareX - squareY),
            elongation * (squareX - squareY) + 4 * n11 * sumX * sumY,
            skewY * sumX * (squareX - thrice(squareY)) - skewX * sumY * (3 * squareX - squareY)};
}

// The checks of all queries; answer(moments) does the rest.
template <class Answer>
StatusCode query(const MomentState* state, int p, int q, int channel, const double* result, Answer answer) {
    if (anyNull(state, result)) return StatusNullPointer;
    if (!hasTag(state)) return StatusRecordMismatch;
    if (anyBelow(0, p, q) || p > 3 - q) return StatusBadSize;
    if (channel < 0 || channel >= std::min(load(channelCountIn(state)), 3)) return StatusBadChannel;
    return answer(load(momentsIn(state) + channel));
}

template <bool isNormalised>
StatusCode getSpatial(const MomentState* state, int p, int q, int channel, Point2D offset, double* result) {
    return query(state, p, q, channel, result, [&](const Moments& moments) {
        store(result, spatial(moments, p, q, offset));
        if (!isNormalised) return StatusOk;
        if (!hasMass(moments)) return StatusZeroMoment;
        store(result, load(result) * normalisingFactor(moments, p + q));
        return StatusOk;
    });
}

template <bool isNormalised>
StatusCode getCentral(const MomentState* state, int p, int q, int channel, double* result) {
    return query(state, p, q, channel, result, [&](const Moments& moments) {
        if (!hasMass(moments)) return StatusZeroMoment;
        const double moment = central(moments, p, q);
        store(result, isNormalised ? moment * normalisingFactor(moments, p + q) : moment);
        return StatusOk;
    });
}

StatusCode getHu(const MomentState* state, int channel, double* result) {
    return query(state, 0, 0, channel, result, [&](const Moments& moments) {
        if (!hasMass(moments)) return StatusZeroMoment;
        store((std::array<double, 7>*)result, huInvariants(moments));
        return StatusOk;
    });
}

}  // namespace
}  // namespace q6::moments

KRO_EXPORT(kroiGetSpatialMoment_64f, q6::moments::getSpatial<false>)
KRO_EXPORT(kroiGetNormalizedSpatialMoment_64f, q6::moments::getSpatial<true>)
KRO_EXPORT(kroiGetCentralMoment_64f, q6::moments::getCentral<false>)
KRO_EXPORT(kroiGetNormalizedCentralMoment_64f, q6::moments::getCentral<true>)
KRO_EXPORT(kroiGetHuMoments_64f, q6::moments::getHu)
