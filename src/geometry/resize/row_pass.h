// The floating-point row pass: one source row becomes `count` pixels of the destination's width, not yet rounded.
//
//     rowPass<4, 3>(filtered, src.row(y), x, count);     // four taps, three channels
//
// It reads nothing but taps and writes nothing but count * channels values.
#pragma once

#include "geometry/resize/block.h"
#include "geometry/resize/sums.h"
#include "kernels/row/convert.h"
#include "simd/few.h"
#include "simd/joined.h"
#include "simd/reorder.h"

namespace q6::resize {

using Four = Lanes<float, 4>;

// Tap k of a pixel, its channels in the lanes. Three channels are loaded with a neighbour that is a tap as well.
template <int k, int taps, int channels, class T> KRO_INLINE Lanes<Real<T>, 4> loadTap(const T* firstTap) {
    const T* const tap = firstTap + k * channels;
    if constexpr (channels != 3 || std::is_same_v<T, double>) return loadPixel<Real<T>, allOf<channels>>(tap);
    else if constexpr (k + 1 < taps) return loadWidened<float, 4>(tap);
    else return picked<1, 2, 3, 3>(loadWidened<float, 4>(tap - 1));
}

// One pixel, its channels in the lanes; tap(k) gives tap k likewise.
template <int taps, int channels, Zone zone, class W, class Tap>
KRO_INLINE auto filterPixel(const W* weights, Tap tap) {
    const auto pixels = arrayOf<taps>(tap);
    if constexpr (taps == 2) {
        return between(pixels[0], pixels[1], Lanes<W, 4>(*weights));
    } else {
        const Four first = Four::load(weights), last = Four::load(weights + taps - 4);
        return sumAlongRow<channels, zone>(arrayOf<taps>([&](auto k) KRO_INLINE_LAMBDA {
            constexpr int lane = k < 4 ? k : k - 2;
            return pixels[k] * picked<lane, lane, lane, lane>(k < 4 ? first : last);
        }));
    }
}

// Four pixels of one channel. `row` is moved so that an index names the first tap.
template <int taps, Zone zone, class T> KRO_INLINE Four filterFourColumns(const T* row, Taps<float> x) {
    const T* const at[] = {row + x.index[0], row + x.index[1], row + x.index[2], row + x.index[3]};
    if constexpr (taps == 2) {
        const Four left = loadTwoPairs(at[0], at[1]), right = loadTwoPairs(at[2], at[3]);
        return between(picked<0, 2, 0, 2>(left, right), picked<1, 3, 1, 3>(left, right), Four::load(x.weights));
    } else {
        const auto firstFour = [&](int i) KRO_INLINE_LAMBDA {
            return loadWidened<float, 4>(at[i]) * Four::load(x.weights + i * taps);
        };
        std::array t = {firstFour(0), firstFour(1), firstFour(2), firstFour(3)};
        transposeFour(t[0], t[1], t[2], t[3]);
        if constexpr (taps == 4) {
            return sumAlongRow<1, zone>(t);
        } else {
            const Four left = loadTwoPairs(at[0] + 4, at[1] + 4) * loadTwoPairs(x.weights + 4, x.weights + 10);
            const Four right = loadTwoPairs(at[2] + 4, at[3] + 4) * loadTwoPairs(x.weights + 16, x.weights + 22);
            const Four fifth = picked<0, 2, 0, 2>(left, right), sixth = picked<1, 3, 1, 3>(left, right);
            return sumAlongRow<1, zone>(std::array{t[0], t[1], t[2], t[3], fifth, sixth});
        }
    }
}

// Two interior pixels of two channels: a register holds two taps, and so sums up the even and the odd ones.
template <int taps, class T> KRO_INLINE Four filterTwoColumns(const T* row, Taps<float> x) {
    const auto evenAndOdd = [&](int i) KRO_INLINE_LAMBDA {
        const T* const at = row + 2 * int64_t(x.index[i]);
        const Four weights = Four::load(x.weights + i * taps);
        Four sums = loadWidened<float, 4>(at) * picked<0, 0, 1, 1>(weights) +
                    loadWidened<float, 4>(at + 4) * picked<2, 2, 3, 3>(weights);
        if constexpr (taps == 6)
            sums = sums + loadWidened<float, 4>(at + 8) * picked<2, 2, 3, 3>(Four::load(x.weights + i * taps + 2));
        return sums;
    };
    const Four left = evenAndOdd(0), right = evenAndOdd(1);
    return picked<0, 1, 0, 1>(left, right) + picked<2, 3, 2, 3>(left, right);
}

template <int taps, int channels, Zone zone = Zone::interior, class T>
[[gnu::noinline]] void rowPass(Real<T>* to, const T* row, Taps<Real<T>> x, int64_t count) {
    constexpr int weightsEach = weightsFor(taps);
    constexpr bool isSingle = std::is_same_v<Real<T>, float>;
    row -= (taps / 2 - 1) * channels;
    const auto pixel = [&](int64_t i) KRO_INLINE_LAMBDA {
        constexpr Zone pixelZone = zone == Zone::frame ? zone : Zone::rest;
        const T* const firstTap = row + int64_t(x.index[i]) * channels;
        return filterPixel<taps, channels, pixelZone>(x.weights + i * weightsEach, [&](auto k) KRO_INLINE_LAMBDA {
            return loadTap<k, taps, channels>(firstTap);
        });
    };
    int64_t i = 0;
    if constexpr (channels == 1 && isSingle) {
        for (; i + 4 <= count; i += 4) filterFourColumns<taps, zone>(row, x.from(i, weightsEach)).store(to + i);
    } else if constexpr (channels == 2 && zone != Zone::frame) {
        for (; i + 2 <= count; i += 2) filterTwoColumns<taps>(row, x.from(i, weightsEach)).store(to + 2 * i);
    } else if constexpr (channels > 2 && isSingle) {  // a spare lane lands where the next pixel will
#pragma GCC unroll 2
        for (; i + 1 < count; ++i) pixel(i).store(to + i * channels);
    }
    for (; i < count; ++i) storePixel<allOf<channels>>(to + i * channels, pixel(i));
}

// The same where columns keep their pixels (see tile.h).
template <class T>
requires std::is_integral_v<T>
[[gnu::noinline]] void keepRow(float* to, const T* row, int channels, const int32_t* index, int64_t count) {
    krosConvert(row + int64_t(index[0]) * channels, to, count * channels);
}

}  // namespace q6::resize
