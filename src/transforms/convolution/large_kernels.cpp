// Direct convolution of 16s and 32f with more taps than one sum of floats can take, one channel at a time.
#include <cmath>

#include "filters/linear/linear.h"
#include "filters/linear/parted_sums.h"
#include "transforms/convolution/direct_integers.h"

namespace q6::convolution {
namespace {

using Tap = PartedSums::Tap;

// One channel of an operand.
template <class T> struct Channel {
    const Operand<T>& image;
    int channels, c;

    float at(int64_t x, int64_t y) const { return float(load(image.rows.at(x * channels + c, y))); }
};

// Along one axis, the taps that meet the source in any window of a tile, counted from the last one. The first window
// begins `at` this pixel of the source, or before it.
struct MeetingTaps {
    int first, count;
    MeetingTaps(int64_t at, int64_t tile, int64_t source, int64_t taps)
        : first(int(std::max<int64_t>(1 - at - tile, 0))), count(int(std::min(taps, source - at)) - first) {}
};

template <class T>
Rows<const float> sumTile(PartedSums& sums, Size2DL tile, Point2DL at, Channel<T> src, Channel<T> kernel) {
    const Size2DL image = src.image.size, taps = kernel.image.size;
    const MeetingTaps across(at.x, tile.width, image.width, taps.width);
    const MeetingTaps down(at.y, tile.height, image.height, taps.height);
    const auto storePixels = [&](Rows<float> to, int64_t x, int64_t y, Size2DL size) {
        x += at.x + across.first;
        y += at.y + down.first;
        const int64_t begin = std::clamp<int64_t>(-x, 0, size.width), end = std::min(size.width, image.width - x);
        for (int64_t j = 0; j < size.height; ++j) {
            float* const row = to.row(j);
            std::fill_n(row, size.width, 0.0f);  // beside the source
            if (y + j < 0 || y + j >= image.height) continue;
            for (int64_t i = begin; i < end; ++i) row[i] = src.at(x + i, y + j);
        }
    };
    Tap part[PartedSums::mostTaps];
    const auto tapsAt = [&](int x, int y, Size2D size) {
        const int64_t right = taps.width - 1 - across.first - x, bottom = taps.height - 1 - down.first - y;
        Tap* next = part;
        for (int j = 0; j < size.height; ++j)
            for (int i = 0; i < size.width; ++i) *next++ = kernel.at(right - i, bottom - j);
        return Rows<const Tap>{part, size.width * int64_t(sizeof(Tap))};
    };
    sums.add({across.count, down.count}, 1, storePixels, tapsAt);
    return sums.rounded();
}

template <class T> bool areFinite(const Operand<T>& kernel) {
    for (int64_t y = 0; y < kernel.size.height; ++y)
        for (int64_t i = 0; i < kernel.size.width; ++i)
            if (!std::isfinite(float(load(kernel.rows.at(i, y))))) return false;
    return true;
}

}  // namespace

template <int channels, class T> bool convolveInParts(const Convolution<T>& call) {
    constexpr int64_t side = PartedSums::side;
    const Size2DL size = call.plan.dst, kernel = call.kernel.size;
    const bool isFull = call.plan.path == ConvPathFullDirect;
    // The kernel is no wider than the source, but may be higher.
    if (kernel.width * std::min(kernel.height, call.src.size.height) <= mostInPlainSum<T>) return false;
    // Zeros beside the source would carry infinite taps and NaN to results that these do not reach.
    if (isFull && !areFinite<T>({call.kernel.rows, {kernel.width * channels, kernel.height}})) return false;

    const Size2DL before = isFull ? Size2DL{kernel.width - 1, kernel.height - 1} : Size2DL{0, 0};
    for (int64_t y = 0; y < size.height; y += side)
        for (int64_t x = 0; x < size.width; x += side)
            for (int c = 0; c < channels; ++c) {
                const Size2DL tile = {std::min(side, size.width - x), std::min(side, size.height - y)};
                PartedSums parts(tile, 0);
                const Rows<const float> sums = sumTile<T>(parts, tile, {x - before.width, y - before.height},
                                                          {call.src, channels, c}, {call.kernel, channels, c});
                for (int64_t j = 0; j < tile.height; ++j) {
                    T results[side];
                    if constexpr (std::is_same_v<T, float>) std::copy_n(sums.row(j), tile.width, results);
                    else storeScaled(results, sums.row(j), tile.width, call.scale);
                    for (int64_t i = 0; i < tile.width; ++i)
                        store(call.dst.at((x + i) * channels + c, y + j), results[i]);
                }
            }
    return true;
}
template bool convolveInParts<1>(const Convolution<int16_t>&);
template bool convolveInParts<3>(const Convolution<int16_t>&);
template bool convolveInParts<4>(const Convolution<int16_t>&);
template bool convolveInParts<1>(const Convolution<float>&);
template bool convolveInParts<3>(const Convolution<float>&);
template bool convolveInParts<4>(const Convolution<float>&);

}  // namespace q6::convolution
