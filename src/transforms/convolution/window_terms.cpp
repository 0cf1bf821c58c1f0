// Energies and variances of all windows of a tile. Sums down the columns follow the rows that enter and leave; along a
// row of results, a running sum follows the columns that do.
#include <algorithm>

#include "simd/few.h"
#include "simd/running_totals.h"
#include "transforms/convolution/matching.h"

namespace q6::convolution {
namespace {

using Doubles = Lanes<double, 4>;

// The sums of `window` neighbouring columns, four positions at a time. Columns count as 0 from `width` on.
class SlidingDoubles {
public:
    KRO_INLINE SlidingDoubles(const double* columns, int64_t width, int64_t window)
        : columns(columns), width(width), window(window) {
        Doubles sums = 0.0;
        int64_t x = 0;
        for (; x + 4 <= window; x += 4) sums = sums + Doubles::load(columns + x);
        double sum = runningSums<1>(sums).get(3);
        for (; x < window; ++x) sum += columns[x];
        windows.soFar = sum;
    }

    KRO_INLINE Doubles next(int64_t x) {
        const Doubles changes = Doubles::load(columns + std::min(x + window, width)) - Doubles::load(columns + x);
        return windows.before(changes);
    }

private:
    const double* const columns;
    const int64_t width, window;
    RunningTotals<double, 4> windows;
};

template <WindowTerm term> class Columns {
public:
    // Four zeros follow each row of sums.
    Columns(int64_t width, double* work) : width(width), squares(work), sums(work + width + 4) {
        clear(work, 2 * (width + 4));
    }

    // Rows that are null do not exist.
    KRO_INLINE void move(const float* entering, const float* leaving) {
        int64_t x = 0;
        for (; x + 4 <= width; x += 4) moveSome<4>(x, entering, leaving);
        for (; x < width; ++x) moveSome<1>(x, entering, leaving);
    }

    void writeTerms(float* terms, int64_t count, Size2DL window) {
        const double share = 1.0 / double(window.width * window.height);
        SlidingDoubles ofSquares(squares, width, window.width), ofValues(sums, width, isVariance ? window.width : 0);
        Lanes<double, 2> largest = peak;
        for (int64_t x = 0; x < count; x += 4) {
            Doubles value = ofSquares.next(x);
            largest = maximum(largestOf(value), largest);
            if constexpr (isVariance) {
                const Doubles sum = ofValues.next(x);
                value = value - sum * sum * share;
            }
            const Doubles error = repeatedLast<2, 4>(largest * runningError);
            const Lanes<float, 4> four = toFloat(value & bitsAs<double>(~(value < error)));
            if (x + 4 <= count) four.store(terms + x);
            else
                for (int i = 0; x + i < count; ++i) terms[x + i] = four.get(i);
        }
        peak = largest;
    }

private:
    static constexpr bool isVariance = term == WindowTerm::variance;

    KRO_INLINE static Lanes<double, 2> largestOf(Doubles a) {
        const __m128d two = _mm_max_pd((__m128d)a.r[0], (__m128d)a.r[1]);
        return eachRegister<Lanes<double, 2>>(
            [&](int) KRO_INLINE_LAMBDA { return _mm_max_pd(two, _mm_shuffle_pd(two, two, 1)); });
    }

    template <int count> KRO_INLINE void moveSome(int64_t x, const float* entering, const float* leaving) {
        const auto at = [=](const float* row) KRO_INLINE_LAMBDA {
            return row ? loadWidened<double, 4, count>(row + x) : Doubles(0.0);
        };
        const Doubles in = at(entering), out = at(leaving), change = in - out;
        (Doubles::load(squares + x) + change * (in + out)).store(squares + x);
        if constexpr (isVariance) (Doubles::load(sums + x) + change).store(sums + x);
    }

    const int64_t width;
    double *const squares, *const sums;
    Lanes<double, 2> peak = 0.0;  // the largest sum of squares so far, in both lanes
};

}  // namespace

template <WindowTerm term>
void windowTerms(Rows<float> terms, Size2DL size, const Operand<float>& tile, Size2DL window, double* work) {
    Columns<term> columns(std::min(tile.size.width, size.width + window.width - 1), work);
    for (int64_t y = 0; y < window.height; ++y) columns.move(tile.rows.row(y), nullptr);
    columns.writeTerms(terms.row(0), size.width, window);
    for (int64_t y = 1; y < size.height; ++y) {
        const int64_t entering = y + window.height - 1;
        if (entering < tile.size.height) columns.move(tile.rows.row(entering), tile.rows.row(y - 1));
        else columns.move(nullptr, tile.rows.row(y - 1));
        columns.writeTerms(terms.row(y), size.width, window);
    }
}
template void windowTerms<WindowTerm::energy>(Rows<float>, Size2DL, const Operand<float>&, Size2DL, double*);
template void windowTerms<WindowTerm::variance>(Rows<float>, Size2DL, const Operand<float>&, Size2DL, double*);

}  // namespace q6::convolution
