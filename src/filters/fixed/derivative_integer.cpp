// Derivatives of integer images. Their sums are exact, so the fastest kernel serves.
#include "filters/fixed/columns_first.h"
#include "filters/fixed/derivative.h"
#include "filters/fixed/rows_first.h"
#include "frame/export.h"

namespace q6::fixed {
namespace {

template <class Along, class Down> struct OfBytes {
    static constexpr DerivativeKernels<uint8_t, int16_t> kernels = {.direct = columnsFirst<Product<Down, Along>, C1>};
};

template <class Along, class Down> struct OfWords {
    static constexpr Kernel<int16_t> kernel = rowsFirst<Product<Along, Down>, C1>;
    static constexpr DerivativeKernels<int16_t> kernels = {.direct = kernel, .inPlace = kernel};
};

}  // namespace
}  // namespace q6::fixed

using namespace q6::fixed;
KRO_EXPORT(kroiFilterSobelVertBorder_8u16s_C1R, derivative<SobelVert, OfBytes>)
KRO_EXPORT(kroiFilterSobelHorizBorder_8u16s_C1R, derivative<SobelHoriz, OfBytes>)
KRO_EXPORT(kroiFilterSobelNegVertBorder_8u16s_C1R, derivative<SobelNegVert, OfBytes>)
KRO_EXPORT(kroiFilterSobelVertSecondBorder_8u16s_C1R, derivative<SobelVertSecond, OfBytes>)
KRO_EXPORT(kroiFilterSobelHorizSecondBorder_8u16s_C1R, derivative<SobelHorizSecond, OfBytes>)
KRO_EXPORT(kroiFilterScharrVertMaskBorder_8u16s_C1R, derivative<ScharrVertMask, OfBytes>)
KRO_EXPORT(kroiFilterScharrHorizMaskBorder_8u16s_C1R, derivative<ScharrHorizMask, OfBytes>)
KRO_EXPORT(kroiFilterPrewittVertBorder_8u16s_C1R, derivative<PrewittVert, OfBytes>)
KRO_EXPORT(kroiFilterPrewittHorizBorder_8u16s_C1R, derivative<PrewittHoriz, OfBytes>)
KRO_EXPORT(kroiFilterRobertsDownBorder_8u16s_C1R, derivative<RobertsDown, OfBytes>)
KRO_EXPORT(kroiFilterRobertsUpBorder_8u16s_C1R, derivative<RobertsUp, OfBytes>)

KRO_EXPORT(kroiFilterSobelVertBorder_16s_C1R, derivative<SobelVert, OfWords>)
KRO_EXPORT(kroiFilterSobelHorizBorder_16s_C1R, derivative<SobelHoriz, OfWords>)
KRO_EXPORT(kroiFilterScharrVertMaskBorder_16s_C1R, derivative<ScharrVertMask, OfWords>)
KRO_EXPORT(kroiFilterScharrHorizMaskBorder_16s_C1R, derivative<ScharrHorizMask, OfWords>)
KRO_EXPORT(kroiFilterPrewittVertBorder_16s_C1R, derivative<PrewittVert, OfWords>)
KRO_EXPORT(kroiFilterPrewittHorizBorder_16s_C1R, derivative<PrewittHoriz, OfWords>)
KRO_EXPORT(kroiFilterRobertsDownBorder_16s_C1R, derivative<RobertsDown, OfWords>)
KRO_EXPORT(kroiFilterRobertsUpBorder_16s_C1R, derivative<RobertsUp, OfWords>)
