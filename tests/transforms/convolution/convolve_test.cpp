#include <kro/convolution.h>

#include <array>
#include <cmath>

#include "support/memory.h"
#include "support/rounding.h"

using namespace test;

namespace {

constexpr Placement whole = {4, 24};  // floats step by whole elements
constexpr unsigned full = ShapeFull, valid = ShapeValid;

template <class T> auto functionOf(int channels) {
    const int i = channels / 2;
    if constexpr (sizeof(T) == 1) return std::array{kroiConv_8u_C1R, kroiConv_8u_C3R, kroiConv_8u_C4R}[i];
    else if constexpr (sizeof(T) == 2) return std::array{kroiConv_16s_C1R, kroiConv_16s_C3R, kroiConv_16s_C4R}[i];
    else return std::array{kroiConv_32f_C1R, kroiConv_32f_C3R, kroiConv_32f_C4R}[i];
}

template <class T> Image<T> randomImage(Size2D size, int channels, unsigned seed) {
    return Image<T>(size.width, size.height, channels, whole).fillRandom(seed);
}

template <class T> Image<T> convolved(const Image<T>& a, const Image<T>& b, unsigned algType, int divisor = 1) {
    const bool isValid = algType & valid;
    Image<T> dst(isValid ? std::abs(a.width - b.width) + 1 : a.width + b.width - 1,
                 isValid ? std::abs(a.height - b.height) + 1 : a.height + b.height - 1, a.channels, whole);
    dst.fillRandom(9);
    int bytes = 0;
    EXPECT_EQ(StatusOk, kroiConvGetBufferSize(a.size(), b.size(), dataTypeOf<T>, a.channels, algType, &bytes));
    Block buffer(bytes);
    const auto call = [&](auto... divisors) {
        return functionOf<T>(a.channels)(a.data(), a.step(), a.size(), b.data(), b.step(), b.size(), dst.data(),
                                         dst.step(), divisors..., algType, buffer);
    };
    if constexpr (sizeof(T) == 4) EXPECT_EQ(StatusOk, call());
    else EXPECT_EQ(StatusOk, call(divisor));
    EXPECT_TRUE(dst.guardsIntact());
    return dst;
}

// The terms of one element of the full convolution.
template <class T> struct Terms {
    const Image<T>&src, &kernel;
    int x, y, c;

    template <class Number> Number at(int column, int row) const {
        const bool exists = column >= 0 && column < kernel.width && x >= column && x - column < src.width;
        return exists ? Number(src.get(x - column, y - row, c)) * Number(kernel.get(column, row, c)) : 0;
    }
    int lastRow() const { return std::min(y, kernel.height - 1); }
    int firstRow() const { return std::max(y - src.height + 1, 0); }
    double exact() const {
        double sum = 0;
        for (int row = firstRow(); row <= lastRow(); ++row)
            for (int column = 0; column < kernel.width; ++column) sum += at<double>(column, row);
        return sum;
    }
    float pair(int first, int second, int row) const {
        return float(std::min<int64_t>(at<int64_t>(first, row) + at<int64_t>(second, row), INT32_MAX));
    }
};

template <class T, class Value>
Image<T> expectedOf(const Image<T>& like, const Image<T>& src, const Image<T>& kernel, unsigned shape, Value value) {
    const int left = shape == valid ? kernel.width - 1 : 0, top = shape == valid ? kernel.height - 1 : 0;
    return Image<T>(like).fill([&](int x, int y, int c) { return value(Terms<T>{src, kernel, x + left, y + top, c}); });
}

// Calls check(source, kernel) for kernel widths around every group of taps, and sources a little and much wider.
template <class T, class Check> void forManySizes(int channels, Check check) {
    for (const int taps : {1, 2, 3, 4, 5, 6, 7, 8, 9, 12, 15, 16, 19})
        for (const int more : {0, 1, 2, 6, 7, 8, 21}) {
            SCOPED_TRACE(testing::Message() << channels << " channels, " << taps << " taps, " << more << " more");
            check(randomImage<T>({taps + more, 4}, channels, 1), randomImage<T>({taps, 3}, channels, 2));
        }
}

// A pass of up to eight taps, absent ones being 0.
float fullPass(float d, const float (&t)[8]) {
    return ((((t[4] + t[5]) + (t[6] + t[7]) + d) + t[0]) + t[3]) + (t[1] + t[2]);
}
float validPass(float d, const float (&p)[8], int taps) {
    if (taps == 5) return (((d + p[0]) + p[4]) + p[3]) + (p[1] + p[2]);
    return (((((d + p[0]) + p[3]) + (p[1] + p[2])) + p[4]) + p[5]) + (p[6] + p[7]);
}

// pass(sum, first tap, taps, row) over the eights of all rows, then over their rests.
template <class Pass> float inPasses(const Terms<float>& terms, Pass pass) {
    const int eights = terms.kernel.width / 8 * 8, rest = terms.kernel.width % 8;
    float sum = 0;
    for (int row = terms.lastRow(); row >= terms.firstRow(); --row)
        for (int first = 0; first < eights; first += 8) sum = pass(sum, first, 8, row);
    for (int row = terms.lastRow(); rest && row >= terms.firstRow(); --row) sum = pass(sum, eights, rest, row);
    return sum;
}

float fullFloat(const Terms<float>& terms) {
    return inPasses(terms, [&](float d, int first, int taps, int row) {
        float t[8];
        for (int i = 0; i < 8; ++i) t[i] = terms.at<float>(first + i, row);
        const int past = terms.x - first - terms.src.width;
        if (terms.src.channels == 1) return taps == 4 && past >= 0 ? d + fullPass(0, t) : fullPass(d, t);
        if (past == -1 && terms.src.width % 2) return d + fullPass(0, t);
        if (taps == 8 && past == 4) return (d + t[5]) + (t[6] + t[7]);
        return taps == 8 && past == 5 && terms.c > 0 ? (d + t[6]) + t[7] : fullPass(d, t);
    });
}

float validOfThree(const Terms<float>& terms) {
    const int last = terms.kernel.width - 1;
    const bool isApart = terms.x == terms.src.width - 1 && (terms.x - last) % 2 == 0;
    return inPasses(terms, [&](float d, int first, int taps, int row) {
        float p[8];
        for (int i = 0; i < 8; ++i) p[i] = terms.at<float>(last - first - i, row);
        return isApart ? d + validPass(0, p, taps) : validPass(d, p, taps);
    });
}

float validOfFour(const Terms<float>& terms) {
    float sum = 0;
    for (int row = terms.lastRow(); row >= 0; --row) {
        float apart = 0;
        for (int i = terms.kernel.width - 1; i >= 0; --i) apart += terms.at<float>(i, row);
        if (terms.src.width - terms.kernel.width < 7) {
            sum += apart;
            continue;
        }
        for (int i = terms.kernel.width - 1; i >= 0; i -= 4) {
            const auto q = [&](int k) {
                return terms.at<float>(i - k, row);
            };
            if (i >= 3) sum = ((q(2) + q(1)) + q(0)) + (q(3) + sum);
            else if (i == 2) sum = (q(1) + q(0)) + (q(2) + sum);
            else sum = (sum + q(1)) + q(0);
        }
    }
    return sum;
}

float fullShorts(const Terms<int16_t>& terms) {
    const int width = terms.src.width, channels = terms.src.channels;
    float sum = 0;
    for (int row = terms.lastRow(); row >= terms.firstRow(); --row) {
        for (int i = 0; width < 4 && i < terms.kernel.width; ++i) sum += terms.pair(i, -1, row);
        for (int i = 0; width >= 4 && i < terms.kernel.width; i += 4) {
            const float first = terms.pair(i, i + 1, row), second = terms.pair(i + 2, i + 3, row);
            const bool isInOrder = channels == 1 ? terms.x - i != width || width % 4 != 0
                                                 : terms.x - i == 2 && (channels == 4 || terms.c < 2);
            sum = isInOrder ? (sum + first) + second : (sum + second) + first;
        }
    }
    return sum;
}

float validShorts(const Terms<int16_t>& terms) {
    const int taps = terms.kernel.width, rows = terms.kernel.height, channels = terms.src.channels;
    const bool isLastRow = terms.y == terms.src.height - 1;
    float sum = 0;
    for (int j = 0; j < rows; ++j) {
        const int row = channels == 4 && isLastRow ? (rows - j) % rows : rows - 1 - j;
        int width = terms.src.width - taps + 1;
        if (isLastRow && row == 0) width = terms.x == terms.src.width - 1 ? 1 : width - 1;
        const bool isNarrow = channels == 3 && width + taps < 12;
        float apart = 0;
        int i = taps - 1;
        for (; i >= (isNarrow ? taps % 4 : 0); i -= 2) (isNarrow ? apart : sum) += terms.pair(i, i - 1, row);
        for (; i >= 0; --i) apart += terms.pair(i, -1, row);
        sum += apart;
    }
    return sum;
}

// Four partial sums along the window, whose blocks begin on 16-byte boundaries of the source.
float fewValidShorts(const Terms<int16_t>& terms) {
    const int taps = terms.kernel.width;
    float sum = 0;
    for (int row = terms.lastRow(); row >= 0; --row) {
        const uintptr_t start =
            uintptr_t(terms.src.data()) + (terms.y - row) * terms.src.step() + 2 * (terms.x - taps + 1);
        const int lead = taps >= 16 ? int(-start % 16 / 2) : 0;
        std::vector<int> blocks(lead, 1);
        blocks.insert(blocks.end(), 2 * (taps / 16 - (lead > 0)), 8);
        for (const int tail : {lead ? 16 - lead : 0, taps % 16})
            for (const int block : {8, 4, 2, 1})
                if (tail & block) blocks.push_back(block);
        float parts[4] = {};
        int tap = taps - 1;
        for (const int block : blocks) {
            for (int i = 0; i < block; i += 2) parts[i / 2] += terms.pair(tap - i, block > 1 ? tap - i - 1 : -1, row);
            tap -= block;
        }
        sum += (parts[0] + parts[2]) + (parts[1] + parts[3]);
    }
    return sum;
}

template <class T> T scaled(float sum, int divisor) {
    return saturated<T>(std::nearbyint(sum * (1.0f / float(divisor))));
}

template <class T> void expectNearDefinition(Size2D srcSize, Size2D kernelSize, int channels, unsigned algType) {
    SCOPED_TRACE(testing::Message() << dataTypeOf<T> << ", " << channels << " channels, " << srcSize.width << ", "
                                    << algType);
    const Image<T> src = randomImage<T>(srcSize, channels, 3), kernel = randomImage<T>(kernelSize, channels, 4);
    const int area = kernelSize.width * kernelSize.height,
              divisor = sizeof(T) == 4 ? 1 : area * (sizeof(T) == 1 ? 200 : 9000);
    const Image<T> actual = convolved(kernel, src, algType, divisor);
    const bool isValid = algType & valid;
    for (int y = 0; y < actual.height; ++y)
        for (int i = 0; i < actual.width * channels; ++i) {
            const Terms<T> terms = {src, kernel, i / channels + isValid * (kernel.width - 1),
                                    y + isValid * (kernel.height - 1), i % channels};
            if constexpr (sizeof(T) == 4) ASSERT_NEAR(terms.exact(), actual.get(0, y, i), 8 + area);
            else ASSERT_NEAR(saturated<T>(std::round(terms.exact() / divisor)), actual.get(0, y, i), 1);
        }
}

}  // namespace

