// Dilation and erosion of 64f by 3 x 3, without borders. Where two values are equal or one is NaN the second wins, so
// the order of comparisons belongs to the result. It differs with the column, in the first row, and for a single row.
#include <kro/extrema_filters.h>

#include "frame/export.h"
#include "frame/image.h"
#include "frame/steps.h"
#include "simd/sides.h"

namespace q6::extrema {
namespace {

using Pair = Lanes<double, 2>;

enum class Across { leftToRight, centreLast, centreFirst };
enum class Down { topToBottom, centreFirst, bottomToTop };

template <class Side, Across order, class Value> KRO_INLINE Value bestAcross(const double* first) {
    const Value left = loadAs<Value>(first), centre = loadAs<Value>(first + 1), right = loadAs<Value>(first + 2);
    if constexpr (order == Across::leftToRight) return Side::keep(Side::keep(left, centre), right);
    else if constexpr (order == Across::centreLast) return Side::keep(Side::keep(left, right), centre);
    else return Side::keep(centre, Side::keep(left, right));
}

template <class Side, Down order, class Value> KRO_INLINE Value bestDown(Value top, Value centre, Value bottom) {
    if constexpr (order == Down::topToBottom) return Side::keep(Side::keep(top, centre), bottom);
    else if constexpr (order == Down::centreFirst) return Side::keep(Side::keep(centre, top), bottom);
    else return Side::keep(bottom, Side::keep(centre, top));
}

// A few rows of results at once, which share the rows between them. `frame` begins above and left of the first one.
template <class Side, int rows, Down down> struct Band {
    Rows<const double> frame;
    Rows<double> dst;

    template <Across across, class Value> KRO_INLINE void filterAt(int64_t x) const {
        Value top = bestAcross<Side, across, Value>(frame.at(x, 0));
        Value centre = bestAcross<Side, across, Value>(frame.at(x, 1));
#pragma GCC unroll 4
        for (int y = 0; y < rows; ++y) {
            const Value bottom = bestAcross<Side, across, Value>(frame.at(x, y + 2));
            const Value best = bestDown<Side, down>(top, centre, bottom);
            if constexpr (std::is_same_v<Value, Pair>) best.store(dst.at(x, y));
            else store(dst.at(x, y), best);
            top = centre;
            centre = bottom;
        }
    }

    template <Across usual, Across inSecondPairs> KRO_INLINE void filter(int64_t width) const {
        int64_t x = 0;
        for (; x + 4 <= width; x += 4) {
            filterAt<usual, Pair>(x);
            filterAt<inSecondPairs, Pair>(x + 2);
        }
        for (; x < width; ++x) filterAt<usual, double>(x);
    }
};

template <class Side, int rows, Down down>
void filterBand(Rows<const double> frame, Rows<double> dst, int64_t y, int64_t width) {
    const Band<Side, rows, down> band = {frame.from(0, y), dst.from(0, y)};
    band.template filter<Across::centreLast, Across::centreFirst>(width);
}

template <class Side> StatusCode filter3x3(const double* src, int srcStep, double* dst, int dstStep, Size2D size) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    const int64_t width = size.width;
    if (srcStep < (width + 2) * 8 || dstStep < width * 8) return StatusStepTooSmall;

    const Rows<const double> frame = Rows<const double>{src, stepRoundedDown<double>(srcStep)}.from(-1, -1);
    const Rows<double> to = {dst, stepRoundedDown<double>(dstStep)};
    if (size.height == 1) {
        Band<Side, 1, Down::bottomToTop>{frame, to}.template filter<Across::leftToRight, Across::leftToRight>(width);
        return StatusOk;
    }
    filterBand<Side, 1, Down::centreFirst>(frame, to, 0, width);
    int64_t y = 1;
    for (; y + 3 <= size.height; y += 3) filterBand<Side, 3, Down::topToBottom>(frame, to, y, width);
    for (; y < size.height; ++y) filterBand<Side, 1, Down::topToBottom>(frame, to, y, width);
    return StatusOk;
}

}  // namespace
}  // namespace q6::extrema

KRO_EXPORT(kroiDilate3x3_64f_C1R, q6::extrema::filter3x3<q6::Largest>)
KRO_EXPORT(kroiErode3x3_64f_C1R, q6::extrema::filter3x3<q6::Smallest>)
