#include "geometry/warp/perspective/row_points.h"

namespace q6::warp {
namespace {

using Two = Lanes<double, 2>;

constexpr int spare = 3;  // generators are asked for whole fours

// A numerator or the denominator at four neighbouring columns.
struct RunningSums {
    Two front, back;
    Two twoSteps, fourSteps;

    KRO_INLINE RunningSums(double first, double second, double step) : twoSteps(step + step) {
        const double both[] = {first, second};
        front = Two::load(both);
        back = front + twoSteps;
        fourSteps = twoSteps + twoSteps;
    }
    KRO_INLINE RunningSums(double first, double step) : RunningSums(first, first + step, step) {}

    KRO_INLINE void advanceByFour() {
        front = front + fourSteps;
        back = back + fourSteps;
    }
    KRO_INLINE void advanceFrontByTwo() { front = front + twoSteps; }
};

// Writes the positions of consecutive columns.
template <bool addsHalf> struct Projection {
    RunningSums x, y, denominator;
    StoredPoints to;

    KRO_INLINE void write(Two numeratorsX, Two numeratorsY, Two reciprocals) {
        const Two columns = numeratorsX * reciprocals, rows = numeratorsY * reciprocals;
        (addsHalf ? columns + 0.5 : columns).store(to.x);
        (addsHalf ? rows + 0.5 : rows).store(to.y);
        to = {to.x + 2, to.y + 2};
    }
    KRO_INLINE void writeFour(Two frontReciprocals, Two backReciprocals) {
        write(x.front, y.front, frontReciprocals);
        write(x.back, y.back, backReciprocals);
        x.advanceByFour();
        y.advanceByFour();
        denominator.advanceByFour();
    }
    KRO_INLINE void writeTwo() {
        write(x.front, y.front, 1.0 / denominator.front);
        x.advanceFrontByTwo();
        y.advanceFrontByTwo();
        denominator.advanceFrontByTwo();
    }
    // The column after the last may lie on the horizon, so it is not divided by.
    KRO_INLINE void writeLast() { write(x.front.get(0), y.front.get(0), 1 / denominator.front.get(0)); }
};

template <bool addsHalf>
void projectRow(const Perspective& map, const PerspectiveRowPoints::Seeds& seeds, Span columns, StoredPoints to) {
    const double first = columns.first, stepX = map.c[0][0], stepY = map.c[1][0], step = map.c[2][0];
    Projection<addsHalf> row = {{seeds.x + first * stepX, stepX},
                                {seeds.y + first * stepY, stepY},
                                {seeds.denominators[0] + first * step, seeds.denominators[1] + first * step, step},
                                to};
    int left = columns.count();
    if (left > 4) {
        row.writeFour(1.0 / row.denominator.front, 1.0 / row.denominator.back);
        left -= 4;
    }
    for (; left > 4; left -= 4) {
        const Two shared = 1.0 / (row.denominator.front * row.denominator.back);
        row.writeFour(row.denominator.back * shared, row.denominator.front * shared);
    }
    for (; left >= 2; left -= 2) row.writeTwo();
    if (left) row.writeLast();
}

}  // namespace

PerspectiveRowPoints::PerspectiveRowPoints(const Perspective& backward, int firstRow, bool addsHalf, int width,
                                           uint8_t* buffer)
    : backward(backward), addsHalf(addsHalf) {
    const auto atColumnZero = [&](int row) {
        return backward.c[row][2] + backward.c[row][1] * firstRow;
    };
    seeds = {atColumnZero(0), atColumnZero(1), {atColumnZero(2), atColumnZero(2) + backward.c[2][0]}};
    Cursor block(buffer);
    const ByteCount length = ByteCount(width) + spare;
    stored = {block.take<double>(length, 32), block.take<double>(length, 32)};
    placeLength = 2 * (stored.y - stored.x);
}

void PerspectiveRowPoints::project(Span columns, int place) {
    firstColumns[place] = columns.first;
    const StoredPoints to = from(columns.first, place);
    if (addsHalf) projectRow<true>(backward, seeds, columns, to);
    else projectRow<false>(backward, seeds, columns, to);
    for (double* const axis : {to.x, to.y}) std::fill_n(axis + columns.count(), spare, 0.0);
}

void PerspectiveRowPoints::nextRow() {
    seeds.x += backward.c[0][1];
    seeds.y += backward.c[1][1];
    for (double& denominator : seeds.denominators) denominator += backward.c[2][1];
}

}  // namespace q6::warp
