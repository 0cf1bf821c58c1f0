// The linear filter's record: a kernel, laid out for the code that applies it.
#pragma once

#include <kro/types.h>

#include <cstdint>

#include "frame/image.h"
#include "frame/record.h"

namespace q6 {

enum FilterKind : int32_t {  // what is filtered, and with which taps
    FilterKindInt8u = 0,
    FilterKindInt16s = 1,
    FilterKindFloat8u = 3,
    FilterKindFloat16s = 4,
    FilterKindFloat16u = 5,
    FilterKindFloat32f = 6,
    FilterKindFloat64f = 7
};

// The record stands on the first 64-byte boundary of the caller's memory. The taps follow at byte 128 in reverse order,
// in the type in which the filter uses them, and after them, from the next such boundary, what the kind needs besides:
//   integer taps: for every kernel row the taps in pairs, (t0, t1), (t2, t3) and so on, an odd last one with 0. Each
//     pair fills 16 bytes. First all rows in 16-bit integers, then all columns, from top to bottom, and then, if
//     byteRows is not 0, all rows in bytes. A kernel of one column counts as a row, whose taps meet pixels below each
//     other. If isProduct, the next two records hold a column and a row whose products are the taps.
//   float taps on integers and 32f: every tap four times, in the caller's order. If twin is not None, the next record
//     holds integer taps that give the same 8u pixels.
struct alignas(64) FilterBorderRecord {
    FilterKind kind;
    Size2D kernel;
    int32_t channels;
    int32_t roundMode, offset, hint;

    // Integer taps
    int32_t divisor, shift;      // the divisor is 2 to the power of shift, which is 0 for all that are none
    float scale;                 // 1 / divisor
    float lift;                  // offset * divisor, rounded when it was set
    int64_t magnitude;           // the sum of the absolute taps
    bool moderateTaps;           // none of them is 32767 or -32768, which wide pieces leave to plain code
    int32_t byteRows, byteBias;  // kernel rows whose sums of bytes, plus the bias, fit in 16 bits unsigned
    bool isProduct;              // and columns and rows one after the other are the faster way

    // Float taps on integers
    bool rowSums;                                               // wide pieces group their sums by rows
    enum Twin : uint8_t { None, ToNearest, InEveryMode } twin;  // the round modes in which the twin serves

    int64_t taps() const { return int64_t(kernel.width) * kernel.height; }
    bool isColumn() const { return kernel.width == 1; }
    int rowLength() const { return isColumn() ? kernel.height : kernel.width; }
    int rows() const { return isColumn() ? 1 : kernel.height; }
    template <class T> T* reversed() { return reinterpret_cast<T*>(after(0)); }
    template <class T> const T* reversed() const { return const_cast<FilterBorderRecord*>(this)->reversed<T>(); }
    int16_t* pairs() { return reinterpret_cast<int16_t*>(after(taps() * 2)); }
    const int16_t* pairs() const { return const_cast<FilterBorderRecord*>(this)->pairs(); }
    int64_t pairsInRows() const { return (int64_t(rowLength()) + 1) / 2 * rows(); }
    int64_t pairsInColumns() const { return (int64_t(kernel.height) + 1) / 2 * kernel.width; }
    int16_t* columnPairs() { return pairs() + 8 * pairsInRows(); }
    const int16_t* columnPairs() const { return const_cast<FilterBorderRecord*>(this)->columnPairs(); }
    int8_t* bytePairs() { return reinterpret_cast<int8_t*>(columnPairs() + 8 * pairsInColumns()); }
    const int8_t* bytePairs() const { return const_cast<FilterBorderRecord*>(this)->bytePairs(); }
    float* fourfold() { return reinterpret_cast<float*>(after(taps() * 4)); }
    const float* fourfold() const { return const_cast<FilterBorderRecord*>(this)->fourfold(); }
    FilterBorderRecord& next() {
        const bool integers = kind == FilterKindInt8u || kind == FilterKindInt16s;
        const int64_t prepared = 16 * (integers ? 2 * pairsInRows() + pairsInColumns() : taps());
        return *reinterpret_cast<FilterBorderRecord*>(after(taps() * (integers ? 2 : 4)) + roundedUp(prepared, 64));
    }
    const FilterBorderRecord& next() const { return const_cast<FilterBorderRecord*>(this)->next(); }

private:
    char* after(int64_t bytes) { return reinterpret_cast<char*>(this) + 128 + roundedUp(bytes, 64); }
};
static_assert(sizeof(FilterBorderRecord) <= 128);

// The record's size with 16-bit or float taps, a formula fixed because callers may have stored it.
inline ByteCount specBytes(Size2D kernel, bool integers, int channels) {
    const ByteCount taps = areaOf(wide(kernel)), evenWidth = roundedUp(ByteCount(kernel.width), 2);
    const ByteCount bytes =
        128 + roundedUp(taps * (integers ? 2 : 4), 64) + roundedUp(80 * evenWidth * kernel.height, 64);
    return integers || channels == 2 ? bytes : bytes + roundedUp(16 * taps, 64);
}

// True when a kernel of 16-bit integers filters such pixels with integer sums. The others become float taps.
inline bool filtersInIntegers(DataType dataType, int channels, Size2D kernel) {
    if (dataType == DataType8u) return true;
    return dataType == DataType16s && channels <= 2 && kernel.height > 1 && kernel.width > (channels == 1 ? 2 : 1);
}

inline FilterKind filterKind(DataType dataType, bool integers) {
    switch (dataType) {
    case DataType8u: return integers ? FilterKindInt8u : FilterKindFloat8u;
    case DataType16s: return integers ? FilterKindInt16s : FilterKindFloat16s;
    case DataType16u: return FilterKindFloat16u;
    case DataType64f: return FilterKindFloat64f;
    default: return FilterKindFloat32f;
    }
}

}  // namespace q6
