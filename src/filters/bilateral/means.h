// The bilateral means of a piece whose surroundings can be read: the kernel of both families.
//
//     Images<uint8_t, 3, 1> images = {{extended.around(piece, strips)}, {dst.from(piece.x, piece.y)}};
//     filterPiece(images, {piece.width, piece.height}, window, ListedWeights<3>{table}, Finish());
//
// Every pixel adds up its window row by row, and each row from left to right. The piece is walked down in stripes that
// are narrow enough for all their lines to stay on the stack and in the first cache.
#pragma once

#include "filters/bilateral/weights.h"
#include "filters/bilateral/window.h"
#include "frame/rounding.h"

namespace q6::bilateral {

// The rows that a walk keeps, and by how many pixels they are longer than its stripe is wide.
struct Needs {
    int lines, sums, weights, margin;
};

// These rows in some room, for stripes as wide as it allows.
template <class Images> class Stripe {
public:
    using W = typename Images::W;
    static constexpr int channels = Images::channels;
    // Three planes come with three extended images, which take stack as well.
    static constexpr int roomBytes = std::extent_v<decltype(Images::src)> == 1 ? 28 * 1024 : 14 * 1024;

    // 0 or less if there is no room.
    static int64_t widest(Needs needs) {
        return std::min(roomBytes / bytesPerColumn(needs) / 16 * 16, longestLine) - paddingOf(needs);
    }

    Stripe(Needs needs, int64_t pieceWidth, const Window<W>& window)
        : width(std::min(widest(needs), roundedUp(pieceWidth, 16))), pitch(width + paddingOf(needs)) {
        Cursor parts(room, roomBytes);
        values = parts.take<W>(needs.lines * channels * pitch);
        allSums = parts.take<W>(needs.sums * (1 + channels) * pitch);
        allWeights = parts.take<W>(needs.weights * pitch);
        centres = parts.take<W>(pitch);
        levels = parts.take<uint8_t>(Images::hasLevels ? needs.lines * channels * pitch : 0);
        __builtin_memset(room, 0, size_t(parts.used().value()));  // the padding is computed with
        if (window.centre) std::fill_n(centres, pitch, *window.centre);
    }

    Line<W> line(int i) const {
        const int64_t first = i * channels * pitch;
        return {values + first, Images::hasLevels ? levels + first : (uint8_t*)values, pitch};
    }
    Sums<W> sums(int i) const { return {allSums + i * (1 + channels) * pitch, pitch}; }
    W* weights(int i) const { return allWeights + i * pitch; }
    W* centreWeights() const { return centres; }

    const int64_t width;

private:
    static int paddingOf(Needs needs) { return roundedUp(needs.margin + 15, 16); }
    static int64_t bytesPerColumn(Needs needs) {
        const int rows = needs.lines * channels + needs.sums * (1 + channels) + needs.weights + 1;
        return rows * int64_t(sizeof(W)) + (Images::hasLevels ? needs.lines * channels : 0);
    }

    const int64_t pitch;
    W *values, *allSums, *allWeights, *centres;
    uint8_t* levels;
    alignas(64) uint8_t room[roomBytes];
};

// What both walks do with a stripe.
template <class Images, class Weights> struct Walk {
    using W = typename Images::W;

    const Images& images;
    const Size2DL size;
    const Window<W>& window;
    const Weights& weights;
    const Finish finish;

    // Where the centre is not a neighbour, sums are its value and more; the others begin at 0.
    const W start = window.centre ? neutralZero() : 0;

    const W* weighCentres(const Stripe<Images>& stripe, Line<W> centres, W spatial, int64_t count) const {
        // In whole blocks, so that no lane is left with nothing to divide by.
        if (!window.centre)
            weights.weigh(stripe.centreWeights(), centres, centres, spatial, roundedUp(count, block<W>));
        return stripe.centreWeights();
    }
    void add(Sums<W> sums, bool isFirst, Line<W> neighbours, const W* const* weighed, int taps, int64_t count) const {
        addNeighbours<Images::channels>(sums, isFirst ? &start : nullptr, neighbours.values, weighed, taps,
                                        roundedUp(count, block<W>));
    }
};

// Any window: each pixel weighs all its neighbours, a run of them at a time.
template <class Images, class Weights> class PixelWalk : Walk<Images, Weights> {
    using Base = Walk<Images, Weights>;
    using Base::add, Base::finish, Base::images, Base::size, Base::weighCentres, Base::weights, Base::window;
    using W = typename Images::W;

public:
    explicit PixelWalk(const Base& walk) : Base(walk), stripe({2, 1, longestRun, longestRun}, size.width, window) {}

    void run() const {
        for (int64_t y = 0; y < size.height; ++y)
            for (int64_t x = 0; x < size.width; x += stripe.width) filter(x, y, std::min(stripe.width, size.width - x));
    }

private:
    static constexpr int longestRun = 16;

    void filter(int64_t x, int64_t y, int64_t count) const {
        images.read(stripe.line(0), x, y, count);
        for (int64_t dy = -window.radius; dy <= window.radius; ++dy) {
            const int64_t reach = window.reach(dy);
            for (int64_t dx = -reach; dx <= reach; dx += longestRun) {
                const int taps = int(std::min<int64_t>(longestRun, reach + 1 - dx));
                images.read(stripe.line(1), x + dx, y + dy, count + taps - 1);
                addRun(dx, dy, taps, dy == -window.radius && dx == -reach, count);
            }
        }
        images.write(stripe.sums(0), finish, x, y, count);
    }

    void addRun(int64_t dx, int64_t dy, int taps, bool isFirst, int64_t count) const {
        const Line<W> centres = stripe.line(0), neighbours = stripe.line(1);
        W spatial[longestRun];
        const W* weighed[longestRun];
        window.weightsFrom(dx, dy, taps, spatial);
        for (int i = 0; i < taps; ++i) {
            const bool isCentre = dx + i == 0 && dy == 0;
            if (!isCentre) weights.weigh(stripe.weights(i), centres, neighbours.from(i), spatial[i], count);
            weighed[i] = isCentre ? weighCentres(stripe, centres, spatial[i], count) : stripe.weights(i);
        }
        add(stripe.sums(0), isFirst, neighbours, weighed, taps, count);
    }

    const Stripe<Images> stripe;
};

// Twice as fast: each pair of pixels is weighed once. A row meets itself and then the rows below it, and both sides of
// a meeting add each other to their sums. So a row has met those above it, from the top down, when its own turn comes.
template <class Images, class Weights> class PairWalk : Walk<Images, Weights> {
    using Base = Walk<Images, Weights>;
    using Base::add, Base::finish, Base::images, Base::size, Base::weighCentres, Base::weights, Base::window;
    using W = typename Images::W;

public:
    // Pairs reach out of their stripe, so narrow stripes lose what pairs gain.
    static bool suits(int64_t radius) {
        return radius <= largestRadius &&
               Stripe<Images>::widest(needsOf(int(radius))) >= std::max<int64_t>(4 * radius, 16);
    }

    explicit PairWalk(const Base& walk)
        : Base(walk), radius(int(window.radius)), stripe(needsOf(radius), size.width, window) {
        for (int dy = 0; dy <= radius; ++dy) {
            reaches[dy] = int(window.reach(dy));
            window.weightsFrom(0, dy, reaches[dy] + 1, spatial[dy]);
        }
    }

    void run() const {
        for (int64_t x = 0; x < size.width; x += stripe.width) walkDown(x, std::min(stripe.width, size.width - x));
    }

private:
    static constexpr int largestRadius = 15, mostTaps = 2 * largestRadius + 1;
    static Needs needsOf(int radius) { return {radius + 1, radius + 1, 2 * radius + 1, 2 * radius}; }

    // Lines and sums are rings: the row dy below the one whose turn it is has this place in them.
    int placeBelow(int place, int dy) const { return place + dy > radius ? place + dy - radius - 1 : place + dy; }
    Line<W> lineAt(int place) const { return stripe.line(place).from(radius); }

    void walkDown(int64_t x, int64_t count) const {
        const auto read = [&](int place, int64_t y) {
            images.read(stripe.line(place), x - radius, y, count + 2 * radius);
        };
        for (int place = 0; place < radius; ++place) read(place, place - radius);
        int place = 0;
        for (int64_t y = -radius; y < size.height; ++y, place = placeBelow(place, 1)) {
            read(placeBelow(place, radius), y + radius);
            if (y >= 0) meetItself(place, count);
            for (int dy = int(std::max<int64_t>(1, -y)); dy <= radius; ++dy)
                meetBelow(place, dy, y >= 0, y + dy < size.height, count);
            if (y >= 0) images.write(stripe.sums(place), finish, x, y, count);
        }
    }

    // Weighs the pairs of a pixel x above and x + dx below, of which one is in the stripe. Returns the weight of x = 0.
    const W* weighPairs(W* row, Line<W> upper, Line<W> lower, int dx, int dy, int64_t count) const {
        const int before = std::max(dx, 0), apart = std::abs(dx);
        weights.weigh(row, upper.from(-before), lower.from(dx - before), spatial[dy][apart], count + apart);
        return row + before;
    }

    void meetItself(int place, int64_t count) const {
        const Line<W> line = lineAt(place);
        const W* weighed[mostTaps];
        weighed[radius] = weighCentres(stripe, line, spatial[0][0], count);
        for (int dx = 1; dx <= radius; ++dx) {
            weighed[radius + dx] = weighPairs(stripe.weights(dx), line, line, dx, 0, count);
            weighed[radius - dx] = weighed[radius + dx] - dx;
        }
        add(stripe.sums(place), radius == 0, line.from(-radius), weighed, 2 * radius + 1, count);
    }

    void meetBelow(int place, int dy, bool upperIsWanted, bool lowerIsWanted, int64_t count) const {
        const int reach = reaches[dy], taps = 2 * reach + 1, below = placeBelow(place, dy);
        const Line<W> upper = lineAt(place), lower = lineAt(below);
        const W *forUpper[mostTaps], *forLower[mostTaps];
        for (int dx = -reach; dx <= reach; ++dx) {
            forUpper[reach + dx] = weighPairs(stripe.weights(reach + dx), upper, lower, dx, dy, count);
            forLower[reach - dx] = forUpper[reach + dx] - dx;
        }
        if (upperIsWanted) add(stripe.sums(place), false, lower.from(-reach), forUpper, taps, count);
        if (lowerIsWanted) add(stripe.sums(below), dy == radius, upper.from(-reach), forLower, taps, count);
    }

    const int radius;
    int reaches[largestRadius + 1];
    W spatial[largestRadius + 1][largestRadius + 1];  // of the lower right quarter
    const Stripe<Images> stripe;
};

// Not inlined: only one stripe may be on the stack.
template <class Way, class Images, class Weights> [[gnu::noinline]] void walkBy(const Walk<Images, Weights>& walk) {
    Way(walk).run();
}

template <class Images, class Weights>
void filterPiece(const Images& images, Size2DL size, const Window<typename Images::W>& window, const Weights& weights,
                 Finish finish) {
    const Walk<Images, Weights> walk = {images, size, window, weights, finish};
    if (weights.areMutual() && PairWalk<Images, Weights>::suits(window.radius)) walkBy<PairWalk<Images, Weights>>(walk);
    else walkBy<PixelWalk<Images, Weights>>(walk);
}

}  // namespace q6::bilateral
