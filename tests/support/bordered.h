// What the masks of a filter with borders see, pixel by pixel: `Bordered` is a region with memory of its own, `Seen`
// looks at a region of any image.
#pragma once

#include <algorithm>

#include "support/image.h"

namespace test {

// Which of `length` readable pixels stands for the one at i; negative where the border's constant does.
inline int sourcePlace(int i, int length, unsigned border) {
    if (i >= 0 && i < length) return i;
    if ((border & 15) == BorderConstant) return -1;
    if ((border & 15) != BorderMirror || length == 1) return std::clamp(i, 0, length - 1);
    while (i < 0 || i >= length) i = i < 0 ? -i : 2 * (length - 1) - i;
    return i;
}

// A region within an image that has exactly the sides that its border type declares readable.
template <class T> struct Bordered {
    // Sides in memory are reach.width columns or reach.height rows deep.
    Bordered(Size2D size, int channels, Size2D reach, unsigned border, Placement placement = odd)
        : size(size),
          border(border),
          left(border & BorderInMemLeft ? reach.width : 0),
          top(border & BorderInMemTop ? reach.height : 0),
          image(left + size.width + (border & BorderInMemRight ? reach.width : 0),
                top + size.height + (border & BorderInMemBottom ? reach.height : 0), channels, placement),
          constant(constants(channels)) {}
    Bordered(Size2D size, int channels, int reach, unsigned border, Placement placement = odd)
        : Bordered(size, channels, {reach, reach}, border, placement) {}

    // Those of a constant border, for the first `count` channels.
    static Constants<T> constants(int count) {
        return Constants<T>(count, [c = 0]() mutable { return 90.25 + 20 * c++; });
    }

    T* data() { return image.at(left, top); }
    int step() const { return image.step(); }

    T get(int x, int y, int c = 0) const {
        const int column = sourcePlace(x + left, image.width, border), row = sourcePlace(y + top, image.height, border);
        return column < 0 || row < 0 ? constant[c] : image.get(column, row, c);
    }

    // Whether a pixel lies in a band beside a left or right border, or in a region that is smaller than the mask.
    bool isInSideBand(int x, int y, int reach) const {
        if ((border & BorderInMem) == BorderInMem) return false;
        if (size.width <= 2 * reach || size.height <= 2 * reach) return true;
        const bool isAtSide = (x < reach && !left) || (x >= size.width - reach && !(border & BorderInMemRight));
        return isAtSide && !isInUpperOrLowerBand(y, reach);
    }
    bool isInUpperOrLowerBand(int y, int reach) const {
        return (y < reach && !top) || (y >= size.height - reach && !(border & BorderInMemBottom));
    }

    const Size2D size;
    const unsigned border;
    const int left, top;
    Image<T> image;
    const Constants<T> constant;
};

struct Region {
    int x, y, width, height;
};  // in a larger image

template <class T> T* firstOf(Image<T>& image, Region region) { return image.at(region.x, region.y); }

inline constexpr uint8_t borderConstants[] = {200, 3, 77, 9};

// Pixels by their place in the image: those of the region and of its readable sides, as far as the mask reaches, and
// beyond them what the border makes, with `borderConstants`.
template <class T> class Seen {
public:
    Seen(const Image<T>& image, Region region, Size2D mask, unsigned border) : image(image), border(border) {
        const int left = border & BorderInMemLeft ? (mask.width - 1) / 2 : 0;
        const int top = border & BorderInMemTop ? (mask.height - 1) / 2 : 0;
        const int right = border & BorderInMemRight ? mask.width / 2 : 0;
        const int bottom = border & BorderInMemBottom ? mask.height / 2 : 0;
        readable = {region.x - left, region.y - top, left + region.width + right, top + region.height + bottom};
    }
    T get(int x, int y, int c) const {
        const int column = sourcePlace(x - readable.x, readable.width, border);
        const int row = sourcePlace(y - readable.y, readable.height, border);
        return column < 0 || row < 0 ? T(borderConstants[c]) : image.get(readable.x + column, readable.y + row, c);
    }

private:
    const Image<T>& image;
    const unsigned border;
    Region readable;
};

}  // namespace test
