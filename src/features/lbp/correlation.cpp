// The bits in which two images of codes differ, over windows of 5x5. Every pair of codes is counted once; the sums of
// five rows are carried down the image.
#include <kro/lbp.h>

#include "features/lbp/border.h"
#include "frame/export.h"
#include "frame/row_ring.h"
#include "frame/sizes.h"
#include "frame/tiles.h"
#include "kernels/row/copy.h"
#include "kernels/row/map.h"

namespace q6::lbp {
namespace {

constexpr int side = 5, reach = 2;
constexpr int64_t stripWidth = 2048, seenWidth = roundedUp(stripWidth + 2 * reach, 16);

using Counts = Lanes<uint8_t, 16>;

template <int N> KRO_INLINE Lanes<uint8_t, N> bitCounts(Lanes<uint8_t, N> bytes) {
    static constexpr uint8_t ofNibbles[16] = {0, 1, 1, 2, 1, 2, 2, 3, 1, 2, 2, 3, 2, 3, 3, 4};
    const Counts table = Counts::load(ofNibbles);
    return tableAt(table, bytes & 15) + tableAt(table, bitsAs<uint8_t>(bitsAs<uint16_t>(bytes) >> 4) & 15);
}
KRO_INLINE Counts bitCounts(Lanes<uint16_t, 16> words) {
    return saturate<uint8_t>(multiplyAddPairs(bitCounts(bitsAs<uint8_t>(words)), Lanes<int8_t, 32>(1)));
}

// Pieces of rows that may lie anywhere beside the region.
template <class T> class ReplicatedRows {
public:
    ReplicatedRows(Rows<const T> source, Size2DL region, Border border)
        : source(source), region(region), border(border) {}

    // `count` codes from (x, y) on, until the next call.
    const T* at(int64_t x, int64_t y, int64_t count) {
        if (!border.top) y = std::max<int64_t>(y, 0);
        if (!border.bottom) y = std::min(y, region.height - 1);
        const int64_t before = border.left ? 0 : std::clamp<int64_t>(-x, 0, count);
        const int64_t after = border.right ? 0 : std::clamp<int64_t>(x + count - region.width, 0, count);
        if (before == 0 && after == 0) return source.at(x, y);
        const int64_t copied = count - before - after;
        if (before) fillRow(made, before, source.at(0, y));
        if (copied) copyRow(made + before, source.at(x + before, y), copied);
        if (after) fillRow(made + before + copied, after, source.at(region.width - 1, y));
        return made;
    }

private:
    const Rows<const T> source;
    const Size2DL region;
    const Border border;
    alignas(16) T made[seenWidth];
};

// A column's sum is at most 80, so three of them fit in a byte; five do where codes have eight bits.
template <class T> void addNeighbours(const uint8_t* columns, T* to, int64_t width) {
    const auto sum = [](Counts a, Counts b, Counts c, Counts d, Counts e) KRO_INLINE_LAMBDA {
        return widen<T>(a + b + c) + widen<T>(d + e);
    };
    mapRow<16>(sum, width, to, columns, columns + 1, columns + 2, columns + 3, columns + 4);
}

template <class T>
void correlateStrip(ReplicatedRows<T>& first, ReplicatedRows<T>& second, int64_t shift, const Rect2DL& strip,
                    Rows<T> destination) {
    const int64_t left = strip.x - reach, seen = strip.width + 2 * reach;
    alignas(16) uint8_t rows[(side + 1) * seenWidth], columns[seenWidth];
    std::fill_n(columns, seen, 0);
    RowRing<uint8_t> ring(rows, side + 1, seenWidth);
    for (int k = 0; k <= side; ++k) std::fill_n(ring[k], seen, 0);

    const auto differing = [](auto a, auto b) KRO_INLINE_LAMBDA {
        return bitCounts(a ^ b);
    };
    const auto movedDown = [](Counts sum, Counts in, Counts out) KRO_INLINE_LAMBDA {
        return sum + in - out;
    };
    for (int64_t y = -reach; y < strip.height + reach; ++y) {
        uint8_t* const entering = ring.turn();
        const uint8_t* const leaving = ring.oldest();
        mapRow<16>(differing, seen, entering, first.at(left, y, seen), second.at(left + shift, y, seen));
        mapRow<16>(movedDown, seen, columns + 0, columns + 0, entering, leaving);
        if (y >= reach) addNeighbours(columns, destination.at(strip.x, y - reach), strip.width);
    }
}

template <class T>
StatusCode kroiLBPImageHorizCorr(const T* src1, int src1Step, const T* src2, int src2Step, T* dst, int dstStep,
                                 Size2D roiSize, int shift, unsigned borderType) {
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (isEmpty(roiSize)) return StatusBadSize;
    ReplicatedRows<T> first({src1, src1Step}, wide(roiSize), replicatingBorder(borderType));
    ReplicatedRows<T> second({src2, src2Step}, wide(roiSize), replicatingBorder(borderType));
    const int limitedShift = std::clamp(shift, -roiSize.width, roiSize.width);
    forEachTile({0, 0, roiSize.width, roiSize.height}, {stripWidth, roiSize.height}, [&](const Rect2DL& strip) {
        correlateStrip<T>(first, second, limitedShift, strip, {dst, dstStep});
    });
    return StatusOk;
}

}  // namespace
}  // namespace q6::lbp

KRO_EXPORT(kroiLBPImageHorizCorr_8u_C1R, q6::lbp::kroiLBPImageHorizCorr<uint8_t>)
KRO_EXPORT(kroiLBPImageHorizCorr_16u_C1R, q6::lbp::kroiLBPImageHorizCorr<uint16_t>)
