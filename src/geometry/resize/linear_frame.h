// The frame of a linear tile, pixel by pixel: it is not computed as the interior is, in floating or in fixed point.
//
// Where a border replicates, one of the two blends is left out, which shows with infinities. In fixed point, every
// blend is rounded to a whole level at once.
#pragma once

#include "geometry/resize/sums.h"
#include "geometry/resize/tile.h"
#include "kernels/row/copy.h"

namespace q6::resize {

template <int channels, class T, class Weight> class LinearFrame {
public:
    explicit LinearFrame(const Tile<T, Weight>& tile) : src(tile.src), dst(tile.dst), x(tile.x), y(tile.y) {}

    void write() const {
        if (x.border == BorderMirror) {
            writeMirrored(0, x.count, 0, y.head, foldsEverywhere);
            writeMirrored(0, x.head, y.head, y.tailStart(), true);
            writeMirrored(x.tailStart(), x.count, y.head, y.tailStart(), foldsRight);
            writeMirrored(0, x.count, y.tailStart(), y.count, foldsEverywhere);
        } else {
            replicateRow(0, 0, y.head);
            replicateColumn(0, 0, x.head);
            replicateColumn(x.srcLen - 1, x.tailStart(), x.count);
            replicateRow(y.srcLen - 1, y.tailStart(), y.count);
        }
    }

private:
    static constexpr bool isFixed = std::is_integral_v<Weight>;
    using Value = std::conditional_t<isFixed, int32_t, Weight>;
    using Channels = Lanes<Value, 4>;

    // Floating-point mirrors fold the lower row's blend into the vertical one: always on the left, else by layout.
    static constexpr bool foldsEverywhere = sizeof(T) == 2 && channels > 1;
    static constexpr bool foldsRight = !(std::is_same_v<T, double> && channels == 1);

    KRO_INLINE Channels read(int64_t column, int64_t row) const {
        return loadPixel<Value, allOf<channels>>(src.at(column * channels, row));
    }
    KRO_INLINE void put(int64_t i, int64_t j, Channels value) const {
        storePixel<allOf<channels>>(dst.at(i * channels, j), value);
    }
    KRO_INLINE Channels columnWeight(int64_t i) const { return Value(x.taps.weights[isFixed ? 2 * i + 1 : i]); }
    KRO_INLINE Channels rowWeight(int64_t j) const { return Value(y.taps.weights[j]); }

    KRO_INLINE static Channels mix(Channels first, Channels second, Channels weight) {
        if constexpr (isFixed) {
            const Channels sum = (first << weightBits) + (second - first) * weight;
            return (sum + fixedOne / 2 + ((sum >> weightBits) & 1)) >> weightBits;
        } else {
            return between(first, second, weight);
        }
    }

    [[gnu::noinline]] void replicateRow(int64_t row, int64_t top, int64_t bottom) const {
        if (top == bottom) return;
        for (int64_t i = 0; i < x.count; ++i) {
            const int64_t left = x.mapped(x.taps.index[i]), right = x.mapped(x.taps.index[i] + 1);
            put(i, top, mix(read(left, row), read(right, row), columnWeight(i)));
        }
        for (int64_t j = top + 1; j < bottom; ++j) copyRow(dst.row(j), dst.row(top), x.count * channels);
    }

    [[gnu::noinline]] void replicateColumn(int64_t column, int64_t left, int64_t right) const {
        if (left == right) return;
        for (int64_t j = y.head; j < y.tailStart(); ++j) {
            const int64_t row = y.taps.index[j];
            const Channels value = mix(read(column, row), read(column, row + 1), rowWeight(j));
            for (int64_t i = left; i < right; ++i) put(i, j, value);
        }
    }

    [[gnu::noinline]] void writeMirrored(int64_t left, int64_t right, int64_t top, int64_t bottom, bool folds) const {
        for (int64_t j = top; j < bottom; ++j) {
            const int64_t above = y.mapped(y.taps.index[j]), below = y.mapped(y.taps.index[j] + 1);
            for (int64_t i = left; i < right; ++i) {
                const int64_t first = x.mapped(x.taps.index[i]), second = x.mapped(x.taps.index[i] + 1);
                const Channels across = columnWeight(i), down = rowWeight(j);
                const Channels upper = mix(read(first, above), read(second, above), across);
                const Channels a = read(first, below), b = read(second, below);
                if (folds && !isFixed) put(i, j, upper + ((a - upper) + (b - a) * across) * down);
                else put(i, j, mix(upper, mix(a, b, across), down));
            }
        }
    }

    const Rows<const T> src;
    const Rows<T> dst;
    const TileAxis<Weight> x, y;
};

template <int channels, class T, class Weight> void linearFrame(const Tile<T, Weight>& tile) {
    LinearFrame<channels, T, Weight>(tile).write();
}

}  // namespace q6::resize
