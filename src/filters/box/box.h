// What box filters and window sums of all element types share: a call, and the ways to serve it.
#pragma once

#include "filters/border.h"

namespace q6::box {

// One call, after its checks.
template <class T, class Result = T> struct Call {
    Rows<const T> src;
    Rows<Result> dst;
    Size2DL region, mask;
    Border border;
    const T* value;
    Cursor buffer;

    bool isInPlace() const { return (const void*)src.first == dst.first; }
    // Regions no larger than the mask are read as a whole before anything is written.
    bool isReadWhole() const {
        return !border.everySideReadable() && (region.width <= mask.width || region.height <= mask.height);
    }
};

constexpr bool isSquare(Size2DL mask, int side) { return mask.width == side && mask.height == side; }

// The work buffer as the size query counts it.
struct SumWindowBufferParts {
    ByteCount stripBytes, rowBytes, copyBytes, pointerBytes;
    ByteCount total() const { return stripBytes + rowBytes + copyBytes + pointerBytes; }
};
SumWindowBufferParts bufferParts(Size2DL region, Size2DL mask, int elementBytes, int channels);

template <class T, Layout layout> void filterIntegers(const Call<T>&);
template <Layout layout> void filterFloats(const Call<float>&);

template <class T> using WindowSum = std::conditional_t<sizeof(T) == 1, int32_t, float>;
template <class T> using SumCall = Call<T, WindowSum<T>>;
template <class T, Layout layout> void sumWindows(const SumCall<T>&);

// Instantiates one of them, for a type of calls, in all layouts.
#define KRO_BOX_INSTANCES(function, Call, T)       \
    template void function<T, C1>(const Call<T>&); \
    template void function<T, C3>(const Call<T>&); \
    template void function<T, C4>(const Call<T>&); \
    template void function<T, AC4>(const Call<T>&);

}  // namespace q6::box
