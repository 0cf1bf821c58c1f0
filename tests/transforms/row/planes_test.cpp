// Transforms with other ends than interleaved rows give the results of those.
#include "transforms/row/planes.h"

#include "frame/record.h"
#include "transforms/definitions.h"
#include "transforms/row/areas.h"
#include "transforms/row/bit_reversal.h"
#include "transforms/row/blocks.h"

using namespace q6;
using namespace q6::transforms;
using namespace test;

namespace {

using Floats = std::vector<float>;
constexpr Direction directions[] = {Direction::forward, Direction::inverse};

// A random row in both layouts, and its transform.
struct Row {
    // The planes hold n real parts and then n imaginary parts, while values has them interleaved.
    // With n = 8, float 5 of values, the imaginary part of value 2, goes to planes[1 * 8 + 2] =
    // planes[10].
    explicit Row(int n) : n(n), values(randomFloats(2 * n, n)), planes(2 * n), memory(8 * n + 512), work(2 * n) {
        for (int i = 0; i < 2 * n; ++i) planes[i % 2 * n + i / 2] = values[i];
    }
    // Each call starts again at the front of memory, so a second cursor would overwrite the tables
    // built through the first. Tables that must live together are taken from one cursor.
    Cursor tables() { return Cursor(recordIn<char>(memory.data())); }
    Planes<const float> source() const { return {planes.data(), planes.data() + n}; }
    // This is the memory that source() reads, so a transform from source() to sink() runs in place
    // and the planes then hold its result.
    Planes<float> sink() { return {planes.data(), planes.data() + n}; }

    Floats fromPlanes() const {
        Floats joined(2 * n);
        for (int i = 0; i < 2 * n; ++i) joined[i] = planes[i % 2 * n + i / 2];
        return joined;
    }
    // The reference reads values, which no test changes, so it may be called after the planes have
    // been transformed in place. It does overwrite work.
    Floats by(const auto& transform, Direction direction) {
        Floats result(2 * n);
        transform.run(direction, values.data(), result.data(), 1, work.data());
        return result;
    }

