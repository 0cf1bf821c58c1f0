// Single pixels of a shifted image, averaged in doubles straight from the source, whose edges are repeated.
#pragma once

#include <algorithm>
#include <cmath>

#include "geometry/resize/record.h"

namespace q6::resize {

// The source pixels that one destination position covers, along one axis.
class Footprint {
public:
    Footprint(const ResizeAxis& axis, double shift, int64_t position) : length(axis.srcLen) {
        const double start = (double(position) - shift) * axis.ratio(), end = start + axis.ratio();
        first = int64_t(std::floor(start + tolerance));
        last = int64_t(std::floor(end - tolerance));
        firstWeight = double(first + 1) - start;
        lastWeight = end - double(last);
    }

    bool missesSource() const { return last < 0 || first >= length; }
    int64_t count() const { return last - first + 1; }
    int64_t pixel(int64_t k) const { return std::clamp<int64_t>(first + k, 0, length - 1); }
    double weight(int64_t k) const { return k == 0 ? firstWeight : first + k == last ? lastWeight : 1; }

private:
    int64_t length, first, last;
    double firstWeight, lastWeight;
};

struct WeightedSum {
    double sum = 0, weight = 0;

    WeightedSum operator+(WeightedSum other) const { return {sum + other.sum, weight + other.weight}; }
    void operator+=(WeightedSum other) { *this = *this + other; }
};

// One channel under a footprint. Results are truncated, so the order of the additions shows.
template <class T> struct Samples {
    Rows<const T> src;
    int channels;
    const Footprint &x, &y;

    WeightedSum at(int64_t i, int64_t j) const {
        const double value = load(src.at(x.pixel(i) * channels, y.pixel(j)));
        return {value * y.weight(j) * x.weight(i), y.weight(j) * x.weight(i)};
    }
    void addRow(WeightedSum& total, int64_t j, int64_t from = 0) const {
        for (int64_t i = from; i < x.count(); ++i) total += at(i, j);
    }

    // Even and odd rows have sums of their own; a row that is left over comes last.
    WeightedSum inPairsOfRows() const {
        WeightedSum halves[2];
        const int64_t paired = y.count() / 2 * 2;
        for (int64_t j = 0; j < paired; ++j) addRow(halves[j % 2], j);
        WeightedSum total = halves[0] + halves[1];
        if (paired < y.count()) addRow(total, paired);
        return total;
    }

    // Row by row, with 1, 2 or 4 sums that take the columns by turns; columns that are left over come last.
    WeightedSum inLanes(int lanes) const {
        WeightedSum total;
        const int64_t grouped = x.count() / lanes * lanes;
        for (int64_t j = 0; j < y.count(); ++j) {
            WeightedSum lane[4] = {total};
            for (int64_t i = 0; i < grouped; ++i) lane[i & (lanes - 1)] += at(i, j);
            total = (lane[0] + lane[2]) + (lane[1] + lane[3]);
            addRow(total, j, grouped);
        }
        return total;
    }
};

}  // namespace q6::resize
