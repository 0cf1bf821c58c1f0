// Lengths that are no powers of two and yet fixed to the last bit, against single values in plain code; and four rows
// side by side against each alone.
#include <cstring>
#include <numeric>
#include <span>

#include "support/rounding.h"
#include "transforms/definitions.h"
#include "transforms/row/records.h"

using namespace q6;
using namespace q6::transforms;
using namespace test;

namespace {

using Floats = std::vector<float>;
using Value = std::complex<float>;
using Values = std::vector<Value>;
using Radices = std::span<const int>;  // from the first pass to the last

constexpr Direction directions[] = {Direction::forward, Direction::inverse};

// A row's transform with its tables.
template <class Transform> struct Built {
    // The transform is built in the body, once both vectors exist, because it is given memory in
    // them. The optional direction is for transforms that fix it when built; work serves as
    // scratch here and again in each run.
    explicit Built(int length, auto... direction) : tables(32 * length + 4096), work(32 * length + 4096) {
        Cursor memory(tables.data());
        transform = Transform::build(memory, length, direction..., alignedIn<void>(work.data()));
    }
    // The row is taken by value and transformed in place, so the caller's row stays as it was and
    // can be used for the next mode or direction.
    Floats operator()(Direction direction, Floats row, float scale = 1) {
        transform.run(direction, row.data(), row.data(), scale, alignedIn<float>(work.data()));
        return row;
    }
    Floats tables, work;
    Transform transform;
};

// From {0, 1, 2, 3, 4, 5} with first 1 and step 3 this takes {1, 4}. It splits a row into the
// parts of a pass and also picks one lane out of four.
template <class T> std::vector<T> everyNth(const std::vector<T>& x, int first, int step) {
    std::vector<T> some;
    for (size_t i = first; i < x.size(); i += step) some.push_back(x[i]);
    return some;
}

// Its roots are rounded to nearest, so it must be made before the rounding mode changes.
class Reference {
public:
    explicit Reference(int length) {
        for (int k = 0; k < length; ++k) roots.push_back(Value(std::polar(1.0, -2 * std::numbers::pi * k / length)));
        // In double precision the cosine of a quarter turn comes out near 6e-17 and not as 0.
        // Replacing such parts also turns a negative zero into a positive one.
        for (Value& root : roots)  // those on the axes are exact
            root = {std::abs(root.real()) < 1e-9f ? 0 : root.real(), std::abs(root.imag()) < 1e-9f ? 0 : root.imag()};
    }

    // n must divide the length given to the constructor; k may be larger than n and wraps round.
    // With length 45, root(4, 3) is roots[1 * 15].
    Value root(int k, int n) const { return roots[k % n * (roots.size() / n)]; }

    // A prime up to 13, and then threes.
    Floats forwardReal(const Floats& x, int prime) const {
        // The length must be the prime times a power of three. Each level splits off a three, so
        // 45 with prime 5 goes to 15 and then to 5, where the recursion ends.
        const int n = int(x.size()), span = n / 3;
        if (n == prime) return forwardOfPrime(x);
        Floats parts[3], pack(n);
        for (int j = 0; j < 3; ++j) parts[j] = forwardReal(everyNth(x, j, 3), prime);
        // The parts' sums at frequency zero are real, so a real transform of three gives
        // frequencies 0 and span at once.
        const Floats ofZero = forwardOfPrime({parts[0][0], parts[1][0], parts[2][0]});
        pack[0] = ofZero[0];
        set(pack, span, at(ofZero, 1));
        // Each k gives three frequencies. The third, 2 * span + k, lies in the half that is not
        // stored, so its conjugate is put at span - k. For n = 9 the only k is 1 and fills 1, 4
        // and 2, while 0 and 3 are already set.
        for (int k = 1; 2 * k < span; ++k) {
            const Value t1 = times(at(parts[1], k), root(k, n)), t2 = times(at(parts[2], k), root(2 * k, n));
            // The order of these operations decides the last bit. Adding at(parts[0], k) before
            // the product with -0.5f, or regrouping the sums, would give another rounding than the
            // one the tests fix.
            const Value a = (t1 + t2) * -0.5f + at(parts[0], k), d = (t1 - t2) * root(1, 3).imag();
            set(pack, k, t1 + t2 + at(parts[0], k));
            set(pack, span + k, {a.real() - d.imag(), a.imag() + d.real()});
            set(pack, span - k, {a.real() + d.imag(), d.real() - a.imag()});
        }
        return pack;
    }

