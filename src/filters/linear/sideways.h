// Narrow pieces, such as the bands beside an image's left and right borders, filtered on their side: what a row of
// theirs lacks in pixels, a column has.
#pragma once

#include <algorithm>

#include "frame/image.h"

namespace q6 {

inline constexpr int64_t mostTurnedRows = 256;

// Turns the piece with its surroundings, so that source columns become rows of type To, and calls
//     filter(first, distance, count, results)
// for every column of the result: `first` is the source column under the kernel's first column, the next one follows
// `distance` values later, and `count`, a multiple of 16 up to mostTurnedRows, is the number of results. The piece's
// last row is repeated to make up that number, and the results of this go nowhere. Widths are in elements, that is
// pixels times channels. False, with nothing done, when the kernel is so large that plain code serves as well.
//
// Not inlined, so that wide pieces need none of this stack.
template <class To, class T, class Filter>
[[gnu::noinline]] bool filterSideways(Rows<const T> window, Rows<T> dst, Size2DL elements, int channels, Size2D kernel,
                                      Filter filter) {
    constexpr int64_t capacity = 16384 / sizeof(To), step = 16;
    const int64_t columns = elements.width + int64_t(kernel.width - 1) * channels, beyond = kernel.height - 1;
    const int64_t fitting = (capacity / columns - beyond) / step * step;
    const int64_t rows = std::min({fitting, mostTurnedRows, roundedUp(elements.height, step)});
    if (rows < step) return false;

    alignas(16) To turned[capacity];
    T results[mostTurnedRows];
    const int64_t length = rows + beyond;
    for (int64_t top = 0; top < elements.height; top += rows) {
        const int64_t height = std::min(rows, elements.height - top), count = roundedUp(height, step);
        for (int64_t y = 0; y < height + beyond; ++y) {
            const T* const row = window.row(top + y);
            for (int64_t x = 0; x < columns; ++x) turned[x * length + y] = To(load(row + x));
        }
        for (int64_t x = 0; x < columns && count > height; ++x) {
            To* const end = turned + x * length + height + beyond;
            std::fill_n(end, count - height, end[-1]);
        }
        for (int64_t x = 0; x < elements.width; ++x) {
            filter(turned + x * length, length * channels, count, results);
            for (int64_t y = 0; y < height; ++y) store(dst.at(x, top + y), results[y]);
        }
    }
    return true;
}

}  // namespace q6
