// What the affine and the perspective warp work on.
#pragma once

#include "geometry/warp/canvas.h"
#include "geometry/warp/record.h"

namespace q6::warp {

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

// The checks of a call with a record that suits it: the steps, the offset, and at last the record's own status.
StatusCode checkPlacement(const Call& call, const WarpRecord& record);

// A call whose arguments have been checked.
struct Job {
    const WarpRecord& record;
    Rows<const uint8_t> src;
    Canvas canvas;
    AnyPixel border;
};

// Writes a constant border to the pixels of a region that its Coverage leaves out. It comes before sampling, because
// it also writes some of the covered ones.
void fillUncovered(const Job& job, Bound2DL region);

}  // namespace q6::warp
