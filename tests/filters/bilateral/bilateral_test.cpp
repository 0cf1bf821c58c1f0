/*
 * Runs two families of bilateral filters, one weighing square windows and the other discs, and
 * compares them with plain reference loops. Square and Disc ask the library for sizes, allocate a
 * record and a work buffer and initialise the record, which a filter call then reads. Squares must
 * match their reference bit for bit in several rounding modes, so the references repeat the
 * filter's order of additions and its exponential functions. Discs are first compared within a
 * tolerance, then bit for bit through sums over rings. Further tests pin down statuses, sizes, the
 * tables inside the disc records, and the handling of NaN and of zero variances.
 */
#include <kro/bilateral.h>
#include <kro/filters.h>

#include <array>
#include <deque>
#include <tuple>

#include "filters/linear/record.h"
#include "frame/image.h"
#include "kernels/row/one_value.h"
#include "kernels/row/vector_math/exponential.h"
#include "support/bordered.h"
#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

constexpr int gauss = FilterBilateralGauss;
constexpr Placement wholeElements = {3, 24};

// Rows that give no rounding run in round-to-nearest; checkDiscs skips the others.
struct Case {
    Size2D size;
    int radius;
    unsigned border;
    unsigned rounding = _MM_ROUND_NEAREST;
};
// The widths lie on both sides of 16, below which the disc filter changes its arithmetic. Several
// radii exceed the image, such as 4 on 3 by 2 pixels, so that a window reaches over both opposite
// edges at once.
const Case cases[] = {{{1, 1}, 1, BorderMirror},
                      {{3, 2}, 4, BorderMirror | BorderInMemLeft},
                      {{5, 5}, 2, BorderConstant},
                      {{15, 9}, 1, BorderReplicate},
                      {{16, 9}, 2, BorderConstant | BorderInMemTop | BorderInMemRight},
                      {{33, 11}, 3, BorderMirror | BorderInMemBottom},
                      {{37, 3}, 5, BorderInMem},
                      {{1100, 7}, 1, BorderMirror},
                      {{420, 22}, 2, BorderConstant},
                      {{40, 2}, 9, BorderReplicate},
                      {{18, 2}, 17, BorderInMem},
                      {{17, 330}, 2, BorderMirror},
                      {{7, 300}, 3, BorderReplicate | BorderInMemLeft},
                      {{300, 6}, 2, BorderReplicate, _MM_ROUND_DOWN},
                      {{21, 8}, 3, BorderMirror, _MM_ROUND_UP}};

// Near enough to each other to have weights, with a few that are cut off.
template <class T> void fillNoisy(Image<T>& image, unsigned seed) {
    std::mt19937 random(seed);
    // About eight in nine values lie between 80 and 140.2, the rest between 0 and 255. With a
    // variance of 300, a difference of 60 has the exponent -3600 / 600 = -6 and counts, while 255
    // against 80 gives -51, beyond the cut-off of -35.
    image.fill([&](int, int, int) { return random() % 9 ? 80 + random() % 60000 / 997.0 : random() % 256; });
}

// Takes a single lane of the vector exponential, so that a reference gets the same bits as that
// routine. The scalar krosExpOneF is no substitute where results are compared bit for bit.
template <class W> W vectorExponential(W x) { return q6::exponential(q6::Lanes<W, 4>(x)).get(0); }

// The weighted values of a pixel's neighbours, and last the sum of weights.
template <class W, class Seen, class Weight>
std::array<W, 4> sumsOf(int channels, int radius, Seen seen, Weight weight) {
    std::array<W, 4> sums = {};
    // Rows from the top, each from the left. Floating-point sums depend on the order of their
    // terms, so another order could change the last bits that expectSquare relies on.
    for (int dy = -radius; dy <= radius; ++dy)
        for (int dx = -radius; dx <= radius; ++dx) {
            // Channels that the image lacks keep a difference of 0, so a weight function can add
            // up three differences in any case.
            std::array<W, 3> d = {};
            for (int c = 0; c < channels; ++c) d[c] = std::fabs(W(seen(dx, dy, c)) - W(seen(0, 0, c)));
            // One weight serves all channels of a neighbour, which is why a single sum of weights
            // is enough.
            const W w = weight(dx * dx + dy * dy, d);
            sums[3] += w;
            for (int c = 0; c < channels; ++c) sums[c] += W(seen(dx, dy, c)) * w;
        }
    return sums;
}

// nearbyint follows the current rounding mode, so the caller's mode has to be in force here too.
// Under round-to-nearest, a half goes to the even number: 100.5 becomes 100.
template <class T> T pixelOf(double mean) { return std::is_integral_v<T> ? T(std::nearbyint(mean)) : T(mean); }

// ---- Squares

