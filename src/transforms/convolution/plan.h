// How a convolution is computed, decided once for the size query and for the call, and the paths that do it.
#pragma once

#include "transforms/convolution/operands.h"
#include "transforms/convolution/tiles.h"

namespace q6::convolution {

enum ConvPath {
    ConvPathFullDirect = 1,
    ConvPathFullFft = 2,
    ConvPathValidFirst = 3,  // direct
    ConvPathValidLast = 4,   // direct, for a large kernel and few results
    ConvPathValidFft = 5
};

struct ConvPlan {
    bool isExchanged;  // the second image is the source and the first the kernel
    Size2DL src, kernel, dst;
    ConvPath path;
    Tiling tiling;           // of the FFT paths
    int filterSpecSize = 0;  // of the paths through the linear filter
    ByteCount bufferSize = 0;

    bool isFft() const { return isOneOf(path, ConvPathFullFft, ConvPathValidFft); }
};

// The shape is full or valid. StatusBadSize: neither image holds the other. StatusSizeTooLarge: the buffer.
StatusCode planConvolution(ConvPlan& plan, Size2DL first, Size2DL second, DataType dataType, int channels,
                           unsigned algType);

// One call, with the operands in their roles.
template <class T> struct Convolution {
    const ConvPlan& plan;
    Operand<T> src, kernel;
    Rows<T> dst;
    float scale;  // of integers: 1 / divisor
    uint8_t* buffer;

    // A row of sums in whole fours, for the direct paths of integers.
    template <class Sum> Sum* sums(int channels) const {
        return Cursor(buffer, plan.bufferSize).take<Sum>(roundedUp(plan.dst.width * channels, 4), 64);
    }
};

// The direct paths, for 1, 3 and 4 channels.
template <int channels> void convolveDirectly(const Convolution<float>& call);  // but not valid with one channel
template <int channels> void convolveDirectly(const Convolution<uint8_t>& call);
template <int channels> void convolveDirectly(const Convolution<int16_t>& call);  // but not the first valid of one

// For those of 16s and 32f whose kernels have more taps than a sum of floats can take. False, with nothing done, for
// all others.
template <int channels, class T> bool convolveInParts(const Convolution<T>& call);

// Valid convolutions of one channel through the linear filter.
template <class T> StatusCode convolveByFilter(const Convolution<T>& call);  // 16s and 32f
StatusCode convolveRowsByFilter(const Convolution<float>& call);
// At least 3 taps and 16 results wide, with sums that 32 bits hold.
void convolveBytesByFilter(const Convolution<uint8_t>& call, int divisor);

}  // namespace q6::convolution
