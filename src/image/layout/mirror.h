// Images with their rows, their columns or both in reverse order.
#pragma once

#include "image/layout/copy.h"
#include "kernels/row/channels.h"
#include "kernels/row/reverse.h"

namespace q6 {

// Whether the order of the rows is reversed, and that of the columns.
struct Reversed {
    bool rows, columns;
};

// Part is what moves of a pixel P: all of it, or all but the alpha channel.
template <class Part, class P>
[[gnu::noinline]] void mirror(Size2DL size, Rows<P> dst, Rows<const P> src, Reversed reversed) {
    if (reversed.rows) dst = dst.upsideDown(size.height);
    if (reversed.columns) {
        const auto reverseRows = [=](auto blocks) KRO_INLINE_LAMBDA {
            for (int64_t y = 0; y < size.height; ++y) reverseRow<Part, blocks()>(dst.row(y), src.row(y), size.width);
        };
        // Blocks of one register take little longer than the loop around them; pixels of 3 parts have larger ones.
        const bool isLong = 16 % sizeof(Part) == 0 && size.width * int64_t(sizeof(P)) >= 256;
        if (isLong) reverseRows(Constant<4>());
        else reverseRows(Constant<1>());
    } else if constexpr (sizeof(Part) == sizeof(P)) {
        copyPixels(size, dst, src);
    } else {
        for (int64_t y = 0; y < size.height; ++y)
            copyParts<sizeof(Part), Others::storedBack>(dst.row(y), src.row(y), size.width);
    }
}

}  // namespace q6
