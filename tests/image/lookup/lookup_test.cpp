/*
 * Checks lookup through curves and through palettes against models that compute one sample at a
 * time. For curves, Table queries the size, allocates the block and initialises it; checkCurves
 * then applies it to random images and compares the result bit by bit with mapped. Short tables
 * with known results, the queried sizes and the order of refusals are tested separately. Palettes
 * need no such block, as their entries are passed directly with the number of index bits.
 */
#include <kro/lookup.h>

#include <array>
#include <utility>

#include "frame/image.h"
#include "image/lookup/record.h"
#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

constexpr InterpolationType interpolations[] = {InterNearest, InterLinear, InterCubicBC};

// Integer pixels take 32-bit levels and values, so a point may lie outside the pixel's range, such
// as level 256 or -5 for 8 bits.
template <class T> using NumberFor = std::conditional_t<std::is_same_v<T, float>, float, int32_t>;
template <class T> struct Points {
    // Both vectors must have the same length, as the count is taken from the levels alone.
    std::vector<NumberFor<T>> levels, values;
    int count() const { return int(levels.size()); }
};

// A record in a block of exactly the queried size.
template <class T> class Table {
public:
    // The curves may be temporaries that end with the constructor call, so later lookups depend on
    // the initialisation having copied what it needs into the block.
    Table(InterpolationType interpolation, ChannelCode code, const std::vector<Points<T>>& curves)
        : block(sizeFor(interpolation, code, curves), 1 + 7 * curves[0].count() % 64) {
        std::vector<const NumberFor<T>*> levels, values;
        for (const auto& curve : curves) {
            levels.push_back(curve.levels.data());
            values.push_back(curve.values.data());
        }
        const auto all = std::make_tuple(kroiLUT_Init_8u, kroiLUT_Init_16u, kroiLUT_Init_16s, kroiLUT_Init_32f);
        // The index is 0 for one byte, 1 or 2 for unsigned or signed two bytes, and 3 for the four
        // bytes of a float.
        const auto init = std::get < sizeof(T) == 2 ? 1 + std::is_signed_v<T> : sizeof(T) - 1 > (all);
        EXPECT_EQ(init(interpolation, code, {1, 1}, values.data(), levels.data(), countsOf(curves).data(), block), 0);
    }
    // This is handed directly to the tested functions, and it has to outlive those calls.
    Block block;

private:
    static std::vector<int> countsOf(const std::vector<Points<T>>& curves) {
        std::vector<int> counts;
        for (const auto& curve : curves) counts.push_back(curve.count());
        return counts;
    }
    // Static, because it runs while block is still being constructed.
    static int sizeFor(InterpolationType interpolation, ChannelCode code, const std::vector<Points<T>>& curves) {
        int size = 0;
        EXPECT_EQ(kroiLUT_GetSize(interpolation, q6::dataTypeOf<T>, code, {1, 1}, countsOf(curves).data(), &size), 0);
        return size;
    }
};

// ---- Curves, one input at a time

template <class T> using Exact = std::conditional_t<std::is_same_v<T, float>, float, double>;

// Tells whether two of the levels r - 1 to r + 2 have the same distance from level r, in which
// case no cubic is used. Sorting brings equal distances together even if the levels are unordered.
// Distinct floats can coincide after rounding: from -1, both 0.75 and the next float above it are
// 1.75 away.
template <class T> bool repeatsLevel(const Points<T>& p, int r) {
    std::array<Exact<T>, 4> four;
    for (int i = 0; i < 4; ++i) four[i] = Exact<T>(p.levels[r - 1 + i]) - p.levels[r];
    std::sort(four.begin(), four.end());
    return std::adjacent_find(four.begin(), four.end()) != four.end();
}

