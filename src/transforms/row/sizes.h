// The bytes that callers provide for transforms of rows. These formulas are fixed, since callers see their results;
// the tables of dft.h and dct.h are laid out to fit into them.
#pragma once

#include "frame/image.h"
#include "frame/sizes.h"

namespace q6::transforms {

struct Sizes {
    ByteCount spec = 0, init = 0, buffer = 0;  // of the record, of the scratch memory, of the work memory
    ByteCount work = 0;                        // what the record notes of the work memory

    bool fit() const { return spec.fits<int>() && init.fits<int>() && buffer.fits<int>(); }
    // The end of a size query: writes all three, or none and says so.
    StatusCode writeTo(int* specSize, int* initSize, int* bufferSize) const;
};

inline constexpr int blockBoundary = 64;  // records, scratch and work memory begin on the first one of their blocks
constexpr ByteCount inBlocks(ByteCount bytes) { return roundedUp(bytes, blockBoundary); }
constexpr ByteCount withSlack(ByteCount bytes) { return bytes > 0 ? bytes + blockBoundary : 0; }

enum class Signal { real, complex };

constexpr bool isNormFlag(int flag) { return isOneOf(flag, DivFwdByN, DivInvByN, DivBySqrtN, NoDivByAny); }
constexpr bool isOrder(int order) { return order >= 0 && order <= 30; }  // of an int; not all have a transform

// Each checks its arguments: StatusBadOrder or StatusBadSize, and StatusBadNormFlag.
StatusCode fftSizes(Signal signal, int order, int flag, Sizes& sizes);
StatusCode dftSizes(Signal signal, int length, int flag, Sizes& sizes);
StatusCode dctSizes(int length, Sizes& sizes);

}  // namespace q6::transforms
