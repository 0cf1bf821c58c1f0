// Conversions, in which every element of the result depends on one of the source.
#pragma once

#include "support/rounding.h"

namespace test {

inline constexpr q6::Layout everyLayout[] = {q6::C1, q6::C3, q6::C4, q6::AC4};

// Converts images of every width and placement and compares each written element with result(source element).
template <class From, class To, class Call, class Result>
void checkConversion(q6::Layout layout, Call call, Result result) {
    for (const Placement placement : placements)
        for (const int width : widths) {
            Image<From> src(width, 3, layout.channels, placement);
            Image<To> dst(width, 3, layout.channels, placement), expected(dst);
            fillTrying(src, width);
            dst.fillRandom(width + 1);
            expected.fill(
                [&](int x, int y, int c) { return c < layout.written ? result(src.get(x, y, c)) : dst.get(x, y, c); });
            ASSERT_EQ(StatusOk, call(src.data(), src.step(), dst.data(), dst.step(), src.size()));
            ASSERT_TRUE(sameBits(dst, expected)) << "channels " << layout.channels << ", written " << layout.written;
        }
}

}  // namespace test