// Evaluates the cubic through points r - 1 to r + 2, with point r as the origin. The levels must
// be distinct, or the division for per fails. For levels 0, 10, 20, 30 with values 0, 100, 50,
// 200, the sample 15 has x = 5 and gives 71.875.
template <class T> double cubicAt(const Points<T>& p, int r, T v, double base) {
    const auto dx = [&](int i) -> double {
        return Exact<T>(p.levels[r + i]) - p.levels[r];
    };
    const auto dy = [&](int i) -> double {
        return Exact<T>(p.values[r + i]) - p.values[r];
    };
    const double a = dx(-1), b = dx(1), c = dx(2), ya = dy(-1), yb = dy(1), yc = dy(2), x = Exact<T>(v) - p.levels[r];
    const double aa = a * a, bb = b * b, cc = c * c, aaa = a * aa, bbb = b * bb, ccc = c * cc;
    const double mc = bb * aaa - aa * bbb, mb = aa * ccc - cc * aaa, ma = cc * bbb - bb * ccc;
    const double per = 1 / (mc * c + (b * mb + a * ma)), k1 = (yc * mc + (mb * yb + ma * ya)) * per;
    const double k2 = ((aaa * c - a * ccc) * yb + ((a * bbb - b * aaa) * yc + (b * ccc - bbb * c) * ya)) * per;
    const double k3 = ((b * aa - a * bb) * yc + ((a * cc - aa * c) * yb + (c * bb - cc * b) * ya)) * per;
    // The grouping matters, since results are compared bit by bit and another order of operations
    // may round differently.
    return (k3 * (x * x) + k1) * x + (k2 * (x * x) + base);
}

float mapped(const Points<float>& p, int interpolation, float v) {
    const auto &l = p.levels, &y = p.values;
    // The first interval that contains v wins, which matters for unsorted levels. NaN fails each
    // comparison and so comes back unchanged, like a sample outside the curve.
    for (int k = 0; k + 1 < p.count(); ++k) {
        if (!(v >= l[k] && v < l[k + 1])) continue;
        if (interpolation == InterNearest) return y[k];
        // The first and last intervals borrow the four points of their neighbours. The cubic case
        // needs at least four points, since with fewer r would drop below 1 and point r - 1 would
        // not exist.
        const int r = std::min(std::max(k, 1), p.count() - 3);
        if (interpolation == InterCubicBC && !repeatsLevel(p, r)) return float(cubicAt(p, r, v, y[r]));
        // The slope is computed in float, but the product and the sum in double, with one rounding
        // at the end.
        return float(double(v - l[k]) * ((y[k + 1] - y[k]) / (l[k + 1] - l[k])) + y[k]);
    }
    return v;
}

template <class T> T mapped(const Points<T>& p, int interpolation, T v) {
    constexpr int lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    const auto &l = p.levels, &y = p.values;
    // The search runs backwards, so the last matching interval wins, unlike for floats. With
    // levels 10, 30, 20, 40, the sample 25 takes the value at 20, not at 10. Samples from the last
    // level upwards stay unchanged.
    for (int k = p.count() - 2; k >= 0 && v < l.back(); --k) {
        // Clamping to one past the highest value lets an interval include that value: level 256
        // keeps 255 inside for 8 bits.
        const int from = std::clamp(l[k], lowest, highest + 1), to = std::clamp(l[k + 1], lowest, highest + 1);
        if (l[k + 1] <= l[k] || v < from || v >= to) continue;
        // An interval with a single representable sample yields its first value without
        // interpolation. Between levels -5 and 1 with values 0 and 60, an unsigned 0 therefore
        // gives 0, not the 50 on the line.
        if (interpolation == InterNearest || to - from == 1) return saturated<T>(y[k]);
        const int r = std::min(std::max(k, 1), p.count() - 3);
        if (interpolation == InterCubicBC && !repeatsLevel(p, r))
            return saturated<T>(std::floor(cubicAt(p, r, v, y[r] + 0.5)));
        // Converting before subtracting avoids integer overflow with extreme points.
        const double slope = (double(y[k + 1]) - y[k]) / (double(l[k + 1]) - l[k]);
        // Adding 0.5 before the floor rounds to nearest. From (0, 255) to (256, 0), the sample 128
        // gives 127.5 + 0.5 = 128.
        return saturated<T>(std::floor(v * slope + (y[k] + 0.5 - l[k] * slope)));
    }
    return v;
}