    // It runs the steps of forwardReal backwards: first the threes are taken apart, then each part
    // is inverted. Nothing is divided by n, so a round trip gives n times the row.
    Floats inverseReal(const Floats& pack, int prime) const {
        const int n = int(pack.size()), span = n / 3;
        if (n == prime) return inverseOfPrime(pack);
        const Floats ofZero = inverseOfPrime({pack[0], pack[2 * span - 1], pack[2 * span]});
        Floats parts[3], x(n);
        // Only element 0 of this fill remains. The span is odd, so the loop below overwrites the
        // elements from 1 to span - 1 in pairs.
        for (int j = 0; j < 3; ++j) parts[j].assign(span, ofZero[j]);
        for (int k = 1; 2 * k < span; ++k) {
            // Frequency 2 * span + k is not in the pack, so it is read as the conjugate of the one
            // at span - k.
            const Value above = at(pack, span + k), below = std::conj(at(pack, span - k));
            const Value a = (above + below) * -0.5f + at(pack, k), d = (above - below) * root(1, 3).imag();
            set(parts[0], k, above + below + at(pack, k));
            set(parts[1], k, times({a.real() + d.imag(), a.imag() - d.real()}, root(k, n), true));
            set(parts[2], k, times({a.real() - d.imag(), a.imag() + d.real()}, root(2 * k, n), true));
        }
        for (int j = 0; j < 3; ++j) parts[j] = inverseReal(parts[j], prime);
        for (int i = 0; i < n; ++i) x[i] = parts[i % 3][i / 3];
        return x;
    }

    // Radices from 2 to 5.
    Values complex(const Values& x, Radices radices, bool isInverse) const {
        // The product of the radices must be the number of values, so one value is left when they
        // run out. The last radix is taken off first because the outermost level is the last pass:
        // {4, 3, 3} joins three parts of 12, each made by {4, 3}.
        if (radices.empty()) return x;
        const int n = int(x.size()), radix = radices.back(), span = n / radix;
        std::vector<Values> parts;
        for (int j = 0; j < radix; ++j)
            parts.push_back(complex(everyNth(x, j, radix), radices.first(radices.size() - 1), isInverse));
        Values y(n), turned(radix);
        for (int k = 0; k < span; ++k) {
            for (int j = 0; j < radix; ++j) turned[j] = times(parts[j][k], root(j * k, n), isInverse);
            const Values results = butterfly(turned);
            // The butterfly is that of the forward transform. The inverse has the same outputs in
            // reverse order: for radix 5, output 1 is results[4], and the remainder keeps output 0
            // in place.
            for (int j = 0; j < radix; ++j) y[k + j * span] = results[isInverse ? (radix - j) % radix : j];
        }
        return y;
    }

private:
    // A pack is the real frequency 0 followed by real and imaginary parts in turn, so frequency 1
    // is at 1 and 2. k must be at least 1, as 0 would read in front of the pack.
    static Value at(const Floats& pack, int k) { return {pack[2 * k - 1], pack[2 * k]}; }
    static void set(Floats& pack, int k, Value value) {
        pack[2 * k - 1] = value.real();
        pack[2 * k] = value.imag();
    }
    // The four products are written out so that their order and signs are fixed. Conjugating w
    // changes only how b and d enter the sums, not the products themselves.
    static Value times(Value v, Value w, bool isConjugate = false) {
        const float a = v.real() * w.real(), b = v.imag() * w.imag(), c = v.imag() * w.real(), d = v.real() * w.imag();
        return isConjugate ? Value(a + b, c - d) : Value(a - b, c + d);
    }
    // i * (x + iy) is -y + ix. When rounding goes up or down, a minus moved into an earlier
    // subtraction or product can change the last bit, so the negation must stay a step of its own.
    static Value timesI(Value v) { return {opaque(-opaque(v.imag())), v.real()}; }

