// What box filters and window sums of all element types share.
#pragma once

#include "filters/box/sums.h"
#include "frame/row_ring.h"

namespace q6 {

// One call, after its checks.
template <class T, class Result = T> struct BoxCall {
    Rows<const T> src;
    Rows<Result> dst;
    Size2DL region, mask;
    Border border;
    const T* value;
    Cursor buffer;

    bool inPlace() const { return src.first == dst.first; }
    // Regions no larger than the mask are read as a whole before anything is written.
    bool readWhole() const {
        return !border.everySideReadable() && (region.width <= mask.width || region.height <= mask.height);
    }
};

// Where sums that round begin afresh.
inline constexpr Cut boxCut = {.bandOnEverySide = true, .deepMirrorBand = true};

// The pieces of that cut. A right band that is deeper than usual covers the end of the bands along a readable top and
// bottom: those go on below it, and it is written later.
inline Pieces boxPieces(Size2DL region, Size2DL mask, Border border) {
    Pieces pieces = cutRegion(region, mask, border, boxCut, 0);
    for (int i = 0; i < pieces.count; ++i) {
        Piece& band = pieces.pieces[i];
        const bool isReadable =
            (band.place == Place::top && border.top) || (band.place == Place::bottom && border.bottom);
        if (isReadable) band.width = region.width - mask.width + 1;
    }
    return pieces;
}

// The work buffer as the size query counts it.
struct SumWindowBufferParts {
    ByteCount stripBytes, rowBytes, copyBytes, pointerBytes;
    ByteCount total() const { return stripBytes + rowBytes + copyBytes + pointerBytes; }
};
SumWindowBufferParts boxBufferParts(Size2DL region, Size2DL mask, int element, int channels);

template <class T> T* advanced(T* row, int64_t elements) { return row + elements; }
template <class T> KeepAlpha<T> advanced(KeepAlpha<T> kept, int64_t elements) { return {kept.row + elements}; }

// Row by row into the image. In place, `held` rows wait in `room` until no later window reads what they replace.
template <class T, Layout layout> class ResultRows {
public:
    ResultRows(Rows<T> image, int64_t width, int64_t held, T* room)
        : image(image), elements(width * layout.channels), held(held), waiting(room, held, elements) {}

    auto row(int64_t y) {  // where to write row y; rows go from top to bottom
        T* const to = held ? waiting.turn() : image.row(y);
        if (held && y >= held) moveHome(to, y - held);
        if constexpr (layout.keepsAlpha()) return KeepAlpha<T>{to};
        else return to;
    }
    void finish(int64_t height) {  // after the last row
        for (int64_t y = std::max<int64_t>(height - held, 0); y < height; ++y)
            moveHome(waiting[held - (height - y)], y);
    }

private:
    [[gnu::noinline]] void moveHome(const T* from, int64_t y) const {
        if constexpr (layout.keepsAlpha()) {
            const KeepAlpha<T> to = {image.row(y)};
            mapRow<16 / sizeof(T)>([](auto a) KRO_INLINE_LAMBDA { return a; }, elements, to, from);
        } else {
            __builtin_memcpy(image.row(y), from, size_t(elements) * sizeof(T));
        }
    }

    const Rows<T> image;
    const int64_t elements, held;
    RowRing<T> waiting;
};

template <class T, Layout layout> void boxFilter(const BoxCall<T>&);

template <class T> using WindowSum = std::conditional_t<sizeof(T) == 1, int32_t, float>;
template <class T> using SumCall = BoxCall<T, WindowSum<T>>;
template <class T, Layout layout> void sumExactly(const SumCall<T>&);  // for masks whose sums cannot round
template <class T, Layout layout> void sumInFloats(const SumCall<T>&);

}  // namespace q6
