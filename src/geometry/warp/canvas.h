// Destination images whose type is known only at run time, so that all forms of a warp share the code around their
// samplers.
#pragma once

#include "geometry/warp/plane.h"
#include "simd/array_of.h"

namespace q6::warp {

// Calls function(T()) with the element type of a DataType that warps take.
template <class Function> auto withElementType(int dataType, Function function) {
    switch (dataType) {
    case DataType8u: return function(uint8_t());
    case DataType16u: return function(uint16_t());
    case DataType16s: return function(int16_t());
    case DataType32f: return function(float());
    default: return function(double());
    }
}

// Calls function(T(), channels) with the number of channels, 1, 3 or 4, as a constant.
template <class Function> auto withPixelType(int dataType, int channels, Function function) {
    return withElementType(dataType, [&](auto element) {
        if (channels == 1) return function(element, Constant<1>());
        if (channels == 3) return function(element, Constant<3>());
        return function(element, Constant<4>());
    });
}

// The bytes of one pixel of any type.
struct AnyPixel {
    alignas(16) uint8_t bytes[32];
};

// Border values as a pixel: rounded in the current mode and saturated. What no int holds gives the lowest integer.
AnyPixel pixelOf(const double values[4], int dataType);

// A destination image from pixel (0, 0) on. Planes are canvases of one channel each.
struct Canvas {
    Rows<uint8_t> rows;
    int dataType, channels;

    int pixelBytes() const { return bytesOf(dataType) * channels; }
    uint8_t* at(int64_t x, int64_t y) const { return rows.at(x * pixelBytes(), y); }
    void fill(Bound2DL rect, const void* pixel) const;  // the rectangle may be empty
};

}  // namespace q6::warp
