// An area in tiles, for work whose intermediate results lie on the stack.
//
//     forEachTile(piece, {128, 8}, [&](const Rect2DL& tile) { ... });
#pragma once

#include <kro/types.h>

#include <algorithm>

namespace q6 {

// Row by row of tiles. Those at the right and lower edges are smaller.
template <class Visit> void forEachTile(const Rect2DL& area, Size2DL largest, Visit visit) {
    for (int64_t y = 0; y < area.height; y += largest.height)
        for (int64_t x = 0; x < area.width; x += largest.width)
            visit(Rect2DL{area.x + x, area.y + y, std::min(largest.width, area.width - x),
                          std::min(largest.height, area.height - y)});
}

}  // namespace q6
