// The perspective warp's records: their size and their initialisers.
#include <kro/perspective.h>

#include <cmath>

#include "frame/export.h"
#include "geometry/warp/perspective/horizon.h"
#include "geometry/warp/source_view.h"

namespace q6::warp {
namespace {

constexpr Rect2D infiniteRect = {-(1 << 30), -(1 << 30), INT32_MAX, INT32_MAX};

// What queries and initialisers are both told.
struct Request {
    Size2D srcSize;
    Rect2D srcRoi;
    Size2D dstSize;
    int dataType;
    const double (*coeffs)[3];
    int interpolation, direction;
    Border askedBorder;

    bool isCubic() const { return interpolation == InterCubicBC; }
    bool hasDirection() const { return isOneOf(direction, WarpForward, WarpBackward); }
    Perspective given() const { return load((const Perspective*)coeffs); }
    Perspective forward() const { return direction == WarpForward ? given() : adjugateOf(given()); }
    Perspective backward() const { return direction == WarpForward ? adjugateOf(given()) : given(); }

    bool isBounded() const { return std::memcmp(&srcRoi, &infiniteRect, sizeof srcRoi) != 0; }
    Bound2DL askedRegion() const { return cornersOf(srcRoi); }
    Bound2DL image() const { return boundOf(wide(srcSize)); }
    Bound2DL region() const { return isBounded() ? intersection(askedRegion(), image()) : image(); }
    bool isReduced() const { return isBounded() && (askedRegion().x1 > image().x1 || askedRegion().y1 > image().y1); }
    Bound2DL destination() const { return boundOf(wide(dstSize)); }

