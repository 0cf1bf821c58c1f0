// What the masks of a filter with borders see, pixel by pixel.
#pragma once

#include "support/image.h"

namespace test {

struct Region {
    int x, y, width, height;
};  // in a larger image
inline constexpr uint8_t borderConstants[] = {200, 3, 77, 9};

// Pixels as the masks see them: those of the region and of its readable sides, and beyond them what the border makes.
template <class T> class Seen {
public:
    Seen(const Image<T>& image, Region region, Size2D mask, unsigned border) : image(image), border(border) {
        const int left = (mask.width - 1) / 2, top = (mask.height - 1) / 2;
        x0 = region.x - (border & BorderInMemLeft ? left : 0);
        y0 = region.y - (border & BorderInMemTop ? top : 0);
        x1 = region.x + region.width + (border & BorderInMemRight ? mask.width - 1 - left : 0);
        y1 = region.y + region.height + (border & BorderInMemBottom ? mask.height - 1 - top : 0);
    }
    T get(int x, int y, int c) const {
        x = index(x, x0, x1);
        y = index(y, y0, y1);
        return x < 0 || y < 0 ? T(borderConstants[c]) : image.get(x, y, c);
    }

private:
    int index(int i, int first, int end) const {  // -1: the constant
        if (i >= first && i < end) return i;
        if ((border & 15) == BorderConstant) return -1;
        if ((border & 15) == BorderReplicate) return i < first ? first : end - 1;
        while (end - first > 1 && (i < first || i >= end)) i = i < first ? 2 * first - i : 2 * (end - 1) - i;
        return end - first == 1 ? first : i;
    }
    const Image<T>& image;
    const unsigned border;
    int x0, y0, x1, y1;
};

// The first pixel of a region.
template <class T> T* firstOf(Image<T>& image, Region region) {
    return (T*)((uint8_t*)image.data() + region.y * image.step() + region.x * image.channels * int(sizeof(T)));
}

}  // namespace test
