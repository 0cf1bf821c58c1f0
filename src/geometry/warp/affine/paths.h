// The ways in which an affine warp writes a region. warp.cpp chooses among them.
#pragma once

#include "geometry/warp/job.h"

namespace q6::warp {

// Any transform, run by run.
StatusCode warpRuns(const Job& job, Bound2DL region);

// A shift by whole pixels: copies and fills.
StatusCode copyShifted(const Job& job, Bound2DL region);

// A scale and shift, with the record's SeparableTables.
StatusCode warpSeparably(const Job& job, Bound2DL region, uint8_t* buffer);

// A public call, whatever its width and its type.
struct Call {
    Rows<const uint8_t> src;
    Rows<uint8_t> dst;
    Point2DL offset;
    Size2DL size;
    const WarpSpec* spec;
    uint8_t* buffer;
};
// What the name of a public function says, and so what its record must have been built for.
struct Form {
    RecordTag tag;
    int interpolation, dataType, channels;
};
StatusCode warpAffine(const Call& call, Form form);

// The checks of a call with a record that suits it: the steps, the offset, and at last the record's own status.
StatusCode checkPlacement(const Call& call, const WarpRecord& record);

template <class Int>
inline constexpr RecordTag affineTag = std::is_same_v<Int, int64_t> ? TagWarpAffineL : TagWarpAffine;

}  // namespace q6::warp
