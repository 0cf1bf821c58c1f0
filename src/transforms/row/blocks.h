// Rectangles of a large row that is seen as a matrix, copied into a block without gaps and back.
#pragma once

#include "transforms/row/values.h"

namespace q6::transforms {

// Row y of the rectangle begins at first + y * stride; four divides its width.
struct Rectangle {
    int64_t first, stride;
    int width, height;
};

template <class Source> void gatherBlock(Source from, Rectangle rectangle, float* block) {
    for (int y = 0; y < rectangle.height; ++y)
        for (int x = 0; x < rectangle.width; x += 4)
            Groups{block}.write(y * rectangle.width + x, 4, from.read(rectangle.first + y * rectangle.stride + x));
}

template <class Sink> void scatterBlock(const float* block, Rectangle rectangle, Sink to) {
    for (int y = 0; y < rectangle.height; ++y)
        for (int x = 0; x < rectangle.width; x += 4)
            to.write(rectangle.first + y * rectangle.stride + x, 4, Groups{block}.read(y * rectangle.width + x));
}

}  // namespace q6::transforms
