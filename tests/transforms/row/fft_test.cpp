// The FFT to the last bit, against single values in plain code.
#include <cstring>

#include "kernels/row/vector_math/vector_math.h"
#include "support/memory.h"
#include "support/rounding.h"
#include "transforms/definitions.h"
#include "transforms/row/bit_reversal.h"
#include "transforms/row/records.h"

using namespace q6;
using namespace q6::transforms;
using namespace test;

namespace {

using Floats = std::vector<float>;
using Value = std::complex<float>;
using Values = std::vector<Value>;

class Reference {
public:
    explicit Reference(int order) : points(1 << std::max(order, 10)), sines(points / 4 + 1) {
        const bool isComputed = order > 10;
        for (int k = 0; k <= points / 4; ++k) {
            const double angle = (isComputed ? std::min(k, points / 4 - k) : k) * (2 * std::numbers::pi / points);
            sines[k] = float(isComputed ? angle : std::sin(angle));
        }
        if (isComputed) {
            krosSinAccurate(sines.data(), sines.data(), points / 8 + 1);
            krosCosAccurate(&sines[points / 8 + 1], &sines[points / 8 + 1], points / 8);
        }
        for (const float sine : sines) complements.push_back(float(0.5 - 0.5 * sine));
    }

    Values complex(const Values& x, bool isInverse) const {
        const int n = int(x.size()), radix = std::countr_zero(x.size()) % 3 == 2 && n > 4 ? 8 : n <= 64 ? 4 : 8;
        if (n == 1) return x;
        return joined(x, radix, isInverse);
    }

    // Forward, of 2^18 points: sixteen transforms, a pass of radix 4, and two steps of radix 2.
    Values large(const Values& x) const {
        const int n = int(x.size()), span = n / 4;
        Values parts[4], y(n);
        for (int i = 0; i < n; ++i) parts[i % 4].push_back(x[i]);
        for (Values& part : parts) part = joined(part, 4, false);
        for (int k = 0; k < span; ++k) {
            Value a = root(k % (span / 2), n), b = root(2 * k % span, n);
            if (k >= span / 2) {  // from those of the first half
                a = Value(a.real() + a.imag(), a.imag() - a.real()) * 0.70710677f;
                b = timesMinusI(b);
            }
            const Value even = times(parts[2][k], b, false), odd = times(parts[3][k], b, false);
            const Value sum = times(parts[1][k] + odd, a, false);
            const Value difference = timesMinusI(times(parts[1][k] - odd, a, false));
            y[k] = parts[0][k] + even + sum;
            y[k + span] = parts[0][k] - even + difference;
            y[k + 2 * span] = parts[0][k] + even - sum;
            y[k + 3 * span] = parts[0][k] - even - difference;
        }
        return y;
    }

    static Values products(Values a, const Values& b) {
        for (size_t i = 0; i < a.size(); ++i) a[i] = times(a[i], b[i], false);
        return a;
    }

    Floats forwardReal(const Floats& x, float scale) const {
        const int n = int(x.size()), half = n / 2;
        Values z = complex(Values((const Value*)x.data(), (const Value*)x.data() + half), false);
        for (Value& value : z) value *= scale;
        Floats pack(n);
        pack[0] = z[0].real() + z[0].imag();
        pack[n - 1] = z[0].real() - z[0].imag();
        for (int k = 1; k <= half / 2; ++k) {
            const Value a = z[k], b = z[half - k], d = {a.real() - b.real(), a.imag() + b.imag()};
            const float c = 0.5f * root(k, n).real(), s = complements[k * (points / n)];
            const Value v = {s * d.real() + c * d.imag(), s * d.imag() - c * d.real()};
            pack[2 * k - 1] = b.real() + v.real();
            pack[2 * k] = v.imag() - b.imag();
            pack[n - 2 * k - 1] = a.real() - v.real();
            pack[n - 2 * k] = v.imag() - a.imag();
        }
        return pack;
    }