TEST(Conv, floatsAreAddedInTheirFixedOrder) {
    for (const int channels : {1, 3, 4})
        forManySizes<float>(channels, [&](const Image<float>& src, const Image<float>& kernel) {
            if (channels < 4) {
                const Image<float> actual = convolved(src, kernel, AlgDirect | full);
                ASSERT_TRUE(sameBits(actual, expectedOf(actual, src, kernel, full, fullFloat)));
            }
            if (channels > 1) {
                const Image<float> actual = convolved(src, kernel, AlgDirect | valid);
                ASSERT_TRUE(sameBits(
                    actual, expectedOf(actual, src, kernel, valid, channels == 3 ? validOfThree : validOfFour)));
            }
        });
}

TEST(Conv, shortsAreAddedInTheirFixedOrder) {
    for (const int channels : {1, 3, 4})
        forManySizes<int16_t>(channels, [&](const Image<int16_t>& src, const Image<int16_t>& kernel) {
            for (const unsigned shape : {full, valid}) {
                if (channels == 1 && shape == valid) continue;
                for (const int divisor : {65536, -150001}) {
                    const Image<int16_t> actual = convolved(src, kernel, AlgDirect | shape, divisor);
                    ASSERT_TRUE(sameBits(actual, expectedOf(actual, src, kernel, shape, [&](const auto& terms) {
                                             return scaled<int16_t>(
                                                 shape == full ? fullShorts(terms) : validShorts(terms), divisor);
                                         })));
                }
            }
        });
}

