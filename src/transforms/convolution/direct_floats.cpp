// Direct convolution of floats. The sums grow in the destination, row by row.
#include "frame/alignment.h"
#include "frame/rounding.h"
#include "frame/steps.h"
#include "kernels/huge_values.h"
#include "transforms/convolution/passes.h"
#include "transforms/convolution/plan.h"

namespace q6::convolution {
namespace {

// Sums whose first pass is stored, not added.
void beginSums(float* sums, int64_t count) {
    const float zero = neutralZero();
    for (int64_t i = 0; i < count; ++i) store(sums + i, zero);
}

// One and three channels take the kernel's columns in eights, in all rows, and then the remaining ones.
template <class Add> void inEightsThenRest(int64_t columns, Add addColumns) {
    const int64_t eights = columns / 8 * 8;
    if (eights > 0) addColumns(0, eights);
    if (eights < columns) addColumns(eights, columns - eights);
}

template <int channels> void full(Operand<float> src, Operand<float> kernel, Rows<float> dst, Size2DL size) {
    const int64_t firstPassWidth = src.size.width + std::min<int64_t>(kernel.size.width, 8) - 1;
    for (int64_t y = 0; y < size.height; ++y) {
        const Contributors rows(y, src.size.height, kernel.size.height);
        const int64_t stored = rows.first == 0 ? firstPassWidth : 0;
        beginSums(dst.row(y), stored * channels);
        clear(dst.at(stored * channels, y), (size.width - stored) * channels);
        inEightsThenRest(kernel.size.width, [&](int64_t first, int64_t count) {
            for (int64_t row = rows.first; row <= rows.last; ++row)
                addSpread<channels>(dst.at(first * channels, y), src.size.width, src.rows.row(row),
                                    tapsOf<channels>(kernel, y - row).part(first, count), 8);
        });
    }
}

void fullOfFour(Operand<float> src, Operand<float> kernel, Rows<float> dst, Size2DL size) {
    const int group = src.size.width >= 4 && canAlign(dst.first) ? 4 : 1;
    for (int64_t y = 0; y < size.height; ++y) {
        const Contributors rows(y, src.size.height, kernel.size.height);
        clear(dst.row(y), size.width * 4);
        for (int64_t row = rows.last; row >= rows.first; --row)
            addSpread<4>(dst.row(y), src.size.width, src.rows.row(row), tapsOf<4>(kernel, y - row), group);
    }
}

void validOfThree(Operand<float> src, Operand<float> kernel, Rows<float> dst, Size2DL size) {
    const int64_t height = kernel.size.height;
    for (int64_t y = 0; y < size.height; ++y) {
        beginSums(dst.row(y), size.width * 3);
        inEightsThenRest(kernel.size.width, [&](int64_t first, int64_t count) {
            for (int64_t j = 0; j < height; ++j)
                addWindows<3>(dst.row(y), size.width, src.rows.at(first * 3, y + j),
                              reversedTaps<3>(kernel, height - 1 - j).part(first, count), 8);
        });
    }
}

// Short rows of four channels sum each kernel row apart, tap by tap.
void addRowOfFour(float* sums, int64_t width, const float* src, Taps<float> taps) {
    constexpr int shortest = 8;
    if (width >= shortest) return addWindows<4>(sums, width, src, taps, 4);
    float row[4 * shortest] = {};
    addWindows<4>(row, width, src, taps, 1);
    for (int64_t i = 0; i < 4 * width; i += 4)
        (Lanes<float, 4>::load(row + i) + Lanes<float, 4>::load(sums + i)).store(sums + i);
}

void validOfFour(Operand<float> src, Operand<float> kernel, Rows<float> dst, Size2DL size) {
    const int64_t height = kernel.size.height;
    for (int64_t y = 0; y < size.height; ++y) {
        clear(dst.row(y), size.width * 4);
        for (int64_t j = 0; j < height; ++j)
            addRowOfFour(dst.row(y), size.width, src.rows.row(y + j), reversedTaps<4>(kernel, height - 1 - j));
    }
}

}  // namespace

template <int channels> void convolveDirectly(const Convolution<float>& given) {
    Convolution<float> call = given;
    if constexpr (channels != 4) {
        call.src.rows = withStepTowardZero(call.src.rows);
        call.kernel.rows = withStepTowardZero(call.kernel.rows);
        call.dst = withStepTowardZero(call.dst);
    }
    // Two faint images may have no products but denormal ones.
    const Size2DL size = call.kernel.size;
    const bool isFaint = areOrdinary(call.kernel.rows, size.width * channels, size.height, 0x1p-20f);
    const NoDenormalsScope scope(!isFaint);
    if (convolveInParts<channels>(call)) return;
    const bool isFull = call.plan.path == ConvPathFullDirect;
    if constexpr (channels == 4) (isFull ? fullOfFour : validOfFour)(call.src, call.kernel, call.dst, call.plan.dst);
    else (isFull ? full<channels> : validOfThree)(call.src, call.kernel, call.dst, call.plan.dst);
}
template void convolveDirectly<1>(const Convolution<float>&);
template void convolveDirectly<3>(const Convolution<float>&);
template void convolveDirectly<4>(const Convolution<float>&);

}  // namespace q6::convolution
