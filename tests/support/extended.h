// A random region with exactly the surroundings that its border type promises, and the plain rule for all other pixels.
#pragma once

#include <algorithm>

#include "support/image.h"

namespace test {

template <class T> class Extended {
public:
    // Sides in memory are reach.width columns or reach.height rows deep.
    Extended(Size2D size, int channels, Size2D reach, unsigned border, unsigned seed, Placement placement = {3, 24})
        : left(border & BorderInMemLeft ? reach.width : 0),
          top(border & BorderInMemTop ? reach.height : 0),
          kind(border & 15),
          memory(left + size.width + (border & BorderInMemRight ? reach.width : 0),
                 top + size.height + (border & BorderInMemBottom ? reach.height : 0), channels, placement),
          value(channels, [next = 0]() mutable { return next += 70; }) {
        memory.fillRandom(seed);
    }

    const T* data() const { return (const T*)((const char*)memory.data() + top * step()) + left * memory.channels; }
    int step() const { return memory.step(); }

    T get(int x, int y, int c = 0) const {
        const int column = mapped(x + left, memory.width), row = mapped(y + top, memory.height);
        return kind == BorderConstant && (column != x + left || row != y + top) ? value[c] : memory.get(column, row, c);
    }

    const int left, top;
    const unsigned kind;
    Image<T> memory;
    const Constants<T> value;

private:
    int mapped(int i, int length) const {
        if (kind != BorderMirror || length == 1) return std::clamp(i, 0, length - 1);
        while (i < 0 || i >= length) i = i < 0 ? -i : 2 * (length - 1) - i;
        return i;
    }
};

}  // namespace test
