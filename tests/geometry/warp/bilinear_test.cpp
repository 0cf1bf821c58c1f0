#include <kro/bilinear_warp.h>
#include <kro/warp_coefficients.h>

#include <cfloat>
#include <optional>

#include "geometry/warp/bilinear/regions.h"
#include "geometry/warp/prepared.h"
#include "sampled.h"
#include "support/memory.h"

using namespace test;
using q6::warp::Point, q6::warp::Quad;

namespace {

constexpr Size2D srcSize = {40, 30}, dstSize = {90, 24};
constexpr Rect2D wholeSource = {0, 0, 40, 30}, dstRoi = {3, 1, 85, 22};
constexpr int methods[] = {InterNearest, InterLinear, InterCubic};

auto* verticesOf(const Quad& quad) { return (const double(*)[2])quad.data(); }

template <class T> struct Form {
    using ByCoefficients = StatusCode(const T*, Size2D, int, Rect2D, T*, int, Rect2D, const double[2][4], int,
                                      uint8_t*);
    ByCoefficients *forward, *backward;
    StatusCode (*byQuads)(const T*, Size2D, int, Rect2D, const double[4][2], T*, int, Rect2D, const double[4][2], int,
                          uint8_t*);
    int channels;

    StatusCode warp(const Image<T>& src, Rect2D roi, Image<T>& dst, int direction, const double c[2][4],
                    int method) const {
        int bytes = 0;
        if (const StatusCode status =
                kroiWarpBilinearGetBufferSize(src.size(), roi, dstRoi, direction, c, method, &bytes))
            return status;
        return (direction == WarpForward ? forward : backward)(src.data(), src.size(), src.step(), roi, dst.data(),
                                                               dst.step(), dstRoi, c, method, Block(bytes));
    }
    StatusCode warp(const Image<T>& src, const Quad& from, Image<T>& dst, const Quad& to, int method) const {
        int bytes = 0;
        if (const StatusCode status = kroiWarpBilinearQuadGetBufferSize(src.size(), wholeSource, verticesOf(from),
                                                                        dstRoi, verticesOf(to), method, &bytes))
            return status;
        return byQuads(src.data(), src.size(), src.step(), wholeSource, verticesOf(from), dst.data(), dst.step(),
                       dstRoi, verticesOf(to), method, Block(bytes));
    }
};
#define FORM(t, T, n)                                                                                             \
    Form<T> {                                                                                                     \
        kroiWarpBilinear_##t##_C##n##R, kroiWarpBilinearBack_##t##_C##n##R, kroiWarpBilinearQuad_##t##_C##n##R, n \
    }
const auto bytes = FORM(8u, uint8_t, 1);
const auto floats = FORM(32f, float, 1);

void forAllForms(auto check) {
    for (const auto& form : {bytes, FORM(8u, uint8_t, 3), FORM(8u, uint8_t, 4)}) check(form);
    for (const auto& form : {FORM(16u, uint16_t, 1), FORM(16u, uint16_t, 3), FORM(16u, uint16_t, 4)}) check(form);
    for (const auto& form : {floats, FORM(32f, float, 3), FORM(32f, float, 4)}) check(form);
}

void forRegion(auto visit) {
    for (int y = dstRoi.y; y < dstRoi.y + dstRoi.height; ++y)
        for (int x = dstRoi.x; x < dstRoi.x + dstRoi.width; ++x) visit(x, y);
}

// ---- Bits, with coefficients whose sums are exact

template <class T> Mix affineMixOf(const Image<T>& src) {
    if (sizeof(T) == 1) return src.channels == 1 ? Mix::DifferencesHalfUp : Mix::FixedHalfUp;
    return src.channels > 1 ? Mix::Differences : sizeof(T) == 2 ? Mix::SharesDownFirst : Mix::Shares;
}

enum class Route { Affine, Inside, Clipped };

template <class T> T expectedAt(const Image<T>& src, Point p, int c, int method, Route route, bool isLast, Point last) {
    const float x = float(p.x), y = float(p.y);
    if (method == InterCubic) return cubicAt(src, x, y, c);
    if (method == InterNearest) {
        if (route == Route::Affine) return src.get(int(p.x + 0.5), int(p.y + 0.5), c);
        return src.get(int(std::nearbyint(x)), int(std::nearbyint(y)), c);
    }
    if (route == Route::Clipped) return linearAt(src, x, y, c, int(last.x), int(last.y), plainMixOf(src));
    Mix mix = route == Route::Affine ? affineMixOf(src) : plainMixOf(src);
    if (route == Route::Inside && isLast && mix == Mix::Shares) mix = Mix::SharesDownFirst;
    return linearAt(src, x, y, c, src.width - 1, src.height - 1, mix);
}

TEST(WarpBilinear, BackwardFollowsReference) {
    const struct Case {
        Route route;
        Rect2D roi;
        double c[2][4];
    } cases[] = {{Route::Inside, wholeSource, {{0x1p-9, 0.34375, 0.125, 0.5}, {-0x1p-10, 0.0625, 1, 0.25}}},
                 {Route::Clipped, {4, 3, 30, 20}, {{0x1p-9, 0.5, 0.125, -3}, {-0x1p-10, 0.0625, 1.25, -2}}},
                 {Route::Affine, {2, 1, 38, 25}, {{0, 0.5, 0.125, -2 + 0x3p-15}, {-0.0, -0.0625, 1.25, 1 + 0x5p-17}}},
                 {Route::Affine, wholeSource, {{0, 0.5, 0, -2}, {0, 0, 2, -3}}}};
    forAllForms([&]<class T>(const Form<T>& form) {
        Image<T> src(srcSize.width, srcSize.height, form.channels);
        src.fillRandom(1);
        for (const Case& each : cases) {
            const Rect2D roi = each.roi;
            const Point last = {roi.x + roi.width - 1.0, roi.y + roi.height - 1.0};
            for (const int method : methods) {
                Image<T> dst(dstSize.width, dstSize.height, form.channels), expected = dst.fillRandom(2);
                forRegion([&](int x, int y) {
                    const auto at = [=](const double* c) {
                        return c[0] * x * y + c[1] * x + c[2] * y + c[3];
                    };
                    const Point p = {at(each.c[0]), at(each.c[1])};
                    if (p.x < roi.x || p.y < roi.y || p.x > last.x || p.y > last.y) return;
                    for (int c = 0; c < form.channels; ++c)
                        expected.set(x, y, c,
                                     expectedAt(src, p, c, method, each.route, x == dstRoi.x + dstRoi.width - 1, last));
                });
                ASSERT_EQ(form.warp(src, roi, dst, WarpBackward, each.c, method), StatusOk);
                ASSERT_TRUE(sameBits(dst, expected)) << &each - cases << ", " << method << ", " << form.channels;
            }
        }
    });
}

TEST(WarpBilinear, ForwardShiftsEveryForm) {
    const double shift[2][4] = {{0, 1, 0, 10}, {0, 0, 1, 2}};
    const Quad from = {{{0, 0}, {16, 0}, {16, 16}, {0, 16}}}, to = {{{10, 2}, {26, 2}, {26, 18}, {10, 18}}};
    forAllForms([&]<class T>(const Form<T>& form) {
        Image<T> src(srcSize.width, srcSize.height, form.channels),
            expected(dstSize.width, dstSize.height, form.channels);
        const Image<T> blank = expected;
        src.fillRandom(1);
        expected.fill([&](int x, int y, int c) {
            return x >= 10 && x <= 26 && y >= 2 && y <= 18 ? src.get(x - 10, y - 2, c) : 0;
        });
        for (const int method : {InterNearest, InterLinear, InterCubic, InterCubicBC}) {
            if (method == InterCubicBC && std::is_same_v<T, float>) continue;  // it moves positions by 1e-7
            Image<T> dst = blank;
            ASSERT_EQ(form.warp(src, {0, 0, 17, 17}, dst, WarpForward, shift, method), StatusOk);
            EXPECT_TRUE(sameBits(dst, expected)) << method;
            if (method == InterCubicBC) continue;
            ASSERT_EQ(form.warp(src, from, dst = blank, to, method), StatusOk);
            EXPECT_TRUE(sameBits(dst, expected)) << method;
        }
    });
}

TEST(WarpBilinear, TheCatmullRomSplineTurnsRectangles) {
    Image<uint8_t> src(srcSize.width, srcSize.height);
    src.fillRandom(1);
    for (const int degrees : {30, 45, 60}) {
        SCOPED_TRACE(degrees);
        double turn[2][3], quad[4][2], coeffs[2][4];
        kroiGetRotateTransform(degrees, 10, 20, turn);
        kroiGetAffineQuad(wholeSource, quad, turn);
        ASSERT_EQ(kroiGetBilinearTransform(wholeSource, quad, coeffs), StatusOk);
        EXPECT_TRUE(coeffs[0][0] != 0 || coeffs[1][0] != 0);  // but for rounding, they would be 0
        Image<uint8_t> dst(dstSize.width, dstSize.height), expected = dst;
        EXPECT_EQ(bytes.warp(src, wholeSource, dst, WarpForward, coeffs, InterCubicBC), StatusOk);

        const double affine[2][4] = {{0, turn[0][0], turn[0][1], turn[0][2]}, {0, turn[1][0], turn[1][1], turn[1][2]}};
        EXPECT_EQ(bytes.warp(src, wholeSource, expected, WarpForward, affine, InterCubicBC), StatusOk);
        EXPECT_TRUE(sameBits(dst, expected));

        // How far the xy term moves a corner: as rounding to floats does, and by more than that.
        coeffs[0][0] = 1e-4 / (39 * 29);
        EXPECT_EQ(bytes.warp(src, wholeSource, dst, WarpForward, coeffs, InterCubicBC), StatusOk);
        coeffs[0][0] = 2e-3 / (39 * 29);
        EXPECT_EQ(bytes.warp(src, wholeSource, dst, WarpForward, coeffs, InterCubicBC), StatusBadInterpolation);
    }
}

// ---- Geometry: a source whose pixels hold their own coordinates shows where each result was taken

Point blendOf(const Quad& q, Point at) {
    const auto of = [&](double Point::*c) {
        return (q[0].*c * (1 - at.x) + q[1].*c * at.x) * (1 - at.y) + (q[3].*c * (1 - at.x) + q[2].*c * at.x) * at.y;
    };
    return {of(&Point::x), of(&Point::y)};
}

// The place of a point in the unit square, by Newton's method, if it lies within the quadrangle.
std::optional<Point> placeIn(const Quad& quad, Point p) {
    for (int i = 0; i < 4; ++i)
        if (cross(quad[(i + 1) % 4] - quad[i], p - quad[i]) * (isClockwise(quad) ? 1 : -1) < 0) return {};
    Point at = {0.5, 0.5};
    for (int turn = 0; turn < 8; ++turn) {
        const Point here = blendOf(quad, at), miss = p - here;
        const Point across = blendOf(quad, {at.x + 1, at.y}) - here, down = blendOf(quad, {at.x, at.y + 1}) - here;
        at = {at.x + cross(miss, down) / cross(across, down), at.y + cross(across, miss) / cross(across, down)};
    }
    return at;
}

void takesFrom(const Image<float>& dst, const Quad& from, const Quad& to) {
    Image<float> expected(dst.width, dst.height, 3);
    forRegion([&](int x, int y) {
        const auto place = placeIn(to, {double(x), double(y)});
        if (!place) return;
        const Point p = blendOf(from, *place);
        if (p.x < -1e-9 || p.y < -1e-9 || p.x > 39 + 1e-9 || p.y > 29 + 1e-9) return;
        for (int c = 0; c < 3; ++c) expected.set(x, y, c, float(std::array{p.x, p.y, 1.0}[c]));
    });
    for (int y = 0; y < dst.height; ++y)
        for (int x = 0; x < dst.width; ++x)
            for (int c = 0; c < 3; ++c) ASSERT_NEAR(dst.get(x, y, c), expected.get(x, y, c), 1e-4) << x << ", " << y;
}

const Quad outlines[] = {{{{5.31, 0.43}, {93.17, 3.71}, {70.53, 25.19}, {11.77, 17.37}}},  // no parallel sides
                         {{{11.77, 17.37}, {70.53, 25.19}, {93.17, 3.71}, {5.31, 0.43}}},  // anticlockwise
                         {{{70.53, 25.19}, {11.77, 17.37}, {5.31, 0.43}, {93.17, 3.71}}},  // the other root
                         {{{20.31, 2.5}, {60.17, 2.5}, {80.53, 20.5}, {4.77, 20.5}}},      // top and bottom
                         {{{6.5, 8.43}, {79.5, 1.71}, {79.5, 21.19}, {6.5, 15.37}}},       // left and right
                         {{{9.31, 1.4}, {82.31, 4.7}, {77.17, 21.9}, {4.17, 18.6}}},       // both
                         {{{4.5, 2.5}, {99.5, 2.5}, {99.5, 20.5}, {4.5, 20.5}}},           // an upright rectangle
                         {{{4.5, 20.5}, {99.5, 20.5}, {99.5, 2.5}, {4.5, 2.5}}},           // one upside down
                         {{{20.31, 2.5}, {20.3101, 2.5}, {80.53, 20.5}, {4.77, 20.5}}},    // almost a triangle
                         {{{4.5, 2.5}, {99.5, 2.5}, {99.5001, 20.5}, {4.5, 20.5}}}};       // almost a rectangle

TEST(WarpBilinear, CarriesQuadranglesOntoEachOther) {
    const Quad sources[] = {{{{2, 3}, {37, 3}, {37, 27}, {2, 27}}},
                            {{{1, 2}, {38, 5}, {33, 28}, {4, 22}}},
                            {{{-5.3, 2.1}, {44.7, -3.9}, {33.1, 28.3}, {4.9, 35.7}}}};
    const auto form = FORM(32f, float, 3);
    Image<float> src(srcSize.width, srcSize.height, 3);
    src.fill([](int x, int y, int c) { return std::array{x, y, 1}[c]; });
    for (const Quad& to : outlines) {
        for (const int method : {InterLinear, InterCubic}) {
            SCOPED_TRACE(&to - outlines);
            for (const Quad& from : sources) {
                Image<float> dst(dstSize.width, dstSize.height, 3);
                ASSERT_EQ(form.warp(src, from, dst, to, method), StatusOk);
                takesFrom(dst, from, to);
            }
            Image<float> dst(dstSize.width, dstSize.height, 3);
            double coeffs[2][4];
            ASSERT_EQ(kroiGetBilinearTransform({2, 3, 36, 25}, verticesOf(to), coeffs), StatusOk);
            ASSERT_EQ(form.warp(src, {2, 3, 36, 25}, dst, WarpForward, coeffs, method), StatusOk);
            takesFrom(dst, sources[0], to);
        }
    }
}

Quad shaken(Quad quad, double by) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> move(-by, by);
    for (Point& vertex : quad) vertex = {vertex.x + move(random), vertex.y + move(random)};
    return quad;
}

