// The linear filter with 16-bit integer taps on 8u and 16s.
#include <algorithm>

#include "filters/linear_kernels.h"
#include "filters/linear_rounding.h"
#include "filters/sideways.h"
#include "frame/rounding.h"
#include "kernels/row/copy_short.h"

namespace q6 {
namespace {

// The sums of N neighbouring elements over all kernel rows, kept in registers. A pair of taps is multiplied with pairs of
// pixels and the two products are added, all in one instruction. In images of one channel the pixels of a pair lie side by
// side: the first half of the registers holds the sums at even places, the second half those at odd places, until they
// are pixels and inOrder() joins them. With more channels the pixels of a pair are interleaved first.
//
// Taps that are bytes are multiplied with bytes, and 16 bits hold the sums of some kernel rows: twice as fast.
template <class T, class Tap, bool sideBySide> class Sums {
public:
    Sums(const FilterBorderSpec& spec, int64_t step, int channels)
        : taps(byteTaps ? (const Tap*)spec.bytePairs() : (const Tap*)spec.pairs()), step(step / int64_t(sizeof(T))),
          distance(spec.isColumn() ? step : channels), width(spec.rowLength()), height(spec.rows()), rowsAtOnce(byteTaps ? spec.byteRows : height),
          bias(byteTaps ? spec.byteBias : 0) {}
    Sums(const FilterBorderSpec& spec, int64_t turnedStep)                  // of an image that lies on its side
        : taps(spec.columnPairs()), step(turnedStep), distance(1), width(spec.kernel.height), height(spec.kernel.width),
          rowsAtOnce(height), bias(0) {}

    template <int N> KRO_INLINE Lanes<int32_t, N> at(const T* window) const {
        using Partial = Lanes<std::conditional_t<byteTaps, uint16_t, int32_t>, N>;
        Lanes<int32_t, N> total = 0;
        const Tap* pair = taps;
        for (int y = 0; y < height;) {
            Partial sums = bias;
            const int end = std::min(height, y + rowsAtOnce);
            for (; y < end; ++y, window += step) {
                const T* source = window;
                for (int x = 1; x < width; x += 2, source += 2 * distance, pair += 16 / sizeof(Tap)) add<false>(sums, source, load128(pair));
                if (width % 2) {
                    add<true>(sums, source, load128(pair));
                    pair += 16 / sizeof(Tap);
                }
            }
            if constexpr (byteTaps) total = total + (widen<int32_t>(sums) - bias);
            else return sums;
        }
        return total;
    }

    template <class Result, int N> KRO_INLINE static Lanes<Result, N> inOrder(Lanes<Result, N> a) {
        if constexpr (!sideBySide) return a;
        else return joinHalves(a);
    }

private:
    static constexpr bool byteTaps = sizeof(Tap) == 1;
    KRO_INLINE static __m128i load128(const void* p) { return _mm_loadu_si128((const __m128i*)p); }

    // Adds the products of one pair of taps, or of the last tap alone, whose partner is 0.
    template <bool alone, class Partial> KRO_INLINE void add(Partial& sums, const T* source, __m128i pair) const {
        constexpr int half = Partial::registers / 2, span = 2 * Partial::perRegister;
#pragma GCC unroll 16
        for (int i = 0; i < Partial::registers; ++i) {
            __m128i pixels, by = pair;
            if constexpr (sideBySide) {
                const T* const even = source + i % half * span;
                if (i < half) pixels = sixteenBytesOrWords(even);
                else if (!alone) pixels = sixteenBytesOrWords(even + 1);
                else pixels = sixteenBytesOrWords(even), by = byteTaps ? _mm_slli_epi16(pair, 8) : _mm_slli_epi32(pair, 16);
            } else {
                pixels = interleaved<alone>(source, i);
            }
            sums.r[i] += (typename Partial::Register)(byteTaps ? _mm_maddubs_epi16(pixels, by) : _mm_madd_epi16(pixels, by));
        }
    }

    KRO_INLINE static __m128i sixteenBytesOrWords(const T* source) {
        if constexpr (byteTaps || sizeof(T) == 2) return load128(source);
        else return _mm_cvtepu8_epi16(_mm_loadl_epi64((const __m128i*)source));
    }

    template <bool alone> KRO_INLINE __m128i interleaved(const T* source, int i) const {
        static_assert(sizeof(T) == 1 || sideBySide);
        const int part = byteTaps ? i % 2 : i % 4 / 2;
        const T* const at = source + i / (byteTaps ? 2 : 4) * 16;
        const __m128i first = load128(at), second = alone ? first : load128(at + distance);
        const __m128i pairs = part ? _mm_unpackhi_epi8(first, second) : _mm_unpacklo_epi8(first, second);
        if constexpr (byteTaps) return pairs;
        else return i % 2 ? _mm_unpackhi_epi8(pairs, _mm_setzero_si128()) : _mm_cvtepu8_epi16(pairs);
    }

    template <class Result, int N> KRO_INLINE static Lanes<Result, N> joinHalves(Lanes<Result, N> a) {
        if constexpr (a.registers == 1) {
            return eachRegister<Lanes<Result, N>>([&](int) KRO_INLINE_LAMBDA {
                const __m128i all = (__m128i)a.r[0];
                return _mm_unpacklo_epi8(all, _mm_srli_si128(all, 8));
            });
        } else {
            const auto half = [&](int from) KRO_INLINE_LAMBDA {
                return eachRegister<Lanes<Result, N / 2>>([&](int i) KRO_INLINE_LAMBDA { return a.r[from + i]; });
            };
            return interleave(half(0), half(a.registers / 2));
        }
    }

    const Tap* const taps;
    const int64_t step, distance;
    const int width, height, rowsAtOnce, bias;
};

// Calls at<N>(x) for steps of 32 and 16 elements that cover a row of at least 16. The last step may overlap the one before.
template <class Step> KRO_INLINE void coverRow(int64_t elements, Step step) {
    int64_t x = 0;
    for (; x <= elements - 32; x += 32) step(std::integral_constant<int, 32>(), x);
    for (; x < elements; x += 16) step(std::integral_constant<int, 16>(), std::min(x, elements - 16));
}

template <class Sums, class T>
[[gnu::noinline]] void filterScaled(const Sums sums, Rows<const T> window, Rows<T> dst, Size2DL elements, float scale) {
    for (int64_t y = 0; y < elements.height; ++y)
        coverRow(elements.width, [&, from = window.row(y), to = dst.row(y)](auto n, int64_t x) KRO_INLINE_LAMBDA {
            sums.inOrder(toPixels<T>(sums.template at<n()>(from + x), scale)).store(to + x);
        });
}

template <class Sums, class T>
[[gnu::noinline]] void filterRounded(const Sums sums, Rows<const T> window, Rows<T> dst, Size2DL elements, const SumRounding<T>& rounding) {
    for (int64_t y = 0; y < elements.height; ++y)
        coverRow(elements.width, [&, from = window.row(y), to = dst.row(y)](auto n, int64_t x) KRO_INLINE_LAMBDA {
            int32_t exact[n()];
            T pixels[n()];
            sums.inOrder(sums.template at<n()>(from + x)).store(exact);
            rounding.convert(exact, n(), pixels);
            __builtin_memcpy(to + x, pixels, sizeof pixels);
        });
}

template <class Sums, class T>
void filterWide(const Sums sums, Rows<const T> window, Rows<T> dst, Size2DL elements, const SumRounding<T>& rounding) {
    if (rounding.isPlain()) filterScaled(sums, window, dst, elements, rounding.scale);
    else filterRounded(sums, window, dst, elements, rounding);
}

template <class T> int64_t sumAt(Rows<const T> window, int channels, const FilterBorderSpec& spec) {
    const int16_t* tap = spec.reversed<int16_t>() + spec.taps();
    int64_t sum = 0;
    for (int y = 0; y < spec.kernel.height; ++y) {
        const T* const row = window.row(y);
        for (int x = 0; x < spec.kernel.width; ++x) sum += int64_t(load(row + x * channels)) * *--tap;
    }
    return sum;
}

// Any region and any taps, one sum after the other. Sums that 32 bits do not hold always get the exact quotient.
template <class T>
void filterPlainly(Rows<const T> window, Rows<T> dst, Size2DL elements, int channels, const FilterBorderSpec& spec,
                   const SumRounding<T>& rounding) {
    constexpr int block = 64;
    const int64_t across = std::min<int64_t>(elements.width, block), down = block / across;
    for (int64_t top = 0; top < elements.height; top += down)
        for (int64_t left = 0; left < elements.width; left += across) {
            const int64_t width = std::min(across, elements.width - left), height = std::min(down, elements.height - top);
            double sums[block] = {};
            int32_t shortSums[block];
            T pixels[block], exactPixels[block];
            bool allShort = rounding.rule != SumRule::exact;
            for (int64_t y = 0; y < height; ++y)
                for (int64_t x = 0; x < width; ++x) {
                    const int64_t sum = sumAt(window.from(left + x, top + y), channels, spec);
                    sums[y * width + x] = double(sum);
                    allShort &= sum == int32_t(sum);
                }
            if (rounding.rule != SumRule::exact) {
                for (int i = 0; i < block; ++i) shortSums[i] = int32_t(std::clamp(sums[i], -2147483648.0, 2147483647.0));
                rounding.convert(shortSums, block, pixels);
            }
            if (!allShort) {
                rounding.convert(sums, block, exactPixels);
                for (int i = 0; i < block; ++i)
                    if (rounding.rule == SumRule::exact || sums[i] != shortSums[i]) pixels[i] = exactPixels[i];
            }
            for (int64_t y = 0; y < height; ++y) copyShort(dst.at(left, top + y), pixels + y * width, width * int64_t(sizeof(T)));
        }
}

template <class T>
void filterNarrow(Rows<const T> window, Rows<T> dst, Size2DL elements, int channels, const FilterBorderSpec& spec,
                  const SumRounding<T>& rounding) {
    const auto filter = [&](const T* column, int64_t distance, int64_t count, T* pixels) {
        const Sums<T, int16_t, true> sums(spec, distance);
        for (int64_t y = 0; y < count; y += 16) {
            int32_t exact[16];
            sums.inOrder(sums.template at<16>(column + y)).store(exact);
            rounding.convert(exact, 16, pixels + y);
        }
    };
    if (!filterSideways<T>(window, dst, elements, channels, spec.kernel, filter)) filterPlainly(window, dst, elements, channels, spec, rounding);
}

}  // namespace

void filterIntegerTaps(Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL size, int channels, const FilterBorderSpec& spec) {
    const SumRounding<uint8_t> rounding(spec, size, channels);
    const RoundingScope scope(rounding.control);
    const Size2DL elements = {size.width * channels, size.height};
    if (spec.magnitude > (INT32_MAX - 64) / 255) return filterPlainly(window, dst, elements, channels, spec, rounding);
    if (elements.width < 16) return filterNarrow(window, dst, elements, channels, spec, rounding);
    const bool sideBySide = channels == 1 && !spec.isColumn();
    if (spec.byteRows && sideBySide) filterWide(Sums<uint8_t, int8_t, true>(spec, window.step, 1), window, dst, elements, rounding);
    else if (spec.byteRows) filterWide(Sums<uint8_t, int8_t, false>(spec, window.step, channels), window, dst, elements, rounding);
    else if (sideBySide) filterWide(Sums<uint8_t, int16_t, true>(spec, window.step, 1), window, dst, elements, rounding);
    else filterWide(Sums<uint8_t, int16_t, false>(spec, window.step, channels), window, dst, elements, rounding);
}

void filterIntegerTaps(Rows<const int16_t> window, Rows<int16_t> dst, Size2DL size, int channels, const FilterBorderSpec& spec) {
    const SumRounding<int16_t> rounding(spec, size, channels);
    const RoundingScope scope(rounding.control);
    if (!spec.moderateTaps || spec.magnitude > 65534) return filterPlainly(window, dst, size, channels, spec, rounding);
    if (size.width < 16) return filterNarrow(window, dst, size, channels, spec, rounding);
    filterWide(Sums<int16_t, int16_t, true>(spec, window.step, 1), window, dst, size, rounding);
}

}  // namespace q6
