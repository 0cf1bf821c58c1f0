#include "transforms/convolution/tiles.h"

#include <bit>

#include "kernels/row/convert.h"
#include "transforms/image/fourier.h"
#include "transforms/packed/layout.h"

namespace q6::convolution {

using namespace transforms;

namespace {

template <int channels> void conjugate(Rows<float> spectrum, Size2DL size) {
    const auto negate = [&](int64_t x, int64_t y) {
        for (int64_t i = x * channels; i < (x + 1) * channels; ++i) spectrum.row(y)[i] = -spectrum.row(y)[i];
    };
    for (int64_t y = 0; y < size.height; ++y)
        for (int64_t u = 1; u <= pairsInPack(size.width); ++u) negate(2 * u, y);
    forEachPackColumn(size.width, [&](int64_t, int64_t x) {
        for (int64_t v = 1; v <= pairsInPack(size.height); ++v) negate(x, 2 * v);
    });
}

}  // namespace

int orderHolding(int64_t length) { return std::max(int(std::bit_width(uint64_t(length - 1))), 1); }

Tiling::Tiling(int orderX, int orderY, Size2DL kernel) : orderX(orderX), orderY(orderY) {
    yield = resultSize(size(), kernel, ShapeValid);
}

Tiling Tiling::around(Size2DL kernel, Size2DL results, int largeOrder) {
    const auto orderOf = [=](int64_t taps, int64_t length) {
        const int order = orderHolding(2 * taps);
        return order < largeOrder && length > int64_t(1) << order ? order + 1 : order;
    };
    return {orderOf(kernel.width, results.width), orderOf(kernel.height, results.height), kernel};
}

StatusCode Tiling::measureFft() {
    return kroiFFTGetSize<float>(orderX, orderY, DivInvByN, HintNone, &specSize, &initSize, &workSize);
}

ByteCount Tiling::bytes(int channels) const {
    Cursor block;
    TileMemory(block, *this, channels);
    return block.used();
}

void Tiling::shrinkTo(Size2DL src, Size2DL kernel, int channels) {
    Tiling smaller(std::min(orderX, orderHolding(src.width)), std::min(orderY, orderHolding(src.height)), kernel);
    const bool isSmaller = smaller.orderX + smaller.orderY < orderX + orderY;
    // The narrowest tiles need more memory than the next.
    if (isSmaller && smaller.measureFft() == StatusOk && smaller.bytes(channels) <= bytes(channels)) *this = smaller;
}

// The FFT's sizes are multiples of 64, and its work buffer has at least 16 bytes for each column and 64 more.
TileMemory::TileMemory(Cursor& block, const Tiling& tiling, int channels) {
    spec = block.take<uint8_t>(tiling.specSize, 64);
    init = block.take<uint8_t>(tiling.initSize);
    work = block.take<uint8_t>(tiling.workSize);
    if (tiling.countsYield) block.take<float>(roundedUp(areaOf(tiling.yield), 16));
    const ByteCount floats = areaOf(tiling.size()) * channels;
    const int64_t step = 4 * tiling.size().width * channels;
    kernel = {block.take<float>(tiling.roundsEachTile ? roundedUp(floats, 16) : floats), step};
    source = {block.take<float>(floats), step};
    block.take<float>(0, 64);
}

template <int channels>
Tiles<channels>::Tiles(const Tiling& tiling, uint8_t* buffer)
    : TileMemory(Cursor(buffer, tiling.bytes(channels) + 64), tiling, channels), size(tiling.size()) {
    kroiFFTInit<float>(tiling.orderX, tiling.orderY, DivInvByN, HintNone, spec, init);
}

template <int channels>
template <class T>
RowRange Tiles<channels>::fill(Rows<float> tile, const Operand<T>& image, Rect2DL part) const {
    const int64_t left = std::max<int64_t>(-part.x, 0), right = std::min(part.width, image.size.width - part.x);
    const int64_t top = std::max<int64_t>(-part.y, 0), bottom = std::min(part.height, image.size.height - part.y);
    const int64_t row = size.width * channels, count = (right - left) * channels;
    clear(tile.first, top * row);
    for (int64_t y = top; y < bottom; ++y) {
        if (left > 0) clear(tile.row(y), left * channels);
        mapRow<16 / sizeof(T)>([](auto values) KRO_INLINE_LAMBDA { return toFloat(values); }, count,
                               tile.at(left * channels, y), image.rows.at((part.x + left) * channels, part.y + y));
        if (right < size.width) clear(tile.at(right * channels, y), row - right * channels);
    }
    clear(tile.row(bottom), (size.height - bottom) * row);
    return {top, bottom - top};
}

// Rows of zeros are their own spectra.
template <int channels> void Tiles<channels>::transform(Rows<float> tile, RowRange filled) {
    const FourierRecord2D& record = *recordIn<FourierRecord2D>(spec);
    const Rows<float> rows = tile.from(0, filled.first);
    transformRealRows<layout>(Direction::forward, record, rows, rows, filled.count, work);
    transformPackedColumns<layout>(Direction::forward, record, tile, tile, work);
}

// Multiplying by the conjugate later would negate products after their rounding, which shows in directed modes.
template <int channels> void Tiles<channels>::transformKernel(Factor factor) {
    transform(kernel, kernelRows);
    if (factor == Factor::conjugate) conjugate<channels>(kernel, size);
}

template <int channels> void Tiles<channels>::filterSource(RowRange wanted) {
    transform(source, sourceRows);
    multiplyPacked<Factor::plain, layout>(size, source, kernel, source);
    const FourierRecord2D& record = *recordIn<FourierRecord2D>(spec);
    const Rows<float> rows = source.from(0, wanted.first);
    transformPackedColumns<layout>(Direction::inverse, record, source, source, work);
    transformRealRows<layout>(Direction::inverse, record, rows, rows, wanted.count, work);
}

template class Tiles<1>;
template class Tiles<3>;
template class Tiles<4>;
#define KRO_FILL(channels, T) template RowRange Tiles<channels>::fill(Rows<float>, const Operand<T>&, Rect2DL) const;
#define KRO_FILLS(T) KRO_FILL(1, T) KRO_FILL(3, T) KRO_FILL(4, T)
KRO_FILLS(uint8_t)
KRO_FILLS(int16_t)
KRO_FILLS(float)
KRO_FILL(1, uint16_t)

}  // namespace q6::convolution
