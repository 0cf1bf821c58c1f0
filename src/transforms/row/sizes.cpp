/*
 * Works out how many bytes of record, scratch and work memory the transforms of a row ask for.
 * fftSizes, dftSizes and dctSizes check their arguments, choose a formula by the kind of length
 * and fill a Sizes, which writeTo hands on once all three numbers fit an int. dftSizes passes
 * longer powers of two to fftSizes, and sizesOfChirp comes back to dftSizes for its padded
 * convolution, so a change to one formula can move the results of another.
 */
#include "transforms/row/sizes.h"

#include <bit>

#include "transforms/row/bit_reversal.h"
#include "transforms/row/dct.h"

namespace q6::transforms {
namespace {

constexpr int complexBytes = sizeof(Complex32f);

ByteCount pointsOf(int order) { return int64_t(1) << order; }

// ---- Powers of two

ByteCount twiddleBytes(int order) {
    if (order <= Fft::largestOrder) return pointsOf(order) * complexBytes + 64;
    return twiddleBytes(LargeFft::rowOrderOf(order)) + pointsOf(order) * complexBytes / 2;
}

ByteCount reversalBytes(int order) {
    if (order <= Fft::largestOrder + 1) return inBlocks(pointsOf(order) + 4);
    return pointsOf(order - 2 * tileOrder) * 4 + inBlocks(tileArea + 4);
}

// The count drops at order 21: order 20 gives 2097152 bytes, order 21 gives 4096 + 8192 = 12288.
// sizesOfPower adds it twice.
ByteCount recombinationBytes(int order) { return order < 21 ? pointsOf(order) * 2 : pointsOf(order - 9) + 8192; }

Sizes sizesOfPower(Signal signal, int order) {
    constexpr int smallestRecord = 208, header = 256, largestSmallOrder = 5;
    const bool isReal = signal == Signal::real;
    // A real transform is sized by a complex one of half as many points, so its limit is one order
    // lower: complex rows up to order 5 and real ones up to order 4 ask for a record and nothing
    // else.
    if (order <= largestSmallOrder - isReal) return {smallestRecord};

    Sizes sizes = {header};
    if (isReal) sizes.spec += recombinationBytes(order) * 2;
    // Room for the sines of QuarterWave, which are constants up to order 10. Order 11 takes 2052
    // bytes, 2112 in blocks and 2176 with slack.
    if (order > QuarterWave::fixedOrder) sizes.init = withSlack(inBlocks(pointsOf(order) + 4));
    const int complexOrder = order - isReal;
    if (complexOrder <= largestSmallOrder) return sizes;

    sizes.spec += twiddleBytes(complexOrder) + reversalBytes(complexOrder);
    const bool isLarge = complexOrder > Fft::largestOrder;
    sizes.work = isLarge ? LargeFft::workSize(complexOrder) : pointsOf(complexOrder) * complexBytes;
    sizes.buffer = withSlack(sizes.work);
    return sizes;
}

// ---- Products of small primes

Sizes sizesOfPlan(int length) {
    constexpr int longestInOneRun = 2000;
    Factors factors = standardFactors(length);
    std::reverse(factors.values, factors.values + factors.count);  // from the last pass to the first
    Sizes sizes;
    int rest = length, groups = 1, tabled = 0, scratch = 0;
    // `rest` is the length that a pass leaves behind, `span` the one it starts from. If 60 had the
    // factors 5, 3 and 4 in this order, the twiddles would take 512 bytes for rest = 60 and 128
    // for rest = 12, the first pass none, and groups would be 5.
    for (int i = 0; i < factors.count; ++i) {
        const int factor = factors.values[i], span = rest / factor;
        if (factor % 2 && factor > largestFixedRadix) {
            // A factor equal to the last one tabled adds no second table, so 2 * factor complex
            // values are counted once for a run of equal primes.
            if (factor != tabled) sizes.spec += inBlocks(2 * complexBytes * factor);
            tabled = factor;
            scratch = std::max(scratch, span % 4 ? factor : 4 * factor);
        }
        if (i + 1 < factors.count) sizes.spec += inBlocks(ByteCount(rest) * complexBytes);
        if (i + 2 < factors.count && rest <= longestInOneRun) groups *= factor;
        rest = span;
    }
    sizes.spec += inBlocks(4 * groups);
    sizes.work = (ByteCount(length) + scratch) * complexBytes + 128;
    sizes.buffer = inBlocks(sizes.work);
    return sizes;
}

// ---- The other lengths

Sizes sizesOfChirp(int length) {
    const int padded = ChirpDft::convolutionLength(length);
    Sizes inner;
    dftSizes(Signal::complex, padded, NoDivByAny, inner);
    const ByteCount row = ByteCount(padded) * complexBytes, innerBuffer = inBlocks(inner.buffer);
    return {.spec = inBlocks(ByteCount(length) * complexBytes) + row + inBlocks(inner.spec),
            .init = inBlocks(2 * length) + inBlocks(inner.init) + innerBuffer + row + 64,
            .buffer = innerBuffer * 2 + row + 64,
            .work = inner.work + row + 64};
}

// `length` is that of the complex transform, whose values have `valueBytes`.
Sizes sizesOfMethod(int length, int valueBytes) {
    switch (methodFor(length)) {
    case Method::plan: return sizesOfPlan(length);
    case Method::chirp: return sizesOfChirp(length);
    case Method::direct:
        return {inBlocks(2 * complexBytes * length), 0, inBlocks(valueBytes * length), valueBytes * length + 64};
    default: return {};
    }
}

}  // namespace

StatusCode Sizes::writeTo(int* specSize, int* initSize, int* bufferSize) const {
    if (!fit()) return StatusSizeTooLarge;
    spec.writeTo(specSize);
    init.writeTo(initSize);
    return buffer.writeTo(bufferSize);
}

StatusCode fftSizes(Signal signal, int order, int flag, Sizes& sizes) {
    if (!isOrder(order)) return StatusBadOrder;
    if (!isNormFlag(flag)) return StatusBadNormFlag;
    // Tested after the flag, so with a bad flag order 30 reports StatusBadNormFlag, whereas order
    // 31 has already reported StatusBadOrder. Keep this order of checks, since callers see which
    // status comes first.
    if (order > (signal == Signal::real ? 29 : 28)) return StatusBadOrder;
    sizes = sizesOfPower(signal, order);
    return StatusOk;
}

StatusCode dftSizes(Signal signal, int length, int flag, Sizes& sizes) {
    constexpr int header = 768, longest = (1 << 27) - 1, longestChirp = (1 << 26) - 1;
    if (length < 1) return StatusBadSize;
    if (!isNormFlag(flag)) return StatusBadNormFlag;
    Sizes parts;
    if (length > SmallDft::longest && isPowerOfTwo(length)) {
        if (const StatusCode status = fftSizes(signal, orderOf(length), flag, parts)) return status;
        parts.work = parts.buffer;
    } else if (length > SmallDft::longest) {
        const bool isHalved = signal == Signal::real && length % 2 == 0;
        const int complexLength = isHalved ? length / 2 : length;
        if (length > longest) return StatusBadSize;
        // Even real rows cannot fail here: below 2^27 their half is at most 2^26 - 1. The test
        // concerns complex rows and odd real ones.
        if (complexLength > longestChirp && !hasSmallFactors(complexLength)) return StatusBadSize;
        parts = sizesOfMethod(complexLength, signal == Signal::real && !isHalved ? 4 : complexBytes);
        parts.init += inBlocks(ByteCount(length) * complexBytes);
        if (isHalved) parts.spec += inBlocks(ByteCount((length + 3) / 4) * complexBytes) * 2;
    }
    // Lengths up to SmallDft::longest arrive with all parts zero and get 768 + 64 = 832 bytes of
    // record; withSlack keeps their scratch and buffer at 0. `sizes` is assigned here alone, so a
    // failure leaves it untouched.
    sizes = {withSlack(inBlocks(parts.spec) + header), withSlack(inBlocks(parts.init)),
             withSlack(inBlocks(parts.buffer)), parts.work};
    return StatusOk;
}

StatusCode dctSizes(int length, Sizes& sizes) {
    constexpr int smallestRecord = 160, header = 192;
    if (length < 1 || length >= (isPowerOfTwo(length) ? 1 << 28 : 1 << 25)) return StatusBadSize;
    const ByteCount row = ByteCount(length) * 4;
    Sizes parts;
    if (Dct::isFixed(length)) {
        sizes = {smallestRecord};
        return StatusOk;
    } else if (Dct::isShort(length)) {
        parts = {row * 4, 0, row};
    } else if (isPowerOfTwo(length)) {
        const Sizes fft = sizesOfPower(Signal::real, orderOf(length));
        parts = {fft.spec + row, fft.init, fft.buffer + row};
    } else {
        const int complexLength = length % 2 ? length : length / 2;
        // A linear convolution of two rows of complexLength values has 2 * complexLength - 1
        // results, and fewer points would wrap them round. Length 3000 in this branch gives 1500,
        // then 2999, then 4096.
        const int padded = int(std::bit_ceil(2u * complexLength - 1));
        const Sizes fft = sizesOfPower(Signal::complex, orderOf(padded));
        // The scratch is the larger of the two, not their sum, so they have to share the same
        // bytes.
        parts = {fft.spec + (ByteCount(complexLength) * 3 + padded) * complexBytes, larger(fft.init, fft.buffer),
                 fft.buffer + ByteCount(padded) * complexBytes};
    }
    sizes = {parts.spec + header, withSlack(parts.init), withSlack(parts.buffer), parts.buffer};
    return StatusOk;
}

}  // namespace q6::transforms