// With any the levels stay unsorted; the other three are sorted, and extreme mixes in numbers from
// the whole 32-bit range.
enum class Order { increasing, repeating, any, extreme };

template <class T> Points<T> randomPoints(int count, Order order, std::mt19937& random) {
    const double span = std::is_same_v<T, float> ? 4000 : std::pow(256, sizeof(T));
    const auto number = [&] {
        if (order == Order::extreme && random() % 3 == 0) return NumberFor<T>(int32_t(random()));
        // Unsigned types get numbers from -0.1 to 1.1 times the span and signed ones from -0.6 to
        // 0.6, so some points fall outside the pixel range. For 8 bits that is about -25 to 281.
        return NumberFor<T>((random() * 0x1p-32 * 1.2 - (std::is_signed_v<T> ? 0.6 : 0.1)) * span);
    };
    Points<T> points;
    for (int k = 0; k < count; ++k) {
        // Points 1, 5, 9 and so on repeat the level before them, which makes empty intervals.
        points.levels.push_back(order == Order::repeating && k % 4 == 1 ? points.levels.back() : number());
        points.values.push_back(number());
    }
    if (order != Order::any) std::sort(points.levels.begin(), points.levels.end());
    return points;
}

template <class T> void checkCurves(ChannelCode code, auto apply, auto applyInPlace) {
    // AC4 has four channels in memory but curves for three; the fourth must pass through
    // unchanged.
    const int channels = std::min<int>(code, 4), colours = code == ChannelsAC4 ? 3 : channels;
    std::mt19937 random(code);
    for (const auto interpolation : interpolations)
        for (const Order order : {Order::increasing, Order::repeating, Order::any, Order::extreme})
            for (const int count : {2, 3, 4, 9, 17, 70}) {
                std::vector<Points<T>> curves;
                // The curves differ in length, and the last is the shortest: count 3 with three
                // colours gives 5, 4 and 3 points.
                for (int c = colours - 1; c >= 0; --c) curves.push_back(randomPoints<T>(count + c, order, random));
                Table<T> table(interpolation, code, curves);
                // Small 16-bit regions with unsorted levels are searched and may pick another
                // interval than the model does. 1500 by 3 makes 4500 pixels, above the limit of
                // 4096 that a later test pins down.
                const bool isSearched = sizeof(T) == 2 && interpolation == InterNearest && order == Order::any;
                const int width = isSearched ? 1500 : random() % 2 ? 300 : widths[random() % std::size(widths)];
                Image<T> src(width, 3, channels, placements[random() % 3]), dst(width, 3, channels, gapless);
                // One sample is placed exactly on a level, where an interval begins.
                src.fillRandom(count).set(0, 0, 0, T(saturated<T>(curves[0].levels[1])));
                if constexpr (std::is_same_v<T, float>) src.set(0, 1, 0, NAN);
                dst = src;
                Image<T> expected = src;
                expected.fill([&](int x, int y, int c) {
                    // One curve with fewer than four points makes the whole table linear, even for
                    // channels whose curves are longer.
                    const int effective = interpolation == InterCubicBC && count < 4 ? InterLinear : interpolation;
                    return c < colours ? mapped(curves[c], effective, src.get(x, y, c)) : src.get(x, y, c);
                });
                // The fourth channel already holds the source's values, so the same expected image
                // serves both calls.
                dst.fill([&](int x, int y, int c) { return c < colours ? 0 : src.get(x, y, c); });
                ASSERT_EQ(apply(src.data(), src.step(), dst.data(), dst.step(), src.size(), table.block), StatusOk);
                ASSERT_TRUE(sameBits(dst, expected)) << interpolation << " " << int(order) << " " << count;
                // This comes last because it overwrites the source.
                ASSERT_EQ(applyInPlace(src.data(), src.step(), src.size(), table.block), StatusOk);
                ASSERT_TRUE(sameBits(src, expected));
            }
}

