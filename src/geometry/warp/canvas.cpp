#include "geometry/warp/canvas.h"

#include "kernels/row/copy.h"

namespace q6::warp {

AnyPixel pixelOf(const double values[4], int dataType) {
    AnyPixel pixel = {};
    withElementType(dataType, [&]<class T>(T) { storeNarrowed<4>((T*)pixel.bytes, Lanes<double, 4>::load(values)); });
    return pixel;
}

template <class P> [[gnu::noinline]] static void fillRows(Size2DL size, Rows<P> rows, const P* pixel) {
    const Filling<P> filling(pixel);
    forEachRow(
        size, [&](int64_t count, P* row) KRO_INLINE_LAMBDA { filling.fill(row, count); }, rows);
}

void Canvas::fill(Bound2DL rect, const void* pixel) const {
    if (rect.isEmpty()) return;
    withPixelType(dataType, channels, [&]<class T>(T, auto channels) {
        using P = PixelBytes<T, channels()>;
        fillRows({rect.width(), rect.height()}, rowsOf<P>(rows).from(rect.x0, rect.y0), (const P*)pixel);
    });
}

}  // namespace q6::warp
