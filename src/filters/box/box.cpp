// The box filter's entries: work buffer size and argument checks.
#include <kro/filters.h>

#include "filters/box/box.h"
#include "frame/export.h"

namespace q6 {

// The sizes are a promise to callers who stored them. They hold more than the filters need.
StatusCode boxBufferSize(Size2D roiSize, Size2D maskSize, DataType type, int channels, int* bufferSize) {
    if (!bufferSize) return StatusNullPointer;
    if (isEmpty(roiSize)) return StatusBadSize;
    if (isEmpty(maskSize)) return StatusBadMaskSize;
    if (type != DataType8u && type != DataType16s && type != DataType16u && type != DataType32f)
        return StatusUnsupportedDataType;
    if (channels != 1 && channels != 3 && channels != 4) return StatusUnsupportedChannels;

    using Wide = __int128;  // sizes that wrap would pass for small ones
    const Size2DL region = wide(roiSize), mask = wide(maskSize);
    const Reach reach = reachOf(mask);
    const Wide width = region.width + mask.width - 1, height = region.height + mask.height - 1;
    const int element = type == DataType8u ? 1 : type == DataType32f ? 4 : 2;

    const Wide stripPixels = 2 * (reach.bottom + mask.height - 1) * width + (mask.height == 2 ? width : 0) +
                             2 * (reach.right + mask.width - 1) * height + (mask.width == 2 ? height : 0);
    const Wide strips = 4 * channels * stripPixels;
    const bool square = mask.width == mask.height;
    const Wide sums = channels > 1                ? 16 * Wide(region.width + mask.width + 3)
                      : element != 2              ? 4 * Wide(region.width + mask.width + 3)
                      : square && mask.width == 3 ? (8 * region.width + 62) / 64 * 64 + 64
                      : square && mask.width == 5 ? (16 * region.width + 124) / 128 * 128 + 64
                                                  : 8 * Wide(region.width + mask.width) + 152;
    const bool large = region.width >= 2 * mask.width && region.height >= 2 * mask.height;
    const Wide held = (reach.top + 1) * roundedUp(Wide(channels * region.width * element), 32) + 64;
    const bool rowSums = large && channels == 1 && type == DataType32f;
    const Wide image = rowSums ? roundedUp(Wide(region.width), 4) * mask.height * 4 + 64
                       : large ? held
                               : std::max(held, width * height * channels * element);
    const Wide size = strips + sums + image + (rowSums ? 0 : 8 * (reach.top + 1));
    if (size > INT32_MAX) return StatusSizeTooLarge;
    *bufferSize = int(size);
    return StatusOk;
}

template <class T, Layout layout>
StatusCode kroiFilterBoxBorder(const T* src, int srcStep, T* dst, int dstStep, Size2D size, Size2D maskSize,
                               unsigned type, const T* value, uint8_t* buffer) {
    Border border;
    const bool borderAccepted = readBorder(type, {BorderReplicate, BorderMirror, BorderConstant}, border);
    constexpr bool pointersFirst = layout.channels == 1 ? sizeof(T) != 2 : layout.keepsAlpha() && std::is_unsigned_v<T>;
    if (!pointersFirst && !borderAccepted) return StatusBadBorder;
    if (anyNull(src, dst, buffer)) return StatusNullPointer;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    if (isEmpty(size)) return StatusBadSize;
    if (isEmpty(maskSize)) return StatusBadMaskSize;
    if (!borderAccepted) return StatusBadBorder;
    if (border.kind == BorderConstant && !value) return StatusNullPointer;

    boxFilter<T, layout>({{src, srcStep}, {dst, dstStep}, wide(size), wide(maskSize), border, value, buffer});
    return StatusOk;
}

}  // namespace q6

using namespace q6;
KRO_EXPORT(kroiFilterBoxBorderGetBufferSize, boxBufferSize)
KRO_EXPORT(kroiFilterBoxBorder_8u_C1R, kroiFilterBoxBorder<uint8_t, C1>)
KRO_EXPORT(kroiFilterBoxBorder_8u_C3R, kroiFilterBoxBorder<uint8_t, C3>)
KRO_EXPORT(kroiFilterBoxBorder_8u_C4R, kroiFilterBoxBorder<uint8_t, C4>)
KRO_EXPORT(kroiFilterBoxBorder_8u_AC4R, kroiFilterBoxBorder<uint8_t, AC4>)
KRO_EXPORT(kroiFilterBoxBorder_16u_C1R, kroiFilterBoxBorder<uint16_t, C1>)
KRO_EXPORT(kroiFilterBoxBorder_16u_C3R, kroiFilterBoxBorder<uint16_t, C3>)
KRO_EXPORT(kroiFilterBoxBorder_16u_C4R, kroiFilterBoxBorder<uint16_t, C4>)
KRO_EXPORT(kroiFilterBoxBorder_16u_AC4R, kroiFilterBoxBorder<uint16_t, AC4>)
KRO_EXPORT(kroiFilterBoxBorder_16s_C1R, kroiFilterBoxBorder<int16_t, C1>)
KRO_EXPORT(kroiFilterBoxBorder_16s_C3R, kroiFilterBoxBorder<int16_t, C3>)
KRO_EXPORT(kroiFilterBoxBorder_16s_C4R, kroiFilterBoxBorder<int16_t, C4>)
KRO_EXPORT(kroiFilterBoxBorder_16s_AC4R, kroiFilterBoxBorder<int16_t, AC4>)
KRO_EXPORT(kroiFilterBoxBorder_32f_C1R, kroiFilterBoxBorder<float, C1>)
KRO_EXPORT(kroiFilterBoxBorder_32f_C3R, kroiFilterBoxBorder<float, C3>)
KRO_EXPORT(kroiFilterBoxBorder_32f_C4R, kroiFilterBoxBorder<float, C4>)
KRO_EXPORT(kroiFilterBoxBorder_32f_AC4R, kroiFilterBoxBorder<float, AC4>)
