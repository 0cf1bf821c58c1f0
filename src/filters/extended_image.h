// Pixels beyond a region: read where they are memory, made where they are not, and the interior is never copied.
//
// A filter's region becomes a few pieces. What a piece sees is either all memory, and the kernel runs where the pixels
// lie, or it is built as a small packed strip, and the kernel runs there. Kernels know nothing of borders: they get
// rows whose surroundings can be read.
//
//     ExtendedImage<uint8_t> image({src, srcStep}, region, mask, border, &value);
//     for (const Piece& piece : image.pieces({.free = true}))
//         maxima(image.around(piece, strips), Rows<uint8_t>{dst, dstStep}.from(piece.x, piece.y), piece, mask);
//
// P is a whole pixel (uint8_t, Pixel<float, 3>), moved as its bytes.
#pragma once

#include <algorithm>

#include "filters/border.h"
#include "frame/sizes.h"
#include "frame/tiles.h"
#include "kernels/row/copy.h"

namespace q6 {

// Where a family cuts its region. Unless the cut is free, results show it, and these values belong to the result.
struct Cut {
    bool free = false;             // no result shows the cut, so a small region may be copied whole
    int smallest = 1;              // cut regions at least this much larger than the mask, copy the others whole
    bool bandOnEverySide = false;  // a readable side gets a band of its own as well, unless all four are readable
    bool deepMirrorBand = false;   // beside a mirrored side, a mask side of 2 gets a band two pixels deep
};

enum class Place { top, bottom, left, right, interior, wholeCopy };
struct Piece : Rect2DL {  // in pixels from the region's first one
    Place place;