    // The border in force. A bounded region has none, except that the cubic keeps a constant for the image's edges.
    Border border() const {
        const bool losesKind = isBounded() && (!isCubic() || askedBorder.kind() == BorderReplicate);
        return losesKind ? Border{askedBorder.flags() | BorderUntouched} : askedBorder;
    }
    SourceView view() const { return {image(), region(), isBounded(), interpolation, border()}; }
};

// ---- Checks

StatusCode checkImages(const Request& request) {
    if (isEmpty(request.srcSize) || isEmpty(request.dstSize)) return StatusBadSize;
    const Rect2D roi = request.srcRoi;
    const bool beginsInImage = request.image().real().holds({double(roi.x), double(roi.y)});
    if (request.isBounded() && (!beginsInImage || isEmpty(roi))) return StatusBadRect;
    return isWarpType(request.dataType) && request.dataType != DataType64f ? StatusOk : StatusUnsupportedDataType;
}

bool isSingular(const Perspective& map) {
    const auto& c = map.c;
    if (std::fabs(c[2][2]) <= 1e-200) return true;
    if (!productsMatch(c[0][0] * c[1][1], c[0][1] * c[1][0])) return false;
    const double restOfDeterminant =
        c[2][0] * (c[0][1] * c[1][2] - c[1][1] * c[0][2]) - c[2][1] * (c[0][0] * c[1][2] - c[0][2] * c[1][0]);
    return !(std::fabs(restOfDeterminant) >= negligible);
}

// The last checks of queries and initialisers.
StatusCode checkTransform(const Request& request) {
    if (isThin(wide(request.srcSize))) return StatusBadSize;
    return isSingular(request.given()) ? StatusBadCoefficients : StatusOk;
}

// ---- Span tables

// What becomes of a rectangle whose image has no area.
enum class IfDegenerate { Refuse, CoverNothing, Cover };

// The rows in which the image of a source rectangle covers pixels; none if the transform is refused.
std::optional<Span> coverImage(const Request& request, Bound2D source, IfDegenerate ifDegenerate, Span* table,
                               bool isInner) {
    const Quad corners = imageOf(source, request.forward());
    // Corners on the horizon have no image, and those beside it go so far out that their edges keep no digits.
    const bool reachesHorizon = !areFinite(corners) || farthestOf(corners) > 1e9;
    const QuadShape shape = reachesHorizon ? QuadNotConvex : checkQuad(corners);
    if (shape < 0) {
        const Bound2D withoutBorder = isInner ? source : request.region().real();
        const int side = sideOfImage(request.forward(), request.backward(), withoutBorder);
        const Span rows = clipDstRect(request.backward(), source, request.destination(), side, table);
        if (!rows.isEmpty() || (shape == QuadNotConvex && side)) return rows;
    }
    if (shape == QuadNotConvex || (shape == QuadDegenerate && ifDegenerate == IfDegenerate::Refuse)) return {};
    if (shape == QuadDegenerate && ifDegenerate == IfDegenerate::CoverNothing) return noSpan;
    const double tolerance =
        isInner ? request.view().innerTolerance(corners, request.backward()) : request.border().tolerance();
    return cover(corners, request.destination(), table, tolerance);
}

std::optional<Span> coverInner(const Request& request, Span* table) {
    const bool isQuery = !table;  // which is stricter with a cubic in memory
    const bool cubicMayCollapse = request.isCubic() && !(isQuery && request.border().isInMemory());
    const bool mayCollapse = cubicMayCollapse || request.border().fillsAll() || !request.isBounded();
    const Bound2D source = request.view().inner();
    if (source.x0 >= source.x1 || source.y0 >= source.y1) return mayCollapse ? std::optional(noSpan) : std::nullopt;
    return coverImage(request, source, mayCollapse ? IfDegenerate::CoverNothing : IfDegenerate::Refuse, table, true);
}

struct CoveredRows {
    Span inner;
    std::optional<Span> outer;
    bool leaveNothingToWrite(Border border) const { return outer.value_or(inner).isEmpty() && !border.fillsAll(); }
};

// Writes the tables unless `tables` is null. None if the transform is refused.
std::optional<CoveredRows> coverRows(const Request& request, Span* tables) {
    if (!isFinite(request.given())) return {};
    const bool mapsEveryPixel = request.border().kind() == BorderReplicate;
    if (mapsEveryPixel && checkInfinityCrossover(request.backward(), request.destination())) return {};

    const std::optional<Span> inner = coverInner(request, tables);
    if (!inner) return {};
    const std::optional<Bound2D> outerSource = request.view().outer();
    if (!outerSource) return CoveredRows{*inner, {}};

    const IfDegenerate ifDegenerate =
        request.view().isSurroundedByConstant() ? IfDegenerate::Cover : IfDegenerate::Refuse;
    const std::optional<Span> outer =
        coverImage(request, *outerSource, ifDegenerate, tables ? tables + inner->count() : nullptr, false);
    if (!outer) return {};
    return CoveredRows{*inner, outer};
}

// ---- The size of a record

StatusCode getSize(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3],
                   int interpolation, int direction, int borderType, int* specSize, int* initBufSize) {
    const Border border = {uint32_t(borderType)};
    const Request request = {srcSize, srcRoi, dstSize, dataType, coeffs, interpolation, direction, border};
    if (!border.isValid()) return StatusBadBorder;
    if (anyNull(specSize, initBufSize, coeffs)) return StatusNullPointer;
    if (const StatusCode status = checkImages(request)) return status;
    if (!isWarpInterpolation(interpolation)) return StatusBadInterpolation;
    if (!request.hasDirection()) return StatusBadDirection;
    if (const StatusCode status = checkTransform(request)) return status;

    const std::optional<CoveredRows> rows = coverRows(request, nullptr);
    if (!rows) return StatusBadCoefficients;
    const ByteCount tables = tableBytes(rows->inner) + (rows->outer ? tableBytes(*rows->outer) : 0);
    const RecordSizes sizes = {tables + sizeof(WarpRecord), plainInitBufferBytes};
    if (!isAnswerable<int>(sizes.record)) return StatusBadSize;
    const StatusCode status = rows->leaveNothingToWrite(request.border()) ? WarningNoOverlap : StatusOk;
    return sizes.answer(status, specSize, initBufSize);
}

// ---- Initialisers

StatusCode checkInit(const Request& request, const Options& options, const WarpSpec* spec) {
    if (!request.askedBorder.isValid()) return StatusBadBorder;
    if (anyNull(spec, request.coeffs)) return StatusNullPointer;
    if (const StatusCode status = checkImages(request)) return status;
    if (!request.hasDirection()) return StatusBadDirection;
    if (request.askedBorder.kind() == BorderConstant && !options.borderValues) return StatusNullPointer;
    if (const StatusCode status = options.check(request.askedBorder)) return status;
    if (request.isCubic() && !options.initBuffer) return StatusNullPointer;
    return checkTransform(request);
}

void describe(const Request& request, const Options& options, WarpRecord& record) {
    const Bound2DL region = request.region();
    record.setSizes(wide(request.srcSize), wide(request.dstSize));
    record.srcRoiX = int32_t(region.x0);
    record.srcRoiY = int32_t(region.y0);
    record.srcRoiWidth = int32_t(region.width());
    record.srcRoiHeight = int32_t(region.height());
    record.srcRoiBounded = request.isBounded();
    record.setOptions(options);
    record.direction = request.direction;
    record.transformKind = TransformPerspective;
    record.dataType = request.dataType;
    record.interpolation = request.interpolation;
    store((Perspective*)record.coeffs, request.backward());
    record.setBorder(request.border(), options);
    if (record.smoothEdge) record.setEdgeQuad(edgesOfImage(request.forward(), region));
}

StatusCode initialise(const Request& request, const Options& options, WarpSpec* spec) {
    if (const StatusCode status = checkInit(request, options, spec)) return status;
    WarpRecord record = clearedRecord(spec);
    const std::optional<CoveredRows> rows = coverRows(request, tailOf(spec));
    if (!rows) return StatusBadCoefficients;

    describe(request, options, record);
    record.setTables(tailOf(spec), rows->inner, rows->outer);
    const bool leavesItToTheWarp = request.interpolation == InterNearest && !request.isBounded();
    if (rows->leaveNothingToWrite(record.borderType) && !leavesItToTheWarp) record.initStatus = WarningNoOverlap;
    storeRecord(spec, record);

    const bool tellsOfReduction = request.isReduced() && record.initStatus == StatusOk && !rows->outer;
    return tellsOfReduction ? WarningRegionReduced : record.status();
}

template <int interpolation>
StatusCode init(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3], int direction,
                int channels, int borderType, const double* borderValues, int smoothEdge, WarpSpec* spec) {
    const Border border = {uint32_t(borderType)};
    return initialise({srcSize, srcRoi, dstSize, dataType, coeffs, interpolation, direction, border},
                      {channels, borderValues, smoothEdge}, spec);
}

StatusCode initCubic(Size2D srcSize, Rect2D srcRoi, Size2D dstSize, int dataType, const double coeffs[3][3],
                     int direction, int channels, double b, double c, int borderType, const double* borderValues,
                     int smoothEdge, WarpSpec* spec, uint8_t* initBuffer) {
    const Border border = {uint32_t(borderType)};
    return initialise({srcSize, srcRoi, dstSize, dataType, coeffs, InterCubicBC, direction, border},
                      {channels, borderValues, smoothEdge, b, c, initBuffer}, spec);
}

Rect2D getRectInfinite() { return infiniteRect; }

}  // namespace
}  // namespace q6::warp

using namespace q6::warp;
KRO_EXPORT(kroiWarpGetRectInfinite, getRectInfinite)
KRO_EXPORT(kroiWarpPerspectiveGetSize, getSize)
KRO_EXPORT(kroiWarpPerspectiveNearestInit, init<InterNearest>)
KRO_EXPORT(kroiWarpPerspectiveLinearInit, init<InterLinear>)
KRO_EXPORT(kroiWarpPerspectiveCubicInit, initCubic)
