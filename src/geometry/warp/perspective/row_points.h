// The source positions of a perspective warp, one destination row at a time, in the caller's work buffer.
//
//     PerspectiveRowPoints points(backward, firstRow, isNearest, width, buffer);
//     points.project(columns);
//     sample(sampler, points.from(run.first), to, run.count());      // any run within those columns
//     points.nextRow();
//
// Numerators and denominators are running sums, down the rows and along them, and columns share their divisions.
// Results show this: a position depends on the first row, and on the first and the last of the columns.
#pragma once

#include "geometry/warp/blocks.h"
#include "geometry/warp/spans.h"

namespace q6::warp {

// A generator of positions that have been computed.
struct StoredPoints {
    double *x, *y;

    KRO_INLINE FourPoints next() {
        const FourPoints points = {Lanes<double, 4>::load(x), Lanes<double, 4>::load(y)};
        x += 4;
        y += 4;
        return points;
    }
};

// Near the horizon, coordinates can be NaN or more than an int holds. This generator puts them before the source.
struct WithoutOverflows {
    StoredPoints stored;

    KRO_INLINE FourPoints next() {
        const auto dropped = [](Lanes<double, 4> coordinates) KRO_INLINE_LAMBDA {
            return select(coordinates < 0x1p31, coordinates, Lanes<double, 4>(-1));
        };
        const FourPoints points = stored.next();
        return {dropped(points.x), dropped(points.y)};
    }
};

class PerspectiveRowPoints {
public:
    // For rows of up to `width` columns. With `addsHalf`, truncating a position gives its nearest pixel.
    PerspectiveRowPoints(const Perspective& backward, int firstRow, bool addsHalf, int width, uint8_t* buffer);

    // At least one column. Of rows wider than blockPixels, the buffer has places for rowsTogether.
    void project(Span columns, int place = 0);
    void nextRow();
    StoredPoints from(int column, int place = 0) const {
        const int64_t i = place * placeLength + (column - firstColumns[place]);
        return {stored.x + i, stored.y + i};
    }

    // What is summed, at column 0 of the row.
    struct Seeds {
        double x, y;
        double denominators[2];  // also of column 1
    };

private:
    const Perspective backward;
    const bool addsHalf;
    Seeds seeds;
    StoredPoints stored;
    int64_t placeLength;
    int firstColumns[rowsTogether];
};

}  // namespace q6::warp