    bool isAtReadableSide(Border border) const {
        return (place == Place::top && border.top) || (place == Place::bottom && border.bottom) ||
               (place == Place::left && border.left) || (place == Place::right && border.right);
    }
};

struct Pieces {  // one kernel call each: the bands, then the interior
    Piece pieces[5];
    int count = 0;
    const Piece* begin() const { return pieces; }
    const Piece* end() const { return pieces + count; }
    Piece* begin() { return pieces; }
    Piece* end() { return pieces + count; }
    Piece& interior() { return pieces[count - 1]; }
    bool areWholeCopy() const { return pieces[0].place == Place::wholeCopy; }  // then filtering in place needs no care
    void add(Place place, Rect2DL area) {
        if (area.width > 0 && area.height > 0) pieces[count++] = {area, place};
    }
};

// Small strips are built in this many bytes on the stack, in the first cache, and not in the caller's buffer. Several
// images of one call share them.
inline constexpr int64_t nearbyBytes = 8192;

Pieces onePiece(Place place, Size2DL region);
Pieces cutRegion(Size2DL region, Size2DL mask, Border border, Cut cut, int64_t nearbyPixels);

// Pixels that the strips need at most: of these pieces, or whatever the border type.
int64_t largestStrip(const Pieces& pieces, Size2DL mask);
int64_t largestStrip(Size2DL region, Size2DL mask, Cut cut);

// ---- Small regions in large buffers
//
// People filter an image in tiles, with the buffer of the largest. The sizes that queries answer grow with the region
// except in one place: a region that is large enough to be cut needs less than a smaller one that is copied whole.
//
//     const auto bytes = [&](Size2DL size) { return bufferBytes(size, mask); };
//     const int64_t strip = pixelsOfStrips<P>(leastBytes(region, smallestCut, bytes));
//     forEachPart(pieces, mask, strip, [&](const Piece& part) { kernel(image.around(part, buffer), part); });

// The least that a query answers for this region or a larger one, when it counts regions from `smallestCut` on as cut.
template <class Query> ByteCount leastBytes(Size2DL region, Size2DL smallestCut, Query bytes) {
    const Size2DL cut = {std::max(region.width, smallestCut.width), std::max(region.height, smallestCut.height)};
    const bool isCut = cut.width == region.width && cut.height == region.height;
    return isCut ? bytes(region) : std::min(bytes(region), bytes(cut));
}

// The largest strip that such a buffer can hold, or the stack; for each of several images.
template <class P> int64_t pixelsOfStrips(ByteCount bytes, int images = 1) {
    return std::max<int64_t>(bytes.value(), nearbyBytes) / images / int64_t(sizeof(P));
}

// How much of a piece is filtered at once: as much of a whole copy as such a strip can hold, and of others all.
Size2DL largestPart(const Piece& piece, Size2DL mask, int64_t pixelsOfStrips);

template <class Filter>
KRO_INLINE void forEachPart(const Pieces& pieces, Size2DL mask, int64_t pixelsOfStrips, Filter filter) {
    for (const Piece& piece : pieces)
        forEachTile(piece, largestPart(piece, mask, pixelsOfStrips), [&](const Rect2DL& part) KRO_INLINE_LAMBDA {
            filter(Piece{part, piece.place});
        });
}

// The region with all that its masks see, as one image that goes on from readable memory into made pixels.
template <class P, int images = 1> class ExtendedImage {
public:
    // value is read only where a constant border is made.
    ExtendedImage(Rows<const P> source, Size2DL region, Size2DL mask, Border border, const P* value)
        : source(source),
          region(region),
          mask(mask),
          reach(reachOf(mask)),
          border(border),
          value(value),
          memory(grown(region, readableReach(reach, border))) {}

    Pieces pieces(Cut cut) const { return cutRegion(region, mask, border, cut, nearbyPixels); }

    // The piece with its surroundings readable, until the next call: where it lies, or as a strip built for it.
    Rows<const P> around(const Rect2DL& piece, P* strips) {
        return isMemory(seenBy(piece)) ? source.from(piece.x, piece.y) : copied(piece, strips);
    }

    // The same, as a strip in any case.
    Rows<const P> copied(const Rect2DL& piece, P* strips) {
        const Rect2DL seen = seenBy(piece);
        P* const strip = seen.width * seen.height <= nearbyPixels ? nearby : strips;
        if (isNarrowBand(seen)) buildByColumns(seen, strip);
        else build(seen, strip);
        return Rows<const P>{strip, seen.width * int64_t(sizeof(P))}.from(reach.left, reach.top);
    }

private:
    static constexpr int64_t nearbyPixels = nearbyBytes / images / int64_t(sizeof(P));

    static Rect2DL grown(Size2DL size, Reach by) {
        return {-by.left, -by.top, by.left + size.width + by.right, by.top + size.height + by.bottom};
    }

    Rect2DL seenBy(const Rect2DL& piece) const {
        return {piece.x - reach.left, piece.y - reach.top, piece.width + mask.width - 1,
                piece.height + mask.height - 1};
    }

    bool isMemory(const Rect2DL& seen) const {
        return seen.x >= memory.x && seen.x + seen.width <= memory.x + memory.width && seen.y >= memory.y &&
               seen.y + seen.height <= memory.y + memory.height;
    }

    // The left and right bands of masks up to 5x5: rows so short that setting out on each takes most of the time.
    bool isNarrowBand(const Rect2DL& seen) const {
        return seen.width <= 6 && seen.y >= memory.y && seen.y + seen.height <= memory.y + memory.height;
    }

    void buildByColumns(const Rect2DL seen, P* strip) const {
        for (int64_t x = 0; x < seen.width; ++x) {
            const int64_t wanted = seen.x + x - memory.x;
            const int64_t found = placeInside(border.kind, wanted, memory.width);
            const bool isConstant = found != wanted && border.isConstant();
            const Rows<const P> column = isConstant ? Rows<const P>{value, 0} : source.from(memory.x + found, seen.y);
#pragma GCC unroll 4
            for (int64_t y = 0; y < seen.height; ++y)
                __builtin_memcpy(strip + y * seen.width + x, column.row(y), sizeof(P));
        }
    }

    // Beside small masks there are one or two pixels, for which a pattern to fill with is not worth making.
    KRO_INLINE static void fillSide(P* to, int64_t count, const P* pixel) {
        if (count > 2) return fillRow(to, count, pixel);
        if (count > 0) __builtin_memcpy(to, pixel, sizeof(P));
        if (count > 1) __builtin_memcpy(to + 1, pixel, sizeof(P));
    }

    // Whatever the loop needs is copied: for all the compiler knows, the stores could change the members.
    void build(const Rect2DL seen, P* strip) const {
        const Rows<const P> readable = source.from(memory.x, memory.y);
        const int64_t width = memory.width, height = memory.height, top = seen.y - memory.y;
        const unsigned kind = border.kind;
        const P* const constant = border.isConstant() ? value : nullptr;
        const int64_t left = std::max<int64_t>(memory.x - seen.x, 0);  // pixels to make on either side
        const int64_t right = std::max<int64_t>(seen.x + seen.width - memory.x - width, 0);
        const int64_t first = seen.x + left - memory.x, copied = seen.width - left - right;
        for (int64_t y = top; y < top + seen.height; ++y, strip += seen.width) {
            const bool isMade = y < 0 || y >= height;
            if (isMade && constant) {
                fillRow(strip, seen.width, constant);
                continue;
            }
            const P* const row = readable.row(isMade ? placeInside(kind, y, height) : y);
            copyRow(strip + left, row + first, copied);
            P* const end = strip + left + copied;
            if (kind == BorderMirror) {
                for (int64_t x = 0; x < left; ++x) store(strip + x, load(row + mirrored(x - left, width)));
                for (int64_t x = 0; x < right; ++x) store(end + x, load(row + mirrored(width + x, width)));
            } else {
                fillSide(strip, left, constant ? constant : row);
                fillSide(end, right, constant ? constant : row + width - 1);
            }
        }
    }

    const Rows<const P> source;
    const Size2DL region, mask;
    const Reach reach;
    const Border border;
    const P* const value;
    const Rect2DL memory;  // the region and its readable sides
    alignas(64) P nearby[nearbyPixels];
};

// Filtering in place: a finished band waits in the work buffer until the interior has been read.
template <class P> class Results {
public:
    Results(Rows<P> destination, P* waiting) : destination(destination), waiting(waiting) {}  // null: not in place

    Rows<P> of(const Piece& piece) {  // where to write the piece
        if (!waiting || piece.place == Place::interior) return destination.from(piece.x, piece.y);
        const Rows<P> band = {waiting, piece.width * int64_t(sizeof(P))};
        waiting += piece.width * piece.height;
        move(destination.from(piece.x, piece.y), band, piece);  // some filters keep a channel
        rows[bands.count] = band;
        bands.add(piece.place, piece);
        return band;
    }

    void moveBandsHome() {
        for (int i = 0; i < bands.count; ++i)
            move(rows[i], destination.from(bands.pieces[i].x, bands.pieces[i].y), bands.pieces[i]);
    }

private:
    static void move(Rows<const P> from, Rows<P> to, const Rect2DL& size) {
        const int64_t width = size.width, height = size.height;
        for (int64_t y = 0; y < height; ++y) copyRow(to.row(y), from.row(y), width);
    }

    const Rows<P> destination;
    P* waiting;
    Pieces bands;
    Rows<P> rows[5];
};

}  // namespace q6
