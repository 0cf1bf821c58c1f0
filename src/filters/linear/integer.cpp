// The linear filter with 16-bit integer taps on 8u and 16s.
#include <algorithm>

#include "filters/linear/kernels.h"
#include "filters/linear/rounding.h"
#include "filters/linear/sideways.h"
#include "frame/rounding.h"
#include "kernels/row/copy_short.h"
#include "kernels/row/quotient.h"

namespace q6 {
namespace {

// The sums of N neighbouring elements over all kernel rows, kept in registers. A pair of taps is multiplied with pairs
// of pixels and the two products are added, all in one instruction. In images of one channel the pixels of a pair lie
// side by side: the first half of the registers holds the sums at even places, the second half those at odd places,
// until they are pixels and inOrder() joins them. With more channels the pixels of a pair are interleaved first.
//
// Taps that are bytes are multiplied with bytes, and 16 bits hold the sums of some kernel rows: twice as fast.
template <class T, class Tap, bool sideBySide> class Sums {
public:
    Sums(const FilterBorderRecord& spec, int64_t step, int channels)
        : taps(byteTaps ? (const Tap*)spec.bytePairs() : (const Tap*)spec.pairs()),
          step(step / int64_t(sizeof(T))),
          distance(spec.isColumn() ? step : channels),
          width(spec.rowLength()),
          height(spec.rows()),
          rowsAtOnce(byteTaps ? spec.byteRows : height),
          bias(byteTaps ? spec.byteBias : 0) {}
    Sums(const FilterBorderRecord& spec, int64_t turnedStep)  // of an image that lies on its side
        : taps(spec.columnPairs()),
          step(turnedStep),
          distance(1),
          width(spec.kernel.height),
          height(spec.kernel.width),
          rowsAtOnce(height),
          bias(0) {}

    template <int N> KRO_INLINE Lanes<int32_t, N> at(const T* window) const {
        const Tap* pair = taps;
        if constexpr (!byteTaps) {
            Lanes<int32_t, N> sums = 0;
            addRows(sums, window, pair, height);
            return sums;
        } else {
            Lanes<int32_t, N> total = -bias * ((height + rowsAtOnce - 1) / rowsAtOnce);
            for (int y = 0; y < height; y += rowsAtOnce) {
                Lanes<uint16_t, N> sums = uint16_t(bias);
                addRows(sums, window, pair, std::min(rowsAtOnce, height - y));
                total = total + widen<int32_t>(sums);
            }
            return total;
        }
    }

    // Of byte taps, if all rows go at once: the sums plus `start`, which is at least the bias.
    template <int N> KRO_INLINE Lanes<uint16_t, N> shortAt(const T* window, uint16_t start) const {
        const Tap* pair = taps;
        Lanes<uint16_t, N> sums = start;
        addRows(sums, window, pair, height);
        return sums;
    }

    template <class Result, int N> KRO_INLINE static Lanes<Result, N> inOrder(Lanes<Result, N> a) {
        if constexpr (!sideBySide) return a;
        else return interleaveHalves(a);
    }

    static constexpr bool byteTaps = sizeof(Tap) == 1;

private:
    static constexpr int inPair = 16 / sizeof(Tap);  // the taps of a pair, repeated
    KRO_INLINE static __m128i load128(const void* p) { return _mm_loadu_si128((const __m128i*)p); }

    template <class Partial>
    KRO_INLINE void addRows(Partial& sums, const T*& window, const Tap*& pair, int rows) const {
        for (int y = 0; y < rows; ++y, window += step) {
            const T* source = window;
            for (int x = 1; x < width; x += 2, source += 2 * distance, pair += inPair)
                add<false>(sums, source, load128(pair));
            if (width % 2) add<true>(sums, source, load128(pair)), pair += inPair;
        }
    }

    // Adds the products of one pair of taps, or of the last tap alone, whose partner is 0.
    template <bool alone, class Partial> KRO_INLINE void add(Partial& sums, const T* source, __m128i pair) const {
        constexpr int half = Partial::registers / 2, span = 2 * Partial::perRegister;
#pragma GCC unroll 16
        for (int i = 0; i < Partial::registers; ++i) {
            __m128i pixels, by = pair;
            if constexpr (sideBySide) {
                const bool odd = i >= half;  // a tap that is alone moves instead of the pixels
                pixels = neighbours(source + i % half * span + (odd && !alone));
                if (odd && alone) by = byteTaps ? _mm_slli_epi16(pair, 8) : _mm_slli_epi32(pair, 16);
            } else {
                pixels = interleaved<alone>(source, i);
            }
            const __m128i products = byteTaps ? _mm_maddubs_epi16(pixels, by) : _mm_madd_epi16(pixels, by);
            sums.r[i] += (typename Partial::Register)products;
        }
    }

    KRO_INLINE static __m128i neighbours(const T* source) {  // as wide as the taps
        if constexpr (byteTaps || sizeof(T) == 2) return load128(source);
        else return _mm_cvtepu8_epi16(_mm_loadl_epi64((const __m128i*)source));
    }

    template <bool alone> KRO_INLINE __m128i interleaved(const T* source, int i) const {
        if constexpr (sizeof(T) == 2) {
            const T* const at = source + i / 2 * 8;
            const __m128i first = load128(at), second = alone ? first : load128(at + distance);
            return i % 2 ? _mm_unpackhi_epi16(first, second) : _mm_unpacklo_epi16(first, second);
        }
        const int part = byteTaps ? i % 2 : i % 4 / 2;
        const T* const at = source + i / (byteTaps ? 2 : 4) * 16;
        const __m128i first = load128(at), second = alone ? first : load128(at + distance);
        const __m128i pairs = part ? _mm_unpackhi_epi8(first, second) : _mm_unpacklo_epi8(first, second);
        if constexpr (byteTaps) return pairs;
        else return i % 2 ? _mm_unpackhi_epi8(pairs, _mm_setzero_si128()) : _mm_cvtepu8_epi16(pairs);
    }

    const Tap* const taps;
    const int64_t step, distance;
    const int width, height, rowsAtOnce, bias;
};

// Calls at<N>(x) for steps of 32 and 16 elements that cover a row of at least 16. The last step may overlap the one
// before.
template <class Step> KRO_INLINE void coverRow(int64_t elements, Step step) {
    int64_t x = 0;
    for (; x <= elements - 32; x += 32) step(std::integral_constant<int, 32>(), x);
    for (; x < elements; x += 16) step(std::integral_constant<int, 16>(), std::min(x, elements - 16));
}

template <class Sums, class From, class T>
[[gnu::noinline]] void filterScaled(const Sums sums, Rows<const From> window, Rows<T> dst, Size2DL elements,
                                    float scale) {
    for (int64_t y = 0; y < elements.height; ++y)
        coverRow(elements.width, [&, from = window.row(y), to = dst.row(y)](auto n, int64_t x) KRO_INLINE_LAMBDA {
            sums.inOrder(toPixels<T>(sums.template at<n()>(from + x), scale)).store(to + x);
        });
}

template <class Sums, class From, class T>
[[gnu::noinline]] void filterRounded(const Sums sums, Rows<const From> window, Rows<T> dst, Size2DL elements,
                                     const SumRounding<T>& rounding) {
    constexpr int64_t block = 256;
    for (int64_t y = 0; y < elements.height; ++y)
        for (int64_t x = 0; x < elements.width; x += block) {
            const int64_t left = std::min(x, elements.width - 16), count = std::min(block, elements.width - left);
            int32_t exact[block];
            T pixels[block];
            Lanes<int32_t, 16>(0).store(exact + ((count - 1) & ~15));  // the last sixteen are converted, sums or not
            coverRow(count, [&, from = window.at(left, y)](auto n, int64_t i)
                                KRO_INLINE_LAMBDA { sums.inOrder(sums.template at<n()>(from + i)).store(exact + i); });
            rounding.convert(exact, (count + 15) & ~15, pixels);
            __builtin_memcpy(dst.at(left, y), pixels, size_t(count) * sizeof(T));
        }
}

// Sums and quotients in 16 bits: finish() turns the sums plus `start` into quotients.
template <class Sums, class Finish>
[[gnu::noinline]] void filterShort(const Sums sums, Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL elements,
                                   uint16_t start, Finish finish) {
    for (int64_t y = 0; y < elements.height; ++y)
        coverRow(elements.width, [&, from = window.row(y), to = dst.row(y)](auto n, int64_t x) KRO_INLINE_LAMBDA {
            const auto quotients = finish(sums.template shortAt<n()>(from + x, start));
            sums.inOrder(saturate<uint8_t>(quotients)).store(to + x);
        });
}

// Does so where the pixels are the same: for true quotients, when an odd divisor leaves no halves, and with powers of
// two.
template <class Sums>
bool filterShort(const Sums sums, Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL elements,
                 const SumRounding<uint8_t>& rounding, const FilterBorderRecord& spec) {
    const bool isWhole = rounding.isWhole(), toEven = rounding.isPlain() && rounding.control == _MM_ROUND_NEAREST;
    const bool hasHalves = isWhole && rounding.mode == RoundNear;  // which go to the even neighbour
    const int divisor = spec.divisor, shift = spec.shift;
    const int half = isWhole && rounding.mode == RoundZero ? 0 : shift && toEven ? divisor / 2 - 1 : divisor / 2;
    const int64_t highest = 255 * spec.magnitude + half + 1;  // with the bias
    if ((!isWhole && !toEven) || divisor < 1 || divisor > 32767) return false;
    if (spec.byteRows < spec.rows() || highest > 65535) return false;
    const uint16_t bias = uint16_t(spec.byteBias);
    if (divisor == 1 || (shift && toEven)) {
        filterShort(sums, window, dst, elements, bias, [=](auto sum) KRO_INLINE_LAMBDA {
            sum = subtractSaturated(sum, decltype(sum)(bias));
            return (sum + uint16_t(half) + ((sum >> shift) & uint16_t(shift > 0))) >> shift;
        });
        return true;
    }
    if (toEven && divisor % 2 == 0) return false;
    const ShortQuotient divided(divisor);
    if (!divided.isExactUpTo(highest)) return false;
    if (hasHalves) {
        filterShort(sums, window, dst, elements, uint16_t(bias + half), [=](auto sum) KRO_INLINE_LAMBDA {
            sum = subtractSaturated(sum, decltype(sum)(bias));
            const auto up = divided(sum);
            return up - (bitsAs<uint16_t>(up * uint16_t(divisor) == sum) & up & uint16_t(1));
        });
        return true;
    }
    filterShort(sums, window, dst, elements, uint16_t(bias + half), [=](auto sum) KRO_INLINE_LAMBDA {
        sum = subtractSaturated(sum, decltype(sum)(bias));
        return divided(sum);
    });
    return true;
}

template <class Sums, class From, class T>
void filterWide(const Sums sums, Rows<const From> window, Rows<T> dst, Size2DL elements, const SumRounding<T>& rounding,
                const FilterBorderRecord& spec) {
    if constexpr (Sums::byteTaps)
        if (filterShort(sums, window, dst, elements, rounding, spec)) return;
    if (rounding.isPlain()) filterScaled(sums, window, dst, elements, rounding.scale);
    else filterRounded(sums, window, dst, elements, rounding);
}

// First columns, whose sums fit in 16 bits, then rows.
template <bool sideBySide>
void filterProduct(Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL elements, int channels,
                   const FilterBorderRecord& spec, const SumRounding<uint8_t>& rounding) {
    const FilterBorderRecord &column = spec.next(), &row = column.next();
    const Sums<uint8_t, int8_t, false> down(column, window.step, channels);
    const Sums<int16_t, int16_t, sideBySide> along(row, 0, channels);
    const uint16_t bias = uint16_t(column.byteBias);
    constexpr int64_t capacity = 2048;
    const int64_t more = int64_t(spec.kernel.width - 1) * channels, block = capacity - more;
    for (int64_t y = 0; y < elements.height; ++y)
        for (int64_t x = 0; x < elements.width; x += block) {
            const int64_t left = std::min(x, elements.width - 16), count = std::min(block, elements.width - left);
            int16_t between[capacity];
            coverRow(count + more, [&, from = window.at(left, y)](auto n, int64_t i) KRO_INLINE_LAMBDA {
                (down.template shortAt<n()>(from + i, bias) - bias).store(between + i);
            });
            filterWide(along, Rows<const int16_t>{between, 0}, dst.from(left, y), {count, 1}, rounding, row);
        }
}

template <class T> int64_t sumAt(Rows<const T> window, int channels, const FilterBorderRecord& spec) {
    const int16_t* tap = spec.reversed<int16_t>() + spec.taps();
    int64_t sum = 0;
    for (int y = 0; y < spec.kernel.height; ++y) {
        const T* const row = window.row(y);
        for (int x = 0; x < spec.kernel.width; ++x) sum += int64_t(load(row + x * channels)) * *--tap;
    }
    return sum;
}

// Any region and any taps, one sum after the other.
template <class T>
void filterPlainly(Rows<const T> window, Rows<T> dst, Size2DL elements, int channels, const FilterBorderRecord& spec,
                   const SumRounding<T>& rounding) {
    constexpr int64_t block = 64;
    for (int64_t y = 0; y < elements.height; ++y)
        for (int64_t left = 0; left < elements.width; left += block) {
            const int64_t count = std::min(block, elements.width - left);
            double sums[block] = {};
            T pixels[block];
            for (int64_t x = 0; x < count; ++x) sums[x] = double(sumAt(window.from(left + x, y), channels, spec));
            rounding.convert(sums, (count + 15) & ~15, pixels);
            copyShort(dst.at(left, y), pixels, count * int64_t(sizeof(T)));
        }
}

// On its side, where sixteen sums make a step.
template <class T>
void filterNarrow(Rows<const T> window, Rows<T> dst, Size2DL elements, int channels, const FilterBorderRecord& spec,
                  const SumRounding<T>& rounding) {
    const auto filter = [&](const T* column, int64_t distance, int64_t count, T* pixels) {
        const Sums<T, int16_t, true> sums(spec, distance);
        for (int64_t y = 0; y < count; y += 16) {
            int32_t exact[16];
            sums.inOrder(sums.template at<16>(column + y)).store(exact);
            rounding.convert(exact, 16, pixels + y);
        }
    };
    if (filterSideways<T>(window, dst, elements, channels, spec.kernel, filter)) return;
    filterPlainly(window, dst, elements, channels, spec, rounding);
}

}  // namespace

void filterBytes(Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL size, int channels,
                 const FilterBorderRecord& spec, const SumRounding<uint8_t>& rounding) {
    const RoundingScope scope(rounding.control);
    const Size2DL elements = {size.width * channels, size.height};
    if (spec.magnitude > (INT32_MAX - 64) / 255) return filterPlainly(window, dst, elements, channels, spec, rounding);
    if (elements.width < 16) return filterNarrow(window, dst, elements, channels, spec, rounding);
    const bool sideBySide = channels == 1 && !spec.isColumn();
    if (spec.isProduct && spec.kernel.width * channels < 1024) {
        const auto filter = sideBySide ? filterProduct<true> : filterProduct<false>;
        return filter(window, dst, elements, channels, spec, rounding);
    }
    const auto filter = [&](auto sums) {
        filterWide(sums, window, dst, elements, rounding, spec);
    };
    if (spec.byteRows && sideBySide) filter(Sums<uint8_t, int8_t, true>(spec, window.step, channels));
    else if (spec.byteRows) filter(Sums<uint8_t, int8_t, false>(spec, window.step, channels));
    else if (sideBySide) filter(Sums<uint8_t, int16_t, true>(spec, window.step, channels));
    else filter(Sums<uint8_t, int16_t, false>(spec, window.step, channels));
}

void filterIntegerTaps(Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL size, int channels,
                       const FilterBorderRecord& spec) {
    filterBytes(window, dst, size, channels, spec, SumRounding<uint8_t>(spec, size, channels));
}

bool filterByTwin(Rows<const uint8_t> window, Rows<uint8_t> dst, Size2DL size, int channels,
                  const FilterBorderRecord& spec) {
    const auto needed = spec.roundMode == RoundZero ? FilterBorderRecord::InEveryMode : FilterBorderRecord::ToNearest;
    if (spec.offset || spec.twin < needed) return false;
    const FilterBorderRecord& twin = spec.next();
    filterBytes(window, dst, size, channels, twin, SumRounding<uint8_t>(twin, spec.roundMode));
    return true;
}

void filterIntegerTaps(Rows<const int16_t> window, Rows<int16_t> dst, Size2DL size, const FilterBorderRecord& spec) {
    const SumRounding<int16_t> rounding(spec, size, 1);
    const RoundingScope scope(rounding.control);
    if (!spec.moderateTaps || spec.magnitude > 65534) return filterPlainly(window, dst, size, 1, spec, rounding);
    if (size.width < 16) return filterNarrow(window, dst, size, 1, spec, rounding);
    filterWide(Sums<int16_t, int16_t, true>(spec, window.step, 1), window, dst, size, rounding, spec);
}

}  // namespace q6
