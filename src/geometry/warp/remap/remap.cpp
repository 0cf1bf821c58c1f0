#include "geometry/warp/remap/remap.h"

#include <kro/remap.h>

#include "frame/export.h"
#include "geometry/warp/blocks.h"

namespace q6::warp::remap {

// The maps are read away from their centre, where a lens bends nothing.
template <class F>
static Lookahead lookaheadOf(const SourceImage& src, Rows<const F> xMap, Rows<const F> yMap, Size2D size) {
    if (anyBelow(2, size.width, size.height)) return {};
    return lookaheadAt({size.width / 4, size.height / 4}, src.source(), src.pixelBytes(), [&](Point pixel) {
        const int x = int(pixel.x), y = int(pixel.y);
        return Point{load(xMap.at(x, y)), load(yMap.at(x, y))};
    });
}

template <class F> struct MapRun {
    Positions<F> positions;
    uint8_t* to;
    int left;

    void locate(int count, Hull& hull) const {
        // The processor does not see the maps of so many rows coming.
        for (const F* const axis : {positions.x, positions.y})
            q6::prefetch<blockPixels * sizeof(F)>(axis + blockPixels);
        hull.add(positions.x, positions.y, count);
    }
    void sample(const RowSampler<F>& sampler, int count) {
        sampler.sample(positions.part(0, count), to);
        positions = positions.part(count, left);
        to += int64_t(count) * sampler.pixelBytes;
        left -= count;
    }
};

template <class F>
StatusCode remapImage(const SourceImage& src, Rect2D srcRoi, Rows<const F> xMap, Rows<const F> yMap, Rows<uint8_t> dst,
                      Size2D dstSize, int interpolation) {
    const int method = methodOf(interpolation);
    if (anyNull(src.rows.first, dst.first, xMap.first, yMap.first)) return StatusNullPointer;
    if (isEmpty(src.size) || anyBelow(0, srcRoi.x, srcRoi.y) || isEmpty(srcRoi) || isEmpty(dstSize))
        return StatusBadSize;
    if (!isOneOf(method, InterNearest, InterLinear, InterCubic, InterCubicBC, InterLanczos))
        return StatusBadInterpolation;
    if (anyBelow(1, src.rows.step, dst.step, xMap.step, yMap.step)) return StatusBadStep;
    const Bound2DL clip = partOf(src.size, srcRoi);
    if (clip.isEmpty()) return WarningNoIntersection;

    auto sampler = remapSampler<F>(src, clip, methodFitting(method, src.size), smoothsEdges(interpolation));
    sampler.slack = F(leastDistance);              // computed positions miss an edge by rounding
    sampler.snapsToEdge = method != InterNearest;  // whose pixels are cut to the region anyway
    sampler.lookahead = lookaheadOf(src, xMap, yMap, dstSize);
    const int pixelBytes = src.pixelBytes(), width = dstSize.width;
    constexpr int64_t stripRows = 128;  // in which a map keeps its direction
    for (int64_t top = 0; top < dstSize.height; top += stripRows) {
        const int64_t rows = std::min(stripRows, dstSize.height - top), middle = top + rows / 2;
        const auto positionOf = [&](int x) {
            return Point{load(xMap.at(x, middle)), load(yMap.at(x, middle))};
        };
        const bool hidesMisses = method == InterLanczos;  // behind its many taps; it also needs the copy's stack
        const bool areTogether = !hidesMisses && suitsBlocks(src.source(), dst, pixelBytes, width, positionOf);
        const auto nextRun = [&, y = top]() mutable {
            const Positions<F> positions = {xMap.row(y), yMap.row(y), width};
            return MapRun<F>{positions, dst.row(y++), width};
        };
        sampleRows(sampler, rows, areTogether, nextRun);
    }
    return StatusOk;
}
template StatusCode remapImage(const SourceImage&, Rect2D, Rows<const float>, Rows<const float>, Rows<uint8_t>, Size2D,
                               int);
template StatusCode remapImage(const SourceImage&, Rect2D, Rows<const double>, Rows<const double>, Rows<uint8_t>,
                               Size2D, int);

}  // namespace q6::warp::remap

KRO_EXPORT_C1_C3_C4_AC4(kroiRemap_8u, R, q6::warp::remap::kroiRemap, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiRemap_16u, R, q6::warp::remap::kroiRemap, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiRemap_16s, R, q6::warp::remap::kroiRemap, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiRemap_32f, R, q6::warp::remap::kroiRemap, float)
KRO_EXPORT_C1_C3_C4_AC4(kroiRemap_64f, R, q6::warp::remap::kroiRemap, double)
