#include "kernels/row/copy.h"

#include "support/image.h"

using namespace test;

template <int size> struct PixelOf { uint8_t bytes[size]; };

// One row of pixels at every alignment and of every length that takes a way of its own.
template <int size> void checkRows() {
    using P = PixelOf<size>;
    P value;
    for (int i = 0; i < size; ++i) value.bytes[i] = uint8_t(i + 1);
    for (int shift = 0; shift < 16; ++shift)
        for (const int width : {0, 1, 2, 3, 4, 5, 6, 8, 11, 16, 17, 31, 33, 50, 64, 100, 171, 257, 512, 600}) {
            Image<uint8_t> row(width, 1, size, {shift, 29}), source(row), expected(row);
            q6::fillRow((P*)row.data(), width, &value);
            ASSERT_TRUE(sameBits(row, expected.fill([](int, int, int c) { return c + 1; }))) << "at " << shift;
            source.fillRandom(width);
            q6::copyRow((P*)row.data(), (const P*)source.data(), width);
            ASSERT_TRUE(sameBits(row, source)) << "at " << shift;
        }
}

TEST(CopyRow, copiesAndFillsPixelsOfEverySize) {
    checkRows<1>();
    checkRows<2>();
    checkRows<3>();
    checkRows<4>();
    checkRows<6>();
    checkRows<8>();
    checkRows<12>();
    checkRows<16>();
    checkRows<24>();
    checkRows<32>();
}

TEST(CopyRow, rowFunctionsCheckPointersThenLength) {
    float row[3] = {1, 2, 3}, copy[3] = {};
    EXPECT_EQ(StatusNullPointer, q6::krosCopy<float>(nullptr, copy, 0));
    EXPECT_EQ(StatusNullPointer, q6::krosSet<float>(nullptr, 0, 1));
    EXPECT_EQ(StatusBadSize, q6::krosCopy(row, copy, 0));
    EXPECT_EQ(StatusBadSize, q6::krosZero(row, -1));
    EXPECT_EQ(StatusOk, q6::krosCopy(row, copy, 2));
    EXPECT_EQ(StatusOk, q6::krosZero(row, 3));
    EXPECT_EQ(StatusOk, q6::krosSet(row, 2, -0.0f));
    EXPECT_TRUE(copy[0] == 1 && copy[1] == 2 && copy[2] == 0);
    EXPECT_TRUE(std::signbit(row[0]) && std::signbit(row[1]) && !std::signbit(row[2]));
}
