// Bluestein's transform: with n k = (n^2 + k^2 - (k - n)^2) / 2 it is a product with a chirp, a convolution with the
// conjugated chirp, and another product with the chirp.
#include <bit>
#include <cstring>
#include <new>

#include "kernels/row/channels.h"
#include "transforms/row/dft.h"

namespace q6::transforms {
namespace {

// Each value times its own factor. The factors fill whole groups.
template <class Place> struct Times {
    Place place;
    const float* factors;

    KRO_INLINE Group read(int64_t at, int count = 4) const { return place.read(at, count) * Groups{factors}.read(at); }
};
template <class Place> Times(Place, const float*) -> Times<Place>;

template <class Source, class Sink> void copy(Source from, Sink to, int64_t length) {
    int64_t at = 0;
    for (; at + 4 <= length; at += 4) to.write(at, 4, from.read(at, 4));
    if (at < length) to.write(at, int(length - at), from.read(at, int(length - at)));
}

// Of a row in Groups, whose length is a multiple of four.
void clearFrom(int64_t first, float* row, int64_t length) {
    for (; first % 4; ++first) {
        float* const re = row + first / 4 * 8 + first % 4;
        re[0] = re[4] = 0;
    }
    std::memset(row + 2 * first, 0, size_t(length - first) * sizeof(Complex32f));
}

// The values stay in Groups, and each transform moves them to the other of the two rows of the work memory.
template <class Fast, class Source, class Sink>
void convolveInGroups(const ChirpDft& dft, const Fast& fast, Source from, Sink to, float* work) {
    const int64_t padded = dft.convolution->length;
    float *const spectrum = work, *const row = work + 2 * padded;
    copy(Times{from, dft.chirp}, Groups{row}, dft.length);
    clearFrom(dft.length, row, padded);
    fast.forwardToWork(Groups{row}, spectrum);
    fast.forwardToWork(Swapped{Times{Groups{spectrum}, dft.chirpSpectrum}}, row);
    copy(Times{Swapped{Groups{row}}, dft.chirp}, to, dft.length);
}

// With any transform, also a LargeFft, whose work memory holds no second row.
template <class Source, class Sink> void convolveInPlace(const ChirpDft& dft, Source from, Sink to, float* work) {
    const int64_t length = dft.length, padded = dft.convolution->length;
    const Interleaved row = {work};
    copy(Times{from, dft.chirp}, row, length);
    std::memset(work + 2 * length, 0, size_t(padded - length) * sizeof(Complex32f));
    dft.convolution->run(Direction::forward, work, work, 1, work + 2 * padded);
    copy(Times{row, dft.chirpSpectrum}, row, padded);
    dft.convolution->run(Direction::inverse, work, work, 1, work + 2 * padded);
    copy(Times{row, dft.chirp}, to, length);
}

// The source and the sink may lie in the work row: at its start, or from `length` values on.
template <class Source, class Sink> void convolve(const ChirpDft& dft, Source from, Sink to, float* work) {
    const auto* const way = &dft.convolution->way;
    const Plan* const plan = std::get_if<Plan>(way);
    if (const Fft* const fft = std::get_if<Fft>(way)) convolveInGroups(dft, *fft, from, to, work);
    else if (plan && plan->takesGroups()) convolveInGroups(dft, *plan, from, to, work);
    else convolveInPlace(dft, from, to, work);
}

void putInGroups(float* values, int64_t length) {
    for (int64_t at = 0; at < length; at += 4) Groups{values}.write(at, 4, Interleaved{values}.read(at));
}

}  // namespace

// Up to 8192 some lengths between powers of two are nearly as fast. Stored sizes and last bits rely on these numbers.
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

// The inverse transform is the forward one with its results from 1 on backwards.
void ChirpDft::run(Direction direction, const float* src, float* dst, float scale, float* work) const {
    convolve(*this, Interleaved{src}, Scaled{Interleaved{dst}, scale}, work);
    if (direction == Direction::forward) return;
    Complex32f* const values = (Complex32f*)dst;
    for (int64_t k = 1; 2 * k < length; ++k) {
        const Complex32f front = load(values + k);
        store(values + k, load(values + length - k));
        store(values + length - k, front);
    }
}

// The inverse transform is the real part of the forward transform of the whole spectrum's conjugate.
void ChirpDft::runOnReal(Direction direction, const float* src, float* dst, float scale, float* work) const {
    const Interleaved spectrum = {work};
    if (direction == Direction::forward) {
        convolve(*this, RealParts{src}, Scaled{spectrum, scale}, work);
        store(dst, work[0]);
        std::memcpy(dst + 1, work + 2, size_t(length - 1) * sizeof(float));
        return;
    }
    spectrum.write(0, 1, {load(src), 0.0f});
    forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA {
        const Group values = frequenciesOfPack(src).read(k);
        spectrum.write(k, 4, {values.re, opposite(values.im)});
        spectrum.writeBackwards(length - k, values);
    });
    convolve(*this, spectrum, Scaled{RealParts{dst}, scale}, work);
}

void ChirpDft::runOnTwoReal(Direction direction, const float* const (&src)[2], float* const (&dst)[2], float scale,
                            float* both, float* work) const {
    const Interleaved spectrum = {both};
    if (direction == Direction::forward) {
        joinRows((Pixel<float, 2>*)both, src, length);
        run(direction, both, both, scale / 2, work);
        for (int row = 0; row < 2; ++row) store(dst[row], 2 * both[row]);
        forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA {
            const Group front = spectrum.read(k), back = spectrum.readBackwards(length - k);
            frequenciesOfPack(dst[0]).write(k, 4, {front.re + back.re, front.im - back.im});
            frequenciesOfPack(dst[1]).write(k, 4, {front.im + back.im, back.re - front.re});
        });
    } else {
        for (int row = 0; row < 2; ++row) both[row] = load(src[row]);
        forFrequencies(length / 2, [&](int64_t k, int64_t) KRO_INLINE_LAMBDA {
            const Group first = frequenciesOfPack(src[0]).read(k), second = frequenciesOfPack(src[1]).read(k);
            spectrum.write(k, 4, plusI(first, second));
            spectrum.writeBackwards(length - k, {first.re + second.im, second.re - first.im});
        });
        run(direction, both, both, scale, work);
        splitRow(dst, (const Pixel<float, 2>*)both, length);
    }
}

}  // namespace q6::transforms