    Values inverseReal(const Floats& pack) const {
        const int n = int(pack.size()), half = n / 2;
        Values z(half);
        z[0] = {pack[0] + pack[n - 1], pack[0] - pack[n - 1]};
        for (int k = 1; k <= half / 2; ++k) {
            const Value a = {pack[2 * k - 1], pack[2 * k]}, b = {pack[n - 2 * k - 1], -pack[n - 2 * k]};
            const Value s = a + b, d = a - b, t = root(k, n);
            const Value u = {t.imag() * d.real() - t.real() * d.imag(), t.real() * d.real() + t.imag() * d.imag()};
            z[k] = s + u;
            z[half - k] = {s.real() - u.real(), u.imag() - s.imag()};
        }
        return complex(z, true);
    }

private:
    float sine(int angle) const {
        if (angle > points / 2) return -sine(angle - points / 2);
        return sines[std::min(angle, points / 2 - angle)];
    }
    Value root(int k, int n) const {
        return {sine((k * (points / n) + points / 4) % points), opaque(-sine(k * (points / n)))};
    }

    // Radix 8 while more than the passes of radix 4 are left.
    Values joined(const Values& x, int radix, bool isInverse) const {
        const int n = int(x.size()), span = n / radix;
        std::vector<Values> parts(radix);
        for (int i = 0; i < n; ++i) parts[i % radix].push_back(x[i]);
        for (Values& part : parts) part = complex(part, isInverse);
        Values y(n);
        for (int k = 0; k < span; ++k) {
            Value z[8];
            for (int j = 0; j < radix; ++j)
                z[j] = j && span > 1 ? times(parts[j][k], root(j * k, n), isInverse) : parts[j][k];
            const Values results = radix == 4 ? four(z[0], z[1], z[2], z[3], isInverse) : eight(z, isInverse);
            for (int j = 0; j < radix; ++j) y[k + j * span] = results[j];
        }
        return y;
    }
    static Value times(Value v, Value w, bool isInverse) {
        const float a = v.real() * w.real(), b = v.imag() * w.imag(), c = v.imag() * w.real(), d = v.real() * w.imag();
        return isInverse ? Value(a + b, c - d) : Value(a - b, c + d);
    }
    static Value timesMinusI(Value v) { return {v.imag(), opaque(-opaque(v.real()))}; }
    static Values four(Value x0, Value x1, Value x2, Value x3, bool isInverse) {
        const Value d = x1 - x3, e = isInverse ? Value(-d.imag(), d.real()) : Value(d.imag(), -d.real());
        return {(x0 + x2) + (x1 + x3), (x0 - x2) + e, (x0 + x2) - (x1 + x3), (x0 - x2) - e};
    }
    static Values eight(const Value* z, bool isInverse) {
        const float c = opaque(0.70710683f), minusC = opaque(-0.70710683f);
        const Values even = four(z[0], z[2], z[4], z[6], isInverse);
        Values odd = four(z[1], z[3], z[5], z[7], isInverse), y(8);
        const float pRe = odd[1].real(), pIm = odd[1].imag(), qRe = odd[3].real(), qIm = odd[3].imag();
        odd[1] = isInverse ? Value(c * pRe - c * pIm, c * pRe + c * pIm) : Value(c * pRe + c * pIm, c * pIm - c * pRe);
        odd[2] = isInverse ? Value(-odd[2].imag(), odd[2].real()) : Value(odd[2].imag(), -odd[2].real());
        odd[3] = isInverse ? Value(minusC * qRe - c * qIm, minusC * qIm + c * qRe)
                           : Value(minusC * qRe + c * qIm, minusC * qIm - c * qRe);
        for (int k = 0; k < 4; ++k) {
            y[k] = even[k] + odd[k];
            y[k + 4] = even[k] - odd[k];
        }
        return y;
    }