TEST(WarpBilinear, RoundingMayKeepSidesFromBeingParallel) {
    const auto form = FORM(32f, float, 3);
    Image<float> src(srcSize.width, srcSize.height, 3);
    src.fill([](int x, int y, int c) { return std::array{x, y, 1}[c]; });
    const Quad sources[] = {{{{2, 3}, {37, 3}, {37, 27}, {2, 27}}}, {{{1, 2}, {38, 5}, {33, 28}, {4, 22}}}};
    for (const double noise : {1e-15, 1e-13, 1e-11, 1e-9, 1e-7, 1e-5})
        for (const Quad& outline : std::span(outlines).subspan(3))
            for (int first = 0; first < 4; ++first)
                for (const Quad& from : sources) {
                    SCOPED_TRACE(testing::Message() << noise << ", " << &outline - outlines << ", " << first);
                    Quad to = shaken(outline, noise);
                    std::rotate(to.begin(), to.begin() + first, to.end());
                    Image<float> dst(dstSize.width, dstSize.height, 3);
                    ASSERT_EQ(form.warp(src, from, dst, to, InterLinear), StatusOk);
                    takesFrom(dst, from, to);
                }
}

// Edges through pixels, also where rounding moves them, cover the same ones in every tile.
TEST(WarpBilinear, TilesMakeTheWholeImage) {
    static constexpr Size2D size = {70, 60};
    const Quad from = {{{0, 0}, {39, 0}, {39, 29}, {0, 29}}};
    const Quad quads[] = {{{{13, 10}, {47, 10}, {47, 44}, {13, 44}}},
                          {{{14, 17}, {44, 6}, {58, 55}, {19, 49}}},
                          {{{19, 9}, {59, 4}, {61, 42}, {7, 40}}},
                          {{{32.928203230275507, 10.411542731880104},
                            {50.928203230275507, 41.588457268119896},
                            {37.071796769724493, 49.588457268119896},
                            {19.071796769724493, 18.411542731880107}}}};
    Image<uint8_t> src(srcSize.width, srcSize.height);
    src.fill([](int, int, int) { return 1; });
    const auto tiled = [&](Size2D tile, auto warp) {
        Image<uint8_t> dst(size.width, size.height);
        for (int y = 0; y < size.height; y += tile.height)
            for (int x = 0; x < size.width; x += tile.width)
                warp(dst, Rect2D{x, y, std::min(tile.width, size.width - x), std::min(tile.height, size.height - y)});
        return dst;
    };
    const auto check = [&](auto warp) {
        const Image<uint8_t> whole = tiled(size, warp);
        for (const Size2D tile : {Size2D{1, size.height}, {size.width, 1}, {size.width - 1, size.height - 1}, {7, 5}})
            EXPECT_TRUE(sameBits(tiled(tile, warp), whole)) << tile.width << " x " << tile.height;
        return whole.get(13, 10) && whole.get(47, 10) && whole.get(13, 44) && whole.get(47, 44);
    };
    for (const double noise : {0.0, 1e-14, 1e-12, 1e-9, 4e-4})
        for (const Quad& quad : quads) {
            SCOPED_TRACE(testing::Message() << noise << ", " << &quad - quads);
            const Quad to = shaken(quad, noise);
            const auto byQuads = [&](Image<uint8_t>& dst, Rect2D roi) {
                bytes.byQuads(src.data(), srcSize, src.step(), wholeSource, verticesOf(shaken(from, noise)), dst.data(),
                              dst.step(), roi, verticesOf(to), InterLinear, Block(1));
            };
            EXPECT_TRUE(check(byQuads) || &quad != quads);
            for (const bool isForward : {true, false}) {
                double c[2][4];
                kroiGetBilinearTransform(isForward ? wholeSource : Rect2D{13, 10, 35, 35},
                                         verticesOf(isForward ? to : shaken(from, noise)), c);
                const bool holdsCorners = check([&](Image<uint8_t>& dst, Rect2D roi) {
                    (isForward ? bytes.forward : bytes.backward)(src.data(), srcSize, src.step(), wholeSource,
                                                                 dst.data(), dst.step(), roi, c, InterLinear, Block(1));
                });
                EXPECT_TRUE(holdsCorners || &quad != quads);
            }
        }
}

