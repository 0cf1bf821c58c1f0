// The processor does not foresee a slanted walk through an image, so samplers of large sources ask early for what later
// rows will read. That changes no result, and a rough idea of the transform is enough.
//
//     sampler.lookahead = lookaheadOf(sampler.source, sampler.pixelBytes, backward);
#pragma once

#include "geometry/warp/taps.h"
#include "simd/prefetch.h"

namespace q6::warp {

struct Lookahead {
    uint64_t bytes = 0;  // from a pixel that is read to the memory that is asked for; wraps for lower addresses
    int spacing = 0;     // it is asked for every so many pixels of a run; 0: never

    // offsetOf(i) is the place of a run's pixel i in the source, in bytes. Addresses may lie outside the source: a
    // prefetch reads nothing and cannot fault.
    template <class OffsetOf> KRO_INLINE void prefetch(const Source& source, int count, OffsetOf offsetOf) const {
        if (spacing == 0) return;
        const uintptr_t origin = uintptr_t(source.rows.first) + bytes;
        for (int i = 0; i < count; i += spacing) prefetchToSecondCache((const void*)(origin + offsetOf(i)));
    }
};

// A slant is gentle where a run crosses few rows of the source, takes many bytes of each, and shrinks them to no less
// than a quarter. Who does not know the slant yet asks whether any could be worth it.
bool isWorthPrefetching(const Source& source, int pixelBytes, bool isGentle = true);

// For a transform from the destination to the source, whose shift does not matter.
Lookahead lookaheadOf(const Source& source, int pixelBytes, const Affine& backward);

// For any map, by where it puts the 2 x 2 pixels from `pixel` on. Those positions may be infinite or NaN.
template <class Map> Lookahead lookaheadAt(Point2DL pixel, const Source& source, int pixelBytes, const Map& backward) {
    if (!isWorthPrefetching(source, pixelBytes)) return {};
    const QuietScope quiet;
    const Bound2DL square = boundOf({2, 2}, pixel);
    return lookaheadOf(source, pixelBytes, affineBetween(square, imageOf(square.real(), backward)));
}

}  // namespace q6::warp
