// Border copies for other families: no checks, and pixels are their bytes.
#pragma once

#include "frame/image.h"

namespace q6 {

enum class BorderCopy { constant, replicate, mirror, wrap };

// An image's size, that of the larger one around it, and where it lies there.
struct BorderGeometry {
    Size2DL src, dst;
    int64_t top, left;

    bool isBad() const {
        return isEmpty(src) || isEmpty(dst) || top < 0 || left < 0 || src.width > dst.width - left ||
               src.height > dst.height - top;
    }
    int64_t right() const { return dst.width - src.width - left; }
};

// Copies the source to its place in the destination and makes the border around it; a source that lies there already is
// not moved. P is PixelBytes of one, three or four elements of 1, 2 or 4 bytes; wrap is for pixels of 4 bytes.
template <BorderCopy kind, class P>
void copyWithBorder(const BorderGeometry& geometry, Rows<const P> src, Rows<P> dst, const P* value = nullptr);

}  // namespace q6