// Where a pixel comes from. Not a running sum, but single precision hides the difference.
Point positionOf(const q6::warp::BilinearPair& map, int x, int y) {
    using enum q6::warp::Parallel;
    const auto& inverse = map.toSquare;
    const auto at = [=](auto form) {
        return form.x * x + form.y * y + form.constant;
    };
    const double t = at(inverse.t), w = at(inverse.w), v = at(inverse.v);
    if (inverse.mode == Both) return map.fromSquare({w, v});
    if (inverse.mode == TopAndBottom) return map.fromSquare({w / t, v});
    if (inverse.mode == LeftAndRight) return map.fromSquare({w, v / t});
    const double root = t + (inverse.addsRoot ? 1 : -1) * std::sqrt(t * t - w);
    return map.fromSquare({root, inverse.slope * root + v});
}

TEST(WarpBilinear, RootsAndQuotientsFollowReference) {
    const Quad from = {{{1.13, 2.27}, {38.41, 5.03}, {33.59, 28.71}, {4.07, 22.93}}};
    forAllForms([&]<class T>(const Form<T>& form) {
        Image<T> src(srcSize.width, srcSize.height, form.channels);
        src.fillRandom(1);
        for (const Quad& to : std::span(outlines).first(6)) {
            const auto map = bilinearBetween(to, from);
            const auto isCovered = [&](int x, int y) {
                return x < dstRoi.x + dstRoi.width && placeIn(to, {double(x), double(y)});
            };
            for (const int method : methods) {
                Image<T> dst(dstSize.width, dstSize.height, form.channels), expected = dst.fillRandom(2);
                forRegion([&](int x, int y) {
                    if (!isCovered(x, y)) return;
                    const Point p = positionOf(map, x, y);
                    const bool isLast = !isCovered(x + 1, y);
                    for (int c = 0; c < form.channels; ++c)
                        expected.set(x, y, c, expectedAt(src, p, c, method, Route::Inside, isLast, {}));
                });
                ASSERT_EQ(form.warp(src, from, dst, to, method), StatusOk);
                ASSERT_TRUE(sameBits(dst, expected)) << &to - outlines << ", " << method << ", " << form.channels;
            }
        }
    });
}

