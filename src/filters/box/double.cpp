// The box filter on 64f without borders. Sums run on from pixel to pixel and from row to row, each addition rounded, so
// the way they run is part of the results.
#include <kro/filters.h>

#include <algorithm>

#include "frame/export.h"
#include "frame/image.h"
#include "frame/steps.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

using Pair = Lanes<double, 2>;

// The sums of `width` neighbours along one row, produced from left to right in portions of an even number of pixels.
class RowSums {
public:
    RowSums(const double* row, int width, bool runsByOne, bool lastRow)
        : at(row),
          width(width),
          way(runsByOne                  ? byOne
              : width == 3 || width == 5 ? afresh
              : lastRow                  ? lastByTwo
                                         : byTwo) {
        if (way == byOne) {
            double sum = width > 1 ? load(row) : 0.0;
            for (int i = 1; i < width - 1; ++i) sum += load(row + i);
            running = sum;
        } else if (way != afresh) {  // two sums that start at neighbours
            const int count = way == byTwo ? width - 1 : width - 2;
            int i = way == byTwo || width % 2 ? 1 : 0;
            running = i ? Pair::load(row) : Pair(0.0);
            for (; i + 2 <= count; i += 2) running = running + (Pair::load(row + i) + Pair::load(row + i + 1));
            if (i < count) running = running + Pair::load(row + i);
        }
    }

    // More pixels follow these when `more` is set.
    void next(double* sums, int64_t count, bool more) {
        switch (way) {
        case byOne: {
            double sum = running.r[0][0];
            for (int64_t x = 0; x < count; ++x) {
                sums[x] = sum + load(at + x + width - 1);
                sum = sums[x] - load(at + x);
            }
            running = sum;
            break;
        }
        case afresh:
            for (int64_t x = 0; x < count; ++x) {
                const double* const p = at + x;
                sums[x] = width == 3 ? (load(p) + load(p + 1)) + load(p + 2)
                                     : ((load(p) + load(p + 1)) + (load(p + 2) + load(p + 3))) + load(p + 4);
            }
            break;
        case byTwo:
        case lastByTwo:
            for (int64_t x = 0; x < count; x += 2) {
                const double* const p = at + x;
                const double* const end = p + width;
                const bool two = x + 1 < count;
                const auto loadLast = [=](const double* q) KRO_INLINE_LAMBDA {
                    return two ? Pair::load(q) : Pair(load(q));
                };
                const Pair sum = running + (way == byTwo ? loadLast(end - 1) : Pair::load(end - 2) + loadLast(end - 1));
                if (two) sum.store(sums + x);
                else sums[x] = sum.r[0][0];
                if (!more && x + 2 >= count) break;
                const Pair leaving = Pair::load(p) + Pair::load(p + 1);
                running = way == byTwo ? (sum + Pair::load(end)) - leaving : sum - leaving;
            }
        }
        at += count;
    }

private:
    const double* at;
    const int width;
    const enum { byOne, afresh, byTwo, lastByTwo } way;
    Pair running = 0.0;
};

StatusCode kroiFilterBox(const double* src, int srcStep, double* dst, int dstStep, Size2D size, Size2D mask,
                         Point2D anchor) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size) || isEmpty(mask)) return StatusBadSize;
    if (srcStep < (int64_t(size.width) + mask.width - 1) * 8 || dstStep < int64_t(size.width) * 8) return StatusBadStep;

    const Rows<const double> window =
        Rows<const double>{src, stepRoundedDown<double>(srcStep)}.from(-int64_t(anchor.x), -int64_t(anchor.y));
    const Rows<double> rows = {dst, stepRoundedDown<double>(dstStep)};
    const double factor = 1.0 / (double(mask.width) * double(mask.height));
    const int64_t height = size.height, before = int64_t(mask.height) - 1;  // source rows before the first result

    // The destination stores what is needed later: a row's sums until the row gets its result, and in one row ahead the
    // sum of all rows under the mask but the last.
    for (int64_t y = 0; y < height + before; ++y) {
        RowSums sums(window.row(y), mask.width, mask.width <= 2 || mask.height == 1, y == height + before - 1);
        constexpr int64_t portion = 256;
        for (int64_t left = 0; left < size.width; left += portion) {
            double added[portion];
            const int64_t count = std::min(portion, size.width - left);
            sums.next(added, count, left + count < size.width);
            const int64_t result = y - before;  // the row that gets its result now
            double* const total = rows.at(left, std::min(y < before ? before : y, height - 1));
            if (before == 0) {
                for (int64_t x = 0; x < count; ++x) store(total + x, factor * added[x]);
            } else if (result < 0) {
                double* const own = rows.at(left, std::min(y, height - 1));
                for (int64_t x = 0; x < count; ++x) {
                    store(total + x, y == 0 ? added[x] : load(total + x) + added[x]);
                    if (own != total) store(own + x, added[x]);
                }
            } else if (result == height - 1) {
                for (int64_t x = 0; x < count; ++x) store(total + x, factor * (load(total + x) + added[x]));
            } else {
                double* const done = rows.at(left, result);
                double* const nextTotal = rows.at(left, std::min(y + 1, height - 1));
                for (int64_t x = 0; x < count; ++x) {
                    const double sum = load(total + x) + added[x], leaving = load(done + x);
                    store(done + x, factor * sum);
                    store(total + x, added[x]);
                    store(nextTotal + x, sum - leaving);
                }
            }
        }
    }
    return StatusOk;
}

}  // namespace
}  // namespace q6

KRO_EXPORT(kroiFilterBox_64f_C1R, q6::kroiFilterBox)
