// The bilinear warps for other areas: the public functions, with all their checks.
//
//     return warp::bilinear::kroiWarpBilinear<float, C1, WarpForward>(src, srcSize, srcStep, srcRoi, dst, ...);
#pragma once

#include <kro/bilinear_warp.h>

#include "geometry/warp/bilinear/regions.h"

namespace q6::warp::bilinear {

struct Call {
    remap::SourceImage src;
    Canvas dst;
    Regions regions;
    int interpolation;
    uint8_t* buffer;
};

template <class T, Layout layout>
Call callOf(const T* src, int srcStep, T* dst, int dstStep, Regions regions, int interpolation, uint8_t* buffer) {
    return {{rowsOf<uint8_t>(src, srcStep), regions.srcSize, dataTypeOf<T>, layout},
            {rowsOf<uint8_t>(dst, dstStep), dataTypeOf<T>, layout.channels},
            regions,
            interpolation,
            buffer};
}

StatusCode warpByCoefficients(const Call& call, const double coeffs[2][4], WarpDirection direction);
StatusCode warpByQuads(const Call& call, const double srcQuad[4][2], const double dstQuad[4][2]);

template <class T, Layout layout, WarpDirection direction>
StatusCode kroiWarpBilinear(const T* src, Size2D srcSize, int srcStep, Rect2D srcRoi, T* dst, int dstStep,
                            Rect2D dstRoi, const double coeffs[2][4], int interpolation, uint8_t* buffer) {
    const Call call = callOf<T, layout>(src, srcStep, dst, dstStep, {srcSize, srcRoi, dstRoi}, interpolation, buffer);
    return warpByCoefficients(call, coeffs, direction);
}

template <class T, Layout layout>
StatusCode kroiWarpBilinearQuad(const T* src, Size2D srcSize, int srcStep, Rect2D srcRoi, const double srcQuad[4][2],
                                T* dst, int dstStep, Rect2D dstRoi, const double dstQuad[4][2], int interpolation,
                                uint8_t* buffer) {
    const Call call = callOf<T, layout>(src, srcStep, dst, dstStep, {srcSize, srcRoi, dstRoi}, interpolation, buffer);
    return warpByQuads(call, srcQuad, dstQuad);
}

StatusCode kroiWarpBilinearGetBufferSize(Size2D srcSize, Rect2D srcRoi, Rect2D dstRoi, int direction,
                                         const double coeffs[2][4], int interpolation, int* bufSize);

}  // namespace q6::warp::bilinear
