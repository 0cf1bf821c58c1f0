// The other ways to an affine warp, by _L functions and by quadrangles, give the pixels of the usual one.
#include <utility>

#include "frame/image.h"
#include "geometry/warp/prepared.h"
#include "support/wide.h"

using namespace test;

namespace {

// The sheared source reaches from x = 1.5 to 36.25 and from y = 2.25 to 17.25, so the destination
// has covered pixels as well as rows above and below that only the border can fill.
constexpr Size2D from = {32, 16}, to = {37, 21};
constexpr Point2D origin = {0, 0};
constexpr Affine shear = {1, 0.25, 1.5, 0, 1, 2.25};  // quadrangles give it back exactly

// Holds the reference: the constructor warps src into dst in the usual way, and expectSame repeats
// the warp by other means. The record is needed only during construction, because later
// comparisons look at pixels alone.
template <class T> struct UsualWarp {
    UsualWarp(int interpolation, int channels, int border)
        : src(from.width, from.height, channels, wholeSteps[1]), dst(to.width, to.height, channels, wholeSteps[1]) {
        const Prepared prepared({from, to, shear, interpolation, border}, q6::dataTypeOf<T>, channels);
        src.fillRandom(1);
        // The destination starts from noise rather than zeros, so that a pixel written by one warp
        // and left alone by the other shows up as a difference.
        dst.fillRandom(2);
        EXPECT_EQ(StatusOk,
                  run(warpFunction<T>(interpolation, channels), dst, prepared.spec(), Block(prepared.bufferBytes(to))));
    }

    // The image is an argument, not always dst, so that the reference can stay unchanged while
    // other warps run from the same source.
    template <class Warp> StatusCode run(Warp warp, Image<T>& image, const WarpSpec* spec, uint8_t* buffer) const {
        return warp(src.data(), src.step(), image.data(), image.step(), origin, to, spec, buffer);
    }

    template <class Warp> void expectSame(Warp warp, const WarpSpec* spec, int64_t bufferBytes) const {
        Image<T> other(dst);
        // Seed 2 is the one the reference started from; with another seed, pixels that no warp
        // touches would differ. The temporary buffer lives until the call has returned.
        EXPECT_EQ(StatusOk, run(warp, other.fillRandom(2), spec, Block(bufferBytes)));
        EXPECT_TRUE(sameBits(other, dst)) << sizeof(T) << " bytes, " << dst.channels << " channels";
    }

    Image<T> src, dst;
};

// Goes the whole way of a caller: ask for sizes, initialise the record, ask the record for its
// buffer size, warp. T follows from the function passed in, but nothing ties the interpolation to
// it, so the two must be chosen to match. A failed assertion leaves only this call, and the next
// layout is still checked.
template <class T>
void checkWide(int interpolation, int channels,
               StatusCode (*warp)(const T*, int64_t, T*, int64_t, Point2DL, Size2DL, const WarpSpec*, uint8_t*)) {
    const auto coeffs = coefficientsOf(shear);
    const int type = q6::dataTypeOf<T>;
    int64_t specBytes = 0, initBytes = 0, bufferBytes = 0;
    ASSERT_EQ(StatusOk, kroiWarpAffineGetSize_L(wide(from), wide(to), type, coeffs, interpolation, WarpForward,
                                                BorderConstant, 0, &specBytes, &initBytes));
    Block spec(specBytes);
    // The cubic initialiser stands apart because it also takes the two cubic parameters, here 0
    // and 0.5 for Catmull-Rom, and a buffer of its own to work in. The other two share one
    // signature and can be picked by a pointer.
    if (interpolation == InterCubicBC) {
        ASSERT_EQ(StatusOk, kroiWarpAffineCubicInit_L(wide(from), wide(to), type, coeffs, WarpForward, channels, 0, 0.5,
                                                      BorderConstant, borderValues, 0, spec, Block(initBytes)));
    } else {
        const auto init = interpolation == InterNearest ? kroiWarpAffineNearestInit_L : kroiWarpAffineLinearInit_L;
        ASSERT_EQ(StatusOk, init(wide(from), wide(to), type, coeffs, WarpForward, channels, BorderConstant,
                                 borderValues, 0, spec));
    }
    // The buffer size is read from the record, so this has to come after the initialisation.
    ASSERT_EQ(StatusOk, kroiWarpGetBufferSize_L(spec, wide(to), &bufferBytes));
    // run passes 32-bit points and sizes, hence the wrapper around a function that takes wide
    // ones.
    UsualWarp<T>(interpolation, channels, BorderConstant).expectSame(widened(warp), spec, bufferBytes);
}

// Pastes the layout after a name that already carries its type: kroiWarpAffineLinear becomes
// kroiWarpAffineLinear_8u below and kroiWarpAffineLinear_8u_C1R_L here. The last line has no
// semicolon, since the place of use supplies it.
#define CHECK_LAYOUTS(name, interpolation)     \
    checkWide(interpolation, 1, name##_C1R_L); \
    checkWide(interpolation, 3, name##_C3R_L); \
    checkWide(interpolation, 4, name##_C4R_L)
#define CHECK_TYPES(name, interpolation)      \
    CHECK_LAYOUTS(name##_8u, interpolation);  \
    CHECK_LAYOUTS(name##_16u, interpolation); \
    CHECK_LAYOUTS(name##_16s, interpolation); \
    CHECK_LAYOUTS(name##_32f, interpolation); \
    CHECK_LAYOUTS(name##_64f, interpolation)

}  // namespace

TEST(WarpForms, wideNearest) { CHECK_TYPES(kroiWarpAffineNearest, InterNearest); }
TEST(WarpForms, wideLinear) { CHECK_TYPES(kroiWarpAffineLinear, InterLinear); }
TEST(WarpForms, wideCubic) { CHECK_TYPES(kroiWarpAffineCubic, InterCubicBC); }

// Also where the source ends within the quadrangle. Without values the border is black.
TEST(WarpForms, quadranglesFillWithTheirBorder) {
    // Both squares have sides of 11, so the transform is a plain shift by 5. Destination centres
    // then fall on source centres, and linear interpolation has nothing to blend.
    const double leaving[4][2] = {{-2, -2}, {9, -2}, {9, 9}, {-2, 9}},
                 moved[4][2] = {{3, 3}, {14, 3}, {14, 14}, {3, 14}};
    // With a constant source, each pixel of the result is either 7 or border, whichever
    // interpolation is used.
    const auto src = Image<float>(12, 12, 3, wholeSteps[1]).fill([](int, int, int) { return 7; });
    for (const int kind : {TransformAffine, TransformPerspective})
        for (const auto& [interpolation, init] :
             {std::pair(InterNearest, &kroiWarpQuadNearestInit), std::pair(InterLinear, &kroiWarpQuadLinearInit)})
            for (const double* const border : {borderValues, (const double*)nullptr}) {
                constexpr int type = BorderInMem | BorderConstant;
                int specBytes = 0, initBytes = 0, bufferBytes = 0;
                ASSERT_EQ(StatusOk, kroiWarpQuadGetSize(src.size(), leaving, to, moved, kind, DataType32f,
                                                        interpolation, type, &specBytes, &initBytes));
                Block spec(specBytes);
                ASSERT_EQ(StatusOk, init(src.size(), leaving, to, moved, kind, DataType32f, 3, type, border, 0, spec));
                ASSERT_EQ(StatusOk, kroiWarpGetBufferSize(spec, to, &bufferBytes));
                Image<float> dst(to.width, to.height, 3, wholeSteps[1]);
                EXPECT_EQ(StatusOk,
                          warpFunction<float>(interpolation, 3, kind)(src.data(), src.step(), dst.data(), dst.step(),
                                                                      origin, to, spec, Block(bufferBytes)));
                EXPECT_TRUE(isNear(dst, 0,
                                   [&](int x, int y, int c) {
                                       // Destination pixels 3 and 4 come from -2 and -1, before
                                       // the source. Pixels 15 and 16 would come from 10 and 11,
                                       // which the source has, but the quadrangle ends at 9, so
                                       // they get the border too.
                                       const bool isCovered = std::min(x, y) >= 5 && std::max(x, y) <= 14;
                                       return isCovered ? 7 : border ? border[c] : 0;
                                   }))
                    << kind << ", " << interpolation;
            }
}

// A quadrangle around the whole source cuts nothing off.
TEST(WarpForms, quadrangles) {
    // The second quadrangle is the first one under shear: (-16, -16) goes to x = -16 - 4 + 1.5 =
    // -18.5 and y = -16 + 2.25 = -13.75. The side of 64 is a power of two, so dividing by it
    // brings 1 and 0.25 back without rounding.
    const double around[4][2] = {{-16, -16}, {48, -16}, {48, 48}, {-16, 48}};
    const double sheared[4][2] = {{-18.5, -13.75}, {45.5, -13.75}, {61.5, 50.25}, {-2.5, 50.25}};
    for (const auto& [interpolation, init] :
         {std::pair(InterNearest, &kroiWarpQuadNearestInit), std::pair(InterLinear, &kroiWarpQuadLinearInit)}) {
        int specBytes = 0, initBytes = 0, bufferBytes = 0;
        ASSERT_EQ(StatusOk, kroiWarpQuadGetSize(from, around, to, sheared, TransformAffine, DataType8u, interpolation,
                                                BorderUntouched, &specBytes, &initBytes));
        Block spec(specBytes);
        // No border values are given, as BorderUntouched has no use for them.
        ASSERT_EQ(StatusOk,
                  init(from, around, to, sheared, TransformAffine, DataType8u, 3, BorderUntouched, nullptr, 0, spec));
        ASSERT_EQ(StatusOk, kroiWarpGetBufferSize(spec, to, &bufferBytes));
        UsualWarp<uint8_t>(interpolation, 3, BorderUntouched)
            .expectSame(warpFunction<uint8_t>(interpolation, 3), spec, bufferBytes);
    }
}
