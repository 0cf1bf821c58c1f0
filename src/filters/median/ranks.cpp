// Medians of large masks on elements of any type. A histogram of their keys would be too large, so the source goes in
// tiles whose elements are sorted once and replaced by their ranks. No two have the same rank: a window's histogram is
// a flag for each, and it slides through the tile like a plough.
#include "filters/median/keys.h"
#include "filters/median/windows.h"
#include "simd/mask_bits.h"

namespace q6::median {
namespace {

// One direction of the region. Windows slide along the mask's longer side, so that few elements come and go.
struct Axis {
    int64_t length, mask;
    int64_t srcStep, dstStep;  // in bytes
    int64_t seen() const { return length + mask - 1; }
};

// The place of the set bit that has `rank` set bits below it.
KRO_INLINE int placeOfBit(uint64_t bits, int rank) {
    int place = 0;
#pragma GCC unroll 6
    for (int half = 32; half > 0; half /= 2) {
        const int lower = __builtin_popcountll(bits >> place & ((uint64_t(1) << half) - 1));
        const int isBeyond = -int(rank >= lower);  // as a mask: a branch could not be predicted
        place += half & isBeyond;
        rank -= lower & isBeyond;
    }
    return place;
}

// The ranks that are in a window, and how many of them lie before the group of 64 that held the last median.
class RankSet {
public:
    static constexpr int group = 64;
    RankSet(uint8_t* flags, int count) : flags(flags) { std::fill_n(flags, roundedUp(count, group), 0); }

    KRO_INLINE void add(unsigned rank) {
        flags[rank] = 0xFF;
        before += rank < first;
    }
    KRO_INLINE void replace(const uint16_t* leaving, const uint16_t* entering, int64_t count, int64_t distance) {
        for (int64_t i = 0; i < count * distance; i += distance) {
            const unsigned out = leaving[i], in = entering[i];
            flags[out] = 0;
            before -= out < first;
            add(in);
        }
    }

    // The rank that has `smaller` ones before it.
    KRO_INLINE unsigned find(int smaller) {
        while (before > smaller) {
            first -= group;
            before -= __builtin_popcountll(members());
        }
        for (;; first += group) {
            const uint64_t bits = members();
            if (before + __builtin_popcountll(bits) > smaller) return first + placeOfBit(bits, smaller - before);
            before += __builtin_popcountll(bits);
        }
    }

private:
    KRO_INLINE uint64_t members() const { return bitOfEachByte(Lanes<uint8_t, group>::load(flags + first)); }

