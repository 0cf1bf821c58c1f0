#include "filters/extended_image.h"

namespace q6 {

Pieces cutRegion(Size2DL region, Size2DL mask, Border border, Cut cut, int64_t nearbyPixels) {
    const Reach reach = reachOf(mask);
    const bool top = !border.top && reach.top, bottom = !border.bottom && reach.bottom;  // these are to be made
    const bool left = !border.left && reach.left, right = !border.right && reach.right;
    const bool small = region.width < mask.width + cut.smallest || region.height < mask.height + cut.smallest;
    Pieces pieces;
    if (!top && !bottom && !left && !right && (small || !cut.bandOnEverySide || border.everySideReadable())) {
        pieces.add(Place::interior, {0, 0, region.width, region.height});
        return pieces;
    }
    const int64_t extended = (region.width + mask.width - 1) * (region.height + mask.height - 1);
    if (small || (cut.free && extended <= nearbyPixels)) {
        pieces.add(Place::wholeCopy, {0, 0, region.width, region.height});
        return pieces;
    }

    const bool deep = cut.deepMirrorBand && border.kind == BorderMirror;
    const int64_t above = top ? reach.top : 0, below = bottom ? reach.bottom + (deep && mask.height == 2) : 0;
    const int64_t before = left ? reach.left : 0, after = right ? reach.right + (deep && mask.width == 2) : 0;
    // With a band on every side, the readable ones keep theirs out of the corners, which belong to the left and right.
    const bool every = cut.bandOnEverySide;
    const Reach inner = {left || !every ? before : reach.left, top || !every ? above : reach.top,
                         right || !every ? after : reach.right, bottom || !every ? below : reach.bottom};
    const int64_t width = region.width - inner.left - inner.right, height = region.height - inner.top - inner.bottom;

    if (top) pieces.add(Place::top, {0, 0, region.width, above});
    else pieces.add(Place::top, {inner.left, 0, width, inner.top});
    if (bottom) pieces.add(Place::bottom, {0, region.height - below, region.width, below});
    else pieces.add(Place::bottom, {inner.left, region.height - inner.bottom, width, inner.bottom});
    pieces.add(Place::left, {0, above, inner.left, region.height - above - below});
    pieces.add(Place::right, {region.width - inner.right, above, inner.right, region.height - above - below});
    pieces.add(Place::interior, {inner.left, inner.top, width, height});
    return pieces;
}

int64_t largestStrip(const Pieces& pieces, Size2DL mask) {
    int64_t most = 0;
    for (const Piece& piece : pieces)
        if (piece.place != Place::interior)
            most = std::max(most, (piece.width + mask.width - 1) * (piece.height + mask.height - 1));
    return most;
}

int64_t largestStrip(Size2DL region, Size2DL mask, Cut cut) {
    int64_t most = 0;
    for (unsigned type = 0; type < 32; ++type) {
        const Border border = {type & 16 ? unsigned(BorderMirror) : unsigned(BorderReplicate), bool(type & 1),
                               bool(type & 2), bool(type & 4), bool(type & 8)};
        most = std::max(most, largestStrip(cutRegion(region, mask, border, cut, 0), mask));
    }
    return most;
}

}  // namespace q6
