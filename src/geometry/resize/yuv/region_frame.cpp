#include "geometry/resize/yuv/region_frame.h"

#include <algorithm>

#include "geometry/resize/sums.h"

namespace q6::resize {

namespace {

enum class Band { top, middle, bottom };

// The samples that a position reads along one axis, with the edge repeated, and their weights.
template <int taps> struct Window {
    Window(int64_t index, const float* given, int64_t length) : leavesStart(index < taps / 2 - 1) {
        for (int k = 0; k < taps; ++k) at[k] = std::clamp<int64_t>(index - (taps / 2 - 1) + k, 0, length - 1);
        std::copy_n(given, weightsFor(taps), weights);
    }

    // Taps on the same sample become one.
    void fold() {
        count = 1;
        for (int k = 1; k < taps; ++k) {
            if (at[k] == at[count - 1]) {
                weights[count - 1] += weights[k];
            } else {
                at[count] = at[k];
                weights[count++] = weights[k];
            }
        }
    }

    // The orders in which the products of weights and value(sample) are added.
    template <class Value> float inTurn(Value value) const {
        float sum = term(0, value);
        for (int k = 1; k < count; ++k) sum += term(k, value);
        return sum;
    }
    template <class Value> float firstFourInPairs(Value value) const {
        float sum = (term(0, value) + term(1, value)) + (term(2, value) + term(3, value));
        for (int k = 4; k < std::min(count, taps); ++k) sum += term(k, value);
        return sum;
    }
    template <class Value> float fromOutside(Value value) const {
        return term(0, value) + term(5, value) + term(1, value) + term(4, value) + term(2, value) + term(3, value);
    }
    template <class Value> float term(int k, Value value) const { return value(at[k]) * weights[k]; }

    bool leavesStart;
    int count = taps;
    int64_t at[taps];
    float weights[taps] = {};
};

// Sums that rounding errors left just below a half count as halves.
uint8_t roundedHalfUp(float value) {
    constexpr double aboveHalf = 0.5000001;
    return uint8_t(std::clamp(int(double(value) + aboveHalf), 0, 255));
}

// The samples of one kind, Y, U or V, in one destination column.
template <int taps> struct Column {
    Rows<const uint8_t> src;  // from the first sample of this kind on
    int stride;
    Window<taps> x;

    float sample(int64_t i, int64_t row) const { return *src.at(i * stride, row); }

    float filtered(int64_t row, Band band) const {
        const auto value = [&](int64_t i) {
            return sample(i, row);
        };
        if (band != Band::middle) return taps == 6 ? x.fromOutside(value) : x.firstFourInPairs(value);
        constexpr int fewestInPairs = taps == 6 ? 5 : 4;  // after folding
        const bool isInPairs = !x.leavesStart && x.count >= fewestInPairs;
        return isInPairs ? x.firstFourInPairs(value) : x.inTurn(value);
    }
};

// The lower row's blend is folded into the vertical one.
void writeColumn(Rows<uint8_t> dst, const Column<2>& column, const PairBlock& image, int64_t height, int64_t first,
                 int64_t end, Band band) {
    const auto [left, right] = column.x.at;
    const float across = column.x.weights[0];
    for (int64_t j = first; j < end; ++j) {
        const Window<2> y(image.y.index[j], image.y.weights + j, height);
        float value = between(column.sample(left, y.at[0]), column.sample(right, y.at[0]), across);
        if (band == Band::middle) {
            const float a = column.sample(left, y.at[1]), b = column.sample(right, y.at[1]);
            value += ((a - value) + (b - a) * across) * y.weights[0];
        }
        *dst.row(j) = roundedHalfUp(value);
    }
}

// Columns are folded in the middle band, and rows in the top one.
template <int taps>
void writeColumn(Rows<uint8_t> dst, Column<taps> column, const PairBlock& image, int64_t height, int64_t first,
                 int64_t end, Band band) {
    if (band == Band::middle) column.x.fold();
    float ring[8];  // of filtered rows: a power of two that holds all taps
    const auto filtered = [&](int64_t row) {
        return ring[size_t(row) % std::size(ring)];
    };
    int64_t next = 0;  // the first row that is not yet filtered
    for (int64_t j = first; j < end; ++j) {
        Window<taps> y(image.y.index[j], image.y.weights + j * taps, height);
        for (next = std::max(next, y.at[0]); next <= y.at[taps - 1]; ++next)
            ring[size_t(next) % std::size(ring)] = column.filtered(next, band);
        if (band == Band::top) y.fold();
        *dst.row(j) = roundedHalfUp(band == Band::top ? y.inTurn(filtered) : y.firstFourInPairs(filtered));
    }
}

}  // namespace

template <int taps> void writeFrame(const PairBlock& image, Size2DL srcSize, Frame frame) {
    const auto write = [&](Band band, int64_t top, int64_t bottom, int64_t left, int64_t right) {
        if (top == bottom) return;
        for (int64_t byte = left * pairBytes; byte < right * pairBytes; ++byte) {
            const bool isLuma = byte % 2 == 0;
            const int stride = isLuma ? pixelBytes : pairBytes;
            const Taps<float> x = (isLuma ? image.x.luma : image.x.chroma).from(byte / stride, weightsFor(taps));
            const Window<taps> window(*x.index / stride, x.weights, srcSize.width * pixelBytes / stride);
            const Column<taps> column = {image.src.from(byte % stride, 0), stride, window};
            writeColumn(image.dst.from(byte, 0), column, image, srcSize.height, top, bottom, band);
        }
    };
    const int64_t bottomStart = image.height - frame.bottom;
    write(Band::top, 0, frame.top, 0, image.pairs);
    write(Band::middle, frame.top, bottomStart, 0, frame.left);
    write(Band::middle, frame.top, bottomStart, image.pairs - frame.right, image.pairs);
    write(Band::bottom, bottomStart, image.height, 0, image.pairs);
}
template void writeFrame<2>(const PairBlock&, Size2DL, Frame);
template void writeFrame<4>(const PairBlock&, Size2DL, Frame);
template void writeFrame<6>(const PairBlock&, Size2DL, Frame);

}  // namespace q6::resize
