// Passes over rows of 8u and 16s: one instruction multiplies two taps with two pixels and adds the products.
#include "transforms/convolution/passes.h"

namespace q6::convolution {
namespace {

// One or two pairs of taps; the partner of an odd last tap is 0. Tap i meets the source pixel that lies i * direction
// from the sum's.
template <int channels, int pairs, int direction, class Sum, class T> class Pass {
public:
    KRO_INLINE Pass(Sum* sums, const T* src, const Taps<T>& taps) : sums(sums), src(src) {
        const auto tap = [&](int i) KRO_INLINE_LAMBDA {
            return i < taps.count ? loadWidened<int16_t, 8, channels>(taps.at(i)) : Lanes<int16_t, 8>(int16_t(0));
        };
#pragma GCC unroll 2
        for (int p = 0; p < pairs; ++p) {
            const auto both = firstLanes<4>(bitsAs<int32_t>(interleave(tap(2 * p), tap(2 * p + 1))));
            patterns[p] = bitsAs<int16_t>(repeatedPixel<channels, step>(both));
        }
#pragma GCC unroll 4
        for (int i = 0; i < 2 * pairs; ++i) distances[i] = std::min<int64_t>(i, taps.count - 1) * direction;
    }

    // The pixels from `x` to before `end`, all of whose terms exist.
    template <bool secondFirst> KRO_INLINE void addInner(int64_t x, int64_t end) const {
        for (x = addSteps<secondFirst>(x, end); x < end; ++x) setSum(x, sumOfPixel(x, INT64_MAX, secondFirst));
    }
    // Only as far as whole steps go. The result is the next pixel.
    template <bool secondFirst> KRO_INLINE int64_t addSteps(int64_t x, int64_t end) const {
        const bool wraps = sizeof(T) > 1 && x + step / channels <= end && mayWrap();
        for (; x + step / channels <= end; x += step / channels) {
            const auto pixels = [&](int i) KRO_INLINE_LAMBDA {
                return loadWidened<int16_t, step>(src + (x + distances[i]) * channels);
            };
            Sum* const at = sums + x * channels;
            added(Lanes<Sum, step>::load(at), pixels, secondFirst, wraps).store(at);
        }
        return x;
    }

    // Four pixels of one channel, from the terms within a source row of at least four.
    KRO_INLINE void addFour(int64_t x, int64_t width, bool secondFirst) const {
        const auto pixels = [&](int i) KRO_INLINE_LAMBDA {
            return fourAround<int16_t>(src, x + distances[i], width);
        };
        added(Lanes<Sum, 4>::load(sums + x), pixels, secondFirst).store(sums + x);
    }

    // The new sum of one pixel, from the terms within a source row of some width.
    KRO_INLINE Lanes<Sum, 4> sumOfPixel(int64_t x, int64_t width, bool secondFirst) const {
        const auto pixel = [&](int i) KRO_INLINE_LAMBDA {
            const int64_t from = x + distances[i];
            const bool exists = from >= 0 && from < width;
            return exists ? loadWidened<int16_t, 8, channels>(src + from * channels) : Lanes<int16_t, 8>(int16_t(0));
        };
        return added(loadWidened<Sum, 4, channels>(sums + x * channels), pixel, secondFirst);
    }
    KRO_INLINE void setSum(int64_t x, Lanes<Sum, 4> sum) const { storeNarrowed<channels>(sums + x * channels, sum); }

private:
    static constexpr int step = channels == 3 ? 24 : 8;

    // Only two taps of -32768 have products whose sum does not fit.
    KRO_INLINE bool mayWrap() const {
        Lanes<int32_t, 4> areLowest = 0;
        for (const auto& pattern : patterns)
            areLowest = areLowest | (firstLanes<4>(bitsAs<int32_t>(pattern)) == int32_t(0x80008000));
        return any(areLowest);
    }

    template <int N, class Pixels> KRO_INLINE Lanes<Sum, N> sumsOfPair(Pixels pixels, int p, bool wraps) const {
        const auto both = firstLanes<2 * N>(interleave(pixels(2 * p), pixels(2 * p + 1)));
        auto exact = multiplyAddPairs(both, firstLanes<2 * N>(patterns[p]));
        if (wraps) exact = withoutWrap(exact);
        if constexpr (std::is_same_v<Sum, float>) return toFloat(exact);
        else return exact;
    }

    template <int N, class Pixels>
    KRO_INLINE Lanes<Sum, N> added(Lanes<Sum, N> sum, Pixels pixels, [[maybe_unused]] bool secondFirst,
                                   bool wraps = sizeof(T) > 1) const {
        if constexpr (pairs == 1) {
            return sum + sumsOfPair<N>(pixels, 0, wraps);
        } else {
            const auto first = sumsOfPair<N>(pixels, 0, wraps), second = sumsOfPair<N>(pixels, 1, wraps);
            return secondFirst ? (sum + second) + first : (sum + first) + second;
        }
    }

    Sum* const sums;
    const T* const src;
    Lanes<int16_t, 2 * step> patterns[pairs];
    int64_t distances[2 * pairs];
};

template <int channels, int pairs, class Sum, class T>
void windowPass(Sum* sums, int64_t width, const T* src, const Taps<T>& taps) {
    Pass<channels, pairs, 1, Sum, T>(sums, src, taps).template addInner<false>(0, width);
}

// One channel adds the first pair first, but not just past a row of whole fours.
template <class Row> KRO_INLINE void spreadInFours(const Row& pass, int64_t width, int64_t taps) {
    pass.addFour(0, width, false);
    for (int64_t x = pass.template addSteps<false>(4, width); x < width + taps - 1; x += 4)
        pass.addFour(x, width, x == width);
}

// More channels add the second pair first, but not in pixel 2, where only the last of three channels still does.
template <int channels, int pairs, class Sum, class T>
void spreadPass(Sum* sums, int64_t width, const T* src, const Taps<T>& taps) {
    const Pass<channels, pairs, -1, Sum, T> pass(sums, src, taps);
    if constexpr (channels == 1)
        if (width >= 4) return spreadInFours(pass, width, taps.count);
    constexpr int head = 2 * pairs - 1;
    for (int x = 0; x < head; ++x) {
        Lanes<Sum, 4> sum = pass.sumOfPixel(x, width, false);  // before pixel 2 the second pair is 0
        if (channels == 3 && x == 2) sum.set(2, pass.sumOfPixel(x, width, true).get(2));
        pass.setSum(x, sum);
    }
    pass.template addInner<(channels > 1)>(head, width);
    for (int64_t x = width; x < width + taps.count - 1; ++x) pass.setSum(x, pass.sumOfPixel(x, width, channels > 1));
}

}  // namespace

template <int channels, class Sum, class T>
void addWindowPairs(Sum* sums, int64_t width, const T* src, const Taps<T>& taps, int group) {
    for (int64_t i = 0; i < taps.count; i += group) {
        const Taps<T> some = taps.part(i, group);
        if (some.count > 2) windowPass<channels, 2>(sums, width, src + i * channels, some);
        else windowPass<channels, 1>(sums, width, src + i * channels, some);
    }
}

template <int channels, class Sum, class T>
void addSpreadPairs(Sum* sums, int64_t width, const T* src, const Taps<T>& taps, int group) {
    for (int64_t i = 0; i < taps.count; i += group) {
        const Taps<T> some = taps.part(i, group);
        if (some.count > 2) spreadPass<channels, 2>(sums + i * channels, width, src, some);
        else spreadPass<channels, 1>(sums + i * channels, width, src, some);
    }
}

#define KRO_PASSES(function, Sum, T)                                         \
    template void function<1>(Sum*, int64_t, const T*, const Taps<T>&, int); \
    template void function<3>(Sum*, int64_t, const T*, const Taps<T>&, int); \
    template void function<4>(Sum*, int64_t, const T*, const Taps<T>&, int);
KRO_PASSES(addWindowPairs, int32_t, uint8_t)
KRO_PASSES(addSpreadPairs, int32_t, uint8_t)
KRO_PASSES(addSpreadPairs, float, int16_t)
template void addWindowPairs<1>(float*, int64_t, const uint8_t*, const Taps<uint8_t>&, int);
template void addWindowPairs<3>(float*, int64_t, const int16_t*, const Taps<int16_t>&, int);
template void addWindowPairs<4>(float*, int64_t, const int16_t*, const Taps<int16_t>&, int);

}  // namespace q6::convolution