template <class T>
[[gnu::noinline]] void expectSquare(Image<T>& expected, const Bordered<T>& src, int radius, int norm, double variance) {
    using W = std::conditional_t<std::is_same_v<T, double>, double, float>;
    // The value weight depends on the norm: differences of 1, 2 and 2 give 5 * 5 = 25 under NormL1
    // but 1 + 4 + 4 = 9 otherwise. The factor is divided in double and only then narrowed to W, a
    // step that affects the last bit.
    const auto weight = [&](int squared, std::array<W, 3> d) {
        const W sum = d[0] + d[1] + d[2];
        const W e = (norm == NormL1 ? sum * sum : d[0] * d[0] + d[1] * d[1] + d[2] * d[2]) * W(-0.5 / variance);
        // 14 is twice the spatial variance of 7 that Square passes to the initialiser; the two
        // have to change together.
        const W spatial = sizeof(W) == 8 ? q6::krosExpOne(-squared / 14.0) : q6::krosExpOneF(float(-squared / 14.0));
        // Exponents of -35 and below give a weight of exactly 0, not a tiny one, which would still
        // show in a comparison of bits.
        return spatial * (e > -35 ? vectorExponential(e) : 0);
    };
    for (int y = 0; y < expected.height; ++y)
        for (int x = 0; x < expected.width; ++x) {
            // Coordinates may lie outside the image by up to the radius; src.get answers for the
            // border as well.
            const auto seen = [&](int dx, int dy, int c) {
                return src.get(x + dx, y + dy, c);
            };
            const auto sums = sumsOf<W>(expected.channels, radius, seen, weight);
            // The centre has distance 0 and difference 0, hence a weight of 1, so with a positive
            // variance the divisor cannot be 0.
            for (int c = 0; c < expected.channels; ++c) expected.set(x, y, c, pixelOf<T>(sums[c] / sums[3]));
        }
}

// Owns the record and the buffer of one square filter. The size, type, channels and norm given
// here are what the filter calls have to match.
struct Square {
    Square(Size2D size, int radius, DataType type, int channels, int norm, double variance)
        : sizes(query(size, 2 * radius + 1, type, channels, norm)), spec(sizes[0]), buffer(sizes[1]) {
        // The library takes the side of the window, not its radius: radius 2 becomes 5, and radius
        // 0 a window of one pixel.
        EXPECT_EQ(kroiFilterBilateralInit(gauss, size, 2 * radius + 1, type, channels, norm, variance, 7, spec), 0);
    }
    // The status is dropped. Sizes start at -1, so a query that writes nothing can be told from
    // one that reports 0.
    static std::array<int, 2> query(Size2D size, int side, DataType type, int channels, int norm = NormL1) {
        std::array<int, 2> sizes = {-1, -1};
        kroiFilterBilateralGetBufferSize(gauss, size, side, type, channels, norm, &sizes[0], &sizes[1]);
        return sizes;
    }
    // Must stay declared before the blocks: members are initialised in the order of declaration,
    // and spec and buffer take their lengths from here.
    std::array<int, 2> sizes;
    Block spec, buffer;
};

// Splits a three-channel source into planes, filters them in one call and compares each plane with
// the matching channel of the expected image. The weights still come from all three channels
// together, so the results have to equal those of the interleaved form.
template <class T, class OnPlanes>
void checkPlanes(OnPlanes filter, const Case& c, const Bordered<T>& pixels, Square& square, const Image<T>& expected) {
    // A deque never moves its elements when it grows at the end, so the elements stay where they
    // are while the later planes are added.
    std::deque<Bordered<T>> src;
    std::deque<Image<T>> dst;
    const T* from[3];
    T* to[3];
    int64_t fromSteps[3], toSteps[3];
    for (int p = 0; p < 3; ++p) {
        // Each plane has its own placement and its own step, so a filter that used the pointer
        // offset or step of one plane for all would be noticed.
        src.emplace_back(c.size, 1, c.radius, c.border, Placement{p, 8 * p});
        src[p].image.fill([&](int x, int y, int) { return pixels.image.get(x, y, p); });
        dst.emplace_back(c.size.width, c.size.height, 1, Placement{1, 16 * p});
        from[p] = src[p].data();
        to[p] = dst[p].data();
        fromSteps[p] = src[p].step();
        toSteps[p] = dst[p].step();
    }
    EXPECT_TRUE(runsCleanly([&] {
        // The planar form takes 64-bit sizes and steps, but the record is the one made by the
        // initialiser with int sizes and already used for the interleaved call.
        filter(from, fromSteps, to, toSteps, q6::wide(c.size), c.border, pixels.constant, square.spec, square.buffer);
    }));
    for (int p = 0; p < 3; ++p) {
        Image<T> plane(c.size.width, c.size.height);
        EXPECT_TRUE(sameBits(dst[p], plane.fill([&](int x, int y, int) { return expected.get(x, y, p); })));
    }
}

