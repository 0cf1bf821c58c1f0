// A row of pixels from a row of positions in memory: what remap and the bilinear warps have in common.
//
//     const RowSampler<float> sampler = clippedSampler(image, clip, InterLinear);
//     sampler.sample({xs, ys, width}, dst.row(y));
//
// A row goes in pieces. Positions are tested, those that pass become cells, and a kernel mixes each cell's taps. Where
// they lie side by side, it writes straight into the row; otherwise its pixels are handed out to their places.
#pragma once

#include "geometry/warp/lookahead.h"
#include "geometry/warp/point.h"
#include "geometry/warp/source_copy.h"

namespace q6::warp::remap {

struct SourceImage {
    Rows<const uint8_t> rows;  // from pixel (0, 0) on
    Size2D size;
    int dataType;
    Layout layout;
    bool isPlane = false;  // one of three or four, which are blended as the channels of a pixel are

    int pixelBytes() const { return bytesOf(dataType) * layout.channels; }
    Bound2DL bound() const { return boundOf(wide(size)); }
    Source source() const { return {rows, bound(), nullptr}; }
};

// What lies in an image of a region; empty if that is nothing.
constexpr Bound2DL partOf(Size2D image, Rect2D roi) { return intersection(cornersOf(roi), boundOf(wide(image))); }

// An interpolation word without InterSmoothEdge, and the method that takes its place in a source that is too small.
constexpr int methodOf(int interpolation) { return interpolation & ~InterSmoothEdge; }
constexpr bool smoothsEdges(int interpolation) { return interpolation & InterSmoothEdge; }
int methodFitting(int method, Size2D srcSize);

// Coordinates at any address. F is double for images of 64f, else float.
template <class F> struct Positions {
    const F *x, *y;
    int count;
    Positions part(int first, int most) const { return {x + first, y + first, std::min(count - first, most)}; }
};

using PixelSet = uint64_t;  // a bit for each pixel of a piece
static_assert(cellsAtOnce <= 64);

// Fills in the cells of a piece whose positions go on to a whole four. Gives those that are too near the edge.
template <class F> using Locator = PixelSet (*)(const Positions<F>&, IndexRange columns, IndexRange rows, Cells<F>&);

template <class F> struct RowSampler {
    SourceImage image;
    Bound2DL accepted;         // pixels whose positions lie elsewhere, or are NaN, stay as they are
    F slack = 0;               // this little outside is within
    bool snapsToEdge = false;  // and what lies there counts as on the edge
    IndexRange columns = {}, rows = {};
    int before = 0, after = 0;  // the taps on either side of a cell's pixel
    Locator<F> locate = nullptr;
    Kernel<F> kernel = nullptr;      // without one, all cells are too near the edge
    Kernel<F> lastKernel = nullptr;  // where the last pixel of a run has its own
    PointSampler<F> nearEdge = nullptr;
    void (*fade)(const RowSampler&, F x, F y, uint8_t* to) = nullptr;  // up to a pixel outside `accepted`
    Lookahead lookahead = {};
    int64_t pixelBytes = image.pixelBytes();

    // A run may come in several calls.
    void sample(const Positions<F>& positions, uint8_t* to, bool endsRun = true) const;
    // The same positions in several planes, which have the step of `image`.
    void samplePlanes(const Positions<F>& positions, std::span<const uint8_t* const> from, uint8_t* const* to) const;
};

// The same sampler, which reads a copy of what positions within the hull need, if one can be taken.
template <class F> RowSampler<F> nearbySampler(const RowSampler<F>& sampler, const Hull& positions, SourceCopy& copy) {
    const SourceImage& image = sampler.image;
    const Bound2DL pixels = positions.pixels();
    const int beside = sampler.fade ? 1 : 0;  // an edge fades up to there
    const Bound2DL around = {pixels.x0 - beside, pixels.y0 - beside, pixels.x1 + beside, pixels.y1 + beside};
    const Bound2DL near = intersection(image.bound(), around);
    const IndexRange columns = cellsWithin(sampler.columns, near.x0, near.x1);
    const IndexRange rows = cellsWithin(sampler.rows, near.y0, near.y1);
    RowSampler<F> nearby = sampler;
    if (near.isEmpty()) return nearby;
    if (!copy.take(image.rows, tapsOf(columns, rows, sampler.before, sampler.after), sampler.pixelBytes)) return nearby;
    nearby.columns = columns;
    nearby.rows = {rows.lowest, rows.highest, int32_t(copy.rows.step)};
    nearby.image.rows = copy.rows;
    nearby.lookahead = {};
    return nearby;
}

// For remap. Nearest rounds halves up.
template <class F> RowSampler<F> remapSampler(const SourceImage& image, Bound2DL clip, int method, bool smooth);

// For the bilinear warps: InterNearest, which rounds in the current mode, InterLinear or InterCubic. The second is for
// positions that lie in the image but for rounding.
RowSampler<float> clippedSampler(const SourceImage& image, Bound2DL clip, int method);
RowSampler<float> unclippedSampler(const SourceImage& image, int method);

}  // namespace q6::warp::remap
