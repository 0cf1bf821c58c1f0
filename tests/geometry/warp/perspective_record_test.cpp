// The records of perspective warps: their sizes, their tables and the checks before them.
#include <functional>
#include <string>

#include "geometry/warp/perspective/horizon.h"
#include "geometry/warp/perspective_case.h"

using namespace test;
using namespace q6::warp;

namespace {

// Pixels that are mapped onto the rectangle's very edge may go either way.
void expectCovers(const WarpRecord& record, WarpSpanTable table, Bound2D source) {
    // The record keeps the transform from destination to source, whichever direction the caller
    // gave.
    const Perspective backward = q6::load((const Perspective*)record.coeffs);
    int covered = 0;
    for (int y = 0; y < record.dstHeight; ++y)
        for (int x = 0; x < record.dstWidth; ++x) {
            const Point p = backward({double(x), double(y)});
            const bool holds = table[y].holds(x);
            // Tests both ways at once: a pixel in the table must map into the rectangle grown by
            // 1e-7, and one that is not in it must miss the rectangle shrunk by 1e-7.
            ASSERT_EQ(source.widened(holds ? 1e-7 : -1e-7).holds(p), holds) << x << ", " << y;
            covered += holds;
        }
    // An empty table would pass most of the loop above unnoticed.
    EXPECT_GT(covered, 0);
}

TEST(PerspectiveRecord, TablesHoldThePixelsMappedIntoTheirRectangles) {
    const Rect2D all = kroiWarpGetRectInfinite();
    // The source is 20 by 13, so its last centre is (19, 12). Around it the outer rectangle
    // reaches 0.5 further for nearest, 1 for linear and 2 for cubic, while the cubic inner one
    // stays a pixel inside to have all its taps. The border in the record can differ from the one
    // asked for: 0x16 becomes 0x17 once the region is only a part of the source.
    const struct {
        int interpolation, border;
        Rect2D roi;
        int borderInForce;
        Bound2D inner;
        std::optional<Bound2D> outer;
    } cases[] = {{InterNearest, 6, all, 6, {0, 0, 19, 12}, {{-0.5, -0.5, 19.5, 12.5}}},
                 {InterLinear, 0x16, all, 0x16, {0, 0, 19, 12}, {{-1, -1, 20, 13}}},
                 {InterLinear, 0x16, {2, 3, 9, 7}, 0x17, {2, 3, 10, 9}, {}},
                 {InterCubicBC, 6, all, 6, {1, 1, 18, 11}, {{-2, -2, 21, 14}}},
                 {InterCubicBC, 6, {1, 1, 18, 11}, 6, {1, 1, 18, 11}, {{1, 1, 18, 11}}},
                 {InterCubicBC, 1, {1, 2, 19, 5}, 7, {2, 2, 18, 6}, {{1, 2, 19, 6}}},
                 {InterCubicBC, 0xC7, all, 0xC7, {0, 1, 19, 11}, {{0, 0, 19, 12}}},
                 {InterCubicBC, 0x71, all, 0x71, {1, 1, 18, 12}, {}},
                 {InterCubicBC, 0xF0, all, 0xF0, {0, 0, 19, 12}, {}}};
    // The negative first coefficient swaps left and right, so the corners run the other way round.
    const Perspective mirroring = {{{-1.2, 0.1, 24}, {0.2, 1.3, -1}, {0.003, -0.01, 1}}};
    for (const Perspective& map : {PerspectiveCase().map, mirroring})
        for (const auto& each : cases) {
            SCOPED_TRACE(&each - cases);
            PreparedPerspective prepared(
                {.map = map, .interpolation = each.interpolation, .border = each.border, .roi = each.roi});
            const WarpRecord record = prepared.record();
            ASSERT_EQ(prepared.status, StatusOk);
            EXPECT_EQ(record.borderType.type, each.borderInForce);
            // Values passed along with another kind of border are not stored; the record has 0
            // instead.
            EXPECT_EQ(record.borderValues[0], record.borderType.kind() == BorderConstant ? borderValues[0] : 0);
            expectCovers(record, record.inner(), each.inner);
            ASSERT_EQ(record.outerSpans != nullptr, each.outer.has_value());
            if (each.outer) expectCovers(record, record.outer(), *each.outer);
            // Each table takes 16 bytes and 8 more for every row. With 10 inner rows and no outer
            // table, the record has 336 + 16 + 80 = 432 bytes.
            const int outerBytes = each.outer ? 16 + 8 * record.outerRows.count() : 0;
            EXPECT_EQ(prepared.specBytes, 336 + 16 + 8 * record.innerRows.count() + outerBytes);
            EXPECT_EQ(prepared.initBytes, 64);
        }
}

// Perspective magnifies the rounding errors of corners that lie near the horizon.
TEST(PerspectiveRecord, SteepViewsKeepTheirLastRow) {
    for (const int height : {50, 97}) {
        const int last = height - 1;
        // The last destination row is mapped exactly onto the last source row: 100 * (1 + last) /
        // last * last / (last + 1) = 100. Only rounding could push it out of the source, and the
        // row must not be lost to that.
        PreparedPerspective prepared({.src = {400, 101},
                                      .dst = {60, height},
                                      .map = {{{1, 200, 170}, {0, 100.0 * (1 + last) / last, 0}, {0, 1, 1}}},
                                      .direction = WarpBackward});
        EXPECT_EQ(prepared.record().innerRows.last, last);
    }
}

TEST(PerspectiveRecord, TheHorizonMayCrossTheSourceOrTheDestination) {
    PerspectiveCase warp = {.map = {{{1, 0.1, 2}, {0.05, 1, 1}, {-0.08, 0.001, 1}}}};
    // Makes sure of the premise: the denominator 1 - 0.08 x + 0.001 y changes sign near x = 12.5,
    // within the source, so the corners no longer form a convex image.
    ASSERT_EQ(checkQuad(imageOf({0, 0, 19, 12}, warp.map)), QuadNotConvex);
    PreparedPerspective folded(warp);
    ASSERT_EQ(folded.status, StatusOk);
    expectCovers(folded.record(), folded.record().inner(), {0, 0, 19, 12});

    // A destination that shows a small part of the source keeps its last row and column.
    for (const int height : {345, 1}) {
        // All 173 columns and up to 345 rows show less than one pixel of the source, about x = 200
        // to 200.2 and y = 80 to 80.05.
        PreparedPerspective enlarged({.src = {400, 160},
                                      .dst = {173, height},
                                      .map = {{{1e-3, 4, 200}, {0, 1.601, 80}, {0, 0.02, 1}}},
                                      .direction = WarpBackward});
        expectCovers(enlarged.record(), enlarged.record().inner(), {0, 0, 399, 159});
    }

    // Read backwards, the same map has its horizon in the destination. That is accepted while
    // pixels may stay untouched, but refused when the border is to be replicated.
    warp.direction = WarpBackward;
    EXPECT_EQ(PreparedPerspective(warp).status, StatusOk);
    warp.border = BorderReplicate;
    EXPECT_EQ(PreparedPerspective(warp).status, StatusBadCoefficients);
    EXPECT_FALSE(checkInfinityCrossover(warp.map, {0, 0, 13, 5}));  // between its last two columns
    // At y = 0 the denominator is 1 - 0.96 = 0.04 in column 12 and 1 - 1.04 = -0.04 in column 13,
    // so one more column makes the difference.
    EXPECT_TRUE(checkInfinityCrossover(warp.map, {0, 0, 14, 5}));

    // Here the denominator vanishes near x = 10.5 in the source, and that of the inverse near x =
    // 10 in the destination. One crossing is allowed, both together are not.
    const Perspective crossingBoth = {{{1, 0, -15}, {0, 1, 0}, {0.1, 0.001, -1.05}}};
    EXPECT_EQ(PreparedPerspective({.map = crossingBoth}).status, StatusBadCoefficients);
}

TEST(PerspectiveRecord, TheHorizonMayPassThroughCornersOfTheSource) {
    // The destination shows the road; also what surrounds it, up to its own horizon; or nothing of the source.
    const Rect2D whole = {0, 0, 80, 60}, inTheMiddle = {25, 6, 25, 20}, outside = {125, 6, 25, 20};
    // Row 0 is the first of the photograph. The tiny offsets put the horizon just to either side
    // of its upper corners, and -1 clearly above them.
    for (const double horizon : {0.0, 1e-13, -1e-13, -1.0})
        for (const int interpolation : {InterNearest, InterLinear, InterCubicBC})
            for (const int border : {BorderUntouched, BorderConstant}) {
                SCOPED_TRACE(std::to_string(horizon) + ", " + std::to_string(interpolation));
                for (const Rect2D page : {whole, inTheMiddle}) {
                    PerspectiveCase warp = roadView(page, horizon);
                    warp.interpolation = interpolation;
                    warp.border = border;
                    PreparedPerspective prepared(warp);
                    ASSERT_EQ(prepared.queried, StatusOk);
                    ASSERT_EQ(prepared.status, StatusOk);
                    const Bound2D source = {0, 0, 79, 59};
                    const WarpRecord record = prepared.record();
                    // Cubic pixels need neighbours on all sides, so their inner rectangle is one
                    // pixel smaller, (1, 1) to (78, 58).
                    expectCovers(record, record.inner(), source.widened(interpolation == InterCubicBC ? -1 : 0));
                    if (border == BorderConstant)
                        expectCovers(record, record.outer(), source.widened(reachOf(interpolation)));
                }
                PerspectiveCase missed = roadView(outside, horizon);
                missed.border = border;
                // The page begins at column 125 of a destination 80 wide, so no source pixel is
                // seen. A constant border still has every pixel to fill and succeeds; without one
                // there is nothing to do, and a warning says so.
                EXPECT_EQ(PreparedPerspective(missed).status, border == BorderConstant ? StatusOk : WarningNoOverlap);
            }
}

// Corners on it are mapped almost to infinity, and their edges still pass through the destination.
TEST(PerspectiveRecord, TheHorizonMayTouchTheSourceButForRounding) {
    const struct {
        Size2D src;
        Perspective map;
    } cases[] = {{{90, 108}, {{{1, 0, 10}, {0, 1, 20}, {0, -1.0 / 107, 1}}}},
                 {{61, 134}, {{{0.5, 0.5, 40}, {0.5, 1.5, 50}, {-0.4 / 60, -0.6 / 133, 1}}}}};
    for (const auto& [src, map] : cases) {
        const Bound2D source = boundOf(q6::wide(src)).real();
        // The denominator at this corner should be 0, but rounding leaves a tiny positive rest,
        // and dividing by it gives these huge coordinates. A rest of the other sign would be a
        // different case, so the premise is checked first.
        EXPECT_GT(map({source.x1, source.y1}).y, 1e17);
        PreparedPerspective prepared({.src = src, .dst = {200, 150}, .map = map});
        ASSERT_EQ(prepared.status, StatusOk);
        expectCovers(prepared.record(), prepared.record().inner(), source);
    }
}

TEST(PerspectiveRecord, WarnsOfReducedThinAndMissedRegions) {
    // The first region starts at 3 and is INT32_MAX wide, so its end does not fit into 32 bits.
    // The second is a single column.
    const Rect2D beyond = {3, 3, INT32_MAX, 5}, column = {3, 3, 1, 5};
    const struct {
        PerspectiveCase warp;
        // The three can disagree. In these cases 30 is also kept in the record, while 48 is only
        // returned and the record holds 0.
        int queried, status, stored;
    } cases[] = {{{.roi = beyond}, 0, 48, 0},
                 {{.interpolation = InterCubicBC, .roi = beyond}, 0, 0, 0},
                 {{.interpolation = InterCubicBC, .border = BorderInMem, .roi = beyond}, 0, 48, 0},
                 {{.map = faraway}, 30, 30, 30},
                 {{.map = faraway, .interpolation = InterNearest}, 30, 0, 0},
                 {{.map = faraway, .interpolation = InterNearest, .border = BorderConstant, .roi = beyond}, 30, 30, 30},
                 {{.map = faraway, .interpolation = InterCubicBC, .border = BorderConstant, .roi = beyond}, 0, 0, 0},
                 {{.map = faraway, .border = BorderReplicate}, 0, 0, 0},
                 {{.roi = column}, -56, -56, 0},
                 {{.interpolation = InterCubicBC, .roi = column}, -56, -56, 0},
                 {{.interpolation = InterCubicBC, .border = BorderInMem, .roi = column}, -56, 30, 30}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        PreparedPerspective prepared(each.warp);
        EXPECT_EQ(prepared.queried, each.queried);
        EXPECT_EQ(prepared.status, each.status);
        EXPECT_EQ(prepared.record().initStatus, each.stored);
        // A refused initialisation must leave no record that looks finished: its kind stays 0.
        EXPECT_EQ(prepared.record().transformKind, each.status < 0 ? 0 : TransformPerspective);
    }
}

TEST(PerspectiveRecord, ChecksComeInOrder) {
    // Each fault is added to those before it, and wins over them.
    const struct {
        // The faults pile up in one case, so the table runs from the check made last to the one
        // made first. Where the two results differ, one function is not given the spoilt argument:
        // the query knows nothing of smoothing, channels or values, and the initialiser is not
        // told the interpolation.
        std::function<void(PerspectiveCase&)> spoil;
        StatusCode queried, status;
    } faults[] = {{[](auto& w) { w.map.c[2][2] = 0; }, StatusBadCoefficients, StatusBadCoefficients},
                  {[](auto& w) { w.src.height = 1; }, StatusBadSize, StatusBadSize},
                  {[](auto& w) { w.smoothEdge = 1; }, StatusBadSize, StatusUnsupportedMode},
                  {[](auto& w) { w.channels = 2; }, StatusBadSize, StatusUnsupportedChannels},
                  {[](auto& w) { w.values = nullptr; }, StatusBadSize, StatusNullPointer},
                  {[](auto& w) { w.direction = 2; }, StatusBadDirection, StatusBadDirection},
                  {[](auto& w) { w.interpolation = InterCubic; }, StatusBadInterpolation, StatusBadDirection},
                  {[](auto& w) { w.dataType = DataType64f; }, StatusUnsupportedDataType, StatusUnsupportedDataType},
                  {[](auto& w) { w.roi.height -= 1; }, StatusBadRect, StatusBadRect},
                  {[](auto& w) { w.dst.width = 0; }, StatusBadSize, StatusBadSize},
                  {[](auto& w) { w.border = 0x10; }, StatusBadBorder, StatusBadBorder}};
    // The border is constant from the start, because the missing values further down matter only
    // then.
    PerspectiveCase warp = {.border = BorderConstant};
    for (const auto& fault : faults) {
        fault.spoil(warp);
        const PreparedPerspective prepared(warp);
        EXPECT_EQ(prepared.queried, fault.queried) << &fault - faults;
        EXPECT_EQ(prepared.status, fault.status) << &fault - faults;
    }
    int bytes;
    EXPECT_EQ(PerspectiveCase().query(&bytes, nullptr), StatusNullPointer);
    EXPECT_EQ(PerspectiveCase().init(nullptr), StatusNullPointer);
    // At 8 bytes a row, a table for INT32_MAX rows takes about 17 billion bytes, more than the int
    // that returns the size can hold. Only the query is called, so nothing of that size is
    // allocated.
    const PerspectiveCase tall = {.src = {2, INT32_MAX}, .dst = {2, INT32_MAX}, .map = identity};
    EXPECT_EQ(tall.query(&bytes, &bytes), StatusBadSize);
}

TEST(PerspectiveRecord, RefusesSingularAndInfiniteTransforms) {
    // The determinant is 4 - 2 * 2 = 0. In the next case the upper left part is just as singular,
    // but 0.01 in the last row raises the determinant to 4 - 2 * 1.99 = 0.02, and that is enough.
    EXPECT_EQ(PreparedPerspective({.map = {{{1, 2, 0}, {2, 4, 1}, {0, 0, 1}}}}).status, StatusBadCoefficients);
    EXPECT_GE(PreparedPerspective({.map = {{{1, 2, 0}, {2, 4, 1}, {0.01, 0, 1}}}}).status, StatusOk);
    // The coefficient itself is finite, but times a column number of 2 or more it overflows.
    EXPECT_EQ(PreparedPerspective({.map = {{{1e308, 0, 0}, {0, 1, 0}, {0, 0, 1}}}}).status, StatusBadCoefficients);
    for (int i = 0; i < 9; ++i)
        for (const double value : {NAN, INFINITY}) {
            PerspectiveCase warp = {.border = BorderConstant};
            // Each of the nine places gets its turn, also those that the corner at (0, 0)
            // multiplies by zero.
            warp.map.c[i / 3][i % 3] = value;
            const PreparedPerspective prepared(warp);
            EXPECT_EQ(prepared.queried, StatusBadCoefficients);
            EXPECT_EQ(prepared.status, StatusBadCoefficients);
        }
}

TEST(PerspectiveTransform, CarriesARectangleOntoAQuadrangle) {
    const Bound2D rect = {2, 3, 12.5, 8};
    const Quad kite = {{{1, 2}, {30, 5}, {22, 19}, {-3, 14}}};
    const Perspective map = perspectiveBetween(rect, kite);
    const Quad image = imageOf(rect, map);
    for (int i = 0; i < 4; ++i) {
        EXPECT_NEAR(image[i].x, kite[i].x, 1e-12);
        EXPECT_NEAR(image[i].y, kite[i].y, 1e-12);
    }
    // A perspective transform is defined only up to a factor. This one is scaled to have the
    // denominator 1 at the rectangle's first corner, not at the origin.
    EXPECT_NEAR(map.c[2][0] * rect.x0 + map.c[2][1] * rect.y0 + map.c[2][2], 1, 1e-15);
}

}  // namespace
