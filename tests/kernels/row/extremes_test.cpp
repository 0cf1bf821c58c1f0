/*
 * Compares searches for the smallest and largest element of a row, and the element-wise minimum
 * and maximum of two rows, with plain scalar loops. The searches give a value and the position of
 * its first occurrence, so most rows here contain ties, signed zeros or NaNs. Floats go through
 * one shared check against a scalar reference, shorts and doubles against the standard algorithms.
 * The two-row part runs the vector operations through mapRow and compares bits.
 */
#include "kernels/row/extremes.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "kernels/row/map.h"
#include "support/image.h"

using namespace test;
using q6::krosMaxIndx, q6::krosMinIndx;

namespace {

struct Extreme {
    float value;
    int64_t position;
};

// The strict comparison keeps the earliest of equal values. It is also false for NaN, so a later
// NaN is passed over, but a NaN in front is never replaced.
Extreme expected(const Image<float>& row, bool isMaximum) {
    Extreme best = {row.get(0, 0), 0};
    for (int x = 1; x < row.width; ++x)
        if (const float value = row.get(x, 0); isMaximum ? value > best.value : value < best.value) best = {value, x};
    return best;
}

void check(const Image<float>& row) {
    for (const bool isMaximum : {false, true}) {
        const auto find = isMaximum ? krosMaxIndx<float> : krosMinIndx<float>;
        const Extreme first = expected(row, isMaximum);
        Extreme found = {};
        float value = 0;
        EXPECT_EQ(StatusOk, find(row.data(), row.width, &found.value, &found.position));
        // The position is optional: a null pointer for it still gives StatusOk and the value.
        EXPECT_EQ(StatusOk, find(row.data(), row.width, &value, nullptr));
        EXPECT_EQ(first.position, found.position) << row.width;
        // Comparing bytes tells -0.0 from 0.0 and one NaN from another. The call without a
        // position is held to less: there a zero of either sign will do.
        EXPECT_EQ(0, std::memcmp(&first.value, &found.value, sizeof found.value)) << row.width;
        EXPECT_TRUE(value == first.value || (std::isnan(value) && std::isnan(first.value))) << row.width;
    }
}

TEST(RowExtremes, areTheFirstOfTheirValue) {
    std::vector<int> lengths(std::begin(widths), std::end(widths));
    lengths.insert(lengths.end(), {2047, 2048, 2049, 4104, 10000});
    for (const int length : lengths) {
        for (const int values : {1, 3, 1000, 1000000}) {  // few of them come back in later blocks
            std::mt19937 random(length);
            check(Image<float>(length, 1).fill(
                [&](int, int, int) { return float(int(random() % values)) - float(values / 2); }));
        }
        Image<float> flat(length, 1);
        for (const int x : {0, length / 2, length - 1}) {  // an extreme at the ends and in the middle
            // The -7 is the minimum at x, while the maximum 5 is first found at 0, or at 1 if x is
            // 0.
            flat.fill([&](int i, int, int) { return i == x ? -7 : 5; });
            check(flat);
            check(flat.fill([&](int i, int, int) { return i == x ? std::numeric_limits<float>::infinity() : -1e38f; }));
            // Both zeros compare equal, so position 0 is expected wherever the -0.0 stands, with
            // the sign of the element at 0.
            check(flat.fill([&](int i, int, int) { return i == x ? -0.0f : 0.0f; }));
        }
    }
}

TEST(RowExtremes, passOverNaNsButTheFirst) {
    for (const int length : {5, 33, 34, 5000})
        for (const int other : {1, 2, length - 1}) {
            Image<float> row(length, 1);
            // True for one element in other + 1, never for the first one; with other = length - 1
            // it is just the last.
            const auto isOther = [&](int x) {
                return x % (other + 1) == other;
            };
            check(row.fill([&](int x, int, int) { return isOther(x) ? NAN : float(x * 7 % 50); }));
            // Here the row begins with NaN, so NaN at position 0 is the answer although there are
            // threes behind it.
            check(row.fill([&](int x, int, int) { return isOther(x) ? 3 : NAN; }));
        }
}

// A null pointer is reported even when the length is bad too, and a failing call leaves its
// outputs as they were.
TEST(RowExtremes, checkPointersThenLength) {
    float value = 1;
    int64_t position = 2;
    EXPECT_EQ(StatusNullPointer, krosMinIndx<float>(&value, 0, nullptr, &position));
    EXPECT_EQ(StatusNullPointer, krosMaxIndx<float>(nullptr, 0, &value, &position));
    EXPECT_EQ(StatusBadSize, krosMaxIndx<float>(&value, 0, &value, &position));
    EXPECT_EQ(1, value);
    EXPECT_EQ(2, position);
}

// Two rows become their smaller or larger elements by one instruction: floats take the second one unless the first is
// truly smaller or larger, so NaNs and zeros of both signs depend on the order.
template <class T> void checkEveryElement() {
    for (const int length : widths) {
        Image<T> a(length, 1), b(length, 1), small(length, 1), large(length, 1), smaller(length, 1), larger(length, 1);
        a.fillRandom(length);
        b.fillRandom(length + 1);
        if constexpr (std::is_floating_point_v<T>) {
            // On every third element a steps through the four values while b moves on after four
            // such steps, so 48 elements meet all 16 pairs. At x = 3, for example, a is 0 and b is
            // NaN.
            const T special[] = {NAN, 0, -T(0), 1};
            a.fill([&](int x, int, int) { return x % 3 ? a.get(x, 0) : special[x / 3 % 4]; });
            b.fill([&](int x, int, int) { return x % 3 ? b.get(x, 0) : special[x / 12 % 4]; });
        }
        smaller.fill([&](int x, int, int) { return a.get(x, 0) < b.get(x, 0) ? a.get(x, 0) : b.get(x, 0); });
        larger.fill([&](int x, int, int) { return a.get(x, 0) > b.get(x, 0) ? a.get(x, 0) : b.get(x, 0); });
        constexpr int N = 16 / sizeof(T);
        q6::mapRow<N>([](auto x, auto y) { return minimum(x, y); }, length, small.data(), a.data(), b.data());
        // This call writes over its own second input, so it has to come after the expected rows
        // and the minimum, which still need the old b.
        q6::mapRow<N>([](auto x, auto y) { return maximum(x, y); }, length, b.data(), a.data(), b.data());
        EXPECT_TRUE(sameBits(small, smaller));
        EXPECT_TRUE(sameBits(b, larger));
    }
}

TEST(RowExtremes, ofTwoRows) {
    checkEveryElement<uint8_t>();
    checkEveryElement<uint16_t>();
    checkEveryElement<int16_t>();
    checkEveryElement<float>();
}

}  // namespace

TEST(RowExtremes, ofShortsAndDoubles) {
    const auto check = []<class T>(T) {
        for (const int length : {1, 2, 3, 7, 8, 15, 33, 64, 65, 2049, 5000}) {
            test::Image<T> image(length, 1);
            std::mt19937 random(length);
            std::vector<T> values;
            // The 3001 possible values must repeat in 5000 elements; min_element and max_element
            // both return the first of equals, as the searches should.
            image.fill([&](int, int, int) { return values.emplace_back(T(int(random() % 3001) - 1500)); });
            T value = 0;
            int64_t position = -1;
            EXPECT_EQ(StatusOk, q6::krosMinIndx(image.data(), length, &value, &position));
            // Has to stop the test on a mismatch, because position is used as an index next.
            ASSERT_EQ(std::min_element(values.begin(), values.end()) - values.begin(), position);
            EXPECT_EQ(values[position], value);
            EXPECT_EQ(StatusOk, q6::krosMaxIndx(image.data(), length, &value, &position));
            ASSERT_EQ(std::max_element(values.begin(), values.end()) - values.begin(), position);
            EXPECT_EQ(values[position], value);
        }
    };
    check(int16_t());
    check(double());
}
