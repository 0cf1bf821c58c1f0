// The plain copy of a region, for the functions that come down to one.
#pragma once

#include "frame/image.h"

namespace q6 {

// The width is in bytes. Large images go past the caches.
void copyBytes(Size2DL size, Rows<uint8_t> dst, Rows<const uint8_t> src);

template <class P> void copyPixels(Size2DL size, Rows<P> dst, Rows<const P> src) {
    copyBytes({size.width * int64_t(sizeof(P)), size.height}, rowsOf<uint8_t>(dst), rowsOf<uint8_t>(src));
}

}  // namespace q6
