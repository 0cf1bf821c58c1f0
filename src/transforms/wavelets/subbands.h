// The four images that a wavelet transform makes of one, or one of them.
#pragma once

#include "frame/image.h"

namespace q6::wavelets {

template <class T> struct Subbands {
    Rows<T> approx, horizontal, vertical, diagonal;

    bool hasNull() const { return anyNull(approx.first, horizontal.first, vertical.first, diagonal.first); }
    bool hasBadStep() const { return anyBelow(1, approx.step, horizontal.step, vertical.step, diagonal.step); }
};

}  // namespace q6::wavelets
