// Records: what an initialiser leaves in the caller's memory for later calls.
//
// Callers know a record as a type that is never completed, FilterBorderSpec say: it stands for their block, which may
// begin at any address. What lies in the block is a type of ours, FilterBorderRecord.
#pragma once

#include <cstdint>
#include <type_traits>

#include "frame/alignment.h"
#include "frame/image.h"

namespace q6 {

// The first four bytes of most records say what they are. Initialisers write them last.
enum RecordTag : int32_t {
    TagNone = 0,
    TagFftC = 5,
    TagFftR = 7,
    TagDftC = 15,
    TagDftR = 17,
    TagDctFwd = 23,
    TagDctInv = 24,
    TagFft2DC = 27,
    TagFft2DR = 28,
    TagDft2DC = 29,
    TagDft2DR = 30,
    TagDct2DFwd = 33,
    TagDct2DInv = 34,
    TagMoments = 35,
    TagWtFwdC1 = 50,
    TagWtInvC1 = 51,
    TagWtFwdC3 = 52,
    TagWtInvC3 = 53,
    TagResizeFilter0 = 0x4B617378,
    TagResizeFilter1 = 0x4B617379,
    TagResize = 0x4B617389,
    TagResizeYuv420 = 0x4B61738A,
    TagResizeYuv422 = 0x4B61738B,
    TagResizeL = 0x4B61738C,
    TagBilateralBorder = 0x4B61738D,
    TagThresholdGauss = 0x4B61738E,
    TagHog = 0x4B61738F,
    TagWarpAffine = 0x4B617394,
    TagWarpAffineL = 0x4B617395,
    TagWarpQuad = 0x4B617396,
    TagWarpQuadL = 0x4B617397,
    TagLutBase = 0x1234567,  // plus what the table is for
    TagHistogram = 'h' | 'i' << 8 | 's' << 16 | 't' << 24
};

// The tag of a record that lies where the caller's block begins, at any address.
inline RecordTag tagAt(const void* block) { return load((const RecordTag*)block); }

// The record on the first boundary of the caller's block; constant if the block is.
template <class Record, class Spec> auto* recordIn(Spec* block, int boundary = 64) {
    using Result = std::conditional_t<std::is_const_v<Spec>, const Record, Record>;
    return alignedIn<Result>((void*)block, boundary);
}

}  // namespace q6
