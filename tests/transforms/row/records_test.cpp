// Every method of the row transforms against the definitions, in blocks of exactly the queried sizes.
#include "transforms/row/records.h"

#include <array>
#include <numeric>

#include "support/memory.h"
#include "transforms/definitions.h"

using namespace q6;
using namespace q6::transforms;
using namespace test;

namespace {

using Floats = std::vector<float>;
using Three = std::array<int, 3>;

std::vector<int> lengths() {
    std::vector<int> all(260);
    std::iota(all.begin(), all.end(), 1);
    all.insert(all.end(),
               {289, 323, 450, 512, 596, 625, 720, 969, 1024, 1080, 1156, 1279, 1280, 1366, 2048, 2209, 2384});
    return all;
}

// run(src, dst) at odd addresses; it must give the same bits in place.
template <class Run> Floats resultOf(const Floats& values, Run run) {
    const size_t bytes = values.size() * sizeof(float);
    Block src(bytes, 1), dst(bytes, 2);
    std::memcpy(src.data(), values.data(), bytes);
    // The run from src to dst must come first, since the second run overwrites its own input. Both
    // use the same record and buffer, so a run that changed the record could show up as different
    // bits.
    EXPECT_EQ(run(src, dst), StatusOk);
    EXPECT_EQ(run(src, src), StatusOk);
    EXPECT_EQ(std::memcmp(src.data(), dst.data(), bytes), 0) << "in place, " << values.size() << " floats";
    Floats result(values.size());
    std::memcpy(result.data(), dst.data(), bytes);
    return result;
}

template <class T> struct Dft {
    // The three sizes are for the record, the memory needed only while it is built, and the buffer
    // of each run. sizes is declared before spec and buffer because their construction reads it.
    Dft(int length, int flag) : sizes(query(length, flag)), spec(sizes[0], 1), buffer(sizes[2], 1) {
        Block scratch(sizes[1], 1);
        // The scratch block is gone when the constructor returns, so the record must not depend on
        // it afterwards. Where a size is 0 a null pointer is passed, here and for the buffer.
        EXPECT_EQ(krosDFTInit<T>(length, flag, HintNone, spec, sizes[1] ? scratch.data() : nullptr), StatusOk);
    }
    static Three query(int length, int flag = NoDivByAny) {
        Three sizes = {};
        EXPECT_EQ(krosDFTGetSize<T>(length, flag, HintNone, &sizes[0], &sizes[1], &sizes[2]), StatusOk);
        return sizes;
    }
    // The parameter has the type of the forward function for T, which the inverse shares. It also
    // tells the compiler which T is meant when a test passes just krosDFTFwd.
    Floats operator()(decltype(krosDFTFwd<T>) transform, const Floats& values) {
        return resultOf(values, [&](const T* src, T* dst) {
            return transform(src, dst, spec, sizes[2] ? buffer.data() : nullptr);
        });
    }
    Three sizes;
    Block spec, buffer;
};

std::vector<double> floatsOf(const Line& line, double scale) {
    std::vector<double> floats;
    for (const Number value : line) floats.insert(floats.end(), {value.real() * scale, value.imag() * scale});
    return floats;
}

void checkComplex(int n) {
    const Floats values = randomFloats(2 * n, n);
    Line x(n);
    for (int i = 0; i < n; ++i) x[i] = {values[2 * i], values[2 * i + 1]};
    // With DivFwdByN the factor 1 / n belongs to the forward transform alone, so the inverse of
    // the spectrum must give x without a factor.
    Dft<Complex32f> dft(n, DivFwdByN);
    const Floats spectrum = dft(krosDFTFwd, values);
    EXPECT_TRUE(isClose(spectrum, floatsOf(fourierOf(x, -1), 1.0 / n))) << n;
    EXPECT_TRUE(isClose(dft(krosDFTInv, spectrum), floatsOf(x, 1))) << n;
}

void checkReal(int n) {
    const Floats values = randomFloats(n, n);
    std::vector<double> pack = floatsOf(fourierOf(Line(values.begin(), values.end()), -1), 1 / std::sqrt(n));
    // The imaginary part of frequency 0 is dropped, and the cut to n floats removes the mirrored
    // half. For n = 4 this leaves r0, r1, i1, r2; for n = 5 it leaves r0, r1, i1, r2, i2.
    pack.erase(pack.begin() + 1);
    pack.resize(n);
    // Both directions divide by the root of n, so forward and inverse together restore the row.
    Dft<float> dft(n, DivBySqrtN);
    const Floats spectrum = dft(krosDFTFwd, values);
    EXPECT_TRUE(isClose(spectrum, pack)) << n;
    EXPECT_TRUE(isClose(dft(krosDFTInv, spectrum), {values.begin(), values.end()})) << n;
}

TEST(RowDft, ComplexLengths) {
    for (const int n : lengths()) checkComplex(n);
    // Longer rows than those in lengths(), for the complex transform only.
    for (const int n : {4097, 6400, 4 * 17 * 19}) checkComplex(n);
}

TEST(RowDft, RealLengths) {
    for (const int n : lengths()) checkReal(n);
}

// A few waves have a spectrum that needs no reference. The longer row has tiles and two levels of roots.
TEST(RowDft, VeryLongRows) {
    for (const int n : {1 << 19, 1 << 21}) {
        // Each pair is a frequency and a phase. The frequencies are distinct and lie between 0 and
        // n / 2, so each wave fills its own two floats of the pack.
        const std::pair<int, double> waves[] = {{1, 0.3}, {1025, 2}, {n / 4 + 77, -1}, {n / 2 - 4099, 4}};
        Floats values(n);
        std::vector<double> pack(n);
        for (const auto& [k, phase] : waves) {
            const Number step = std::polar(1.0, 2 * std::numbers::pi * k / n);
            Number wave = std::polar(1.0, phase);
            // A real wave of amplitude 1 is split between k and n - k, so after the division by n
            // half of it is at k. For k = 1 and phase 0.3, pack[1] is cos(0.3) / 2 and pack[2] is
            // sin(0.3) / 2.
            pack[2 * k - 1] = wave.real() / 2;
            pack[2 * k] = wave.imag() / 2;
            for (int i = 0; i < n; ++i, wave *= step) values[i] += float(wave.real());
        }
        Dft<float> dft(n, DivFwdByN);
        const Floats spectrum = dft(krosDFTFwd, values);
        // ASSERT stops at the first wrong float, where EXPECT could report up to two million of
        // them.
        for (int i = 0; i < n; ++i) ASSERT_NEAR(spectrum[i], pack[i], 5e-7) << i << " of " << n;
        EXPECT_TRUE(isClose(dft(krosDFTInv, spectrum), {values.begin(), values.end()})) << n;
    }
}

TEST(RowDct, Lengths) {
    for (const int n : lengths())
        for (const Direction direction : {Direction::forward, Direction::inverse}) {
            // This leaves out the longest entries of lengths(), such as 2048 and 2384, for the
            // cosines.
            if (n > 1400) continue;
            Three sizes = {};
            ASSERT_EQ(krosDCTGetSize(n, HintNone, &sizes[0], &sizes[1], &sizes[2]), StatusOk);
            Block block(sizes[0], 1), scratch(sizes[1], 1), buffer(sizes[2], 1);
            // Init sets this pointer. The record's memory is block, which therefore has to live as
            // long as spec is used, while scratch is passed only to init.
            DctSpec_32f* spec = nullptr;
            ASSERT_EQ(krosDCTInit(direction, &spec, n, HintNone, block, scratch), StatusOk);
            const Floats values = randomFloats(n, n);
            std::vector<double> expected;
            // The reference works on complex numbers; a real row has real coefficients, so only
            // those parts are kept.
            for (const Number value : cosinesOf(Line(values.begin(), values.end()), direction == Direction::inverse))
                expected.push_back(value.real());
            const auto run = [&](const float* src, float* dst) {
                return krosDCT(direction, src, dst, spec, buffer);
            };
            EXPECT_TRUE(isClose(resultOf(values, run), expected)) << n;
        }
}

TEST(RowDct, AVeryLongRow) {  // one of the cosines has one coefficient
    constexpr int n = 1 << 19, k = 4099;
    Three sizes = {};
    ASSERT_EQ(krosDCTGetSize(n, HintNone, &sizes[0], &sizes[1], &sizes[2]), StatusOk);
    Block block(sizes[0], 1), scratch(sizes[1], 1), buffer(sizes[2], 1);
    DctSpec_32f* spec = nullptr;
    ASSERT_EQ(krosDCTInit(Direction::forward, &spec, n, HintNone, block, scratch), StatusOk);
    Floats values(n), coefficients(n);
    // With the factor sqrt(2 / n) this cosine has length 1, so its coefficient k is exactly 1 in
    // theory and all others are 0. That is what i == k stands for in the check.
    for (int i = 0; i < n; ++i) values[i] = float(std::sqrt(2.0 / n) * std::cos(std::numbers::pi * k * (i + 0.5) / n));
    ASSERT_EQ(krosDCT(Direction::forward, values.data(), coefficients.data(), spec, buffer), StatusOk);
    for (int i = 0; i < n; ++i) ASSERT_NEAR(coefficients[i], i == k, 1e-6) << i;
}

// The tables are not those that the size formulas count, so their room is checked for every shape of length.
TEST(RowRecords, TablesFitTheirSizes) {
    // Products of several primes, repeated primes and powers, such as 17 cubed, 3 to the ninth and
    // 15015 = 3 * 5 * 7 * 11 * 13, are added to all lengths below 1300.
    std::vector<int> all = {4 * 47 * 149, 2 * 47 * 47, 17 * 17 * 17, 19683, 15015, 30030, 4 * 13 * 13 * 13, 8194};
    for (int n = 1; n < 1300; ++n) all.push_back(n);
    std::vector<Complex32f> memory(1 << 18), scratch(1 << 18);
    // Builds tables behind a header, as in a record, and returns the bytes used. The 63 covers
    // what is lost at most when a start is rounded up to a multiple of 64. Each call begins again
    // at the front of memory.
    const auto bytesOf = [&](size_t header, auto build) {
        Cursor cursor(recordIn<char>(memory.data()));
        cursor.take<char>(header);
        build(cursor, recordIn<void>(scratch.data()));
        return cursor.used().value() + 63;
    };
    for (const int n : all) {
        Sizes dct;
        dctSizes(n, dct);
        // The queried size may be larger than what is used, but never smaller, or building a
        // record would write past the caller's block.
        EXPECT_LE(bytesOf(sizeof(DftSpec_C_32fc), [&](Cursor& c, void* s) { ComplexDft::build(c, n, s); }),
                  Dft<Complex32f>::query(n)[0])
            << n;
        EXPECT_LE(bytesOf(sizeof(DftSpec_R_32f), [&](Cursor& c, void* s) { RealDft::build(c, n, s); }),
                  Dft<float>::query(n)[0])
            << n;
        EXPECT_LE(bytesOf(sizeof(DctSpec_32f), [&](Cursor& c, void* s) { Dct::build(c, n, Direction::forward, s); }),
                  dct.spec.value())
            << n;
    }
}

template <class T> Three fftSizesOf(int order) {
    Three sizes = {};
    EXPECT_EQ(krosFFTGetSize<T>(order, NoDivByAny, HintNone, &sizes[0], &sizes[1], &sizes[2]), StatusOk);
    return sizes;
}

TEST(RowRecords, Sizes) {
    using Case = std::pair<int, Three>;
    // The sizes are compared exactly, since callers allocate what the query reports. Each entry
    // has the order and then the bytes for record, scratch and buffer.
    for (const auto& [order, sizes] : {Case{5, {208, 0, 0}},
                                       {6, {960, 0, 576}},
                                       {10, {9600, 0, 8256}},
                                       {11, {18816, 2176, 16448}},
                                       {18, {131136 + 1048576 + 262208 + 256, 262272, 131136}}})
        EXPECT_EQ(fftSizesOf<Complex32f>(order), sizes) << order;
    for (const auto& [order, sizes] :
         {Case{4, {208, 0, 0}}, {5, {384, 0, 0}}, {6, {512, 0, 0}}, {7, {1472, 0, 576}}, {11, {17792, 2176, 8256}}})
        EXPECT_EQ(fftSizesOf<float>(order), sizes) << order;
    int order = 18;
    // The order goes up by one per entry, from 18 to 28. The first is 128 * 1024 + 64 = 131136,
    // the same buffer size as in the last case above.
    for (const int kibibytes : {128, 256, 128, 128, 128, 256, 512, 1024, 128, 256, 128})
        EXPECT_EQ(fftSizesOf<Complex32f>(order++)[2], kibibytes * 1024 + 64);

    for (const auto& [n, sizes] : {Case{16, {832, 0, 0}},
                                   {17, {1152, 256, 256}},
                                   {53, {4672, 2880, 3456}},
                                   {18, {832 + 256, 256, 384}},
                                   {60, {832 + 704, 576, 704}},
                                   {96, {832 + 1088, 832, 960}},
                                   {204, {832 + 2240, 1728, 2368}}})
        EXPECT_EQ(Dft<Complex32f>::query(n), sizes) << n;
    for (const auto& [n, sizes] : {Case{17, {1152, 256, 192}}, {34, {1408, 384, 256}}, {106, {5184, 3328, 3456}}})
        EXPECT_EQ(Dft<float>::query(n), sizes) << n;
    for (const auto& [n, work] : {std::pair{1156, 9920}, {24548, 197120}, {2384, 23968}, {15015, 8 * 15015 + 128}})
        EXPECT_EQ(Dft<Complex32f>::query(n)[2], roundedUp(work, 64) + 64) << n;

    for (const auto& [n, expected] : {Case{8, {160, 0, 0}},
                                      {3, {240, 0, 76}},
                                      {16, {464, 0, 128}},
                                      {35, {752, 0, 204}},
                                      {36, {2096, 640, 1152}},
                                      {37, {3640, 1152, 2176}}}) {
        Three sizes = {};
        krosDCTGetSize(n, HintNone, &sizes[0], &sizes[1], &sizes[2]);
        EXPECT_EQ(sizes, expected) << n;
    }
}

TEST(RowRecords, PermOrder) {
    for (const int order : {0, 1, 2, 4, 5, 8}) {
        const Three sizes = fftSizesOf<float>(order);
        Block block(sizes[0]), buffer(sizes[2]);
        FftSpec_R_32f* spec = nullptr;
        // These orders are built with a null scratch pointer. Order 11 needs scratch, and Statuses
        // checks that it is refused without.
        ASSERT_EQ(krosFFTInit(&spec, order, DivInvByN, HintNone, block, nullptr), StatusOk);
        const auto by = [&](auto transform, const Floats& values) {
            return resultOf(values, [&](const float* src, float* dst) { return transform(src, dst, spec, buffer); });
        };
        const Floats values = randomFloats(1 << order), pack = by(krosFFTFwd<float>, values);
        Floats perm = pack;
        // Perm has the last real frequency directly after the first: {r0, r1, i1, r2} becomes {r0,
        // r2, r1, i1}. A single value has nothing to move, and begin() + 1 would lie behind end()
        // - 1.
        if (order > 0) std::rotate(perm.begin() + 1, perm.end() - 1, perm.end());
        EXPECT_EQ(by(krosFFTFwd_RToPerm, values), perm);
        // Perm differs only in order, so its inverse has to give the same bits as that of the
        // pack.
        EXPECT_EQ(by(krosFFTInv_PermToR, perm), by(krosFFTInv<float>, pack));
    }
}

TEST(RowRecords, Statuses) {
    int size = 0;
    // The arguments here are wrong in more than one way, so these calls fix which error is
    // reported first: an order of 31, then a null pointer, then the flag, and only then the limit
    // for complex rows. Order 29 is too large for those but valid for real ones.
    EXPECT_EQ(krosFFTGetSize<float>(31, 3, 0, nullptr, &size, &size), StatusBadOrder);
    EXPECT_EQ(krosFFTGetSize<Complex32f>(29, 3, 0, nullptr, &size, &size), StatusNullPointer);
    EXPECT_EQ(krosFFTGetSize<Complex32f>(29, 3, 0, &size, &size, &size), StatusBadNormFlag);
    EXPECT_EQ(krosFFTGetSize<Complex32f>(29, 1, 0, &size, &size, &size), StatusBadOrder);
    EXPECT_EQ(krosFFTGetSize<float>(29, 1, 0, &size, &size, &size), StatusOk);
    // A power of two gets the status for orders. Among other lengths size alone does not decide: 3
    // << 25 is accepted, while the smaller prime below is refused.
    EXPECT_EQ(krosDFTGetSize<Complex32f>(1 << 29, 1, 0, &size, &size, &size), StatusBadOrder);
    EXPECT_EQ(krosDFTGetSize<Complex32f>(3 << 25, 1, 0, &size, &size, &size), StatusOk);
    EXPECT_EQ(krosDFTGetSize<Complex32f>(67108879, 1, 0, &size, &size, &size), StatusBadSize);  // a prime
    EXPECT_EQ(krosDCTGetSize((1 << 25) + 1, 0, &size, &size, &size), StatusBadSize);

    // The block is large enough for a record of order 11 and is used again for each init below, so
    // every one of them overwrites the record before it.
    Block block(fftSizesOf<float>(11)[0]);
    FftSpec_R_32f* spec = nullptr;
    float row[128] = {};
    ASSERT_EQ(krosFFTInit(&spec, 7, DivFwdByN, 0, block, nullptr), StatusOk);
    EXPECT_EQ(krosFFTGetBufSize(spec, &size), StatusOk);
    EXPECT_EQ(size, 576);
    // Order 7 needs the 576 bytes just reported, so a null buffer is refused.
    EXPECT_EQ(krosFFTFwd(row, row, spec, nullptr), StatusNullPointer);
    // The block holds an FFT record, which a DFT function must recognise as not its own. The row
    // can stand in for the buffer because the call has to return before using it.
    EXPECT_EQ(krosDFTFwd(row, row, block, row), StatusRecordMismatch);
    // Order 11 needs scratch memory while it is built, 2176 bytes according to Sizes, so null is
    // an error here though it was fine for order 7.
    EXPECT_EQ(krosFFTInit(&spec, 11, DivFwdByN, 0, block, nullptr), StatusNullPointer);
    EXPECT_EQ(krosFFTFwd(row, row, spec, row), StatusRecordMismatch);  // half built
    EXPECT_EQ(krosFFTInit(&spec, 7, 3, 0, block, nullptr), StatusBadNormFlag);
    EXPECT_EQ(krosDFTInit<float>(18, DivFwdByN, 0, block, nullptr), StatusNullPointer);
}

}  // namespace
