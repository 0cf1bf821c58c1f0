// What the warps have in common: spans, transforms, smoothing without a record, single pixels.
#include "geometry/lanczos.h"
#include "geometry/warp/affine/catmull_rom.h"
#include "geometry/warp/point.h"
#include "geometry/warp/prepared.h"
#include "geometry/warp/smoothing.h"
#include "support/rounding.h"

using namespace test;
using namespace q6::warp;
using q6::rowsOf;

namespace {

Quad rectangle(Bound2D rect) {
    return imageOf(rect, [](Point p) { return p; });
}

TEST(Spans, CoverThePixelsWhoseCentresLieWithin) {
    // Rows and columns are inclusive and limited to 0 to 10. From 2.5 to 20 the rows are 3 to 10.
    // An edge may miss a centre by less than a thousandth: 3 + 9e-4 still holds column 3, while 3
    // + 2e-3 begins at column 4. Between 2.2 and 2.8 there is no centre, hence no span at all.
    const struct {
        Bound2D rect;
        Span rows, columns;
    } cases[] = {{{0, 0, 10, 10}, {0, 10}, {0, 10}},
                 {{-5, 2.5, 15, 20}, {3, 10}, {0, 10}},
                 {{1.5, -4, 6.5, 0}, {0, 0}, {2, 6}},
                 {{3 + 9e-4, 9e-4, 7 - 9e-4, 2 - 9e-4}, {0, 2}, {3, 7}},
                 {{3 + 2e-3, -2e-3, 7 - 2e-3, 2 - 2e-3}, {0, 1}, {4, 6}},
                 {{0, 2.2, 5, 2.8}, noSpan, {}},
                 {{2.2, 0, 2.8, 5}, noSpan, {}},
                 {{11, 0, 12, 5}, noSpan, {}}};
    for (const auto& each : cases) {
        Quad quad = rectangle(each.rect);
        for (const bool clockwise : {true, false}) {
            EXPECT_EQ(checkQuad(quad), clockwise ? QuadClockwise : QuadAnticlockwise);
            // Sized for the expected rows only, since the table has one entry for each covered row
            // and begins with the first of them, not with row 0 of the rectangle.
            std::vector<Span> table(each.rows.count());
            EXPECT_EQ(cover(quad, {0, 0, 10, 10}, table.data()), each.rows);
            for (const Span span : table) EXPECT_EQ(span, each.columns);
            // Exchanging two opposite corners reverses the direction of the outline but not its
            // shape, so the second round must find the same spans.
            std::swap(quad[1], quad[3]);
        }
    }
}

// Records fit blocks whose size was stored before a thousandth of a pixel counted as nothing.
TEST(Spans, GrowByOneRowAtEitherEndSinceTheirSizeWasAsked) {
    const Quad quads[] = {rectangle({9e-4, 0, 1 - 9e-4, 99}),                   // no column but for two thousandths
                          {{{-9, 0}, {5e-7, 0}, {-9e-4, 99}, {-9, 99}}},        // leaves column 0 by a hair
                          {{{-9, 0}, {-9e-4, 0}, {5e-4, 99.0005}, {-9, 99}}}};  // enters it halfway
    for (const Quad& quad : quads) {
        // Without a table the rows are only counted, which is how a size is found before there is
        // memory to fill.
        const Span counted = cover(quad, {0, 0, 99, 99}, nullptr);
        Span table[100];
        const Span rows = cover(quad, {0, 0, 99, 99}, table);
        // The filled table may have one row more at either end than the count, but where the count
        // found nothing it must stay empty, as no room was set aside.
        EXPECT_LE(rows.count(), counted.isEmpty() ? 0 : counted.count() + 2) << &quad - quads;
    }
}

TEST(Spans, HoldThePixelsOnASlantedEdgeButForRounding) {
    for (const double error : {0.0, 3e-9, -3e-9}) {
        // A turn with sides 3, 4 and 5, so its edges pass exactly through pixel centres. The
        // corner (0, 0) goes to (60, 1); from there the left edge moves 4 columns back every 3
        // rows and the upper one 3 columns on every 4 rows. The error pushes those centres a
        // little to one side or the other.
        const Affine turn = {0.6, -0.8, 60 + error, 0.8, 0.6, 1 - error};
        Span table[100];
        EXPECT_EQ(cover(imageOf({0, 0, 52, 72}, turn), {0, 0, 99, 99}, table).first, 1);
        for (int i = 0; i <= 14; ++i) EXPECT_EQ(table[3 * i].first, 60 - 4 * i) << error;  // the left one
        for (int i = 0; i <= 10; ++i) EXPECT_EQ(table[4 * i].last, 60 + 3 * i) << error;   // the upper one
    }
}

TEST(Spans, LoseNothingToVerticesThatGoBackToTheirColumns) {
    const Quad steep = {{{0, 0}, {50 + 9e-7, 0}, {50 - 1.1e-6, 40}, {0, 40}}};  // crosses column 50 below row 18
    Span table[41];
    cover(steep, {0, 0, 99, 99}, table);
    // The edge moves 2e-6 to the left over 40 rows, or 5e-8 a row, and 18 of these use up the 9e-7
    // by which it starts beyond column 50. Further down the result is left open.
    for (int i = 0; i <= 18; ++i) EXPECT_EQ(table[i], (Span{0, 50})) << i;
}

TEST(Spans, HoldWhatSlantedEdgesTouchAtTheSidesOfTheRectangle) {
    const double step = std::sqrt(0.1);
    // 0.9 + 0.1 = 1 makes 3 * step and step a cosine and a sine. The upper edge starts at (3, 17)
    // and rises one row every three columns, so 21 columns on it is 7 rows higher, at (24, 10).
    const Quad turned = imageOf({0, 0, 33, 17}, Affine{3 * step, step, 3, -step, 3 * step, 17});
    Span table[45];
    const Span rows = cover(turned, {0, 0, 24, 44}, table);
    ASSERT_TRUE(rows.holds(10));
    // The table begins at rows.first, so row 10 has to be looked up relative to it.
    EXPECT_EQ(table[10 - rows.first].last, 24);  // the upper edge passes through (24, 10)
}

TEST(Spans, OfAPartKeepItsOutermostRowAlthoughTheWholeTurnsAway) {
    const Quad wide =
        imageOf({0, 0, 29999, 4}, Affine{1, -1e-10, 0, 1e-10, 1, 0});  // by three millionths at its far end
    Span table[5];
    // Within the first thousand columns the upper edge sinks by only 1e-7, and row 0 must not be
    // dropped on account of the 3e-6 at the distant corner.
    EXPECT_EQ(cover(wide, {0, 0, 999, 9}, table), (Span{0, 4}));
    for (const Span span : table) EXPECT_EQ(span, (Span{0, 999}));
}

// Each tile sees the image from an origin of its own.
TEST(Spans, OfTilesKeepTheOutermostRowOfALargeImageTurnedByAShortPi) {
    // 3.1416 is a little more than pi, so this is about -3.7e-6 instead of 0. Over 9503 pixels the
    // long sides drift by some 0.035 of a pixel, and all six columns are still expected in each
    // tile.
    const double cosine = std::cos(3.1416 / 2);
    for (int top = 0; top < 9504; top += 594) {
        Span table[594];
        const Affine turn = {cosine, -1, 5, 1, cosine, double(-top)};
        EXPECT_EQ(cover(imageOf({0, 0, 9503, 5}, turn), {0, 0, 5, 593}, table), (Span{0, 593}));
        for (const Span span : table) ASSERT_EQ(span, (Span{0, 5})) << top;
    }
}

TEST(Spans, HoldARowThatSeveralEdgesMissByAHairAlsoInTiles) {
    const Quad bent = {{{0, 9}, {24, 5 - 1.4e-6}, {16, 5 - 0.99e-6}, {-2, 5 + 1.6e-6}}};  // crosses row 5 at column 9
    CoveredSpans whole(bent, {0, 5, 23, 5});
    const Span row = whole.next();
    EXPECT_TRUE(row.holds(9) && row.holds(23));
    // Each column is asked for again as a rectangle of one pixel. If the answer depended on where
    // the rectangle begins, tiles would show gaps or overlaps along such an edge.
    for (int x = 0; x < 24; ++x) EXPECT_EQ(CoveredSpans(bent, {x, 5, x, 5}).next().holds(x), row.holds(x)) << x;
}

TEST(Plane, TransformsCarryCornersOntoCorners) {
    const Quad slanted = {{{1, 2}, {9, 4}, {11, 20}, {3, 18}}};
    const Bound2DL rect = {2, 3, 10, 19};
    // Equality may be exact here, because the rectangle measures 8 by 16 and dividing by powers of
    // two does not round. The way back divides by a determinant of 0.96875 and needs a tolerance.
    EXPECT_EQ(imageOf(rect.real(), affineBetween(rect, slanted)), slanted);
    const Affine back = affineBetween(slanted, rect);
    EXPECT_NEAR(back(slanted[3]).x, 2, 1e-13);
    EXPECT_NEAR(back(slanted[3]).y, 19, 1e-13);
    // Three corners on one line are enough to make a quadrangle degenerate.
    EXPECT_EQ(checkQuad({{{0, 0}, {1, 1}, {2, 2}, {0, 5}}}), QuadDegenerate);
}

// The spans and the region describe the same rectangle and have to stay in step. Both are in
// coordinates of the whole image, also when only a tile of it is smoothed.
template <class T> void smooth(Image<T>& image, const Quad& corners, Bound2DL region) {
    smoothBorder({rowsOf<uint8_t>(image.data(), image.step()), q6::dataTypeOf<T>, 1}, corners,
                 CoveredSpans(corners, region), region);
}

TEST(Smoothing, WithoutARecordBlendsBesideEverySlantedEdge) {
    const Quad corners = {{{0, 1}, {4, 2}, {4, 6}, {0, 6}}};
    // Strips one column wide must give the same pixels as the whole width in one go.
    for (const int width : {8, 1}) {
        Image<int16_t> image(8, 8);
        image.fill([](int, int y, int) { return y >= 2 ? -49 : 0; });
        for (int x = 0; x < 8; x += width) smooth(image, corners, {x, 0, x + width - 1, 7});
        // The upper edge passes row 1 at a distance of x / 4, and each pixel takes the rest of its
        // weight from the -49 below: -36.75, -24.5 and -12.25 are stored as -37, -25 and -12.
        // Column 0 lies on the edge, counts as covered and keeps its 0.
        const std::array row = {image.get(0, 1), image.get(1, 1), image.get(2, 1), image.get(3, 1), image.get(4, 1)};
        EXPECT_EQ(row, (std::array<int16_t, 5>{0, -37, -25, -12, 0})) << width;
    }
}

TEST(Smoothing, BlendsThePixelAtACornerOnce) {
    // The 1e-7 leaves two of the edges just short of true diagonals, so rounding alone tells
    // whether they count as steep.
    const Quad corners = {{{3, 0.5}, {6, 3.5 - 1e-7}, {3, 6.5}, {0, 3.5}}};
    Image<uint8_t> sharp(7, 8);
    sharp.fill([](int x, int y, int) { return std::abs(x - 3) + std::abs(y - 3.5) <= 3 ? 200 : y == 4 ? 100 : 0; });
    Image<uint8_t> image = sharp, row = sharp;
    smooth(image, corners, {0, 0, 6, 7});
    // Half a pixel above the corner, 0 and 200 mix to 100. Blending once for each of the two edges
    // that meet here would give 150.
    EXPECT_EQ(image.get(3, 0), 100);
    EXPECT_EQ(image.get(3, 7), 100);
    EXPECT_EQ(image.get(0, 3), 0);
    // Row 2 by itself, without its neighbours in the region, must still blend (5, 2) halfway
    // between 0 and 200.
    smooth(row, corners, {0, 2, 6, 2});
    EXPECT_EQ(row.get(5, 2), 100);
}

// Rounding decides whether a diagonal is steep, and on which side of a pixel's centre it passes.
TEST(Smoothing, OfDiagonalsIsTheSameInTilesAndStaysJustOutside) {
    Image<uint8_t> sharp(40, 30);
    sharp.fillRandom(1);
    const auto smoothed = [&](const Quad& corners, Bound2DL region) {
        // Each call starts from a fresh copy, so no tile sees pixels that another one has already
        // blended.
        Image<uint8_t> image = sharp;
        smooth(image, corners, region);
        return image;
    };
    for (const double radius : {12.0, 12.5, 11.3, 20.0})
        for (const Point centre : {Point{20, 15}, {20.25, 15}, {19.6, 14.5}})
            for (const int degrees : {45, 135, 225, 315}) {
                // Half the side of a square whose corners lie at the given radius. Turned by odd
                // multiples of 45 degrees, all its edges become diagonals.
                const double half = radius * M_SQRT1_2;
                const Quad corners = imageOf({-half, -half, half, half}, rotation(degrees, 1, centre.x, centre.y));
                const Image<uint8_t> whole = smoothed(corners, {0, 0, 39, 29});
                const CoveredSpans spans(corners, {0, 0, 39, 29});
                // The neighbours of the first and last row are asked for too, so the spans have to
                // answer for rows -1 and 30 as well.
                const auto isCovered = [&](int x, int y) {
                    return spans[y].holds(x);
                };
                for (int y = 0; y < 30; ++y)
                    for (int x = 0; x < 40; ++x) {
                        const bool isBeside =
                            isCovered(x, y - 1) || isCovered(x, y + 1) || isCovered(x - 1, y) || isCovered(x + 1, y);
                        // Smoothing may alter only uncovered pixels that share a side with a
                        // covered one. Covered pixels, and those farther out, must keep their
                        // value.
                        const bool mayChange = isBeside && !isCovered(x, y);
                        ASSERT_TRUE(mayChange || whole.get(x, y) == sharp.get(x, y)) << x << ", " << y;
                    }
                for (int top = 0; top < 30; top += 6)
                    for (int left = 0; left < 40; left += 8) {
                        const Image<uint8_t> tile = smoothed(corners, {left, top, left + 7, top + 5});
                        // The tiles are six rows high, and their first and last rows are left out
                        // of the comparison; the columns are compared up to both sides.
                        for (int y = top + 1; y < top + 5; ++y)
                            for (int x = left; x < left + 8; ++x)
                                ASSERT_EQ(tile.get(x, y), whole.get(x, y)) << x << ", " << y << ", " << degrees;
                    }
            }
}

TEST(SinglePixel, TapsRepeatTheEdge) {
    // Four taps around 8.7 would be 7 to 10, and the last is held at 9. A position less than 1e-7
    // below a whole number counts as that number, so 4.99999995 starts from 5. At -0.5 the
    // position is cut towards 0, not down to -1, which gives -2 to 3 before the limits apply.
    EXPECT_EQ(setIndexCR(10, 8.7), (TapIndices<4>{7, 8, 9, 9}));
    EXPECT_EQ(setIndexCR(10, 4.99999995), (TapIndices<4>{4, 5, 6, 7}));
    EXPECT_EQ(setIndexL3(10, -0.5), (TapIndices<6>{0, 0, 0, 1, 2, 3}));
}

TEST(SinglePixel, RoundsHalvesUpAndSaturates) {
    Image<int16_t> src(6, 6, 4);
    src.fill([](int x, int, int c) { return c == 0 ? -x : c == 1 ? (x < 2 ? 0 : 32767) : 1000 * x; });
    const auto rows = rowsOf<const int16_t>(src.data(), src.step());
    std::array<int16_t, 4> pixel = {9, 9, 9, 9};
    // The source has four channels but only three are asked for, so the 9 must survive. Halfway
    // the weights are -1/16, 9/16, 9/16 and -1/16: -2.5 rounds up to -2, and 32767 * 17/16 is cut
    // back to 32767.
    interpolateCatmullRom(rows, 4, pixel.data(), 3, setIndexCR(6, 2.5), setIndexCR(6, 0), 0.5f, 0);
    EXPECT_EQ(pixel, (std::array<int16_t, 4>{-2, 32767, 2500, 9}));
    // The offsets are those of the first tap, 0 - 2.25 and 3 - 5. Unlike Catmull-Rom, this kernel
    // does not reproduce a ramp exactly, hence 2230 and not 2250.
    interpolateLanczos(rows, 4, pixel.data(), 3, setIndexL3(6, 2.25), setIndexL3(6, 5), -2.25f, -2);
    EXPECT_EQ(pixel, (std::array<int16_t, 4>{-2, 32767, 2230, 9}));

    // Below the smallest normal float. The result has to be a plain zero without a sign, so both
    // the tiny value and a negative zero would fail.
    const float tiny = -1e-39f;
    float result = 1;
    interpolateCatmullRom(rowsOf<float>(&tiny, 0), 1, &result, 1, {}, {}, 0, 0);
    EXPECT_TRUE(result == 0 && !std::signbit(result));
}

TEST(SinglePixel, LanczosTapsHaveTheWeightsOfTheKernel) {
    // Only index 5 holds a 1. Pointing a single tap there and the others at index 0 makes the
    // result the weight of that tap. A step of 0 makes all rows the same.
    const double impulse[6] = {0, 0, 0, 0, 0, 1};
    for (const double toFirst : {-2.0, -2.3, -2.75, -3 + 0x1p-51, -3.0}) {
        double kernel[6], sum = 0;
        for (int k = 0; k < 6; ++k) {
            const double distance = toFirst + k;
            kernel[k] = std::fabs(distance) < 3 ? q6::sinc(distance) * q6::sinc(distance / 3) : 0;
            // The truncated kernel does not add up to exactly 1, so its values are divided by
            // their sum before they are compared.
            sum += kernel[k];
        }
        for (int k = 0; k < 6; ++k) {
            double result = 0;
            TapIndices<6> columns = {};
            columns[k] = 5;
            interpolateLanczos(rowsOf<double>(impulse, 0), 1, &result, 1, columns, {}, toFirst, -2.5);
            EXPECT_NEAR(kernel[k] / sum, result, 1e-15) << toFirst << ", tap " << k;
        }
    }
}

TEST(SinglePixel, WeightsKeepTheirSignsWhenRoundingIsDirected) {
    using q6::opaque;
    // With only the third sample set, the result is that sample's weight, -1.5 t^3 + 2 t^2 + 0.5
    // t.
    const double taps[4] = {0, 0, 1, 0};
    for (const unsigned mode : directedModes) {
        const CallersRounding callers(mode);
        for (int tenths = 1; tenths < 10; ++tenths) {
            const double t = opaque(double(tenths)) / 10;
            double weight = 0;
            interpolateCatmullRom(rowsOf<double>(taps, 0), 1, &weight, 1, {0, 1, 2, 3}, {}, t, 0);
            // Under directed rounding, negating a rounded value is not the same as rounding the
            // negated one. The comparison is exact, so the formula has to keep both the signs and
            // the order of operations.
            EXPECT_EQ(weight, opaque((opaque(opaque(-1.5) * t * t) + 2 * t + 0.5) * t));
        }
    }
}

TEST(CatmullRom, InnerPixelsAgreeWithSingleOnes) {
    // A source three pixels wide is narrower than the four taps, so at every position at least one
    // of them repeats an edge.
    for (const Size2D size : {Size2D{70, 9}, {3, 9}})
        for (const int channels : {1, 3, 4}) {
            Image<float> src(size.width, size.height, channels), dst(90, 12, channels);
            src.fillRandom(3);
            const Affine forward = rotation(3, 1.2, 1, 2), backward = *inverseOf(forward);
            const Quad corners = imageOf(boundOf(q6::wide(size)).real(), forward);
            const Bound2DL rect = {0, 0, 89, 11};
            CoveredSpans covered(corners, rect);
            Span spans[12];
            // The warp walks through its own spans, while this table of the same quadrangle tells
            // the check below which pixels to expect.
            const WarpSpanTable table = {cover(corners, rect, spans), spans};
            warpAffineCatmullRom(rowsOf<uint8_t>(src.data(), src.step()), size,
                                 {rowsOf<uint8_t>(dst.data(), dst.step()), DataType32f, channels}, covered, backward);
            for (int y = 0; y < 12; ++y)
                for (int x = 0; x < 90; ++x) {
                    const Point p = backward({double(x), double(y)});
                    float expected[4] = {};
                    // Outside the spans 0 is expected. The fraction is taken with the same 1e-7 as
                    // the taps: at 4.99999995 it is -5e-8 from tap 5, not almost 1 from tap 4.
                    if (table[y].holds(x))
                        interpolateCatmullRom<float>(rowsOf<float>(src.data(), src.step()), channels, expected,
                                                     channels, setIndexCR(size.width, p.x),
                                                     setIndexCR(size.height, p.y), float(p.x - int(p.x + 1e-7)),
                                                     float(p.y - int(p.y + 1e-7)));
                    for (int c = 0; c < channels; ++c) ASSERT_NEAR(dst.get(x, y, c), expected[c], 0.05);
                }
            EXPECT_TRUE(dst.guardsIntact());
        }
}

}  // namespace
