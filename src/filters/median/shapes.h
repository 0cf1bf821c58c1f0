// The networks of small masks. Each gives the medians of a few windows that lie one below the other; its inputs are the
// pixels that these windows cover, row by row.
#pragma once

#include "filters/median/network.h"

namespace q6::median {

// Four windows of a rectangular mask. Each row is sorted once, and rows that several windows have in common are merged
// once: first those of all four, then those of each pair.
class StackedWindows {
public:
    static constexpr int count = 4, mostRows = 84;

    // The mask has at least three rows. Its centre counts `weight` times, an odd number.
    constexpr StackedWindows(int width, int height, bool rowsComeSorted, int weight = 1)
        : width(width),
          height(height),
          rowsComeSorted(rowsComeSorted),
          middle{width * height, weight / 2},
          network(width * (height + count - 1)) {
        finish(0, count, rows(count - 1, height));
    }
    constexpr Network pruned() const { return network.pruned(); }

private:
    // `common` holds the rows that `windows` windows from `first` on all cover.
    constexpr void finish(int first, int windows, const Candidates& common) {
        if (windows == 1) return network.give(weighted(first, common.sorted));
        const int half = windows / 2;
        finish(first, half, network.merged(common, rows(first + half - 1, first + windows - 1), middle));
        finish(first + half, half, network.merged(common, rows(first + height, first + height + half), middle));
    }

    // Every two further copies of the centre move the median one rank towards it.
    constexpr Wire weighted(int window, const Wires& ranks) {
        if (ranks.count == 1) return ranks.at[0];
        const Wire centre = Wire((window + height / 2) * width + width / 2);
        return network.clamped(centre, ranks.at[0], ranks.at[ranks.count - 1]);
    }

    constexpr Candidates rows(int first, int end) {
        if (end == first) return {};
        if (end == first + 1) return {row(first)};
        const int half = (first + end) / 2;
        const Candidates upper = rows(first, half);
        return network.merged(upper, rows(half, end), middle);
    }

    constexpr Wires row(int y) {
        const Wires taps = Wires::range(y * width, width);
        if (sortedRows[y].count == 0) sortedRows[y] = rowsComeSorted ? taps : network.sorted(taps);
        return sortedRows[y];
    }

    int width, height;
    bool rowsComeSorted;
    Middle middle;
    Network network;
    Wires sortedRows[mostRows];
};

// Two windows of the middle row and the middle column of a mask, which have too little in common to share any work.
constexpr Network crossesOf(int width, int height) {
    Network network(width * (height + 1));
    for (int window = 0; window < 2; ++window) {
        Wires taps = Wires::range((window + height / 2) * width, width);
        for (int y = 0; y < height; ++y)
            if (y != height / 2) taps.add(Wire((window + y) * width + width / 2));
        network.give(network.median(taps));
    }
    return network.pruned();
}

constexpr Network sortOf(int count) {
    Network network(count);
    network.results = network.sorted(Wires::range(0, count));
    return network;
}

template <int width, int height> inline constexpr Network crosses = crossesOf(width, height);
template <int width, int height, int weight = 1>
inline constexpr Network rectangles = StackedWindows(width, height, false, weight).pruned();

// A rectangle in two stages, between which sorted rows can be kept.
template <int width> inline constexpr Network rowSort = sortOf(width);
template <int width, int height> inline constexpr Network ofSortedRows = StackedWindows(width, height, true).pruned();

}  // namespace q6::median