template <class T, class OnPixels, class OnPlanes> void checkSquares(OnPixels one, OnPixels three, OnPlanes planes) {
    std::vector<Case> all(std::begin(cases), std::end(cases));
    // A radius of 0 is added here and not to the shared cases, because the disc initialiser
    // rejects it with StatusBadMaskSize.
    all.push_back({{19, 2}, 0, BorderReplicate});
    for (const Case& c : all)
        for (const auto& form : {std::pair(1, NormL1), {3, NormL1}, {3, NormL2}}) {
            const int channels = form.first, norm = form.second;
            SCOPED_TRACE(testing::Message() << "radius " << c.radius << ", channels " << channels << ", norm " << norm);
            Bordered<T> src(c.size, channels, c.radius, c.border, wholeElements);
            fillNoisy(src.image, c.radius);
            Image<T> dst(c.size.width, c.size.height, channels, wholeElements), expected = dst;
            // Has to come before the record is made, the reference computed and the filter run,
            // since all three round. The source is filled earlier and does not depend on the mode.
            const CallersRounding callers(c.rounding);
            Square square(c.size, c.radius, dataTypeOf<T>, channels, norm, 300);
            const volatile double variance = 300;  // or the compiler divides by it, and rounds to nearest
            expectSquare(expected, src, c.radius, norm, variance);
            EXPECT_TRUE(runsCleanly([&] {
                (channels == 1 ? one : three)(src.data(), src.step(), dst.data(), dst.step(), c.size, c.border,
                                              src.constant, square.spec, square.buffer);
            }));
            EXPECT_TRUE(sameBits(dst, expected));
            if (channels == 3) checkPlanes(planes, c, src, square, expected);
        }
}

// One neighbour differs from the others, by so little that its share is all that the centre can tell.
template <class T, class Filter> void checkGrowingWeight(Filter filter, double exponent) {
    constexpr double difference = 0.125;
    const T src[] = {0, 0, 0, 0, 0, difference, 0, 0, 0};
    T mean = 0;
    // Solves -0.5 * difference² / variance = exponent for the variance. For an exponent of 2 that
    // is -0.0078125 / 2 = -0.00390625, and the filter gets back 0.015625 * 128 = 2.
    Square square({1, 1}, 1, dataTypeOf<T>, 1, NormL1, -0.5 * difference * difference / exponent);
    EXPECT_EQ(
        filter(src + 4, 3 * sizeof(T), &mean, sizeof(T), {1, 1}, BorderInMem, nullptr, square.spec, square.buffer),
        StatusOk);
    // The differing neighbour is at distance 1. The others are the centre with weight 1, three
    // more at squared distance 1 and four corners at squared distance 2.
    const double weight = std::exp(exponent - 1 / 14.0), others = 1 + 3 * std::exp(-1 / 14.0) + 4 * std::exp(-2 / 14.0);
    EXPECT_NEAR(mean, difference * weight / (weight + others), 1e-6) << exponent;
}

TEST(Bilateral, ANegativeVarianceFavoursWhatDiffers) {  // up to the largest weights that there are
    // e^88 still fits a float, whose limit is near e^88.7, and e^709 a double, whose limit is near
    // e^709.8.
    for (const double exponent : {2, 88}) checkGrowingWeight<float>(kroiFilterBilateral_32f_C1R, exponent);
    for (const double exponent : {2, 709}) checkGrowingWeight<double>(kroiFilterBilateral_64f_C1R, exponent);
}

TEST(Bilateral, AWeightThatOverflowsIsInfiniteInEveryRoundingMode) {
    const double src[] = {0, 0, 0, 0, 0, 1, 0, 0, 0};
    Square square({1, 1}, 1, DataType64f, 1, NormL1, -0.5 / 2000);
    // The exponent is 1 * 2000, so both the weighted value and the sum of weights become infinite,
    // and their quotient is NaN. Ordinary arithmetic that overflows while rounding down or towards
    // zero yields the largest finite number instead, and the mean would then be finite.
    for (const unsigned mode : roundingModes) {
        const CallersRounding rounding(mode);
        double mean = 0;
        kroiFilterBilateral_64f_C1R(src + 4, 24, &mean, 8, {1, 1}, BorderInMem, nullptr, square.spec, square.buffer);
        EXPECT_TRUE(std::isnan(mean)) << mode;
    }
}

TEST(Bilateral, WeightsOfFloatsAreAsExactInEveryRoundingMode) {
    for (const unsigned mode : {_MM_ROUND_NEAREST, _MM_ROUND_DOWN, _MM_ROUND_UP, _MM_ROUND_TOWARD_ZERO})
        for (int i = 0; i < 3500; ++i) {
            // Covers 0 down to -34.99, the range above the cut-off of -35 in steps of a hundredth.
            const float x = float(i) * -0.01f;
            // Computed before the mode changes, so the yardstick is the same for all four modes.
            const double exact = std::exp(double(x));
            const CallersRounding rounding(mode);
            ASSERT_NEAR(vectorExponential(x), exact, exact * 1e-6) << x << " in mode " << mode;
        }
}

TEST(Bilateral, Bytes) {
    checkSquares<uint8_t>(kroiFilterBilateral_8u_C1R, kroiFilterBilateral_8u_C3R, kroiFilterBilateral_8u_P3R_L);
}
TEST(Bilateral, Floats) {
    checkSquares<float>(kroiFilterBilateral_32f_C1R, kroiFilterBilateral_32f_C3R, kroiFilterBilateral_32f_P3R_L);
}
TEST(Bilateral, Doubles) {
    checkSquares<double>(kroiFilterBilateral_64f_C1R, kroiFilterBilateral_64f_C3R, kroiFilterBilateral_64f_P3R_L);
}