#define TEST_CURVES(type, T)                                                        \
    TEST(Lut, Of##type) {                                                           \
        checkCurves<T>(ChannelsC1, kroiLUT_##type##_C1R, kroiLUT_##type##_C1IR);    \
        checkCurves<T>(ChannelsC3, kroiLUT_##type##_C3R, kroiLUT_##type##_C3IR);    \
        checkCurves<T>(ChannelsC4, kroiLUT_##type##_C4R, kroiLUT_##type##_C4IR);    \
        checkCurves<T>(ChannelsAC4, kroiLUT_##type##_AC4R, kroiLUT_##type##_AC4IR); \
    }
TEST_CURVES(8u, uint8_t)
TEST_CURVES(16u, uint16_t)
TEST_CURVES(16s, int16_t)
TEST_CURVES(32f, float)

TEST(Lut, KnownEntries) {
    // Besides the interpolated values, the cases pin what happens at the edges: samples below the
    // first level or from the last one on stay as they are, and levels that begin at 300 leave
    // 8-bit samples untouched.
    const struct {
        InterpolationType interpolation;
        Points<uint8_t> points;
        std::vector<uint8_t> inputs, outputs;
    } cases[] = {
        {InterNearest, {{10, 30, 20, 40}, {1, 2, 3, 4}}, {9, 10, 25, 39, 40}, {9, 1, 3, 3, 40}},
        {InterLinear, {{0, 256}, {255, 0}}, {0, 128, 255}, {255, 128, 1}},
        {InterLinear, {{-5, 1, 255}, {0, 60, 255}}, {0, 1}, {0, 60}},
        {InterLinear, {{0, 192, 256, 320, 384}, {0, 96, 128, 160, 192}}, {100, 254, 255}, {50, 127, 128}},
        {InterLinear, {{300, 400}, {7, 9}}, {254, 255}, {254, 255}},
        {InterCubicBC, {{0, 10, 20, 30}, {0, 100, 50, 200}}, {1, 2, 8, 15, 29, 30}, {27, 49, 103, 72, 166, 30}},
        {InterCubicBC, {{0, 100, 300, 400}, {0, 50, 100, 120}}, {150, 254, 255}, {67, 91, 92}},
        {InterCubicBC, {{0, 0, 10, 20}, {5, 5, 55, 105}}, {0, 4, 10, 19}, {5, 25, 55, 100}},  // no cubic: lines
    };
    for (auto [interpolation, points, samples, outputs] : cases) {
        Table<uint8_t> table(interpolation, ChannelsC1, {points});
        // There is only one row, so no second one has to be found through the step.
        kroiLUT_8u_C1IR(samples.data(), 1, {int(samples.size()), 1}, table.block);
        EXPECT_EQ(samples, outputs);
    }
}

// Levels beside one another make a step, and infinite ones hold the ends.
TEST(Lut, OfFloatsTakesLevelsThatAlmostCoincideOrAreInfinite) {
    // The smallest positive float, directly above zero.
    constexpr float afterZero = 0x1p-149f;
    // The cubic cases all expect straight lines. In the last one, 0.75 lies halfway between values
    // 2 and 3 and gives 2.5.
    const struct {
        InterpolationType interpolation;
        Points<float> points;
        std::vector<float> inputs, outputs;
    } cases[] = {
        {InterLinear, {{-1, 0, afterZero, 1}, {0, 0, 2, 2}}, {-0.5, 0, afterZero, 0.5}, {0, 0, 2, 2}},
        {InterLinear, {{-INFINITY, 0, 1, INFINITY}, {3, 3, 5, 5}}, {-INFINITY, -9, 0, 0.5, 9}, {3, 3, 3, 4, 5}},
        {InterCubicBC, {{-INFINITY, 0, 1, INFINITY}, {3, 3, 5, 5}}, {-9, 0.5, 9}, {3, 4, 5}},
        {InterCubicBC, {{-2, -1, 0.75, 0x1.800002p-1}, {2, 4, 11, 11}}, {-1.5, -1, -0.5, 0.75}, {3, 4, 6, 11}},
        {InterCubicBC, {{0, 0.5, 0x1.000002p-1, 1}, {0, 1, 2, 3}}, {0.25, 0.5, 0x1.000002p-1, 0.75}, {0.5, 1, 2, 2.5}},
    };
    for (auto [interpolation, points, samples, outputs] : cases) {
        Table<float> table(interpolation, ChannelsC1, {points});
        kroiLUT_32f_C1IR(samples.data(), 4 * int(samples.size()), {int(samples.size()), 1}, table.block);
        EXPECT_EQ(samples, outputs);
    }
}

TEST(Lut, SmallRegionsSearchUnsortedLevels) {
    Table<uint16_t> table(InterNearest, ChannelsC1, {{{10, 30, 20, 40}, {1, 2, 3, 4}}});
    // Up to 4096 pixels the levels are searched and the first interval around 25, from 10 to 30,
    // gives 1. One pixel more, and the last one, from 20 to 40, gives 3.
    for (const auto& [width, expected] : {std::pair(4096, 1), {4097, 3}}) {
        std::vector<uint16_t> row(width, 25);
        kroiLUT_16u_C1IR(row.data(), 1, {width, 1}, table.block);
        EXPECT_EQ(row.back(), expected);
    }
}

TEST(Lut, Sizes) {
    // For 8-bit data the size does not grow with the number of levels, so even INT32_MAX is
    // accepted, whereas for floats it is too large. The refusals also fix an order: the channel
    // code and the level counts are reported before the unsupported data type.
    const struct {
        InterpolationType interpolation;
        DataType type;
        ChannelCode channels;
        int counts[4], sizeOrStatus;
    } cases[] = {
        {InterCubicBC, DataType8u, ChannelsAC4, {2, 2, 2}, 1056},
        {InterNearest, DataType16u, ChannelsC1, {5}, 131400},
        {InterNearest, DataType16u, ChannelsC3, {2, 2, 2}, 393568},
        {InterNearest, DataType16s, ChannelsAC4, {2, 2, 2}, 393504},
        {InterNearest, DataType32f, ChannelsC1, {5}, 328},
        {InterLinear, DataType32f, ChannelsC4, {2, 2, 2, 2}, 384},
        {InterCubicBC, DataType32f, ChannelsC1, {4}, 424},
        {InterCubicBC, DataType32f, ChannelsC3, {4, 4, 3}, 480},
        {InterLinear, DataType8u, ChannelsC3, {INT32_MAX, INT32_MAX, 2}, 1056},
        {InterLinear, DataType32f, ChannelsC3, {INT32_MAX, INT32_MAX, 4}, StatusSizeTooLarge},
        {InterCubic, DataType8u, ChannelsC1, {}, StatusBadInterpolation},
        {InterLinear, DataType32s, ChannelCode(2), {}, StatusBadChannel},
        {InterLinear, DataType32s, ChannelsC3, {2, 1, 2}, StatusTooFewLutLevels},
        {InterLinear, DataType32s, ChannelsC1, {2}, StatusUnsupportedDataType},
    };
    for (const auto& each : cases) {
        int size = 0;
        const int status = kroiLUT_GetSize(each.interpolation, each.type, each.channels, {1, 1}, each.counts, &size);
        // Success is 0, so the sum is the size then; after a refusal it equals the status only if
        // size was left at 0.
        EXPECT_EQ(status + size, each.sizeOrStatus);
    }
}

TEST(Lut, ChecksArgumentsInOrder) {
    // The first curve has too few levels and the second has no points, so the status tells which
    // fault was met first.
    const int32_t two[] = {0, 1}, *const points[] = {two, nullptr, two};
    const int counts[] = {1, 2, 2};
    Block spec(512);
    EXPECT_EQ(kroiLUT_Init_8u(InterCubic, ChannelsC3, {0, 1}, nullptr, points, counts, spec), StatusBadInterpolation);
    EXPECT_EQ(kroiLUT_Init_8u(InterLinear, ChannelsC3, {0, 1}, nullptr, points, counts, spec), StatusBadSize);
    EXPECT_EQ(kroiLUT_Init_8u(InterLinear, ChannelCode(2), {1, 1}, points, points, counts, spec), StatusBadChannel);
    EXPECT_EQ(kroiLUT_Init_8u(InterNearest, ChannelsC3, {1, 1}, points, points, counts, spec), StatusNullPointer);
    // Nearest 16-bit tables report the short first curve, while the same arguments give a null
    // pointer for 8 bits and for linear 16 bits.
    EXPECT_EQ(kroiLUT_Init_16u(InterNearest, ChannelsC3, {1, 1}, points, points, counts, spec), StatusTooFewLutLevels);
    EXPECT_EQ(kroiLUT_Init_16u(InterLinear, ChannelsC3, {1, 1}, points, points, counts, spec), StatusNullPointer);

    Table<uint8_t> table(InterLinear, ChannelsC1, {{{0, 1}, {0, 1}}});
    uint8_t pixel[4] = {};
    EXPECT_EQ(q6::load((const uint32_t*)table.block), 0x1234577u);
    EXPECT_EQ(kroiLUT_8u_C3IR(pixel, 0, {0, 1}, nullptr), StatusNullPointer);
    EXPECT_EQ(kroiLUT_8u_C3IR(pixel, 0, {0, 1}, table.block), StatusBadStep);
    EXPECT_EQ(kroiLUT_8u_C3IR(pixel, 1, {0, 1}, table.block), StatusBadSize);
    // The table was built for one channel, so the three-channel function refuses it, but only
    // after pointer, step and size have passed.
    EXPECT_EQ(kroiLUT_8u_C3IR(pixel, 1, {1, 1}, table.block), StatusBadArgument);
}

TEST(Lut, RefusalLeavesEarlierChannelsButNoSignature) {
    const int32_t two[] = {3, 9}, *const points[] = {two, two, two, two};
    // Only the fourth count is too small, so three channels are processed before the refusal.
    const int counts[] = {2, 2, 2, 1};
    Block maps(524576);
    const auto& record = *(const q6::lookup::LutRecord*)maps;
    const uint32_t soiled = record.signature;
    EXPECT_EQ(kroiLUT_Init_16u(InterNearest, ChannelsC4, {1, 1}, points, points, counts, maps), StatusTooFewLutLevels);
    // Each channel has 65536 entries, so this is entry 8 of the third one. It lies between levels
    // 3 and 9 and holds the value at 3.
    EXPECT_EQ(((const uint16_t*)record.tableBase)[2 * 65536 + 8], 3);
    EXPECT_TRUE(record.signature == soiled);

    // The third curve is missing, so the second must already be stored when the call fails.
    const float floats[] = {3, 9}, *const curves[] = {floats, floats, nullptr};
    Block copies(376);
    EXPECT_EQ(kroiLUT_Init_32f(InterLinear, ChannelsC3, {1, 1}, curves, curves, counts, copies), StatusNullPointer);
    const auto second = q6::lookup::curveIn<float>(*(const q6::lookup::LutRecord*)copies, 1);
    ASSERT_EQ(second.count, 2);
    EXPECT_EQ(second.level(1), 9);
}

// The first interval is empty and has no coefficients; samples outside the curve must not be computed with them.
TEST(Lut, RunsCleanly) {
    for (const auto interpolation : interpolations) {
        const Points<float> points = {{0, 0, 10, 20, 50}, {1, 2, 3, 4, 5}};
        Table<float> table(interpolation, ChannelsAC4, {points, points, points});
        Image<float> image(7, 3, 4);
        // 5 lies between 0 and 10, so at least one sample is inside the curve.
        image.fillRandom(1).set(0, 0, 0, 5);
        EXPECT_TRUE(runsCleanly([&] { kroiLUT_32f_AC4IR(image.data(), image.step(), image.size(), table.block); }));
    }
}

// ---- Palettes

// An entry is `perEntry` elements of the destination.
template <class From, class To, int channels = 1, int colours = channels, int perEntry = 1>
void checkPalette(auto apply) {
    // Widths below the full size of an element leave upper bits in the samples that must not
    // affect the index.
    for (const int bits : {1, 4, 5, 8, 8 * int(sizeof(From))}) {
        std::mt19937 random(bits);
        std::vector<Constants<To>> tables;
        for (int c = 0; c < colours; ++c) tables.emplace_back(perEntry << bits, std::ref(random));
        // The pointers are collected once all tables exist, since a growing vector may move its
        // elements.
        const std::vector<const To*> pointers(tables.begin(), tables.end());
        for (const int width : widths) {
            Image<From> src(width, 2, channels, placements[width % 3]);
            Image<To> dst(width, 2, channels * perEntry, placements[width % 3]), expected = dst.fillRandom(1);
            src.fillRandom(width);
            expected.fill([&](int x, int y, int c) {
                if (c / perEntry >= colours) return dst.get(x, y, c);
                // Only the low bits select an entry. With 4 bits and three elements per entry,
                // sample 0x35 selects entry 5, and its last element is at 5 * 3 + 2 = 17.
                return tables[c / perEntry][src.get(x, y, c / perEntry) % (1 << bits) * perEntry + c % perEntry];
            });
            // Single-channel functions take the table itself, the others an array of tables.
            if constexpr (channels == 1)
                apply(src.data(), src.step(), dst.data(), dst.step(), src.size(), pointers[0], bits);
            else apply(src.data(), src.step(), dst.data(), dst.step(), src.size(), pointers.data(), bits);
            ASSERT_TRUE(sameBits(dst, expected)) << bits;
        }
    }
}

TEST(Palette, AllForms) {
    checkPalette<uint8_t, uint8_t>(kroiLUTPalette_8u_C1R);
    checkPalette<uint8_t, uint8_t, 3>(kroiLUTPalette_8u_C3R);
    checkPalette<uint8_t, uint8_t, 4>(kroiLUTPalette_8u_C4R);
    checkPalette<uint8_t, uint8_t, 4, 3>(kroiLUTPalette_8u_AC4R);
    // The last argument makes each entry three bytes, written as one 24-bit pixel.
    checkPalette<uint8_t, uint8_t, 1, 1, 3>(kroiLUTPalette_8u24u_C1R);
    checkPalette<uint8_t, uint32_t>(kroiLUTPalette_8u32u_C1R);
    checkPalette<uint16_t, uint16_t>(kroiLUTPalette_16u_C1R);
    checkPalette<uint16_t, uint16_t, 3>(kroiLUTPalette_16u_C3R);
    checkPalette<uint16_t, uint16_t, 4>(kroiLUTPalette_16u_C4R);
    checkPalette<uint16_t, uint16_t, 4, 3>(kroiLUTPalette_16u_AC4R);
    checkPalette<uint16_t, uint8_t>(kroiLUTPalette_16u8u_C1R);
    checkPalette<uint16_t, uint8_t, 1, 1, 3>(kroiLUTPalette_16u24u_C1R);
    checkPalette<uint16_t, uint32_t>(kroiLUTPalette_16u32u_C1R);
}

TEST(Palette, ChecksArgumentsInOrder) {
    uint8_t p[8] = {};
    const uint8_t *const tables[] = {p, p, p}, *const two[] = {p, p, nullptr};
    // The order is the array of tables, the size, the single tables, the number of bits and then
    // the steps.
    EXPECT_EQ(kroiLUTPalette_8u_C3R(p, 0, p, 0, {0, 1}, nullptr, 0), StatusNullPointer);
    EXPECT_EQ(kroiLUTPalette_8u_C3R(p, 0, p, 0, {0, 1}, two, 0), StatusBadSize);
    EXPECT_EQ(kroiLUTPalette_8u_C3R(p, 0, p, 0, {1, 1}, two, 0), StatusNullPointer);
    EXPECT_EQ(kroiLUTPalette_8u_C3R(p, 0, p, 0, {1, 1}, tables, 9), StatusOutOfRange);
    // A row would need 2^32 bytes, which wraps to 0 in 32 bits and would then seem to fit the step
    // of 4.
    EXPECT_EQ(kroiLUTPalette_8u_AC4R(p, 4, p, 4, {1 << 30, 1}, tables, 1), StatusBadStep);
    EXPECT_EQ(kroiLUTPalette_8u24u_C1R(p, 1, p, 2, {1, 1}, p, 1), StatusBadStep);
}

}  // namespace
