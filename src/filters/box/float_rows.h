// Window sums over one channel of floats. The sums of a row's windows are formed once, when the row comes into sight,
// and kept until it leaves; a running sum of them goes down every column. All rows are read exactly as far as the
// windows reach. Every step rounds, so the order of additions, which differs with the mask's width, belongs to the
// result.
//
//     filterOneChannel(seen, to, piece, mask, family, buffer.take<float>(roomForOneChannel(region, mask)));
//
// A family has finish(sum), which makes results of one sum or four, and beginRow(row, y, count), the sum of the first
// `count` pixels of row y, for rows that run on pixel by pixel.
#pragma once

#include <algorithm>

#include "frame/image.h"
#include "frame/rounding.h"
#include "frame/row_ring.h"
#include "simd/lanes.h"

namespace q6::box {

using Four = Lanes<float, 4>;

// One pixel or four of them: what is written for one is written for both.
KRO_INLINE void storeAt(float* p, float value) { store(p, value); }
KRO_INLINE void storeAt(float* p, Four value) { value.store(p); }

// A row that comes into sight, and what it does to the columns.
enum class Windows { incomplete, complete };
template <Windows windows, class Family> struct Row {
    const float* seen;
    int64_t y;
    float* sums;           // of its windows, which it keeps
    float* running;        // of the rows so far
    const float* leaving;  // the sums of the first row that the windows still see
    float* result;
    Family family;

    template <class Value> KRO_INLINE void put(int64_t x, Value sum) const {
        const Value whole = loadAs<Value>(running + x) + sum;
        if constexpr (windows == Windows::complete) {
            const Value less = whole - loadAs<Value>(leaving + x);
            storeAt(sums + x, sum);
            storeAt(result + x, family.finish(whole));
            storeAt(running + x, less);
        } else {
            storeAt(sums + x, sum);
            storeAt(running + x, whole);
        }
    }
};

// Widths of 3, 5 and 7 are summed afresh for every pixel.
template <int width, class Row> void directRow(Row row, int64_t pixels, bool lastRow) {
    const auto add = [&](auto like, int64_t x, bool last) KRO_INLINE_LAMBDA {
        const auto at = [&](int i) KRO_INLINE_LAMBDA {
            return loadAs<decltype(like)>(row.seen + x + i);
        };
        if constexpr (width == 3) {
            row.put(x, last && lastRow ? (at(1) + at(2)) + at(0) : (at(0) + at(1)) + at(2));
        } else if constexpr (width == 5) {
            const auto first = at(0) + at(1), second = at(2) + at(3);
            row.put(x, last && pixels % 2 ? (first + second) + at(4) : first + (second + at(4)));
        } else {
            const auto first = x < 4 ? (at(0) + at(1)) + (at(2) + at(3)) : ((at(0) + at(1)) + at(2)) + at(3);
            row.put(x, first + (last && lastRow && pixels % 2 ? at(4) + (at(5) + at(6)) : (at(4) + at(5)) + at(6)));
        }
    };
    int64_t x = 0;
    for (; x + 4 <= pixels; x += 4) add(Four(), x, false);
    for (; x < pixels; ++x) add(float(), x, width == 3 || x == pixels - 1);
}

// Other widths slide: every fourth pixel's sum of the window's whole fours of columns, to which the rest is added. The
// last row is `closing` for widths of 4k + 1, which then add the last four columns at once.
template <int rest, bool closing> struct Slide {
    template <class At> KRO_INLINE static auto four(At at, int64_t i) {
        return (at(i) + at(i + 1)) + (at(i + 2) + at(i + 3));
    }

    // The rest of a window whose whole fours end before column `end`.
    template <class At> KRO_INLINE static auto ending(At at, int64_t end) {
        if constexpr (closing) return (at(end - 3) + at(end)) + (at(end - 2) + at(end - 1));
        else if constexpr (rest == 1) return at(end);
        else if constexpr (rest == 2) return at(end) + at(end + 1);
        else return (at(end) + at(end + 1)) + at(end + 2);
    }
    template <class At, class Value> KRO_INLINE static Value whole(At at, Value fours, int64_t end) {
        if constexpr (rest == 0) return fours;
        else if constexpr (rest == 3) return (fours + at(end + 2)) + (at(end) + at(end + 1));
        else return fours + ending(at, end);
    }
    // From the whole window of one pixel to the whole fours of the fourth pixel after it.
    template <class At, class Value> KRO_INLINE static Value next(At at, Value sum, int64_t x, int64_t end) {
        if constexpr (closing) return sum - four(at, x);
        else if constexpr (rest == 0) return (sum - four(at, x)) + four(at, end);
        else if constexpr (rest == 1) return (sum - four(at, x)) + ((at(end + 2) + at(end + 3)) + at(end + 1));
        else if constexpr (rest == 2) return (sum + (at(end + 2) + at(end + 3))) - four(at, x);
        else return (sum + at(end + 3)) - four(at, x);
    }
};

template <int rest, bool closing = false, class Row>
void slidingRow(Row row, int64_t pixels, int64_t width, bool lastRow) {
    using S = Slide<rest, closing>;
    const int64_t fours = width - rest, blocks = pixels / 4 * 4;
    const auto at = [&](int64_t i) KRO_INLINE_LAMBDA {
        return loadAs<Four>(row.seen + i);
    };
    const auto oneAt = [&](int64_t i) KRO_INLINE_LAMBDA {
        return load(row.seen + i);
    };

    Four sum = 0.0f;
    for (int64_t i = 0; i < fours - (closing ? 4 : 0); i += 4) sum = sum + S::four(at, i);
    if constexpr (closing) sum = sum + at(fours - 4);
    sum = S::whole(at, sum, fours);
    row.put(0, sum);
    for (int64_t x = 4; x < blocks; x += 4) {
        sum = S::whole(at, S::next(at, sum, x - 4, x - 4 + fours), x + fours);
        row.put(x, sum);
    }
    for (int64_t x = blocks; x < pixels; ++x) {
        const int64_t end = x + fours;
        float one = S::next(oneAt, load(row.sums + x - 4), x - 4, end - 4);
        if constexpr (rest == 0 || closing) {
            one = S::whole(oneAt, one, end);
        } else {
            const float ending = S::ending(oneAt, end);
            if (x == blocks + 2) one = (one + ending) - ending;  // not the same: both steps round
            one = rest == 3 && lastRow && x == pixels - 1 && pixels % 2 ? S::whole(oneAt, one, end) : one + ending;
        }
        row.put(x, one);
    }
}

// Small regions and masks of one column.
template <class Row> void plainRow(Row row, int64_t pixels, int64_t width) {
    const auto at = [&](int64_t i) KRO_INLINE_LAMBDA {
        return load(row.seen + i);
    };
    if (width == 1) {
        int64_t x = 0;
        for (; x + 4 <= pixels; x += 4) row.put(x, loadAs<Four>(row.seen + x));
        for (; x < pixels; ++x) row.put(x, at(x));
        return;
    }
    float sum = row.family.beginRow(row.seen, row.y, width - 1);
    for (int64_t x = 0; x < pixels; ++x) {
        sum += at(x + width - 1);
        row.put(x, sum);
        sum -= at(x);
    }
}

// By reference: a copy of the row would wait until its members have been stored.
template <class Row> [[gnu::noinline]] void filterRow(const Row& row, Size2DL piece, Size2DL mask, bool last) {
    if (piece.width < 5 || piece.height < 2 || mask.width < 2) plainRow(row, piece.width, mask.width);
    else if (mask.width == 3) directRow<3>(row, piece.width, last);
    else if (mask.width == 5) directRow<5>(row, piece.width, last);
    else if (mask.width == 7) directRow<7>(row, piece.width, last);
    else if (mask.width % 4 == 0) slidingRow<0>(row, piece.width, mask.width, last);
    else if (mask.width % 4 == 2) slidingRow<2>(row, piece.width, mask.width, last);
    else if (mask.width % 4 == 3) slidingRow<3>(row, piece.width, mask.width, last);
    else if (last) slidingRow<1, true>(row, piece.width, mask.width, last);
    else slidingRow<1>(row, piece.width, mask.width, last);
}

// Masks of one row. Each sum waits for the one before it, so two rows take no longer than one.
template <class Family>
void filterSingleRows(Rows<const float> seen, Rows<float> to, Size2DL piece, int64_t maskWidth, Family family,
                      float* room) {
    for (int64_t y = 0; y < piece.height; y += 2) {
        const int64_t other = y + 1 < piece.height;  // 0: the last row once more
        const float* const row[] = {seen.row(y), seen.row(y + other)};
        float* const results[] = {room, room + other * piece.width};  // in place, a row is read to its end first
        float sum[] = {family.beginRow(row[0], y, maskWidth - 1), family.beginRow(row[1], y + other, maskWidth - 1)};
        for (int64_t x = 0; x < piece.width; ++x)
            for (int i = 0; i < 2; ++i) {
                sum[i] += load(row[i] + x + maskWidth - 1);
                store(results[i] + x, family.finish(sum[i]));
                sum[i] -= load(row[i] + x);
            }
        for (int i = 0; i <= other; ++i)
            __builtin_memcpy(to.row(y + i), results[i], size_t(piece.width) * sizeof(float));
    }
}

template <class Family>
void filterOneChannel(Rows<const float> seen, Rows<float> to, Size2DL piece, Size2DL mask, Family family, float* room) {
    if (mask.height == 1) return filterSingleRows(seen, to, piece, mask.width, family, room);
    float* const running = room;
    const int64_t kept = std::min(mask.height, piece.height);  // rows that leave after the last result share a place
    RowRing<float> ring(room + piece.width, kept, piece.width);
    const float nothing = neutralZero();
    for (int64_t x = 0; x < piece.width; ++x) store(running + x, nothing);
    for (int64_t y = 0; y < mask.height - 1; ++y) {
        float* const sums = y < kept - 1 ? ring.turn() : ring.oldest();
        const Row<Windows::incomplete, Family> row = {seen.row(y), y, sums, running, nullptr, nullptr, family};
        filterRow(row, piece, mask, false);
    }
    for (int64_t y = 0; y < piece.height; ++y) {
        const int64_t entering = y + mask.height - 1;
        float* const sums = ring.turn();
        const Row<Windows::complete, Family> row = {seen.row(entering), entering,  sums,  running,
                                                    ring.oldest(),      to.row(y), family};
        filterRow(row, piece, mask, y == piece.height - 1);
    }
}

inline int64_t roomForOneChannel(Size2DL region, Size2DL mask) {
    return region.width * (std::min(mask.height, region.height) + (mask.height > 1 || region.height > 1));
}

}  // namespace q6::box
