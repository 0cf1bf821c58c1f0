#include "geometry/warp/remap/row_sampler.h"

#include <bit>
#include <cstring>

namespace q6::warp::remap {
namespace {

constexpr PixelSet firstPixels(int count) { return ~PixelSet(0) >> (64 - count); }

// Whether the pixels, at least one, lie side by side.
constexpr bool areOneRun(PixelSet pixels) {
    const PixelSet shifted = pixels >> std::countr_zero(pixels);
    return (shifted & (shifted + 1)) == 0;
}

template <class Visit> KRO_INLINE void forEach(PixelSet pixels, Visit visit) {
    for (; pixels; pixels &= pixels - 1) visit(std::countr_zero(pixels));
}

// A rectangle, in the precision of the positions.
template <class F> class Fence {
public:
    Fence(Bound2DL rect, F margin)
        : x0(F(rect.x0) - margin), y0(F(rect.y0) - margin), x1(F(rect.x1) + margin), y1(F(rect.y1) + margin) {}

    KRO_INLINE PixelSet within(Positions<F> piece) const {
        if constexpr (std::is_same_v<F, float>)
            if (surelyHoldsAll(piece)) return firstPixels(piece.count);
        PixelSet pixels = 0;
        for (int i = 0; i < piece.count; i += 4) pixels |= PixelSet(signBits(holdsFour(piece, i))) << i;
        return pixels & firstPixels(piece.count);
    }

private:
    // Read as integers, positive floats keep their order, and all others lie below 0 or above infinity.
    KRO_INLINE bool surelyHoldsAll(Positions<F> piece) const {
        using Bits = Lanes<int32_t, 4>;
        const Bits left = maximum(bitsAs<int32_t>(x0), Bits(0)), top = maximum(bitsAs<int32_t>(y0), Bits(0));
        const Bits right = bitsAs<int32_t>(x1), bottom = bitsAs<int32_t>(y1);
        Bits leastX = left, leastY = top, mostX = right, mostY = bottom;
#pragma GCC unroll 4
        for (int i = 0; i < piece.count; i += 4) {
            const Bits x = keptInRegisters(Bits::load(piece.x + i)), y = keptInRegisters(Bits::load(piece.y + i));
            leastX = minimum(leastX, x);
            mostX = maximum(mostX, x);
            leastY = minimum(leastY, y);
            mostY = maximum(mostY, y);
        }
        return !any((leastX ^ left) | (leastY ^ top) | (mostX ^ right) | (mostY ^ bottom));
    }
    KRO_INLINE Mask<F, 4> holdsFour(Positions<F> piece, int i) const {
        const auto x = Lanes<F, 4>::load(piece.x + i), y = Lanes<F, 4>::load(piece.y + i);
        return ((x0 <= x) & (x <= x1)) & ((y0 <= y) & (y <= y1));
    }
    Lanes<F, 4> x0, y0, x1, y1;
};

// Some positions of a piece side by side, with copies of the last one up to a whole four.
template <class F> class Chosen {
public:
    Positions<F> from(Positions<F> piece, PixelSet pixels) {
        int count = 0;
        forEach(pixels, [&](int i) {
            x[count] = load(piece.x + i);
            y[count++] = load(piece.y + i);
        });
        return filledUp(count);
    }
    // Whole fours stay where they are.
    Positions<F> all(Positions<F> piece) {
        if (piece.count % 4 == 0) return piece;
        std::memcpy(x, piece.x, piece.count * sizeof(F));
        std::memcpy(y, piece.y, piece.count * sizeof(F));
        return filledUp(piece.count);
    }

    // All, with those beside the source moved onto its edge.
    Positions<F> within(Positions<F> piece, Bound2DL source) {
        for (int i = 0; i < roundedUp(piece.count, 4); ++i) {
            x[i] = std::clamp(load(piece.x + i), F(source.x0), F(source.x1));
            y[i] = std::clamp(load(piece.y + i), F(source.y0), F(source.y1));
        }
        return {x, y, piece.count};
    }

private:
    Positions<F> filledUp(int count) {
        for (int i = count; i % 4; ++i) {
            x[i] = x[i - 1];
            y[i] = y[i - 1];
        }
        return {x, y, count};
    }

    F x[cellsAtOnce], y[cellsAtOnce];
};

// Copies the written channels of pixels that lie side by side to their places.
void handOut(const SourceImage& like, const uint8_t* from, PixelSet places, uint8_t* to) {
    const int pixelBytes = like.pixelBytes();
    withPixelType(like.dataType, like.layout.written, [=]<class T>(T, auto written) {
        const uint8_t* next = from;
        forEach(places, [&](int i) {
            __builtin_memcpy(to + i * pixelBytes, next, sizeof(T) * written);
            next += pixelBytes;
        });
    });
}

template <class F>
void sampleNearEdge(const RowSampler<F>& sampler, const Source& source, const Positions<F>& piece, uint8_t* to) {
    const SourceImage& image = sampler.image;
    sampler.nearEdge(source, image.dataType, image.layout.channels, piece.x, piece.y, piece.count, to);
}

// Warps accept positions a little beside the source. The first or the last of a run is the farthest.
template <class F> bool leavesAtAnEnd(const Positions<F>& piece, Bound2DL source) {
    const Bound2D within = source.real().widened(farBeside);
    const auto leaves = [&](int i) {
        return !within.holds({load(piece.x + i), load(piece.y + i)});
    };
    return leaves(0) || leaves(piece.count - 1);
}

// Whole pixels for all positions of a piece. By reference: copies of the struct would wait for earlier pixels' stores.
template <class F>
void interpolateWithin(const RowSampler<F>& sampler, const Source& source, const Positions<F>& piece, uint8_t* to) {
    sampler.lookahead.prefetch(source, piece.count, [&, pixelBytes = sampler.pixelBytes](int i) {
        return int64_t(load(piece.x + i)) * pixelBytes + int64_t(load(piece.y + i)) * source.rows.step;
    });
    if (!sampler.kernel) return sampleNearEdge(sampler, source, piece, to);
    Cells<F> cells;
    cells.count = piece.count;
    const PixelSet all = firstPixels(piece.count);
    const PixelSet nearEdge = all & sampler.locate(piece, sampler.columns, sampler.rows, cells);
    if (nearEdge == all) return sampleNearEdge(sampler, source, piece, to);
    sampler.kernel(source, cells, to);
    if (!nearEdge) return;
    Chosen<F> chosen;
    AnyPixel pixels[cellsAtOnce];
    sampleNearEdge(sampler, source, chosen.from(piece, nearEdge), (uint8_t*)pixels);
    handOut(sampler.image, (const uint8_t*)pixels, nearEdge, to);
}

template <class F>
void interpolate(const RowSampler<F>& sampler, const Source& source, const Positions<F>& piece, uint8_t* to) {
    if (sampler.slack == 0 || !leavesAtAnEnd(piece, source.readable))
        return interpolateWithin(sampler, source, piece, to);
    Chosen<F> moved;
    interpolateWithin(sampler, source, moved.within(piece, source.readable), to);
}

// Some positions of a piece, at least one.
template <class F>
[[gnu::noinline]] void sampleSome(const RowSampler<F>& sampler, const Positions<F>& piece, PixelSet inside,
                                  uint8_t* to) {
    const SourceImage& image = sampler.image;
    const int first = std::countr_zero(inside);
    Chosen<F> chosen;
    const Positions<F> positions =
        areOneRun(inside) ? chosen.all(piece.part(first, std::popcount(inside))) : chosen.from(piece, inside);
    if (areOneRun(inside) && !image.layout.keepsAlpha())
        return interpolate(sampler, image.source(), positions, to + first * sampler.pixelBytes);
    AnyPixel pixels[cellsAtOnce];
    interpolate(sampler, image.source(), positions, (uint8_t*)pixels);
    handOut(image, (const uint8_t*)pixels, inside, to);
}

template <class F>
void fadeAround(const RowSampler<F>& sampler, const Positions<F>& piece, PixelSet inside, uint8_t* to) {
    forEach(Fence<F>(sampler.accepted, 1).within(piece) & ~inside,
            [&](int i) { sampler.fade(sampler, load(piece.x + i), load(piece.y + i), to + i * sampler.pixelBytes); });
}

}  // namespace

template <class F> void RowSampler<F>::sample(const Positions<F>& positions, uint8_t* to, bool endsRun) const {
    const Fence<F> fence(accepted, slack);
    const Source source = image.source();
    for (int done = 0; done < positions.count;) {
        Chosen<F> padded;
        const Positions<F> piece = padded.all(positions.part(done, cellsAtOnce));
        uint8_t* const first = to + done * pixelBytes;
        const PixelSet inside = fence.within(piece);
        const bool areAll = inside == firstPixels(piece.count);
        if (areAll && !image.layout.keepsAlpha()) interpolate(*this, source, piece, first);
        else if (inside) sampleSome(*this, piece, inside, first);
        if (fade && !areAll) fadeAround(*this, piece, inside, first);
        done += piece.count;
    }
    if (lastKernel && endsRun && positions.count > 0) {
        RowSampler ofLast = *this;
        ofLast.kernel = lastKernel;
        ofLast.sample(positions.part(positions.count - 1, 1), to + (positions.count - 1) * pixelBytes, false);
    }
}

template <class F>
void RowSampler<F>::samplePlanes(const Positions<F>& positions, std::span<const uint8_t* const> from,
                                 uint8_t* const* to) const {
    RowSampler ofPlane = *this;
    for (const uint8_t* plane : from) {
        ofPlane.image.rows.first = plane;
        ofPlane.sample(positions, *to++);
    }
}

template struct RowSampler<float>;
template struct RowSampler<double>;

}  // namespace q6::warp::remap
