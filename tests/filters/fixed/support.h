// A region with exactly the memory around it that its border type promises, and what a mask sees of it.
#pragma once

#include <kro/fixed_filters.h>
#include <sys/mman.h>

#include "filters/linear/support.h"
#include "support/rounding.h"

namespace test {

template <class From, class To, class Value>
using FixedFilter = StatusCode(const From*, int, To*, int, Size2D, MaskSize, unsigned, Value, uint8_t*);
using SizeQuery = StatusCode(Size2D, MaskSize, DataType, DataType, int, int*);

inline MaskSize maskOf(int radius) { return radius == 1 ? Mask3x3 : Mask5x5; }

template <class T> struct Scene {
    Scene(Size2D region, int radius, unsigned border, int channels, Placement placement)
        : region(region),
          border(border),
          left(border & BorderInMemLeft ? radius : 0),
          top(border & BorderInMemTop ? radius : 0),
          image(left + region.width + (border & BorderInMemRight ? radius : 0),
                top + region.height + (border & BorderInMemBottom ? radius : 0), channels, placement) {
        image.fillRandom(unsigned(region.width + 41 * region.height) + border);
    }

    T* first() { return (T*)((uint8_t*)image.data() + top * image.step()) + left * image.channels; }
    T at(int x, int y, int c = 0) const {
        x = sourceIndex(x + left, 0, image.width - 1, border & 15);
        y = sourceIndex(y + top, 0, image.height - 1, border & 15);
        return x == INT32_MIN || y == INT32_MIN ? constant(c) : image.get(x, y, c);
    }
    static T constant(int channel) { return T(77.25 + 9 * channel); }

    const Size2D region;
    const unsigned border;
    const int left, top;
    Image<T> image;
};

// Calls check(region, border) for regions around every limit of cuts and steps, and one too large to be copied whole.
// Floats meet every rounding mode on the way.
template <class Check> void forRegionsAndBorders(std::initializer_list<unsigned> kinds, int pixelBytes, Check check) {
    unsigned turn = 0;
    const auto run = [&](Size2D region, unsigned border) {
        SCOPED_TRACE(testing::Message() << "border " << border << ", rounding " << turn % 4);
        const Environment environment(_MM_MASK_MASK | turn++ % 4 * _MM_ROUND_DOWN);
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
    constexpr Size2D region = {900, 9};                                 // too large to be copied whole
    constexpr int64_t step = 0x7FFF0000, bytes = step * region.height;  // of which only the rows are ever touched
    void* const memory =
        mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
    if (memory == MAP_FAILED) GTEST_SKIP() << "no address space";
    const auto sourceRow = [&](int y) {
        return (From*)((uint8_t*)memory + y * step);
    };
    const auto resultRow = [&](int y) {
        return (To*)(sourceRow(y) + region.width);
    };

    Image<From> src(region.width, region.height, 1, gapless);
    Image<To> packed(region.width, region.height, 1, gapless), distant(packed);
    src.fillRandom(1);
    for (int y = 0; y < region.height; ++y)
        for (int x = 0; x < region.width; ++x) sourceRow(y)[x] = src.get(x, y, 0);
    Block buffer(bufferSize(query, region, Mask5x5, dataTypeOf<From>(), dataTypeOf<To>(), 1));
    filter(src.data(), src.step(), packed.data(), packed.step(), region, Mask5x5, BorderReplicate, 0, buffer);
    EXPECT_EQ(StatusOk, filter(sourceRow(0), step, resultRow(0), step, region, Mask5x5, BorderReplicate, 0, buffer));
    distant.fill([&](int x, int y, int) { return resultRow(y)[x]; });
    EXPECT_TRUE(sameBits(distant, packed));
    munmap(memory, bytes);
}

}  // namespace test