TEST(Conv, fewResultsOfALargeKernelOfShorts) {
    for (const int taps : {15, 16, 39}) {
        const Image<int16_t> src = randomImage<int16_t>({taps + 10, 42}, 1, 1),
                             kernel = randomImage<int16_t>({taps, 30}, 1, 2);
        const Image<int16_t> actual = convolved(src, kernel, AlgAuto | valid, 300000);
        EXPECT_TRUE(sameBits(actual, expectedOf(actual, src, kernel, valid, [](const auto& terms) {
                                 return scaled<int16_t>(fewValidShorts(terms), 300000);
                             })));
    }
}

TEST(Conv, aSingleProductKeepsTheSignOfItsZero) {
    const Image<float> src(9, 2, 1, whole), kernel = Image<float>(1, 1).fill([](int, int, int) { return -1; });
    const Image<float> actual = convolved(src, kernel, full);
    EXPECT_TRUE(std::signbit(actual.get(8, 0)));
    EXPECT_FALSE(std::signbit(actual.get(8, 1)));  // later rows are added to +0
}

TEST(Conv, bytesAreExactUntilTheyAreScaled) {
    for (const int channels : {1, 3, 4})
        forManySizes<uint8_t>(channels, [&](const Image<uint8_t>& src, const Image<uint8_t>& kernel) {
            for (const unsigned shape : {full, valid})
                for (const int divisor : {2048, 400 * kernel.width + 1, -1}) {
                    const Image<uint8_t> actual = convolved(src, kernel, AlgDirect | shape, divisor);
                    ASSERT_TRUE(sameBits(actual, expectedOf(actual, src, kernel, shape, [&](const auto& terms) {
                                             const float sum = float(terms.exact());
                                             if (shape == valid || src.width >= 4) return scaled<uint8_t>(sum, divisor);
                                             return saturated<uint8_t>(
                                                 std::floor(sum * (1.0f / float(divisor)) + 0.5f));
                                         })));
                }
        });
}

