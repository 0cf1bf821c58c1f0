// Shifts of the bits by constant counts.
#include <kro/arithmetic.h>

#include <algorithm>

#include "frame/export.h"
#include "kernels/map_image.h"

namespace q6 {

// Counts of any size are right: registers take them as 64 bits, and shift out what there is.
struct Left {
    template <class L> KRO_INLINE static L shift(L a, uint32_t count) { return a << int(count); }
};
struct Right {
    template <class L> KRO_INLINE static L shift(L a, uint32_t count) { return a >> int(count); }
};

// Bytes are shifted two at a time; the mask cuts off what passed from one into the other.
template <class Direction, class T, int N> KRO_INLINE Lanes<T, N> shiftAnyWidth(Lanes<T, N> a, uint32_t count) {
    if constexpr (sizeof(T) == 1) return bitsAs<T>(Direction::shift(bitsAs<uint16_t>(a), count));
    else return Direction::shift(a, count);
}
template <class Direction, class T> T shiftMask(uint32_t count) {
    if constexpr (sizeof(T) > 1) return T(~T(0));
    else return count > 7 ? 0 : T(std::is_same_v<Direction, Left> ? 0xFF << count : 0xFF >> count);
}

template <class Direction, Layout layout, class T>
[[gnu::noinline]] static void shiftByOne(Size2DL size, Rows<T> dst, Rows<const T> src, uint32_t count) {
    const T mask = shiftMask<Direction, T>(count);
    mapImage<16 / sizeof(T), layout>(
        [=](auto a) KRO_INLINE_LAMBDA {
            const auto shifted = shiftAnyWidth<Direction>(a, count);
            if constexpr (sizeof(T) == 1) return shifted & mask;
            else return shifted;
        },
        size, dst, src);
}

// Shifts a whole register by each count, and takes from each result the channel that the count is for.
template <class Direction, Layout layout, class T>
[[gnu::noinline]] static void shiftByChannel(Size2DL size, Rows<T> dst, Rows<const T> src,
                                             const uint32_t (&counts)[4]) {
    const auto channel = [&](int c) {
        T mask[4] = {};
        mask[c] = shiftMask<Direction, T>(counts[c]);
        return Repeated<T>(mask, layout.channels);
    };
    const uint32_t count0 = counts[0], count1 = counts[1], count2 = counts[2], count3 = counts[3];
    const auto threeChannels = [=](auto a, auto mask0, auto mask1, auto mask2) KRO_INLINE_LAMBDA {
        return (shiftAnyWidth<Direction>(a, count0) & mask0) | (shiftAnyWidth<Direction>(a, count1) & mask1) |
               (shiftAnyWidth<Direction>(a, count2) & mask2);
    };
    constexpr int N = 16 / sizeof(T);
    if constexpr (layout.written == 3) {
        mapImage<N, layout>(threeChannels, size, dst, src, channel(0), channel(1), channel(2));
    } else {
        mapImage<N, layout>(
            [=](auto a, auto mask0, auto mask1, auto mask2, auto mask3) KRO_INLINE_LAMBDA {
                return threeChannels(a, mask0, mask1, mask2) | (shiftAnyWidth<Direction>(a, count3) & mask3);
            },
            size, dst, src, channel(0), channel(1), channel(2), channel(3));
    }
}

// To the left, elements of 16 and 32 bits take one multiplication for all counts.
template <Layout layout, class T>
[[gnu::noinline]] static void multiplyByChannel(Size2DL size, Rows<T> dst, Rows<const T> src,
                                                const uint32_t (&counts)[4]) {
    T powers[4];  // made in 64 bits: clang makes those of 32 by way of floats, which raises exceptions
    for (int c = 0; c < 4; ++c) powers[c] = T(uint64_t(1) << std::min(counts[c], 32u));
    mapImage<16 / sizeof(T), layout>([](auto a, auto power) KRO_INLINE_LAMBDA { return a * power; }, size, dst, src,
                                     Repeated<T>(powers, layout));
}

template <class Direction, class T, Layout layout>
StatusCode kroiShiftC(const T* src, int srcStep, Constants<uint32_t, layout> value, T* dst, int dstStep, Size2D size) {
    if (anyNull(src, valuesOf(value), dst)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;

    uint32_t counts[4] = {};
    __builtin_memcpy(counts, valuesOf(value), layout.written * sizeof(uint32_t));
    const Rows<T> to = {dst, dstStep};
    const Rows<const T> from = {src, srcStep};
    const bool equal = std::all_of(counts, counts + layout.written, [&](uint32_t count) { return count == counts[0]; });
    if (equal && counts[0] == 0 && src == dst && srcStep == dstStep) return StatusOk;  // nothing is to be written
    if (equal) shiftByOne<Direction, shared<layout>>(sharedSize<layout>(size), to, from, counts[0]);
    else if constexpr (layout.channels > 1) {
        if constexpr (std::is_same_v<Direction, Left> && sizeof(T) > 1)
            multiplyByChannel<layout>(wide(size), to, from, counts);
        else shiftByChannel<Direction, layout>(wide(size), to, from, counts);
    }
    return StatusOk;
}

template <class Direction, class T, Layout layout>
StatusCode kroiShiftC(Constants<uint32_t, layout> value, T* srcDst, int srcDstStep, Size2D size) {
    return kroiShiftC<Direction, T, layout>(srcDst, srcDstStep, value, srcDst, srcDstStep, size);
}

}  // namespace q6

using namespace q6;
KRO_EXPORT_LAYOUTS(kroiLShiftC_8u, , kroiShiftC, Left, uint8_t)
KRO_EXPORT_LAYOUTS(kroiLShiftC_16u, , kroiShiftC, Left, uint16_t)
KRO_EXPORT_LAYOUTS(kroiLShiftC_32s, , kroiShiftC, Left, int32_t)
KRO_EXPORT_LAYOUTS(kroiRShiftC_8u, , kroiShiftC, Right, uint8_t)
KRO_EXPORT_LAYOUTS(kroiRShiftC_16u, , kroiShiftC, Right, uint16_t)
KRO_EXPORT_LAYOUTS(kroiRShiftC_16s, , kroiShiftC, Right, int16_t)
KRO_EXPORT_LAYOUTS(kroiRShiftC_32s, , kroiShiftC, Right, int32_t)
