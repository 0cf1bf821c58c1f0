// The entries of the box filter and of window sums: work buffer size and argument checks.
#include <kro/filters.h>
#include <kro/window_sums.h>

#include "filters/box/box.h"
#include "frame/export.h"

namespace q6 {

// The sizes are a promise to callers who stored them. They hold more than the filters need.
SumWindowBufferParts boxBufferParts(Size2DL region, Size2DL mask, int element, int channels) {
    const Reach reach = reachOf(mask);
    const ByteCount width = region.width + mask.width - 1, height = region.height + mask.height - 1;
    const ByteCount across = (2 * (reach.bottom + mask.height - 1) + (mask.height == 2)) * width;
    const ByteCount down = (2 * (reach.right + mask.width - 1) + (mask.width == 2)) * height;
    const ByteCount strips = 4 * channels * (across + down);
    const bool square = mask.width == mask.height;
    const int64_t sums = channels > 1                ? 16 * (region.width + mask.width + 3)
                         : element != 2              ? 4 * (region.width + mask.width + 3)
                         : square && mask.width == 3 ? (8 * region.width + 62) / 64 * 64 + 64
                         : square && mask.width == 5 ? (16 * region.width + 124) / 128 * 128 + 64
                                                     : 8 * (region.width + mask.width) + 152;
    const bool large = region.width >= 2 * mask.width && region.height >= 2 * mask.height;
    if (large && channels == 1 && element == 4)
        return {strips, sums, roundedUp(ByteCount(region.width), 4) * mask.height * 4 + 64, 0};
    const ByteCount held = (reach.top + 1) * roundedUp(ByteCount(region.width) * channels * element, 32) + 64;
    const ByteCount image = large ? held : larger(held, width * height * channels * element);
    return {strips, sums, image, 8 * (reach.top + 1)};
}

namespace {

StatusCode boxBufferSize(Size2D roiSize, Size2D maskSize, DataType type, int channels, int* bufferSize) {
    if (!bufferSize) return StatusNullPointer;
    if (isEmpty(roiSize)) return StatusBadSize;
    if (isEmpty(maskSize)) return StatusBadMaskSize;
    if (!isCommonType(type)) return StatusUnsupportedDataType;
    if (!isCommonChannelCount(channels)) return StatusUnsupportedChannels;
    return boxBufferParts(wide(roiSize), wide(maskSize), bytesOf(type), channels).total().writeTo(bufferSize);
}

// Sums in single precision are exact while no value on the way passes 2^24. Then integers give the same, and faster.
template <class T, Layout layout> bool sumsAreExact(Size2DL mask) {
    if constexpr (sizeof(T) == 1)
        return mask.width * mask.height <= mostExactTerms<T> && mask.height <= highestMaskForWordSums;
    const bool oneChannel = layout.channels == 1;
    if (oneChannel && mask.width == mask.height && isOneOf(mask.width, 3, 5)) return true;  // integers in any case
    if (roundsDown()) return false;
    const int64_t columnsHeld = mask.width + (oneChannel && mask.width % 4 >= 2 ? 4 - mask.width % 4 : 0);
    return columnsHeld * mask.height <= mostExactTerms<T> && mask.height <= 256;
}

template <class T, Layout layout> void sumWindow(const SumCall<T>& call) {
    if constexpr (std::is_integral_v<T>)
        if (sumsAreExact<T, layout>(call.mask)) return sumExactly<T, layout>(call);
    sumInFloats<T, layout>(call);
}

template <class T, Layout layout, class Result, void (*filter)(const BoxCall<T, Result>&)>
StatusCode checkAndRun(const T* src, int srcStep, Result* dst, int dstStep, Size2D size, Size2D maskSize, unsigned type,
                       const T* value, uint8_t* buffer) {
    const Border border = borderOf(type);
    const bool borderAccepted = isReplicateMirrorOrConstant(type);
    constexpr bool pointersFirst = layout.channels == 1 ? sizeof(T) != 2 : layout.keepsAlpha() && std::is_unsigned_v<T>;
    if (!pointersFirst && !borderAccepted) return StatusBadBorder;
    if (anyNull(src, dst, buffer)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    if (isEmpty(maskSize)) return StatusBadMaskSize;
    if (!borderAccepted) return StatusBadBorder;
    if (border.isConstant() && !value) return StatusNullPointer;

    const Cursor block(buffer, boxBufferParts(wide(size), wide(maskSize), sizeof(T), layout.channels).total());
    filter({{src, srcStep}, {dst, dstStep}, wide(size), wide(maskSize), border, value, block});
    return StatusOk;
}

template <class T, Layout layout> constexpr auto kroiFilterBoxBorder = checkAndRun<T, layout, T, boxFilter<T, layout>>;
template <class T, Layout layout>
constexpr auto kroiSumWindow = checkAndRun<T, layout, WindowSum<T>, sumWindow<T, layout>>;

}  // namespace
}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiFilterBoxBorderGetBufferSize, boxBufferSize)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_8u, R, kroiFilterBoxBorder, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_16u, R, kroiFilterBoxBorder, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_16s, R, kroiFilterBoxBorder, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_32f, R, kroiFilterBoxBorder, float)

KRO_EXPORT(kroiSumWindowGetBufferSize, boxBufferSize)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_8u32s, R, kroiSumWindow, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_16u32f, R, kroiSumWindow, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_16s32f, R, kroiSumWindow, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_32f, R, kroiSumWindow, float)
