// Rows that advance together, from copies of what they read: where rows lie a power of two apart. With gaps between the
// source's rows, each row goes alone, so both ways must agree.
#include <kro/bilinear_warp.h>
#include <kro/remap.h>

#include "geometry/warp/prepared.h"
#include "support/image.h"

using namespace test;

// Runs each warp and remap function twice, once on a source whose 4096-byte float rows lie back to
// back and once on a source with another row step, and compares the two outputs bit for bit. The
// shared helper owns the images and both runs, while each test passes in a callable that closes
// over its prepared spec, coefficients or maps. Two further tests check values directly instead:
// one for a source only three pixels wide, one for positions a whole pixel outside the source
// rectangle.
constexpr Size2D srcSize = {1024, 300}, dstSize = {330, 530};
constexpr Rect2D all = {0, 0, 1024, 300};

// call(src, dst) must write the same whatever the source's placement is.
template <class Call> void expectSameWithGaps(const char* name, Call call, bool isTame = true, int channels = 1) {
    SCOPED_TRACE(name);
    Image<float> src(srcSize.width, srcSize.height, channels, gapless);
    Image<float> apart(srcSize.width, srcSize.height, channels, wholeSteps[1]);
    // Neighbouring pixels, rows and channels get different values, so a sample taken from the
    // wrong place tends to show. For example x = 100, y = 20, c = 0 gives 2000 % 1009 - 70 = 921.
    src.fill([](int x, int y, int c) { return float(x * y % 1009 - 3.5 * y + c); });
    apart = src;
    Image<float> together(dstSize.width, dstSize.height, channels, wholeSteps[1]), alone = together;
    // Both outputs start out equal, so pixels that a call leaves unwritten still match, while one
    // written in only one of the two runs can differ.
    for (Image<float>* dst : {&together, &alone}) dst->fill([](int x, int, int) { return x; });
    const auto run = [&] {
        EXPECT_EQ(call(src, together), StatusOk);
    };
    if (isTame) EXPECT_TRUE(runsCleanly(run));
    else run();
    // The same callable runs again, so whatever it captures, such as a spec, has to serve both row
    // steps; the step is passed only with the call.
    EXPECT_EQ(call(apart, alone), StatusOk);
    EXPECT_TRUE(sameBits(together, alone));
}

TEST(Blocks, AffineAndPerspectiveWarpsAgreeWithSingleRows) {
    const Affine turn = rotation(-95, 1.01, 320, 15);
    // The last row makes the divisor vary slightly: it is 1 at the origin and 1 + 0.01023 +
    // 0.00598 = 1.01621 at (1023, 299). The mapping therefore stays close to the affine one
    // without being affine.
    const double perspective[3][3] = {{turn.c00, turn.c01, turn.c02}, {turn.c10, turn.c11, turn.c12}, {1e-5, 2e-5, 1}};
    const struct {
        int interpolation;
        WarpFunction<float> affine, projective;
    } functions[] = {{InterNearest, kroiWarpAffineNearest_32f_C1R, kroiWarpPerspectiveNearest_32f_C1R},
                     {InterLinear, kroiWarpAffineLinear_32f_C1R, kroiWarpPerspectiveLinear_32f_C1R},
                     {InterCubicBC, kroiWarpAffineCubic_32f_C1R, kroiWarpPerspectiveCubic_32f_C1R}};
    for (const auto& [interpolation, affine, projective] : functions) {
        for (const int border : {BorderConstant, BorderReplicate}) {
            const Prepared prepared({srcSize, dstSize, turn, interpolation, border}, DataType32f, 1);
            // The init capture copies the function pointer because a structured binding cannot be
            // captured by a lambda before C++20. The temporary work buffer lives until the end of
            // the full expression, thus through the whole warp.
            expectSameWithGaps("affine", [&, warp = affine](const Image<float>& src, Image<float>& dst) {
                return warp(src.data(), src.step(), dst.data(), dst.step(), {0, 0}, dstSize, prepared.spec(),
                            Block(prepared.bufferBytes(dstSize)));
            });
            int specBytes = 0, initBytes = 0, bufferBytes = 0;
            // The order matters: these sizes allocate the spec and the init buffer, the init fills
            // the spec, and only then can the spec be asked for the work buffer's size.
            kroiWarpPerspectiveGetSize(srcSize, all, dstSize, DataType32f, perspective, interpolation, WarpForward,
                                       border, &specBytes, &initBytes);
            Block block(specBytes), initBuffer(initBytes);
            WarpSpec* const spec = block;
            // The cubic init has its own signature, with two more numbers and the init buffer, so
            // it cannot share the function pointer that the other two use.
            if (interpolation == InterCubicBC) {
                kroiWarpPerspectiveCubicInit(srcSize, all, dstSize, DataType32f, perspective, WarpForward, 1, 0, 0.5,
                                             border, borderValues, 0, spec, initBuffer);
            } else {
                const auto init =
                    interpolation == InterNearest ? kroiWarpPerspectiveNearestInit : kroiWarpPerspectiveLinearInit;
                init(srcSize, all, dstSize, DataType32f, perspective, WarpForward, 1, border, borderValues, 0, spec);
            }
            kroiWarpGetBufferSize(spec, dstSize, &bufferBytes);
            expectSameWithGaps("perspective", [&, warp = projective](const Image<float>& src, Image<float>& dst) {
                return warp(src.data(), src.step(), dst.data(), dst.step(), {0, 0}, dstSize, spec, Block(bufferBytes));
            });
        }
    }
}

