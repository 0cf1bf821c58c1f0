// The bilateral means of a piece whose surroundings can be read: the kernel of both families.
//
//     Images<uint8_t, 3, 1> images = {{extended.around(piece, strips)}, {dst.from(piece.x, piece.y)}};
//     filterPiece(images, {piece.width, piece.height}, window, ListedWeights<3>{table}, Finish());
//
// Every pixel adds up its window row by row, and each row from left to right. The smallest discs are in rings.h.
#pragma once

#include "filters/bilateral/stripe.h"
#include "filters/bilateral/weights.h"
#include "filters/bilateral/window.h"
#include "frame/rounding.h"

namespace q6::bilateral {

// A piece to be filtered, and what all walks over it do with their stripe.
template <class Images, class Weights> struct Job {
    using W = typename Images::W;
    using Stripe = bilateral::Stripe<Images>;

    const Images& images;
    const Size2DL size;
    const Window<W>& window;
    const Weights& weights;
    const Finish finish;

    // Where the centre is not a neighbour, sums are its value and more; the others begin at 0.
    const W start = window.centre ? neutralZero() : 0;

    const W* weighCentres(const Stripe& stripe, Line<W> centres, W spatial, int64_t count) const {
        if constexpr (requires { &Weights::weighCentres; }) {
            // In whole blocks, so that no lane is left with nothing to divide by.
            if (!window.centre)
                weights.weighCentres(stripe.centreWeights(), centres, spatial, roundedUp(count, block<W>));
        }
        return stripe.centreWeights();
    }
    void add(Sums<W> sums, bool isFirst, Line<W> neighbours, const W* const* weighed, int taps, int64_t count) const {
        addNeighbours<Images::channels>(sums, isFirst ? &start : nullptr, neighbours.values, weighed, taps,
                                        roundedUp(count, block<W>));
    }
};

// Any window: each pixel weighs all its neighbours, a run of them at a time.
template <class Job> class PixelWalk {
    using W = typename Job::W;
    using Stripe = typename Job::Stripe;

public:
    explicit PixelWalk(const Job& job) : job(job), stripe(needs, job.size.width, job.window.centre) {}

    void run() const {
        for (int64_t y = 0; y < job.size.height; ++y)
            stripe.cover(job.size.width, [&](int64_t x, int64_t count) { filter(x, y, count); });
    }

private:
    static constexpr int longestRun = 16;
    static constexpr Needs needs = {.lines = 2, .sums = 1, .weights = longestRun, .margin = longestRun};

    void filter(int64_t x, int64_t y, int64_t count) const {
        job.images.read(stripe.line(0), x, y, count);
        for (int64_t dy = -job.window.radius; dy <= job.window.radius; ++dy) {
            const int64_t reach = job.window.reach(dy);
            for (int64_t dx = -reach; dx <= reach; dx += longestRun) {
                const int taps = int(std::min<int64_t>(longestRun, reach + 1 - dx));
                job.images.read(stripe.line(1), x + dx, y + dy, count + taps - 1);
                addRun(dx, dy, taps, dy == -job.window.radius && dx == -reach, count);
            }
        }
        job.images.write(stripe.sums(0), job.finish, x, y, count);
    }

    void addRun(int64_t dx, int64_t dy, int taps, bool isFirst, int64_t count) const {
        const Line<W> centres = stripe.line(0), neighbours = stripe.line(1);
        W spatial[longestRun];
        const W* weighed[longestRun];
        job.window.weightsFrom(dx, dy, taps, spatial);
        for (int i = 0; i < taps; ++i) {
            const bool isCentre = dx + i == 0 && dy == 0;
            if (!isCentre) job.weights.weigh(stripe.weights(i), centres, neighbours.from(i), spatial[i], count);
            weighed[i] = isCentre ? job.weighCentres(stripe, centres, spatial[i], count) : stripe.weights(i);
        }
        job.add(stripe.sums(0), isFirst, neighbours, weighed, taps, count);
    }

    const Job job;
    const Stripe stripe;
};

// Twice as fast: each pair of pixels is weighed once. A row meets itself and then the rows below it, and both sides of
// a meeting add each other to their sums. So a row has met those above it, from the top down, when its own turn comes.
template <class Job> class PairWalk {
    using W = typename Job::W;
    using Stripe = typename Job::Stripe;

public:
    // Pairs reach out of their stripe, so narrow stripes lose what pairs gain.
    static bool suits(int64_t radius) {
        return radius <= largestRadius && Stripe::widest(needsOf(int(radius))) >= std::max<int64_t>(4 * radius, 16);
    }

    explicit PairWalk(const Job& job)
        : job(job),
          radius(int(job.window.radius)),
          quarter(job.window),
          stripe(needsOf(radius), job.size.width, job.window.centre) {}

    void run() const {
        stripe.cover(job.size.width, [&](int64_t x, int64_t count) { walkDown(x, count); });
    }

private:
    static constexpr int largestRadius = Quarter<W>::largestRadius, mostTaps = 2 * largestRadius + 1;
    static Needs needsOf(int radius) {
        return {.lines = radius + 1, .sums = radius + 1, .weights = 2 * radius + 1, .margin = 2 * radius};
    }

    // Lines and sums are rings: the row dy below the one whose turn it is has this place in them.
    int placeBelow(int place, int dy) const { return place + dy > radius ? place + dy - radius - 1 : place + dy; }
    Line<W> lineAt(int place) const { return stripe.line(place).from(radius); }

    void walkDown(int64_t x, int64_t count) const {
        const auto read = [&](int place, int64_t y) {
            job.images.read(stripe.line(place), x - radius, y, count + 2 * radius);
        };
        for (int place = 0; place < radius; ++place) read(place, place - radius);
        int place = 0;
        for (int64_t y = -radius; y < job.size.height; ++y, place = placeBelow(place, 1)) {
            read(placeBelow(place, radius), y + radius);
            if (y >= 0) meetItself(place, count);
            for (int dy = int(std::max<int64_t>(1, -y)); dy <= radius; ++dy)
                meetBelow(place, dy, y >= 0, y + dy < job.size.height, count);
            if (y >= 0) job.images.write(stripe.sums(place), job.finish, x, y, count);
        }
    }

    // Weighs the pairs of a pixel x above and x + dx below, of which one is in the stripe. Returns the weight of x = 0.
    const W* weighPairs(W* row, const Line<W>& upper, const Line<W>& lower, int dx, int dy, int64_t count) const {
        const int before = std::max(dx, 0), apart = std::abs(dx);
        job.weights.weigh(row, upper.from(-before), lower.from(dx - before), quarter.spatial[dy][apart], count + apart);
        return row + before;
    }

    void meetItself(int place, int64_t count) const {
        const Line<W> line = lineAt(place);
        const W* weighed[mostTaps];
        weighed[radius] = job.weighCentres(stripe, line, quarter.spatial[0][0], count);
        for (int dx = 1; dx <= radius; ++dx) {
            weighed[radius + dx] = weighPairs(stripe.weights(dx), line, line, dx, 0, count);
            weighed[radius - dx] = weighed[radius + dx] - dx;
        }
        job.add(stripe.sums(place), radius == 0, line.from(-radius), weighed, 2 * radius + 1, count);
    }

    void meetBelow(int place, int dy, bool upperIsWanted, bool lowerIsWanted, int64_t count) const {
        const int reach = quarter.reaches[dy], taps = 2 * reach + 1, below = placeBelow(place, dy);
        const Line<W> upper = lineAt(place), lower = lineAt(below);
        const W *forUpper[mostTaps], *forLower[mostTaps];
        for (int dx = -reach; dx <= reach; ++dx) {
            forUpper[reach + dx] = weighPairs(stripe.weights(reach + dx), upper, lower, dx, dy, count);
            forLower[reach - dx] = forUpper[reach + dx] - dx;
        }
        if (upperIsWanted) job.add(stripe.sums(place), false, lower.from(-reach), forUpper, taps, count);
        if (lowerIsWanted) job.add(stripe.sums(below), dy == radius, upper.from(-reach), forLower, taps, count);
    }

    const Job job;
    const int radius;
    const Quarter<W> quarter;
    const Stripe stripe;
};

// Narrow pieces, such as the bands beside borders, would leave most lanes idle: here the lines are their columns.
template <class Job> class ColumnWalk {
    using W = typename Job::W;
    using Stripe = typename Job::Stripe;

public:
    static bool suits(int64_t radius, Size2DL size) {
        const bool isNarrow = size.width <= block<W> / 2 && 2 * size.width <= size.height;
        return isNarrow && radius <= Quarter<W>::largestRadius && Stripe::widest(needsOf(int(radius))) > 0;
    }

    explicit ColumnWalk(const Job& job)
        : job(job),
          radius(int(job.window.radius)),
          quarter(job.window),
          stripe(needsOf(radius), job.size.height, job.window.centre) {}

    void run() const {
        stripe.cover(job.size.height, [&](int64_t y, int64_t count) { walkAcross(y, count); });
    }

private:
    static Needs needsOf(int radius) {
        return {.lines = 2 * radius + 1, .sums = 1, .weights = 1, .margin = 2 * radius};
    }

    // The lines are a ring that begins with the first column that a window sees.
    Line<W> lineOf(int x) const { return stripe.line((x + radius) % (2 * radius + 1)); }

    void walkAcross(int64_t y, int64_t count) const {
        for (int x = -2 * radius; x < job.size.width; ++x) {
            job.images.readColumn(lineOf(x + radius), x + radius, y - radius, count + 2 * radius);
            if (x < 0) continue;
            sumUp(x, count);
            job.images.writeColumn(stripe.sums(0), job.finish, x, y, count);
        }
    }

    void sumUp(int x, int64_t count) const {
        const Line<W> centres = lineOf(x).from(radius);
        for (int dy = -radius; dy <= radius; ++dy)
            for (int reach = quarter.reaches[std::abs(dy)], dx = -reach; dx <= reach; ++dx) {
                const Line<W> neighbours = lineOf(x + dx).from(radius + dy);
                const W spatial = quarter.spatial[std::abs(dy)][std::abs(dx)];
                const W* weighed = stripe.weights(0);
                if (dx == 0 && dy == 0) weighed = job.weighCentres(stripe, centres, spatial, count);
                else job.weights.weigh(stripe.weights(0), centres, neighbours, spatial, count);
                job.add(stripe.sums(0), dy == -radius && dx == -reach, neighbours, &weighed, 1, count);
            }
    }

    const Job job;
    const int radius;
    const Quarter<W> quarter;
    const Stripe stripe;
};

// Not inlined: only one stripe may be on the stack.
template <template <class> class Walk, class Job> [[gnu::noinline]] void walkBy(const Job& job) {
    Walk<Job>(job).run();
}

template <class Images, class Weights>
void filterPiece(const Images& images, Size2DL size, const Window<typename Images::W>& window, const Weights& weights,
                 Finish finish) {
    using ThisJob = Job<Images, Weights>;
    const ThisJob job = {images, size, window, weights, finish};
    if (ColumnWalk<ThisJob>::suits(window.radius, size)) walkBy<ColumnWalk>(job);
    else if (weights.areMutual() && PairWalk<ThisJob>::suits(window.radius)) walkBy<PairWalk>(job);
    else walkBy<PixelWalk>(job);
}

}  // namespace q6::bilateral