// Energies in joules or particles per cubic metre: single precision still holds the squares, some of them denormal.
TEST(Bilateral, AnotherUnitGivesTheSamePicture) {
    const auto filtered = [](float unit) {
        Image<float> src(30, 9, 1, wholeElements), dst(src);
        std::mt19937 random(1);
        // Values are multiples of unit / 1024 below 2 * unit. With a unit of 2^-63, the smallest
        // squared difference is 2^-146, a denormal float; with 2^63 the largest stays just below
        // 2^128, where floats end.
        src.fill([&](int, int, int) { return float(random() % 2048) / 1024 * unit; });
        Square square(src.size(), 2, DataType32f, 1, NormL1, double(unit) * unit);
        kroiFilterBilateral_32f_C1R(src.data(), src.step(), dst.data(), dst.step(), src.size(), BorderReplicate,
                                    nullptr, square.spec, square.buffer);
        // The units are powers of two, so this division is exact and leaves the bits comparable
        // with those of unit 1.
        return dst.fill([&](int x, int y, int) { return dst.get(x, y) / unit; });
    };
    const Image<float> expected = filtered(1);
    for (const float unit : {0x1p-63f, 0x1p63f}) EXPECT_TRUE(sameBits(filtered(unit), expected)) << unit;
}

TEST(Bilateral, Sizes) {
    using Sizes = std::array<int, 2>;
    EXPECT_EQ(Square::query({100, 100}, 5, DataType8u, 1), (Sizes{319, 767}));
    EXPECT_EQ(Square::query({100, 100}, 3, DataType64f, 3), (Sizes{319, 7487}));
    EXPECT_EQ(Square::query({9, 10}, 5, DataType32f, 1), (Sizes{319, 447}));
    EXPECT_EQ(Square::query({2, 2}, 3, DataType32f, 1), (Sizes{255, 191}));
    EXPECT_EQ(Square::query({2, 2}, 1, DataType8u, 1), (Sizes{255, 127}));
    // The failing query leaves both sizes at the -1 that query put there. The 64-bit query below
    // differs: it sets the buffer size to 0.
    EXPECT_EQ(Square::query({1, 1}, 23171, DataType8u, 1), (Sizes{-1, -1}));
    int64_t spec = -1, buffer = -1;
    EXPECT_EQ(kroiFilterBilateralGetBufferSize_L(gauss, {INT64_MAX, 4}, 5, DataType8u, 1, NormL1, &spec, &buffer),
              StatusSizeTooLarge);
    EXPECT_EQ(std::pair(spec, buffer), (std::pair<int64_t, int64_t>(-1, 0)));
    // Two calls with the same bad arguments show different orders of checking: the 64-bit query
    // looks at the mode before the pointers, the other at the pointers first.
    EXPECT_EQ(kroiFilterBilateralGetBufferSize_L(0, {1, 1}, 2, DataType8u, 1, 2, nullptr, nullptr),
              StatusUnsupportedMode);
    EXPECT_EQ(kroiFilterBilateralGetBufferSize(0, {1, 1}, 2, DataType8u, 1, 2, nullptr, nullptr), StatusNullPointer);
}

TEST(Bilateral, Statuses) {
    Square square({4, 4}, 1, DataType32f, 1, NormL1, 1);
    float pixels[48] = {};
    const auto status = [&](auto filter, int dstStep, int width, unsigned border) {
        return filter(pixels, 16, pixels + 16, dstStep, {width, 1}, border, nullptr, square.spec, square.buffer);
    };
    // Apart from the border, this call equals the next one. With this border the null constant is
    // an error, and it is reported before the width of 0 and the step of 0.
    EXPECT_EQ(status(kroiFilterBilateral_32f_C1R, 0, 0, 0x106), StatusNullPointer);
    EXPECT_EQ(status(kroiFilterBilateral_32f_C1R, 0, 0, 0), StatusBadSize);
    // Four floats need 16 bytes, so a step of 15 is one too short.
    EXPECT_EQ(status(kroiFilterBilateral_32f_C1R, 15, 4, 0), StatusBadStep);
    // The record is for one channel and does not fit this filter either, so the border is
    // evidently checked before the record. The next call has a valid border and reaches the
    // mismatch.
    EXPECT_EQ(status(kroiFilterBilateral_32f_C3R, 48, 4, BorderMirrorRepeat), StatusBadBorder);
    EXPECT_EQ(status(kroiFilterBilateral_32f_C3R, 48, 4, BorderMirror), StatusRecordMismatch);
    // Records of linear filters begin alike, here even with a square kernel; so does cleared memory.
    const int16_t taps[9] = {};
    Block linear(1000);
    uint8_t bytes[16] = {};
    const auto statusOfLinear = [&] {
        // Sizes, steps and border are valid here, which leaves the record as the reason for
        // rejection.
        return kroiFilterBilateral_8u_C1R(bytes, 8, bytes + 8, 8, {4, 1}, BorderMirror, nullptr, linear, square.buffer);
    };
    for (const auto& [kernel, divisor] : {std::pair(Size2D{3, 3}, 1), {{3, 1}, 2}}) {
        ASSERT_EQ(kroiFilterBorderInit_16s(taps, kernel, divisor, DataType8u, 1, RoundNear, linear), StatusOk);
        EXPECT_EQ(statusOfLinear(), StatusRecordMismatch);
    }
    std::fill_n(linear.data(), 1000, 0);
    EXPECT_EQ(statusOfLinear(), StatusRecordMismatch);

    // An even side is reported before the mode of 0, unlike in the 64-bit size query above.
    EXPECT_EQ(kroiFilterBilateralInit(0, {1, 1}, 2, DataType8u, 1, NormL1, 1, 1, square.spec), StatusBadMaskSize);
    // With a single channel, NormL2 is refused.
    EXPECT_EQ(kroiFilterBilateralInit(gauss, {1, 1}, 1, DataType8u, 1, NormL2, 1, 1, square.spec),
              StatusUnsupportedMode);
}

