// In which interval between levels float samples lie: the first k with level k <= sample < level k + 1.
//
//     IntervalSearch<512> search;
//     search.prepare(levels, samplesToCome);
//     search.forEachStep(samples, count, [&](int i, Intervals found) { ... });
#pragma once

#include <algorithm>

#include "frame/rounding.h"
#include "kernels/row/levels.h"
#include "simd/barriers.h"
#include "simd/gather.h"
#include "simd/lanes.h"
#include "simd/ranges.h"

namespace q6::intervals {

using Samples = Lanes<float, 16>;
using Intervals = Lanes<int32_t, 16>;  // -1 for samples that lie in none

inline constexpr int chunk = 256;  // samples that are searched together

// table[k[0]] to table[k[3]].
template <class T> KRO_INLINE Lanes<T, 4> entriesAt(const T* table, const int32_t* k) {
    return gathered<Lanes<T, 4>>([&](int i) KRO_INLINE_LAMBDA { return load(table + k[i]); });
}

// The span of sorted levels in equal cells. Where a cell holds one level, a comparison with it places a sample.
template <int mostCells> class Grid {
public:
    // Returns how many levels a cell holds at most, or all if that is more than `bearable`.
    int build(const Levels<float> levels, int cells, int bearable) {
        const QuietScope quiet;
        first = levels.first();
        last = levels.last();
        const bool isTame = first > -0x1p100f && last < 0x1p100f && last - first > 0x1p-100f;
        if (!isTame) return levels.intervals();
        scale = float(cells - 1) / (last - first);
        int cell = 0, together = 1, most = 1;
        for (int k = 1; k < levels.intervals(); ++k) {
            const int itsCell = cellOf(Lanes<float, 4>(levels.level(k))).get(0);
            together = itsCell < cell ? together + 1 : 1;
            most = std::max(most, together);
            if (most > bearable) return levels.intervals();
            while (cell <= itsCell) entries[cell++] = {levels.level(k), k - 1};
        }
        while (cell < cells) entries[cell++] = {last, levels.intervals() - 1};
        return most;
    }

    // Right for samples from the first level on and below the last, unless their cell holds more levels: then it is the
    // first interval that is left. The others get some number.
    KRO_INLINE Intervals intervalsOf(Samples v) const {
        alignas(16) int32_t places[Samples::size];
        cellOf(clamped(v, first, last)).store(places);
        keepInMemory(places);
        const auto found = eachRegister<Lanes<float, 32>>([&](int i) KRO_INLINE_LAMBDA {
            const __m128i lower = _mm_loadl_epi64((const __m128i*)(entries + places[2 * i]));
            return _mm_loadh_pi((__m128)lower, (const __m64*)(entries + places[2 * i + 1]));
        });
        return bitsAs<int32_t>(oddElements(found)) - (evenElements(found) <= v);
    }

private:
    // However this rounds, a larger value never gets a lower cell.
    template <int N> KRO_INLINE Lanes<int32_t, N> cellOf(Lanes<float, N> v) const {
        return truncateToInt((v - first) * scale);
    }

    struct Entry {
        float nextLevel;
        int32_t interval;  // at the cell's beginning
    };
    float first, last, scale;
    Entry entries[mostCells];
};

// Its grid takes eight bytes for each cell.
template <int mostCells> class IntervalSearch {
public:
    void prepare(Levels<float> given, int64_t samples) {
        levels = given;
        const int cells = int(std::min<int64_t>(mostCells, samples));  // more would not pay
        open = levels.intervals();
        method = !levels.isSorted() ? scanning : levels.count <= mostCounted ? counting : bisection;
        if (method == scanning || levels.count <= mostBeforeGrid || levels.count > samples) return;
        const bool mayShareCells = method == bisection && levels.count <= samples / 8;
        open = grid.build(levels, cells, mayShareCells ? open / 4 : 1);
        if (open == 1 && levels.count <= cells) method = inGrid;  // faster, but its arithmetic leaves flags
    }

    // Calls use(i, intervals) for the sixteen samples from i on. They are at most a chunk, in an array that is filled
    // up to a multiple of sixteen.
    template <class Use> KRO_INLINE void forEachStep(const float* samples, int count, Use use) const {
        const auto runSorted = [&](auto search) KRO_INLINE_LAMBDA {
            const float first = levels.first(), last = levels.last();
            for (int i = 0; i < count; i += Samples::size) {
                const Samples v = Samples::load(samples + i);
                use(i, search(v, i) | ~((v >= first) & (v < last)));
            }
        };
        if (method == inGrid) {
            runSorted([&](Samples v, int) KRO_INLINE_LAMBDA { return grid.intervalsOf(v); });
        } else if (method == counting) {
            runSorted([&](Samples v, int) KRO_INLINE_LAMBDA { return byCounting(v); });
        } else if (method == bisection) {
            alignas(16) int32_t found[chunk];
            bisect(found, samples, count);
            runSorted([&](Samples, int i) KRO_INLINE_LAMBDA { return Intervals::load(found + i); });
        } else {
            for (int i = 0; i < count; i += Samples::size) use(i, byScanning(Samples::load(samples + i)));
        }
    }

private:
    static constexpr int mostBeforeGrid = 6, mostCounted = 32;  // levels for which counting is fastest

    KRO_INLINE Intervals byScanning(Samples v) const {
        Intervals found = -1;
        for (int k = levels.intervals() - 1; k >= 0; --k)
            found = select((v >= levels.level(k)) & (v < levels.level(k + 1)), Intervals(k), found);
        return found;
    }

    // Where the levels are sorted, the interval begins at the last one that is not above the sample.
    KRO_INLINE Intervals byCounting(Samples v) const {
        Intervals found = 0;
        for (int k = 1; k < levels.intervals(); ++k) found = found - (levels.level(k) <= v);
        return found;
    }

    // The grid leaves `open` intervals to halving, and here no flags: among many whole levels callers expect none.
    void beginInGrid(int32_t* __restrict found, const float* samples, int count) const {
        const QuietScope quiet;
        const Intervals highest = levels.intervals() - open;
        for (int i = 0; i < count; i += Samples::size)
            minimum(grid.intervalsOf(Samples::load(samples + i)), highest).store(found + i);
    }

    // Among sorted levels every sample takes equally many halvings. Each waits for the one before, so all samples take
    // the first, then the second.
    void bisect(int32_t* __restrict found, const float* samples, int count) const {
        if (open < levels.intervals()) beginInGrid(found, samples, count);
        else
            for (int i = 0; i < count; i += Samples::size) Intervals(0).store(found + i);
        for (int left = open; left > 1; left -= left / 2) {
            const int half = left / 2;
            const float* const middles = levels.levels + half;
            for (int i = 0; i < count; i += 4) {
                const auto isAbove = entriesAt(middles, found + i) <= Lanes<float, 4>::load(samples + i);
                (Lanes<int32_t, 4>::load(found + i) + (isAbove & half)).store(found + i);
            }
        }
    }

    Levels<float> levels;
    int open;  // among how many intervals halving has to choose
    enum { scanning, counting, bisection, inGrid } method;
    Grid<mostCells> grid;
};

}  // namespace q6::intervals
