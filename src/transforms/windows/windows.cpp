// Images multiplied by round and by separable windows.
#include <kro/window_functions.h>

#include <algorithm>

#include "frame/export.h"
#include "kernels/row/map.h"
#include "kernels/row/reverse.h"
#include "simd/ranges.h"
#include "transforms/windows/weights.h"

namespace q6::windows {
namespace {

bool isTooSmall(Size2D size) { return anyBelow(3, size.width, size.height); }

// ---- The work buffer holds the window of a row and that of a column.

struct Lines {
    float *row, *column;
};
constexpr int bufferBoundary = 64, perRegister = 4;

Lines linesIn(Cursor& block, Size2D size) {
    return {block.take<float>(roundedUp(ByteCount(size.width), perRegister), bufferBoundary),
            block.take<float>(roundedUp(ByteCount(size.height), perRegister))};
}
ByteCount bufferBytes(Size2D size) {
    Cursor block;
    linesIn(block, size);
    return block.used() + bufferBoundary;
}

StatusCode getBufferSize(DataType type, Size2D size, int* bufferSize) {
    if (!bufferSize) return StatusNullPointer;
    if (isTooSmall(size)) return StatusBadSize;
    if (!isOneOf(type, DataType8u, DataType16u, DataType32f)) return StatusUnsupportedDataType;
    return bufferBytes(size).writeTo(bufferSize);
}

template <class Window> void computeLine(float* weights, int length) {
    const float one = 1;
    fillRow(weights, length, &one);
    Window::multiplyRow(weights, length);
}

// ---- Rows times weights

template <class T> [[gnu::noinline]] void weigh(T* dst, const T* src, const float* weights, int64_t count) {
    const auto kernel = [](auto pixels, auto w) KRO_INLINE_LAMBDA {
        return narrowed<T>(toFloat(pixels) * w);
    };
    mapRow<16 / sizeof(T)>(kernel, count, dst, src, weights);
}

// ---- Shapes

struct Round {
    template <class Window, class T> static void apply(Size2D size, Rows<T> dst, Rows<const T> src, Lines lines) {
        constexpr int chunk = 1024;
        alignas(16) float left[chunk], right[chunk] = {};
        const Quarter<Window> quarter(size);
        const int halfWidth = size.width / 2, halfHeight = size.height / 2;
        for (int y = 0; y < halfHeight; ++y) {
            const auto weighBothRows = [&](int x, const float* weights, int count) {
                for (const int row : {y, size.height - 1 - y}) weigh(dst.at(x, row), src.at(x, row), weights, count);
            };
            for (int x = 0; x < halfWidth; x += chunk) {
                const int count = std::min(chunk, halfWidth - x);
                quarter.compute(left, x, y, count);
                reverseRow<float>(right, left, count);
                weighBothRows(x, left, count);
                weighBothRows(size.width - x - count, right, count);
            }
            if (size.width % 2) weighBothRows(halfWidth, lines.column + y, 1);
        }
        if (size.height % 2) weigh(dst.row(halfHeight), src.row(halfHeight), lines.row, size.width);
    }
};

struct Separable {
    // The column's weight comes first, except in the floats that are left of a row after whole registers.
    template <class, class T> static void apply(Size2D size, Rows<T> dst, Rows<const T> src, Lines lines) {
        const int body = std::is_same_v<T, float> ? size.width - size.width % perRegister : size.width;
        for (int y = 0; y < size.height; ++y) {
            const float ofColumn = lines.column[y];
            const auto kernel = [=](auto pixels, auto ofRow) KRO_INLINE_LAMBDA {
                return narrowed<T>(toFloat(pixels) * ofColumn * ofRow);
            };
            mapRow<16 / sizeof(T)>(kernel, body, dst.row(y), src.row(y), (const float*)lines.row);
            if constexpr (std::is_same_v<T, float>)
                for (int x = body; x < size.width; ++x)
                    store(dst.at(x, y), load(src.at(x, y)) * lines.row[x] * ofColumn);
        }
    }
};

template <class Window, class Shape, class T>
StatusCode applyWindow(const T* src, int srcStep, T* dst, int dstStep, Size2D size, uint8_t* buffer) {
    if (anyNull(src, dst, buffer)) return StatusNullPointer;
    if (isTooSmall(size)) return StatusBadSize;
    if (anyBelow(1, srcStep, dstStep)) return StatusBadStep;
    Cursor block(buffer, bufferBytes(size));
    const Lines lines = linesIn(block, size);
    computeLine<Window>(lines.row, size.width);
    computeLine<Window>(lines.column, size.height);
    Shape::template apply<Window, T>(size, {dst, dstStep}, {src, srcStep}, lines);
    return StatusOk;
}
template <class Window, class Shape, class T>
StatusCode applyWindow(T* srcDst, int step, Size2D size, uint8_t* buffer) {
    return applyWindow<Window, Shape, T>(srcDst, step, srcDst, step, size, buffer);
}

}  // namespace

#define KRO_EXPORT_WINDOW(name, ...)                                       \
    KRO_EXPORT(name##GetBufferSize, getBufferSize)                         \
    KRO_EXPORT_PLACES(name##_8u_C1, , applyWindow<__VA_ARGS__, uint8_t>)   \
    KRO_EXPORT_PLACES(name##_16u_C1, , applyWindow<__VA_ARGS__, uint16_t>) \
    KRO_EXPORT_PLACES(name##_32f_C1, , applyWindow<__VA_ARGS__, float>)

KRO_EXPORT_WINDOW(kroiWinBartlett, Bartlett, Round)
KRO_EXPORT_WINDOW(kroiWinBartlettSep, Bartlett, Separable)
KRO_EXPORT_WINDOW(kroiWinHamming, Hamming, Round)
KRO_EXPORT_WINDOW(kroiWinHammingSep, Hamming, Separable)

}  // namespace q6::windows
