// Remap for other areas: the public functions, with all their checks.
//
//     return warp::remap::kroiRemap<uint8_t, C1>(src, srcSize, srcStep, srcRoi, xMap, xStep, yMap, yStep, ...);
#pragma once

#include "geometry/warp/remap/row_sampler.h"

namespace q6::warp::remap {

template <class F>
StatusCode remapImage(const SourceImage& src, Rect2D srcRoi, Rows<const F> xMap, Rows<const F> yMap, Rows<uint8_t> dst,
                      Size2D dstSize, int interpolation);

template <class T, Layout layout>
StatusCode kroiRemap(const T* src, Size2D srcSize, int srcStep, Rect2D srcRoi, const MixedAs<T>* xMap, int xMapStep,
                     const MixedAs<T>* yMap, int yMapStep, T* dst, int dstStep, Size2D dstRoiSize, int interpolation) {
    return remapImage<MixedAs<T>>({rowsOf<uint8_t>(src, srcStep), srcSize, dataTypeOf<T>, layout}, srcRoi,
                                  {xMap, xMapStep}, {yMap, yMapStep}, rowsOf<uint8_t>(dst, dstStep), dstRoiSize,
                                  interpolation);
}

}  // namespace q6::warp::remap
