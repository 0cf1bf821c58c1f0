// From 5x5 on it pays to sort the neighbours in each row only once. The sorted rows wait in a ring, which has room for
// a band of columns, and a network merges them.
//
//     inRegisters(bySortedRows<T, 9, 9>, windows);  // any mask from 3x3 to 9x9
//
// A network also serves smaller masks: what they lack is padded with as many lowest as highest values, which leaves the
// median where it is.
#pragma once

#include "filters/median/small_masks.h"
#include "frame/row_ring.h"

namespace q6::median {

// Elements of a row, which fill a register.
struct Band {
    int64_t first, end;
};

// Sorts the neighbours in source row y. The ranks of each register begin `stride` values after those of the last.
template <class T, int width>
[[gnu::noinline]] void sortRow(const Windows<T>& windows, int64_t y, Band band, Comparable<T>* to, int64_t stride) {
    const T* const row = windows.src.row(std::min(y, windows.seenHeight() - 1));
    const T* const coming = windows.src.row(std::min(y + StackedWindows::count, windows.seenHeight() - 1));
    const int64_t channels = windows.channels;
    alongRow<T>(band.first, band.end, [&](int64_t x) KRO_INLINE_LAMBDA {
        __builtin_prefetch(coming + x);  // a band is too narrow for the processor to see it coming
        const auto sorted = run<rowSort<width>>(
            [&](int tap) KRO_INLINE_LAMBDA { return comparable(Register<T>::load(row + x + tap * channels)); });
#pragma GCC unroll 16
        for (int rank = 0; rank < width; ++rank) to[rank] = sorted[rank];
        to += stride;
    });
}

// The medians of the destination rows from y on, out of the sorted rows that their windows cover.
template <class T, int width, int height>
[[gnu::noinline]] void mergeRows(const Windows<T>& windows, int64_t y, Band band, const Comparable<T>* const* rows) {
    const Destinations<T, StackedWindows::count> destinations(windows, y);
    int64_t column = 0;
    alongRow<T>(band.first, band.end, [&](int64_t x) KRO_INLINE_LAMBDA {
        const auto rank = [&](int input) KRO_INLINE_LAMBDA {
            return rows[input / width][column + input % width];
        };
        destinations.put(x, run<ofSortedRows<width, height>>(rank));
        column += width;
    });
}

template <class T> class SortedRows {
public:
    using Merge = void(const Windows<T>&, int64_t y, Band, const Comparable<T>* const* rows);

    // `merge` is made for a mask of width x height.
    SortedRows(const Windows<T>& windows, Merge* merge, int width, int height)
        : windows(windows),
          merge(merge),
          width(width),
          paddingRows(height - int(windows.mask.height)),
          ringRows(int(windows.mask.height) + count - 1) {
        const int64_t needed = roundedUp(windows.rowLength(), perRegister<T>) / perRegister<T>;
        registers = std::min<int64_t>(capacity / ((ringRows + paddingRows) * width), needed);
        pad();
    }

    void filter() {
        const int64_t length = windows.rowLength(), most = registers * perRegister<T>;
        for (int64_t x = 0; x < length; x += most) filterBand({x, std::min(x + most, length)});
    }

private:
    using Value = Comparable<T>;
    static constexpr int count = StackedWindows::count, capacity = 22 * 1024 / sizeof(Value);

    // The rows of the ring come first, then those of padding.
    Value* row(int place) { return memory + place * registers * width; }
    int margin() const { return (width - int(windows.mask.width)) / 2; }

    void pad() {
        using Limits = std::numeric_limits<std::conditional_t<std::is_same_v<T, float>, int32_t, T>>;
        const Value lowest = Limits::has_infinity ? -Limits::infinity() : Limits::min();
        const Value highest = Limits::has_infinity ? Limits::infinity() : Limits::max();
        for (int i = 0; i < margin(); ++i) {
            for (Value* ranks = row(0); ranks < row(ringRows); ranks += width) {
                ranks[i] = lowest;
                ranks[width - 1 - i] = highest;
            }
        }
        for (int i = 0; i < paddingRows; ++i)
            std::fill_n(row(ringRows + i), registers * width, i % 2 ? highest : lowest);
    }

    void filterBand(Band band) {
        constexpr std::array sorts = {sortRow<T, 3>, sortRow<T, 5>, sortRow<T, 7>, sortRow<T, 9>, sortRow<T, 11>};
        const auto sort = sorts[windows.mask.width / 2 - 1];
        RowRing<Value> ring(memory, ringRows, registers * width);
        int64_t sorted = 0;
        for (int64_t y = 0; y < windows.size.height; y += count) {
            for (; sorted < y + ringRows; ++sorted) sort(windows, sorted, band, ring.turn() + margin(), width);
            mergeFrom(y, band, ring);
        }
    }

    // The rows of padding stand among those that all windows have in common.
    void mergeFrom(int64_t y, Band band, const RowRing<Value>& ring) {
        const Value* rows[StackedWindows::mostRows];
        for (int i = 0; i < ringRows; ++i) rows[i < count - 1 ? i : i + paddingRows] = ring[i];
        for (int i = 0; i < paddingRows; ++i) rows[count - 1 + i] = row(ringRows + i);
        merge(windows, y, band, rows);
    }

    const Windows<T>& windows;
    Merge* const merge;
    const int width, paddingRows, ringRows;
    int64_t registers;  // of a band
    Value memory[capacity];
};

template <class T, int width, int height> void bySortedRows(const Windows<T>& windows) {
    SortedRows<T>(windows, mergeRows<T, width, height>, width, height).filter();
}

}  // namespace q6::median
