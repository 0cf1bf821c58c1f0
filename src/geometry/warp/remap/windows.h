// The squares of taps that the kernels read, and the walk over the cells of a piece.
#pragma once

#include "geometry/warp/mixing.h"

namespace q6::warp::remap {

// The size x size pixels around a cell.
template <class T, int channels, int size> class Window {
public:
    template <class F>
    KRO_INLINE Window(Rows<const uint8_t> image, const Cells<F>& cells, int i)
        : corner(rowsOf<Pixel<T, channels>>(image).from(cells.x.index[i], cells.y.index[i])) {}

    KRO_INLINE const T* row(int r) const { return (const T*)corner.at(-before, r - before); }

    // A lane for each channel. After three channels comes some other element of the window.
    KRO_INLINE Four<MixedAs<T>> pixel(int column, int r) const {
        const T* const first = row(r) + column * channels;
        if (channels == 4 || column < size - 1) return loadWidened<MixedAs<T>, 4>(first);
        const auto endingWithIt = loadWidened<MixedAs<T>, 4>(first - 1);
        return fromJoined<1, 4>(endingWithIt, endingWithIt);
    }

private:
    static constexpr int before = size / 2 - 1;
    Rows<const Pixel<T, channels>> corner;
};

// The windows of four cells in an image of one channel, with a lane for each cell.
template <class T, int size> struct FourWindows {
    using F = MixedAs<T>;
    Window<T, 1, size> a, b, c, d;

    KRO_INLINE FourWindows(Rows<const uint8_t> image, const Cells<F>& cells, int i)
        : a(image, cells, i), b(image, cells, i + 1), c(image, cells, i + 2), d(image, cells, i + 3) {}

    // The first four bytes of a row of each.
    KRO_INLINE Four<int32_t> words(int r) const {
        const T* const rows[] = {a.row(r), b.row(r), c.row(r), d.row(r)};
        return inserted<int32_t>([&](int i) KRO_INLINE_LAMBDA { return load((const int32_t*)rows[i]); });
    }
    KRO_INLINE Sides<F> twoTaps(int column, int r) const {
        return pairsAt(a.row(r) + column, b.row(r) + column, c.row(r) + column, d.row(r) + column);
    }
    KRO_INLINE std::array<Four<F>, 4> firstFourTaps(int r) const {
        if constexpr (sizeof(T) == 1) {
            const Four<int32_t> all = words(r);
            return {toFloat(all & 0xFF), toFloat(all >> 8 & 0xFF), toFloat(all >> 16 & 0xFF),
                    toFloat(all >> 24 & 0xFF)};
        } else if constexpr (std::is_same_v<T, float>) {
            const auto taps = [r](const auto& window) KRO_INLINE_LAMBDA {
                return Four<F>::load(window.row(r));
            };
            return transposed<F>({taps(a), taps(b), taps(c), taps(d)});
        } else {
            const Sides<F> front = twoTaps(0, r), back = twoTaps(2, r);
            return {front.left, front.right, back.left, back.right};
        }
    }
};

// Stores what mix(windows, i) gives: with one channel for the FourWindows from cell i on, else for its Window.
template <class T, int channels, int size, class Mix>
KRO_INLINE void mixWindows(const Source& source, const Cells<MixedAs<T>>& cells, uint8_t* to, Mix mix) {
    const Rows<const uint8_t> image = source.rows;  // which no store can change
    if constexpr (channels == 1) {
        storeByFours((T*)to, cells.count,
                     [&](int i) KRO_INLINE_LAMBDA { return mix(FourWindows<T, size>(image, cells, i), i); });
    } else {
        storeByPixels<channels>((T*)to, cells.count, [&](int i) KRO_INLINE_LAMBDA {
            return mix(Window<T, channels, size>(image, cells, i), i);
        });
    }
}

// What belongs to the lanes of step i of that walk, out of values for each cell.
template <int channels, class V> KRO_INLINE Four<V> lanesFor(const V* values, int i) {
    if constexpr (channels == 1) return Four<V>::load(values + i);
    else return values[i];
}

}  // namespace q6::warp::remap
