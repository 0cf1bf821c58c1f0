// Border copies for other families: no checks, and pixels are their bytes.
#pragma once

#include "frame/image.h"

namespace q6 {

enum class BorderCopy { constant, replicate, mirror, wrap };

// Copies the source to `place` in the destination and makes the border around it; a source that lies there already is
// not moved. P is PixelBytes of one, three or four elements of 1, 2 or 4 bytes; wrap is for pixels of 4 bytes.
template <BorderCopy kind, class P>
void copyWithBorder(Rows<const P> src, Size2DL srcSize, Rows<P> dst, Size2DL dstSize, Point2DL place,
                    const P* value = nullptr);

}  // namespace q6
