// Dot products of two images, one for each channel.
#include <kro/arithmetic.h>

#include <algorithm>

#include "frame/export.h"
#include "frame/rounding.h"
#include "frame/steps.h"
#include "kernels/map_colours.h"
#include "kernels/row/fold.h"
#include "simd/few.h"

namespace q6 {
namespace {

// ---- Integers of 8 and 16 bits: exact sums, rounded once.

using Sums = Lanes<int64_t, 12>;

template <bool hasOneChannel>
KRO_INLINE void addProducts(Sums& sums, int64_t length, const uint8_t* a, const uint8_t* b) {
    const auto words = [](auto x) KRO_INLINE_LAMBDA {
        return widen<int16_t>(pairedByChannel<hasOneChannel>(x));
    };
    constexpr int step = hasOneChannel ? 48 : 96;  // only whole registers are interleaved
    constexpr int64_t most = 8192 * 96;            // elements whose products 32 bits hold: eight in a lane for every 96
    for (int64_t i = 0; i < length; i += most) {
        Lanes<uint32_t, 12> part(0);
        foldRow<step>(
            [&](auto x, auto y) KRO_INLINE_LAMBDA {
                part = part + foldLanes<12>(bitsAs<uint32_t>(multiplyAddPairs(words(x), words(y))));
            },
            std::min(length - i, most), 0, a + i, b + i);
        sums = sums + widen<int64_t>(part);
    }
}
template <bool hasOneChannel>
KRO_INLINE void addProducts(Sums& sums, int64_t length, const int16_t* a, const int16_t* b) {
    constexpr uint32_t offset = 0x7FFFFFFF;  // two products can be 2^31, but never so low as -2^31
    foldRow<48>(
        [&](auto x, auto y) KRO_INLINE_LAMBDA {
            const auto pairs = multiplyAddPairs(pairedByChannel<hasOneChannel>(x), pairedByChannel<hasOneChannel>(y));
            sums = sums + foldLanes<12>(widen<int64_t>(bitsAs<uint32_t>(pairs) + offset));
        },
        length, 0, a, b);
    const int64_t steps = (length + 47) / 48;
    sums = sums - steps * 2 * offset;  // a step adds two pairs to each sum
}
template <bool> KRO_INLINE void addProducts(Sums& sums, int64_t length, const uint16_t* a, const uint16_t* b) {
    foldRow<24>([&](auto x, auto y)
                    KRO_INLINE_LAMBDA { sums = sums + foldLanes<12>(widen<int64_t>(multiplyExact(x, y))); },
                length, 0, a, b);
}

constexpr int64_t pixelsAtOnce = 2147549185;  // 63 bits hold the sum of so many products of 16-bit integers

template <bool hasOneChannel, class T>
void sumExactly(Size2DL size, int channels, Rows<const T> a, Rows<const T> b, double* dot) {
    const int64_t band = std::max<int64_t>(pixelsAtOnce / size.width, 1);
    for (int64_t y = 0; y < size.height; y += band) {
        Sums sums(0);
        const Size2DL elements = {size.width * channels, std::min(band, size.height - y)};
        forEachRow(
            elements,
            [&](int64_t length, const T* rowA, const T* rowB) { addProducts<hasOneChannel>(sums, length, rowA, rowB); },
            a.from(0, y), b.from(0, y));
        int64_t total[4] = {};
        addByChannel(total, channels, sums);
        for (int c = 0; c < channels; ++c) dot[c] += double(total[c]);
    }
}

// ---- Everything else rounds after each addition, in a fixed order.

// Channels apart, pixel after pixel.
template <Layout layout, class T> void sumPixels(Size2DL size, Rows<const T> a, Rows<const T> b, double* dot) {
    constexpr int channels = layout.channels;
    const auto pixelAt = [](const T* p) KRO_INLINE_LAMBDA {
        if constexpr (std::is_same_v<T, float> && layout.keepsAlpha())
            return widen<double>(withoutAlpha<layout>(Lanes<float, 4>::load(p)));
        else return loadWidened<double, 4>(p);
    };
    Lanes<double, 4> sum(0.0);
    for (int64_t y = 0; y < size.height; ++y) {
        const T *rowA = a.row(y), *rowB = b.row(y);
        const int64_t end = (size.width - (channels < 4)) * channels;  // the last of three elements has no fourth
        for (int64_t i = 0; i < end; i += channels) sum = sum + pixelAt(rowA + i) * pixelAt(rowB + i);
        if constexpr (channels < 4) {
            const auto lastA = loadPart<4>(rowA + end, channels, T(0)), lastB = loadPart<4>(rowB + end, channels, T(0));
            sum = sum + widen<double>(lastA) * widen<double>(lastB);
        }
    }
    __builtin_memcpy(dot, &sum, sizeof sum);
}

// Whether sums of short integers in doubles can differ from the exact ones: where they need more than 53 bits, and
// where terms that cancel give -0.
template <class T> bool roundingShows(Size2DL size) {
    constexpr int productBits = std::is_signed_v<T> ? 30 : 16 * sizeof(T);
    if (size.width * size.height > int64_t(1) << (53 - productBits)) return true;
    return std::is_signed_v<T> && roundsDown();
}

// One channel: eight columns apart, then what is left of the row.
template <class T> double sumColumns(Size2DL size, Rows<const T> a, Rows<const T> b) {
    double total = 0;
    for (int64_t y = 0; y < size.height; ++y) {
        const T *rowA = a.row(y), *rowB = b.row(y);
        const auto product = [&](int64_t x) {
            return double(load(rowA + x)) * double(load(rowB + x));
        };
        int64_t x = 0;
        if (size.width >= 8) {
            Lanes<double, 8> sums(0.0);
            sums.r[0][0] = total;
            for (; x <= size.width - 8; x += 8)
                sums = sums + loadWidened<double, 8>(rowA + x) * loadWidened<double, 8>(rowB + x);
            const auto both = (sums.r[0] + sums.r[1]) + (sums.r[2] + sums.r[3]);
            total = both[0] + both[1];
        }
        if (std::is_integral_v<T> && x + 2 <= size.width) {  // integers go on in pairs
            double odd = 0;
            for (; x + 2 <= size.width; x += 2) {
                total += product(x);
                odd += product(x + 1);
            }
            total += odd;
        }
        for (; x < size.width; ++x) total += product(x);
    }
    return total;
}

}  // namespace

template <class T, Layout layout>
StatusCode kroiDotProd(const T* src1, int src1Step, const T* src2, int src2Step, Size2D roiSize, double* dp) {
    if (anyNull(src1, src2, dp)) return StatusNullPointer;
    if (isEmpty(roiSize) || src1Step == 0 || src2Step == 0) return StatusBadSize;
    const Size2DL size = wide(roiSize);
    Rows<const T> a = {src1, src1Step}, b = {src2, src2Step};
    double dot[4] = {};
    if constexpr (sizeof(T) <= 2) {
        if (layout.keepsAlpha() && roundingShows<T>(size)) {  // alpha images are summed in doubles
            sumPixels<AC4>(size, a, b, dot);
        } else {
            if (!layout.keepsAlpha()) {
                a.step = stepRoundedDown<T>(a.step);
                b.step = stepRoundedDown<T>(b.step);
            }
            sumExactly<layout.channels == 1>(size, layout.channels, a, b, dot);
        }
    } else if constexpr (layout.channels == 1) {
        dot[0] = sumColumns(size, a, b);
    } else {
        sumPixels<layout>(size, a, b, dot);
    }
    __builtin_memcpy(dp, dot, layout.written * sizeof(double));
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT_C1_C3_C4_AC4(kroiDotProd_8u64f, R, kroiDotProd, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiDotProd_16u64f, R, kroiDotProd, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiDotProd_16s64f, R, kroiDotProd, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiDotProd_32u64f, R, kroiDotProd, uint32_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiDotProd_32s64f, R, kroiDotProd, int32_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiDotProd_32f64f, R, kroiDotProd, float)
