#include "kernels/row/complex.h"

#include <cmath>

#include "support/image.h"
#include "support/rows.h"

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
    EXPECT_EQ(StatusNullPointer, q6::krosRealToCplx<Complex32f>(nullptr, nullptr, nullptr, 0));
}

TEST(ComplexRows, ofShortsAndDoubles) {
    const Complex16s shorts[] = {{-32768, -32768}, {1, 32767}, {2, 0}};
    EXPECT_ROW(q6::krosConj(shorts, dst, length), Complex16s, {-32768, 32767}, {1, -32767}, {2, 0});
    const int16_t parts[] = {5, -6};
    EXPECT_ROW(q6::krosRealToCplx(parts, nullptr, dst, length), Complex16s, {5, 0}, {-6, 0});
    EXPECT_ROW(q6::krosRealToCplx(nullptr, parts, dst, length), Complex16s, {0, 5}, {0, -6});
    const q6::Complex64f doubles[] = {{1, -0.0}, {-2, 3}, {4, 5}};
    EXPECT_ROW(q6::krosConj(doubles, dst, length), q6::Complex64f, {1, 0}, {-2, -3}, {4, -5});
    EXPECT_ROW(q6::krosConj(doubles, dst, length), q6::Complex64f, {1, 0});

    const auto splitAndJoin = []<class Complex>(Complex) {
        using T = q6::PartOf<Complex>;
        test::Row<Complex> numbers;
        for (int i = 0; i < 21; ++i) numbers.push_back({T(i), T(100 + i)});
        T re[21], im[21];
        q6::krosCplxToReal(numbers.data(), re, im, 21);
        for (int i = 0; i < 21; ++i) EXPECT_TRUE(re[i] == i && im[i] == 100 + i);
        EXPECT_TRUE(test::writes(numbers, [&](Complex* dst, int length) { q6::krosRealToCplx(re, im, dst, length); }));
    };
    splitAndJoin(Complex16s());
    splitAndJoin(q6::Complex64f());
}
