// Which positions in the source the span tables of affine and perspective warps stand for.
#pragma once

#include "geometry/warp/record.h"

namespace q6::warp {

struct SourceView {
    Bound2DL image, region;  // affine warps show the whole image
    bool isBounded;          // the region was asked for: no border surrounds it
    int interpolation;
    Border border;  // in force

    bool isCubic() const { return interpolation == InterCubicBC; }
    bool isSurroundedByConstant() const { return !isBounded && border.kind() == BorderConstant; }

    Bound2D inner() const;                 // whose taps can be read without a test
    std::optional<Bound2D> outer() const;  // that are written, where a table must tell them
};

}  // namespace q6::warp
