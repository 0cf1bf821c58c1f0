// What a caller wants of the gradients, and the magnitudes and angles that are made of them.
#pragma once

#include <algorithm>

#include "features/gradients/strongest.h"
#include "kernels/row/magnitude.h"
#include "kernels/row/map.h"
#include "kernels/row/vector_math/vector_math.h"

namespace q6::gradients {

template <class G> void magnitudes(const G* gx, const G* gy, G* to, int64_t width, int norm) {
    if (norm == NormL2) krosMagnitude(gx, gy, to, width);
    else mapRow<8>([](auto x, auto y) KRO_INLINE_LAMBDA { return absolute(x) + absolute(y); }, width, to, gx, gy);
}

// Images that are not wanted are null.
template <class G> struct Outputs {
    Rows<G> gx, gy, magnitude;
    Rows<float> angle;
    int norm;

    bool needs(Rows<G> derivative) const { return derivative.first || magnitude.first || angle.first; }

    // Where a tile's derivatives go: into the caller's images, or else packed into spare memory.
    Gradient<Rows<G>> placeOf(const Rect2DL& tile, Gradient<G*> spare) const {
        const int64_t packed = tile.width * int64_t(sizeof(G));
        return {gx.first ? gx.from(tile.x, tile.y) : Rows<G>{spare.x, packed},
                gy.first ? gy.from(tile.x, tile.y) : Rows<G>{spare.y, packed}};
    }

    void finish(const Rect2DL& tile, Gradient<Rows<G>> derivatives) const {
        if (!magnitude.first && !angle.first) return;
        const int64_t packed = tile.width * int64_t(sizeof(G));
        if (tile.width <= 8 && derivatives.x.step == packed && derivatives.y.step == packed)
            return finishJoined(tile, derivatives);
        for (int64_t y = 0; y < tile.height; ++y)
            finishRow(derivatives.x.row(y), derivatives.y.row(y), magnitude.at(tile.x, tile.y + y),
                      angle.at(tile.x, tile.y + y), tile.width);
    }

private:
    void finishRow(const G* rowX, const G* rowY, G* toMagnitude, float* toAngle, int64_t length) const {
        if (magnitude.first) magnitudes(rowX, rowY, toMagnitude, length, norm);
        if (angle.first) krosAtan2(rowY, rowX, toAngle, length);
    }

    // The bands beside a border have rows so short that setting out on each would take most of the time.
    void finishJoined(const Rect2DL& tile, Gradient<Rows<G>> derivatives) const {
        constexpr int64_t most = 512;
        alignas(16) G magnitudeRow[most];
        alignas(16) float angleRow[most];
        const int64_t together = most / tile.width;
        for (int64_t first = 0; first < tile.height; first += together) {
            const int64_t end = std::min(first + together, tile.height);
            finishRow(derivatives.x.row(first), derivatives.y.row(first), magnitudeRow, angleRow,
                      (end - first) * tile.width);
            for (int64_t y = first, i = 0; y < end; ++y, i += tile.width) {
                if (magnitude.first) copyRow(magnitude.at(tile.x, tile.y + y), magnitudeRow + i, tile.width);
                if (angle.first) copyRow(angle.at(tile.x, tile.y + y), angleRow + i, tile.width);
            }
        }
    }
};

}  // namespace q6::gradients
