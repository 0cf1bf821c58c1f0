// Beyond 15 pixels it pays to sort the neighbours in each row only once. The sorted rows wait in a ring, which has room
// for a band of columns, and a network merges them.
//
//     inRegisters(bySortedRows<T, 9, 9>, windows);
#pragma once

#include "filters/median/small_masks.h"
#include "frame/row_ring.h"

namespace q6::median {

// Elements of a row, which fill a register.
struct Band {
    int64_t first, end;
};

// Sorts the neighbours in source row y.
template <class T, int width>
[[gnu::noinline]] void sortRow(const Windows<T>& windows, int64_t y, Band band, Comparable<T>* to) {
    const T* const row = windows.src.row(std::min(y, windows.seenHeight() - 1));
    const T* const coming = windows.src.row(std::min(y + StackedWindows::count, windows.seenHeight() - 1));
    const int64_t channels = windows.channels;
    alongRow<T>(band.first, band.end, [&](int64_t x) KRO_INLINE_LAMBDA {
        __builtin_prefetch(coming + x);  // a band is too narrow for the processor to see it coming
        const auto sorted = run<rowSort<width>>(
            [&](int tap) KRO_INLINE_LAMBDA { return comparable(Register<T>::load(row + x + tap * channels)); });
#pragma GCC unroll 16
        for (int rank = 0; rank < width; ++rank) to[rank] = sorted[rank];
        to += width;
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

// The kernel of a high mask also serves lower ones.
template <class T, int width, int height> void bySortedRows(const Windows<T>& windows) {
    using Value = Comparable<T>;
    constexpr int count = StackedWindows::count, mostRows = height + count - 1;
    constexpr int64_t capacity = 22 * 1024 / sizeof(Value), mostRegisters = capacity / (mostRows * width);
    Value memory[capacity];
    const int64_t length = windows.rowLength();
    const int64_t registers = std::min(mostRegisters, dividedUp(length, perRegister<T>)), pitch = registers * width;
    const int64_t most = registers * perRegister<T>;

    // Rows of the lowest and of the highest values, in turn, stand for those that the mask lacks. They lie among the
    // rows that all windows cover, and leave the medians where they are.
    const int ringRows = int(windows.mask.height) + count - 1, lacking = mostRows - ringRows;
    Value* const lowest = memory + ringRows * pitch;
    if (lacking > 0) {
        using Element = std::remove_cvref_t<decltype(Value().get(0))>;
        for (int i = 0; i < 2; ++i) std::fill_n(lowest + i * pitch, pitch, Value(paddingAt<Element>(i)));
    }

    for (int64_t x = 0; x < length; x += most) {
        const Band band = {x, std::min(x + most, length)};
        RowRing<Value> ring(memory, ringRows, pitch);
        int64_t sorted = 0;
        for (int64_t y = 0; y < windows.size.height; y += count) {
            for (; sorted < y + ringRows; ++sorted) sortRow<T, width>(windows, sorted, band, ring.turn());
            const Value* rows[mostRows];
            for (int i = 0; i < ringRows; ++i) rows[i < count ? i : i + lacking] = ring[i];
            for (int i = 0; i < lacking; ++i) rows[count + i] = lowest + i % 2 * pitch;
            mergeRows<T, width, height>(windows, y, band, rows);
        }
    }
}

}  // namespace q6::median