// Whether a region's edge meets a row of pixels can hang on where a sign stands.
TEST(WarpBilinear, KeepsSignsInPlaceWhenRoundingIsDirected) {
    const auto opaque = [](double value) {  // which is also computed anew in each mode
        asm volatile("" : "+x"(value));
        return value;
    };
    const Quad& quad = outlines[0];
    for (const unsigned mode : {_MM_ROUND_UP, _MM_ROUND_DOWN}) {
        const CallersRounding callers(mode);
        for (int side = 2; side < 30; ++side) {
            const auto backward = affineBetween(quad, q6::warp::Bound2DL{0, 0, side, side});
            const auto hidden = [&](int vertex) {
                return Point{opaque(quad[vertex].x), opaque(quad[vertex].y)};
            };
            const Point top = hidden(1) - hidden(0), right = hidden(2) - hidden(1);
            const double scale = side * (1 / cross(top, right));
            EXPECT_EQ(backward.c01, -opaque(right.x * scale));

            const auto forward = bilinearBetween(q6::warp::Bound2D{0, 0, double(side), 1}, quad);
            EXPECT_EQ(forward.x.y, opaque(-opaque((hidden(0).x - hidden(3).x) * side)) * (1 / opaque(side)));

            const q6::warp::bilinear::Regions regions = {{2, 2}, {0, 0, 2, 2}, dstRoi};
            const Quad turned = regions.outlineByBackward({0, double(side), 0, 7, 0, 0}).corners;
            EXPECT_EQ(turned[3].x, -opaque(side * (1 / opaque(-7 * side))));
        }
    }
}

