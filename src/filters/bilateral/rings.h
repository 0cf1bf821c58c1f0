// The bilateral means of discs of radius 1 and 2, whose neighbours come in rings of four with one spatial weight.
//
//     filterByRings(images, {piece.width, piece.height}, Rings{2, spatial, true}, ListedWeights<1>{table}, Finish());
//
// The centre weighs 1, and the rings are added to it from the outside in. A ring adds opposite neighbours first, so
// no result changes when rows and columns change places: narrow pieces are walked by columns, which are long.
#pragma once

#include "filters/bilateral/stripe.h"

namespace q6::bilateral {

struct Rings {
    int radius;
    const float* spatial;  // of each ring
    bool weighSums;        // the spatial weight multiplies a ring's sums, not each of its terms
};

// Four neighbours, opposite ones next to each other, and what multiplies their sums.
struct WeighedRing {
    const float *values[4], *weights[4];
    float factor;
};

// sums = before + ring. All planes of values have the pitch of the sums.
template <int channels>
[[gnu::noinline]] void addRing(Sums<float> sums, const float* weightsBefore, const float* valuesBefore,
                               const WeighedRing& given, int64_t count) {
    using Values = Lanes<float, 8>;
    const WeighedRing ring = given;  // no store changes a copy
    const auto sumOf = [&](auto term) KRO_INLINE_LAMBDA {
        return ((term(0) + term(1)) + (term(2) + term(3))) * ring.factor;
    };
    for (int64_t x = 0; x < count; x += Values::size) {
        const Values weights[] = {Values::load(ring.weights[0] + x), Values::load(ring.weights[1] + x),
                                  Values::load(ring.weights[2] + x), Values::load(ring.weights[3] + x)};
        const Values total = sumOf([&](int i) KRO_INLINE_LAMBDA { return weights[i]; });
        (Values::load(weightsBefore + x) + total).store(sums.weights() + x);
#pragma GCC unroll 3
        for (int c = 0; c < channels; ++c) {
            const int64_t at = c * sums.pitch + x;
            const Values weighted =
                sumOf([&](int i) KRO_INLINE_LAMBDA { return Values::load(ring.values[i] + at) * weights[i]; });
            (Values::load(valuesBefore + at) + weighted).store(sums.values(c) + x);
        }
    }
}

// Walks down the piece, or across it with x and y exchanged. Each pair of pixels is weighed once if weights are mutual.
template <class Images, class Weights> class RingWalk {
public:
    RingWalk(const Images& images, Size2DL piece, Rings rings, const Weights& weights, Finish finish)
        : images(images),
          byColumns(piece.width < block<float> && piece.width < piece.height),
          size(byColumns ? Size2DL{piece.height, piece.width} : piece),
          radius(rings.radius),
          ringCount(2 * radius - 1),
          rings(rings),
          weights(weights),
          areMutual(weights.areMutual()),
          finish(finish),
          stripe({.lines = 2 * radius + 1, .sums = 1, .weights = rowsOfWeights(), .margin = 2 * radius}, size.width,
                 1.0f) {
        int taken = 0;
        for (int i = 0; i < 2 * ringCount; ++i) {
            axes[i] = axisOf(i);
            for (int age = 0; age <= axes[i].oldest(); ++age) axes[i].weights[age] = stripe.weights(taken++);
        }
        for (int i = 0; i <= 2 * radius; ++i) lines[i] = stripe.line(i);
    }

    void run() {
        stripe.cover(size.width, [&](int64_t x, int64_t count) { walkDown(x, count); });
    }

private:
    // The neighbours at (dx, dy) and (-dx, -dy). A pixel is the second neighbour of its first one, so its weights are
    // wanted again dy rows later.
    struct Axis {
        int dx, dy;
        float* weights[3] = {};  // the latest first

        int oldest() const { return std::max(dy, 1); }

        // All rows grow older, and the oldest is given out to be the latest.
        float* turn() {
            float* const latest = weights[oldest()];
            weights[2] = weights[1];
            weights[1] = weights[0];
            weights[0] = latest;
            return latest;
        }
    };
    static constexpr int mostAxes = 6;
    static constexpr Axis allAxes[mostAxes] = {{0, 2}, {2, 0}, {1, 1}, {-1, 1}, {0, 1}, {1, 0}};  // two in a ring

    const Axis& axisOf(int i) const { return allAxes[mostAxes - 2 * ringCount + i]; }
    int rowsOfWeights() const {
        int rows = 0;
        for (int i = 0; i < 2 * ringCount; ++i) rows += axisOf(i).oldest() + 1;
        return rows;
    }

    Line<float> lineAt(int dx, int dy) const { return lines[radius + dy].from(radius + dx); }

    void walkDown(int64_t x, int64_t count) {
        for (int64_t y = -2 * radius; y < size.height; ++y) {
            const Line<float> entering = lines[0];
            for (int i = 0; i < 2 * radius; ++i) lines[i] = lines[i + 1];
            lines[2 * radius] = entering;
            if (byColumns) images.readColumn(entering, y + radius, x - radius, count + 2 * radius);
            else images.read(entering, x - radius, y + radius, count + 2 * radius);
            if (y < 0) continue;
            sumUp(y, count);
            if (byColumns) images.writeColumn(stripe.sums(0), finish, y, x, count);
            else images.write(stripe.sums(0), finish, x, y, count);
        }
    }

    void sumUp(int64_t y, int64_t count) {
        const Sums<float> sums = stripe.sums(0);
        for (int i = 0; i < ringCount; ++i) {
            const float spatial = load(rings.spatial + i), ofTerms = rings.weighSums ? 1 : spatial;
            WeighedRing ring;
            ring.factor = rings.weighSums ? spatial : 1;
            weighAlong(axes[2 * i], ofTerms, y, count, ring.values, ring.weights);
            weighAlong(axes[2 * i + 1], ofTerms, y, count, ring.values + 2, ring.weights + 2);
            addRing<Images::channels>(sums, i == 0 ? stripe.centreWeights() : sums.weights(),
                                      i == 0 ? lineAt(0, 0).values : sums.values(0), ring,
                                      roundedUp(count, block<float>));
        }
    }

    // Gives the values and the weights of both neighbours on an axis.
    KRO_INLINE void weighAlong(Axis& axis, float spatial, int64_t y, int64_t count, const float** values,
                               const float** weighed) const {
        const int dx = axis.dx, dy = axis.dy, before = std::max(dx, 0);
        float* const latest = axis.turn();
        weights.weigh(latest, lineAt(-before, 0), lineAt(dx - before, dy), spatial, count + std::abs(dx));
        weighed[0] = latest + before;
        const bool isWeighedAlready = areMutual && y >= dy;
        if (isWeighedAlready) {
            weighed[1] = axis.weights[dy] + before - dx;
        } else {
            weighed[1] = axis.weights[axis.oldest()];
            weights.weigh(axis.weights[axis.oldest()], lineAt(0, 0), lineAt(-dx, -dy), spatial, count);
        }
        values[0] = lineAt(dx, dy).values;
        values[1] = lineAt(-dx, -dy).values;
    }

    const Images& images;
    const bool byColumns;
    const Size2DL size;
    const int radius, ringCount;
    const Rings rings;
    const Weights& weights;
    const bool areMutual;
    const Finish finish;
    Axis axes[mostAxes];
    Line<float> lines[5];  // from the top down
    const Stripe<Images> stripe;
};

// Not inlined: only one stripe may be on the stack.
template <class Images, class Weights>
[[gnu::noinline]] void filterByRings(const Images& images, Size2DL size, Rings rings, const Weights& weights,
                                     Finish finish) {
    RingWalk<Images, Weights>(images, size, rings, weights, finish).run();
}

}  // namespace q6::bilateral
