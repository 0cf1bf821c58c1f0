// Channels in another order. One byte shuffle moves as many whole pixels as fit in 16 bytes, whatever their type.
#include <kro/convert.h>

#include <algorithm>
#include <utility>

#include "frame/export.h"
#include "frame/image.h"
#include "kernels/row/copy_short.h"

namespace q6 {

namespace {

using Sixteen = Lanes<uint8_t, 16>;

// Where the source has three channels, entries of the order beyond them mean the constant and, from here on, no change.
constexpr int constantChannel = 3, keptChannel = 4;

// What one step makes of 16 bytes: a shuffle, constants in the bytes that it leaves 0, and bytes of the destination.
struct Plan {
    Sixteen places, constants, kept;
};

template <class P, class Q> inline constexpr int pixelsPerStep = 16 / std::max(sizeof(P), sizeof(Q));

// Bytes beyond the step's last whole pixel stay as they are: the next step writes them, which in place reads them
// first.
template <class T, int channelsFrom, Layout to> Plan makePlan(const int* order, T value) {
    constexpr int bytes = sizeof(T);
    constexpr int pixels = pixelsPerStep<Pixel<T, channelsFrom>, Pixel<T, to.channels>>;
    uint8_t places[16], constants[16] = {}, kept[16] = {};
#pragma GCC unroll 16
    for (int i = 0; i < 16; ++i) {
        const int pixel = i / bytes / to.channels, channel = i / bytes % to.channels, byte = i % bytes;
        const int source = channel < to.written ? order[channel] : keptChannel;
        places[i] = nowhere;
        if (pixel >= pixels) places[i] = uint8_t(i);
        else if (source < channelsFrom) places[i] = uint8_t((pixel * channelsFrom + source) * bytes + byte);
        else if (source == constantChannel) constants[i] = ((const uint8_t*)&value)[byte];
        else kept[i] = 0xFF;
    }
    return {Sixteen::load(places), Sixteen::load(constants), Sixteen::load(kept)};
}

// Every step reads and writes 16 bytes, of which `in` and `out` count. A step's load comes before the store of the one
// before, which in place touches its first bytes: waiting for that would take long.
template <bool keeps, class P, class Q> KRO_INLINE void swapRow(Plan plan, P* dst, const Q* src, int64_t count) {
    constexpr int pixels = pixelsPerStep<P, Q>, in = pixels * sizeof(Q), out = pixels * sizeof(P);
    const auto swapped = [=](Sixteen source, const uint8_t* to, int64_t left) KRO_INLINE_LAMBDA {
        const Sixteen written = tableAt(source, plan.places) | plan.constants;
        if constexpr (keeps) return written | (loadUpTo16(to, left) & plan.kept);
        else return written;
    };
    const uint8_t* from = (const uint8_t*)src;
    uint8_t* to = (uint8_t*)dst;
    Sixteen next = loadUpTo16(from, count * int64_t(sizeof(Q)));

    constexpr int pixelsLoaded = (16 + sizeof(Q) - 1) / sizeof(Q);  // the last of them perhaps in part
    for (; count >= 4 * pixels + pixelsLoaded; count -= 4 * pixels, from += 4 * in, to += 4 * out) {
        const Sixteen sources[] = {next, Sixteen::load(from + in), Sixteen::load(from + 2 * in),
                                   Sixteen::load(from + 3 * in)};
        next = Sixteen::load(from + 4 * in);
#pragma GCC unroll 4
        for (int i = 0; i < 4; ++i) swapped(sources[i], to + i * out, 16).store(to + i * out);
    }
    for (; count >= pixels + pixelsLoaded; count -= pixels, from += in, to += out)
        swapped(std::exchange(next, Sixteen::load(from + in)), to, 16).store(to);
    for (; count > 0; count -= pixels, from += in, to += out) {
        const int64_t left = count * int64_t(sizeof(P));
        const Sixteen result = swapped(next, to, left);
        if (count > pixels) next = loadUpTo16(from + in, (count - pixels) * int64_t(sizeof(Q)));
        if (left >= 16) result.store(to);
        else copyShort(to, &result, std::min<int64_t>(left, out));
    }
}

template <bool keeps, class P, class Q>
[[gnu::noinline]] void swapImage(const Plan& plan, Size2DL size, Rows<P> dst, Rows<const Q> src) {
    const auto row = [plan](int64_t count, P* to, const Q* from) KRO_INLINE_LAMBDA {
        swapRow<keeps>(plan, to, from, count);
    };
    forEachRow(size, row, dst, src);
}

// Callers see which of several bad arguments wins. A missing order counts with the pointers, but for the last kind.
enum CheckOrder { sizeThenStep, stepThenSize, stepThenSizeThenOrder };

StatusCode check(CheckOrder checks, const void* src, int srcStep, const void* dst, int dstStep, Size2D size,
                 const int* order) {
    if (anyNull(src, dst)) return StatusNullPointer;
    if (!order && checks != stepThenSizeThenOrder) return StatusNullPointer;
    if (isEmpty(size) && checks == sizeThenStep) return StatusBadSize;
    if (srcStep == 0 || dstStep == 0) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    return order ? StatusOk : StatusNullPointer;
}

}  // namespace

template <class T, int channelsFrom, Layout to, CheckOrder checks>
StatusCode kroiSwapChannels(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const int* order, T value) {
    const StatusCode status = check(checks, src, srcStep, dst, dstStep, size, order);
    if (status != StatusOk) return status;
    constexpr bool addsChannel = to.channels > channelsFrom;  // then every entry from 3 on has a meaning
    constexpr int sources = to.keepsAlpha() ? 3 : channelsFrom;
    for (int i = 0; i < to.written; ++i)
        if (order[i] < 0 || (!addsChannel && order[i] >= sources)) return StatusBadChannelOrder;

    const Plan plan = makePlan<T, channelsFrom, to>(order, value);
    const auto source = rowsOf<PixelBytes<T, channelsFrom>>(src, srcStep);
    const auto destination = rowsOf<PixelBytes<T, to.channels>>(dst, dstStep);
    if (addsChannel && any(plan.kept)) swapImage<true>(plan, wide(size), destination, source);
    else swapImage<to.keepsAlpha()>(plan, wide(size), destination, source);
    return StatusOk;
}
template <class T, int channelsFrom, Layout to, CheckOrder checks>
StatusCode kroiSwapChannels(const T* src, int srcStep, T* dst, int dstStep, Size2D size, const int* order) {
    return kroiSwapChannels<T, channelsFrom, to, checks>(src, srcStep, dst, dstStep, size, order, T());
}
template <class T, int channels, Layout to, CheckOrder checks>
StatusCode kroiSwapChannels(T* srcDst, int step, Size2D size, const int* order) {
    return kroiSwapChannels<T, channels, to, checks>(srcDst, step, srcDst, step, size, order);
}

// An image onto itself has one step, the destination's; a source step of 0 is refused all the same.
static StatusCode swapOntoItselfToo(const uint8_t* src, int srcStep, uint8_t* dst, int dstStep, Size2D size,
                                    const int* order) {
    if (src == dst && srcStep != 0) srcStep = dstStep;
    return kroiSwapChannels<uint8_t, 3, C3, sizeThenStep>(src, srcStep, dst, dstStep, size, order);
}

}  // namespace q6

