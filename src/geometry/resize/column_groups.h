// A faster row pass for one channel of bytes, with the bits of the ordinary one.
//
// Four neighbouring columns fill the lanes, so that nothing is transposed: one load and one shuffle fetch a tap for all
// of them. That takes a plan, with the weights in another order, which lies on the stack and holds a strip of a tile.
//
//     ColumnGroups::forEachStrip(x, taps, [&](int64_t left, TileAxis<float> strip) {
//         const ColumnGroups groups(strip.taps.from(strip.head, taps), strip.interior(), taps);
//         groups.filter(to, row);     // for every row; the columns from groups.columns() on are left to the caller
//     });
#pragma once

#include <algorithm>

#include "geometry/resize/tile.h"
#include "simd/lanes.h"

namespace q6::resize {

class ColumnGroups {
public:
    // Few rows do not earn a plan.
    static bool suit(int64_t taps, int64_t rows) { return taps >= 4 && taps <= mostTaps && rows >= 8; }

    // Cuts the interior at multiples of four columns, so that the same ones are its rest.
    template <class Write> static void forEachStrip(const TileAxis<float>& x, int taps, Write write) {
        const int64_t most = 4 * capacity(taps), strips = std::max<int64_t>(dividedUp(x.interior(), most), 1);
        const int64_t width = roundedUp(dividedUp(x.interior(), strips), 4);
        for (int64_t left = 0, right = x.head + width; left < x.count; left = right, right += width) {
            if (strips == 1 || right >= x.tailStart()) right = x.count;
            write(left, x.part(left, right - left, taps));
        }
    }

    // Takes as many of the columns as it can without reading beyond their taps.
    ColumnGroups(Taps<float> x, int64_t count, int taps);

    int64_t columns() const { return 4 * groups; }
    void filter(float* to, const uint8_t* row) const;

private:
    static constexpr int mostTaps = 14, mostGroups = 128, weightRoom = 1280;
    static int capacity(int taps) { return std::min(mostGroups, weightRoom / taps); }
    template <int count> void filterWith(float* to, const uint8_t* row) const;

    // With Lanczos filters of three lobes at 3:2 and 2:1, two columns move on by a third of the taps. So half of a
    // tap's lanes are those of the tap a third before, half those of the tap a third behind; and the last third of a
    // group's taps are the first of the next.
    static constexpr bool canBeEven(int taps) { return taps == 9 || taps == 12; }
    void findEvenGroups();

    int taps;  // that have weight
    int64_t groups = 0;
    int32_t firstTaps[mostGroups];
    Lanes<int32_t, 4> places[mostGroups];  // shuffles that widen one byte into each lane
    Lanes<float, 4> weights[weightRoom];
    int32_t evenGroups[mostGroups];  // that follow each other from here on
};

}  // namespace q6::resize