    uint8_t* const flags;
    unsigned first = 0;
    int before = 0;
};

template <class T> class Tile {
public:
    // Elements: each has a key, two indices and a flag.
    static constexpr int capacity = 32 * 1024 / (sizeof(T) + 5) / RankSet::group * RankSet::group;

    [[gnu::noinline]] void filter(const T* src, T* dst, Axis along, Axis across) {
        count = 0;
        for (int64_t a = 0; a < along.seen(); ++a)
            for (int64_t b = 0; b < across.seen(); ++b)
                keys[count++] = keyOf(load(rowBelow(src, a * along.srcStep + b * across.srcStep)));
        sort();
        slide(dst, along, across);
    }

private:
    // By digits, from the lowest on.
    void sort() {
        const int size = count;
        for (int i = 0; i < size; ++i) sorted[i] = uint16_t(i);
        Key<T> differences = 0;
        for (int i = 0; i < size; ++i) differences |= keys[i] ^ keys[0];
        for (int place = 0; place < int(sizeof(T)); ++place) {
            if (digitOf(differences, place) == 0) continue;
            const uint8_t* const digits = (const uint8_t*)keys + place;
            uint32_t next[256] = {};
            for (int i = 0; i < size; ++i) ++next[digits[i * sizeof(T)]];
            uint32_t total = 0;
            for (uint32_t& each : next) total += std::exchange(each, total);
            for (int i = 0; i < size; ++i) ranks[next[digits[sorted[i] * sizeof(T)]]++] = sorted[i];
            std::swap(sorted, ranks);
        }
        for (int i = 0; i < size; ++i) ranks[sorted[i]] = uint16_t(i);
    }

    void slide(T* dst, Axis along, Axis across) {
        const int64_t line = across.seen(), depth = along.mask * line;
        const int smaller = int(along.mask * across.mask / 2);
        RankSet window(flags, count);
        for (int64_t a = 0; a < along.mask; ++a)
            for (int64_t b = 0; b < across.mask; ++b) window.add(ranks[a * line + b]);

        for (int64_t a = 0, b = 0;;) {
            store(rowBelow(dst, a * along.dstStep + b * across.dstStep),
                  valueOf<T>(keys[sorted[window.find(smaller)]]));
            const uint16_t* const corner = ranks + a * line + b;
            const bool goesForth = b % 2 == 0;
            if (goesForth && a + 1 < along.length) {
                window.replace(corner, corner + depth, across.mask, 1);
                ++a;
            } else if (!goesForth && a > 0) {
                window.replace(corner + depth - line, corner - line, across.mask, 1);
                --a;
            } else {
                if (++b == across.length) return;
                window.replace(corner, corner + across.mask, along.mask, line);
            }
        }
    }

    int count;
    Key<T> keys[capacity];
    uint16_t indices[2][capacity];
    uint16_t* sorted = indices[0];  // the elements in ascending order
    uint16_t* ranks = indices[1];   // of each element, its place there
    uint8_t flags[capacity];
};

// How many windows a tile has in each direction. Small tiles sort the same elements again and again; in large ones a
// window's ranks lie far apart.
std::pair<int64_t, int64_t> windowsOfTile(Axis along, Axis across, int capacity) {
    constexpr int mostMasks = 5, eighths = 8;
    int64_t scale = mostMasks * eighths;
    while (along.mask * across.mask * scale * scale > capacity * eighths * eighths) --scale;
    const int64_t seenAcross = std::min(across.mask * scale / eighths, across.seen());
    const int64_t seenAlong = std::min(capacity / seenAcross, mostMasks * along.mask);
    return {seenAlong - along.mask + 1, seenAcross - across.mask + 1};
}

template <class T> [[gnu::noinline]] void byTiles(const Windows<T>& windows) {
    const int64_t pixel = windows.channels * int64_t(sizeof(T));
    Axis along = {windows.size.width, windows.mask.width, pixel, pixel};
    Axis across = {windows.size.height, windows.mask.height, windows.src.step, windows.dst.step};
    if (along.mask <= across.mask) std::swap(along, across);
    const auto [mostAlong, mostAcross] = windowsOfTile(along, across, Tile<T>::capacity);

    Tile<T> tile;
    Axis tileAlong = along, tileAcross = across;
    for (int64_t a = 0; a < along.length; a += mostAlong) {
        for (int64_t b = 0; b < across.length; b += mostAcross) {
            tileAlong.length = std::min(mostAlong, along.length - a);
            tileAcross.length = std::min(mostAcross, across.length - b);
            const T* const src = rowBelow(windows.src.first, a * along.srcStep + b * across.srcStep);
            T* const dst = rowBelow(windows.dst.first, a * along.dstStep + b * across.dstStep);
            for (int c = 0; c < windows.filteredChannels(); ++c) tile.filter(src + c, dst + c, tileAlong, tileAcross);
        }
    }
}

}  // namespace

template <class T> void byRanks(const Windows<T>& windows) {
    const bool leavesRoomToSlide = windows.area() <= Tile<T>::capacity * 3 / 4;
    if (leavesRoomToSlide) byTiles(windows);
    else byDigits(windows);
}
template void byRanks(const Windows<uint8_t>&);
template void byRanks(const Windows<uint16_t>&);
template void byRanks(const Windows<int16_t>&);
template void byRanks(const Windows<float>&);
template void byRanks(const Windows<double>&);

}  // namespace q6::median
