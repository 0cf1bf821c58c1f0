// foldRow: reduces rows to a few numbers.
//
//     Lanes<uint32_t, 12> sum(0);
//     foldRow<24>([&](auto a) KRO_INLINE_LAMBDA { sum = sum + foldLanes<12>(widen<uint32_t>(a)); }, length, 0, row);
//     addByChannel(total, 3, sum);
//
// The kernel gathers in accumulators of its own, which live on from row to row. It sees every element once, N in a
// step; the last, partial step is filled up with a neutral value. Twelve lanes hold whole pixels of one, three and four
// channels, so where N is a multiple of twelve each lane meets one channel alone, and one kernel serves every layout.
#pragma once

#include <algorithm>

#include "frame/image.h"
#include "kernels/row/copy_short.h"
#include "simd/lanes.h"
#include "simd/prefetch.h"

namespace q6 {

// The first `count` elements, at least one and fewer than N, then the filling.
template <int N, class T> KRO_INLINE Lanes<T, N> loadPart(const T* from, int64_t count, T filling) {
    const int64_t bytes = count * int64_t(sizeof(T));
    Lanes<T, N> part(filling);
    // What the last, partial register takes from the row's last sixteen bytes: those behind its own are filled.
    alignas(16) static constexpr uint8_t places[32] = {0,   1,   2,   3,   4,   5,   6,   7,   8,   9,   10,
                                                       11,  12,  13,  14,  15,  128, 128, 128, 128, 128, 128,
                                                       128, 128, 128, 128, 128, 128, 128, 128, 128, 128};
    const __m128i place = _mm_loadu_si128((const __m128i*)(places + 16 - bytes % 16));
    if (bytes < 16) {
        part.r[0] = (typename Lanes<T, N>::Register)_mm_blendv_epi8(loadFew(from, bytes), (__m128i)part.r[0], place);
        return part;
    }
    return eachRegister<Lanes<T, N>>([&](int i) KRO_INLINE_LAMBDA {
        if (16 * i + 16 <= bytes) return _mm_loadu_si128((const __m128i*)from + i);
        if (16 * i >= bytes) return (__m128i)part.r[i];
        const __m128i last = _mm_loadu_si128((const __m128i*)((const char*)from + bytes - 16));  // ends with the row
        return _mm_blendv_epi8(_mm_shuffle_epi8(last, place), (__m128i)part.r[i], place);
    });
}

template <int N, class Kernel, class T, class... More>
KRO_INLINE void foldRow(Kernel kernel, int64_t length, std::type_identity_t<T> neutral, const T* row,
                        const More*... more) {
    int64_t i = 0;
    for (; i <= length - N; i += N) kernel(Lanes<T, N>::load(row + i), Lanes<More, N>::load(more + i)...);
    if (i < length)
        kernel(loadPart<N>(row + i, length - i, neutral), loadPart<N>(more + i, length - i, More(neutral))...);
}

// Smaller regions are not worth the question whether to ask for the next row.
template <class... T> constexpr bool outgrowsNearCaches(Size2DL elements) {
    return elements.width * elements.height * int64_t((sizeof(T) + ...)) >= 3 << 18;
}

// Whether to ask for the next row. Bytes take so long to fold that only late rows are worth it, others gain across any
// gap.
template <class... T> constexpr bool isWorthLookingAhead(Size2DL elements, Rows<T>... rows) {
    const int64_t bytes = elements.width * elements.height * int64_t((sizeof(T) + ...));
    const auto gains = [=](int64_t step, int64_t size) {
        const int64_t rowBytes = elements.width * size;
        return size == 1 ? isNextRowLate(step, rowBytes, bytes) : step != rowBytes;
    };
    return outgrowsNearCaches<T...>(elements) && elements.height > 1 && (gains(rows.step, sizeof(T)) || ...);
}

// foldRow for row y of a region, which is filled up with zeros. Functions that look ahead are compiled apart from those
// for small images, whose loops would suffer.
template <int N, bool looksAhead, class Kernel, class... T>
KRO_INLINE void foldRow(Kernel kernel, Size2DL elements, int64_t y, Rows<const T>... rows) {
    if constexpr (looksAhead) {
        const int64_t below = std::min(y + 1, elements.height - 1);
        int64_t x = 0;
        for (; x <= elements.width - N; x += N) {
            (prefetch<N * sizeof(T)>(rows.at(x, below)), ...);
            kernel(Lanes<T, N>::load(rows.at(x, y))...);
        }
        if (x < elements.width) kernel(loadPart<N>(rows.at(x, y), elements.width - x, T(0))...);
    } else {
        foldRow<N>(kernel, elements.width, 0, rows.row(y)...);
    }
}

// Combines the lanes that are `count` apart into one each; without a rule it adds them up.
template <int count, class T, int N, class Combine>
KRO_INLINE Lanes<T, count> foldLanes(Lanes<T, N> a, Combine combine) {
    static_assert(N % count == 0);
    constexpr int registers = Lanes<T, count>::registers;
    const auto part = [&](int first) KRO_INLINE_LAMBDA {
        return eachRegister<Lanes<T, count>>([&](int i) KRO_INLINE_LAMBDA { return a.r[first + i]; });
    };
    Lanes<T, count> result = part(0);
#pragma GCC unroll 32
    for (int i = registers; i < a.registers; i += registers) result = combine(result, part(i));
    return result;
}
template <int count, class T, int N> KRO_INLINE Lanes<T, count> foldLanes(Lanes<T, N> a) {
    return foldLanes<count>(a, [](auto x, auto y) KRO_INLINE_LAMBDA { return x + y; });
}

// The same elements in an order in which the first and second, the third and fourth and so on are of one channel.
template <bool hasOneChannel, class T, int N> KRO_INLINE Lanes<T, N> pairedByChannel(Lanes<T, N> a) {
    if constexpr (hasOneChannel) return a;
    else return interleaveHalves(a);
}

// Adds every lane to the sum of its channel.
template <class Sum, class T, int N> inline void addByChannel(Sum* sums, int channels, const Lanes<T, N>& lanes) {
    for (int i = 0; i < N; ++i) sums[i % channels] += Sum(load((const T*)&lanes + i));
}

}  // namespace q6
