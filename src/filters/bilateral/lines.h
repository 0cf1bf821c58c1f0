// The rows that bilateral means are made of: parts of an image's rows with a plane for each channel, and the sums of
// their weighted neighbours. They lie on the stack, aligned and padded, so that loops over them have no tails.
#pragma once

#include "frame/steps.h"
#include "kernels/row/channels.h"

namespace q6::bilateral {

template <class T> using Working = std::conditional_t<std::is_same_v<T, double>, double, float>;

// Rows of weights and sums are padded to whole blocks.
template <class W> inline constexpr int block = 64 / sizeof(W);

inline constexpr int64_t longestLine = 1024;

// Planes are `pitch` elements apart. 8-bit pixels are there twice: as they are, and converted. Functions that are not
// inlined take lines by reference: copying one that was only just made waits for all stores before it.
template <class W> struct Line {
    W* values;
    uint8_t* levels;
    int64_t pitch;

    Line from(int64_t x) const { return {values + x, levels + x, pitch}; }
};

// A plane of sums of weights, then a plane of sums of weighted values for each channel.
template <class W> struct Sums {
    W* first;
    int64_t pitch;

    W* weights() const { return first; }
    W* values(int channel) const { return first + (1 + channel) * pitch; }
};

// Adds `taps` neighbours from left to right: pixel x gets pixel x + i of the line, with the weight weights[i][x].
// Sums that only begin now have a `start`.
template <int channels, class W>
[[gnu::noinline]] void addNeighbours(Sums<W> sums, const W* start, const W* neighbours, const W* const* weights,
                                     int taps, int64_t count) {
    using Values = Lanes<W, channels == 1 ? block<W> : block<W> / 2>;  // eight registers of sums
    for (int64_t x = 0; x < count; x += Values::size) {
        Values total, weighted[channels];
        total = start ? Values(*start) : Values::load(sums.weights() + x);
#pragma GCC unroll 3
        for (int c = 0; c < channels; ++c) weighted[c] = start ? total : Values::load(sums.values(c) + x);
        int i = 0;
        do {
            const Values weight = keptInRegisters(Values::load(weights[i] + x));
            total = total + weight;
#pragma GCC unroll 3
            for (int c = 0; c < channels; ++c)
                weighted[c] = weighted[c] + Values::load(neighbours + c * sums.pitch + x + i) * weight;
        } while (++i < taps);
        total.store(sums.weights() + x);
#pragma GCC unroll 3
        for (int c = 0; c < channels; ++c) weighted[c].store(sums.values(c) + x);
    }
}

// How sums become pixels.
struct Finish {
    bool byReciprocal = false;  // multiplies by 1 / weights instead of dividing
    bool halvesUp = false;      // 8 bits; otherwise the caller's mode rounds
};

// The means take the place of the sums of values.
template <class T, int channels> [[gnu::noinline]] void makeMeans(Sums<Working<T>> sums, Finish finish, int64_t count) {
    using W = Working<T>;
    using Values = Lanes<W, block<W>>;
    for (int64_t x = 0; x < count; x += Values::size) {
        Values weights = Values::load(sums.weights() + x);
        if (finish.byReciprocal) weights = W(1) / weights;
        for (int c = 0; c < channels; ++c) {
            const Values values = Values::load(sums.values(c) + x);
            const Values mean = finish.byReciprocal ? values * weights : values / weights;
            T* const to = (T*)sums.values(c) + x;
            if constexpr (std::is_same_v<T, W>) mean.store(to);
            else saturate<T>(finish.halvesUp ? truncateToInt(mean + 0.5f) : roundToInt(mean)).store(to);
        }
    }
}

// The source and the destination of a piece: one image of whole pixels, or an image for each channel.
template <class T, int channelCount, int planes> struct Images {
    using Element = T;
    using W = Working<T>;
    using P = Pixel<T, channelCount / planes>;
    static constexpr int channels = channelCount;
    static constexpr bool hasLevels = std::is_same_v<T, uint8_t>;

    Rows<const P> src[planes];
    Rows<P> dst[planes];

    void copy(Size2DL size) const {
        for (int p = 0; p < planes; ++p)
            for (int64_t y = 0; y < size.height; ++y) copyRow(dst[p].row(y), src[p].row(y), size.width);
    }

    [[gnu::noinline]] void read(const Line<W>& line, int64_t x, int64_t y, int64_t count) const {
        T* const first = elementsOf(line);
        if constexpr (planes == channels) {
            for (int c = 0; c < channels; ++c) copyRow((P*)first + c * line.pitch, src[c].at(x, y), count);
        } else {
            splitRow<T, channels>({first, first + line.pitch, first + 2 * line.pitch}, src[0].at(x, y), count);
        }
        convertLevels(line, count);
    }

    [[gnu::noinline]] void write(Sums<W> sums, Finish finish, int64_t x, int64_t y, int64_t count) const {
        makeMeans<T, channels>(sums, finish, count);
        if constexpr (planes == channels) {
            for (int c = 0; c < channels; ++c) copyRow(dst[c].at(x, y), (const P*)sums.values(c), count);
        } else {
            const T* const means[] = {(T*)sums.values(0), (T*)sums.values(1), (T*)sums.values(2)};
            joinRows<T, channels>(dst[0].at(x, y), means, count);
        }
    }

    // The same downwards from (x, y).
    [[gnu::noinline]] void readColumn(const Line<W>& line, int64_t x, int64_t y, int64_t count) const {
        for (int c = 0; c < channels; ++c) {
            const Rows<const P> column = src[c % planes].from(x, y);
            T* const elements = elementsOf(line) + c * line.pitch;
            for (int64_t i = 0; i < count; ++i) elements[i] = load((const T*)column.row(i) + c / planes);
        }
        convertLevels(line, count);
    }

    [[gnu::noinline]] void writeColumn(Sums<W> sums, Finish finish, int64_t x, int64_t y, int64_t count) const {
        makeMeans<T, channels>(sums, finish, count);
        for (int c = 0; c < channels; ++c) {
            const Rows<P> column = dst[c % planes].from(x, y);
            const T* const means = (const T*)sums.values(c);
            for (int64_t i = 0; i < count; ++i) store((T*)column.row(i) + c / planes, means[i]);
        }
    }

private:
    static T* elementsOf(Line<W> line) { return hasLevels ? (T*)line.levels : (T*)line.values; }

    KRO_INLINE static void convertLevels(Line<W> line, int64_t count) {
        if constexpr (hasLevels) {
            for (int64_t plane = 0; plane < channels * line.pitch; plane += line.pitch)
                for (int64_t i = plane; i < plane + count; i += 16)
                    toFloat(Lanes<T, 16>::load(line.levels + i)).store(line.values + i);
        }
    }
};

// Steps count in whole elements, rounded down.
template <class P, class T> auto rowsInWholeElements(T* first, int64_t step) {
    return rowsOf<P>(first, stepRoundedDown<T>(step));
}

}  // namespace q6::bilateral