// ---- Discs

struct Disc {
    // The counterpart of Square for discs: it takes the radius itself instead of a side, and lets
    // the caller choose both variances.
    Disc(Size2D size, int radius, DataType type, int channels, float variance, float spatialVariance)
        : sizes(query(size, radius, type, channels)), spec(sizes[0]), buffer(sizes[1]) {
        EXPECT_EQ(
            kroiFilterBilateralBorderInit(gauss, size, radius, type, channels, NormL1, variance, spatialVariance, spec),
            StatusOk);
    }
    static std::array<int, 2> query(Size2D size, int radius, DataType type, int channels) {
        std::array<int, 2> sizes = {-1, -1};
        kroiFilterBilateralBorderGetBufferSize(gauss, size, radius, type, channels, NormL1, &sizes[0], &sizes[1]);
        return sizes;
    }
    // The first byte of the record is an offset, and the tables start 32 bytes after the place it
    // points to. For floats, entry 0 is the factor of the squared difference and the spatial
    // weights follow. For bytes, a table of weights by difference comes first, 256 entries for one
    // channel and 768 for three. The record must be initialised before this is called.
    float* tables() { return (float*)(spec.data() + spec.data()[0] + 32); }
    // Declared first for the same reason as in Square: the blocks are sized from it.
    std::array<int, 2> sizes;
    Block spec, buffer;
};

template <class T, class Filter> void checkDiscs(Filter filter, int channels) {
    for (const Case& c : cases) {
        if (c.rounding != _MM_ROUND_NEAREST) continue;
        Bordered<T> src(c.size, channels, c.radius, c.border, wholeElements);
        fillNoisy(src.image, c.radius);
        Image<T> dst(c.size.width, c.size.height, channels, wholeElements);
        Disc disc(c.size, c.radius, dataTypeOf<T>, channels, 300, 7);
        EXPECT_TRUE(runsCleanly([&] {
            filter(src.data(), src.step(), dst.data(), dst.step(), c.size, c.border, src.constant, disc.spec,
                   disc.buffer);
        }));
        // The comparison below reads only pixels, so writes outside them need a check of their
        // own.
        EXPECT_TRUE(dst.guardsIntact());
        const auto weight = [&](int squared, std::array<double, 3> d) {
            const double sum = d[0] + d[1] + d[2];
            // Cuts the square that sumsOf walks down to a disc: with radius 2, the offset (1, 1)
            // has 2 <= 4 and stays, while (1, 2) has 5 and drops out.
            return squared > c.radius * c.radius ? 0 : std::exp(-squared / 14.0 - sum * sum / 600);
        };
        for (int y = 0; y < c.size.height; ++y)
            for (int x = 0; x < c.size.width; ++x) {
                const auto sums = sumsOf<double>(
                    channels, c.radius, [&](int dx, int dy, int i) { return src.get(x + dx, y + dy, i); }, weight);
                // An integer result may be half a level away from the exact mean by rounding
                // alone; the remaining 0.001 is for errors in the weights, as for floats.
                for (int i = 0; i < channels; ++i)
                    ASSERT_NEAR(dst.get(x, y, i), sums[i] / sums[3], std::is_integral_v<T> ? 0.501 : 0.001)
                        << x << ", " << y << " with radius " << c.radius;
            }
    }
}

TEST(BilateralBorder, IsTheWeightedMean) {
    checkDiscs<uint8_t>(kroiFilterBilateralBorder_8u_C1R, 1);
    checkDiscs<uint8_t>(kroiFilterBilateralBorder_8u_C3R, 3);
    checkDiscs<float>(kroiFilterBilateralBorder_32f_C1R, 1);
    checkDiscs<float>(kroiFilterBilateralBorder_32f_C3R, 3);
}

