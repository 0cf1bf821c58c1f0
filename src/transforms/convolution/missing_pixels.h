// Missing pixels of 32f images. The FFT would spread each over a whole tile, so the level of the others takes their
// place, and the scores of the windows that hold one are made afterwards.
#pragma once

#include <algorithm>
#include <bit>
#include <cmath>

#include "kernels/huge_values.h"
#include "kernels/map_image.h"
#include "kernels/row/fold.h"
#include "transforms/convolution/operands.h"

namespace q6::convolution {

// What has no square in single precision marks a missing pixel, such as the -3.4e38 of height maps, and so do infinity
// and NaN. Bits are compared, since NaNs raise an exception otherwise.
inline constexpr float leastMark = 0x1p64f;
inline bool isMissing(float pixel, float least = leastMark) {
    return std::bit_cast<int32_t>(std::fabs(pixel)) >= std::bit_cast<int32_t>(least);
}
template <int N> KRO_INLINE Lanes<int32_t, N> isMissing(Lanes<float, N> pixels, float least = leastMark) {
    return bitsAs<int32_t>(absolute(pixels)) >= std::bit_cast<int32_t>(least);
}

inline bool missesPixels(Rows<const float> image, Size2DL size, float least = leastMark) {
    return !areOrdinary(image, size.width, size.height, least);
}

// Gives missing pixels the mean of the others: beside zeros, the contrast of a bright image would drown in rounding.
// Returns whether there are any.
inline bool fillMissing(Rows<float> image, Size2DL size, float least) {
    if (!missesPixels(image, size, least)) return false;
    Lanes<double, 8> sum = 0.0, count = 0.0;
    const auto take = [&](auto pixels) KRO_INLINE_LAMBDA {
        const auto isThere = bitsAs<float>(~isMissing(pixels, least));
        sum = sum + widen<double>(pixels & isThere);
        count = count + widen<double>(isThere & 1.0f);
    };
    for (int64_t y = 0; y < size.height; ++y) foldRow<8>(take, size.width, NAN, (const float*)image.row(y));
    double total = 0, pixelsThere = 0;
    addByChannel(&total, 1, sum);
    addByChannel(&pixelsThere, 1, count);
    const auto filled = [least, level = float(total / std::max(pixelsThere, 1.0))](auto pixels) KRO_INLINE_LAMBDA {
        return select(isMissing(pixels, least), decltype(pixels)(level), pixels);
    };
    mapImage<4, C1>(filled, size, image, Rows<const float>(image));
    return true;
}

// Calls visit(x, y) once for each of `count` windows that misses a pixel; the first window begins at `first`. `done`
// has room for a row: how many windows of each column are dealt with.
template <class Visit>
void forEachTornWindow(const Operand<float>& src, Size2DL window, Point2DL first, Size2DL count, float least,
                       int64_t* done, Visit visit) {
    std::fill_n(done, count.width, 0);
    const int64_t left = std::max<int64_t>(first.x, 0), top = std::max<int64_t>(first.y, 0);
    const int64_t right = std::min(first.x + count.width + window.width - 1, src.size.width);
    const int64_t bottom = std::min(first.y + count.height + window.height - 1, src.size.height);
    for (int64_t y = top; y < bottom; ++y) {
        if (!missesPixels(src.rows.from(left, y), {right - left, 1}, least)) continue;
        const int64_t begin = y - first.y - window.height + 1, end = std::min(y - first.y + 1, count.height);
        int64_t column = 0;
        for (int64_t x = left; x < right; ++x) {
            if (!isMissing(load(src.rows.at(x, y)), least)) continue;
            column = std::max(column, x - first.x - window.width + 1);
            for (; column <= std::min(x - first.x, count.width - 1); ++column) {
                for (int64_t row = std::max(begin, done[column]); row < end; ++row) visit(column, row);
                done[column] = end;
            }
        }
    }
}

}  // namespace q6::convolution
