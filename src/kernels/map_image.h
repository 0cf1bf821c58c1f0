// mapRow for regions: an element-wise image function is its checks and one call of mapImage.
#pragma once

#include "frame/image.h"
#include "kernels/row/map.h"

namespace q6 {

// Rows whose pixels have several elements where the destination has one, or 16 pixels that serve every position.
template <int channels, class T> struct PixelRows {
    Rows<const T> rows;
    int64_t advance = channels;
    PixelRows(Rows<const T> rows) : rows(rows) {}
    PixelRows(const Repeated<T>& values) : rows{values.at(0), 0}, advance(0) {}
};

namespace map {

template <class T> KRO_INLINE T* rowOf(Rows<T> rows, int64_t y) { return rows.row(y); }
template <int channels, class T> KRO_INLINE Pixels<channels, T> rowOf(const PixelRows<channels, T>& pixels, int64_t y) {
    return {pixels.rows.row(y), pixels.advance};
}
template <class T> KRO_INLINE const Repeated<T>& rowOf(const Repeated<T>& values, int64_t) { return values; }
template <int channels, class T> KRO_INLINE bool isGapless(const PixelRows<channels, T>& pixels, int64_t count) {
    return isGapless(pixels.rows, count * pixels.advance);
}
template <class T> KRO_INLINE bool isGapless(const Repeated<T>&, int64_t) { return true; }
template <class... Images> KRO_INLINE bool areGapless(int64_t elements, const Images&... images) {
    return (isGapless(images, elements) && ...);
}

}  // namespace map

// Runs the kernel over a region given in pixels. Three and four channels are one channel on a longer row, a region
// without gaps is one long row, and AC4 keeps the destination's alpha. Sources are Rows, PixelRows or Repeated.
template <int N, Layout layout, class Kernel, class T, class... From>
KRO_INLINE void mapImage(Kernel kernel, Size2DL size, Rows<T> dst, const From&... from) {
    size.width *= layout.channels;
    if (map::areGapless(size.width, dst, from...)) size = {size.width * size.height, 1};
    for (int64_t y = 0; y < size.height; ++y) {
        if constexpr (layout.keepsAlpha())
            mapRow<N>(kernel, size.width, KeepAlpha<T>{dst.row(y)}, map::rowOf(from, y)...);
        else mapRow<N>(kernel, size.width, dst.row(y), map::rowOf(from, y)...);
    }
}

// Images of one, three and four channels can share a function that is compiled once: it takes shared<layout> and the
// size in these terms. AC4 stays itself.
template <Layout layout> inline constexpr Layout shared = layout.keepsAlpha() ? layout : C1;
template <Layout layout, class Size> constexpr Size2DL sharedSize(Size size) {
    return {wide(size).width * (layout.channels / shared<layout>.channels), wide(size).height};
}

namespace map {
template <class Kernel, Layout layout, class T, class... From>
[[gnu::noinline]] void image(Size2DL size, Rows<T> dst, const From&... from) {
    mapImage<16 / sizeof(T), layout>(Kernel(), size, dst, from...);
}
}  // namespace map

// mapImage for kernels that are types without state, shared in this way.
template <class Kernel, Layout layout, class T, class... From>
KRO_INLINE void mapShared(Size2D size, Rows<T> dst, const From&... from) {
    map::image<Kernel, shared<layout>>(sharedSize<layout>(size), dst, from...);
}

}  // namespace q6
