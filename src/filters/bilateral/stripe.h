// A piece is walked down in stripes that are narrow enough for all their rows to stay on the stack and in the first
// cache.
#pragma once

#include <algorithm>
#include <optional>

#include "filters/bilateral/lines.h"

namespace q6::bilateral {

// The rows that a walk keeps, and by how many pixels they are longer than its stripe is wide.
struct Needs {
    int lines, sums, weights, margin;
};

// These rows in some room, for stripes as wide as it allows.
template <class Images> class Stripe {
public:
    using W = typename Images::W;
    static constexpr int channels = Images::channels;
    static constexpr int roomBytes = 28 * 1024;

    // 0 or less if there is no room.
    static int64_t widest(Needs needs) {
        return std::min(roomBytes / bytesPerColumn(needs) / 16 * 16, longestLine) - paddingOf(needs);
    }

    Stripe(Needs needs, int64_t pieceWidth, std::optional<W> centreWeight)
        : width(std::min(widest(needs), roundedUp(pieceWidth, 16))), pitch(width + paddingOf(needs)) {
        Cursor parts(room, roomBytes);
        values = parts.take<W>(needs.lines * channels * pitch);
        allSums = parts.take<W>(needs.sums * (1 + channels) * pitch);
        allWeights = parts.take<W>(needs.weights * pitch);
        centres = parts.take<W>(pitch);
        levels = parts.take<uint8_t>(Images::hasLevels ? needs.lines * channels * pitch : 0);
        __builtin_memset(room, 0, size_t(parts.used().value()));  // the padding is computed with
        if (centreWeight) std::fill_n(centres, pitch, *centreWeight);
    }

    Line<W> line(int i) const {
        const int64_t first = i * channels * pitch;
        return {values + first, Images::hasLevels ? levels + first : (uint8_t*)values, pitch};
    }
    Sums<W> sums(int i) const { return {allSums + i * (1 + channels) * pitch, pitch}; }
    W* weights(int i) const { return allWeights + i * pitch; }
    W* centreWeights() const { return centres; }

    // walk(first, count) for as many stripes as this length takes.
    template <class Walk> KRO_INLINE void cover(int64_t length, Walk walk) const {
        for (int64_t first = 0; first < length; first += width) walk(first, std::min(width, length - first));
    }

private:
    static int paddingOf(Needs needs) { return roundedUp(needs.margin + 15, 16); }
    static int64_t bytesPerColumn(Needs needs) {
        const int rows = needs.lines * channels + needs.sums * (1 + channels) + needs.weights + 1;
        return rows * int64_t(sizeof(W)) + (Images::hasLevels ? needs.lines * channels : 0);
    }

    const int64_t width, pitch;
    W *values, *allSums, *allWeights, *centres;
    uint8_t* levels;
    alignas(64) uint8_t room[roomBytes];
};

}  // namespace q6::bilateral
