/*
 * Decides how a region is cut into bands and an interior, and how many pixels the strips built for
 * the bands can take. cutRegion gets the depth of the bands from madeBands and either returns a
 * single piece or lets bandsAndInterior lay out up to five. Both forms of largestStrip measure
 * such cuts, so a change to the cutting also changes the buffer sizes derived from them. No state
 * is kept between calls.
 */
#include "filters/extended_image.h"

namespace q6 {

namespace {

// How deep the bands are that need made pixels.
Reach madeBands(Size2DL mask, Border border, Cut cut) {
    const Reach reach = reachOf(mask), readable = readableReach(reach, border);
    Reach made = {reach.left - readable.left, reach.top - readable.top, reach.right - readable.right,
                  reach.bottom - readable.bottom};
    if (cut.deepMirrorBand && border.kind == BorderMirror) {
        // A mask side of 2 reaches one pixel in all, so the band grows from 1 to 2, and only if
        // that pixel lies on this side and must be made.
        if (mask.width == 2 && made.right > 0) made.right = 2;
        if (mask.height == 2 && made.bottom > 0) made.bottom = 2;
    }
    return made;
}

// Made bands above and below take the corners; readable ones leave them to the left and right.
Pieces bandsAndInterior(Size2DL region, Reach made, Reach bands) {
    const Rect2DL interior = {bands.left, bands.top, region.width - bands.left - bands.right,
                              region.height - bands.top - bands.bottom};
    const auto across = [&](int64_t y, int64_t depth, bool isMade) {
        return isMade ? Rect2DL{0, y, region.width, depth} : Rect2DL{interior.x, y, interior.width, depth};
    };
    // Take 10 x 8 pixels with bands one deep, of which only the top is made: top is 10 x 1, bottom
    // 8 x 1, left and right 1 x 7 and the interior 8 x 6, together all 80 pixels, none twice.
    const int64_t heightOfSides = region.height - made.top - made.bottom;
    Pieces pieces;
    pieces.add(Place::top, across(0, bands.top, made.top > 0));
    pieces.add(Place::bottom, across(region.height - bands.bottom, bands.bottom, made.bottom > 0));
    pieces.add(Place::left, {0, made.top, bands.left, heightOfSides});
    pieces.add(Place::right, {region.width - bands.right, made.top, bands.right, heightOfSides});
    // Stays last: Pieces::interior() relies on it, and add() drops empty bands, so no other index
    // is fixed.
    pieces.add(Place::interior, interior);
    return pieces;
}

}  // namespace

Pieces onePiece(Place place, Size2DL region) {
    Pieces pieces;
    pieces.add(place, {0, 0, region.width, region.height});
    return pieces;
}

Pieces cutRegion(Size2DL region, Size2DL mask, Border border, Cut cut, int64_t nearbyPixels) {
    const Reach made = madeBands(mask, border, cut);
    const bool isSmall = region.width < mask.width + cut.smallest || region.height < mask.height + cut.smallest;
    const bool hasReadableBands = cut.bandOnEverySide && !isSmall && !border.everySideReadable();
    const bool hasMadeBands = made.left > 0 || made.top > 0 || made.right > 0 || made.bottom > 0;
    // Comes before the test for small regions: where nothing has to be made, even a tiny region is
    // filtered where it lies.
    if (!hasMadeBands && !hasReadableBands) return onePiece(Place::interior, region);

    const int64_t extended = (region.width + mask.width - 1) * (region.height + mask.height - 1);
    // With nearbyPixels of 0 the second condition never holds, and only small regions are copied
    // whole.
    if (isSmall || (cut.free && extended <= nearbyPixels)) return onePiece(Place::wholeCopy, region);

    const Reach readable = hasReadableBands ? readableReach(reachOf(mask), border) : Reach{};
    const Reach bands = {made.left + readable.left, made.top + readable.top, made.right + readable.right,
                         made.bottom + readable.bottom};
    return bandsAndInterior(region, made, bands);
}

Size2DL largestPart(const Piece& piece, Size2DL mask, int64_t pixelsOfStrips) {
    // Solves (width + mask.width - 1) * (rows + mask.height - 1) <= pixelsOfStrips for rows: 320
    // pixels, a width of 30 and a 3 x 3 mask give 320 / 32 - 2 = 8.
    const int64_t rows = pixelsOfStrips / (piece.width + mask.width - 1) - (mask.height - 1);
    if (piece.place != Place::wholeCopy || rows >= piece.height) return {piece.width, piece.height};
    if (rows >= 4) return {piece.width, rows / 4 * 4};  // some kernels filter rows in pairs, or four at a time
    if (rows >= 1) return {piece.width, rows};
    // Not even one full row fits, so the row is split as well; the width stays positive as long as
    // the strip holds one whole mask.
    return {pixelsOfStrips / mask.height - (mask.width - 1), 1};  // under masks of one row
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
    // The border is not known here, so the largest strip over the combinations of readable sides
    // counts.
    for (const unsigned kind : {BorderReplicate, BorderMirror})  // constant borders are cut like replicated ones
        for (unsigned sides = 0; sides <= BorderInMem; sides += BorderInMemTop)
            most = std::max(most, largestStrip(cutRegion(region, mask, borderOf(kind | sides), cut, 0), mask));
    return most;
}

}  // namespace q6