// Of radius 2, where the spatial weight multiplies the sums of each ring. weight(d) is the weight of a difference.
template <class Seen, class Weight> float meanByRings(const float* spatial, Seen seen, Weight weight) {
    // One of each pair of opposite neighbours, the other being its negation. The rings have
    // squared distances 4, 2 and 1, in the order of the spatial weights in the record; with the
    // centre they make up the 13 pixels of the disc.
    constexpr int rings[3][2][2] = {{{0, 2}, {2, 0}}, {{1, 1}, {-1, 1}}, {{0, 1}, {1, 0}}};
    const float centre = seen(0, 0);
    // The centre enters with a weight of 1 that is not looked up.
    float values = centre, weights = 1;
    for (int ring = 0; ring < 3; ++ring) {
        float ringValues = 0, ringWeights = 0;
        for (const auto& axis : rings[ring]) {
            const float a = seen(axis[0], axis[1]), b = seen(-axis[0], -axis[1]);
            // Both terms of a pair are added together before they join the ring's sum. Regrouping
            // them could change the last bit and break the exact comparisons.
            ringValues += a * weight(a - centre) + b * weight(b - centre);
            ringWeights += weight(a - centre) + weight(b - centre);
        }
        values += ringValues * spatial[ring];
        weights += ringWeights * spatial[ring];
    }
    return values / weights;
}

TEST(BilateralBorder, FloatsWeighWholeRings) {
    for (const Case& c : cases) {
        Bordered<float> src(c.size, 1, 2, c.border, wholeElements);
        fillNoisy(src.image, 1);
        Image<float> dst(c.size.width, c.size.height, 1, wholeElements), expected = dst;
        // Made before the rounding mode changes, so the tables are rounded to nearest whatever the
        // case asks for; only the filtering and the reference follow the case.
        Disc disc(c.size, 2, DataType32f, 1, 300, 7);
        const float* const tables = disc.tables();
        const CallersRounding callers(c.rounding);
        kroiFilterBilateralBorder_32f_C1R(src.data(), src.step(), dst.data(), dst.step(), c.size, c.border,
                                          src.constant, disc.spec, disc.buffer);
        expected.fill([&](int x, int y, int) {
            // Narrow images and the pixels in the side bands are computed with the scalar
            // exponential, the rest with the vector one. The factors are also multiplied in
            // another order, (t * d) * d against (d * d) * t, which can differ in the last bit.
            const bool isNarrow = c.size.width < 16 || src.isInSideBand(x, y, 2);
            const auto weight = [&](float d) {
                const float e = isNarrow ? tables[0] * d * d : d * d * tables[0];
                // Discs cut off at -25, earlier than the -35 of squares.
                if (e <= -25) return 0.0f;
                return isNarrow ? q6::krosExpOneF(e) : vectorExponential(e);
            };
            return meanByRings(
                tables + 1, [&](int dx, int dy) { return src.get(x + dx, y + dy); }, weight);
        });
        EXPECT_TRUE(sameBits(dst, expected));
    }
}

// Rounding towards zero makes the last bit visible: the means of a flat image lie on either side of its level.
TEST(BilateralBorder, BytesWeighWholeRings) {
    Disc disc({16, 1}, 2, DataType8u, 1, 300, 7);
    // Entry 0 is the weight of a difference of 0, the only one that a flat image uses.
    disc.tables()[0] = 0.7f;  // products with 1 would be exact
    const CallersRounding callers(_MM_ROUND_TOWARD_ZERO);
    Bordered<uint8_t> src({16, 1}, 1, 2, BorderInMem);
    Image<uint8_t> dst(16, 1);
    for (int level = 0; level < 256; ++level) {
        src.image.fill([&](int, int, int) { return level; });
        kroiFilterBilateralBorder_8u_C1R(src.data(), src.step(), dst.data(), dst.step(), src.size, src.border, nullptr,
                                         disc.spec, disc.buffer);
        // The spatial weights follow the 256 weights by difference. This runs in the same mode as
        // the filter, and the conversion to int below drops the fraction, as rounding towards zero
        // does.
        const float mean = meanByRings(
            disc.tables() + 256, [&](int, int) { return float(level); }, [](float) { return 0.7f; });
        EXPECT_EQ(dst.get(5, 0), int(mean));
    }
}

// With neighbours that weigh a quarter each, the means of a chessboard of 100 and 101 are all 100.5.
TEST(BilateralBorder, HalvesGoUpInNarrowPiecesOnly) {
    for (const Size2D size : {Size2D{15, 5}, {16, 5}, {40, 2}}) {
        Bordered<uint8_t> src(size, 1, 1, BorderMirror);
        src.image.fill([](int x, int y, int) { return 100 + (x + y) % 2; });
        Image<uint8_t> dst(size.width, size.height), expected = dst;
        Disc disc(size, 1, DataType8u, 1, 1, 1);
        // At radius 1, these entries already contain the spatial weight, so 0.25 is the whole
        // weight of a neighbour. The mean is (100 + 4 * 0.25 * 101) / 2 = 100.5, or the same with
        // the levels swapped.
        std::fill_n(disc.tables(), 256, 0.25f);
        kroiFilterBilateralBorder_8u_C1R(src.data(), src.step(), dst.data(), dst.step(), size, src.border, nullptr,
                                         disc.spec, disc.buffer);
        // The condition adds 1 where the half goes up to 101; elsewhere the result stays at 100.
        expected.fill([&](int x, int y, int) { return 100 + (size.width < 16 || src.isInSideBand(x, y, 1)); });
        EXPECT_TRUE(sameBits(dst, expected));
    }
}

