// Bins of one whole width, found by division: for 16-bit regions too small to be worth a counter for every value.
// Only the first and the last level count; those between them may have been truncated to other places.
#pragma once

#include "statistics/histograms/record.h"

namespace q6::histograms {

inline bool dividesEvenly(const Bins<int32_t>& bins) {
    const int64_t span = int64_t(bins.last()) - bins.first();
    return span >= 0 && span <= std::numeric_limits<int32_t>::max() && span % bins.intervals() == 0;
}

template <class T> void countEvenly(const Channel<T> channel, const Bins<int32_t> bins) {
    bins.clear();
    const int64_t first = bins.first();
    const uint64_t width = (bins.last() - first) / bins.intervals();
    if (width == 0) return;
    // The reciprocal is a little too small, so this is the quotient of every 32-bit offset.
    countSingly(channel, bins, [first, reciprocal = std::numeric_limits<uint64_t>::max() / width](int32_t value) {
        return int64_t((unsigned __int128)uint64_t(value - first + 1) * reciprocal >> 64);
    });
}

template <Layout layout, class T> void countEvenly(Rows<const T> src, Size2D size, const Bins<int32_t>* bins) {
    for (int c = 0; c < layout.written; ++c) countEvenly<T>({src.from(c, 0), size, layout.channels}, bins[c]);
}

}  // namespace q6::histograms
