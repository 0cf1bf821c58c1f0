// How many pixels lie between two bounds.
#include <kro/statistics.h>

#include "frame/export.h"
#include "kernels/row/map.h"
#include "simd/ranges.h"
#include "statistics/totals.h"

namespace q6 {
namespace {

using namespace statistics;

// Masks are -1, so subtracting them counts.
template <class T> struct Counts {
    static constexpr int step = 48 / sizeof(T);
    static constexpr int64_t room = std::numeric_limits<UnsignedLike<T>>::max();
    using Values = Lanes<T, step>;

    // A NaN is never inside, but everything is above a lower bound that is one.
    KRO_INLINE auto isInside(Values values) const {
        if constexpr (std::is_integral_v<T>) return clamped(values, lower, upper) == values;
        else return ~(values < lower) & (values <= upper);
    }
    KRO_INLINE void add(Values values) { counts = counts - isInside(keptInRegisters(values)); }
    KRO_INLINE auto lanes() const { return foldLanes<12>(widen<int64_t>(bitsAs<UnsignedLike<T>>(counts))); }

    Values lower, upper;
    Mask<T, step> counts = SignedLike<T>(0);
};

template <class T, Layout layout>
StatusCode kroiCountInRange(const T* src, int srcStep, Size2D roiSize, int* counts, Constants<T, layout> lowerBounds,
                            Constants<T, layout> upperBounds) {
    const T *const lower = valuesOf<T>(lowerBounds), *const upper = valuesOf<T>(upperBounds);
    if (anyNull(src, counts, lower, upper)) return StatusNullPointer;
    if (srcStep < 1) return StatusBadStep;
    if (isEmpty(roiSize)) return StatusBadSize;
    for (int c = 0; c < layout.written; ++c)
        if (load(lower + c) > load(upper + c)) return StatusBadInterval;

    using Values = typename Counts<T>::Values;
    const Counts<T> tally = {Values::load(Repeated(lower, layout).at(0)), Values::load(Repeated(upper, layout).at(0))};
    const Totals totals = addUp<layout.channels>(tally, wide(roiSize), rowsOf<T>(src, srcStep));
    const auto countsFillers = tally.isInside(T(0));
    for (int c = 0; c < layout.written; ++c)
        store(counts + c, int(totals.of[c] - (countsFillers.get(c) ? totals.fillers : 0)));
    return StatusOk;
}

}  // namespace
}  // namespace q6

using namespace q6;
KRO_EXPORT_C1_C3_AC4(kroiCountInRange_8u, R, kroiCountInRange, uint8_t)
KRO_EXPORT_C1_C3_AC4(kroiCountInRange_32f, R, kroiCountInRange, float)