TEST(Bilateral, NaNInTheCentreSpoilsOtherChannelsOfSquaresOnly) {
    const float src[] = {NAN, 2, 3};
    float dst[3];
    Square square({1, 1}, 1, DataType32f, 3, NormL1, 1);
    kroiFilterBilateral_32f_C3R(src, 12, dst, 12, {1, 1}, BorderReplicate, nullptr, square.spec, square.buffer);
    // NormL1 adds the differences of all channels, so the NaN of channel 0 reaches the common
    // weight and through it the other channels.
    EXPECT_TRUE(std::isnan(dst[1]));
    Disc disc({1, 1}, 3, DataType32f, 3, 1, 1);
    kroiFilterBilateralBorder_32f_C3R(src, 12, dst, 12, {1, 1}, BorderConstant, nullptr, disc.spec, disc.buffer);
    EXPECT_TRUE(std::isnan(dst[0]));
    // The first call left NaN here, so the 2 was written by the disc filter. It is exact, which
    // means that neighbours had no share and the centre kept its own.
    EXPECT_EQ(dst[1], 2);
}

// Zero, or so little that its reciprocal overflows. Wherever a variance is, the pixels are the source's, also NaN.
template <class T, class Init, class Filter> void checkNoSmoothing(Init init, Filter filter, int channels) {
    Image<T> src(21, 30, channels, wholeElements), dst(src);
    src.fillRandom(1).set(4, 4, 0, T(NAN));
    Block spec(10000), buffer(100000);
    // The denormal 1e-310 stands for variances whose reciprocal overflows a double. Discs take
    // floats, where it becomes 0. Each variance is also zeroed alone, as one of them must be
    // enough to switch smoothing off.
    for (const auto& [value, position] : {std::pair(0.0, 4.0), {400.0, 0.0}, {0.0, 0.0}, {1e-310, 4.0}, {-0.0, 4.0}}) {
        ASSERT_EQ(StatusOk, init(src.size(), dataTypeOf<T>, channels, value, position, spec));
        ASSERT_EQ(StatusOk, filter(src.data(), src.step(), dst.data(), dst.step(), src.size(), BorderReplicate, nullptr,
                                   spec, buffer));
        EXPECT_TRUE(sameBits(dst, src)) << value << ", " << position << " in " << channels << " channels";
    }
}

TEST(Bilateral, ASigmaOfZeroLeavesTheSource) {
    const auto square = [](Size2D size, DataType type, int channels, double value, double position, Block& spec) {
        return kroiFilterBilateralInit(gauss, size, 5, type, channels, NormL1, value, position, spec);
    };
    checkNoSmoothing<uint8_t>(square, kroiFilterBilateral_8u_C1R, 1);
    checkNoSmoothing<uint8_t>(square, kroiFilterBilateral_8u_C3R, 3);
    checkNoSmoothing<float>(square, kroiFilterBilateral_32f_C1R, 1);
    checkNoSmoothing<double>(square, kroiFilterBilateral_64f_C3R, 3);
    for (const int radius : {1, 2, 4}) {
        const auto disc = [=](Size2D size, DataType type, int channels, double value, double position, Block& spec) {
            return kroiFilterBilateralBorderInit(gauss, size, radius, type, channels, NormL1, float(value),
                                                 float(position), spec);
        };
        checkNoSmoothing<uint8_t>(disc, kroiFilterBilateralBorder_8u_C1R, 1);
        checkNoSmoothing<uint8_t>(disc, kroiFilterBilateralBorder_8u_C3R, 3);
        checkNoSmoothing<float>(disc, kroiFilterBilateralBorder_32f_C1R, 1);
        checkNoSmoothing<float>(disc, kroiFilterBilateralBorder_32f_C3R, 3);
    }
}

// With a spatial variance of 1, the weights of these squared distances.
TEST(BilateralBorder, ListsItsSpatialWeights) {
    // Radius, channels and squared distances in the order listed. Most forms store one weight for
    // four symmetric neighbours, so at radius 3 the distance 5 appears twice, for (1, 2) and (2,
    // 1). The last row instead lists all 29 pixels of the disc row by row, with the centre as 0.
    const std::tuple<int, int, std::vector<int>> listings[] = {
        {1, 1, {1}},
        {2, 3, {4, 2, 1}},
        {3, 3, {9, 4, 1, 8, 5, 5, 2}},
        {3, 1, {9, 8, 5, 4, 5, 8, 5, 2, 1, 2, 5, 9, 4, 1, 0, 1, 4, 9, 5, 2, 1, 2, 5, 8, 5, 4, 5, 8, 9}}};
    for (const auto& [radius, channels, distances] : listings) {
        Disc disc({1, 1}, radius, DataType32f, channels, 4, 1);
        const float* listed = disc.tables();
        // The factor of the squared difference comes first: -0.5 / 4 for the value variance of 4.
        EXPECT_EQ(*listed++, -0.125f);
        for (const int squared : distances) EXPECT_EQ(*listed++, q6::krosExpOneF(-0.5f * float(squared))) << radius;
    }
}