// Their taps repeat the source's edge, and need all of it.
TEST(Blocks, NarrowSourcesAreNotCopied) {
    constexpr Size2D size = {3, 300}, turned = {330, 29};
    // A quarter turn: source x runs up the output and source y runs along it. Output (329, 14)
    // reads x = (28 - 14) / 14 = 1 and y = 329 * 299 / 329 = 299, so one output row passes through
    // all the source's rows.
    const double whole[4][2] = {{0, 0}, {2, 0}, {2, 299}, {0, 299}}, to[4][2] = {{0, 28}, {0, 0}, {329, 0}, {329, 28}};
    int specBytes = 0, initBytes = 0, bufferBytes = 0;
    kroiWarpQuadGetSize(size, whole, turned, to, TransformAffine, DataType64f, InterCubicBC, BorderUntouched,
                        &specBytes, &initBytes);
    Block block(specBytes), initBuffer(initBytes);
    WarpSpec* const spec = block;
    kroiWarpQuadCubicInit(size, whole, turned, to, TransformAffine, DataType64f, 1, 0, 0.5, BorderUntouched, nullptr, 0,
                          spec, initBuffer);
    kroiWarpGetBufferSize(spec, turned, &bufferBytes);
    // The image is 1024 doubles wide, which puts its rows 8192 bytes apart, yet the spec is told
    // of three columns only. Narrowness and a power-of-two step thus occur together.
    Image<double> src(8192 / sizeof(double), size.height, 1, gapless), dst(turned.width, turned.height, 1, gapless);
    src.fill([](int, int, int) { return 7; });
    // Pixels that BorderUntouched leaves alone already hold the expected value, so the loop below
    // can check the whole output without knowing where the quadrangle ends.
    dst.fill([](int, int, int) { return 7; });
    EXPECT_EQ(kroiWarpAffineCubic_64f_C1R(src.data(), src.step(), dst.data(), dst.step(), {0, 0}, turned, spec,
                                          Block(bufferBytes)),
              StatusOk);
    // Weights that sum to one give 7 back from a constant source, apart from rounding, hence the
    // small tolerance.
    for (int y = 0; y < turned.height; ++y)
        for (int x = 0; x < turned.width; ++x) ASSERT_NEAR(dst.get(x, y), 7, 1e-9) << x << ", " << y;
}

TEST(Blocks, BilinearWarpsAgreeWithSingleRows) {
    const Rect2D dstRoi = {0, 0, dstSize.width, dstSize.height};
    const double whole[4][2] = {{0, 0}, {511, 0}, {511, 299}, {0, 299}};
    const double turned[4][2] = {{310, 5}, {325, 515}, {12, 520}, {9, 3}};  // no two sides are parallel
    // An upright rectangle, so the mapping is a plain quarter turn with a slight scale. Output
    // (160, 260) comes from x = 255 * 511 / 510 = 255.5 and y = 150 * 299 / 300 = 149.5.
    const double even[4][2] = {{310, 5}, {310, 515}, {10, 515}, {10, 5}};
    for (const auto& to : {turned, even})
        for (const int interpolation : {InterNearest, InterLinear, InterCubic}) {
            int bufferBytes = 0;
            kroiWarpBilinearQuadGetBufferSize(srcSize, all, whole, dstRoi, to, interpolation, &bufferBytes);
            expectSameWithGaps("quadrangle", [&](const Image<float>& src, Image<float>& dst) {
                return kroiWarpBilinearQuad_32f_C1R(src.data(), srcSize, src.step(), all, whole, dst.data(), dst.step(),
                                                    dstRoi, to, interpolation, Block(bufferBytes));
            });
        }
    // Zero drops the x * y term and leaves an affine mapping. With 1e-5 the term grows to 329 *
    // 529 * 1e-5, about 1.74 pixels, at the far corner.
    for (const double xy : {0.0, 1e-5}) {
        const double backward[2][4] = {{xy, 0.02, 0.98, 3}, {xy, -0.9, 0.01, 296}};
        expectSameWithGaps("backward", [&](const Image<float>& src, Image<float>& dst) {
            return kroiWarpBilinearBack_32f_C1R(src.data(), srcSize, src.step(), all, dst.data(), dst.step(), dstRoi,
                                                backward, InterLinear, Block(1 << 14));
        });
    }
}