TEST(WarpBilinear, SmoothsEdgesOnRequest) {
    Image<uint8_t> src(srcSize.width, srcSize.height);
    src.fill([](int, int, int) { return 200; });
    const auto blendsAny = [&](auto warp) {
        Image<uint8_t> dst(dstSize.width, dstSize.height);
        EXPECT_EQ(warp(dst), StatusOk);
        bool any = false;
        forRegion([&](int x, int y) { any |= dst.get(x, y) % 200 != 0; });
        return any;
    };
    constexpr int smooth = InterLinear | InterSmoothEdge;
    const Quad inside = {{{1, 2}, {38, 5}, {33, 28}, {4, 22}}}, leaving = {{{-1, 2}, {38, 5}, {33, 28}, {4, 22}}};
    const double c[2][4] = {{0, 1, 0.3, 10}, {0, 0.1, 0.5, 2}};
    EXPECT_TRUE(blendsAny([&](auto& dst) { return bytes.warp(src, inside, dst, outlines[0], smooth); }));
    EXPECT_FALSE(blendsAny([&](auto& dst) { return bytes.warp(src, leaving, dst, outlines[0], smooth); }));
    EXPECT_TRUE(blendsAny([&](auto& dst) { return bytes.warp(src, wholeSource, dst, WarpForward, c, smooth); }));
    EXPECT_FALSE(blendsAny([&](auto& dst) { return bytes.warp(src, wholeSource, dst, WarpForward, c, InterLinear); }));
}