TEST(Conv, halves) {
    const auto halved = [](int width, Size2D kernelSize, unsigned shape) {
        Image<uint8_t> src(width, kernelSize.height), kernel(kernelSize.width, kernelSize.height);
        src.fill([](int, int, int) { return 1; });
        kernel.set(0, 0, 0, 5);
        return convolved(src, kernel, AlgDirect | shape, 2).get(0, 0);
    };
    EXPECT_EQ(3, halved(3, {1, 1}, full));
    EXPECT_EQ(2, halved(4, {1, 1}, full));
    const CallersRounding upward(_MM_ROUND_UP);
    EXPECT_EQ(3, halved(17, {3, 1}, valid));
    EXPECT_EQ(2, halved(18, {3, 1}, valid));  // wide rows shift
    EXPECT_EQ(2, halved(60, {30, 30}, valid));
}

TEST(Conv, sumsOfLargeKernelsDoNotWrap) {
    const auto white = [](int, int, int) {
        return 255;
    };
    for (const int channels : {1, 3}) {
        const Image<uint8_t> src = Image<uint8_t>(216, 200, channels).fill(white);
        const Image<uint8_t> kernel = Image<uint8_t>(200, 200, channels).fill(white);
        EXPECT_EQ(155, convolved(src, kernel, AlgDirect | valid, 1 << 24).get(16, 0));
        EXPECT_EQ(100, convolved(src, kernel, AlgDirect | valid, 26010000).get(3, 0));
    }
}

TEST(Conv, everyPathIsNearTheDefinition) {
    const struct {
        Size2D src, kernel;
        unsigned algType;
    } cases[] = {{{70, 41}, {5, 3}, AlgFft | full},       {{20, 9}, {11, 12}, AlgFft | full},
                 {{60, 3}, {2, 9}, AlgFft | full},        {{1, 1}, {1, 1}, AlgFft | full},
                 {{75, 40}, {7, 4}, AlgFft | valid},      {{9, 9}, {1, 1}, AlgFft | valid},
                 {{45, 25}, {37, 17}, AlgAuto | valid},   {{12, 60}, {9, 50}, AlgAuto | valid},
                 {{50, 30}, {22, 21}, AlgDirect | valid}, {{40, 9}, {4, 5}, AlgAuto | valid},
                 {{23, 5}, {6, 7}, AlgAuto | full},       {{3, 5}, {2, 7}, AlgAuto | full}};
    for (const auto& each : cases)
        for (const int channels : {1, 3, 4}) {
            expectNearDefinition<uint8_t>(each.src, each.kernel, channels, each.algType);
            expectNearDefinition<int16_t>(each.src, each.kernel, channels, each.algType);
            expectNearDefinition<float>(each.src, each.kernel, channels, each.algType);
        }
}

