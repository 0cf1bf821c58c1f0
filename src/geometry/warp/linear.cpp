// The kernels that mix 2 x 2 taps: down the left column, down the right one, then across.
#include "geometry/warp/mixing.h"
#include "geometry/warp/sampler.h"
#include "kernels/row/copy_short.h"
#include "simd/bytes.h"
#include "simd/joined.h"

namespace q6::warp {
namespace {

template <class F> KRO_INLINE Sides<F> betweenRows(Sides<F> top, Sides<F> bottom, Four<F> fraction) {
    return {between(top.left, bottom.left, fraction), between(top.right, bottom.right, fraction)};
}

// ---- One channel: a lane for each of four pixels

template <class T, Taps taps, class F>
KRO_INLINE Four<F> fourPixels(const Source& source, const Cells<F>& cells, int i) {
    const auto blockOf = [&](int cell) KRO_INLINE_LAMBDA {
        return Block<T, 1, 2, taps>(source, cells.x.index[cell], cells.y.index[cell]);
    };
    const auto a = blockOf(i), b = blockOf(i + 1), c = blockOf(i + 2), d = blockOf(i + 3);
    const auto sidesOf = [&](int row) KRO_INLINE_LAMBDA -> Sides<F> {
        if constexpr (taps == Taps::InMemory) return pairsAt(a.at(0, row), b.at(0, row), c.at(0, row), d.at(0, row));
        else
            return {gathered(a.at(0, row), b.at(0, row), c.at(0, row), d.at(0, row)),
                    gathered(a.at(1, row), b.at(1, row), c.at(1, row), d.at(1, row))};
    };
    const Sides<F> columns = betweenRows(sidesOf(0), sidesOf(1), Four<F>::load(cells.y.fraction + i));
    return between(columns.left, columns.right, Four<F>::load(cells.x.fraction + i));
}

// ---- Three and four channels: a lane for each

template <class T, int channels, Taps taps, class F>
KRO_INLINE Four<F> onePixel(const Source& source, const Cells<F>& cells, int i) {
    const Block<T, channels, 2, taps> block(source, cells.x.index[i], cells.y.index[i]);
    // Two neighbours of three channels are loaded as their first four and their last four elements.
    constexpr bool overlap = channels == 3 && taps == Taps::InMemory;
    const auto sidesOf = [&](int row) KRO_INLINE_LAMBDA -> Sides<F> {
        if constexpr (overlap) return {loadWidened<F, 4>(block.at(0, row)), loadWidened<F, 4>(block.at(0, row) + 2)};
        else return {block.pixel(0, row), block.pixel(1, row)};
    };
    const auto [left, right] = betweenRows(sidesOf(0), sidesOf(1), Four<F>(cells.y.fraction[i]));
    return between(left, overlap ? fromJoined<1, 4>(right, right) : right, Four<F>(cells.x.fraction[i]));
}

// ---- Bytes of three channels in memory: a lane for each of four pixels, one channel after the other

using Sixteen = Lanes<uint8_t, 16>;

// Four bytes of each of four taps.
KRO_INLINE Sixteen wordsAt(const uint8_t* const (&taps)[4], int64_t offset) {
    const auto word = [&](int i) KRO_INLINE_LAMBDA {
        return load((const int32_t*)(taps[i] + offset));
    };
    return eachRegister<Sixteen>([&](int)
                                     KRO_INLINE_LAMBDA { return _mm_setr_epi32(word(0), word(1), word(2), word(3)); });
}

KRO_INLINE Four<float> byteOfEach(Sixteen words, int byte) {
    const int32_t first = int32_t(0x80808000) + byte;
    const auto places = eachRegister<Sixteen>(
        [&](int) KRO_INLINE_LAMBDA { return _mm_setr_epi32(first, first + 4, first + 8, first + 12); });
    return toFloat(bitsAs<int32_t>(tableAt(words, places)));
}

// Twelve bytes.
KRO_INLINE __m128i fourColours(const Source& source, const Cells<float>& cells, int i) {
    constexpr int channels = 3;
    const auto cornerOf = [&](int cell) KRO_INLINE_LAMBDA {
        return source.rows.at(int64_t(cells.x.index[cell]) * channels, cells.y.index[cell]);
    };
    const uint8_t* const corners[] = {cornerOf(i), cornerOf(i + 1), cornerOf(i + 2), cornerOf(i + 3)};
    constexpr int rightWord = 2 * channels - 4;  // ends with the right tap
    const int64_t below = source.rows.step;
    const Sixteen topLeft = wordsAt(corners, 0), topRight = wordsAt(corners, rightWord);
    const Sixteen bottomLeft = wordsAt(corners, below), bottomRight = wordsAt(corners, below + rightWord);
    const Four<float> across = Four<float>::load(cells.x.fraction + i), down = Four<float>::load(cells.y.fraction + i);
    const auto planes = eachRegister<Lanes<int32_t, 16>>([&](int c) KRO_INLINE_LAMBDA {
        if (c == channels) return Four<int32_t>(0).r[0];
        const int inRight = channels + c - rightWord;
        const Four<float> left = between(byteOfEach(topLeft, c), byteOfEach(bottomLeft, c), down);
        const Four<float> right = between(byteOfEach(topRight, inRight), byteOfEach(bottomRight, inRight), down);
        return roundToInt(between(left, right, across)).r[0];
    });
    const Bytes<16> packed = {{(__m128i)saturate<uint8_t>(planes).r[0]}};
    return moved<16>(packed, [](int byte) { return byte % channels * 4 + byte / channels; }).r[0];
}

KRO_INLINE void storeColours(const Source& source, const Cells<float>& cells, uint8_t* to) {
    const int count = cells.count;
    for (int i = 0; i < count; i += 4) {
        const __m128i pixels = fourColours(source, cells, i);
        if (count - i >= 4) [[likely]] {
            storeLow<12>(to + 3 * i, pixels);
        } else {
            const __m128i inMemory = pixels;
            copyShort(to + 3 * i, &inMemory, 3 * (count - i));
        }
    }
}

template <class T, int channels, Taps taps>
void linear(const Source& shared, const Cells<MixedAs<T>>& cells, uint8_t* to) {
    const Source source = shared;  // which no store can change
    if constexpr (channels == 1)
        storeByFours((T*)to, cells.count,
                     [&](int i) KRO_INLINE_LAMBDA { return fourPixels<T, taps>(source, cells, i); });
    else if constexpr (sizeof(T) == 1 && channels == 3 && taps == Taps::InMemory) storeColours(source, cells, to);
    else
        storeByPixels<channels>((T*)to, cells.count,
                                [&](int i) KRO_INLINE_LAMBDA { return onePixel<T, channels, taps>(source, cells, i); });
}

}  // namespace

template <class F> Kernel<F> linearKernel(int dataType, int channels, Taps taps) {
    return kernelFor<F>(dataType, channels, taps,
                        []<class T>(T, auto channels, auto taps) { return &linear<T, channels(), taps()>; });
}
template Kernel<float> linearKernel(int, int, Taps);
template Kernel<double> linearKernel(int, int, Taps);

}  // namespace q6::warp