// The cosine of a quarter turn in single precision or of a short pi puts all sides beside their pixels, which are
// covered all the same.
TEST(WarpBilinear, SmoothsNoPixelsOnAnEdge) {
    for (const int direction : {WarpForward, WarpBackward})
        for (const double xy : {0.0, 1e-20}) {
            const Rect2D whole = direction == WarpForward ? Rect2D{0, 0, 400, 300} : Rect2D{0, 0, 300, 400};
            Image<uint8_t> src(whole.width, whole.height);
            src.fill([](int x, int y, int) { return 1 + (7 * x + 3 * y) % 255; });
            const auto turned = [&](double cosine, int method) {
                const double x = 400 - 200 * cosine, y = 2 - 150 * cosine;  // about the centre
                const double forward[2][4] = {{xy, cosine, -1, x}, {0, 1, cosine, y}};
                const double backward[2][4] = {{xy, cosine, 1, -y - x * cosine}, {0, -1, cosine, x - y * cosine}};
                Image<uint8_t> dst(600, 600);
                (direction == WarpForward ? bytes.forward : bytes.backward)(
                    src.data(), src.size(), src.step(), whole, dst.data(), dst.step(), {0, 0, 600, 600},
                    direction == WarpForward ? forward : backward, method, Block(1));
                return dst;
            };
            const Image<uint8_t> exact = turned(0, InterNearest);
            EXPECT_TRUE(exact.get(401 - whole.height, 2) && exact.get(400, whole.width + 1));
            for (const double cosine : {std::cos(float(M_PI / 2)), 1e-5f, -1e-5f})
                EXPECT_TRUE(sameBits(turned(cosine, InterNearest | InterSmoothEdge), exact))
                    << direction << xy << cosine;
        }
}

TEST(WarpBilinear, QuadranglesTurnedByAShortPiAreWhole) {
    Image<uint8_t> src(2000, 5), expected(5, 2000);
    for (Image<uint8_t>* image : {&src, &expected}) image->fill([](int, int, int) { return 200; });
    for (const auto& [from, to] : turnsByShortPi)
        for (const int method : methods) {
            Image<uint8_t> dst(5, 2000);
            kroiWarpBilinearQuad_8u_C1R(src.data(), src.size(), src.step(), {0, 0, 2000, 5}, verticesOf(from),
                                        dst.data(), dst.step(), {0, 0, 5, 2000}, verticesOf(to),
                                        method | InterSmoothEdge, Block(1));
            EXPECT_TRUE(sameBits(dst, expected)) << method << ", " << from[1].y;
        }
}

