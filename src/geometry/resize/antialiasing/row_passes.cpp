// The row passes of antialiasing.
#include <algorithm>

#include "geometry/resize/antialiasing/passes.h"
#include "geometry/resize/row_pass.h"
#include "kernels/row/copy.h"
#include "simd/array_of.h"
#include "simd/pair_sums.h"

namespace q6::resize {

namespace {

constexpr int anyTaps = 0;

template <int taps, int channels, class T>
void plainPass(float* to, const T* row, Taps<float> x, int64_t count, int64_t) {
    rowPass<taps, channels>(to, row, x, count);
}

// Eight taps or more of one channel, as four sums: tap k goes to lane k mod 4.
template <class T> KRO_INLINE Four partialSums(const T* firstTap, const float* weights, int64_t taps) {
    const auto four = [&](int64_t k) KRO_INLINE_LAMBDA {
        return loadWidened<float, 4>(firstTap + k) * Four::load(weights + k);
    };
    Four sums = four(0) + four(4);
    int64_t k = 8;
    for (; k + 8 <= taps; k += 8) sums = sums + (four(k) + four(k + 4));
    if (taps & 4) sums = sums + four(k);
    if (taps & 2)
        sums = sums + loadWidened<float, 4, 2>(firstTap + taps - 2) * loadWidened<float, 4, 2>(weights + taps - 2);
    return sums;
}

template <class T> KRO_INLINE void filterColumns(float* to, const T* row, Taps<float> x, int64_t count, int64_t taps) {
    const auto column = [&](int64_t i) KRO_INLINE_LAMBDA {
        return partialSums(row + x.index[i], x.weights + i * taps, taps);
    };
    int64_t i = 0;
    for (; i + 4 <= count; i += 4) totalsByHalves(column(i), column(i + 1), column(i + 2), column(i + 3)).store(to + i);
    for (; i < count; ++i) {
        const Four sums = column(i);
        to[i] = totalsByHalves(sums, sums, sums, sums).get(0);
    }
}

// Eight taps or more of a pixel of three or four channels, which are the lanes.
template <int channels, class T>
KRO_INLINE Four filterWidePixel(const T* firstTap, const float* weights, int64_t taps) {
    const auto products = [&](auto count, int64_t first) KRO_INLINE_LAMBDA {
        const Four w = loadWidened<float, 4, count>(weights + first);
        return arrayOf<count>([&](auto k) KRO_INLINE_LAMBDA {
            return loadTap<k, decltype(count)::value, channels>(firstTap + first * channels) * picked<k, k, k, k>(w);
        });
    };
    constexpr Constant<4> four;
    Four sum;
    if constexpr (channels == 3) {
        auto sums = products(four, 0);
        for (int64_t k = 4; k + 4 <= taps; k += 4) {
            const auto t = products(four, k);
            sums = arrayOf<4>([&](int i) KRO_INLINE_LAMBDA { return sums[i] + t[i]; });
        }
        sum = (sums[1] + sums[3]) + (sums[0] + sums[2]);
    } else {
        Four front = 0, back = 0;
        for (int64_t k = 0; k + 4 <= taps; k += 4) {
            const auto t = products(four, k);
            front = front + (t[0] + t[1]);
            back = back + (t[2] + t[3]);
        }
        sum = back + front;
    }
    if (taps % 4 == 0) return sum;
    const auto last = products(Constant<2>(), taps - 2);
    return (sum + last[0]) + last[1];
}

template <int channels, class T>
KRO_INLINE void filterPixels(float* to, const T* row, Taps<float> x, int64_t count, int64_t taps) {
    const auto pixel = [&](int64_t i) KRO_INLINE_LAMBDA {
        return filterWidePixel<channels>(row + int64_t(x.index[i]) * channels, x.weights + i * taps, taps);
    };
    int64_t i = 0;
    for (; i + 1 < count; ++i) pixel(i).store(to + i * channels);  // a spare lane lands where the next pixel will
    if (i < count) storePixel<allOf<channels>>(to + i * channels, pixel(i));
}

template <int fixedTaps, int channels, class T>
void manyTapsPass(float* to, const T* row, Taps<float> x, int64_t count, int64_t givenTaps) {
    const int64_t taps = fixedTaps == anyTaps ? givenTaps : fixedTaps;
    row -= (taps / 2 - 1) * channels;  // so that an index names the first tap
    if constexpr (channels == 1) filterColumns(to, row, x, count, taps);
    else filterPixels<channels>(to, row, x, count, taps);
}

template <int channels, class T> RowPass<T> passOf(int64_t taps);

constexpr int mostConverted = 512;  // pixels

// A pixel is a tap of many columns, so integers become floats only once, piece by piece. One channel gains nothing by
// that.
template <int channels, class T>
void convertingPass(float* to, const T* row, Taps<float> x, int64_t count, int64_t taps) {
    const RowPass<float> ofFloats = passOf<channels, float>(taps);
    alignas(16) float converted[mostConverted * channels];
    for (int64_t first = 0, end = 0; first < count; first = end) {
        const int64_t lastIndex = x.index[first] + (mostConverted - taps);
        end = std::upper_bound(x.index + first, x.index + count, lastIndex) - x.index;
        const int64_t start = (x.index[first] - (taps / 2 - 1)) * channels;
        const int64_t elements = (x.index[end - 1] - x.index[first] + taps) * channels;
        const T* const from = row + start;
        inSteps<16>(
            elements, [&](int64_t i) KRO_INLINE_LAMBDA { loadWidened<float, 16>(from + i).store(converted + i); },
            [&](int64_t i) { converted[i] = load(from + i); });
        ofFloats(to + first * channels, converted - start, x.from(first, int(taps)), end - first, taps);
    }
}

void doublePass(double* to, const double* row, Taps<double> x, int64_t count, int64_t taps) {
    using Two = Lanes<double, 2>;
    row -= taps / 2 - 1;
    for (int64_t i = 0; i < count; ++i) {
        Two sums = 0;
        for (int64_t k = 0; k < taps; k += 2)
            sums = sums + Two::load(row + x.index[i] + k) * Two::load(x.weights + i * taps + k);
        to[i] = sums.get(0) + sums.get(1);
    }
}

template <int channels, class T> RowPass<T> passOf(int64_t taps) {
    if (taps == 2) return plainPass<2, channels, T>;
    if constexpr (channels > 1 && std::is_integral_v<T>) {
        return taps <= mostConverted / 2 ? convertingPass<channels, T> : manyTapsPass<anyTaps, channels, T>;
    } else {
        static constexpr RowPass<T> unrolled[] = {plainPass<4, channels, T>,     plainPass<6, channels, T>,
                                                  manyTapsPass<8, channels, T>,  manyTapsPass<10, channels, T>,
                                                  manyTapsPass<12, channels, T>, manyTapsPass<14, channels, T>};
        return taps <= 14 ? unrolled[taps / 2 - 2] : manyTapsPass<anyTaps, channels, T>;
    }
}

}  // namespace

template <class T> RowPass<T> rowPassFor([[maybe_unused]] int channels, [[maybe_unused]] int64_t taps) {
    if constexpr (std::is_same_v<T, double>) return doublePass;
    else return channels == 1 ? passOf<1, T>(taps) : channels == 3 ? passOf<3, T>(taps) : passOf<4, T>(taps);
}

template RowPass<uint8_t> rowPassFor<uint8_t>(int, int64_t);
template RowPass<uint16_t> rowPassFor<uint16_t>(int, int64_t);
template RowPass<int16_t> rowPassFor<int16_t>(int, int64_t);
template RowPass<float> rowPassFor<float>(int, int64_t);
template RowPass<double> rowPassFor<double>(int, int64_t);

}  // namespace q6::resize
