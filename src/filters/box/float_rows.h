// Window sums over one channel of floats. The sums of a row's windows are formed once, when the row comes into sight,
// and kept until it leaves; a running sum of them goes down every column. So the result may replace the source.
//
//     filterOneChannel(seen, to, piece, mask, family, buffer.take<float>(roomForOneChannel(region, mask)));
//
// A family has finish(sum), which makes results of one sum or four, and beginRun(row, x, y, count), the sum of `count`
// pixels of row y from x on, for rows that run on pixel by pixel.
#pragma once

#include <algorithm>

#include "filters/box/box.h"
#include "filters/box/row_orders.h"
#include "frame/rounding.h"
#include "frame/row_ring.h"
#include "kernels/map_image.h"

namespace q6::box {

// One pixel or four of them: what is written for one is written for both.
KRO_INLINE void storeAt(float* p, float value) { store(p, value); }
KRO_INLINE void storeAt(float* p, Four value) { value.store(p); }

// A row that comes into sight, and what it does to the columns. The rows before the first result complete no windows.
template <bool completesWindows, class Family> struct EnteringRow {
    const float* seen;
    int64_t y;
    Family family;
    float* running;                  // the sums of the rows so far
    float* sums;                     // of its own windows, which it keeps
    const float* leaving = nullptr;  // those of the first row that the windows still see
    float* result = nullptr;

    float sumFrom(int64_t x, int64_t count) const { return family.beginRun(seen, x, y, count); }

    template <class Value> KRO_INLINE void put(int64_t x, Value sum) const {
        const Value whole = loadAs<Value>(running + x) + sum;
        if constexpr (completesWindows) {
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

// Masks of one row. Each sum waits for the one before it, so two rows take no longer than one.
template <class Family>
void filterSingleRows(Rows<const float> seen, Rows<float> to, Size2DL piece, int64_t maskWidth, Family family,
                      float* room) {
    for (int64_t y = 0; y < piece.height; y += 2) {
        const int64_t other = y + 1 < piece.height ? 1 : 0;  // a last row that is left over is its own partner
        const float* const row[] = {seen.row(y), seen.row(y + other)};
        float* const results[] = {room, room + other * piece.width};  // in place, a row is read to its end first
        for (int64_t x = 0; x < piece.width;) {
            const int64_t endOfRun = std::min(x + longestRun(maskWidth), piece.width);
            float sum[2];
            for (int i = 0; i < 2; ++i) sum[i] = family.beginRun(row[i], x, y + i * other, maskWidth - 1);
            for (; x < endOfRun; ++x)
                for (int i = 0; i < 2; ++i) {
                    sum[i] += load(row[i] + x + maskWidth - 1);
                    store(results[i] + x, family.finish(sum[i]));
                    sum[i] -= load(row[i] + x);
                }
        }
        for (int i = 0; i <= other; ++i)
            __builtin_memcpy(to.row(y + i), results[i], size_t(piece.width) * sizeof(float));
    }
}

// The newest `count` rows of the ring.
inline void addUpAfresh(const RowRing<float>& ring, int64_t count, int64_t length, float* sums) {
    const auto add = [](auto a, auto b) KRO_INLINE_LAMBDA {
        return a + b;
    };
    __builtin_memcpy(sums, ring[1], size_t(length) * sizeof(float));
    for (int64_t k = 2; k <= count; ++k) mapRow<8>(add, length, sums, (const float*)sums, (const float*)ring[k]);
}

template <class Family>
void filterSeveralRows(Rows<const float> seen, Rows<float> to, Size2DL piece, Size2DL mask, Family family,
                       float* room) {
    float* const running = room;
    const float nothing = neutralZero();
    for (int64_t x = 0; x < piece.width; ++x) store(running + x, nothing);

    const int64_t kept = std::min(mask.height, piece.height);  // rows that leave after the last result share a place
    RowRing<float> ring(room + piece.width, kept, piece.width);
    for (int64_t y = 0; y < mask.height - 1; ++y) {
        float* const sums = y < kept - 1 ? ring.turn() : ring.oldest();
        sumAlong(EnteringRow<false, Family>{seen.row(y), y, family, running, sums}, piece, mask.width, false);
    }
    for (int64_t y = 0; y < piece.height; ++y) {
        if (y > 0 && y % longestRun(mask.height) == 0) addUpAfresh(ring, mask.height - 1, piece.width, running);
        const int64_t entering = y + mask.height - 1;
        float* const sums = ring.turn();
        const EnteringRow<true, Family> row = {seen.row(entering), entering, family, running, sums,
                                               ring.oldest(),      to.row(y)};
        sumAlong(row, piece, mask.width, y == piece.height - 1);
    }
}

template <class Family>
void filterOneChannel(Rows<const float> seen, Rows<float> to, Size2DL piece, Size2DL mask, Family family, float* room) {
    if (isSquare(mask, 1)) mapImage<4, C1>([](auto a) KRO_INLINE_LAMBDA { return a; }, piece, to, seen);  // bit for bit
    else if (mask.height == 1) filterSingleRows(seen, to, piece, mask.width, family, room);
    else filterSeveralRows(seen, to, piece, mask, family, room);
}

// In floats: the running sums and the ring, or the results of up to two single rows.
inline int64_t roomForOneChannel(Size2DL region, Size2DL mask) {
    if (mask.height == 1) return region.width * std::min<int64_t>(region.height, 2);
    return region.width * (1 + std::min(mask.height, region.height));
}

}  // namespace q6::box
