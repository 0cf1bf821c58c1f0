// Medians the plain way.
#pragma once

#include <algorithm>
#include <cmath>

#include "support/memory.h"

namespace test {

// With -0 before +0, and NaNs beyond the infinity of their sign.
template <class T> T middleOf(std::vector<T> values) {
    const auto isLess = [](T a, T b) {
        if constexpr (std::is_floating_point_v<T>) return std::strong_order(a, b) < 0;
        else return a < b;
    };
    std::nth_element(values.begin(), values.begin() + values.size() / 2, values.end(), isLess);
    return values[values.size() / 2];
}

// valueAt(x, y) for the cells of a mask, row by row.
template <class ValueAt> auto windowOf(Size2D mask, ValueAt valueAt) {
    std::vector<decltype(valueAt(0, 0))> values;
    for (int y = 0; y < mask.height; ++y)
        for (int x = 0; x < mask.width; ++x) values.push_back(valueAt(x, y));
    return values;
}

// The image with expected(x, y, c) in the channels that a layout writes.
template <class T, class Expected> Image<T> withChannels(Image<T> image, int written, Expected expected) {
    image.fill([&](int x, int y, int c) { return c < written ? expected(x, y, c) : image.get(x, y, c); });
    return image;
}

}  // namespace test
