// Channels in another order. One byte shuffle moves as many whole pixels as fit in 16 bytes, whatever their type.
#include <kro/convert.h>

#include <algorithm>
#include <utility>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/copy_short.h"

namespace q6 {

// What one step makes of 16 bytes: a shuffle, constants in the bytes that it leaves 0, and bytes of the destination.
struct Plan {
    alignas(16) uint8_t from[16], constant[16], kept[16];
};

// Bytes beyond the step's last whole pixel stay as they are: the next step writes them, which in place reads them
// first.
template <class T, int channelsFrom, Layout to> Plan makePlan(const int* order, T value) {
    constexpr int bytes = sizeof(T), pixels = 16 / (bytes * std::max(channelsFrom, to.channels));
    Plan plan;
    for (int i = 0; i < 16; ++i) {
        const int pixel = i / (bytes * to.channels), channel = i / bytes % to.channels, byte = i % bytes;
        const int source = pixel >= pixels ? 0 : channel < to.written ? order[channel] : 4;
        const bool isMoved = source < channelsFrom, isConstant = !isMoved && source == 3;
        plan.from[i] = uint8_t(pixel >= pixels ? i : isMoved ? (pixel * channelsFrom + source) * bytes + byte : 0x80);
        plan.constant[i] = isConstant ? ((const uint8_t*)&value)[byte] : 0;
        plan.kept[i] = isMoved || isConstant ? 0 : 0xFF;
    }
    return plan;
}

// Moves rows of pixels. Every step reads and writes 16 bytes, of which `in` and `out` count.
template <int in, int out, bool keeps>
[[gnu::noinline]] static void run(const Plan& plan, Rows<const uint8_t> src, Rows<uint8_t> dst, Size2DL size,
                                  int srcPixel, int dstPixel) {
    const __m128i from = _mm_load_si128((const __m128i*)plan.from),
                  constant = _mm_load_si128((const __m128i*)plan.constant);
    const __m128i kept = _mm_load_si128((const __m128i*)plan.kept);
    const auto load = [](const uint8_t* s) KRO_INLINE_LAMBDA {
        return _mm_loadu_si128((const __m128i*)s);
    };
    const auto loadUpTo = [=](const uint8_t* s, int64_t left) KRO_INLINE_LAMBDA {
        return left < 16 ? loadFew(s, left) : load(s);
    };
    const auto write = [=](uint8_t* d, __m128i pixels) KRO_INLINE_LAMBDA {
        pixels = _mm_shuffle_epi8(pixels, from) | constant;
        if constexpr (keeps) pixels |= load(d) & kept;
        _mm_storeu_si128((__m128i*)d, pixels);
    };
    if (src.step == size.width * srcPixel && dst.step == size.width * dstPixel) size = {size.width * size.height, 1};
    for (int64_t y = 0; y < size.height; ++y) {
        const uint8_t* s = src.row(y);
        uint8_t* d = dst.row(y);
        int64_t srcLeft = size.width * srcPixel, dstLeft = size.width * dstPixel;
        int64_t steps = std::min((srcLeft - 16 + in) / in, (dstLeft - 16 + out) / out);
        // Each load comes before the store that touches its first bytes: in place, waiting for that takes long.
        __m128i next = loadUpTo(s, srcLeft);
        if (steps > 0) {
            srcLeft -= steps * in;
            dstLeft -= steps * out;
            for (; steps > 4; steps -= 4, s += 4 * in, d += 4 * out) {
                const __m128i pixels[] = {next, load(s + in), load(s + 2 * in), load(s + 3 * in)};
                next = load(s + 4 * in);
#pragma GCC unroll 4
                for (int i = 0; i < 4; ++i) write(d + i * out, pixels[i]);
            }
            for (; steps > 1; --steps, s += in, d += out) write(d, std::exchange(next, load(s + in)));
            write(d, srcLeft > 0 ? std::exchange(next, loadUpTo(s + in, srcLeft)) : next);
            s += in;
            d += out;
        }
        for (; dstLeft > 0; s += in, d += out, srcLeft -= in, dstLeft -= out) {
            alignas(16) uint8_t result[16];
            if constexpr (keeps) _mm_store_si128((__m128i*)result, loadUpTo(d, dstLeft));
            write(result, next);
            if (srcLeft > in) next = loadUpTo(s + in, srcLeft - in);
            copyShort(d, result, std::min<int64_t>(dstLeft, out));
        }
    }
}

// Callers see which of several bad arguments wins.
enum Order { sizeThenStep, stepThenSize, stepThenSizeThenOrder };

template <class T, int channelsFrom, Layout to, Order checks>
StatusCode kroiSwapChannels(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const int* order, T value) {
    const bool isBadSize = isEmpty(size), isBadStep = srcStep == 0 || dstStep == 0;
    if (anyNull(src, dst) || (checks != stepThenSizeThenOrder && !order)) return StatusNullPointer;
    if (isBadSize && (checks == sizeThenStep || !isBadStep)) return StatusBadSize;
    if (isBadStep) return StatusBadStep;
    if (!order) return StatusNullPointer;
    constexpr bool addsChannel = to.channels > channelsFrom;  // then every entry from 3 on has a meaning
    constexpr int sources = to.keepsAlpha() ? 3 : channelsFrom;
    for (int i = 0; i < to.written; ++i)
        if (order[i] < 0 || (!addsChannel && order[i] >= sources)) return StatusBadChannelOrder;

    const Plan plan = makePlan<T, channelsFrom, to>(order, value);
    const auto from = rowsOf<uint8_t>(src, srcStep);
    const auto into = rowsOf<uint8_t>(dst, dstStep);
    constexpr int srcPixel = channelsFrom * sizeof(T), dstPixel = to.channels * sizeof(T),
                  pixels = 16 / std::max(srcPixel, dstPixel);
    const auto swap = [&](auto keeps) {
        run<pixels * srcPixel, pixels * dstPixel, keeps()>(plan, from, into, wide(size), srcPixel, dstPixel);
    };
    if constexpr (to.keepsAlpha()) swap(std::true_type());
    else if (addsChannel && *std::max_element(order, order + 4) > 3) swap(std::true_type());
    else swap(std::false_type());
    return StatusOk;
}
template <class T, int channelsFrom, Layout to, Order checks>
StatusCode kroiSwapChannels(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const int* order) {
    return kroiSwapChannels<T, channelsFrom, to, checks>(src, srcStep, dst, dstStep, size, order, T());
}
template <class T, int channels, Layout to, Order checks>
StatusCode kroiSwapChannels(T* srcDst, int step, Size2D size, const int* order) {
    return kroiSwapChannels<T, channels, to, checks>(srcDst, step, srcDst, step, size, order);
}

// An image onto itself has one step, the destination's.
static StatusCode swapOntoItselfToo(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size,
                                    const int* order) {
    const bool isBad = srcStep == 0 || src != dst;
    return kroiSwapChannels<uint8_t, 3, C3, sizeThenStep>(src, isBad ? srcStep : dstStep, dst, dstStep, size, order);
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiSwapChannels_8u_C3R, swapOntoItselfToo)
KRO_EXPORT(kroiSwapChannels_8u_C4R, kroiSwapChannels<uint8_t, 4, C4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_8u_AC4R, kroiSwapChannels<uint8_t, 4, AC4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_8u_C3IR, kroiSwapChannels<uint8_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_8u_C4IR, kroiSwapChannels<uint8_t, 4, C4, stepThenSize>)
KRO_EXPORT(kroiSwapChannels_8u_C3C4R, kroiSwapChannels<uint8_t, 3, C4, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_8u_C4C3R, kroiSwapChannels<uint8_t, 4, C3, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_16u_C3R, kroiSwapChannels<uint16_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16u_C4R, kroiSwapChannels<uint16_t, 4, C4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16u_AC4R, kroiSwapChannels<uint16_t, 4, AC4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16u_C3C4R, kroiSwapChannels<uint16_t, 3, C4, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_16u_C4C3R, kroiSwapChannels<uint16_t, 4, C3, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_16s_C3R, kroiSwapChannels<int16_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16s_C4R, kroiSwapChannels<int16_t, 4, C4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16s_AC4R, kroiSwapChannels<int16_t, 4, AC4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16s_C3C4R, kroiSwapChannels<int16_t, 3, C4, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_16s_C4C3R, kroiSwapChannels<int16_t, 4, C3, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_32s_C3R, kroiSwapChannels<int32_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32s_C4R, kroiSwapChannels<int32_t, 4, C4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32s_AC4R, kroiSwapChannels<int32_t, 4, AC4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32s_C3C4R, kroiSwapChannels<int32_t, 3, C4, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_32s_C4C3R, kroiSwapChannels<int32_t, 4, C3, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_32f_C3R, kroiSwapChannels<float, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32f_C4R, kroiSwapChannels<float, 4, C4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32f_AC4R, kroiSwapChannels<float, 4, AC4, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32f_C3C4R, kroiSwapChannels<float, 3, C4, sizeThenStep>)
KRO_EXPORT(kroiSwapChannels_32f_C4C3R, kroiSwapChannels<float, 4, C3, sizeThenStep>)
