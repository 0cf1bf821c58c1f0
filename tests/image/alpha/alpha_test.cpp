/*
 * Runs the alpha composition, premultiplication and colour key functions on random images and
 * compares the results bit by bit with a reference that works out one sample at a time. The check
 * templates share a pattern: Images supplies two sources, a destination and a copy of it, the copy
 * is filled with the expected samples, and then the library is called. In-place forms store their
 * result in the second source, so their expectations have to be ready before the call, and the
 * out-of-place form has to run first. Further tests pin known results, overlapping buffers and the
 * order of argument checks.
 */
#include <array>

#include "image/alpha/alpha_reference.h"
#include "support/memory.h"

using namespace test;
using reference::Place;
using reference::Rules;

namespace {

// Calls check(type, width, height, placement). The ways of rounding differ rarely, so there are also many samples in
// tails, and many in whole blocks.
template <class Check> void forAllShapes(Check check) {
    // The composition types run from 0 to 11; the argument test below uses 12 and -1 as bad ones.
    // A failed ASSERT inside check leaves just that lambda, so the remaining shapes still run, and
    // the trace tells which type a failure belongs to.
    for (int type = 0; type < 12; ++type) {
        SCOPED_TRACE(type);
        for (const int width : widths) check(AlphaType(type), width, 2, placements[width % 3]);
        // 7 by 1000 gives 7000 pixels for each type and 32 by 200 another 6400, so that rare
        // differences in rounding have a chance to turn up.
        check(AlphaType(type), 7, 1000, odd);
        check(AlphaType(type), 32, 200, gapless);
        // The object lives until the end of the loop body, so it has to stay below the other
        // checks to cover the last one alone. The expected values are worked out inside that
        // check, hence under the same rounding mode.
        const CallersRounding upwards(_MM_ROUND_UP);
        check(AlphaType(type), 21, 3, odd);
    }
}

// The width is added to the seed, so images of different widths start from different seeds: base
// 1000 and width 7 give 1007.
template <class T> Image<T> randomImage(int width, int height, int channels, Placement placement, unsigned seed) {
    Image<T> image(width, height, channels, placement);
    return image.fillRandom(seed + width);
}

// The images of a call. `expected` begins as the destination does.
template <class T> struct Images {
    // The first source is laid out as odd whatever placement is asked for, so the sources can
    // differ in layout within one call. The three base seeds keep the contents apart.
    Images(int width, int height, int channels, Placement placement)
        : first(randomImage<T>(width, height, channels, odd, 1000)),
          second(randomImage<T>(width, height, channels, placement, 2000)),
          dst(randomImage<T>(width, height, channels, placement, 3000)),
          expected(dst) {}
    // Members are initialised in the order of this declaration. As expected is copied from dst, it
    // has to stand after it.
    Image<T> first, second, dst, expected;
};

// The planes of AP4 are the quarters of one image, one above the other.
template <class T> std::array<T*, 4> planesOf(Image<T>& image) {
    // The height has to be a multiple of 4. With 8 rows the planes begin at rows 0, 2, 4 and 6.
    // The step counts bytes, hence the cast to char*, and it holds for all four planes. The
    // pointers are good as long as the image lives.
    std::array<T*, 4> planes;
    for (int p = 0; p < 4; ++p) planes[p] = (T*)((char*)image.data() + p * image.height / 4 * image.step());
    return planes;
}

// Checks four-channel pixels whose alpha is the last channel, out of place and then in place. The
// reference is told which of the two it is, so each form gets its own expectation.
template <class T> void checkPixels(auto compose, auto composeInPlace) {
    forAllShapes([&](AlphaType type, int width, int height, Placement placement) {
        Images<T> all(width, height, 4, placement);
        Image<T>&a = all.first, &b = all.second;
        const auto expect = [&](bool isInPlace) {
            // Alpha depends on the two alphas alone, while a colour needs both colours and both
            // alphas. The samples come from a and b as they are at this moment, so the result is
            // right only while b still holds the source.
            return all.expected.fill([&](int x, int y, int c) {
                const Place at = {Place::pixels, x, width, isInPlace};
                const T a1 = a.get(x, y, 3), a2 = b.get(x, y, 3);
                if (c == 3) return Rules<T>::alpha(type, at, a1, a2);
                return Rules<T>::colour(type, at, a.get(x, y, c), a1, b.get(x, y, c), a2);
            });
        };
        ASSERT_EQ(compose(a.data(), a.step(), b.data(), b.step(), all.dst.data(), all.dst.step(), a.size(), type), 0);
        ASSERT_TRUE(sameBits(all.dst, expect(false)));
        // This has to come before the in-place call, which overwrites b.
        expect(true);
        ASSERT_EQ(composeInPlace(a.data(), a.step(), b.data(), b.step(), a.size(), type), StatusOk);
        ASSERT_TRUE(sameBits(b, all.expected));
    });
}

// Checks images that hold nothing but alpha, for which there is just the out-of-place form.
template <class T> void checkAlphas(auto compose) {
    forAllShapes([&](AlphaType type, int width, int height, Placement placement) {
        Images<T> all(width, height, 1, placement);
        Image<T>&a = all.first, &b = all.second;
        // type % 6 + 6 leaves 6 to 11 as they are and moves 0 to 5 onto them, so types 2 and 8
        // both expect the result of 8. For lone alphas the two halves of the list mean the same.
        all.expected.fill([&](int x, int y, int) { return Rules<T>::alone(type % 6 + 6, a.get(x, y), b.get(x, y)); });
        ASSERT_EQ(compose(a.data(), a.step(), b.data(), b.step(), all.dst.data(), all.dst.step(), a.size(), type), 0);
        ASSERT_TRUE(sameBits(all.dst, all.expected));
    });
}

// Checks planar images as one image of four times the height, so a single comparison covers the
// three colour planes and the alpha plane. Both forms share one expectation, which is worked out
// before either call.
template <class T> void checkPlanes(auto compose, auto composeInPlace) {
    forAllShapes([&](AlphaType type, int width, int height, Placement placement) {
        Images<T> all(width, 4 * height, 1, placement);
        Image<T>&a = all.first, &b = all.second;
        all.expected.fill([&](int x, int y, int) {
            // Finds the alpha of the same pixel in the last quarter. With a height of 2, row 3 is
            // the second row of the second plane, and its alpha is in row 3 % 2 + 6 = 7.
            const T a1 = a.get(x, y % height + 3 * height), a2 = b.get(x, y % height + 3 * height);
            if (y >= 3 * height) return Rules<T>::alone(type % 6 + 6, a1, a2);
            return Rules<T>::colour(type, {Place::planes, x, width}, a.get(x, y), a1, b.get(x, y), a2);
        });
        const auto first = planesOf(a), second = planesOf(b), dst = planesOf(all.dst);
        compose(first.data(), a.step(), second.data(), b.step(), dst.data(), all.dst.step(), {width, height}, type);
        ASSERT_TRUE(sameBits(all.dst, all.expected));
        composeInPlace(first.data(), a.step(), second.data(), b.step(), {width, height}, type);
        ASSERT_TRUE(sameBits(b, all.expected));
    });
}

// Checks the forms that take one alpha for a whole image. Of the channels in memory the first
// `colours` are composed and the others stay; isPlanar stacks four planes in one image, with one
// channel each.
template <class T, int channels = 1, int colours = channels, bool isPlanar = false>
void checkConstant(auto compose, auto composeInPlace) {
    forAllShapes([&](AlphaType type, int width, int height, Placement placement) {
        Images<T> all(width, isPlanar ? 4 * height : height, channels, placement);
        Image<T>&a = all.first, &b = all.second;
        // The constants are samples of row 1, so each shape needs two rows or more. They are
        // copies, so a2 keeps its value when the in-place call overwrites b.
        const T a1 = a.get(0, 1), a2 = b.get(0, 1);
        // `old` is the image the call will write to, taken before the call. It supplies the
        // samples that have to survive: the fourth channel when colours is less than channels, and
        // the last quarter of a planar image. In other layouts y never reaches 3 * height.
        const auto expectIn = [&](const Image<T>& old) {
            return all.expected.fill([&](int x, int y, int c) {
                if (c >= colours || y >= 3 * height) return old.get(x, y, c);
                const auto form = colours < channels ? Place::constantPixels : Place::constantRun;
                // The place is counted in samples and not in pixels: with 3 channels and a width
                // of 7, channel 1 of pixel 2 is sample 7 of 21.
                return Rules<T>::colour(type, {form, x * channels + c, width * channels}, a.get(x, y, c), a1,
                                        b.get(x, y, c), a2);
            });
        };
        auto planes = std::array{planesOf(a), planesOf(b), planesOf(all.dst)};
        // Planar functions take a table of plane pointers, the others a single pointer, which is
        // that of plane 0, the start of the image. The branch must be `if constexpr`, as the two
        // return types differ.
        const auto image = [&](int i) {
            if constexpr (isPlanar) return planes[i].data();
            else return planes[i][0];
        };
        expectIn(all.dst);
        compose(image(0), a.step(), a1, image(1), b.step(), a2, image(2), all.dst.step(), {width, height}, type);
        ASSERT_TRUE(sameBits(all.dst, all.expected));
        // Now b is both a source and the destination, so its untouched samples are expected to
        // keep the values of b and not those of dst.
        expectIn(b);
        composeInPlace(image(0), a.step(), a1, image(1), b.step(), a2, {width, height}, type);
        ASSERT_TRUE(sameBits(b, all.expected));
    });
}

// Expands to two arguments, the out-of-place and the in-place function: BOTH(kroiAlphaComp_8u_AC4)
// gives kroiAlphaComp_8u_AC4R, kroiAlphaComp_8u_AC4IR.
#define BOTH(name) name##R, name##IR
// The pasting with ## happens before BOTH is expanded, so BOTH receives the finished name with the
// type in it.
#define TEST_COMMON_FORMS(type, T)                          \
    TEST(AlphaComp, Of##type) {                             \
        checkPixels<T>(BOTH(kroiAlphaComp_##type##_AC4));   \
        checkAlphas<T>(kroiAlphaComp_##type##_AC1R);        \
        checkConstant<T>(BOTH(kroiAlphaCompC_##type##_C1)); \
    }
#define TEST_MORE_LAYOUTS(type, T)                                       \
    TEST(AlphaComp, LayoutsOf##type) {                                   \
        checkPlanes<T>(BOTH(kroiAlphaComp_##type##_AP4));                \
        checkConstant<T, 3>(BOTH(kroiAlphaCompC_##type##_C3));           \
        checkConstant<T, 4>(BOTH(kroiAlphaCompC_##type##_C4));           \
        checkConstant<T, 4, 3>(BOTH(kroiAlphaCompC_##type##_AC4));       \
        checkConstant<T, 1, 1, true>(BOTH(kroiAlphaCompC_##type##_AP4)); \
    }
// Six sample types have the common forms, but just 8u and 16u are run through the planar and the
// other constant layouts.
TEST_COMMON_FORMS(8u, uint8_t)
TEST_COMMON_FORMS(16u, uint16_t)
TEST_COMMON_FORMS(16s, int16_t)
TEST_COMMON_FORMS(32s, int32_t)
TEST_COMMON_FORMS(32u, uint32_t)
TEST_COMMON_FORMS(32f, float)
TEST_MORE_LAYOUTS(8u, uint8_t)
TEST_MORE_LAYOUTS(16u, uint16_t)

TEST(AlphaComp, KnownResultsDependOnThePlace) {
    // Composes a row of five equal pixels in place and returns the last two. Equal inputs may
    // still give different outputs there, because the way of rounding depends on the position in
    // the row. With one row, steps of 0 will do.
    const auto row = []<class T>(auto compose, T c1, T a1, T c2, T a2, AlphaType type) {
        std::vector<T> first(5, c1), second(5, c2);
        compose(first.data(), 0, a1, second.data(), 0, a2, {5, 1}, type);
        return std::vector<int>(second.begin() + 3, second.end());
    };
    using Two = std::vector<int>;
    // 251 * 62 / 255 + 52 * 178 * 193 / 65025 is about 88.5001, so the smallest rounding error
    // decides between 89 and 88.
    EXPECT_EQ(row.operator()<uint8_t>(kroiAlphaCompC_8u_C1IR, 251, 62, 52, 178, AlphaOver), Two({89, 88}));
    // 61 * 13 * 41 = 32513 lies just above half of 65025, which is 32512.5.
    EXPECT_EQ(row.operator()<uint8_t>(kroiAlphaCompC_8u_C1IR, 61, 13, 0, 41, AlphaIn), Two({0, 1}));
    // 2 * 32768 * 32767 / 65535 lies just below 32767.5, so one position rounds up and the other
    // down.
    EXPECT_EQ(row.operator()<uint16_t>(kroiAlphaCompC_16u_C1IR, 65535, 32768, 65535, 32768, AlphaXor),
              Two({32768, 32767}));
    // With a first alpha of 0 the sum is 10 + 4294967295, which wraps to 9 instead of saturating.
    EXPECT_EQ(row.operator()<uint32_t>(kroiAlphaCompC_32u_C1IR, 10, 0, UINT32_MAX, 0, AlphaOverPremul), Two({9, 9}));

    // The exact result is about 19818.501. Pixel 7 gives 19818, while pixel 8, the last of nine,
    // gives 19819.
    Image<int16_t> first(9, 1, 4), second(9, 1, 4);
    first.fill([](int, int, int c) { return c < 3 ? 27260 : 20387; });
    second.fill([](int, int, int c) { return c < 3 ? 32016 : 22349; });
    kroiAlphaComp_16s_AC4IR(first.data(), 0, second.data(), 0, {9, 1}, AlphaAtop);
    EXPECT_EQ(Two({second.get(7, 0), second.get(8, 0)}), Two({19818, 19819}));
}

TEST(AlphaComp, OverAnOpaqueBackground) {
    Images<uint8_t> all(67, 300, 4, odd);
    Image<uint8_t>&a = all.first, &b = all.second, &dst = all.dst;
    // Rows 67 to 299 become opaque throughout. Rows 0 to 66 keep one random alpha each, at x = y,
    // so a shortcut for opaque backgrounds has to notice a single other pixel wherever it stands.
    b.fill([&](int x, int y, int c) { return c == 3 && x != y ? 255 : b.get(x, y, c); });
    all.expected.fill([&](int x, int y, int c) {
        // The resulting alpha is worked out as a colour of 255 in both images: with alphas of 100
        // and 255 it is 100 + 155 = 255.
        const uint8_t c1 = c < 3 ? a.get(x, y, c) : 255, c2 = c < 3 ? b.get(x, y, c) : 255;
        return Rules<uint8_t>::colour(AlphaOver, {}, c1, a.get(x, y, 3), c2, b.get(x, y, 3));
    });
    kroiAlphaComp_8u_AC4R(a.data(), a.step(), b.data(), b.step(), dst.data(), dst.step(), a.size(), AlphaOver);
    EXPECT_TRUE(sameBits(dst, all.expected));

    // The first call wrote to dst, so b still has its samples. Here the alphas are the constants
    // 77 and 255, and all four channels are composed as colours.
    all.expected.fill([&](int x, int y, int c) {
        return Rules<uint8_t>::colour(AlphaOver, {}, a.get(x, y, c), 77, b.get(x, y, c), 255);
    });
    kroiAlphaCompC_8u_C4IR(a.data(), a.step(), 77, b.data(), b.step(), 255, a.size(), AlphaOver);
    EXPECT_TRUE(sameBits(b, all.expected));
}

// The destination is the second source one pixel further, so every sum goes into the next.
TEST(AlphaComp, OverlappingFloatsGoPixelByPixel) {
    const std::vector<float> ones(40, 1);
    // Each buffer is one pixel longer than the row and starts as zeros, so element k ends as k.
    // Reading several pixels before writing any would pick up zeros and make the last sum too
    // small.
    std::vector<float> alphas(41), constant(41), pixels(44);
    kroiAlphaComp_32f_AC1R(ones.data(), 0, alphas.data(), 0, &alphas[1], 0, {40, 1}, AlphaPlus);
    kroiAlphaCompC_32f_C1R(ones.data(), 0, 1, constant.data(), 0, 1, &constant[1], 0, {40, 1}, AlphaPlus);
    kroiAlphaComp_32f_AC4R(ones.data(), 0, pixels.data(), 0, &pixels[4], 0, {10, 1}, AlphaPlusPremul);
    EXPECT_EQ(alphas.back(), 40);
    EXPECT_EQ(constant.back(), 40);
    EXPECT_EQ(pixels.back(), 10);
}

// Most calls break several rules at once, and the status shows which is looked at first: pointers,
// then the size, then the type.
TEST(AlphaComp, ChecksArgumentsInOrder) {
    uint8_t p[16] = {};
    uint8_t *const planes[] = {p, p, p, p}, *const three[] = {p, p, p, nullptr};
    const auto bad = AlphaType(12);
    EXPECT_EQ(kroiAlphaComp_8u_AC4R(p, 4, nullptr, 4, p, 4, {0, 1}, bad), StatusNullPointer);
    EXPECT_EQ(kroiAlphaComp_8u_AC1R(p, 4, p, 4, p, 4, {0, 1}, bad), StatusBadSize);
    EXPECT_EQ(kroiAlphaComp_8u_AC4IR(p, 4, p, 4, {1, 1}, bad), StatusBadAlphaType);
    // A null in the last entry of the plane table counts as a null pointer as well.
    EXPECT_EQ(kroiAlphaComp_8u_AP4IR(planes, 4, three, 4, {0, 1}, bad), StatusNullPointer);
    EXPECT_EQ(kroiAlphaComp_8u_AP4IR(planes, 4, planes, 4, {1, 1}, AlphaType(-1)), StatusBadAlphaType);
    // The fourth source plane must not be null even though the alpha is given as a constant.
    EXPECT_EQ(kroiAlphaCompC_8u_AP4IR(three, 4, 1, planes, 4, 1, {1, 1}, AlphaIn), StatusNullPointer);
    // Steps may be negative or 0: the rows are read from p + 8 and p + 4, the second source stays
    // at p, and the results go to p + 4 and then to p.
    EXPECT_EQ(kroiAlphaCompC_8u_C1R(p + 8, -4, 1, p, 0, 1, p + 4, -4, {4, 2}, AlphaIn), StatusOk);
    EXPECT_EQ(kroiAlphaPremulC_8u_AP4R(three, 4, 1, planes, 4, {0, 1}), StatusNullPointer);
    EXPECT_EQ(kroiAlphaPremul_8u_AC4IR(p, 4, {1, 0}), StatusBadSize);
    EXPECT_EQ(kroiCompColorKey_8u_C3R(p, 0, p, 4, p, 4, {0, 1}, nullptr), StatusNullPointer);
    // For colour keys the size comes before the steps, and a step of 0 is an error even with a
    // single row.
    EXPECT_EQ(kroiCompColorKey_8u_C1R(p, 0, p, 4, p, 4, {0, 1}, 0), StatusBadSize);
    EXPECT_EQ(kroiCompColorKey_8u_C1R(p, 4, p, 4, p, 0, {1, 1}, 0), StatusBadStep);
    // Composition around a key refuses the premultiplied types, here with steps of 0 in all three
    // images.
    EXPECT_EQ(kroiAlphaCompColorKey_8u_AC4R(p, 0, 1, p, 0, 1, p, 0, {1, 1}, p, AlphaOverPremul), StatusBadAlphaType);
}

TEST(AlphaComp, RunsCleanly) {
    Images<float> all(7, 2, 4, odd);
    Image<float>&a = all.first, &b = all.second;
    EXPECT_TRUE(runsCleanly([&] {
        kroiAlphaComp_32f_AC4IR(a.data(), a.step(), b.data(), b.step(), {3, 2}, AlphaXor);
    }));
}

// ---- Premultiplication

// `call` gets the images and the constant; `form` says where the alpha is.
enum class Alpha { none, channel, plane };
// The expectation is worked out once, then `call` has to run the out-of-place form and after it
// the in-place form on src. Both results have to match. Planar images get 8 rows, two for each
// plane.
template <class T> void checkPremultiplied(int channels, Alpha form, bool isConstant, auto call) {
    constexpr int64_t opaque = std::numeric_limits<T>::max();
    for (const int width : widths) {
        Images<T> all(width, form == Alpha::plane ? 8 : 2, channels, placements[width % 3]);
        Image<T>& src = all.second;
        const T constant = all.first.get(0, 0);
        // With a constant, the alpha channel or plane is set to that constant; without one it
        // keeps its own value. With Alpha::none a fourth channel is multiplied like the others.
        // The product needs 64 bits, as 65535 * 65535 is too large for int. For 8u, 200 with an
        // alpha of 128 gives 25600 / 255, about 100.4, hence 100.
        all.expected.fill([&](int x, int y, int c) {
            const T alpha = isConstant ? constant : form == Alpha::plane ? src.get(x, 6 + y % 2) : src.get(x, y, 3);
            const bool isAlpha = form == Alpha::plane ? y >= 6 : form == Alpha::channel && c == 3;
            return isAlpha ? alpha : reference::nearest(int64_t(src.get(x, y, c)) * alpha, opaque);
        });
        call(src, all.dst, constant, Size2D{width, 2});
        ASSERT_TRUE(sameBits(all.dst, all.expected));
        ASSERT_TRUE(sameBits(src, all.expected));
    }
}

// Adapts a pair of functions to checkPremultiplied. The constant follows the source out of place
// but is the first argument in place.
template <class T> void checkPremultiplyConstant(int channels, Alpha form, auto premultiply, auto inPlace) {
    checkPremultiplied<T>(channels, form, true, [&](Image<T>& src, Image<T>& dst, T alpha, Size2D size) {
        premultiply(src.data(), src.step(), alpha, dst.data(), dst.step(), size);
        inPlace(alpha, src.data(), src.step(), size);
    });
}

// The planar forms need their own lambdas because they take tables of planes. The array that
// planesOf returns lives until the end of the full expression, so its data() holds during the
// call.
#define TEST_PREMULTIPLICATION(type, T)                                                                              \
    TEST(AlphaPremul, Of##type) {                                                                                    \
        checkPremultiplied<T>(4, Alpha::channel, false, [](auto& src, auto& dst, T, Size2D size) {                   \
            kroiAlphaPremul_##type##_AC4R(src.data(), src.step(), dst.data(), dst.step(), size);                     \
            kroiAlphaPremul_##type##_AC4IR(src.data(), src.step(), size);                                            \
        });                                                                                                          \
        checkPremultiplied<T>(1, Alpha::plane, false, [](auto& src, auto& dst, T, Size2D size) {                     \
            kroiAlphaPremul_##type##_AP4R(planesOf(src).data(), src.step(), planesOf(dst).data(), dst.step(), size); \
            kroiAlphaPremul_##type##_AP4IR(planesOf(src).data(), src.step(), size);                                  \
        });                                                                                                          \
        checkPremultiplied<T>(1, Alpha::plane, true, [](auto& src, auto& dst, T alpha, Size2D size) {                \
            const auto from = planesOf(src), to = planesOf(dst);                                                     \
            kroiAlphaPremulC_##type##_AP4R(from.data(), src.step(), alpha, to.data(), dst.step(), size);             \
            kroiAlphaPremulC_##type##_AP4IR(alpha, from.data(), src.step(), size);                                   \
        });                                                                                                          \
        checkPremultiplyConstant<T>(1, Alpha::none, BOTH(kroiAlphaPremulC_##type##_C1));                             \
        checkPremultiplyConstant<T>(3, Alpha::none, BOTH(kroiAlphaPremulC_##type##_C3));                             \
        checkPremultiplyConstant<T>(4, Alpha::none, BOTH(kroiAlphaPremulC_##type##_C4));                             \
        checkPremultiplyConstant<T>(4, Alpha::channel, BOTH(kroiAlphaPremulC_##type##_AC4));                         \
    }
TEST_PREMULTIPLICATION(8u, uint8_t)
TEST_PREMULTIPLICATION(16u, uint16_t)

// ---- Colour keys

// Most samples get the key's value, the others miss it by one bit.
template <class T> void fillNearKey(Image<T>& image, const Constants<T>& key) {
    // A sample equals the key three times in four, so a pixel of three channels matches completely
    // in about 27 of 64 cases, and both outcomes are common. Seeding with the width makes the
    // pattern repeatable.
    std::mt19937 random(image.width);
    image.fill([&](int, int, int c) { return key[c] ^ (random() % 4 ? 0 : 1 << random() % (8 * sizeof(T))); });
}
// One differing channel is enough to make the pixel not the key.
template <class T> bool isKey(const Image<T>& image, int x, int y, const Constants<T>& key) {
    for (int c = 0; c < image.channels; ++c)
        if (image.get(x, y, c) != key[c]) return false;
    return true;
}

template <class T> void checkKey(int channels, auto replace) {
    for (const int width : widths)
        for (const int target : {0, 1, 2}) {
            Images<T> all(width, 3, channels, placements[width % 3]);
            // The destination is the first source, the second source or an image of its own. In
            // the first two cases the call overwrites an input, so expected is filled before it.
            Image<T>&a = all.first, &b = all.second, &dst = target == 0 ? a : target == 1 ? b : all.dst;
            const Constants<T> key(channels, std::mt19937(width));
            fillNearKey(a, key);
            all.expected.fill([&](int x, int y, int c) { return (isKey(a, x, y, key) ? b : a).get(x, y, c); });
            ASSERT_EQ(replace(a.data(), a.step(), b.data(), b.step(), dst.data(), dst.step(), a.size(), key), StatusOk);
            ASSERT_TRUE(sameBits(dst, all.expected));
        }
}

TEST(ColorKey, ReplacesWholePixels) {
    checkKey<uint8_t>(1, kroiCompColorKey_8u_C1R);
    checkKey<uint8_t>(3, kroiCompColorKey_8u_C3R);
    checkKey<uint8_t>(4, kroiCompColorKey_8u_C4R);
    checkKey<uint16_t>(1, kroiCompColorKey_16u_C1R);
    checkKey<uint16_t>(3, kroiCompColorKey_16u_C3R);
    checkKey<uint16_t>(4, kroiCompColorKey_16u_C4R);
    checkKey<int16_t>(1, kroiCompColorKey_16s_C1R);
    checkKey<int16_t>(3, kroiCompColorKey_16s_C3R);
    checkKey<int16_t>(4, kroiCompColorKey_16s_C4R);
}

// The loop takes the types from AlphaOver to AlphaPlus, with a constant alpha for each source.
TEST(ColorKey, ComposesAroundTheKey) {
    for (int type = AlphaOver; type <= AlphaPlus; ++type)
        for (const int width : widths) {
            Images<uint8_t> all(width, 3, 4, odd);
            Image<uint8_t>&a = all.first, &b = all.second, &dst = all.dst;
            const uint8_t a1 = a.get(0, 0), a2 = b.get(0, 0);
            const Constants<uint8_t> key(4, std::mt19937(width));
            fillNearKey(a, key);
            all.expected.fill([&](int x, int y, int c) -> int64_t {
                const int c1 = a.get(x, y, c), c2 = b.get(x, y, c);
                // The fourth channel of the destination stays as it was, even where the pixel is
                // the key. The colours of a key pixel are copied from b without composing.
                if (c == 3 || isKey(a, x, y, key)) return c == 3 ? dst.get(x, y, c) : c2;
                if (type == AlphaOver || type == AlphaPlus) return Rules<uint8_t>::colour(type, {}, c1, a1, c2, a2);
                // The sum carries three factors of up to 255, so it is divided by 255 * 255 =
                // 65025. Types from AlphaAtop on multiply by a float reciprocal, which is not
                // exact and can round differently near a half.
                const int64_t sum = reference::ofThreeFactors(type, 255, c1, a1, c2, a2);
                return type < AlphaAtop ? reference::nearest(sum, 65025) : reference::converted(sum * (1 / 65025.0f));
            });
            kroiAlphaCompColorKey_8u_AC4R(a.data(), a.step(), a1, b.data(), b.step(), a2, dst.data(), dst.step(),
                                          a.size(), key, AlphaType(type));
            ASSERT_TRUE(sameBits(dst, all.expected)) << type;
        }
}

}  // namespace
