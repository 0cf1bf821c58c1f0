// Rows become columns. Every right-angled turn is a transposition of images that are read or written upside down.
#pragma once

#include "frame/image.h"

namespace q6 {

// Pixel (x, y) of the source, which has the given size, goes to pixel (y, x). P is Pixel<uint8_t, bytes> of 1, 2, 3, 4,
// 6, 8, 12 or 16 bytes. The images must not overlap.
template <class P> void transpose(Size2DL size, Rows<P> dst, Rows<const P> src);

// The same in place for a square of so many pixels.
template <class P> void transpose(int64_t side, Rows<P> image);

}  // namespace q6