TEST(WarpBilinear, PixelsBesideTheSourceTakeItsEdge) {
    Image<float> src(srcSize.width, srcSize.height);
    src.fill([](int x, int, int) { return x ? 7 : -FLT_MAX; });
    const double forward[2][4] = {{0, 1, 0, -4e-4}, {0, 0, 1, 0}}, backward[2][4] = {{0, 1, 0, -4e-4}, {0, 0, 1, 0}};
    for (const int direction : {WarpForward, WarpBackward}) {
        Image<float> dst(srcSize.width, srcSize.height);
        (direction == WarpForward ? floats.forward : floats.backward)(
            src.data(), srcSize, src.step(), wholeSource, dst.data(), dst.step(), wholeSource,
            direction == WarpForward ? forward : backward, InterLinear, Block(1));
        for (int y = 0; y < srcSize.height; ++y) EXPECT_TRUE(-FLT_MAX <= dst.get(0, y) && dst.get(0, y) < -3e38);
    }
}

TEST(WarpBilinear, StaysInTheImagesWithAnyCoefficients) {
    const double values[] = {0, 0, 1, 1, -1, 0.5, 20, 1e-9, 1 + 1e-9, 1e-160, 1e15, -1e300, INFINITY, NAN};
    std::mt19937 random(1);
    int warped = 0;
    for (int turn = 0; turn < 4000; ++turn) {
        Image<uint8_t> src(1 + random() % 6, 1 + random() % 6), dst(dstSize.width, dstSize.height);
        const auto any = [&] {
            return values[random() % std::size(values)];
        };
        const double c[2][4] = {{any(), any(), any(), any()}, {any(), any(), any(), any()}};
        const int method = methods[turn % 3] | InterSmoothEdge;
        const Quad from = {{{0, 0}, {5, any()}, {5, 5}, {any(), 5}}},
                   to = {{{any(), any()}, {60, any()}, {50, 21}, {any(), 21}}};
        warped += bytes.warp(src, wholeSource, dst, turn % 2, c, method) == StatusOk;
        warped += bytes.warp(src, from, dst, to, method) == StatusOk;
        ASSERT_TRUE(dst.guardsIntact());
    }
    EXPECT_GT(warped, 500);
}

TEST(WarpBilinear, RunsCleanlyAndHidesUnderflow) {
    Image<float> src(srcSize.width, srcSize.height), dst(dstSize.width, dstSize.height);
    src.fill([](int x, int, int) { return (x + 1) * 1.1e-38; });
    const Quad from = {{{1, 2}, {38, 5}, {33, 28}, {4, 22}}},
               nearlyATriangle = {{{40, 2}, {40.1, 2}, {80, 20}, {4, 21}}};
    for (const int method : methods)
        EXPECT_TRUE(runsCleanly([&] { EXPECT_EQ(floats.warp(src, from, dst, nearlyATriangle, method), StatusOk); }));

    const double c[2][4] = {{0, 1.3, 0, 10}, {0, 0, 0.7, 2}};
    const Environment environment(_MM_MASK_MASK & ~_MM_MASK_UNDERFLOW);
    EXPECT_EQ(floats.warp(src, wholeSource, dst, WarpForward, c, InterLinear), StatusOk);
    EXPECT_EQ(_mm_getcsr() & (_MM_MASK_UNDERFLOW | _MM_EXCEPT_UNDERFLOW), 0u);
}

// ---- Sizes and statuses

TEST(WarpBilinear, BufferSizes) {
    const double half[2][4] = {{0, 0.5, 0, 0}, {0, 0, 0.5, 0}}, bent[2][4] = {{1e-3, 0.5, 0, 0}, {0, 0, 0.5, 0}};
    const auto sizeOf = [](int direction, const double c[2][4], int method, int width = 50) {
        int size = 0;
        const StatusCode status =
            kroiWarpBilinearGetBufferSize({100, 100}, {0, 0, 100, 100}, {0, 0, width, 50}, direction, c, method, &size);
        return status ? status : size;
    };
    EXPECT_EQ(sizeOf(WarpForward, half, InterCubicBC), 944);
    EXPECT_EQ(sizeOf(WarpBackward, half, InterLinear), 480);
    EXPECT_EQ(sizeOf(WarpBackward, half, InterCubic | InterSmoothEdge), 944);
    EXPECT_EQ(sizeOf(WarpBackward, bent, InterLinear), 528);
    EXPECT_EQ(sizeOf(WarpForward, bent, InterCubicBC), StatusBadInterpolation);
    EXPECT_EQ(sizeOf(2, bent, InterCubicBC), StatusBadDirection);
    EXPECT_EQ(sizeOf(WarpForward, bent, InterLinear, INT32_MAX), StatusSizeTooLarge);

    // The last row, which only rounding keeps from being covered, never counted.
    double stretched[2][4];
    int size = 0;
    kroiGetBilinearTransform({0, 0, 28, 32}, verticesOf({{{0, 0}, {277, 0}, {277, 666}, {0, 666}}}), stretched);
    EXPECT_EQ(kroiWarpBilinearGetBufferSize({28, 32}, {0, 0, 28, 32}, {0, 0, 278, 667}, WarpForward, stretched,
                                            InterLinear, &size),
              StatusOk);
    EXPECT_EQ(size, 7696);

    const double from[4][2] = {{0, 0}, {99, 0}, {99, 99}, {0, 99}}, to[4][2] = {{10, 10}, {50, 10}, {50, 50}, {10, 50}};
    EXPECT_EQ(
        kroiWarpBilinearQuadGetBufferSize({100, 100}, {0, 0, 100, 100}, from, {0, 0, 64, 64}, to, InterLinear, &size),
        StatusOk);
    EXPECT_EQ(size, 904);
}

