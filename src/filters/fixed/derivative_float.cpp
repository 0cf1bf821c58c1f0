// Derivatives of float images, where callers see in the last bits which kernel ran. The direct one begins with the
// columns and the one in place with the rows; the plain one begins with the rows and also groups most factors its own
// way.
#include "filters/fixed/columns_first.h"
#include "filters/fixed/derivative.h"
#include "filters/fixed/rows_first.h"
#include "frame/export.h"

namespace q6::fixed {
namespace {

// ---- The plain kernel's factors, where they differ.

template <class Factor> struct Plain : Factor {};
template <> struct Plain<Falling<5>> : Falling<5> {
    template <class V> KRO_INLINE static V of(const Taps<V, 5>& t) {
        const V inner = t[1] - t[3];
        return ((t[0] - t[4]) + inner) + inner;
    }
};
template <> struct Plain<Rising<5>> : Rising<5> {
    template <class V> KRO_INLINE static V of(const Taps<V, 5>& t) {
        return Plain<Falling<5>>::of<V>({t[4], t[3], t[2], t[1], t[0]});
    }
};
template <> struct Plain<Smoothing<5>> : Smoothing<5> {
    template <class V> KRO_INLINE static V of(const Taps<V, 5>& t) {
        return ((t[0] + t[4]) + (t[1] + t[3]) * 4) + t[2] * 6;
    }
};

template <class Factor> struct PlainAlong : Plain<Factor> {};
template <int side> struct PlainAlong<SecondDifference<side>> : SecondDifference<side> {
    template <class V> KRO_INLINE static V of(const Taps<V, side>& t) {
        return (t[0] - twice(t[side / 2])) + t[side - 1];
    }
};

template <class Factor> struct PlainDown : Plain<Factor> {};
template <> struct PlainDown<Smoothing<3>> : Smoothing<3> {
    template <class V> KRO_INLINE static V of(const Taps<V, 3>& t) { return (twice(t[1]) + t[0]) + t[2]; }
};
template <> struct PlainDown<Sum<3>> : Sum<3> {
    template <class V> KRO_INLINE static V of(const Taps<V, 3>& t) { return (t[0] + t[2]) + t[1]; }
};

// Prewitt's sum down the last column of an odd width takes the middle row before the lower one.
template <class Stencil> struct OfOddWidth : Stencil {
    template <int lane> struct Last : Stencil {
        template <class V> KRO_INLINE static V result(const Taps<V, 3>& t) {
            Lanes<int32_t, V::size> isLast = 0;
            isLast.set(lane, -1);
            return Stencil::template result<V>({t[0], select(isLast, t[2], t[1]), select(isLast, t[1], t[2])});
        }
    };
};

template <class Along, class Down> void plainDerivative(const Block<float>& block) {
    using Stencil = Product<PlainAlong<Along>, PlainDown<Down>>;
    if constexpr (std::is_same_v<Down, Sum<3>>) {
        if (block.length % 2) return rowsFirst<OfOddWidth<Stencil>, C1>(block);
    }
    rowsFirst<Stencil, C1>(block);
}

// ---- The kernels of a mask

template <class Along, class Down> struct OfFloats {
    static constexpr DerivativeKernels<float> kernels = {.direct = columnsFirst<Product<Down, Along>, C1>,
                                                         .inPlace = rowsFirst<Product<Along, Down>, C1>,
                                                         .plain = plainDerivative<Along, Down>};
};

}  // namespace
}  // namespace q6::fixed

using namespace q6::fixed;
KRO_EXPORT(kroiFilterSobelVertBorder_32f_C1R, derivative<SobelVert, OfFloats>)
KRO_EXPORT(kroiFilterSobelHorizBorder_32f_C1R, derivative<SobelHoriz, OfFloats>)
KRO_EXPORT(kroiFilterSobelNegVertBorder_32f_C1R, derivative<SobelNegVert, OfFloats>)
KRO_EXPORT(kroiFilterSobelVertSecondBorder_32f_C1R, derivative<SobelVertSecond, OfFloats>)
KRO_EXPORT(kroiFilterSobelHorizSecondBorder_32f_C1R, derivative<SobelHorizSecond, OfFloats>)
KRO_EXPORT(kroiFilterScharrVertMaskBorder_32f_C1R, derivative<ScharrVertMask, OfFloats>)
KRO_EXPORT(kroiFilterScharrHorizMaskBorder_32f_C1R, derivative<ScharrHorizMask, OfFloats>)
KRO_EXPORT(kroiFilterPrewittVertBorder_32f_C1R, derivative<PrewittVert, OfFloats>)
KRO_EXPORT(kroiFilterPrewittHorizBorder_32f_C1R, derivative<PrewittHoriz, OfFloats>)
KRO_EXPORT(kroiFilterRobertsDownBorder_32f_C1R, derivative<RobertsDown, OfFloats>)
KRO_EXPORT(kroiFilterRobertsUpBorder_32f_C1R, derivative<RobertsUp, OfFloats>)
