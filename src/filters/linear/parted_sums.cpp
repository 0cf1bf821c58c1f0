#include "filters/linear/parted_sums.h"

#include "frame/sizes.h"

namespace q6 {
namespace {

using Floats = Lanes<float, 4>;

constexpr int mostInFloats = 72;  // products

}  // namespace

// As high as the pixels of a whole tile allow. Low kernels are cut into wider parts, whose rows still fit in one sum.
Size2D PartedSums::partOf(Size2D kernel, int channels) {
    constexpr int widest = 24;
    const int width = evenPart(kernel.width, std::max(widest, mostInFloats / (kernel.height * channels)));
    const int pitch = int(side) + (width - 1) * channels;
    return {width, evenPart(kernel.height, std::min(mostTaps / width, capacity / pitch - int(side)))};
}

void PartedSums::addPart(Rows<const Floats> taps, Size2D part, int64_t pitch, int channels) {
    const int rowsInFloats = mostInFloats / part.width;
    const auto add = [&](int i, auto windowOf) KRO_INLINE_LAMBDA {  // to the fours from i on
        for (int begin = 0; begin < part.height; begin += rowsInFloats) {
            const int end = std::min(begin + rowsInFloats, part.height);
            Floats floats[atOnce] = {};
            for (int y = begin; y < end; ++y) {
                const Floats* const row = taps.row(y);
                int64_t offset = y * pitch;
#pragma GCC unroll 2
                for (int x = 0; x < part.width; ++x, offset += channels) {
                    const Floats tap = row[x];
#pragma GCC unroll 8
                    for (int k = 0; k < atOnce; ++k) floats[k] = floats[k] + Floats::load(windowOf(k) + offset) * tap;
                }
            }
            for (int k = 0; k < atOnce; ++k) sums[i + k] = sums[i + k] + widen<double>(floats[k]);
        }
    };
    for (int i = 0; i < fours; i += atOnce) {
        if (across == atOnce) {  // a row of the tile needs but one address
            const float* const first = pixels + i / atOnce * pitch;
            add(i, [=](int k) KRO_INLINE_LAMBDA { return first + 4 * k; });
        } else {
            const float* first[atOnce];
            for (int k = 0; k < atOnce; ++k) {
                const int four = std::min(i + k, fours - 1);
                first[k] = pixels + four / across * pitch + four % across * 4;
            }
            add(i, [&](int k) KRO_INLINE_LAMBDA { return first[k]; });
        }
    }
}

Rows<const float> PartedSums::rounded() {
    for (int i = 0; i < fours; ++i) toFloat(sums[i]).store(pixels + 4 * i);
    return {pixels, 16 * across};
}

}  // namespace q6
