// The derivative filters. Their masks are named here once; each type says by which kernels it computes separable ones.
//
//     KRO_EXPORT(kroiFilterSobelVertBorder_32f_C1R, derivative<SobelVert, OfFloats>)
#pragma once

#include <kro/fixed_filters.h>

#include "filters/fixed/stencil.h"

namespace q6::fixed {

template <class Along, class Down> struct Separable {};  // the factor along the row and that down the column
template <int toTheRight> struct Diagonal {};            // a pixel less a neighbour in the row above
struct NoMask {};

// The masks of a filter: 3x3, and 5x5 where it has one.
template <class Small, class Large = NoMask> struct Masks {
    using Of3x3 = Small;
    using Of5x5 = Large;
};
template <template <int> class Along, template <int> class Down>
using SobelMasks = Masks<Separable<Along<3>, Down<3>>, Separable<Along<5>, Down<5>>>;

using SobelVert = SobelMasks<Falling, Smoothing>;
using SobelNegVert = SobelMasks<Rising, Smoothing>;
using SobelHoriz = SobelMasks<Smoothing, Rising>;
using SobelVertSecond = SobelMasks<SecondDifference, Smoothing>;
using SobelHorizSecond = SobelMasks<Smoothing, SecondDifference>;
using ScharrVertMask = Masks<Separable<Rising<3>, ScharrSmoothing>>;
using ScharrHorizMask = Masks<Separable<ScharrSmoothing, Rising<3>>>;
using PrewittVert = Masks<Separable<Falling<3>, Sum<3>>>;
using PrewittHoriz = Masks<Separable<Sum<3>, Rising<3>>>;
using RobertsDown = Masks<Diagonal<-1>>;
using RobertsUp = Masks<Diagonal<1>>;

// The ways to compute one mask. With floats each rounds differently.
template <class From, class To = From> struct DerivativeKernels {
    Kernel<From, To> direct = nullptr;   // for the interior
    Kernel<From, To> inPlace = nullptr;  // for an interior that its results replace
    Kernel<From, To> plain = nullptr;    // floats alone: for bands, whole copies and source steps below 16
};

// Roberts' masks, for all types. In place the rows are taken from the bottom up, so that the one above is still there.
template <int toTheRight, bool inPlace, class From, class To> void diagonalDifferences(const Block<From, To>& block) {
    const auto difference = [](auto pixel, auto neighbour) KRO_INLINE_LAMBDA {
        if constexpr (std::is_same_v<From, int16_t>) return subtractSaturated(pixel, neighbour);
        else return widen<To>(pixel) - widen<To>(neighbour);
    };
    const auto [source, destination, length, height, work, continues] = block;
    for (int64_t i = 0; i < height; ++i) {
        const int64_t y = inPlace ? height - 1 - i : i;
        mapRow<16 / sizeof(From)>(difference, length, destination.row(y), source.row(y), source.at(toTheRight, y - 1));
    }
}

// The kernels of a mask. Those of a separable one are Of<Along, Down>::kernels.
template <template <class, class> class Of, class From, class To> struct Choice {
    using Kernels = DerivativeKernels<From, To>;
    template <class Along, class Down> static Kernels of(Separable<Along, Down>) { return Of<Along, Down>::kernels; }
    template <int toTheRight> static Kernels of(Diagonal<toTheRight>) {
        Kernels kernels = {.direct = diagonalDifferences<toTheRight, false>};
        if constexpr (std::is_same_v<From, To>) kernels.inPlace = diagonalDifferences<toTheRight, true>;
        return kernels;
    }
    static Kernels of(NoMask) { return {}; }
};

// Checks the arguments and filters. A filter without a 5x5 mask has no kernels for it.
template <class From, class To>
StatusCode runDerivative(Rows<const From> source, Rows<To> destination, Size2D size, MaskSize mask, unsigned borderType,
                         From value, uint8_t* buffer, const DerivativeKernels<From, To> (&for3x3And5x5)[2]);

template <class Filter, template <class, class> class Of, class From, class To>
StatusCode derivative(const From* src, int srcStep, To* dst, int dstStep, Size2D size, MaskSize mask,
                      unsigned borderType, From value, uint8_t* buffer) {
    using Choose = Choice<Of, From, To>;
    const DerivativeKernels<From, To> kernels[] = {Choose::of(typename Filter::Of3x3()),
                                                   Choose::of(typename Filter::Of5x5())};
    return runDerivative<From, To>({src, srcStep}, {dst, dstStep}, size, mask, borderType, value, buffer, kernels);
}

}  // namespace q6::fixed
