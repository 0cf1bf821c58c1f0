// Bins of one whole width, found by division: for 16-bit regions too small to be worth a counter for every value.
// Only the first and the last level count; those between them may have been truncated to other places.
#pragma once

#include "statistics/histograms/record.h"

namespace q6::histograms {

inline bool dividesEvenly(const Bins<int32_t>& bins) {
    const int64_t span = int64_t(bins.last()) - bins.first();
    return span >= 0 && span <= std::numeric_limits<int32_t>::max() && span % bins.count == 0;
}

// One channel of an image whose pixels are `stride` elements apart.
template <int stride, class T> void countEvenly(Rows<const T> src, Size2D size, const Bins<int32_t> bins) {
    bins.clear();
    const int64_t first = bins.first();
    const uint64_t span = bins.last() - first;
    if (span == 0) return;
    const uint64_t reciprocal = std::numeric_limits<uint64_t>::max() / (span / bins.count);
    for (int y = 0; y < size.height; ++y)
        for (int64_t x = 0; x < size.width; ++x) {
            const uint64_t offset = load(src.at(x * stride, y)) - first;
            // The reciprocal is a little too small, so this is the quotient of every 32-bit offset.
            if (offset < span) bins.add(int64_t((unsigned __int128)(offset + 1) * reciprocal >> 64));
        }
}

template <Layout layout, class T> void countEvenly(Rows<const T> src, Size2D size, const Bins<int32_t>* bins) {
    for (int c = 0; c < layout.written; ++c) countEvenly<layout.channels>(src.from(c, 0), size, bins[c]);
}

}  // namespace q6::histograms
