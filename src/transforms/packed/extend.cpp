// Between a packed spectrum and the whole complex one. Only bits move.
#include <kro/spectra.h>

#include <cstring>

#include "frame/export.h"
#include "simd/few.h"
#include "simd/reorder.h"
#include "transforms/packed/layout.h"
#include "transforms/packed/packed.h"

namespace q6 {
namespace {

using Floats = Lanes<float, 4>;

template <int channels> KRO_INLINE Floats partsAt(const float* pixel) { return loadWidened<float, 4, channels>(pixel); }

// Interleaving gives re0 im0 re1 im1 and re2 im2 re3 im3. One channel stores the first 8 bytes,
// three store 16 + 8 = 24, so nothing is written past the pixel.
template <int channels> KRO_INLINE void storeComplex(Complex32f* pixel, Floats re, Floats im) {
    const Lanes<float, 8> both = interleave(re, im);
    storeLow<channels == 1 ? 8 : 16>(pixel, (__m128i)both.r[0]);
    if constexpr (channels == 3) storeLow<8>(pixel + 2, (__m128i)both.r[1]);
}

// Pairs of packed pixels become complex pixels.
template <int channels> void unpackPairs(Complex32f* to, const float* from, int64_t pairs) {
    // With one channel a pair already lies as real, imaginary, just like a complex value. With
    // three, all real parts come before the imaginary ones and must be interleaved.
    if constexpr (channels == 1) {
        std::memmove((char*)to, (const char*)from, size_t(pairs) * sizeof(Complex32f));
    } else {
        for (int64_t u = 0; u < pairs; ++u, from += 2 * channels)
            storeComplex<channels>(to + u * channels, partsAt<channels>(from), partsAt<channels>(from + channels));
    }
}

// The same, conjugated and from right to left: the first pair goes to the pixel before `end`.
template <int channels> void unpackMirrored(Complex32f* end, const float* from, int64_t pairs) {
    int64_t u = 0;
    if constexpr (channels == 1) {
        // Two pairs at a time. Bit 63 of each 64-bit lane is the sign of the imaginary part, and
        // the shuffle then swaps the pairs: at u = 0, pair 0 lands in end[-1] and pair 1 in
        // end[-2].
        for (; u + 2 <= pairs; u += 2, from += 4) {
            const auto two = Lanes<uint64_t, 2>::load(from) ^ (uint64_t(1) << 63);
            picked<2, 3, 0, 1>(bitsAs<float>(two)).store(end - u - 2);
        }
    }
    // Takes the odd pair left by the loop above, or all pairs if there are three channels.
    for (; u < pairs; ++u, from += 2 * channels)
        storeComplex<channels>(end - (u + 1) * channels, partsAt<channels>(from), -partsAt<channels>(from + channels));
}

// The real parts of a complex pixel go to `re`, and its imaginary parts to `im` unless that is null.
template <int channels> KRO_INLINE void packPixel(float* re, float* im, const Complex32f* pixel) {
    for (int c = 0; c < channels; ++c) {
        const uint32_t* const parts = (const uint32_t*)(pixel + c);
        store((uint32_t*)re + c, load(parts));
        if (im) store((uint32_t*)im + c, load(parts + 1));
    }
}

// The inverse of unpackPairs: three channels are split into a pixel of real parts and one of
// imaginary parts behind it.
template <int channels> void packPairs(float* to, const Complex32f* from, int64_t pairs) {
    if constexpr (channels == 1) {
        std::memmove((char*)to, (const char*)from, size_t(pairs) * sizeof(Complex32f));
    } else {
        for (int64_t u = 0; u < pairs; ++u, to += 2 * channels)
            packPixel<channels>(to, to + channels, from + u * channels);
    }
}

StatusCode kroiPackToCplxExtend(const float* src, Size2D size, int srcStep, Complex32f* dst, int dstStep) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    const Rows<Complex32f> whole = {dst, dstStep};
    for (int64_t v = 0; v < size.height; ++v) unpackRow<1>(whole.row(v), wide(size), {src, srcStep}, v);
    return StatusOk;
}

// Reads only horizontal frequencies 0 to W / 2 of each row. The others follow from the symmetry
// and are neither read nor compared.
template <int channels>
StatusCode kroiCplxExtendToPack(const Complex32f* src, int srcStep, Size2D size, float* dst, int dstStep) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (isEmpty(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    const Rows<const Complex32f> whole = {src, srcStep};
    const Rows<float> packed = {dst, dstStep};
    for (int64_t v = 0; v < size.height; ++v) {
        // Both sides start one pixel in: packed column 1 begins the pairs, and frequency 0 is left
        // to the columns in Pack order.
        packPairs<channels>(packed.at(channels, v), whole.at(channels, v), pairsInPack(size.width));
        const PackPlace place = placeInPack(v, size.height);
        // The opposite frequency fills this place. For a height of 4, v = 1 writes rows 1 and 2,
        // so v = 3 has nothing to add.
        if (place.isConjugate) continue;
        forEachPackColumn(size.width, [&](int64_t u, int64_t x) {
            float* const re = packed.at(x * channels, place.first);
            // In Pack order the imaginary part lies one row below the real one. A real place has
            // none: for a height of 4, v = 2 goes to row 3, the last.
            packPixel<channels>(re, place.isReal ? nullptr : rowBelow(re, dstStep), whole.at(u * channels, v));
        });
    }
    return StatusOk;
}

}  // namespace

// Builds a row from three sources. For a width of 8, frequencies 1 to 3 come from packed row v, 5
// to 7 from the opposite row, conjugated, and 0 and 4 from the columns in Pack order. `to` must
// not overlap the packed rows, which later calls read again.
template <int channels> void unpackRow(Complex32f* to, Size2DL size, Rows<const float> packed, int64_t v) {
    const int64_t pairs = pairsInPack(size.width), opposite = oppositeFrequency(v, size.height);
    unpackPairs<channels>(to + channels, packed.at(channels, v), pairs);
    // X(W - u, v) is the conjugate of X(u, H - v), so this fills the row from its end leftwards.
    // Row 0 is its own opposite.
    unpackMirrored<channels>(to + size.width * channels, packed.at(channels, opposite), pairs);
    const PackPlace place = placeInPack(v, size.height);
    forEachPackColumn(size.width, [&](int64_t u, int64_t x) {
        const float* const re = packed.at(x * channels, place.first);
        const Floats im = place.isReal ? Floats(0.0f) : partsAt<channels>(rowBelow(re, packed.step));
        // A real place is never a conjugate one, since its frequency is its own opposite, so the
        // zero keeps its positive sign.
        storeComplex<channels>(to + u * channels, partsAt<channels>(re), place.isConjugate ? -im : im);
    });
}
// The definition is in this source alone, so the channel counts used elsewhere must be
// instantiated here.
template void unpackRow<1>(Complex32f*, Size2DL, Rows<const float>, int64_t);
template void unpackRow<3>(Complex32f*, Size2DL, Rows<const float>, int64_t);

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiPackToCplxExtend_32f32fc_C1R, kroiPackToCplxExtend)
KRO_EXPORT(kroiCplxExtendToPack_32fc32f_C1R, kroiCplxExtendToPack<1>)
KRO_EXPORT(kroiCplxExtendToPack_32fc32f_C3R, kroiCplxExtendToPack<3>)
