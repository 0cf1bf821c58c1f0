// What the filters with float taps share: the taps, and the sums of narrow pieces, whose additions have an order of
// their own.
#pragma once

#include <algorithm>

#include "filters/linear/record.h"
#include "simd/few.h"
#include "simd/joined.h"

namespace q6 {

using Floats = Lanes<float, 4>;

struct FloatTaps {  // every tap in all four lanes, row by row
    const Floats* first;
    int width, height;

    explicit FloatTaps(const FilterBorderRecord& spec)
        : first((const Floats*)spec.fourfold()), width(spec.kernel.width), height(spec.kernel.height) {}
    const Floats* row(int y) const { return first + int64_t(y) * width; }
};

template <int fixedWidth> struct TapsOfWidth : FloatTaps {  // loops over a row are unrolled
    static constexpr int width = fixedWidth;
    explicit TapsOfWidth(FloatTaps taps) : FloatTaps(taps) {}
    const Floats* row(int y) const { return first + int64_t(y) * width; }
};

// The product of a tap with one pixel (Values is float), or with several that lie side by side.
template <class Values, class T> KRO_INLINE Values productAt(const T* pixels, const Floats& tap) {
    if constexpr (std::is_same_v<Values, float>) return float(load(pixels)) * tap.get(0);
    else return loadWidened<float, Values::size>(pixels) * repeatedRegister<Values::size>(tap);
}

// In narrow pieces the taps of a row go by turns into so many partial sums, and what is left over is added one by one.
constexpr int partialSumsFor(int channels) { return channels == 1 ? 8 : 4; }
enum class Joining { afterEveryRow, atTheEnd };  // of the partial sums

template <class Values, int ways> KRO_INLINE Values joined(const Values (&p)[ways]) {
    if constexpr (ways == 4) return (p[0] + p[2]) + (p[1] + p[3]);
    else return ((p[0] + p[4]) + (p[2] + p[6])) + ((p[1] + p[5]) + (p[3] + p[7]));
}

// Here and below, `nextTap` is the distance in elements between the pixels under neighbouring taps.
template <int ways, class Values, class T>
Values sumByTurns(Rows<const T> window, int64_t nextTap, FloatTaps taps, Joining joining) {
    Values partial[ways] = {}, sum = {};
    const bool joinsRows = joining == Joining::afterEveryRow;
    for (int y = 0; y < taps.height; ++y) {
        const T* const pixels = window.row(y);
        const Floats* const tap = taps.row(y);
        if (joinsRows) {
            std::fill_n(partial, ways, Values{});
            partial[0] = sum;
        }
        int x = 0;
        for (; x + ways <= taps.width; x += ways)
#pragma GCC unroll 8
            for (int i = 0; i < ways; ++i)
                partial[i] = partial[i] + productAt<Values>(pixels + (x + i) * nextTap, tap[x + i]);
        if (joinsRows) sum = joined(partial);
        for (; x < taps.width; ++x) sum = sum + productAt<Values>(pixels + x * nextTap, tap[x]);
    }
    return joinsRows ? sum : joined(partial) + sum;
}

// Rows that are too short for a single turn.
template <class Values, class T, class Taps>
KRO_INLINE Values sumOneByOne(Rows<const T> window, int64_t nextTap, Taps taps) {
    Values sum = 0.0f;
    const Floats* tap = taps.first;
#pragma GCC unroll 4  // so short a loop would be slow at some addresses
    for (int y = 0; y < taps.height; ++y) {
        const T* const pixels = window.row(y);
        for (int x = 0; x < taps.width; ++x) sum = sum + productAt<Values>(pixels + x * nextTap, *tap++);
    }
    return sum;
}

struct NarrowSums {
    FloatTaps taps;
    int channels;
    Joining joining = Joining::afterEveryRow;

    template <class T> float at(Rows<const T> window) const {
        return areOneByOne() ? sumOneByOne<float>(window, channels, taps) : byTurns<float>(window, channels);
    }

    // Stores the sums of `count` neighbouring windows, and may go on to the next multiple of 16.
    template <class T> KRO_INLINE void store(float* sums, int64_t count, Rows<const T> window, int64_t nextTap) const {
        const auto storeOneByOne = [&](auto known) KRO_INLINE_LAMBDA {
            for (int64_t i = 0; i < count; i += 16)
                sumOneByOne<Lanes<float, 16>>(window.from(i, 0), nextTap, known).store(sums + i);
        };
        if (taps.width == 1) storeOneByOne(TapsOfWidth<1>(taps));
        else if (taps.width == 2) storeOneByOne(TapsOfWidth<2>(taps));
        else if (areOneByOne()) storeOneByOne(taps);
        else
            for (int64_t i = 0; i < count; i += 4) byTurns<Floats>(window.from(i, 0), nextTap).store(sums + i);
    }

    // Stores no more than these, which are neighbours in a row of pixels.
    template <class T> void storeExactly(float* sums, int64_t count, Rows<const T> window) const {
        const int64_t whole = count / 16 * 16, last = count - 16;
        if (last < 0) {
            for (int64_t x = 0; x < count; ++x) q6::store(sums + x, at(window.from(x, 0)));
            return;
        }
        store(sums, whole, window, channels);
        if (whole < count) store(sums + last, 16, window.from(last, 0), channels);  // overlaps the step before
    }

private:
    bool areOneByOne() const { return taps.width < partialSumsFor(channels); }

    template <class Values, class T> Values byTurns(Rows<const T> window, int64_t nextTap) const {
        return channels == 1 ? sumByTurns<partialSumsFor(1), Values>(window, nextTap, taps, joining)
                             : sumByTurns<partialSumsFor(3), Values>(window, nextTap, taps, joining);
    }
};

}  // namespace q6
