#include "geometry/resize/weights.h"
#include "frame/rounding.h"

#include <cmath>

#include "geometry/lanczos.h"
#include "geometry/resize/tile.h"
#include "kernels/row/exact.h"
#include "kernels/row/one_value.h"

namespace q6::resize {

namespace {

// Calls use(i, fraction) for every position.
template <class Use> void walkPositions(ResizeAxis& axis, int radius, Use use) {
    const double ratio = axis.ratio();
    const int64_t count = axis.dstLen, firstOfTail = int64_t(axis.srcLen) - radius;
    uint32_t head = 0, tail = 0;
    for (int64_t i = 0; i < count; ++i) {
        const double position = (double(i) + 0.5) * ratio - 0.5;
        const int32_t index = int32_t(krosFloorOne(position));
        axis.index[i] = index;
        head += index < radius - 1;
        tail += index >= firstOfTail;
        use(i, position - index);
    }
    axis.headCount = head;
    axis.tailCount = tail;
}

// A weight that is already scaled, cut toward zero unless it is a hair below a whole number. Wild parameters give wild
// weights: their low bits are kept.
int16_t fixedWeight(double scaled) { return int16_t(_mm_cvttsd_si32(_mm_set_sd(scaled + 1e-7))); }

void putWeight(float* to, float weight) { *to = weight; }
void putWeight(int16_t* to, float weight) { *to = fixedWeight(weight * float(fixedOne)); }

// near(a) is the cubic at distances below 1, far(a) from 1 to 2.
template <class Weight, class Near, class Far>
void tabulateCubic(const float* fractions, int64_t count, Weight* weights, Near near, Far far) {
    for (int64_t i = 0; i < count; ++i) {
        const float first = -1 - load(fractions + i);
        for (int k = 0; k < 4; ++k) {
            const double a = std::fabs(first + float(k));
            putWeight(weights + 4 * i + k, float(a >= 2 ? 0 : a < 1 ? near(a) : far(a)));
        }
    }
}

template <class Weight>
void anyCubicWeights(const float* fractions, int64_t count, Weight* weights, double b, double c) {
    const Cubic cubic(b, c);
    tabulateCubic(
        fractions, count, weights, [&](double a) { return cubic.near(a); }, [&](double a) { return cubic.far(a); });
}

constexpr double toEightDecimals(double x) { return double(int64_t(x * 1e8 + (x < 0 ? -0.5 : 0.5))) / 1e8; }

// Each has an entry beyond the last lobe, for distances that are rounded up to its end.
constexpr auto tblL2 = exact::table<402>([](int i) { return float(lanczosAt(i, 200, 2)); });
constexpr auto tblL3 = exact::table<302>([](int i) { return float(toEightDecimals(lanczosAt(i, 100, 3))); });

KRO_INLINE float sampledLanczos(float distance, int lobes) {
    if (distance >= float(lobes)) return 0;
    const float* const table = lobes == 2 ? tblL2.data() : tblL3.data();
    const float place = distance * (lobes == 2 ? 200.0f : 100.0f);
    const int k = int(place);
    return table[k] + (table[k + 1] - table[k]) * (place - float(k));
}

// One by one: clang would join the divisions, with 0 / 0 in the spare lanes.
float divided(float weight, float sum) { return opaque(weight / sum); }

}  // namespace

template <class Fraction> void placePositions(ResizeAxis& axis, int radius, Fraction* fractions) {
    walkPositions(axis, radius, [=](int64_t i, double fraction) { store(fractions + i, Fraction(fraction)); });
}
template void placePositions(ResizeAxis&, int, float*);
template void placePositions(ResizeAxis&, int, double*);

void placeFixedPositions(ResizeAxis& axis, bool inPairs) {
    int16_t* to = axis.weightsQ14;
    walkPositions(axis, 1, [&](int64_t, double fraction) {
        const int16_t second = fixedWeight(fraction * fixedOne);
        if (inPairs) *to++ = int16_t(fixedOne - second);
        *to++ = second;
    });
}

void placeNearestPositions(ResizeAxis& axis) {
    constexpr double towardLower = 1e-10;  // decides for centres between two pixels, as long as doubles can show it
    const double ratio = axis.ratio();
    const int64_t count = axis.dstLen;
    for (int64_t i = 0; i < count; ++i) axis.index[i] = int32_t((double(i) + 0.5) * ratio - towardLower);
}

// Three well-known cubics have polynomials of their own, which differ from the general one in the last bits.
void cubicWeights(const float* fractions, int64_t count, float* weights, float b, float c) {
    if (b == 0 && c == 0.5f) {
        tabulateCubic(
            fractions, count, weights, [](double a) { return (1.5 * a - 2.5) * (a * a) + 1; },
            [](double a) { return ((-0.5 * a + 2.5) * a - 4) * a + 2; });
    } else if (b == 1 && c == 0) {
        tabulateCubic(
            fractions, count, weights, [](double a) { return (0.5 * (a * a) - a) * a + 2.0 / 3; },
            [](double a) { return (-(a * a) / 6 + a) * a + (4.0 / 3 - 2 * a); });
    } else if (b == 0.5f && c == 0.3f) {
        tabulateCubic(
            fractions, count, weights, [](double a) { return (0.95 * a - 1.7) * (a * a) + 0.8333333333333334; },
            [](double a) { return ((-0.38333333333333336 * a + 2.0) * a - 3.4) * a + 1.8666666666666667; });
    } else {
        anyCubicWeights(fractions, count, weights, b, c);
    }
}

void cubicWeights(const float* fractions, int64_t count, int16_t* weights, float b, float c) {
    anyCubicWeights(fractions, count, weights, b, c);
}

void namedCubicWeights(const float* fractions, int64_t count, float* weights, int interpolation) {
    const auto tabulate = [&](auto near, auto far) {
        tabulateCubic(fractions, count, weights, near, far);
    };
    constexpr double sixth = 1.0 / 6;
    if (interpolation == InterCubic) {
        tabulate([](double a) { return (0.5 * a * a - a - 0.5) * a + 1; },
                 [](double a) { return (-sixth * a * a + a - 11.0 / 6) * a + 1; });
    } else if (interpolation == InterBSpline) {
        tabulate([](double a) { return (0.5 * a * a - a) * a + 2.0 / 3; },
                 [](double a) { return (-sixth * a * a + a) * a + (4.0 / 3 - a - a); });
    } else if (interpolation == InterCubicBC) {
        tabulate([](double a) { return (1.5 * a - 2.5) * a * a + 1; },
                 [](double a) { return ((-0.5 * a + 2.5) * a - 4) * a + 2; });
    } else {
        tabulate([](double a) { return (0.95 * a - 1.7) * a * a + 5.0 / 6; },
                 [](double a) { return ((-23.0 / 60 * a + 2) * a - 3.4) * a + 28.0 / 15; });
    }
}

// Compiled for each number of lobes, which takes off a third of the time.
template <int lobes, class Weight> void lanczosWeights(const float* fractions, int64_t count, Weight* weights) {
    constexpr int taps = 2 * lobes;
    for (int64_t i = 0; i < count; ++i) {
        const float first = float(1 - lobes) - load(fractions + i);
        float raw[taps], sum = 0;
#pragma GCC unroll 6
        for (int k = 0; k < taps; ++k) {
            raw[k] = sampledLanczos(std::fabs(first + float(k)), lobes);
            sum += raw[k];
        }
        for (int k = 0; k < taps; ++k) putWeight(weights + i * taps + k, divided(raw[k], sum));
    }
}
template <class Weight> void lanczosWeights(const float* fractions, int64_t count, Weight* weights, int lobes) {
    if (lobes == 2) lanczosWeights<2>(fractions, count, weights);
    else lanczosWeights<3>(fractions, count, weights);
}
template void lanczosWeights(const float*, int64_t, float*, int);
template void lanczosWeights(const float*, int64_t, int16_t*, int);

void packedLanczosWeights(const float* fractions, int64_t count, float* weights) {
    static constexpr int ofEven[] = {1, 2, 3, 0, 5, 4}, ofOdd[] = {0, 1, 3, 4, 5, 2}, ofUnpaired[] = {0, 1, 3, 2, 4, 5};
    for (int64_t i = 0; i < count; ++i) {
        const float first = -2 - load(fractions + i);
        float raw[6], sum = 0;
        for (int k = 0; k < 6; ++k) raw[k] = sampledLanczos(std::fabs(first + float(k)), 3);
        const int* const order = i % 2 ? ofOdd : i + 1 < count ? ofEven : ofUnpaired;
        for (int k = 0; k < 6; ++k) sum += raw[order[k]];
        for (int k = 0; k < 6; ++k) weights[6 * i + k] = divided(raw[k], sum);
    }
}

}  // namespace q6::resize
