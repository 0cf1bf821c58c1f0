// What both deconvolutions share: their checks, the border that they give an image, and their threshold.
#pragma once

#include "simd/lanes.h"
#include "transforms/convolution/operands.h"

namespace q6::convolution {

inline constexpr float leastThreshold = 0x1p-23f;

// One channel of an image, or the real parts of a complex one.
template <class T> struct Plane {
    Rows<T> rows;
    int pitch;  // elements from pixel to pixel

    T* at(int64_t x, int64_t y) const { return rows.at(x * pitch, y); }
    Plane from(int64_t x, int64_t y) const { return {rows.from(x * pitch, y), pitch}; }
    operator Plane<const T>() const { return {rows, pitch}; }
};
template <class T> Plane<T> channelOf(T* first, int64_t step, int channel, int channels) {
    return {{first + channel, step}, channels};
}

// A square kernel, and how far the border reaches that it asks for.
struct Blur {
    Plane<const float> taps;
    int64_t side;

    int64_t before() const { return side / 2; }
    int64_t after() const { return (side - 1) / 2; }
};

// Copies an image to (before, before) of a plane and gives it a border: the nearest pixel, times the share of the
// kernel that still reaches the image from there.
void extend(Plane<float> extended, Plane<const float> image, Size2DL size, Blur blur, float threshold);

// Values whose magnitude exceeds the threshold; the others, and NaN, become 0.
template <int N> KRO_INLINE Lanes<float, N> above(Lanes<float, N> values, float threshold) {
    return values & bitsAs<float>(absolute(values) > threshold);
}
void copyAbove(Plane<float> to, Plane<const float> from, Size2DL size, float threshold);

// The checks of a run whose pointers are good. Region and border must fit into `room`.
StatusCode checkRun(Size2D size, int srcStep, int dstStep, int channels, int kernelSize, Size2D room);

}  // namespace q6::convolution
