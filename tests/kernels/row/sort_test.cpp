/*
 * Checks two float sorts, krosSortAscend and the radix variant, against std::sort with a total
 * order over bit patterns. Each row is copied, sorted both ways and compared bitwise, so signed
 * zeros and NaNs must land in fixed places. The remaining tests pin the order of argument checks
 * and the buffer sizes reported for the radix sort.
 */
#include "kernels/row/sort.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "support/memory.h"

using namespace test;
using namespace q6;

namespace {

std::vector<float> sorted(const Image<float>& row) {
    std::vector<float> values(row.width);
    for (int x = 0; x < row.width; ++x) values[x] = row.get(x, 0);
    // The order is negative NaN, negative infinity, negative numbers, -0, +0, positive numbers,
    // positive infinity, positive NaN. A plain a < b would break the strict weak ordering
    // std::sort needs once NaNs appear, and would leave the two zeros in arbitrary order.
    std::sort(values.begin(), values.end(), [](float a, float b) {
        if (std::isnan(a) || std::isnan(b))
            return std::isnan(a) ? std::signbit(a) && !(std::isnan(b) && std::signbit(b))
                                 : std::isnan(b) && !std::signbit(b);
        return a < b || (a == b && std::signbit(a) && !std::signbit(b));
    });
    return values;
}

void check(Image<float>& row) {
    // Both this and the copy for the radix sort must be taken before row is sorted in place.
    const std::vector<float> expected = sorted(row);
    Image<float> byDigits(row);
    int bytes = 0;
    EXPECT_EQ(StatusOk, krosSortRadixGetBufferSize(row.width, DataType32f, &bytes));
    EXPECT_EQ(StatusOk, krosSortRadixAscend(byDigits.data(), row.width, Block(bytes)));
    EXPECT_EQ(StatusOk, krosSortAscend(row.data(), row.width));
    EXPECT_TRUE(sameBits(byDigits, row));
    EXPECT_EQ(0, std::memcmp(expected.data(), row.data(), expected.size() * sizeof(float))) << row.width;
    EXPECT_TRUE(row.guardsIntact());
}

TEST(RowSort, orders) {
    std::vector<int> lengths(std::begin(widths), std::end(widths));
    lengths.insert(lengths.end(), {511, 512, 513, 100000});
    const float infinity = std::numeric_limits<float>::infinity();
    const float special[] = {0, -0.0f, infinity, -infinity, NAN, -NAN, 1e-45f, -1e-45f, 3e38f, -3e38f};
    for (const int length : lengths) {
        Image<float> row(length, 1);
        check(row.fillRandom(length));
        // The previous check left row sorted.
        check(row);  // again, in order
        check(row.fill([&](int x, int, int) { return -x; }));
        check(row.fill([&](int x, int, int) { return x * 7919 % 5 < 2; }));
        // As 7919 % 10 is 9, any ten neighbours hold each special value once.
        check(row.fill([&](int x, int, int) { return special[x * 7919 % 10]; }));
    }
}

TEST(RowSort, checksPointerThenLength) {
    float value = 1;
    EXPECT_EQ(StatusNullPointer, krosSortAscend(nullptr, 0));
    EXPECT_EQ(StatusBadSize, krosSortAscend(&value, 0));
    EXPECT_EQ(StatusNullPointer, krosSortRadixAscend(&value, 0, nullptr));
    EXPECT_EQ(StatusBadSize, krosSortRadixAscend(&value, 0, Block(1)));
}

TEST(RowSort, radixBufferSizes) {
    int bytes = 0;
    for (const auto& [type, expected] :
         {std::pair(1, 1034), {7, 2068}, {13, 20520}, {17, 82000}, {19, 41040}, {3, 0}}) {
        EXPECT_EQ(expected ? StatusOk : StatusUnsupportedDataType, krosSortRadixGetBufferSize(10, type, &bytes));
        // After the unsupported type, bytes must read 0 and not the 41040 left by the entry before
        // it.
        EXPECT_EQ(expected, bytes);
    }
    // 2^29 floats alone fill 2^31 bytes, one more than an int can hold.
    EXPECT_EQ(StatusSizeTooLarge, krosSortRadixGetBufferSize(1 << 29, DataType32f, &bytes));
}

}  // namespace
