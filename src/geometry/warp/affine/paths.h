// The ways in which an affine warp writes a region. warp.cpp chooses among them.
#pragma once

#include "geometry/warp/job.h"

namespace q6::warp {

// Any transform, run by run.
StatusCode warpRuns(const Job& job, Bound2DL region);

// A shift by whole pixels: copies and fills.
StatusCode copyShifted(const Job& job, Bound2DL region);

// A quarter turn, a half turn or a mirror: one copy, and the border around it. False, and nothing written, for all
// other transforms, and where a copy would not give the pixels of the other ways or takes longer.
bool warpTurned(const Job& job, Bound2DL region);

// A scale and shift, with the record's SeparableTables.
StatusCode warpSeparably(const Job& job, Bound2DL region, uint8_t* buffer);

// A whole call, with its checks.
StatusCode warpAffine(const Call& call, Form form);

template <class Int>
inline constexpr RecordTag affineTag = std::is_same_v<Int, int64_t> ? TagWarpAffineL : TagWarpAffine;

}  // namespace q6::warp
