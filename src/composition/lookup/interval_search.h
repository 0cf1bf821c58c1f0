// In which interval of a curve float samples lie: the first k with level k <= sample < level k + 1.
//
//     IntervalSearch search;
//     search.prepare(curve, samplesToCome);
//     search.forEachStep(samples, count, [&](int i, Intervals found) { ... });
#pragma once

#include <algorithm>

#include "composition/lookup/record.h"
#include "simd/barriers.h"
#include "simd/gather.h"
#include "simd/lanes.h"

namespace q6::lookup {

using Samples = Lanes<float, 16>;
using Intervals = Lanes<int32_t, 16>;  // -1 for samples that lie in none

// table[k[0]] to table[k[3]], for tables of the record.
template <class T> KRO_INLINE Lanes<T, 4> entriesAt(const T* table, const int32_t* k) {
    return gathered<Lanes<T, 4>>([&](int i) KRO_INLINE_LAMBDA { return table[k[i]]; });
}

// The span of a sorted curve in equal cells. If no cell holds two levels, one comparison places a sample.
class Grid {
public:
    static constexpr int cells = 512;

    // False if the curve does not fit the grid.
    bool build(const Curve<float>& curve) {
        first = curve.level(0);
        last = curve.level(curve.count - 1);
        const bool isTame = first > -0x1p100f && last < 0x1p100f && last - first > 0x1p-100f;
        if (!isTame) return false;
        scale = (cells - 1) / (last - first);
        int cell = 0;
        for (int k = 1; k + 1 < curve.count; ++k) {
            const int itsCell = cellOf(Lanes<float, 4>(curve.level(k))).get(0);
            if (itsCell < cell) return false;
            while (cell <= itsCell) entries[cell++] = {curve.level(k), k - 1};
        }
        while (cell < cells) entries[cell++] = {last, curve.count - 2};
        return true;
    }

    // For samples from the first level on and below the last; the others get some number.
    KRO_INLINE Intervals intervalsOf(Samples v) const {
        alignas(16) int32_t places[Samples::size];
        cellOf(minimum(maximum(v, Samples(first)), Samples(last))).store(places);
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
    Entry entries[cells];
};

class IntervalSearch {
public:
    void prepare(const Curve<float>& points, int64_t samples) {
        curve = points;
        if (!curve.isSorted()) method = scanning;
        else if (samples >= Grid::cells && curve.count > mostBeforeGrid && grid.build(curve)) method = inGrid;
        else method = curve.count <= mostCounted ? counting : bisection;
    }

    // Calls use(i, intervals) for the sixteen samples from i on. The array is filled up to a multiple of sixteen.
    template <class Use> KRO_INLINE void forEachStep(const float* samples, int count, Use use) const {
        const auto run = [&](auto search) KRO_INLINE_LAMBDA {
            for (int i = 0; i < count; i += Samples::size) use(i, search(Samples::load(samples + i)));
        };
        const auto runSorted = [&](auto search) KRO_INLINE_LAMBDA {
            const float first = curve.level(0), last = curve.level(curve.count - 1);
            run([&](Samples v) KRO_INLINE_LAMBDA { return search(v) | ~((v >= first) & (v < last)); });
        };
        switch (method) {
        case scanning: return run([&](Samples v) KRO_INLINE_LAMBDA { return byScanning(v); });
        case counting: return runSorted([&](Samples v) KRO_INLINE_LAMBDA { return byCounting(v); });
        case bisection: return runSorted([&](Samples v) KRO_INLINE_LAMBDA { return byBisection(v); });
        case inGrid: return runSorted([&](Samples v) KRO_INLINE_LAMBDA { return grid.intervalsOf(v); });
        }
    }

private:
    static constexpr int mostBeforeGrid = 6, mostCounted = 32;  // levels for which counting is fastest

    KRO_INLINE Intervals byScanning(Samples v) const {
        Intervals found = -1;
        for (int k = curve.count - 2; k >= 0; --k)
            found = select((v >= curve.level(k)) & (v < curve.level(k + 1)), Intervals(k), found);
        return found;
    }

    // Where the levels are sorted, the interval begins at the last one that is not above the sample.
    KRO_INLINE Intervals byCounting(Samples v) const {
        Intervals found = 0;
        for (int k = 1; k + 1 < curve.count; ++k) found = found - (curve.level(k) <= v);
        return found;
    }

    KRO_INLINE Intervals byBisection(Samples v) const {
        alignas(16) int32_t base[Samples::size] = {};
        for (int count = curve.count - 1; count > 1; count -= count / 2) {
            const int half = count / 2;
            const auto probes = eachRegister<Samples>(
                [&](int i) KRO_INLINE_LAMBDA { return entriesAt(curve.levels + half, base + 4 * i).r[0]; });
            (Intervals::load(base) + ((probes <= v) & half)).store(base);
        }
        return Intervals::load(base);
    }

    Curve<float> curve;
    enum { scanning, counting, bisection, inGrid } method;
    Grid grid;
};

}  // namespace q6::lookup
