// With n k = (n^2 + k^2 - (k - n)^2) / 2 a transform is a product with a chirp, a convolution with the conjugated
// chirp, and another product with the chirp.
#include <bit>
#include <cstring>
#include <new>

#include "transforms/row/dft.h"

namespace q6::transforms {
namespace {

// Each value times its own factor. The factors fill whole groups.
template <class Source, class Sink> void multiply(Source from, const float* factors, Sink to, int64_t length) {
    const auto step = [&](int64_t at, int count) KRO_INLINE_LAMBDA {
        to.write(at, count, from.read(at, count) * Groups{factors}.read(at));
    };
    int64_t at = 0;
    for (; at + 4 <= length; at += 4) step(at, 4);
    if (at < length) step(at, int(length - at));
}

// The source and the sink may lie in the work row: at its start, or from `length` values on.
template <class Source, class Sink> void convolve(const ChirpDft& dft, Source from, Sink to, float* work) {
    const int64_t length = dft.length, padded = dft.convolution->length;
    const Interleaved row = {work};
    multiply(from, dft.chirp, row, length);
    std::memset(work + 2 * length, 0, size_t(padded - length) * sizeof(Complex32f));
    dft.convolution->run(Direction::forward, work, work, 1, work + 2 * padded);
    multiply(row, dft.chirpSpectrum, row, padded);
    dft.convolution->run(Direction::inverse, work, work, 1, work + 2 * padded);
    multiply(row, dft.chirp, to, length);
}

void putInGroups(float* values, int64_t length) {
    for (int64_t at = 0; at < length; at += 4) Groups{values}.write(at, 4, Interleaved{values}.read(at));
}

}  // namespace

// Up to 8192 there are lengths between the powers of two that are nearly as fast.
int ChirpDft::convolutionLength(int length) {
    constexpr int shortest = 128, longestListed = 8192;
    const int least = std::max(2 * length - 1, shortest), power = int(std::bit_ceil(unsigned(least)));
    if (power > longestListed) return power;
    for (const int thirtySeconds : {18, 20, 24, 25})
        if (power / 32 * thirtySeconds >= least) return power / 32 * thirtySeconds;
    return power;
}

ChirpDft ChirpDft::build(Cursor& memory, int length, void* scratch) {
    const int64_t padded = convolutionLength(length), inGroups = roundedUp(length, 4);
    Root* const chirp = memory.take<Root>(inGroups, tableBoundary);
    Root* const kernel = memory.take<Root>(padded, tableBoundary);
    void* const place = memory.take<ComplexDft>(1, alignof(ComplexDft));
    const auto* const convolution = new (place) ComplexDft(ComplexDft::build(memory, int(padded), scratch));

    std::fill(chirp + length, chirp + inGroups, Root{});
    std::fill_n(kernel, padded, Root{});
    for (int64_t k = 0; k < length; ++k) {
        chirp[k] = rootOfUnity(k * k % (2 * length), 2 * length);
        kernel[k] = kernel[(padded - k) % padded] = {chirp[k].re, -chirp[k].im};
    }
    convolution->run(Direction::forward, (float*)kernel, (float*)kernel, 1.0f / float(padded), (float*)scratch);
    putInGroups((float*)chirp, inGroups);
    putInGroups((float*)kernel, padded);
    return {length, (float*)chirp, (float*)kernel, convolution};
}

void ChirpDft::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    convolve(*this, sourceFor(direction, Interleaved{src}), sinkFor(direction, Interleaved{dst}, scale), work);
}

void ChirpDft::forwardOfReal(const float* src, float scale, float* work) const {
    convolve(*this, RealParts{src}, scaled(Interleaved{work}, scale), work);
}

}  // namespace q6::transforms
