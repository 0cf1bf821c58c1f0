// The entries of the box filter and of window sums: work buffer size and argument checks.
#include "filters/box/box.h"

#include <kro/filters.h>
#include <kro/window_sums.h>

#include "frame/export.h"

namespace q6::box {
namespace {

// ---- The work buffer. Its sizes are a promise to callers who stored them, and hold more than the filters need.

// Two strips in each direction, of four bytes an element whatever the type.
ByteCount bytesOfStrips(Size2DL extended, Size2DL mask, int channels) {
    const auto depthOfBoth = [](int64_t side) {
        const int64_t forDeepMirrorBand = side == 2 ? 1 : 0;
        return ByteCount(2 * (side / 2 + side - 1) + forDeepMirrorBand);
    };
    return 4 * channels * (depthOfBoth(mask.height) * extended.width + depthOfBoth(mask.width) * extended.height);
}

int64_t bytesOfSums(int64_t width, Size2DL mask, int elementBytes, int channels) {
    const int64_t columns = width + mask.width + 3;
    if (channels > 1) return 16 * columns;
    if (elementBytes != 2) return 4 * columns;
    const int64_t rowOfIntegers = roundedUp(4 * width, 32);
    if (isSquare(mask, 3)) return 2 * rowOfIntegers + 64;
    if (isSquare(mask, 5)) return 4 * rowOfIntegers + 64;
    return 2 * (4 * columns + 64);
}

}  // namespace

SumWindowBufferParts bufferParts(Size2DL region, Size2DL mask, int elementBytes, int channels) {
    const Size2DL extended = {region.width + mask.width - 1, region.height + mask.height - 1};
    const ByteCount strips = bytesOfStrips(extended, mask, channels);
    const ByteCount sums = bytesOfSums(region.width, mask, elementBytes, channels);
    const bool isLarge = region.width >= 2 * mask.width && region.height >= 2 * mask.height;
    if (isLarge && channels == 1 && elementBytes == 4) {
        const ByteCount ringOfSums = roundedUp(ByteCount(region.width), 4) * mask.height * 4 + 64;
        return {strips, sums, ringOfSums, 0};
    }
    const int pixelBytes = channels * elementBytes;
    const int64_t heldRows = reachOf(mask).top + 1;
    const ByteCount held = heldRows * roundedUp(ByteCount(region.width) * pixelBytes, 32) + 64;
    const ByteCount wholeCopy = isLarge ? 0 : areaOf(extended) * pixelBytes;
    return {strips, sums, larger(held, wholeCopy), 8 * heldRows};
}

namespace {

StatusCode getBufferSize(Size2D roiSize, Size2D maskSize, DataType type, int channels, int* bufferSize) {
    if (!bufferSize) return StatusNullPointer;
    if (isEmpty(roiSize)) return StatusBadSize;
    if (isEmpty(maskSize)) return StatusBadMaskSize;
    if (!isCommonType(type)) return StatusUnsupportedDataType;
    if (!isCommonChannelCount(channels)) return StatusUnsupportedChannels;
    return bufferParts(wide(roiSize), wide(maskSize), bytesOf(type), channels).total().writeTo(bufferSize);
}

// ---- The filters

// All forms but 8u C1, 32f C1, 8u AC4 and 16u AC4 look at the border type before anything else.
template <class T, Layout layout> constexpr bool checksBorderFirst() {
    if (layout.channels == 1) return sizeof(T) == 2;
    return !layout.keepsAlpha() || std::is_signed_v<T>;
}

template <class T, Layout layout, class Result, void (*filter)(const Call<T, Result>&)>
StatusCode checkAndRun(const T* src, int srcStep, Result* dst, int dstStep, Size2D size, Size2D maskSize, unsigned type,
                       const T* value, uint8_t* buffer) {
    const Border border = borderOf(type);
    const bool isBorderAccepted = isReplicateMirrorOrConstant(type);
    if (checksBorderFirst<T, layout>() && !isBorderAccepted) return StatusBadBorder;
    if (anyNull(src, dst, buffer)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    if (isEmpty(maskSize)) return StatusBadMaskSize;
    if (!isBorderAccepted) return StatusBadBorder;
    if (border.isConstant() && !value) return StatusNullPointer;

    const Cursor block(buffer, bufferParts(wide(size), wide(maskSize), sizeof(T), layout.channels).total());
    Call<T, Result> call = {{src, srcStep}, {dst, dstStep}, wide(size), wide(maskSize), border, value, block};
    if (call.isInPlace() && !call.isReadWhole()) call.src.step = dstStep;
    filter(call);
    return StatusOk;
}

template <class T, Layout layout> void filterBox(const Call<T>& call) {
    if constexpr (std::is_same_v<T, float>) filterFloats<layout>(call);
    else filterIntegers<T, layout>(call);
}

template <class T, Layout layout> constexpr auto kroiFilterBoxBorder = checkAndRun<T, layout, T, filterBox<T, layout>>;
template <class T, Layout layout>
constexpr auto kroiSumWindow = checkAndRun<T, layout, WindowSum<T>, sumWindows<T, layout>>;

}  // namespace
}  // namespace q6::box

using namespace q6::box;
KRO_EXPORT(kroiFilterBoxBorderGetBufferSize, getBufferSize)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_8u, R, kroiFilterBoxBorder, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_16u, R, kroiFilterBoxBorder, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_16s, R, kroiFilterBoxBorder, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiFilterBoxBorder_32f, R, kroiFilterBoxBorder, float)

KRO_EXPORT(kroiSumWindowGetBufferSize, getBufferSize)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_8u32s, R, kroiSumWindow, uint8_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_16u32f, R, kroiSumWindow, uint16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_16s32f, R, kroiSumWindow, int16_t)
KRO_EXPORT_C1_C3_C4_AC4(kroiSumWindow_32f, R, kroiSumWindow, float)
