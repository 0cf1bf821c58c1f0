// The two kinds of window. Each has the weights of a row, and those of the round window of a region.
#pragma once

#include "kernels/row/vector_math/polynomial.h"
#include "kernels/row/window.h"

namespace q6::windows {

using Weights = Lanes<float, 8>;

// Distances from the region's middle, on a scale on which the ellipse that fits the region has the radius `a`.
struct Distances {
    Weights radius;
    Mask<float, 8> isInside;
    float a;
};

struct Bartlett {
    static constexpr auto multiplyRow = krosWinBartlett;
    static constexpr double span = 2;  // of the weight's argument, from edge to edge

    // k is the span over the width.
    KRO_INLINE static Weights weightsAt(Distances at, float k) {
        return (1.0f - at.radius * k) & bitsAs<float>(at.isInside);
    }
};

struct Hamming {
    static constexpr auto multiplyRow = krosWinHamming;
    static constexpr double span = 6.283185307179586;

    KRO_INLINE static Weights weightsAt(Distances at, float k) {
        const Weights angle = ((at.a - at.radius) * k) & bitsAs<float>(at.isInside);
        return 0.54f - cosine(angle) * 0.46f;
    }

private:
    // Angles go from 0 to pi. The cosine is the sine of the distance to its nearest zero.
    KRO_INLINE static Weights cosine(Weights angle) {
        constexpr float partsOfPi[] = {3.140625f, 9.67502594e-4f, 1.50990672e-7f, 5.11590770e-12f, 1.07806051e-14f};
        const Weights halfTurns = angle * 0.318309873f;
        const Weights zero = roundWhole<_MM_FROUND_TO_ZERO>(halfTurns) + 0.5f;
        const auto sign = truncateToInt(roundWhole<_MM_FROUND_TO_NEAREST_INT>(halfTurns)) << 31;
        Weights d = angle;
        for (const float part : partsOfPi) d = d - zero * part;
        d = absolute(d);
        const Weights z = d * d;
        const Weights p = vectorMath::polynomial(z, -0.166666657f, 8.33321549e-3f, -1.98206646e-4f, 2.63003380e-6f);
        return (p * (z * d) + d) ^ bitsAs<float>(sign);
    }
};

// The round window's weights in its upper left quarter.
template <class Window> class Quarter {
public:
    explicit Quarter(Size2D size)
        : a(float(size.width) / 2), b(float(size.height) / 2), k(float(Window::span / size.width)) {}

    // Writes the weights of `count` pixels from (x, y) on, and then up to a whole step.
    void compute(float* __restrict weights, int x, int y, int count) const {
        const float dy = b - float(y), dy2 = dy * dy;
        const float stretchedDy2 = dy2 * ((a / b) * (a / b));
        const float perA2 = 1 / (a * a), relativeDy2 = dy2 * (1 / (b * b));
        auto columns = runningSums<1>(Lanes<int32_t, Weights::size>(1)) + (x - 1);
        for (int i = 0; i < count; i += Weights::size) {
            const Weights dx = a - toFloat(columns), dx2 = dx * dx;
            const Distances at = {squareRoot(dx2 + stretchedDy2), dx2 * perA2 + relativeDy2 < 1.0f, a};
            Window::weightsAt(at, k).store(weights + i);
            columns = columns + Weights::size;
        }
    }

private:
    const float a, b, k;
};

}  // namespace q6::windows
