#include "kernels/row/complex.h"

#include <cmath>

#include "support/image.h"

using namespace test;

TEST(ComplexRow, splitsJoinsAndConjugates) {
    for (const int length : widths) {
        Image<float> numbers(length, 1, 2), joined(numbers), expected(numbers), re(length, 1), im(length, 1),
            part(length, 1);
        numbers.fillRandom(length);
        numbers.set(0, 0, 1, -NAN);
        auto* const complex = (Complex32f*)numbers.data();
        EXPECT_EQ(StatusOk, q6::krosCplxToReal(complex, re.data(), im.data(), length));
        EXPECT_TRUE(sameBits(re, part.fill([&](int x, int, int) { return numbers.get(x, 0, 0); })));
        EXPECT_TRUE(sameBits(im, part.fill([&](int x, int, int) { return numbers.get(x, 0, 1); })));

        auto* const result = (Complex32f*)joined.data();
        EXPECT_EQ(StatusOk, q6::krosRealToCplx(re.data(), im.data(), result, length));
        EXPECT_TRUE(sameBits(joined, numbers));
        EXPECT_EQ(StatusOk, q6::krosRealToCplx(re.data(), nullptr, result, length));
        EXPECT_TRUE(sameBits(joined, expected.fill([&](int x, int, int c) { return c ? 0 : re.get(x, 0); })));
        EXPECT_EQ(StatusOk, q6::krosRealToCplx(nullptr, im.data(), result, length));
        EXPECT_TRUE(sameBits(joined, expected.fill([&](int x, int, int c) { return c ? im.get(x, 0) : 0; })));

        EXPECT_EQ(StatusOk, q6::krosConj(complex, result, length));
        EXPECT_TRUE(sameBits(joined, expected.fill([&](int x, int, int c) {
            const float value = numbers.get(x, 0, c);
            return c ? std::copysign(value, std::signbit(value) ? 1.0f : -1.0f) : value;
        })));
    }
}

TEST(ComplexRow, looksForAPartAfterTheLength) {
    Complex32f number;
    EXPECT_EQ(StatusBadSize, q6::krosRealToCplx(nullptr, nullptr, &number, 0));
    EXPECT_EQ(StatusNullPointer, q6::krosRealToCplx(nullptr, nullptr, &number, 1));
    EXPECT_EQ(StatusNullPointer, q6::krosRealToCplx(nullptr, nullptr, nullptr, 0));
}
