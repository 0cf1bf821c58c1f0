/*
 * Checks that the exponential and the power of whole float rows, computed in place, have the same
 * bits as the single-value functions in each rounding mode.
 */
#include "kernels/row/powers.h"

#include <cmath>

#include "kernels/row/one_value.h"
#include "support/rounding.h"

using namespace test;

namespace {

template <class OfRow, class OfOne> void expectSameBits(float lowest, float highest, OfRow ofRow, OfOne ofOne) {
    std::mt19937 random(1);
    Image<float> row(20003, 1, 1, gapless), expected = row;
    row.fill([&](int, int, int) {
        if (random() % 50 == 0) return fewValues<float>(random);
        // Scaling by up to 2^-19 brings many arguments close to zero, where an even spread would
        // hardly put any.
        return std::ldexp(std::uniform_real_distribution<float>(lowest, highest)(random), -int(random() % 20));
    });
    // Must be filled first, since ofRow overwrites its arguments.
    expected.fill([&](int x, int, int) { return ofOne(row.get(x, 0)); });
    ofRow(row.data(), row.width);
    EXPECT_TRUE(sameBits(row, expected));
}

TEST(Powers, RowsHaveTheBitsOfSingleValues) {
    inEveryRounding([] {
        // Reaches beyond both the overflow near 88.7 and the underflow near -104.
        expectSameBits(-140, 140, q6::exponentiateRow, q6::krosExpOneF);
        expectSameBits(-1e-7f, 1e-7f, q6::exponentiateRow, q6::krosExpOneF);
        for (const float y : {-0.6f, 0.0f, 1e-12f, 1.0f, 1.98f, -40.0f})
            for (const float highest : {1e-33f, 4.0f, 3e38f})
                expectSameBits(
                    0, highest, [&](float* row, int length) { q6::raiseRow(row, y, length); },
                    [&](float x) { return q6::krosPowOneF(x, y); });
    });
}

}  // namespace
