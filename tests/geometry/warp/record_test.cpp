// Size queries, initialisers and what they leave in a record.
#include "geometry/warp/affine/separable.h"
#include "geometry/warp/prepared.h"

using namespace test;
using namespace q6::warp;

namespace {

TEST(WarpRecord, SizesAreExact) {
    const Affine twice = {2, 0, 0, 0, 2, 0}, shift = {1, 0, 5, 0, 1, -3};
    const struct {
        WarpCase warp;
        int dataType, spec, init, buffer;
    } cases[] = {{{{64, 64}, {128, 128}, twice, InterLinear, 1}, DataType16u, 3720, 64, 2176},
                 {{{64, 64}, {128, 128}, twice, InterLinear, 1}, DataType8u, 1368, 64, 128},
                 {{{64, 64}, {128, 128}, twice, InterNearest, 6}, DataType8u, 336 + 1032 + 1040, 64, 128},
                 {{{64, 64}, {128, 128}, twice, InterCubicBC, 1},
                  DataType8u,
                  336 + 1000 + 1024 + 240 + 4 * 1216 + 64,
                  1088,
                  3200},
                 {{{64, 48}, {128, 128}, shift, InterLinear, 6}, DataType32f, 416, 64, 128},
                 {{{64, 48}, {128, 128}, shift, InterCubicBC, 0xF0}, DataType64f, 416 + 16 + 8 * 45, 64, 128}};
    for (const auto& each : cases) {
        const Prepared prepared(each.warp, each.dataType, 1);
        EXPECT_EQ(prepared.specBytes, each.spec);
        EXPECT_EQ(prepared.initBytes, each.init);
        EXPECT_EQ(prepared.bufferBytes({128, 128}), each.buffer);
    }
}

// The image of a wider rectangle can cover fewer rows.
TEST(WarpRecord, SliversFitTheirRecords) {
    const Affine steep = {-1e9, -1, 0.5, 1e-6, 0, 0.5},
                 flat = {2.3312788961312803e-09, 0, 0.034770113553001601, -37848290.378086492, 3.5327077316655847e-05,
                         1.1383374071231935};
    for (const int direction : {WarpForward, WarpBackward}) {
        const Prepared inMemory({{100, 100}, {10, 100}, steep, InterCubicBC, 0xF7, direction}, DataType8u, 1);
        const Prepared inPart({{116, 176}, {91, 3685}, flat, InterCubicBC, 0x57, direction}, DataType32f, 1);
        EXPECT_TRUE(inMemory.status >= 0 && inPart.status >= 0);
    }
}

TEST(WarpRecord, WholeShiftsHaveNoTables) {
    const WarpRecord record =
        Prepared({{64, 48}, {64, 48}, {1, 0, 5, 0, 1, -3}, InterLinear, 7}, DataType8u, 1).record();
    EXPECT_TRUE(record.integerShift && !record.innerSpans && record.coeffs[0][0] == 0);
    const Prepared backward({{64, 48}, {64, 48}, {1, 0, 5, 0, 1, -3}, InterLinear, 7, WarpBackward}, DataType8u, 1);
    const WarpIntegerShift shift = q6::load(backward.record().integerShift);
    EXPECT_TRUE(shift.dstOffsetX == -5 && shift.srcOffsetY == -3 && shift.covered.x1 == 58 && shift.covered.y0 == 3);
    EXPECT_EQ(Prepared({{64, 48}, {64, 48}, {1, 0, 100, 0, 1, 0}, InterLinear, 7}, DataType8u, 1).status,
              WarningNoOverlap);
    EXPECT_FALSE(Prepared({{64, 48}, {64, 48}, {1, 0, 5, 0, 1, 0}, InterCubicBC, 7, WarpForward, 1}, DataType8u, 1)
                     .record()
                     .integerShift);
}

TEST(WarpRecord, TablesHoldThePixelsMappedIntoTheSource) {
    std::mt19937 random(2);
    std::uniform_real_distribution<double> any(-1, 1);
    for (int turn = 0; turn < 400; ++turn) {
        const Affine map = {any(random), any(random), 10 + 20 * any(random),
                            any(random), any(random), 8 + 20 * any(random)};
        const Prepared prepared({{21, 17}, {30, 26}, map, InterCubicBC, BorderConstant, WarpBackward}, DataType8u, 1);
        const WarpRecord record = prepared.record();
        for (int y = -1; y <= 26; ++y)
            for (int x = -1; x <= 30; ++x) {
                const bool exists = x >= 0 && x < 30 && y >= 0 && y < 26;
                const Point p = map({double(x), double(y)});
                ASSERT_EQ(record.inner()[y].holds(x), exists && Bound2D({1, 1, 19, 15}).holds(p));
                ASSERT_EQ(record.outer()[y].holds(x), exists && Bound2D({-2, -2, 22, 18}).holds(p));
            }
    }
}

TEST(WarpRecord, WholeImagesFillWholeDestinations) {
    const struct {
        Size2D from, to;
    } cases[] = {{{664, 875}, {401, 895}}, {{1110, 2039}, {1684, 1961}}, {{1110167, 9}, {1122749, 5}}};
    const auto stretch = [](Size2D from, Size2D to, bool mirrors) {
        const double x = (to.width - 1.0) / (from.width - 1), y = (to.height - 1.0) / (from.height - 1);
        return mirrors ? Affine{-x, 0, to.width - 1.0, 0, -y, to.height - 1.0} : Affine{x, 0, 0, 0, y, 0};
    };
    for (const auto& [from, to] : cases)
        for (const bool mirrors : {false, true})
            for (const int direction : {WarpForward, WarpBackward}) {
                const Affine map = direction == WarpForward ? stretch(from, to, mirrors) : stretch(to, from, mirrors);
                const Prepared prepared({from, to, map, InterLinear, BorderUntouched, direction}, DataType16u, 1);
                const WarpRecord record = prepared.record();
                const Bound2DL written = q6::load(record.separableTables).dstRect;
                EXPECT_EQ(record.innerRows, (Span{0, to.height - 1}));
                EXPECT_EQ(record.inner()[to.height - 1], (Span{0, to.width - 1}));
                EXPECT_TRUE(written.width() == to.width && written.height() == to.height);
            }
}

TEST(WarpRecord, CubicInnerPixelsBeginWhereTheirTapsMayBeRead) {
    const auto innerOf = [](int border) {
        const Prepared prepared({{10, 10}, {20, 20}, {1, 0, 3, 0, 1, 3}, InterCubicBC, border, WarpForward, 1},
                                DataType8u, 1);
        return prepared.record().inner()[5];
    };
    EXPECT_EQ(innerOf(BorderUntouched | BorderInMemLeft), (Span{3, 11}));
    EXPECT_EQ(innerOf(BorderReplicate | BorderInMemLeft), (Span{4, 11}));
    EXPECT_EQ(innerOf(BorderConstant | BorderInMemLeft | BorderInMemRight), (Span{4, 12}));
}

TEST(WarpRecord, LinearScalingMixesAConstantBorderInItsZones) {
    const Prepared prepared({{10, 10}, {20, 20}, {-1, 0, 15, 0, 2, 3}, InterLinear, BorderConstant}, DataType16u, 1);
    const SeparableTables tables = q6::load(prepared.record().separableTables);
    EXPECT_TRUE(tables.dstRect.x0 == 4 && tables.dstRect.x1 == 17 && tables.dstRect.y0 == 1);
    EXPECT_TRUE(tables.xAxis.leadCount == 3 && tables.xAxis.trailCount == 2 && tables.yAxis.leadCount == 2);
    EXPECT_TRUE(tables.xAxis.index[0] == 9 && tables.xAxis.weight[0] == 1 && tables.yAxis.weight[1] == 0.5f);
}

TEST(WarpRecord, AffineChecksComeInOrder) {
    // Every step mends the argument that the one before was refused for.
    Size2D src = {0, 1}, dst = {1 << 25, 4};
    Affine map = {1, 2, 0, 2, 4, 0};
    int type = DataType32s, direction = 2, channels = 2, border = 0x10, smooth = 1;
    const double* values = nullptr;
    Block block(1000);
    WarpSpec* spec = nullptr;
    uint8_t* initBuffer = nullptr;
    const auto expect = [&](StatusCode status, auto& argument, auto mended) {
        EXPECT_EQ(kroiWarpAffineCubicInit(src, dst, type, coefficientsOf(map), direction, channels, 0, 0.5, border,
                                          values, smooth, spec, initBuffer),
                  status);
        argument = mended;
    };
    expect(StatusBadBorder, border, BorderConstant);
    expect(StatusNullPointer, spec, (WarpSpec*)block);
    expect(StatusBadSize, src.width, 4);
    expect(StatusUnsupportedDataType, type, DataType8u);
    expect(StatusBadDirection, direction, WarpForward);
    expect(StatusBadCoefficients, map.c00, NAN);
    expect(StatusNullPointer, values, borderValues);
    expect(StatusUnsupportedChannels, channels, 3);
    expect(StatusUnsupportedMode, smooth, 0);
    expect(StatusNullPointer, initBuffer, block.data());
    expect(StatusBadSize, src.height, 4);
    expect(StatusSizeTooLarge, dst.width, 4);
    expect(StatusBadCoefficients, map.c00, 3);
    EXPECT_EQ(recordAt(spec).tag, q6::TagNone);
    expect(StatusOk, smooth, 0);
    EXPECT_TRUE(recordAt(spec).borderValues[2] == 3.5 && recordAt(spec).borderValues[3] == 0);

    int bytes = -1;
    int64_t longBytes = -1;
    EXPECT_EQ(kroiWarpGetBufferSize_L(spec, {4, 4}, &longBytes), StatusRecordMismatch);
    EXPECT_EQ(kroiWarpGetBufferSize(spec, {0, -1}, &bytes), StatusBadSize);
    EXPECT_TRUE(kroiWarpGetBufferSize(spec, {0, 1}, &bytes) == WarningNothingDone && bytes == 0);
    EXPECT_TRUE(kroiWarpGetBufferSize(spec, {5, 1}, &bytes) == WarningRegionReduced && bytes == 128);
}

TEST(WarpRecord, AffineQueryChecksComeInOrder) {
    Size2D src = {0, 1}, dst = {1 << 25, 4};
    Affine map = {1, 2, 0, 2, 4, 0};
    const Affine* coeffs = nullptr;
    int type = DataType32s, interpolation = 3, direction = 2, border = 0x10, specBytes = -1, initBytes = -1;
    int* answer = nullptr;
    const auto expect = [&](StatusCode status, auto& argument, auto mended) {
        EXPECT_EQ(kroiWarpAffineGetSize(src, dst, type, (const double(*)[3])coeffs, interpolation, direction, border,
                                        &specBytes, answer),
                  status);
        EXPECT_EQ(specBytes < 0, status < 0);
        argument = mended;
    };
    expect(StatusNullPointer, answer, &initBytes);
    expect(StatusBadBorder, border, BorderReplicate | BorderInMemTop);
    expect(StatusNullPointer, coeffs, &map);
    expect(StatusBadSize, src.width, 4);
    expect(StatusSizeTooLarge, dst.width, 4);
    expect(StatusUnsupportedDataType, type, DataType8u);
    expect(StatusBadInterpolation, interpolation, InterLinear);
    expect(StatusBadDirection, direction, WarpBackward);
    expect(StatusBadCoefficients, map, Affine{1e-9, 0, 0, 0, 1e-9, 0});
    expect(StatusBadSize, src.height, 4);
    expect(StatusBadCoefficients, map, Affine{2, 0, 100, 0, 2, 0});
    expect(WarningNoOverlap, border, BorderReplicate);
    expect(StatusOk, border, BorderReplicate);
}

// Cubics take sources whose inner pixels collapse, but not for lack of an inverse.
TEST(WarpRecord, RefusesInfiniteTransforms) {
    Block spec(1000), initBuffer(1000);
    int bytes = 0;
    for (const int border : {BorderReplicate, BorderConstant, BorderUntouched})
        for (const int direction : {WarpForward, WarpBackward})
            for (const double value : {NAN, INFINITY})
                for (int i = 0; i < 6; ++i) {
                    double map[2][3] = {{2, 0, 1}, {0, 3, 1}};
                    map[i / 3][i % 3] = value;
                    EXPECT_EQ(kroiWarpAffineGetSize({9, 9}, {9, 9}, DataType8u, map, InterCubicBC, direction, border,
                                                    &bytes, &bytes),
                              StatusBadCoefficients);
                    EXPECT_EQ(kroiWarpAffineCubicInit({9, 9}, {9, 9}, DataType8u, map, direction, 1, 0, 0.5, border,
                                                      borderValues, 0, spec, initBuffer),
                              StatusBadCoefficients);
                }
}

// ---- Quadrangles

struct QuadWarp {
    QuadWarp(const Quad& from, const Quad& to, int kind, int border, int smoothEdge = 0) {
        const auto *src = (const double(*)[2])from.data(), *dst = (const double(*)[2])to.data();
        int initBytes = 0;
        queried = kroiWarpQuadGetSize({20, 20}, src, {100, 40}, dst, kind, DataType8u, InterCubicBC, border, &bytes,
                                      &initBytes);
        block = std::make_unique<Block>(bytes);
        status = kroiWarpQuadCubicInit({20, 20}, src, {100, 40}, dst, kind, DataType8u, 1, 0, 0.5, border, nullptr,
                                       smoothEdge, *block, Block(64));
        record = recordAt(*block);
    }
    int bytes = 1000;
    StatusCode queried, status;
    std::unique_ptr<Block> block;
    WarpRecord record;
};
constexpr Quad square = {{{2, 2}, {12, 2}, {12, 12}, {2, 12}}}, kite = {{{5, 3}, {25, 3}, {25, 23}, {1, 30}}};

TEST(WarpRecord, AffineQuadranglesFollowThreeVertices) {
    const QuadWarp warp(square, kite, TransformAffine, 0xF6);
    EXPECT_TRUE(warp.queried == WarningNotParallelogram && warp.status == WarningNotParallelogram);
    EXPECT_EQ(warp.bytes, 336 + 16 + 8 * 21);
    EXPECT_EQ(warp.record.inner()[23], (Span{5, 25}));
    EXPECT_EQ(warp.record.affine()({5, 23}), square[3]);

    Image<uint8_t> src(22, 22), dst(100, 40);
    src.fill([](int x, int, int) { return 10 * x; });
    dst.fillRandom(1);
    EXPECT_EQ(kroiWarpAffineCubic_8u_C1R(src.data() + src.step() + 1, src.step(), dst.data(), dst.step(), {0, 0},
                                         dst.size(), *warp.block, Block(128)),
              StatusOk);
    EXPECT_TRUE(dst.get(4, 10) == 0 && dst.get(5, 10) == 30 && dst.get(6, 10) == 35);
}

TEST(WarpRecord, PerspectiveQuadranglesFollowAllFour) {
    const QuadWarp warp(square, kite, TransformPerspective, BorderUntouched, 1);
    EXPECT_TRUE(warp.status == StatusOk && warp.record.tag == q6::TagWarpQuad && warp.record.smoothEdge);
    EXPECT_EQ(warp.record.innerRows, (Span{3, 30}));
    const Perspective backward = q6::load((const Perspective*)warp.record.coeffs);
    for (int i = 0; i < 4; ++i) {
        EXPECT_NEAR(backward(kite[i]).x, square[i].x, 1e-12);
        EXPECT_NEAR(backward(kite[i]).y, square[i].y, 1e-12);
    }
    int bytes = 0;
    EXPECT_EQ(kroiWarpGetBufferSize(*warp.block, {300, 1}, &bytes), WarningRegionReduced);
    EXPECT_EQ(bytes, 12992);
}

TEST(WarpRecord, QuadranglesAreCutToTheSource) {
    const Quad beyond = {{{-4, -4}, {12, -4}, {12, 12}, {-4, 12}}}, twice = {{{0, 0}, {32, 0}, {32, 32}, {0, 32}}};
    const QuadWarp warp(beyond, twice, TransformAffine, BorderUntouched, 1);
    EXPECT_TRUE(warp.status == StatusOk && !warp.record.smoothEdge);
    EXPECT_TRUE(warp.record.innerRows == Span({10, 32}) && warp.record.outer()[8] == Span({8, 32}));

    const Quad rim = {{{0, 0}, {0.5, 0}, {0.5, 12}, {0, 12}}};
    const QuadWarp onlyOuter(rim, twice, TransformAffine, BorderUntouched);
    EXPECT_TRUE(onlyOuter.queried == WarningNoOverlap && onlyOuter.status == StatusOk);
}

TEST(WarpRecord, BadQuadranglesAndBordersAreRefused) {
    const Quad bowTie = {{{0, 0}, {10, 10}, {10, 0}, {0, 10}}}, lost = {{{NAN, NAN}, {NAN, 0}, {10, 10}, {0, NAN}}};
    for (const Quad& bad : {bowTie, lost}) {
        const QuadWarp warp(square, bad, TransformAffine, BorderInMem);
        EXPECT_TRUE(warp.queried == StatusBadQuad && warp.status == StatusBadQuad && warp.record.tag == q6::TagNone);
    }
    const QuadWarp replicated(square, square, TransformAffine, 0xF1);
    EXPECT_TRUE(replicated.queried == StatusBadBorder && replicated.status == StatusOk);
    const QuadWarp missing(square, {{{0, 50}, {9, 50}, {9, 60}, {0, 60}}}, TransformAffine, BorderInMem);
    EXPECT_TRUE(missing.status == WarningNoOverlap && missing.bytes == 360 && missing.record.innerRows == noSpan);
}

TEST(WarpRecord, QuadrangleChecksComeInOrder) {
    Size2D src = {0, 1}, dst = {1 << 25, 40};
    Quad to = {};
    const Quad* from = nullptr;
    int kind = 2, type = DataType32s, interpolation = 3, channels = 2, border = 0x10, smooth = 1, bytes = 0;
    Block block(1000);
    uint8_t* initBuffer = nullptr;
    // What the initialiser and the query answer, before the argument is mended.
    const auto expect = [&](StatusCode ofInit, StatusCode ofQuery, auto& argument, auto mended) {
        const auto *srcQuad = (const double(*)[2])from, *dstQuad = (const double(*)[2])to.data();
        EXPECT_EQ(kroiWarpQuadCubicInit(src, srcQuad, dst, dstQuad, kind, type, channels, 0, 0.5, border, nullptr,
                                        smooth, block, initBuffer),
                  ofInit);
        EXPECT_EQ(kroiWarpQuadGetSize(src, srcQuad, dst, dstQuad, kind, type, interpolation, border, &bytes, &bytes),
                  ofQuery);
        argument = mended;
    };
    expect(StatusBadBorder, StatusBadBorder, border, BorderConstant);
    expect(StatusNullPointer, StatusNullPointer, from, &square);
    expect(StatusBadSize, StatusBadSize, src.width, 20);
    expect(StatusSizeTooLarge, StatusSizeTooLarge, dst.width, 40);
    expect(StatusUnsupportedDataType, StatusUnsupportedDataType, type, DataType64f);
    expect(StatusBadBorder, StatusBadTransformKind, border, BorderConstant | BorderInMem);
    expect(StatusUnsupportedChannels, StatusBadTransformKind, channels, 3);
    expect(StatusUnsupportedMode, StatusBadTransformKind, smooth, 0);
    expect(StatusBadTransformKind, StatusBadTransformKind, kind, TransformPerspective);
    expect(StatusUnsupportedDataType, StatusUnsupportedDataType, kind, TransformAffine);
    expect(StatusNullPointer, StatusBadInterpolation, interpolation, InterCubicBC);
    expect(StatusNullPointer, StatusBadSize, initBuffer, block.data());
    expect(StatusBadSize, StatusBadSize, src.height, 20);
    expect(StatusBadQuad, StatusBadQuad, to, square);
    expect(StatusOk, StatusOk, to, square);
}

TEST(SourceRegion, ReachesBeyondTheMappedPixels) {
    const Affine identity = {1, 0, 0, 0, 1, 0};
    const auto regionOf = [&](Point2D offset, Size2D size) {
        Rect2D rect = {};
        EXPECT_EQ(kroiGetAffineSrcRoi({100, 100}, coefficientsOf(identity), WarpForward, offset, size, &rect),
                  StatusOk);
        return std::array{rect.x, rect.y, rect.width, rect.height};
    };
    EXPECT_EQ(regionOf({0, 0}, {10, 10}), (std::array{0, 0, 11, 11}));
    EXPECT_EQ(regionOf({20, 30}, {10, 10}), (std::array{19, 29, 12, 12}));
    EXPECT_EQ(regionOf({5, 5}, {1, 1}), (std::array{3, 3, 4, 4}));
    EXPECT_EQ(regionOf({98, 0}, {2, 1}), (std::array{96, 0, 4, 4}));
    EXPECT_EQ(regionOf({500, 0}, {2, 1}), (std::array{96, 0, 4, 4}));

    Rect2DL rect;
    const int64_t far = int64_t(1) << 33;
    EXPECT_EQ(kroiGetAffineSrcRoi_L({2 * far, 9}, coefficientsOf(identity), WarpBackward, {far, 0}, {10, 1}, &rect),
              StatusOk);
    EXPECT_NEAR(rect.x, far, 1);
    EXPECT_EQ(kroiGetAffineSrcRoi_L({9, 9}, nullptr, 0, {0, 0}, {1 << 25, 1}, nullptr), StatusSizeTooLarge);
    EXPECT_EQ(kroiGetAffineSrcRoi_L({9, 9}, coefficientsOf({}), 0, {-1, 0}, {0, 1}, &rect), StatusOutOfRange);
    EXPECT_EQ(kroiGetAffineSrcRoi_L({9, 9}, coefficientsOf({}), 1, {0, 0}, {1, 1}, &rect), StatusBadCoefficients);
}

}  // namespace