// A part of a sliver can cover more rows than the whole.
TEST(WarpBilinear, ABufferServesEverySmallerRegion) {
    const double sliver[2][4] = {{0, -2e-28, 40.967837584700106, -1.17e-18}, {0, 1e300, 1e300, 1e-300}};
    Image<uint8_t> src(srcSize.width, srcSize.height), dst(40, 90);
    int size = 0;
    ASSERT_EQ(
        kroiWarpBilinearGetBufferSize(srcSize, wholeSource, {0, 0, 40, 90}, WarpForward, sliver, InterLinear, &size),
        StatusOk);
    EXPECT_EQ(kroiWarpBilinear_8u_C1R(src.data(), srcSize, src.step(), wholeSource, dst.data(), dst.step(),
                                      {0, 1, 40, 89}, sliver, InterLinear, Block(size)),
              StatusOk);
}

TEST(WarpBilinear, ChecksInOrder) {
    uint8_t memory[1024] = {};
    const double plain[2][4] = {{0, 1, 0, 0}, {0, 0, 1, 0}}, bent[2][4] = {{1e-3, 1, 0, 0}, {0, 0, 1, 0}};
    const double singular[2][4] = {{0, 1, 1, 0}, {0, 1, 1, 0}}, nowhere[2][4] = {{0, 1, 0, NAN}, {0, 0, 1, 0}};
    const double far[2][4] = {{1e-3, 1, 0, 500}, {0, 0, 1, 0}};
    const struct {
        const double (*c)[4];
        int x, step, method;
        uint8_t* buffer;
        StatusCode forward, backward;
    } cases[] = {{nullptr, -1, 0, 3, memory, StatusNullPointer, StatusNullPointer},
                 {plain, -1, 0, 3, nullptr, StatusBadStep, StatusBadStep},
                 {bent, -1, 0, 3, nullptr, StatusNullPointer, StatusNullPointer},
                 {plain, 0, 4, InterLinear, nullptr, StatusNullPointer, StatusNullPointer},
                 {bent, -1, 0, 3, memory, StatusBadSize, StatusBadSize},
                 {bent, 4, 0, 3, memory, StatusBadStep, StatusBadStep},
                 {singular, 4, 4, InterCubicBC, memory, StatusBadCoefficients, StatusBadInterpolation},
                 {bent, 4, 4, InterLinear, memory, WarningNoIntersection, WarningNoIntersection},
                 {plain, 3, 4, InterLinear, memory, StatusBadRect, StatusBadCoefficients},
                 {nowhere, 0, 4, InterLinear, memory, StatusBadCoefficients, StatusBadCoefficients},
                 {far, 0, 4, InterLinear, memory, WarningNoOverlap, WarningNoOverlap}};
    for (const auto& each : cases) {
        const auto call = [&](auto function) {
            return function(memory, {4, 4}, each.step, {each.x, 0, 4, 4}, memory, 4, {0, 0, 4, 4}, each.c, each.method,
                            each.buffer);
        };
        EXPECT_EQ(call(kroiWarpBilinear_8u_C1R), each.forward) << &each - cases;
        EXPECT_EQ(call(kroiWarpBilinearBack_8u_C1R), each.backward) << &each - cases;
    }

    const double square[4][2] = {{0, 0}, {3, 0}, {3, 3}, {0, 3}}, flat[4][2] = {};
    const double betweenPixels[4][2] = {{0.2, 0}, {0.7, 0}, {0.7, 3}, {0.2, 3}};
    const auto onto = [&](const double quad[4][2]) {
        return kroiWarpBilinearQuad_8u_C1R(memory, {4, 4}, 4, {0, 0, 4, 4}, square, memory, 4, {0, 0, 4, 4}, quad,
                                           InterLinear, memory);
    };
    EXPECT_EQ(onto(nullptr), StatusNullPointer);
    EXPECT_EQ(onto(flat), StatusBadQuad);
    EXPECT_EQ(onto(betweenPixels), WarningNoOverlap);
}

}  // namespace