    int points;
    Floats sines, complements;
};

template <class T> struct Record {
    Record(int order, int flag) {
        int sizes[3] = {};
        krosFFTGetSize<T>(order, flag, HintNone, sizes, sizes + 1, sizes + 2);
        block.resize(sizes[0]);
        buffer.resize(sizes[2]);
        EXPECT_EQ(krosFFTInit(&spec, order, flag, HintNone, block.data(), Block(sizes[1])), StatusOk);
    }
    Floats operator()(decltype(krosFFTFwd<T>) transform, Floats values) {
        EXPECT_EQ(transform((T*)values.data(), (T*)values.data(), spec, buffer.data()), StatusOk);
        return values;
    }
    std::vector<uint8_t> block, buffer;
    FourierRecord<T>* spec = nullptr;
};

void checkOrder(int order, unsigned rounding) {
    const int n = 1 << order;
    Record<Complex32f> complex(order, NoDivByAny);
    Record<float> real(order + 1, DivBySqrtN);
    const Reference ofComplex(order), ofReal(order + 1);
    const Floats x = randomFloats(2 * n, order);
    const Values z((const Value*)x.data(), (const Value*)x.data() + n);
    const CallersRounding caller(rounding);
    EXPECT_TRUE(sameBits(complex(krosFFTFwd, x), ofComplex.complex(z, false))) << order << " in " << rounding;
    EXPECT_TRUE(sameBits(complex(krosFFTInv, x), ofComplex.complex(z, true))) << order << " in " << rounding;
    if (order >= 6) {
        EXPECT_TRUE(sameBits(real(krosFFTFwd, x), ofReal.forwardReal(x, real.spec->scale)))
            << order << " in " << rounding;
        Values back = ofReal.inverseReal(x);
        for (Value& value : back) value *= real.spec->scale;
        EXPECT_TRUE(sameBits(real(krosFFTInv, x), back)) << order << " in " << rounding;
    }
}

TEST(Fft, IsExact) {
    for (const int order : {0, 2, 6, 7, 8, 9, 10, 11, 12, 13, 14, 17}) checkOrder(order, _MM_ROUND_NEAREST);
}

TEST(Fft, IsExactInEveryRoundingMode) {
    for (const unsigned rounding : directedModes)
        for (const int order : {2, 6, 8, 9}) checkOrder(order, rounding);
}

TEST(Fft, FourRealValues) {
    Record<float> record(2, NoDivByAny);
    EXPECT_EQ(record(krosFFTFwd, {1, 2, 3, 4}), Floats({10, -2, 2, -2}));
    EXPECT_EQ(record(krosFFTInv, {10, -2, 2, -2}), Floats({4, 8, 12, 16}));
    const CallersRounding caller(_MM_ROUND_UP);
    EXPECT_EQ(record(krosFFTFwd, {0, 0x1p-30f, 0, 1})[2], 1);  // x3 - x1, not its opposite negated
}

// Compilers like to move a twiddle's sign across its product.
TEST(Fft, LargeRowsAreExactWhenRoundingUp) {
    constexpr int order = 18, n = 1 << order;
    Record<Complex32f> record(order, NoDivByAny);
    const Reference reference(order);
    const Floats x = randomFloats(2 * n);
    const CallersRounding caller(_MM_ROUND_UP);
    EXPECT_TRUE(sameBits(record(krosFFTFwd, x), reference.large({(const Value*)x.data(), (const Value*)x.data() + n})));
}

TEST(Chirp, ThroughAnFftIsExactInEveryRoundingMode) {
    constexpr int n = 53, order = 7, padded = 1 << order;
    const Reference reference(order);
    Values chirp(n), kernel(padded);
    for (int k = 0; k < n; ++k) {
        chirp[k] = Value(std::polar(1.0, -std::numbers::pi * (k * k % (2 * n)) / n));
        kernel[k] = kernel[(padded - k) % padded] = std::conj(chirp[k]) / float(padded);
    }
    kernel = reference.complex(kernel, false);
    alignas(64) float tables[8 * padded], work[4 * padded];
    Cursor memory(tables);
    const ChirpDft dft = ChirpDft::build(memory, n, work);
    const Floats x = randomFloats(2 * n);
    for (const unsigned rounding : roundingModes) {
        const CallersRounding caller(rounding);
        Values row = Reference::products({(const Value*)x.data(), (const Value*)x.data() + n}, chirp);
        row.resize(padded);
        row = reference.complex(Reference::products(reference.complex(row, false), kernel), true);
        row.resize(n);
        Floats actual(2 * n);
        dft.run(Direction::forward, x.data(), actual.data(), 1, work);
        EXPECT_TRUE(sameBits(actual, Reference::products(row, chirp))) << rounding;
    }
}

// Rows of rows begin at 2^26 points, unless the limit is lowered.
TEST(Fft, LargeRowsAreSplitAgain) {
    constexpr int order = 18, n = 1 << order, largestRowOrder = 13;
    Floats tables(2 * n), sines(n / 4 + 1), work(n / 8);
    Cursor memory(tables.data());
    const LargeFft fft = LargeFft::build(memory, order, QuarterWave(order, sines.data()), largestRowOrder);
    ASSERT_NE(fft.stepTable[1], nullptr);

    Floats values = randomFloats(2 * n);
    const Floats original = values, expected = Record<Complex32f>(order, DivBySqrtN)(krosFFTFwd, values);
    fft.run(Direction::forward, values.data(), values.data(), 1.0f / 512, work.data());
    EXPECT_TRUE(isClose(values, {expected.begin(), expected.end()}));
    fft.run(Direction::inverse, values.data(), values.data(), 1.0f / 512, work.data());
    EXPECT_TRUE(isClose(values, {original.begin(), original.end()}));
}

// The DCT of a power of two, as the FFT of the even values and the odd ones backwards, with its frequencies turned.
TEST(Dct, PowersOfTwoAreExactInEveryRoundingMode) {
    constexpr int order = 7, n = 1 << order;
    int sizes[3] = {};
    krosDCTGetSize(n, HintNone, sizes, sizes + 1, sizes + 2);
    Block block(sizes[0]), buffer(sizes[2]);
    DctSpec_32f* spec = nullptr;
    ASSERT_EQ(krosDCTInit(Direction::forward, &spec, n, HintNone, block, nullptr), StatusOk);
    const Reference reference(order);
    const Floats x = randomFloats(n);
    Floats reordered(n), expected(n), actual(n);
    Values factors(n / 2);
    for (int i = 0; i < n / 2; ++i) {
        reordered[i] = x[2 * i];
        reordered[n - 1 - i] = x[2 * i + 1];
        factors[i] = Value(-std::polar(std::sqrt((i ? 2.0 : 1.0) / n), -i * std::numbers::pi / (2 * n)));
    }
    for (const unsigned rounding : roundingModes) {
        const CallersRounding caller(rounding);
        const Floats pack = reference.forwardReal(reordered, 1);
        expected[0] = pack[0] * opaque(-factors[0].real());
        expected[n / 2] = pack[n - 1] * opaque(-factors[0].real());
        for (int k = 1; k < n / 2; ++k) {
            expected[k] = pack[2 * k] * factors[k].imag() - pack[2 * k - 1] * factors[k].real();
            expected[n - k] = pack[2 * k] * factors[k].real() + pack[2 * k - 1] * factors[k].imag();
        }
        krosDCT(Direction::forward, x.data(), actual.data(), spec, buffer);
        EXPECT_TRUE(sameBits(actual, expected)) << rounding;
    }
}

template <class T> void checkReversal(int order) {
    const uint32_t n = 1u << order;
    std::vector<T> src(n), expected(n), dst(n);
    for (uint32_t i = 0; i < n; ++i) src[i] = expected[reversedBits(i, order)] = T(i + 1);
    std::vector<uint32_t> tables(n + 4);
    Cursor memory(tables.data());
    const auto check = [&](auto reverse, const uint32_t* table) {
        dst.assign(n, T());
        reverse(src.data(), dst.data(), n, table);
        EXPECT_TRUE(dst == expected) << order;
        reverse(dst.data(), dst.data(), n, table);
        EXPECT_TRUE(dst == src) << order;
    };
    check(reverseByPairs<T>, order < 2 ? nullptr : swapPairTable(memory, order));
    if (order >= 3) check(reverseInNormalOrder<T>, normalOrderTable(memory, order));
}

TEST(BitReversal, ElementsOfEverySize) {
    for (int order = 0; order <= 9; ++order) {
        checkReversal<float>(order);
        checkReversal<double>(order);
        checkReversal<std::complex<double>>(order);
    }
}

TEST(BitReversal, Tables) {
    uint32_t tables[26];
    Cursor memory(tables);
    normalOrderTable(memory, 6);
    swapPairTable(memory, 5);
    EXPECT_EQ(std::vector(tables, tables + 26),
              std::vector<uint32_t>(
                  {0, 16, 8, 24, 4, 20, 12, 28, 2, 18, 10, 26, 6, 22, 14, 30, 0, 4, 16, 12, 24, 0, 28, 20, 8, 0}));
}

}  // namespace