TEST(Conv, runsCleanly) {
    const Image<uint8_t> bytes = randomImage<uint8_t>({60, 30}, 1, 1), kernel = randomImage<uint8_t>({19, 19}, 1, 2);
    const Image<float> floats = randomImage<float>({31, 30}, 3, 1), taps = randomImage<float>({9, 5}, 3, 2);
    for (const unsigned algorithm : {AlgDirect, AlgFft})
        for (const unsigned shape : {full, valid}) {
            EXPECT_TRUE(runsCleanly([&] { convolved(bytes, kernel, algorithm | shape, 50000); }));
            EXPECT_TRUE(runsCleanly([&] { convolved(floats, taps, algorithm | shape); }));
        }
    for (const int width : {9, 24, 61})  // the linear filter's ways for narrow and wide results
        for (const int side : {2, 8})
            for (const unsigned shape : {full, valid}) {
                const auto shorts = randomImage<int16_t>({width, 30}, 1, 1);
                const auto square = randomImage<int16_t>({side, side}, 1, 2);
                EXPECT_TRUE(runsCleanly([&] { convolved(shorts, square, shape, 50000); })) << width << ", " << side;
            }
    const Image<uint8_t> narrow = randomImage<uint8_t>({14, 60}, 1, 1), small = randomImage<uint8_t>({5, 5}, 1, 2);
    EXPECT_TRUE(runsCleanly([&] { convolved(narrow, small, AlgDirect | valid, 5000); }));  // on its side
}

TEST(Conv, statusesAndSizes) {
    uint8_t pixel[1] = {}, buffer[128];
    const auto call = [&](Size2D first, int step, int divisor, unsigned algType, uint8_t* work) {
        return kroiConv_8u_C1R(pixel, step, first, pixel, 1, {1, 2}, pixel, 1, divisor, algType, work);
    };
    EXPECT_EQ(StatusBadSize, call({0, 1}, 0, 1, 0, buffer));
    EXPECT_EQ(StatusBadStep, call({1, 1}, 0, 1, 0, nullptr));
    EXPECT_EQ(StatusNullPointer, call({1, 1}, 1, 0, 0, nullptr));
    EXPECT_EQ(StatusZeroKernelDivisor, call({1, 1}, 1, 0, 3, buffer));
    EXPECT_EQ(StatusBadAlgType, call({1, 1}, 1, 1, ShapeSame, buffer));
    EXPECT_EQ(StatusBadSize, call({2, 1}, 1, 1, valid, buffer));

    const struct {
        Size2D src, kernel;
        DataType type;
        int channels;
        unsigned algType;
        StatusCode status;
        int bytes;
    } cases[] = {{{99, 99}, {9, 9}, DataType32f, 1, AlgDirect, StatusOk, 64},
                 {{99, 99}, {9, 9}, DataType16s, 3, 0x100, StatusOk, 1344 + 64},
                 {{99, 99}, {9, 9}, DataType8u, 1, valid, StatusOk, 4 * (4 * 81 + 91) + 64},
                 {{9, 9}, {9, 9}, DataType8u, 2, 3, StatusBadAlgType, -1},
                 {{9, 9}, {9, 9}, DataType8u, 2, ShapeSame, StatusUnsupportedChannels, -1},
                 {{9, 9}, {9, 9}, DataType16u, 1, ShapeSame, StatusBadAlgType, 0},
                 {{9, 9}, {9, 9}, DataType16u, 1, full, StatusUnsupportedDataType, 0},
                 {{10, 5}, {5, 10}, DataType8u, 1, valid, StatusBadSize, 0},
                 {{65536, 65536}, {65536, 65536}, DataType8u, 1, full, StatusSizeTooLarge, 0},
                 {{INT32_MAX, INT32_MAX}, {INT32_MAX, 1}, DataType32f, 4, AlgFft, StatusSizeTooLarge, 0}};
    for (const auto& each : cases) {
        int bytes = -1;
        EXPECT_EQ(each.status,
                  kroiConvGetBufferSize(each.src, each.kernel, each.type, each.channels, each.algType, &bytes));
        EXPECT_EQ(each.bytes, bytes);
    }
}
