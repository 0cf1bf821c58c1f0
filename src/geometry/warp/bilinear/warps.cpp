// The checks of the bilinear warps, and which way each call takes.
#include <cmath>

#include "frame/export.h"
#include "frame/float_environment.h"
#include "geometry/warp/bilinear/bilinear.h"
#include "geometry/warp/bilinear/rows.h"
#include "geometry/warp/smoothing.h"

namespace q6::warp::bilinear {
namespace {

bool hasBadStep(const Call& call) { return anyBelow(1, call.src.rows.step, call.dst.rows.step); }

StatusCode check(const Call& call, bool allowsCatmullRom) {
    if (anyNull(call.src.rows.first, call.dst.rows.first, call.buffer)) return StatusNullPointer;
    if (!call.regions.areValid()) return StatusBadSize;
    if (hasBadStep(call)) return StatusBadStep;
    return isInterpolation(call.interpolation, allowsCatmullRom) ? StatusOk : StatusBadInterpolation;
}

// `roughly` is an affine transform that resembles the one from the destination to the source.
Sampling samplingOf(const Call& call, const Affine& roughly, bool clips = false, double slack = roundingDistance) {
    const int asked = remap::methodOf(call.interpolation);
    const int method = asked == InterCubicBC ? asked : remap::methodFitting(asked, call.src.size);
    const Source source = call.src.source();
    const int pixelBytes = call.src.pixelBytes();
    const Bound2DL region = call.regions.destination();
    const double middle = std::midpoint(double(region.y0), double(region.y1));
    const bool areTogether = suitsBlocks(source, call.dst.rows, pixelBytes, int(region.width()), [&](int x) {
        return roughly({double(region.x0) + x, middle});
    });
    Sampling sampling = {call.src, method, lookaheadOf(source, pixelBytes, roughly), areTogether};
    if (clips) sampling.clip = call.regions.source();
    sampling.slack = slack;
    return sampling;
}

template <class Map>
StatusCode fill(const Call& call, const Sampling& sampling, CoveredSpans& spans, const Map& backward) {
    if (spans.rows.isEmpty()) return WarningNoOverlap;
    warpSpans(sampling, call.dst, spans, backward);
    return StatusOk;
}

// With its sides along the axes but for rounding, and the first along x.
bool beginsLevel(const Quad& q) {
    const Point gaps[] = {{q[3].x - q[0].x, q[1].y - q[0].y}, {q[2].x - q[1].x, q[2].y - q[3].y}};
    return farthestOf(gaps) <= negligible * farthestOf(q);
}
bool isRectangle(const Quad& q) { return beginsLevel(q) || beginsLevel({q[1], q[2], q[3], q[0]}); }

void smoothIfAsked(const Call& call, const Quad& corners, const CoveredSpans& spans) {
    if (remap::smoothsEdges(call.interpolation)) smoothBorder(call.dst, corners, spans, call.regions.destination());
}

// ---- By coefficients

StatusCode fillHidingUnderflow(const Call& call, CoveredSpans& spans, const Affine& backward) {
    const uint32_t saved = ps_set_ssx(underflowMask, underflowMask);
    const StatusCode status = fill(call, samplingOf(call, backward), spans, backward);
    ps_set_ssx(saved, underflowMask | underflowFlag);
    return status;
}

StatusCode warpForward(const Call& call, const Bilinear& forward) {
    const bool isAffine = call.regions.takeAffineRoute(forward, call.interpolation);
    if (isAffine && forward.affinePart().isSingular()) return StatusBadCoefficients;
    const Outline outline = call.regions.outlineByForward(forward);
    if (outline.status) return outline.status;
    const Quad& corners = outline.corners;
    const Bound2DL source = call.regions.source();
    const Affine affine = affineBetween(corners, source);
    CoveredSpans spans = call.regions.covered(corners);
    const StatusCode status =
        isAffine ? fillHidingUnderflow(call, spans, affine)
                 : fill(call, samplingOf(call, affine), spans, bilinearBetween(corners, source.real()));
    if (status == StatusOk) smoothIfAsked(call, corners, spans);
    return status;
}

// How far positions may lie beside the source region: by more than rounding where its sides are meant to lie on rows
// and columns of the destination. Transforms that are affine but for rounding tell where to look for its corners.
double slackBeside(const Bilinear& backward, const Regions& regions) {
    const Outline outline = regions.outlineByBackward(backward.affinePart());
    if (outline.status) return roundingDistance;
    const Quad corners = imageOf(regions.source().real(), [](Point p) { return p; });
    Quad pixels, positions;
    double miss = 0;
    for (int i = 0; i < 4; ++i) {
        pixels[i] = {std::round(outline.corners[i].x), std::round(outline.corners[i].y)};
        positions[i] = backward(pixels[i]);
        miss = std::max(miss, farthestOf(std::array{positions[i] - corners[i]}));
    }
    const auto runAlong = [&] {
        return std::ranges::equal(withWholeVertices(positions, slackOf(positions)).points(), corners);
    };
    return isRectangle(pixels) && (miss <= leastDistance || runAlong()) ? leastDistance + miss : roundingDistance;
}

// An affine transform that resembles a bilinear one on a region; none where that has no convex image. A single column
// or row has no area, and is judged with a neighbour: tiles must not be refused where the whole image is not.
std::optional<Affine> likenessOf(const Bilinear& map, Bound2DL rect) {
    const auto ofEither = [&](Bound2DL a, Bound2DL b) {
        const std::optional<Affine> likeness = likenessOf(map, a);
        return likeness ? likeness : likenessOf(map, b);
    };
    const auto [x0, y0, x1, y1] = rect;
    if (x0 == x1) return ofEither({x0 - 1, y0, x1, y1}, {x0, y0, x1 + 1, y1});
    if (y0 == y1) return ofEither({x0, y0 - 1, x1, y1}, {x0, y0, x1, y1 + 1});
    const Quad corners = imageOf(rect.real(), map);
    return isUsable(corners) ? std::optional(affineBetween(rect, corners)) : std::nullopt;
}

StatusCode warpBackward(const Call& call, const Bilinear& backward) {
    const Affine affine = backward.affinePart();
    if (affine.isSingular()) return StatusBadCoefficients;
    if (backward.isAffine()) {
        const Outline outline = call.regions.outlineByBackward(affine);
        if (outline.status) return outline.status;
        CoveredSpans spans = call.regions.covered(outline.corners);
        return fill(call, samplingOf(call, affine), spans, affine);
    }
    const Bound2DL source = call.regions.source(), rect = call.regions.destination();
    if (source.isEmpty()) return WarningNoIntersection;
    const std::optional<Affine> roughly = likenessOf(backward, rect);
    if (!roughly) return StatusBadCoefficients;
    const Quad corners = imageOf(rect.real(), backward);
    const bool clips = leaves(corners, source.real());
    const double slack = clips ? slackBeside(backward, call.regions) : roundingDistance;
    // Positions are tested in single precision, which can bring them in.
    if (misses(corners, source.real().widened(slack + FLT_EPSILON * farthestOf(corners)))) return WarningNoOverlap;
    warpRectangle(samplingOf(call, *roughly, clips, slack), call.dst, rect, backward);
    return StatusOk;
}

// ---- By quadrangles

// How far positions may lie beside a source that the quadrangle leaves: by rounding alone if it is cut there.
double slackBeside(const Quad& from, Bound2D source) {
    const Polygon whole = withWholeVertices(from, slackOf(from));
    const bool isCut = leaves(whole.points(), source.widened(leastDistance));
    return isCut ? roundingDistance : leastDistance + farthestMove(from, whole);
}

// A rectangle whose vertices go round clockwise from the top left needs no transform of its own.
std::optional<Bound2D> uprightRectangleOf(const Quad& q) {
    if (!beginsLevel(q) || q[1].x <= q[0].x || q[3].y <= q[0].y) return {};
    return Bound2D{q[0].x, q[0].y, q[2].x, q[2].y};
}

StatusCode fillRectangle(const Call& call, const Sampling& sampling, Bound2D rect, const Quad& from) {
    const Bound2D covered = rect.widened(leastDistance);
    const Bound2DL whole = {saturatedInt(std::ceil(covered.x0)), saturatedInt(std::ceil(covered.y0)),
                            saturatedInt(std::floor(covered.x1)), saturatedInt(std::floor(covered.y1))};
    const Bound2DL pixels = intersection(whole, call.regions.destination());
    if (pixels.isEmpty()) return WarningNoOverlap;
    warpRectangle(sampling, call.dst, pixels, bilinearBetween(rect, from));
    return StatusOk;
}

}  // namespace

StatusCode warpByCoefficients(const Call& call, const double coeffs[2][4], WarpDirection direction) {
    if (!coeffs) return StatusNullPointer;
    const Bilinear map = bilinearAt(coeffs);
    if (map.isAffine() && hasBadStep(call)) return StatusBadStep;
    const bool isForward = direction == WarpForward;
    if (const StatusCode status = check(call, isForward && call.regions.takeAffineRoute(map, call.interpolation)))
        return status;
    return isForward ? warpForward(call, map) : warpBackward(call, map);
}

StatusCode warpByQuads(const Call& call, const double srcQuad[4][2], const double dstQuad[4][2]) {
    if (anyNull(srcQuad, dstQuad)) return StatusNullPointer;
    if (const StatusCode status = check(call, false)) return status;
    const Quad from = quadAt(srcQuad), to = quadAt(dstQuad);
    if (const StatusCode status = call.regions.checkQuads(from, to)) return status;

    const Bound2D source = call.regions.source().real();
    const bool clips = leaves(from, source);
    const double slack = clips ? slackBeside(from, source) : leastDistance;
    const bool isCut = slack == roundingDistance;
    const Sampling sampling = samplingOf(call, affineBetween(to, from), clips, slack);
    if (const auto rect = uprightRectangleOf(to)) return fillRectangle(call, sampling, *rect, from);
    const auto sourceRect = uprightRectangleOf(from);
    CoveredSpans spans = call.regions.covered(to);
    const StatusCode status = sourceRect && !clips ? fill(call, sampling, spans, bilinearBetween(to, *sourceRect))
                                                   : fill(call, sampling, spans, bilinearBetween(to, from));
    if (status == StatusOk && !isCut && !isRectangle(to)) smoothIfAsked(call, to, spans);
    return status;
}

}  // namespace q6::warp::bilinear

#define KRO_EXPORT_WARPS(t, T, C)                                                                               \
    KRO_EXPORT(kroiWarpBilinear_##t##_##C##R, q6::warp::bilinear::kroiWarpBilinear<T, q6::C, WarpForward>)      \
    KRO_EXPORT(kroiWarpBilinearBack_##t##_##C##R, q6::warp::bilinear::kroiWarpBilinear<T, q6::C, WarpBackward>) \
    KRO_EXPORT(kroiWarpBilinearQuad_##t##_##C##R, q6::warp::bilinear::kroiWarpBilinearQuad<T, q6::C>)
#define KRO_EXPORT_TYPE(t, T) KRO_EXPORT_WARPS(t, T, C1) KRO_EXPORT_WARPS(t, T, C3) KRO_EXPORT_WARPS(t, T, C4)
KRO_EXPORT_TYPE(8u, uint8_t)
KRO_EXPORT_TYPE(16u, uint16_t)
KRO_EXPORT_TYPE(32f, float)
