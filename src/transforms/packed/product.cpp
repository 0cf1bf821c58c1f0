// Products of packed spectra, frequency by frequency.
#include <kro/spectra.h>

#include "frame/export.h"
#include "kernels/row/map.h"
#include "simd/few.h"
#include "transforms/packed/layout.h"
#include "transforms/packed/packed.h"

namespace q6 {
namespace {

// Real and imaginary parts are kept in separate vectors, so product works on N numbers at once
// without shuffling.
template <int N> struct Numbers { Lanes<float, N> re, im; };

// Conjugation falls on b, so the order of the factors matters: for a = 1 + 2i and b = 3 + 4i,
// plain gives -5 + 10i and conjugate gives 11 + 2i.
template <Factor second, int N> KRO_INLINE Numbers<N> product(Numbers<N> a, Numbers<N> b) {
    if constexpr (second == Factor::plain) return {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
    else return {a.re * b.re + a.im * b.im, a.im * b.re - a.re * b.im};
}

// A pixel of real parts and one of imaginary parts, `distance` bytes further: beside it or below it.
template <class T> struct Pair {
    T* re;
    int64_t distance;
    T* im() const { return rowBelow(re, distance); }
};

// Both parts of both factors are loaded before the first store, so dst may be the same pair as a
// or b.
template <Factor second, Layout layout>
KRO_INLINE void multiplyPair(Pair<float> dst, Pair<const float> a, Pair<const float> b) {
    const auto numbersOf = [](Pair<const float> pair) KRO_INLINE_LAMBDA {
        return Numbers<4>{loadPixel<float, layout>(pair.re), loadPixel<float, layout>(pair.im())};
    };
    const Numbers<4> result = product<second>(numbersOf(a), numbersOf(b));
    storePixel<layout>(dst.re, result.re);
    storePixel<layout>(dst.im(), result.im);
}

// The pairs of pixels that follow the first pixel of a row.
template <Factor second, Layout layout> void multiplyPairs(int64_t pairs, float* dst, const float* a, const float* b) {
    if constexpr (layout.channels == 1) {
        // One uint64_t carries a whole complex number, real part in the even float and imaginary
        // part in the odd one, so mapRow counts numbers and cannot split one at the end of a row.
        const auto multiply = [](auto first, auto other) KRO_INLINE_LAMBDA {
            const auto parts = [](auto both) KRO_INLINE_LAMBDA {
                return Numbers<4>{evenElements(bitsAs<float>(both)), oddElements(bitsAs<float>(both))};
            };
            const Numbers<4> result = product<second>(parts(first), parts(other));
            return bitsAs<uint64_t>(interleave(result.re, result.im));
        };
        mapRow<4>(multiply, pairs, (uint64_t*)(dst + 1), (const uint64_t*)(a + 1), (const uint64_t*)(b + 1));
    } else {
        constexpr int64_t pixel = layout.channels * sizeof(float);
        for (int64_t u = 1; u <= pairs; ++u) {
            // With three channels the pairs begin at floats 3, 9, 15 and so on, each imaginary
            // pixel 12 bytes after its real one.
            const int64_t x = (2 * u - 1) * layout.channels;
            multiplyPair<second, layout>({dst + x, pixel}, {a + x, pixel}, {b + x, pixel});
        }
    }
}

template <Factor second, Layout layout>
StatusCode kroiMulPack(const float* src1, int src1Step, const float* src2, int src2Step, float* dst, int dstStep,
                       Size2D size) {
    // The first failing check decides the status: a null pointer is reported before a bad step,
    // and a bad step before a bad size.
    if (anyNull(src1, src2, dst)) return StatusNullPointer;
    if (anyBelow(1, src1Step, src2Step, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    multiplyPacked<second, layout>(wide(size), {dst, dstStep}, {src1, src1Step}, {src2, src2Step});
    return StatusOk;
}

// In place, srcDst is the second factor, so Factor::conjugate conjugates its old values and not
// those of src.
template <Factor second, Layout layout>
StatusCode kroiMulPack(const float* src, int srcStep, float* srcDst, int srcDstStep, Size2D size) {
    return kroiMulPack<second, layout>(src, srcStep, srcDst, srcDstStep, srcDst, srcDstStep, size);
}

}  // namespace

template <Factor second, Layout layout>
void multiplyPacked(Size2DL size, Rows<float> dst, Rows<const float> a, Rows<const float> b) {
    for (int64_t v = 0; v <= size.height / 2; ++v) {
        const PackPlace place = placeInPack(v, size.height);
        const int64_t y = place.first;
        // A real place covers one row, any other two. Within each row the inner columns hold
        // complex numbers side by side, so both rows take the same path.
        for (int64_t row = y; row < y + (place.isReal ? 1 : 2); ++row)
            multiplyPairs<second, layout>(pairsInPack(size.width), dst.row(row), a.row(row), b.row(row));
        // These are the columns outside the horizontal pairs: for a width of 6, pixels 1 to 4 form
        // two pairs, and pixels 0 and 5 are left.
        forEachPackColumn(size.width, [&](int64_t, int64_t column) {
            const int64_t x = column * layout.channels;
            if (place.isReal) {
                // Conjugating a real value changes nothing, so both kinds of factor share this
                // product.
                const auto real = loadPixel<float, layout>(a.at(x, y)) * loadPixel<float, layout>(b.at(x, y));
                storePixel<layout>(dst.at(x, y), real);
            } else {
                // Here the imaginary part lies one row below the real part, and each image brings
                // its own step as the distance.
                multiplyPair<second, layout>({dst.at(x, y), dst.step}, {a.at(x, y), a.step}, {b.at(x, y), b.step});
            }
        });
    }
}

// The template is defined in this source file, so other files can link only to the layouts
// instantiated here; a new layout needs its own line.
#define KRO_PRODUCTS(layout)                                                                                         \
    template void multiplyPacked<Factor::plain, layout>(Size2DL, Rows<float>, Rows<const float>, Rows<const float>); \
    template void multiplyPacked<Factor::conjugate, layout>(Size2DL, Rows<float>, Rows<const float>, Rows<const float>);
KRO_PRODUCTS(C1)
KRO_PRODUCTS(C3)
KRO_PRODUCTS(C4)
KRO_PRODUCTS(AC4)

}  // namespace q6

using namespace q6;
KRO_EXPORT_LAYOUTS(kroiMulPack_32f, , kroiMulPack, Factor::plain)
KRO_EXPORT_LAYOUTS(kroiMulPackConj_32f, , kroiMulPack, Factor::conjugate)
