// A region within an image that has exactly the sides that a border type declares readable, and what filters see.
#pragma once

#include <algorithm>

#include "support/image.h"

namespace test {

template <class T> struct Bordered {
    Bordered(Size2D size, int channels, int reach, unsigned type, Placement placement = odd)
        : size(size),
          type(type),
          left(type & BorderInMemLeft ? reach : 0),
          top(type & BorderInMemTop ? reach : 0),
          image(left + size.width + (type & BorderInMemRight ? reach : 0),
                top + size.height + (type & BorderInMemBottom ? reach : 0), channels, placement) {}

    T* data() { return (T*)((char*)image.data() + top * step() + left * image.channels * int(sizeof(T))); }
    int step() const { return image.step(); }

    T seen(int x, int y, int c = 0) const {
        const int column = found(x + left, image.width), row = found(y + top, image.height);
        const bool isMade = column != x + left || row != y + top;
        return isMade && (type & 15) == BorderConstant ? constant[c] : image.get(column, row, c);
    }

    // Whether a pixel lies in a band beside a left or right border, or in a region that is smaller than the mask.
    bool isInSideBand(int x, int y, int reach) const {
        if ((type & BorderInMem) == BorderInMem) return false;
        if (size.width <= 2 * reach || size.height <= 2 * reach) return true;
        const bool isAtSide = (x < reach && !left) || (x >= size.width - reach && !(type & BorderInMemRight));
        return isAtSide && !isInUpperOrLowerBand(y, reach);
    }
    bool isInUpperOrLowerBand(int y, int reach) const {
        return (y < reach && !top) || (y >= size.height - reach && !(type & BorderInMemBottom));
    }

    const Size2D size;
    const unsigned type;
    const int left, top;
    Image<T> image;
    T constant[3] = {90, 110, 130};

private:
    int found(int i, int length) const {
        if ((type & 15) != BorderMirror || length == 1) return std::clamp(i, 0, length - 1);
        while (i < 0 || i >= length) i = i < 0 ? -i : 2 * (length - 1) - i;
        return i;
    }
};

}  // namespace test
