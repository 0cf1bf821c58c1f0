// Laplace and sharpen of float images. Each layout groups the operations its own way, and callers see the last bits.
#include "filters/fixed/columns_first.h"
#include "filters/fixed/laplace.h"
#include "filters/fixed/rows_first.h"

namespace q6::fixed {
namespace {

// ---- 3x3

// How the three column sums are taken from the weighted centre.
enum Grouping { oneByOne, leftPairFirst, rightPairLast, sumFromLeft, sumFromRight };

template <Grouping grouping, class V> KRO_INLINE V lessSums(V centre, V left, V middle, V right) {
    if constexpr (grouping == oneByOne) return ((centre - left) - middle) - right;
    else if constexpr (grouping == leftPairFirst) return (centre - (left + middle)) - right;
    else if constexpr (grouping == rightPairLast) return (centre - left) - (middle + right);
    else if constexpr (grouping == sumFromLeft) return centre - ((left + middle) + right);
    else return centre - (left + (middle + right));
}

// A grouping for the first four elements of a step and one for the other four.
template <bool sharpens, Grouping first, Grouping second = first> struct Grouped : SumsAndCentres<3> {
    template <class V> KRO_INLINE static V result(const Taps<V, 3>& sums, const Taps<V, 3>& centres) {
        static_assert(V::registers == 2);
        const V centre = centres[1] * (sharpens ? 17 : 9);
        // Each half by itself: the grouping that is not its own could overflow, and raise an exception.
        V difference;
        difference.r[0] = lessSums<first>(centre.r[0], sums[0].r[0], sums[1].r[0], sums[2].r[0]);
        difference.r[1] = lessSums<second>(centre.r[1], sums[0].r[1], sums[1].r[1], sums[2].r[1]);
        return sharpens ? difference * 0.125f : difference;
    }
};

// With several channels the grouping goes by the place in the row: steps of eight, one of four, then single elements.
template <bool sharpens, Layout layout> void byPlaceInRow(const Block<float>& block) {
    using OfEight =
        std::conditional_t<layout.channels == 3, Grouped<sharpens, leftPairFirst, oneByOne>,
                           std::conditional_t<layout.keepsAlpha(), Grouped<sharpens, rightPairLast, leftPairFirst>,
                                              Grouped<sharpens, sumFromRight, sumFromLeft>>>;
    using OfFour = Grouped<sharpens, sumFromLeft>;
    using OfOne = Grouped<sharpens, oneByOne>;
    const auto [source, destination, length, height, work, continues] = block;
    const int64_t afterEights = length / 8 * 8, afterFours = length / 4 * 4;
    for (int64_t y = 0; y < height; ++y) {
        const float* const from = source.row(y);
        float* const to = destination.row(y);
        if (afterEights > 0) wholeSteps<OfEight, layout>(from, source.step, to, length);
        if (afterFours > afterEights) shortStep<OfFour, layout, 4>(from + afterEights, source.step, to + afterEights);
        if constexpr (layout.channels == 3) {
            for (int64_t x = afterFours; x < length; ++x) shortStep<OfOne, layout, 1>(from + x, source.step, to + x);
        }
    }
}

template <bool sharpens, Layout layout> void filter3x3(const Block<float>& block) {
    if constexpr (layout.channels == 1) columnsFirst<Grouped<sharpens, oneByOne>, layout>(block);
    else byPlaceInRow<sharpens, layout>(block);
}

// ---- 5x5

// The terms are the mask's three different rows:
//     outer   -1 -3 -4 -3 -1
//     inner   -3  0  6  0 -3
//     middle  -4  6 20  6 -4
template <int channels> struct Laplace5x5 {
    static constexpr int side = 5;
    template <class V> KRO_INLINE static auto terms(const Taps<V, 5>& t) {
        // The digit in a name is the factor that it holds.
        const V ends = V(0) - (t[0] + t[4]), ends3 = ends * 3, beside3 = (t[1] + t[3]) * 3;
        const V centre = t[2], centre3 = centre * 3, centre6 = twice(centre3);
        const V ends4 = channels == 1 ? ends * 4 : ends + ends3;
        const V inner = ends3 + centre6;
        const V outerSides = ends - beside3, middleSides = ends4 + twice(beside3);
        if constexpr (channels == 4) {
            return std::array{(outerSides - centre) - centre3, inner, middleSides + centre * 20};
        } else {
            const V centre4 = channels == 1 ? centre * 4 : centre + centre3;
            return std::array{outerSides - centre4, inner, middleSides + (twice(centre4) + twice(centre6))};
        }
    }
    template <class V>
    KRO_INLINE static V result(const Taps<V, 5>& outer, const Taps<V, 5>& inner, const Taps<V, 5>& middle) {
        return Sum<5>::of<V>({outer[0], inner[1], middle[2], inner[3], outer[4]});
    }
};

}  // namespace

template <Layout layout> LaplaceKernels<float> floatLaplaceKernels() {
    return {.laplace3x3 = filter3x3<false, layout>,
            .laplace5x5 = rowsFirst<Laplace5x5<layout.channels>, layout>,
            .hipass5x5 = floatHipass5x5<layout>,
            .sharpen3x3 = filter3x3<true, layout>};
}

template LaplaceKernels<float> floatLaplaceKernels<C1>();
template LaplaceKernels<float> floatLaplaceKernels<C3>();
template LaplaceKernels<float> floatLaplaceKernels<C4>();
template LaplaceKernels<float> floatLaplaceKernels<AC4>();

}  // namespace q6::fixed
