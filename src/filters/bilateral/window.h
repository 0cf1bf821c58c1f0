// Which neighbours take part in a bilateral mean, and what their distance from the centre makes them weigh.
#pragma once

#include <algorithm>
#include <cstdlib>
#include <optional>

#include "frame/image.h"
#include "kernels/row/one_value.h"

namespace q6::bilateral {

// The shape of a window, and how a record lists its weights.
enum class Listing {
    square,      // row by row
    disc,        // row by row
    quarterDisc  // half an axis, then the rows of one quarter; all from the outside in
};

// How far the row dy of a disc reaches to either side.
inline int64_t reachInDisc(int64_t radius, int64_t dy) {
    const int64_t square = radius * radius - dy * dy;
    const int64_t root = int64_t(krosSqrtOne(double(square)));
    return root * root > square ? root - 1 : root;
}

template <class W> struct Window {
    Listing listing;
    int64_t radius;
    const W* listed;
    std::optional<W> centre;  // its whole weight, unless it is weighed like its neighbours

    Size2DL mask() const { return {2 * radius + 1, 2 * radius + 1}; }
    int64_t reach(int64_t dy) const { return listing == Listing::square ? radius : reachInDisc(radius, dy); }

    // The weights of `count` neighbours from (dx, dy) to the right. A quarter disc leaves the centre out: it gets 1.
    void weightsFrom(int64_t dx, int64_t dy, int count, W* weights) const {
        const W* const row = startOfRow(dy);
        const int64_t sideways = reach(dy);
        for (int i = 0; i < count; ++i, ++dx) {
            if (isOneOf(listing, Listing::square, Listing::disc)) weights[i] = load(row + sideways + dx);
            else if (dx == 0 && dy == 0) weights[i] = 1;
            else if (dx == 0 || dy == 0) weights[i] = load(listed + radius - std::abs(dx + dy));
            else weights[i] = load(row + sideways - std::abs(dx));
        }
    }

private:
    const W* startOfRow(int64_t dy) const {
        int64_t before = 0;
        if (listing == Listing::square) {
            before = (dy + radius) * mask().width;
        } else if (listing == Listing::disc) {
            for (int64_t row = -radius; row < dy; ++row) before += 2 * reach(row) + 1;
        } else if (listing == Listing::quarterDisc) {
            before = radius;
            for (int64_t row = radius - 1; row > std::abs(dy); --row) before += reach(row);
        }
        return listed + before;
    }
};

// The lower right quarter of a window that is not too large, at hand for every row. The others are its mirror images.
template <class W> struct Quarter {
    static constexpr int largestRadius = 15;
    int reaches[largestRadius + 1];
    W spatial[largestRadius + 1][largestRadius + 1];

    explicit Quarter(const Window<W>& window) {
        for (int dy = 0; dy <= window.radius; ++dy) {
            reaches[dy] = int(window.reach(dy));
            window.weightsFrom(0, dy, reaches[dy] + 1, spatial[dy]);
        }
    }
};

}  // namespace q6::bilateral
