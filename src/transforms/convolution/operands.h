// What convolution and template matching are given: two images with sizes of their own, and the AlgType word.
#pragma once

#include <kro/convolution.h>

#include <cstring>

#include "frame/image.h"

namespace q6::convolution {

template <class T> struct Operand {
    Rows<const T> rows;
    Size2DL size;  // in pixels
};

constexpr unsigned algorithmOf(unsigned algType) { return algType & 0xFF; }
constexpr unsigned normalisationOf(unsigned algType) { return algType & 0xFF00; }
constexpr unsigned shapeOf(unsigned algType) { return algType & 0xFF0000; }

constexpr Size2DL resultSize(Size2DL src, Size2DL kernel, unsigned shape) {
    if (shape == ShapeFull) return {src.width + kernel.width - 1, src.height + kernel.height - 1};
    if (shape == ShapeValid) return {src.width - kernel.width + 1, src.height - kernel.height + 1};
    return src;
}

constexpr Size2D asSize2D(Size2DL fitting) { return {int(fitting.width), int(fitting.height)}; }

template <class T> void clear(T* first, int64_t count) { std::memset((char*)first, 0, size_t(count) * sizeof(T)); }

inline void copyFloats(Rows<float> to, Rows<const float> from, Size2DL elements) {
    for (int64_t y = 0; y < elements.height; ++y)
        std::memcpy((char*)to.row(y), (const char*)from.row(y), size_t(elements.width) * sizeof(float));
}

}  // namespace q6::convolution