    // For each k from 0 on the sum of the real parts times cosines and x0, and that of the others times sines.
    Values sumsOfPairs(float x0, const Values& pairs) const {
        const int n = 2 * int(pairs.size()) + 1;
        Values sums;
        for (int k = 0; 2 * k < n; ++k) {
            float cosines = 0, sines = 0;
            for (int j = 1; 2 * j < n; ++j) {
                // An angle past half a turn uses the root mirrored at the real axis, which has the
                // same cosine and the opposite sine. For n = 7, j = 3 and k = 2 the angle is 6, so
                // root 1 is taken and the sine's sign is flipped below.
                const int angle = j * k % n;
                const Value w = root(std::min(angle, n - angle), n);
                cosines += pairs[j - 1].real() * w.real();
                // The product is rounded before its sign is applied; with the sign inside,
                // rounding up or down would give another last bit.
                sines += opaque(pairs[j - 1].imag() * w.imag()) * (2 * angle < n ? 1.0f : -1.0f);
            }
            // x0 is added after all the cosines, and this order too is part of the result that is
            // compared bit for bit.
            sums.emplace_back(cosines + x0, sines);
        }
        return sums;
    }
    // Values j and n - j share a cosine and have opposite sines, so their sum and difference are
    // all that is needed. n must be odd, or the middle value would have no partner and be left
    // out.
    Floats forwardOfPrime(const Floats& x) const {
        const int n = int(x.size());
        Values pairs;
        for (int j = 1; 2 * j < n; ++j) pairs.emplace_back(x[j] + x[n - j], x[j] - x[n - j]);
        const Values sums = sumsOfPairs(x[0], pairs);
        Floats pack(n, sums[0].real());
        for (int k = 1; 2 * k < n; ++k) set(pack, k, sums[k]);
        return pack;
    }
    Floats inverseOfPrime(const Floats& pack) const {
        const int n = int(pack.size());
        Values pairs;
        // Each stored frequency also stands for its conjugate in the other half, hence the factor
        // 2. Frequency 0 has no such partner and goes in as it is.
        for (int k = 1; 2 * k < n; ++k) pairs.push_back(at(pack, k) * 2.0f);
        const Values sums = sumsOfPairs(pack[0], pairs);
        Floats x(n, sums[0].real());
        for (int j = 1; 2 * j < n; ++j) {
            x[j] = sums[j].real() + sums[j].imag();
            x[n - j] = sums[j].real() - sums[j].imag();
        }
        return x;
    }

    Values butterfly(const Values& y) const {
        if (y.size() == 2) return {y[0] + y[1], y[0] - y[1]};
        if (y.size() == 3) {
            const Value a = y[0] + (y[1] + y[2]) * -0.5f, b = timesI((y[1] - y[2]) * root(1, 3).imag());
            return {y[0] + (y[1] + y[2]), a + b, a - b};
        }
        if (y.size() == 4) {
            const Value a = y[0] - y[2], b = timesI(y[1] - y[3]);
            return {(y[0] + y[2]) + (y[1] + y[3]), a - b, (y[0] + y[2]) - (y[1] + y[3]), a + b};
        }
        // Sizes 2, 3 and 4 have returned by now, so what is left must be five values. Outputs 3
        // and 4 reuse the sums of 2 and 1 with the opposite sign.
        const Value a1 = y[1] + y[4], b1 = y[1] - y[4], a2 = y[2] + y[3], b2 = y[2] - y[3];
        const float c1 = root(1, 5).real(), s1 = root(1, 5).imag(), c2 = root(2, 5).real(), s2 = root(2, 5).imag();
        const Value p1 = y[0] + c1 * a1 + c2 * a2, q1 = timesI(s1 * b1 + s2 * b2);
        const Value p2 = y[0] + c2 * a1 + c1 * a2, q2 = timesI(s2 * b1 - s1 * b2);
        return {y[0] + a1 + a2, p1 + q1, p2 + q2, p2 - q2, p1 - q1};
    }