// e^-24.5 is above the cut-off, but negligible. Radius 1 lists products with the spatial weight, which are so earlier.
TEST(BilateralBorder, ValueWeightsEndInZeros) {
    for (const auto& [radius, firstZero] : {std::pair(2, 7), {1, 6}}) {
        Disc disc({1, 1}, radius, DataType8u, 3, 1, 0.0625f);
        // The spatial exponent at distance 1 is -0.5 / 0.0625 = -8. A difference of 6 then has -18
        // - 8 = -26 and is listed as 0, whereas 5 has -20.5 and is kept.
        const float spatial = radius == 1 ? q6::krosExpOneF(-8) : 1;
        for (int i = 0; i < 768; ++i)
            ASSERT_EQ(disc.tables()[i], i < firstZero ? q6::krosExpOneF(-0.5f * float(i * i)) * spatial : 0) << i;
    }
}

TEST(BilateralBorder, QueryAndInitialiserCheckInOrder) {
    // One byte is enough because each of these initialisations is expected to fail.
    Block spec(1);
    const auto expect = [&](StatusCode status, int filter, int width, int radius, DataType type) {
        int bytes = 0;
        EXPECT_EQ(kroiFilterBilateralBorderGetBufferSize(filter, {width, 1}, radius, type, 2, NormL1, &bytes, &bytes),
                  status);
        EXPECT_EQ(kroiFilterBilateralBorderInit(filter, {width, 1}, radius, type, 2, NormL1, 1, 1, spec), status);
    };
    // Each call corrects the argument that the previous one was rejected for and leaves the later
    // ones wrong, so the statuses reveal the order of the checks. The two channels passed by the
    // lambda are wrong throughout and surface last.
    expect(StatusBadSize, 0, 0, 0, DataType64f);
    expect(StatusBadMaskSize, 0, 1, 0, DataType64f);
    expect(StatusUnsupportedMode, 0, 1, 1, DataType64f);
    expect(StatusUnsupportedDataType, gauss, 1, 1, DataType64f);
    expect(StatusUnsupportedChannels, gauss, 1, 1, DataType8u);
}

TEST(BilateralBorder, SizesNeverWrap) {
    using Sizes = std::array<int, 2>;
    EXPECT_EQ(Disc::query({6, 10}, 3, DataType8u, 1), (Sizes{1260, 192}));
    EXPECT_EQ(Disc::query({100, 10}, 2, DataType32f, 1), (Sizes{56, 832 + 2496 + 1600 + 192}));
    // A buffer size that does not fit is reported as 0 while the record keeps its real size; in
    // the next line both are 0.
    EXPECT_EQ(Disc::query({INT32_MAX, INT32_MAX}, 1, DataType8u, 1), (Sizes{1068, 0}));
    EXPECT_EQ(Disc::query({1, 1}, 12000, DataType8u, 1), (Sizes{0, 0}));
}

TEST(BilateralBorder, RecordsServeTheirOwnFormOnly) {
    // Variances this large make every weight almost 1, so the filter is close to a plain mean over
    // the disc.
    Disc disc({2, 1}, 1, DataType8u, 1, 1e6, 1e6);
    Block wide(disc.sizes[0] + 8);
    ASSERT_EQ(kroiFilterBilateralBorderInit_L(gauss, {2, 1}, 1, DataType8u, 1, NormL1, 1e6, 1e6, wide), StatusOk);
    const uint8_t src[] = {10, 20};
    uint8_t dst[6] = {};
    const auto status = [&](auto filter, Block& spec, unsigned border = BorderReplicate) {
        return filter(src, 0, dst, 0, {2, 1}, border, nullptr, spec, disc.buffer);
    };
    EXPECT_EQ(status(kroiFilterBilateralBorder_8u_C1R, wide), StatusRecordMismatch);
    EXPECT_EQ(status(kroiFilterBilateralBorder_8u_C1R_L, disc.spec), StatusRecordMismatch);
    EXPECT_EQ(status(kroiFilterBilateralBorder_8u_C3R_L, wide), StatusRecordMismatch);
    // The record does not match either, so the border is checked first.
    EXPECT_EQ(status(kroiFilterBilateralBorder_8u_C3R, wide, 0x70), StatusBadBorder);
    EXPECT_EQ(status(kroiFilterBilateralBorder_8u_C1R_L, wide), StatusOk);
    // Replication gives the centre three neighbours of 10 and one of 20: (4 * 10 + 20) / 5 = 12.
    EXPECT_EQ(dst[0], 12);
}

}  // namespace
