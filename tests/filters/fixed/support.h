// The regions, borders and buffers that the fixed filters are tried with.
#pragma once

#include <kro/fixed_filters.h>

#include "filters/linear/support.h"
#include "support/rounding.h"
#include "support/vast_memory.h"

namespace test {

template <class From, class To, class Value>
using FixedFilter = StatusCode(const From*, int, To*, int, Size2D, MaskSize, unsigned, Value, uint8_t*);
using SizeQuery = StatusCode(Size2D, MaskSize, DataType, DataType, int, int*);

inline MaskSize maskOf(int radius) { return radius == 1 ? Mask3x3 : Mask5x5; }

template <class T>
Bordered<T> randomRegion(Size2D size, int channels, int radius, unsigned border, Placement placement) {
    Bordered<T> region(size, channels, radius, border, placement);
    region.image.fillRandom(unsigned(size.width + 41 * size.height) + border);
    return region;
}

// Calls check(region, border) for regions around every limit of cuts and steps, and one too large to be copied whole.
// Floats meet every rounding mode on the way.
template <class Check> void forRegionsAndBorders(std::initializer_list<unsigned> kinds, int pixelBytes, Check check) {
    unsigned turn = 0;
    const auto run = [&](Size2D region, unsigned border) {
        SCOPED_TRACE(testing::Message() << "border " << border << ", rounding " << turn % 4);
        const CallersRounding rounding(roundingModes[turn++ % 4]);
        if (!testing::Test::HasFailure()) check(region, border);
    };
    std::mt19937 random(1);
    for (const int width : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 16, 17, 20, 35})
        for (const int height : {1, 2, 3, 4, 5, 6, 9}) {
            const unsigned kind = kinds.begin()[random() % kinds.size()];
            run({width, height}, kind);
            run({width, height}, height == 2 ? unsigned(BorderInMem) : kind | (random() & BorderInMem));
        }
    run({83, 100 / pixelBytes}, kinds.begin()[kinds.size() - 1]);
}

inline int bufferSize(SizeQuery* query, Size2D region, MaskSize mask, DataType from, DataType to, int channels) {
    int bytes = 0;
    const StatusCode status = query(region, mask, from, to, channels, &bytes);
    return status == StatusOk ? bytes : status;
}

// A 5x5 filter of one channel gives the same in rows that lie two gigabytes apart as in packed ones.
template <class From, class To> void checkDistantRows(FixedFilter<From, To, From>* filter, SizeQuery* query) {
    constexpr Size2D region = {900, 9};  // too large to be copied whole
    constexpr int64_t step = 0x7FFF0000;
    const VastMemory memory(step * region.height);
    if (!memory.data()) GTEST_SKIP() << "no address space";
    const auto sourceRow = [&](int y) {
        return (From*)(memory.data() + y * step);
    };
    const auto resultRow = [&](int y) {
        return (To*)(sourceRow(y) + region.width);
    };

    Image<From> src(region.width, region.height, 1, gapless);
    Image<To> packed(region.width, region.height, 1, gapless), distant(packed);
    src.fillRandom(1);
    for (int y = 0; y < region.height; ++y)
        for (int x = 0; x < region.width; ++x) sourceRow(y)[x] = src.get(x, y, 0);
    Block buffer(bufferSize(query, region, Mask5x5, dataTypeOf<From>, dataTypeOf<To>, 1));
    filter(src.data(), src.step(), packed.data(), packed.step(), region, Mask5x5, BorderReplicate, 0, buffer);
    EXPECT_EQ(StatusOk, filter(sourceRow(0), step, resultRow(0), step, region, Mask5x5, BorderReplicate, 0, buffer));
    distant.fill([&](int x, int y, int) { return resultRow(y)[x]; });
    EXPECT_TRUE(sameBits(distant, packed));
}

// Which of five rows of results a destination step of 0 leaves: in the first and last column, and between them.
struct RowsLeft {
    int atSides, between;
};

template <class From, class To>
void checkStepOfZero(FixedFilter<From, To, From>* filter, SizeQuery* query, RowsLeft left) {
    Image<From> src(9, 5, 1, gapless);
    Image<To> all(9, 5, 1, gapless), one(9, 1), expected(one);
    src.fillRandom(1);
    Block buffer(bufferSize(query, src.size(), Mask3x3, dataTypeOf<From>, dataTypeOf<To>, 1));
    filter(src.data(), src.step(), all.data(), all.step(), src.size(), Mask3x3, BorderReplicate, 0, buffer);
    EXPECT_EQ(StatusOk, filter(src.data(), src.step(), one.data(), 0, src.size(), Mask3x3, BorderReplicate, 0, buffer));
    expected.fill([&](int x, int, int) { return all.get(x, x == 0 || x == 8 ? left.atSides : left.between); });
    EXPECT_TRUE(sameBits(one, expected));
}

}  // namespace test
