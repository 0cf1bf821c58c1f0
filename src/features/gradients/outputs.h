// What a caller wants of the gradients, and the magnitudes and angles that are made of them.
#pragma once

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
        for (int64_t y = 0; y < tile.height; ++y) {
            const G* const rowX = derivatives.x.row(y);
            const G* const rowY = derivatives.y.row(y);
            if (magnitude.first) magnitudes(rowX, rowY, magnitude.at(tile.x, tile.y + y), tile.width, norm);
            if (angle.first) krosAtan2(rowY, rowX, angle.at(tile.x, tile.y + y), tile.width);
        }
    }
};

}  // namespace q6::gradients
