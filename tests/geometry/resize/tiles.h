// Tiles for the tests of resizing.
#pragma once

#include <kro/types.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "support/image.h"

namespace test {

struct Tile {
    Point2D offset;
    Size2D size;
};

// Nine tiles of unequal sizes, fewer in small images, whose offsets are multiples of `grain`.
inline std::vector<Tile> tilesOf(Size2D whole, int grain = 1) {
    const auto cuts = [=](int length) {
        const auto cut = [=](int at) {
            return std::min(at / grain * grain, length);
        };
        return std::vector{0, cut(grain), cut(std::max(grain, length * 3 / 5 + 1)), length};
    };
    const std::vector xs = cuts(whole.width), ys = cuts(whole.height);
    std::vector<Tile> tiles;
    for (int j = 0; j < 3; ++j)
        for (int i = 0; i < 3; ++i)
            if (xs[i] < xs[i + 1] && ys[j] < ys[j + 1])
                tiles.push_back({{xs[i], ys[j]}, {xs[i + 1] - xs[i], ys[j + 1] - ys[j]}});
    return tiles;
}

template <class I> auto* pixelAt(I& image, Point2D at) {
    using Pointer = decltype(image.data());
    traced(at);
    return Pointer((const char*)(image.data() + at.x * image.channels) + int64_t(at.y) * image.step());
}

// A copy of a part, so that the sanitizer finds every read beyond it.
template <class T> Image<T> partOf(const Image<T>& image, Point2D at, Size2D size) {
    Image<T> part(size.width, size.height, image.channels, wholeSteps[1]);
    return part.fill([&](int x, int y, int c) { return image.get(at.x + x, at.y + y, c); });
}

// The mean of what lies between two places of a row or column; pixel(i) is called only for what it touches.
template <class Pixel> double meanOver(double start, double end, Pixel pixel) {
    double sum = 0;
    for (int i = int(std::floor(start + 1e-9)); i < end - 1e-9; ++i)
        sum += (std::min<double>(end, i + 1) - std::max<double>(start, i)) * pixel(i);
    return sum / (end - start);
}

// What super-sampling is meant to give, with the source's edges repeated.
template <class T> double areaMean(const Image<T>& src, Size2D dst, double x, double y, int c) {
    const double across = double(src.width) / dst.width, down = double(src.height) / dst.height;
    return meanOver(y * down, (y + 1) * down, [&](int j) {
        return meanOver(x * across, (x + 1) * across, [&](int i) {
            return src.get(std::clamp(i, 0, src.width - 1), std::clamp(j, 0, src.height - 1), c);
        });
    });
}

inline double sinc(double x) { return x == 0 ? 1 : std::sin(M_PI * x) / (M_PI * x); }
inline double lanczos(double x, int lobes) { return std::abs(x) < lobes ? sinc(x) * sinc(x / lobes) : 0; }
inline double triangle(double x) { return std::max(0.0, 1 - std::abs(x)); }
inline double catmullRom(double x) {
    x = std::abs(x);
    return x < 1 ? (1.5 * x - 2.5) * x * x + 1 : x < 2 ? ((-0.5 * x + 2.5) * x - 4) * x + 2 : 0;
}
inline double bSpline(double x) {
    x = std::abs(x);
    return x < 1 ? (x / 2 - 1) * x * x + 2 / 3.0 : x < 2 ? std::pow(2 - x, 3) / 6 : 0;
}

// A kernel of the distance, applied around a place and divided by the sum of its weights.
template <class Kernel, class Pixel> double filteredAt(double place, int radius, Kernel kernel, Pixel pixel) {
    double sum = 0, weights = 0;
    for (int i = int(std::floor(place)) - radius + 1; i <= int(std::floor(place)) + radius; ++i) {
        const double weight = kernel(i - place);
        sum += weight * pixel(i);
        weights += weight;
    }
    return sum / weights;
}

inline double centreOf(int position, int srcLen, int dstLen) {
    return (position + 0.5) * (double(srcLen) / dstLen) - 0.5;
}

}  // namespace test
