// What every image function is written in: regions as rows, pixel layouts, sizes of both widths, and argument checks.
#pragma once

#include <kro/types.h>

#include <bit>
#include <cstdint>
#include <type_traits>

#include "frame/sizes.h"

namespace q6 {

// Channels of a pixel in memory, and how many of them a function writes.
struct Layout {
    int channels, written;
    constexpr bool keepsAlpha() const { return written < channels; }
};
inline constexpr Layout C1 = {1, 1}, C2 = {2, 2}, C3 = {3, 3}, C4 = {4, 4}, AC4 = {4, 3};

// A whole pixel, where only its bytes move. One function can serve all types and layouts whose pixels are as large.
template <class T, int channels> struct Pixel { T value[channels]; };
template <class T, int channels> using PixelBytes = Pixel<uint8_t, sizeof(T) * channels>;

// One channel takes its constant by value, the other layouts take a pointer to one for each written channel.
template <class T, Layout layout> using Constants = std::conditional_t<layout.written == 1, T, const T*>;
template <class T> constexpr const T* valuesOf(const T& constant) { return &constant; }
template <class T> constexpr const T* valuesOf(const T* const& constants) { return constants; }

// A pointer and the bytes from one row to the next. Rows may begin at any address and steps have any value and sign,
// so elements are read and written through Lanes, load() and store(), never by dereferencing.
template <class T> struct Rows {
    T* first;
    int64_t step;

    T* row(int64_t y) const { return (T*)((uintptr_t)first + uintptr_t(y * step)); }
    T* at(int64_t x, int64_t y) const { return (T*)((uintptr_t)row(y) + uintptr_t(x * int64_t(sizeof(T)))); }
    Rows from(int64_t x, int64_t y) const { return {at(x, y), step}; }
    Rows upsideDown(int64_t height) const { return {row(height - 1), -step}; }
    operator Rows<const T>() const { return {first, step}; }
};

// An image's rows as rows of pixels P, or of their elements.
template <class P, class T> auto rowsOf(T* first, int64_t step) {
    using Q = std::conditional_t<std::is_const_v<T>, const P, P>;
    return Rows<Q>{(Q*)first, step};
}
template <class P, class T> auto rowsOf(Rows<T> rows) { return rowsOf<P>(rows.first, rows.step); }

template <class T> [[gnu::always_inline]] inline T load(const T* p) {
    T value;
    __builtin_memcpy(&value, p, sizeof value);
    return value;
}
template <class T> [[gnu::always_inline]] inline void store(T* p, std::type_identity_t<T> value) {
    __builtin_memcpy(p, &value, sizeof value);
}

template <class T> T* rowBelow(T* row, int64_t step) { return (T*)(uintptr_t(row) + uintptr_t(step)); }

// Functions and their _L forms are one template over the integer type of steps and sizes: int or int64_t.
template <class Int> using SizeOf = std::conditional_t<std::is_same_v<Int, int64_t>, Size2DL, Size2D>;
constexpr Size2DL wide(Size2D size) {
    // Compilers make one vector of two conversions, through the stack: waiting for it takes as long as a small image.
    const auto both = std::bit_cast<int64_t>(size);
    return {int32_t(both), both >> 32};
}
constexpr Size2DL wide(Size2DL size) { return size; }

// Checks. Their order is each family's own, since callers see which status wins.
template <class... P> constexpr bool anyNull(const P*... pointers) { return (!pointers || ...); }
template <class Size> constexpr bool isEmpty(Size size) { return size.width < 1 || size.height < 1; }
template <class... Int> constexpr bool anyBelow(int64_t least, Int... values) { return ((values < least) || ...); }
template <class T, class... U> constexpr bool isOneOf(T value, U... choices) { return ((value == choices) || ...); }

// The type codes of size queries and initialisers.
template <class T>
inline constexpr DataType dataTypeOf = std::is_same_v<T, uint8_t>    ? DataType8u
                                       : std::is_same_v<T, uint16_t> ? DataType16u
                                       : std::is_same_v<T, int16_t>  ? DataType16s
                                       : std::is_same_v<T, int32_t>  ? DataType32s
                                       : std::is_same_v<T, float>    ? DataType32f
                                                                     : DataType64f;
constexpr int bytesOf(int dataType) {  // of an element; 0 for what is no DataType
    if (isOneOf(dataType, DataType16u, DataType16s)) return 2;
    if (isOneOf(dataType, DataType32s, DataType32f)) return 4;
    return dataType == DataType8u ? 1 : dataType == DataType64f ? 8 : 0;
}

// The types and channel counts that most families come in.
constexpr bool isCommonType(int dataType) {
    return isOneOf(dataType, DataType8u, DataType16u, DataType16s, DataType32f);
}
constexpr bool isCommonChannelCount(int channels) { return isOneOf(channels, 1, 3, 4); }

// Where a mirrored border finds its pixel: reflected about the edges, which are not repeated, back and forth.
constexpr int64_t mirrored(int64_t i, int64_t length) {
    if (length == 1) return 0;
    const int64_t period = 2 * length - 2;
    i = i < 0 ? -i : i;
    if (i >= period) i %= period;
    return i < length ? i : period - i;
}

// Whether the rows of a region, whose width is given in elements, follow each other directly.
template <class T> [[gnu::always_inline]] constexpr bool isGapless(Rows<T> rows, int64_t width) {
    return rows.step == width * int64_t(sizeof(T));
}

// Calls row(elements, pointers...) for every row of a region whose width is given in elements (pixels times
// channels). A region without gaps is one long row.
template <class Function, class... T>
[[gnu::always_inline]] inline void forEachRow(Size2DL elements, Function row, Rows<T>... rows) {
    if ((isGapless(rows, elements.width) && ...)) elements = {elements.width * elements.height, 1};
    for (int64_t y = 0; y < elements.height; ++y) row(elements.width, rows.row(y)...);
}

}  // namespace q6
