// Energies and variances of all windows of a tile, from running sums in double precision. The first row of windows
// follows the columns that enter and leave. In each later row a running sum says what every window gains over the one
// above it. With floats the order of these additions can show in a last bit, so it is fixed.
#include <algorithm>

#include "simd/few.h"
#include "simd/joined.h"
#include "transforms/convolution/matching.h"

namespace q6::convolution {
namespace {

using Doubles = Lanes<double, 4>;

// Zeros follow it, and rows below the tile have nothing else.
struct TileRow {
    const float* first;
    int64_t width;

    KRO_INLINE Sums<double> at(int64_t x) const { return Sums<double>::of(x < width ? first[x] : 0.0); }
    KRO_INLINE Sums<Doubles> fourAt(int64_t x) const {
        if (x + 4 <= width) [[likely]]
            return Sums<Doubles>::of(loadWidened<double, 4>(first + x));
        float last[4] = {};
        for (int i = 0; x + i < width; ++i) last[i] = first[x + i];
        return Sums<Doubles>::of(loadWidened<double, 4>(last));
    }
};

// What `running` is before each of the changes is added to it.
KRO_INLINE Doubles runOn(double& running, Doubles changes) {
    const auto twoOf = [&](int r) KRO_INLINE_LAMBDA {
        const Doubles::Register before = {running, running + changes.r[r][0]};
        running = before[1] + changes.r[r][1];
        return before;
    };
    return eachRegister<Doubles>(twoOf);
}

// The sums of one row of windows, in whole fours.
template <WindowTerm term> class RowOfWindows {
public:
    RowOfWindows(const Operand<float>& tile, Size2DL window, int64_t count, double errorShare, double* work)
        : tile(tile),
          window(window),
          count(count),
          share(1.0 / double(window.width * window.height)),
          errorShare(errorShare),
          squares(work),
          values(work + roundedUp(count, 4)) {}

    void begin(float* terms) {
        Sums<double> running = {};
        for (int64_t y = 0; y < window.height; ++y)
            for (int64_t x = 0; x < window.width; ++x) running = running + rowAt(y).at(x);
        for (int64_t x = 0; x < roundedUp(count, 4); ++x) {
            squares[x] = running.squares;
            if constexpr (isVariance) values[x] = running.values;
            for (int64_t y = 0; y < window.height; ++y)
                running = running + (rowAt(y).at(x + window.width) - rowAt(y).at(x));
        }
        for (int64_t x = 0; x < count; x += 4) storeTerms(terms, x, sumsAt(x));
    }

    // From row y - 1 to row y.
    void moveDown(int64_t y, float* terms) {
        const TileRow entering = rowAt(y - 1 + window.height), leaving = rowAt(y - 1);
        Sums<double> gain = {};
        for (int64_t x = 0; x < window.width; ++x) gain = gain + (entering.at(x) - leaving.at(x));
        for (int64_t x = 0; x < count; x += 4) {
            const int64_t right = x + window.width;
            const auto change = entering.fourAt(right) - entering.fourAt(x) - leaving.fourAt(right) + leaving.fourAt(x);
            const auto sums =
                sumsAt(x) + Sums<Doubles>{runOn(gain.values, change.values), runOn(gain.squares, change.squares)};
            sums.squares.store(squares + x);
            if constexpr (isVariance) sums.values.store(values + x);
            storeTerms(terms, x, sums);
        }
    }

private:
    static constexpr bool isVariance = term == WindowTerm::variance;  // energies leave the sums of values unused

    KRO_INLINE TileRow rowAt(int64_t y) const { return {tile.rows.row(y), y < tile.size.height ? tile.size.width : 0}; }
    KRO_INLINE Sums<Doubles> sumsAt(int64_t x) const {
        return {isVariance ? Doubles::load(values + x) : Doubles(0.0), Doubles::load(squares + x)};
    }

    KRO_INLINE void storeTerms(float* terms, int64_t x, Sums<Doubles> sums) {
        const auto pairs = maximum(firstLanes<2>(sums.squares), fromJoined<2, 2>(sums.squares, sums.squares));
        peak = maximum(maximum(pairs, fromJoined<1, 2>(pairs, pairs)), peak);
        Doubles value = sums.squares;
        if constexpr (isVariance) value = value - sums.values * sums.values * share;
        const auto isNoise = value < repeatedRegister<4>(peak * errorShare);
        const Lanes<float, 4> four = toFloat(value & bitsAs<double>(~isNoise));
        if (x + 4 <= count) four.store(terms + x);
        else
            for (int i = 0; x + i < count; ++i) terms[x + i] = four.get(i);
    }

    const Operand<float> tile;
    const Size2DL window;
    const int64_t count;
    const double share, errorShare;
    double *const squares, *const values;
    Lanes<double, 2> peak = 0.0;  // the largest sum of squares so far, in both lanes
};

}  // namespace

template <WindowTerm term>
void windowTerms(Rows<float> terms, Size2DL size, const Operand<float>& tile, Size2DL window, bool areSumsExact,
                 double* work) {
    // The first window adds its pixels one by one, and where they are all alike so are the errors.
    const double additionsError = areSumsExact ? 0 : 0x1p-52 * double(window.width * window.height);
    RowOfWindows<term> windows(tile, window, size.width, runningError + additionsError, work);
    windows.begin(terms.row(0));
    for (int64_t y = 1; y < size.height; ++y) windows.moveDown(y, terms.row(y));
}
template void windowTerms<WindowTerm::energy>(Rows<float>, Size2DL, const Operand<float>&, Size2DL, bool, double*);
template void windowTerms<WindowTerm::variance>(Rows<float>, Size2DL, const Operand<float>&, Size2DL, bool, double*);

}  // namespace q6::convolution
