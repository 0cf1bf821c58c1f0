// The linear filter with more float taps than one sum in single precision may hold.
#include "filters/linear/float_sums.h"
#include "filters/linear/kernels.h"
#include "filters/linear/parted_sums.h"
#include "kernels/map_image.h"
#include "kernels/row/convert.h"

namespace q6 {

template <class T>
static void filterTile(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderRecord& spec) {
    const FloatTaps taps(spec);
    const auto storePixels = [=](Rows<float> to, int64_t x, int64_t y, Size2DL seen) {
        mapImage<16, C1>([](auto pixels) KRO_INLINE_LAMBDA { return widen<float>(pixels); }, seen, to,
                         window.from(x, y));
    };
    const auto tapsAt = [=](int x, int y, Size2D) {
        return Rows<const Floats>{taps.row(y) + x, taps.width * int64_t(sizeof(Floats))};
    };
    PartedSums sums(size, spec.offset);
    sums.add(spec.kernel, channels, storePixels, tapsAt);
    if constexpr (std::is_same_v<T, float>)
        mapImage<4, C1>([](auto sum) KRO_INLINE_LAMBDA { return sum; }, size, dst, sums.rounded());
    else krosConvert<T>(sums.rounded(), dst, size, spec.roundMode, 0);
}

template <class T>
void filterManyTaps(Rows<const T> window, Rows<T> dst, Size2DL size, int channels, const FilterBorderRecord& spec) {
    constexpr int64_t side = PartedSums::side;
    const Size2DL elements = {size.width * channels, size.height};
    for (int64_t y = 0; y < elements.height; y += side)
        for (int64_t x = 0; x < elements.width; x += side) {
            const Size2DL tile = {std::min(side, elements.width - x), std::min(side, elements.height - y)};
            filterTile(window.from(x, y), dst.from(x, y), tile, channels, spec);
        }
}
template void filterManyTaps(Rows<const uint8_t>, Rows<uint8_t>, Size2DL, int, const FilterBorderRecord&);
template void filterManyTaps(Rows<const int16_t>, Rows<int16_t>, Size2DL, int, const FilterBorderRecord&);
template void filterManyTaps(Rows<const uint16_t>, Rows<uint16_t>, Size2DL, int, const FilterBorderRecord&);
template void filterManyTaps(Rows<const float>, Rows<float>, Size2DL, int, const FilterBorderRecord&);

}  // namespace q6
