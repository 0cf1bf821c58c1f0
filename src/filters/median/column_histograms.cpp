// Medians of bytes at a cost that does not grow with the mask, after Perreault and Hebert. Every source column has a
// histogram of the rows under the mask, and a window's histogram moves on by gaining one column and losing another.
//
// A histogram has 16 coarse bins, for the high four bits, and below each of them 16 fine ones. Bins are cumulative:
// they count the values up to their own, so a rank is found by one comparison. Of a window's fine bins only those where
// its median lies are up to date.
#include <algorithm>

#include "filters/median/windows.h"
#include "simd/mask_bits.h"

namespace q6::median {
namespace {

constexpr int bins = 16;
constexpr int mostColumns = 120;  // the region goes in bands whose histograms stay in the first cache
using ColumnBins = Lanes<uint8_t, bins>;

// What a value in this bin adds to cumulative bins.
KRO_INLINE ColumnBins onesFrom(unsigned bin) {
    alignas(32) static constexpr uint8_t zerosThenOnes[2 * bins] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                                                    1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    return ColumnBins::load(zerosThenOnes + bins - bin);
}

struct Columns {
    ColumnBins coarse[mostColumns], fine[bins][mostColumns];

    void clear(int count) {
        std::fill_n(coarse, count, ColumnBins(0));
        for (ColumnBins* const part : fine) std::fill_n(part, count, ColumnBins(0));
    }
    void add(const uint8_t* row, int64_t channels, int count) {
        for (int64_t x = 0; x < count; ++x) {
            const unsigned value = row[x * channels];
            coarse[x] = coarse[x] + onesFrom(value / bins);
            fine[value / bins][x] = fine[value / bins][x] + onesFrom(value % bins);
        }
    }
    void replace(const uint8_t* leaving, const uint8_t* entering, int64_t channels, int count) {
        for (int64_t x = 0; x < count; ++x) {
            const unsigned out = leaving[x * channels], in = entering[x * channels];
            coarse[x] = coarse[x] + onesFrom(in / bins) - onesFrom(out / bins);
            fine[out / bins][x] = fine[out / bins][x] - onesFrom(out % bins);
            fine[in / bins][x] = fine[in / bins][x] + onesFrom(in % bins);
        }
    }
};

// The windows of one row. Count holds the mask's area: as an unsigned byte, or as a signed 16-bit integer.
template <class Count> class RowOfWindows {
public:
    KRO_INLINE RowOfWindows(const Columns& columns, Size2DL mask)
        : columns(columns), width(mask.width), rank(Count(mask.width * mask.height / 2)) {
        std::fill_n(fineAt, bins, -width);
    }

    KRO_INLINE void filter(uint8_t* to, int64_t channels, int count) {
        Bins coarse = sum(columns.coarse);
        int64_t high = binOf(coarse, rank);
        Bins fine = sum(columns.fine[high]);
        for (int64_t x = 0;; to += channels) {
            *to = uint8_t(high * bins + binOf(fine, rank - before(coarse, high)));
            if (++x == count) return;
            coarse = movedTo(x, coarse, columns.coarse);
            const int64_t next = binOf(coarse, rank);
            if (next == high) [[likely]] {
                fine = movedTo(x, fine, columns.fine[high]);
            } else {
                fineBins[high] = fine;
                fineAt[high] = x - 1;
                high = next;
                fine = caughtUp(high, x);
            }
        }
    }

private:
    using Bins = Lanes<Count, bins>;

    // The first bin that holds more than `ranks` values.
    KRO_INLINE static int64_t binOf(Bins counts, Bins ranks) {
        if constexpr (sizeof(Count) == 1) return __builtin_popcount(unsigned(bitOfEachByte(counts <= ranks)));
        else return __builtin_ctz(unsigned(bitOfEachByte(saturate<int8_t>(counts > ranks))));
    }
    // How many values lie in the bins before this one, in all lanes.
    KRO_INLINE Bins before(Bins counts, int64_t bin) {
        counts.store(zeroThenCounts + bins);
        return zeroThenCounts[bins + bin - 1];
    }

    KRO_INLINE Bins sum(const ColumnBins* first) const {
        Bins counts = 0;
        for (int64_t x = 0; x < width; ++x) counts = counts + widen<Count>(first[x]);
        return counts;
    }
    KRO_INLINE Bins movedTo(int64_t x, Bins counts, const ColumnBins* all) const {
        return counts + (widen<Count>(all[x - 1 + width]) - widen<Count>(all[x - 1]));
    }
    KRO_INLINE Bins caughtUp(int64_t high, int64_t x) const {
        if (2 * (x - fineAt[high]) > width) return sum(columns.fine[high] + x);
        Bins counts = fineBins[high];
        for (int64_t at = fineAt[high] + 1; at <= x; ++at) counts = movedTo(at, counts, columns.fine[high]);
        return counts;
    }

    const Columns& columns;
    const int64_t width;
    const Bins rank;
    Bins fineBins[bins];   // as they were when the median left them
    int64_t fineAt[bins];  // in this window
    Count zeroThenCounts[2 * bins] = {};
};

template <class Count>
[[gnu::noinline]] void filterRow(const Columns& columns, Size2DL mask, uint8_t* to, int64_t channels, int count) {
    RowOfWindows<Count>(columns, mask).filter(to, channels, count);
}

// One channel of `count` windows side by side, from the element `first` on and all the way down.
void filterBand(const Windows<uint8_t>& windows, int64_t first, int count) {
    const Rows<const uint8_t> src = windows.src.from(first, 0);
    const Size2DL mask = windows.mask;
    const int seen = count + int(mask.width) - 1;
    const auto filter = windows.area() <= UINT8_MAX ? filterRow<uint8_t> : filterRow<int16_t>;
    Columns columns;
    columns.clear(seen);
    for (int64_t y = 0; y < mask.height; ++y) columns.add(src.row(y), windows.channels, seen);
    for (int64_t y = 0; y < windows.size.height; ++y) {
        if (y > 0) columns.replace(src.row(y - 1), src.row(y - 1 + mask.height), windows.channels, seen);
        filter(columns, mask, windows.dst.at(first, y), windows.channels, count);
    }
}

}  // namespace

bool fitsColumnHistograms(Size2DL mask) {
    constexpr int fewestWindows = 12;  // in a band; with fewer, ranks are faster
    return mask.width - 1 + fewestWindows <= mostColumns && mask.height <= UINT8_MAX;
}
static_assert(mostColumns * UINT8_MAX <= INT16_MAX);

void byColumnHistograms(const Windows<uint8_t>& windows) {
    const int64_t band = mostColumns - (windows.mask.width - 1);
    for (int64_t x = 0; x < windows.size.width; x += band)
        for (int channel = 0; channel < windows.filteredChannels(); ++channel)
            filterBand(windows, x * windows.channels + channel, int(std::min(band, windows.size.width - x)));
}

}  // namespace q6::median
