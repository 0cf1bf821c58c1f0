/*
 * Compares krosFlip bit by bit with a row mirrored one element at a time, for three element types,
 * and pins which bad argument is reported first.
 */
#include "kernels/row/reverse.h"

#include "support/image.h"

using namespace test;

template <class T> void checkFlip() {
    for (const int length : {1, 2, 3, 4, 5, 8, 9, 12, 13, 15, 16, 17, 20, 31, 32, 33, 40, 48, 56, 100}) {
        Image<T> row(length, 1), reversed(row), expected(row);
        row.fillRandom(length);
        // Position 0 reads element length - 1. This has to run before the in-place flip, which
        // overwrites row.
        expected.fill([&](int x, int, int) { return row.get(length - 1 - x, 0); });
        EXPECT_EQ(StatusOk, q6::krosFlip<T>(row.data(), reversed.data(), length));
        EXPECT_TRUE(sameBits(reversed, expected));
        EXPECT_EQ(StatusOk, q6::krosFlip<T>(row.data(), row.data(), length));
        EXPECT_TRUE(sameBits(row, expected)) << "in place";
    }
}

TEST(ReverseRow, outOfPlaceAndInPlace) {
    checkFlip<uint8_t>();
    checkFlip<uint16_t>();
    checkFlip<float>();
}

TEST(ReverseRow, checksPointersThenLength) {
    float row[1] = {};
    // The length is wrong here too, so the pointer check must come first.
    EXPECT_EQ(StatusNullPointer, q6::krosFlip<float>(nullptr, nullptr, 0));
    EXPECT_EQ(StatusNullPointer, q6::krosFlip<float>(row, nullptr, 0));
    EXPECT_EQ(StatusBadSize, q6::krosFlip<float>(row, row, 0));
}
