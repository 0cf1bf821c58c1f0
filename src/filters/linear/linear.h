// The linear filter for other families: the exported functions of kro/filters.h, with their checks.
#pragma once

#include <kro/filters.h>

#include "frame/sizes.h"

namespace q6 {

StatusCode kroiFilterBorderGetSize(Size2D kernelSize, Size2D roiSize, DataType dataType, DataType kernelType,
                                   int channels, int* specSize, int* bufferSize);
StatusCode kroiFilterBorderInit_16s(const int16_t* kernel, Size2D kernelSize, int divisor, DataType dataType,
                                    int channels, int roundMode, FilterBorderSpec* memory);
StatusCode kroiFilterBorderInit_32f(const float* kernel, Size2D kernelSize, DataType dataType, int channels,
                                    int roundMode, FilterBorderSpec* memory);
// channelCode is a ChannelCode; ChannelsAC4 is filtered as four channels, alpha too.
template <class T, int channelCode>
StatusCode kroiFilterBorder(const T* src, int srcStep, T* dst, int dstStep, Size2D roiSize, unsigned borderType,
                            const T* borderValue, const FilterBorderSpec* memory, uint8_t* buffer);

// The bytes of the work buffer that are set aside for the strips along the borders.
ByteCount bytesOfBorderStrips(Size2D kernelSize, Size2D roiSize, DataType dataType, int channels);

// A sum of n floats can be wrong by n / 2^25 of it. Up to so many, that is no more than half a level of such pixels, so
// that flat areas keep theirs under a mean. Longer sums are made in parts, which double precision adds.
template <class T> inline constexpr int64_t mostInPlainSum = sizeof(T) == 1 ? 65536 : 256;

}  // namespace q6