using namespace q6;
#define KRO_EXPORT_WITH_FOUR_CHANNELS(t, T)                                                     \
    KRO_EXPORT(kroiSwapChannels_##t##_C4R, kroiSwapChannels<T, 4, C4, stepThenSizeThenOrder>)   \
    KRO_EXPORT(kroiSwapChannels_##t##_AC4R, kroiSwapChannels<T, 4, AC4, stepThenSizeThenOrder>) \
    KRO_EXPORT(kroiSwapChannels_##t##_C3C4R, kroiSwapChannels<T, 3, C4, sizeThenStep>)          \
    KRO_EXPORT(kroiSwapChannels_##t##_C4C3R, kroiSwapChannels<T, 4, C3, sizeThenStep>)
KRO_EXPORT_WITH_FOUR_CHANNELS(8u, uint8_t)
KRO_EXPORT_WITH_FOUR_CHANNELS(16u, uint16_t)
KRO_EXPORT_WITH_FOUR_CHANNELS(16s, int16_t)
KRO_EXPORT_WITH_FOUR_CHANNELS(32s, int32_t)
KRO_EXPORT_WITH_FOUR_CHANNELS(32f, float)
KRO_EXPORT(kroiSwapChannels_8u_C3R, swapOntoItselfToo)
KRO_EXPORT(kroiSwapChannels_16u_C3R, kroiSwapChannels<uint16_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_16s_C3R, kroiSwapChannels<int16_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32s_C3R, kroiSwapChannels<int32_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_32f_C3R, kroiSwapChannels<float, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_8u_C3IR, kroiSwapChannels<uint8_t, 3, C3, stepThenSizeThenOrder>)
KRO_EXPORT(kroiSwapChannels_8u_C4IR, kroiSwapChannels<uint8_t, 4, C4, stepThenSize>)
