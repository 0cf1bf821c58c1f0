// Medians of bytes at a cost that does not grow with the mask, after Perreault and Hebert. Every source column has a
// histogram of the rows under the mask, and a window's histogram moves on by gaining one column and losing another.
//
// A histogram has 16 coarse bins, for the high four bits, and below each of them 16 fine ones. Bins are cumulative:
// they count the values up to their own, so a rank is found by one comparison. Of a window's fine bins only those where
// its median lies are up to date.
#include <algorithm>
#include <array>

#include "filters/median/windows.h"
#include "frame/sizes.h"
#include "simd/mask_bits.h"

namespace q6::median {
namespace {

constexpr int bins = 16;

// What a value in this bin adds to cumulative bins.
template <class Count> KRO_INLINE Lanes<Count, bins> onesFrom(unsigned bin) {
    alignas(32) static constexpr auto zerosThenOnes = [] {
        std::array<Count, 2 * bins> counts = {};
        std::fill_n(counts.begin() + bins, bins, Count(1));
        return counts;
    }();
    return Lanes<Count, bins>::load(zerosThenOnes.data() + bins - bin);
}

// Source columns side by side. Count holds the mask's height.
template <class Count> class Columns {
public:
    using Bins = Lanes<Count, bins>;

    explicit Columns(std::span<uint8_t> memory) {
        constexpr int64_t alignment = sizeof(__m128i);
        capacity = (std::ssize(memory) - alignment) / int64_t((1 + bins) * sizeof(Bins));
        coarse = Cursor(memory.data(), std::ssize(memory)).take<Bins>((1 + bins) * capacity, alignment);
    }

    void clear(int64_t count) const {
        std::fill_n(coarse, count, Bins(0));
        for (int bin = 0; bin < bins; ++bin) std::fill_n(fine(bin), count, Bins(0));
    }
    void add(const uint8_t* row, int64_t channels, int64_t count) const {
        for (int64_t x = 0; x < count; ++x) {
            const unsigned value = row[x * channels];
            Bins& gaining = fine(value / bins)[x];
            coarse[x] = coarse[x] + onesFrom<Count>(value / bins);
            gaining = gaining + onesFrom<Count>(value % bins);
        }
    }
    void replace(const uint8_t* leaving, const uint8_t* entering, int64_t channels, int64_t count) const {
        for (int64_t x = 0; x < count; ++x) {
            const unsigned out = leaving[x * channels], in = entering[x * channels];
            Bins &losing = fine(out / bins)[x], &gaining = fine(in / bins)[x];
            coarse[x] = coarse[x] + onesFrom<Count>(in / bins) - onesFrom<Count>(out / bins);
            losing = losing - onesFrom<Count>(out % bins);
            gaining = gaining + onesFrom<Count>(in % bins);
        }
    }

    KRO_INLINE Bins* fine(int64_t bin) const { return coarse + (1 + bin) * capacity; }

    Bins* coarse;
    int64_t capacity;
};

// The windows of one row. Count holds the mask's area.
template <class Count, class ColumnCount> class RowOfWindows {
public:
    KRO_INLINE RowOfWindows(Columns<ColumnCount> columns, Size2DL mask)
        : columns(columns), width(mask.width), rank(Count(mask.width * mask.height / 2)) {
        std::fill_n(fineAt, bins, -width);
    }

    KRO_INLINE void filter(uint8_t* to, int64_t channels, int64_t count) {
        Bins coarse = sum(columns.coarse);
        int64_t high = binOf(coarse, rank);
        Bins fine = sum(columns.fine(high));
        const bool hasFewColumns = width <= 6 / int(sizeof(Count));
        for (int64_t x = 0;; to += channels) {
            *to = uint8_t(high * bins + binOf(fine, rank - before(coarse, high)));
            if (++x == count) return;
            coarse = movedTo(x, coarse, columns.coarse);
            const int64_t next = binOf(coarse, rank);
            if (hasFewColumns) {  // these add up in less time than a wrong guess costs
                high = next;
                fine = sum(columns.fine(high) + x);
            } else if (next == high) [[likely]] {
                fine = movedTo(x, fine, columns.fine(high));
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
    using ColumnBins = Lanes<ColumnCount, bins>;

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
        if (2 * (x - fineAt[high]) > width) return sum(columns.fine(high) + x);
        Bins counts = fineBins[high];
        for (int64_t at = fineAt[high] + 1; at <= x; ++at) counts = movedTo(at, counts, columns.fine(high));
        return counts;
    }

    const Columns<ColumnCount> columns;
    const int64_t width;
    const Bins rank;
    Bins fineBins[bins];   // as they were when the median left them
    int64_t fineAt[bins];  // in this window
    Count zeroThenCounts[2 * bins] = {};
};

// One channel of `count` windows side by side, from the element `first` on and all the way down.
template <class Count, class ColumnCount>
void filterBand(const Windows<uint8_t>& windows, int64_t first, int64_t count, Columns<ColumnCount> columns) {
    const Rows<const uint8_t> src = windows.src.from(first, 0);
    const Size2DL mask = windows.mask;
    const int64_t seen = count + mask.width - 1, channels = windows.channels;
    columns.clear(seen);
    for (int64_t y = 0; y < mask.height; ++y) columns.add(src.row(y), channels, seen);
    for (int64_t y = 0; y < windows.size.height; ++y) {
        if (y > 0) columns.replace(src.row(y - 1), src.row(y - 1 + mask.height), channels, seen);
        RowOfWindows<Count, ColumnCount>(columns, mask).filter(windows.dst.at(first, y), channels, count);
    }
}

template <class Count, class ColumnCount>
[[gnu::noinline]] bool triedInBands(const Windows<uint8_t>& windows, std::span<uint8_t> memory) {
    constexpr int64_t fewestWindows = 12;  // in a band; with fewer, ranks are faster
    const Columns<ColumnCount> columns(memory);
    const int64_t width = windows.size.width, band = columns.capacity - (windows.mask.width - 1);
    if (band < std::min(width, fewestWindows)) return false;
    for (int64_t x = 0; x < width; x += band)
        for (int channel = 0; channel < windows.filteredChannels(); ++channel)
            filterBand<Count>(windows, x * windows.channels + channel, std::min(band, width - x), columns);
    return true;
}

}  // namespace

bool triedByColumnHistograms(const Windows<uint8_t>& windows) {
    constexpr size_t mostBytes = 512 * 1024;  // histograms that stay in the second cache
    uint8_t nearby[bytesOnStack];             // or in the first
    const std::span<uint8_t> roomy = windows.roomier(nearby), memory = roomy.first(std::min(roomy.size(), mostBytes));
    const int64_t area = windows.area(), height = windows.mask.height;
    if (height > UINT16_MAX) return false;
    if (area > UINT16_MAX) return triedInBands<int32_t, uint16_t>(windows, memory);
    if (height > UINT8_MAX) return triedInBands<uint16_t, uint16_t>(windows, memory);
    if (area > INT16_MAX) return triedInBands<uint16_t, uint8_t>(windows, memory);
    if (area > UINT8_MAX) return triedInBands<int16_t, uint8_t>(windows, memory);
    return triedInBands<uint8_t, uint8_t>(windows, memory);
}

}  // namespace q6::median