    Values roots;
};

Floats timesScale(Floats values, float scale) {
    for (float& value : values) value *= scale;
    return values;
}

TEST(Plans, OddRealRowsAreExactInEveryRoundingMode) {
    // Each length is its prime times a power of three, as Reference requires: 135 is 5 * 27, and
    // 2187 is 3 to the seventh.
    for (const auto& [n, prime] : {std::pair{21, 7}, {27, 3}, {39, 13}, {45, 5}, {99, 11}, {135, 5}, {2187, 3}}) {
        const Reference reference(n);
        Built<RealDft> dft(n);
        const Floats x = randomFloats(n, n);
        for (const unsigned mode : roundingModes) {
            // The mode must hold for both sides of the comparison, since the reference and
            // timesScale are rounded too. The tables of both were made before it was set.
            const CallersRounding rounding(mode);
            EXPECT_EQ(dft(Direction::forward, x, 0.3f), timesScale(reference.forwardReal(x, prime), 0.3f)) << mode;
            EXPECT_EQ(dft(Direction::inverse, x, 0.3f), timesScale(reference.inverseReal(x, prime), 0.3f)) << mode;
        }
    }
}

TEST(Plans, ComplexRowsAreExactInEveryRoundingMode) {
    // Each list has the radices from the first pass to the last, for lengths 20, 25, 36, 50, 225
    // and 900. ComplexDft is given only the length, so a plan with another order of passes would
    // show here as different last bits.
    const std::vector<int> plans[] = {{4, 5}, {5, 5}, {4, 3, 3}, {2, 5, 5}, {5, 5, 3, 3}, {4, 5, 3, 3, 5}};
    for (const std::vector<int>& radices : plans) {
        const int n = std::reduce(radices.begin(), radices.end(), 1, std::multiplies());
        const Reference reference(n);
        Built<ComplexDft> dft(n);
        const Floats x = randomFloats(2 * n, n);
        // The standard lets an array of std::complex<float> be read as pairs of floats, real part
        // first, and the other way round below.
        const Values z((const Value*)x.data(), (const Value*)x.data() + n);
        for (const unsigned mode : roundingModes)
            for (const Direction direction : directions) {
                const CallersRounding rounding(mode);
                const Values y = reference.complex(z, radices, direction == Direction::inverse);
                EXPECT_EQ(dft(direction, x), Floats((const float*)y.data(), (const float*)(y.data() + n))) << mode;
            }
    }
}

// These lengths are transformed in groups, with constant twiddles between the two steps. A single value meets one
// twiddle and otherwise zeros, so it shows whether a compiler took the twiddle's sign out of their product.
TEST(Plans, ConstantTwiddlesAreRoundedWithTheirSigns) {
    for (const auto& [n, groups] : {std::pair{8, 2}, {9, 3}, {16, 4}}) {
        const Reference reference(n);
        Built<RealDft> real(n);
        Built<ComplexDft> complex(n);
        for (const unsigned mode : roundingModes)
            for (int group = 1; group < groups; ++group) {
                SCOPED_TRACE(testing::Message() << "length " << n << ", group " << group << ", mode " << mode);
                const CallersRounding rounding(mode);
                const float value = opaque(0.7f);
                const auto aloneAt = [value](int place, int floats) {
                    Floats row(floats);
                    row[place] = value;
                    return row;
                };
                // A lone value at place group has the product with root(group, n) as its frequency
                // 1, so this is the expected result with a single rounding per part. It must be
                // formed under the same mode.
                const Value product = value * reference.root(group, n);
                const Floats pack = real(Direction::forward, aloneAt(group, n));
                EXPECT_EQ(Value(pack[1], pack[2]), product);
                // Place 1 of the pack is the real part of frequency 1 and place 2 its imaginary
                // part. The conjugate frequency doubles the result, and the two places meet the
                // real and the imaginary part of the twiddle.
                EXPECT_EQ(real(Direction::inverse, aloneAt(1, n))[group], 2 * product.real());
                EXPECT_EQ(real(Direction::inverse, aloneAt(2, n))[group], 2 * product.imag());
                if (n != 9) continue;
                const Floats spectrum = complex(Direction::forward, aloneAt(2 * group, 2 * n));
                for (const int k : {1, 2})
                    EXPECT_EQ(Value(spectrum[2 * k], spectrum[2 * k + 1]), value * reference.root(group * k, n));
            }
    }
}

// A product with a twiddle of 1 would make a NaN of the other part.
TEST(Plans, FrequencyZeroOfAnOddLengthIsAPlainSum) {
    for (const int n : {25, 45, 323}) {
        Floats x(2 * n, 1.0f);
        // Float 2 is the real part of value 1. The imaginary part of frequency 0, at index 1, must
        // still be the sum of n ones, but infinity times the zero of a twiddle would turn it into
        // a NaN.
        x[2] = INFINITY;
        EXPECT_EQ(Built<ComplexDft>(n)(Direction::forward, x)[1], float(n));
    }
}

TEST(Plans, WhereTheScaleEnters) {
    for (const int n : {18, 34, 100, 106, 720}) {  // last
        Built<RealDft> dft(n);
        const Floats x = randomFloats(n, n);
        // Exact equality holds only if the scale is applied to finished results; entering earlier
        // it would be rounded at other places.
        EXPECT_EQ(dft(Direction::forward, x, 0.3f), timesScale(dft(Direction::forward, x), 0.3f));
    }
    // Even three values of 1.5e38 add up to 4.5e38, past the largest float of about 3.4e38. Scaled
    // by 1 / n beforehand, the sum stays at 1.5e38.
    for (const int n : {3, 8, 12, 16})  // first, so that the sum does not overflow
        EXPECT_FLOAT_EQ(Built<RealDft>(n)(Direction::forward, Floats(n, 1.5e38f), 1.0f / float(n))[0], 1.5e38f);
}

TEST(Plans, TheInverseOfAChirpIsTheForwardTransformBackwards) {
    constexpr int n = 53;
    Built<ComplexDft> dft(n);
    const Floats x = randomFloats(2 * n);
    Floats expected = dft(Direction::forward, x);
    // Frequency k of the inverse is frequency n - k of the forward transform. Frequency 0 is its
    // own partner, so the reversal starts at 1.
    std::reverse((Value*)expected.data() + 1, (Value*)expected.data() + n);
    EXPECT_EQ(dft(Direction::inverse, x), expected);
}

void checkSideBySide(int floats, auto alone, auto sideBySide) {
    Floats all = randomFloats(4 * floats, floats);
    for (int i = 0; i < floats; ++i) all[4 * i] = -0.0f;  // one row shows the signs of zeros
    // The first half holds the rows and the second is the other memory handed over. Its NaNs would
    // reach the results if it were read before being written.
    std::vector<Four> memory(2 * floats, Four(NAN));
    for (int i = 0; i < floats; ++i) memory[i] = Four::load(&all[4 * i]);
    SideBySide rows = {&memory[0], &memory[floats]};
    sideBySide(rows);
    Floats results(4 * floats);
    // rows was passed by reference and is read again here, so the results are found even if the
    // transform left them in the other half and changed the pointer.
    for (int i = 0; i < floats; ++i) rows.values[i].store(&results[4 * i]);
    for (int lane = 0; lane < 4; ++lane)
        EXPECT_TRUE(sameBits(everyNth(results, lane, 4), alone(everyNth(all, lane, 4)))) << floats << " floats";
}

template <class Transform> void checkFourier(Direction direction, int n, int floats) {
    Built<Transform> dft(n);
    // Not every length can run side by side, and those that can't are passed over without a
    // failure.
    if (!dft.transform.runsSideBySide()) return;
    checkSideBySide(
        floats, [&](const Floats& row) { return dft(direction, row, 0.3f); },
        [&](SideBySide& rows) { dft.transform.runSideBySide(direction, rows, 0.3f); });
}

void checkCosines(Direction direction, int n) {
    // Here the direction is fixed when the tables are built and run takes none, so the call
    // operator of Built does not fit and run is called directly.
    Built<Dct> dct(n, direction);
    if (!dct.transform.runsSideBySide()) return;
    const auto alone = [&](Floats row) {
        dct.transform.run(row.data(), row.data(), alignedIn<float>(dct.work.data()));
        return row;
    };
    checkSideBySide(n, alone, [&](SideBySide& rows) { dct.transform.runSideBySide(rows); });
}

TEST(SideBySide, EachRowGetsTheBitsThatItGetsAlone) {
    // These are the lengths 2 to 151, followed by some larger ones.
    std::vector<int> lengths(150);
    std::iota(lengths.begin(), lengths.end(), 2);
    lengths.insert(lengths.end(), {286, 323, 375, 750, 1001});
    for (const int n : lengths)
        for (const Direction direction : directions) {
            checkFourier<ComplexDft>(direction, n, 2 * n);
            checkFourier<RealDft>(direction, n, n);
            checkCosines(direction, n);
        }
}

}  // namespace