    int n;
    Floats values, planes, memory, work;
};

Fft fftOf(Cursor& tables, int order) { return Fft::build(tables, order, QuarterWave(order, nullptr)); }

TEST(Planes, PowersOfTwo) {
    for (const Direction direction : directions)
        for (int order = 4; order <= 9; ++order) {
            // Both rows are made from the same arguments. The last comparison depends on
            // randomFloats giving the same numbers for them.
            Row row(1 << order), reversed(1 << order);
            Cursor tables = row.tables();
            const Fft fft = fftOf(tables, order);
            transformPlanes(fft, direction, row.source(), row.sink(), row.work.data());
            EXPECT_EQ(row.fromPlanes(), row.by(fft, direction)) << order;

            // Each plane is put into bit-reversed order by itself and in place, because the next
            // transform expects its input already reordered.
            for (float* const plane : {reversed.sink().re, reversed.sink().im})
                reverseInNormalOrder(plane, plane, row.n, fft.bitRevTable);
            transformReversedPlanes(fft, direction, reversed.sink(), row.work.data());
            EXPECT_EQ(reversed.planes, row.planes) << order;
        }
}

TEST(Planes, EightPoints) {
    // This is the float just above 0.70710677f, the one nearest to the square root of one half.
    // The impulse is compared exactly, so the neighbour would fail.
    constexpr float c = 0.70710683f;
    Row impulse(8);
    impulse.planes.assign(16, 0);
    // A one at value 1 has the spectrum exp(-2 pi i k / 8), so the expected floats are the cosines
    // for k = 0 to 7, followed by the negated sines.
    impulse.planes[1] = 1;
    transformEightInPlanes(Direction::forward, impulse.source(), impulse.sink());
    EXPECT_EQ(impulse.planes, Floats({1, c, 0, -c, -1, -c, 0, c, 0, -c, -1, -c, 0, c, 1, c}));

    Row row(8);
    transformEightInPlanes(Direction::inverse, row.source(), row.sink());
    const Floats expected = row.by(SmallDft{8}, Direction::inverse);
    EXPECT_TRUE(isClose(row.fromPlanes(), {expected.begin(), expected.end()}));
}

TEST(Planes, OtherLengths) {
    for (const Direction direction : directions)
        for (const int n : {17, 18, 20, 24, 27, 32 * 5, 34, 35, 68, 17 * 19}) {
            Row row(n);
            Cursor tables = row.tables();
            const ComplexDft dft = ComplexDft::build(tables, n, nullptr);
            // std::get throws if the variant holds another way, so this also fixes that 17 is
            // transformed directly and the other lengths by a plan. The direct way takes no work
            // memory.
            if (n == 17) transformPlanes(std::get<DirectDft>(dft.way), direction, row.source(), row.sink());
            else transformPlanes(std::get<Plan>(dft.way), direction, row.source(), row.sink(), row.work.data());
            const Floats expected = row.by(dft, direction);
            EXPECT_TRUE(isClose(row.fromPlanes(), {expected.begin(), expected.end()})) << n;
        }
}

TEST(Planes, ThroughABlock) {
    Row row(64), other(64);
    // As the checks below show, this covers 3 rows of 8 values, the first at value 4 and each next
    // one 16 values on: 4 to 11, 20 to 27 and 36 to 43.
    const Rectangle rectangle = {4, 16, 8, 3};
    gatherBlock(row.source(), rectangle, row.work.data());
    // A block row of 8 values takes 16 floats, with four real parts before their four imaginary
    // parts. Row 1, column 1 thus has its imaginary part at 16 + 4 + 1 = 21, and it comes from
    // value 4 + 16 + 1 = 21.
    EXPECT_EQ(row.work[2 * 8 + 4 + 1], row.source().im[4 + 16 + 1]);
    other.planes.assign(128, 0);
    scatterBlock(row.work.data(), rectangle, other.sink());
    for (int i = 0; i < 128; ++i) {
        // i % 64 removes the plane. For i = 85 it leaves 21, which is in row 1 at column 5 of 16
        // and so inside; 49 is past the third row and must stay zero.
        const bool isInside = i % 64 < 48 && i % 16 >= 4 && i % 16 < 12;
        EXPECT_EQ(other.planes[i], isInside ? row.planes[i] : 0) << i;
    }
}

TEST(Areas, GiveTheWholeTransform) {
    for (const Direction direction : directions)
        for (const int order : {9, 10}) {
            Row row(1 << order);
            const int n = row.n / 8;
            Cursor tables = row.tables();
            // Both sets of tables come from one cursor, so those of the part lie behind those of
            // the whole and neither overwrites the other.
            const Fft whole = fftOf(tables, order), part = fftOf(tables, order - 3);
            Floats areas(16 * n), ofPlanes(16 * n), result(16 * n);
            // Each half makes four areas of n values, or 8 * n floats, and the second starts four
            // values later in the row. The planes must be read here, before joinAreas writes its
            // result over them.
            for (const int half : {0, 1}) {
                float* const own = areas.data() + 8 * n * half;
                transformFourAreas(direction, part, Interleaved{row.values.data() + 8 * half}, own, own);
                const Planes<const float> planes = {row.source().re + 4 * half, row.source().im + 4 * half};
                transformFourAreas(direction, part, planes, ofPlanes.data() + 8 * n * half, row.work.data());
            }
            EXPECT_EQ(ofPlanes, areas);

            joinAreas(direction, areas.data(), row.sink(), n, n, whole.lastTwiddles());
            // The same join in two calls of n / 2 columns each. The areas, the result and the
            // twiddles must all advance to column k together; for n = 64 the second call starts at
            // column 32.
            for (const int k : {0, n / 2})
                joinAreas(direction, &areas[2 * k], Interleaved{&result[2 * k]}, n, n / 2,
                          whole.lastTwiddles() + twiddleFloats(8, k));
            EXPECT_EQ(result, row.by(whole, direction));
            EXPECT_EQ(row.fromPlanes(), result);
        }
}

TEST(Areas, JoinedByTwos) {
    for (const Direction direction : directions) {
        Row row(32);
        Floats joined(64);
        // The value's index modulo 4 picks one of four areas of 16 floats, in bit-reversed order,
        // and the rest is its place there. Value 5 has remainder 1, reversed to 2, and place 1, so
        // its real part goes to float 2 * 16 + 2 = 34.
        for (int i = 0; i < 64; ++i) joined[reversedBits(i / 2 % 4, 2) * 16 + i / 8 * 2 + i % 2] = row.values[i];
        for (int i = 0; i < 64; i += 16) SmallDft{8}.run(direction, &joined[i], &joined[i], 1, nullptr);
        joinByTwos(direction, joined.data(), 32, 8, exactRoots<32>.data());
        const Floats expected = row.by(SmallDft{32}, direction);
        EXPECT_TRUE(isClose(joined, {expected.begin(), expected.end()}));
    }
}

}  // namespace
