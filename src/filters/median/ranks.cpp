// Medians of large masks on elements of any type. A histogram of their keys would be too large, so the source goes in
// tiles whose elements are sorted once and replaced by their ranks, of which no two are the same.
//
// A row of windows then moves down the tile, as in Huang's running median. Each window knows the rank of its last
// median, its pivot. Comparing the ranks that come and go with the pivot tells how many of the window's ranks away the
// new median lies, and it is found by walking so far through the sorted elements.
#include <algorithm>

#include "filters/median/keys.h"
#include "filters/median/nth_bit.h"
#include "filters/median/windows.h"
#include "frame/sizes.h"
#include "simd/mask_bits.h"

namespace q6::median {
namespace {

// A tile's rows and columns are the image's, or the other way round: the mask is never wider than high in it, so that
// few elements come and go.
struct Axis {
    int64_t length, mask;
    int64_t srcStep, dstStep;  // in bytes
    int64_t seen() const { return length + mask - 1; }
};

// Of a tile, which like its mask is never wider than high. Ranks are int16_t, or int32_t under large masks.
template <class Rank> inline constexpr int mostElements = sizeof(Rank) == 2 ? INT16_MAX : 1 << 17;
constexpr int mostColumns = 248;  // a byte tells them apart, and they fill registers

// The tile's rows that lie under one row of windows, in sorted order: for each rank, in which column it stands.
template <class Rank> class Stripe {
public:
    static constexpr int group = 64;  // ranks that are looked at together; so many are spare at either end

    Stripe(uint8_t* memory, int count, int maskWidth) : columns(memory + group), maskWidth(maskWidth) {
        std::fill_n(memory, count + 2 * group, outside);
    }

    void add(const Rank* row, int64_t length) const {
        for (int64_t x = 0; x < length; ++x) columns[row[x]] = uint8_t(x);
    }
    void remove(const Rank* row, int64_t length) const {
        for (int64_t x = 0; x < length; ++x) columns[row[x]] = outside;
    }

    // The ranks in window x are numbered from the pivot on, from 0 upwards and from -1 downwards. Gives one of them.
    KRO_INLINE Rank find(int x, Rank pivot, int number) const {
        const int goesDown = number >> 31;  // as a mask: a branch could not be predicted
        const int step = group - (2 * group & goesDown);
        for (int first = pivot - (group & goesDown);; first += step) {
            const uint64_t members = inWindow(x, first);
            const int count = __builtin_popcountll(members);
            number += count & goesDown;
            if (unsigned(number) < unsigned(count)) [[likely]]
                return Rank(first + placeOfNthBit(members, number));
            number -= count & ~goesDown;
        }
    }

private:
    static constexpr uint8_t outside = UINT8_MAX;

    // A bit for each rank of a group. The window's columns are moved to the lowest of all signed bytes.
    KRO_INLINE uint64_t inWindow(int x, int first) const {
        const auto moved = Lanes<int8_t, group>::load(columns + first) - int8_t(x + INT8_MIN);
        return bitOfEachByte(moved < int8_t(INT8_MIN + maskWidth));
    }

    uint8_t* const columns;
    const int maskWidth;
};

// One row of windows on its way down. It reads up to a register of ranks beyond a row.
template <class Rank> class RowOfWindows {
    using Ranks = Lanes<Rank, 8>;

public:
    RowOfWindows(Stripe<Rank> stripe, Axis across, Rank firstPivot, int64_t area)
        : stripe(stripe), windows(int(across.length)), maskWidth(int(across.mask)) {
        std::fill_n(pivots, mostColumns, firstPivot);
        std::fill_n(numbers, mostColumns, Rank(area / 2));
    }

    KRO_INLINE void enter(const Rank* row) {
        stripe.add(row, windows + maskWidth - 1);
        for (int x = 0; x < windows; x += Ranks::size)
            (Ranks::load(numbers + x) - countBelowPivots(row, x)).store(numbers + x);
    }
    KRO_INLINE void leave(const Rank* row) {
        stripe.remove(row, windows + maskWidth - 1);
        for (int x = 0; x < windows; x += Ranks::size)
            (Ranks::load(numbers + x) + countBelowPivots(row, x)).store(numbers + x);
    }

    // When the windows are full.
    KRO_INLINE const Rank* medians() {
        for (int x = 0; x < windows; ++x) pivots[x] = stripe.find(x, pivots[x], numbers[x]);
        for (int x = 0; x < windows; x += Ranks::size) Ranks(0).store(numbers + x);
        return pivots;
    }

private:
    KRO_INLINE Ranks countBelowPivots(const Rank* row, int x) const {
        const Ranks limits = Ranks::load(pivots + x);
        Ranks count = 0;
        for (int64_t i = 0; i < maskWidth; ++i) count = count - (Ranks::load(row + x + i) < limits);
        return count;
    }

    const Stripe<Rank> stripe;
    const int windows, maskWidth;
    Rank pivots[mostColumns];
    Rank numbers[mostColumns];  // of the medians, counted from the pivots
};

template <class T, class Rank> class Tile {
    using Ranks = Lanes<Rank, 8>;

public:
    // So many elements have room: each has a key, two indices and its column.
    static int capacityOf(std::span<uint8_t> memory) {
        constexpr int64_t margins = 256;  // for alignment, and for what is read beyond the ends
        constexpr int64_t perElement = sizeof(T) + 2 * sizeof(Rank) + 1;
        return int(std::clamp<int64_t>((std::ssize(memory) - margins) / perElement, 0, mostElements<Rank>));
    }

    explicit Tile(std::span<uint8_t> memory) {
        const int capacity = capacityOf(memory);
        Cursor block(memory.data(), std::ssize(memory));
        keys = block.take<Key<T>>(capacity, 16);
        sorted = block.take<Rank>(capacity + Ranks::size, 16);
        ranks = block.take<Rank>(capacity + Ranks::size, 16);
        columns = block.take<uint8_t>(capacity + 2 * Stripe<Rank>::group);
    }

    [[gnu::noinline]] void filter(const T* src, T* dst, Axis down, Axis across) {
        gather(src, down, across);
        sort();
        slide(dst, down, across);
    }

private:
    void gather(const T* src, Axis down, Axis across) {
        Key<T>* to = keys;
        for (int64_t y = 0; y < down.seen(); ++y)
            for (int64_t x = 0; x < across.seen(); ++x)
                *to++ = keyOf(load(rowBelow(src, y * down.srcStep + x * across.srcStep)));
        count = int(to - keys);
    }

    // By digits, from the lowest on.
    void sort() {
        const int size = count;
        for (int i = 0; i < size; ++i) sorted[i] = Rank(i);
        Key<T> differences = 0;
        for (int i = 0; i < size; ++i) differences |= keys[i] ^ keys[0];
        for (int place = 0; place < int(sizeof(T)); ++place)
            if (digitOf(differences, place) != 0) sortByDigit(place);
        for (int i = 0; i < size; ++i) ranks[sorted[i]] = Rank(i);
        Ranks(0).store(ranks + size);
    }
    void sortByDigit(int place) {
        const int size = count;
        const uint8_t* const digits = (const uint8_t*)keys + place;
        uint32_t next[256] = {};
        for (int i = 0; i < size; ++i) ++next[digits[i * sizeof(T)]];
        uint32_t total = 0;
        for (uint32_t& each : next) total += std::exchange(each, total);
        for (int i = 0; i < size; ++i) ranks[next[digits[sorted[i] * sizeof(T)]]++] = sorted[i];
        std::swap(sorted, ranks);
    }

    void slide(T* dst, Axis down, Axis across) {
        const auto row = [&](int64_t y) {
            return ranks + y * across.seen();
        };
        RowOfWindows<Rank> windows(Stripe<Rank>(columns, count, int(across.mask)), across, Rank(count / 2),
                                   down.mask * across.mask);
        for (int64_t y = 0; y < down.mask - 1; ++y) windows.enter(row(y));
        for (int64_t y = 0; y < down.length; ++y) {
            windows.enter(row(y + down.mask - 1));
            const Rank* const medians = windows.medians();
            for (int64_t x = 0; x < across.length; ++x)
                store(rowBelow(dst, y * down.dstStep + x * across.dstStep), valueOf<T>(keys[sorted[medians[x]]]));
            windows.leave(row(y));
        }
    }

    int count = 0;
    Key<T>* keys;
    Rank* sorted;  // the elements in ascending order
    Rank* ranks;   // of each element, its place there
    uint8_t* columns;
};

// How many windows a tile has in each direction. Small tiles sort the same elements again and again; in large ones a
// window's ranks lie far apart.
Size2DL windowsOfTile(Axis down, Axis across, int capacity) {
    constexpr int masksAcross = 4, masksDown = 5, eighths = 8;
    int64_t scale = masksAcross * eighths;  // shrinks until a tile of the mask's shape fits
    while (down.mask * across.mask * scale * scale > capacity * eighths * eighths) --scale;
    const int64_t columns = std::min({across.mask * scale / eighths, across.seen(), int64_t(mostColumns)});
    const int64_t rows = std::min(capacity / columns, masksDown * down.mask);
    return {columns - across.mask + 1, rows - down.mask + 1};
}

template <class Rank, class T> void byTiles(const Windows<T>& windows, std::span<uint8_t> memory) {
    const int64_t pixel = windows.channels * int64_t(sizeof(T));
    Axis across = {windows.size.width, windows.mask.width, pixel, pixel};
    Axis down = {windows.size.height, windows.mask.height, windows.src.step, windows.dst.step};
    if (across.mask > down.mask) std::swap(across, down);
    const Size2DL most = windowsOfTile(down, across, Tile<T, Rank>::capacityOf(memory));

    Tile<T, Rank> tile(memory);
    Axis tileDown = down, tileAcross = across;
    for (int64_t y = 0; y < down.length; y += most.height) {
        for (int64_t x = 0; x < across.length; x += most.width) {
            tileDown.length = std::min(most.height, down.length - y);
            tileAcross.length = std::min(most.width, across.length - x);
            const T* const src = rowBelow(windows.src.first, y * down.srcStep + x * across.srcStep);
            T* const dst = rowBelow(windows.dst.first, y * down.dstStep + x * across.dstStep);
            for (int c = 0; c < windows.filteredChannels(); ++c) tile.filter(src + c, dst + c, tileDown, tileAcross);
        }
    }
}

// On the stack, unless the caller's buffer has more to spare. False for a mask that leaves no room to slide.
template <class T> [[gnu::noinline]] bool triedByTiles(const Windows<T>& windows) {
    uint8_t nearby[bytesOnStack];
    const std::span<uint8_t> memory = windows.roomier(nearby);

    // Ranks of 32 bits pay where the mask leaves tiles of 16 bits little room, and tiles then become much larger.
    constexpr int64_t largeMask = 12000, fewestWindows = 32;  // beside each other in a tile
    constexpr int64_t mostWith16Bits = mostElements<int16_t> * 3 / 4;
    const int64_t area = windows.area(), width = std::min(windows.mask.width, windows.mask.height);
    const bool hasRoom = std::max(area, mostWith16Bits) <= Tile<T, int32_t>::capacityOf(memory) / 2 &&
                         width + fewestWindows <= mostColumns;
    if (area > largeMask && hasRoom) byTiles<int32_t>(windows, memory);
    else if (area <= Tile<T, int16_t>::capacityOf(memory) * 3 / 4) byTiles<int16_t>(windows, memory);
    else return false;
    return true;
}

}  // namespace

template <class T> void byRanks(const Windows<T>& windows) {
    if (!triedByTiles(windows)) byDigits(windows);
}
template void byRanks(const Windows<uint8_t>&);
template void byRanks(const Windows<uint16_t>&);
template void byRanks(const Windows<int16_t>&);
template void byRanks(const Windows<float>&);
template void byRanks(const Windows<double>&);

}  // namespace q6::median
