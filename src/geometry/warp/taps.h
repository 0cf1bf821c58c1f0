// The source pixels around a cell, and what stands for those that may not be read.
#pragma once

#include "geometry/warp/canvas.h"
#include "geometry/warp/cells.h"
#include "simd/between.h"
#include "simd/few.h"
#include "simd/gather.h"

namespace q6::warp {

enum class Taps {
    InMemory,  // all are read: the cells' range sees to it that they may be
    Clamped,   // each takes the nearest readable pixel
    Constant   // each that is not readable takes the border pixel
};

struct Source {
    Rows<const uint8_t> rows;  // from pixel (0, 0) on
    Bound2DL readable;
    const void* border;
};

// What elements are mixed in.
template <class T> using MixedAs = std::conditional_t<std::is_same_v<T, double>, double, float>;

// Mixes the pixels of all cells and stores them side by side.
template <class F> using Kernel = void (*)(const Source& source, const Cells<F>& cells, uint8_t* to);

// Where the taps from `first` on lie along an axis, if each takes the nearest pixel from `low` to `high`. Nearly all
// cells have their taps all within those limits or all beyond one, like their neighbours, so that branches pay.
template <int size>
KRO_INLINE void placeClamped(uintptr_t (&places)[size], int64_t first, int64_t low, int64_t high, uintptr_t origin,
                             int64_t stride) {
    const auto place = [&](auto pixelOf) KRO_INLINE_LAMBDA {
#pragma GCC unroll 4
        for (int i = 0; i < size; ++i) places[i] = origin + pixelOf(i) * stride;
    };
    const int64_t last = first + size - 1;
    if (last <= low) place([&](int) KRO_INLINE_LAMBDA { return low; });
    else if (first >= high) place([&](int) KRO_INLINE_LAMBDA { return high; });
    else if (low <= first && last <= high) place([&](int i) KRO_INLINE_LAMBDA { return first + i; });
    else place([&](int i) KRO_INLINE_LAMBDA { return std::min(std::max(first + i, low), high); });
}

// The square of size x size taps around a cell's pixel; at(0, 0) is the top-left one.
template <class T, int channels, int size, Taps taps> class Block {
public:
    KRO_INLINE Block(const Source& source, int64_t x, int64_t y) : border((const T*)source.border) {
        const auto image = rowsOf<Pixel<T, channels>>(source.rows);
        const Bound2DL& readable = source.readable;
        if constexpr (taps == Taps::Clamped) {
            placeClamped(columns, x - before, readable.x0, readable.x1, 0, sizeof(Pixel<T, channels>));
            placeClamped(rows, y - before, readable.y0, readable.y1, uintptr_t(image.first), image.step);
            return;
        }
#pragma GCC unroll 4
        for (int i = 0; i < size; ++i) {
            const int64_t column = x + i - before, row = y + i - before;
            if constexpr (taps == Taps::InMemory) {
                columns[i] = i * sizeof(Pixel<T, channels>);
                rows[i] = i == 0 ? uintptr_t(image.at(column, row)) : rows[i - 1] + image.step;
            } else {
                columns[i] = column * sizeof(Pixel<T, channels>);
                rows[i] = uintptr_t(image.row(row));
                hasColumn[i] = uint64_t(column - readable.x0) < uint64_t(readable.width());
                hasRow[i] = uint64_t(row - readable.y0) < uint64_t(readable.height());
            }
        }
    }

    KRO_INLINE const T* at(int column, int row) const {
        const T* const inSource = (const T*)(rows[row] + columns[column]);
        if constexpr (taps == Taps::Constant) return hasColumn[column] && hasRow[row] ? inSource : border;
        else return inSource;
    }
    // Whether the taps of each row are neighbours in memory, so that they can be loaded together.
    KRO_INLINE bool hasWholeRows() const {
        return taps != Taps::Constant && columns[size - 1] - columns[0] == (size - 1) * sizeof(Pixel<T, channels>);
    }
    // Whether they are all one pixel, as they are left and right of the source.
    KRO_INLINE bool hasOneColumn() const { return taps == Taps::Clamped && columns[size - 1] == columns[0]; }
    KRO_INLINE Lanes<MixedAs<T>, 4> pixel(int column, int row) const {
        return loadWidened<MixedAs<T>, 4, channels>(at(column, row));
    }

private:
    static constexpr int before = size / 2 - 1;
    uintptr_t rows[size], columns[size];
    bool hasRow[size] = {}, hasColumn[size] = {};
    const T* border;
};

// Four elements from anywhere.
template <class T> KRO_INLINE Lanes<MixedAs<T>, 4> elementsAt(const T* a, const T* b, const T* c, const T* d) {
    const auto four = lanesOf(load(a), load(b), load(c), load(d));
    if constexpr (std::is_floating_point_v<T>) return four;
    else return toFloat(four);
}

// Stores pixels of one channel: four(i) gives those from i on.
template <class T, class Four> KRO_INLINE void storeByFours(T* to, int count, Four four) {
    for (int i = 0; i < count; i += 4) {
        const auto values = four(i);
        if (count - i >= 4) [[likely]]
            storeNarrowed<4>(to + i, values);
        else if (count - i == 3) storeNarrowed<3>(to + i, values);
        else if (count - i == 2) storeNarrowed<2>(to + i, values);
        else storeNarrowed<1>(to + i, values);
    }
}

// Stores pixels of three or four channels: pixel(i) gives one. A fourth lane of three channels lands on the next pixel.
template <int channels, class T, class One> KRO_INLINE void storeByPixels(T* to, int count, One pixel) {
    for (int i = 0; i < count; ++i) {
        const auto values = pixel(i);
        if (i < count - 1) [[likely]]
            storeNarrowed<4>(to + i * channels, values);
        else storeNarrowed<channels>(to + i * channels, values);
    }
}

// The instance of a kernel for pixels that are mixed in F. `choose` is called with an element and the number of
// channels as a constant.
template <class F, class Choose> Kernel<F> kernelFor(int dataType, int channels, Choose choose) {
    return withPixelType(dataType, channels, [&]<class T>(T element, auto channels) -> Kernel<F> {
        if constexpr (std::is_same_v<MixedAs<T>, F>) return choose(element, channels);
        else return nullptr;
    });
}

// The same for kernels with a rule for taps, which `choose` gets as a third constant.
template <class F, class Choose> Kernel<F> kernelFor(int dataType, int channels, Taps taps, Choose choose) {
    return kernelFor<F>(dataType, channels, [&](auto element, auto channels) -> Kernel<F> {
        if (taps == Taps::InMemory) return choose(element, channels, std::integral_constant<Taps, Taps::InMemory>());
        if (taps == Taps::Clamped) return choose(element, channels, std::integral_constant<Taps, Taps::Clamped>());
        return choose(element, channels, std::integral_constant<Taps, Taps::Constant>());
    });
}

}  // namespace q6::warp
