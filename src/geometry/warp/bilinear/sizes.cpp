// The sizes of the work buffer: a span for each covered row, and room for a row of positions. The warps make both on
// the stack, piece by piece, so any buffer serves any region; the sizes stay, since callers may have stored them.
#include "frame/export.h"
#include "geometry/warp/bilinear/bilinear.h"

namespace q6::warp::bilinear {

static ByteCount spanBytes(int64_t rows) { return ByteCount(rows) * sizeof(Span); }
static ByteCount positionBytes(ByteCount columns) { return columns * (2 * sizeof(float)); }

StatusCode kroiWarpBilinearGetBufferSize(Size2D srcSize, Rect2D srcRoi, Rect2D dstRoi, int direction,
                                         const double coeffs[2][4], int interpolation, int* bufSize) {
    const Regions regions = {srcSize, srcRoi, dstRoi};
    if (anyNull(bufSize, coeffs)) return StatusNullPointer;
    if (!regions.areValid()) return StatusBadSize;
    if (!isOneOf(direction, WarpForward, WarpBackward)) return StatusBadDirection;
    const Bilinear map = bilinearAt(coeffs);
    const bool isForward = direction == WarpForward;
    const bool isForwardAffine = isForward && regions.takeAffineRoute(map, interpolation);
    if (!isInterpolation(interpolation, isForwardAffine)) return StatusBadInterpolation;
    if (isForwardAffine && map.affinePart().isSingular()) return StatusBadCoefficients;
    if (regions.source().isEmpty()) return WarningNoIntersection;

    const ByteCount positions = positionBytes(dstRoi.width) + 64;
    if (!isForward && !map.isAffine()) return (positions + 64).writeTo(bufSize);
    const Outline outline = isForward ? regions.outlineByForward(map) : regions.outlineByBackward(map.affinePart());
    if (outline.status) return outline.status;
    if (regions.covered(outline.corners).rows.isEmpty()) return WarningNoOverlap;

    const ByteCount spans = spanBytes(regions.countedRows(outline.corners) + 2) + 64;
    if (isForward) return (roundedUp(spans, 32) + positions).writeTo(bufSize);
    return (remap::methodOf(interpolation) == InterCubic ? spans + positions : spans).writeTo(bufSize);
}

static StatusCode kroiWarpBilinearQuadGetBufferSize(Size2D srcSize, Rect2D srcRoi, const double srcQuad[4][2],
                                                    Rect2D dstRoi, const double dstQuad[4][2], int interpolation,
                                                    int* bufSize) {
    const Regions regions = {srcSize, srcRoi, dstRoi};
    if (anyNull(bufSize, srcQuad, dstQuad)) return StatusNullPointer;
    if (!regions.areValid()) return StatusBadSize;
    if (!isInterpolation(interpolation)) return StatusBadInterpolation;
    if (const StatusCode status = regions.checkQuads(quadAt(srcQuad), quadAt(dstQuad))) return status;
    if (regions.covered(quadAt(dstQuad)).rows.isEmpty()) return WarningNoOverlap;
    const ByteCount spans = spanBytes(regions.countedRows(quadAt(dstQuad)));
    return (spans + positionBytes(roundedUp(ByteCount(dstRoi.width), 32)) + 64).writeTo(bufSize);
}

}  // namespace q6::warp::bilinear

KRO_EXPORT(kroiWarpBilinearGetBufferSize, q6::warp::bilinear::kroiWarpBilinearGetBufferSize)
KRO_EXPORT(kroiWarpBilinearQuadGetBufferSize, q6::warp::bilinear::kroiWarpBilinearQuadGetBufferSize)