// Wild maps have some positions far from their neighbours', outside, or nowhere.
TEST(Blocks, RemapAgreesWithSingleRows) {
    for (const bool isTame : {true, false}) {
        Image<float> xMap(dstSize.width, dstSize.height), yMap(dstSize.width, dstSize.height);
        // Picks scattered pixels by their product, and none when the maps are tame. With period
        // 977, x = 8 and y = 123 match, as 984 % 977 = 7.
        const auto isAt = [=](int x, int y, int period) {
            return !isTame && x * y % period == 7;
        };
        // NAN is tested first and wins where both periods match, as at x = 1, y = 7. At x = 8, y =
        // 123 the map holds 400 instead of about 118.7, which is inside the source but far from
        // the neighbours.
        xMap.fill([&](int x, int y, int) { return isAt(x, y, 4001) ? NAN : isAt(x, y, 977) ? 400 : y * 0.97 - 0.6; });
        // Source y follows output x, so an output row crosses source rows. Even the tame map
        // leaves the source at both ends: it starts at -0.7 and reaches about 304, past the last
        // row, 299.
        yMap.fill([&](int x, int y, int) { return isAt(x, y, 3001) ? 1e30 : x * 0.91 + y * 0.01 - 0.7; });
        for (const int method : {InterNearest, InterLinear, InterCubic, InterCubicBC, InterLanczos}) {
            // The flag is combined with the method by a bitwise or; the cast gives both list
            // elements the type int, which the braced list needs.
            for (const int edge : {0, int(InterSmoothEdge)}) {
                for (const auto& [channels, function] : {std::pair(1, &kroiRemap_32f_C1R), {4, &kroiRemap_32f_C4R}}) {
                    const auto remap = [&, function = function](const Image<float>& src, Image<float>& dst) {
                        return function(src.data(), srcSize, src.step(), all, xMap.data(), xMap.step(), yMap.data(),
                                        yMap.step(), dst.data(), dst.step(), dstSize, method | edge);
                    };
                    // Wild maps skip runsCleanly, but the status and the equality of both outputs
                    // are still checked.
                    expectSameWithGaps("remap", remap, isTame, channels);
                }
            }
        }
    }
}

// The edge that fades lies beside all positions of a block.
TEST(Blocks, EdgesFadeUpToAWholePixelOutside) {
    Image<float> src(srcSize.width, srcSize.height, 1, gapless), xMap(330, 3), yMap(330, 3), dst(330, 3);
    src.fillRandom(1);
    // Stays between 0 and 296.1, within the rectangle's rows, so only the left and right edges
    // matter.
    yMap.fill([](int x, int, int) { return x * 0.9; });
    dst.fill([](int, int, int) { return 5; });
    // The rectangle below covers columns 500 to 600, so these positions lie exactly one pixel
    // outside on either side, where the fade has reached zero.
    for (const int x : {499, 601}) {
        xMap.fill([=](int, int, int) { return x; });
        EXPECT_TRUE(runsCleanly([&] {
            kroiRemap_32f_C1R(src.data(), srcSize, src.step(), {500, 0, 101, 300}, xMap.data(), xMap.step(),
                              yMap.data(), yMap.step(), dst.data(), dst.step(), dst.size(),
                              InterLinear | InterSmoothEdge);
        }));
    }
    // Both runs write to the same output, which must still hold the 5 it was filled with, within
    // the tolerance.
    for (int x = 0; x < dst.width; ++x) EXPECT_NEAR(dst.get(x, 2), 5, 1e-3);
}
