// The linear filter on 64f, with and without borders. Results are rounded after every addition, so the order of
// additions is part of them; it depends on the kernel's size and, for one-column kernels, on the region's width.
#include <kro/filters.h>

#include <algorithm>

#include "filters/linear/kernels.h"
#include "frame/export.h"
#include "frame/rounding.h"
#include "frame/steps.h"
#include "simd/lanes.h"

namespace q6 {
namespace {

// Stores sum(values, x) to every pixel of a row, where values is Lanes<double, N> for N neighbouring pixels, or double
// for one. The last steps may overlap.
template <int N, class Sum> KRO_INLINE void sumRow(double* to, int64_t width, Sum sum) {
    if (width == 1) return store(to, sum(double(), 0));
    int64_t x = 0;
    for (; x <= width - N; x += N) sum(Lanes<double, N>(), x).store(to + x);
    for (; x < width; x += 2) {
        x = std::min(x, width - 2);
        sum(Lanes<double, 2>(), x).store(to + x);
    }
}

struct Kernel {  // read from its end: element 0 is the last of the memory
    const double* last;
    int width, height;
    KRO_INLINE double operator[](int64_t i) const { return load(last - i); }
};

template <class Values> KRO_INLINE Values productBelow(Rows<const double> window, Kernel kernel, int i) {
    return loadAs<Values>(window.row(i)) * kernel[i];
}

void filterColumnInOrder(Rows<const double> window, Rows<double> dst, Size2DL size, Kernel kernel) {
    const double zero = isOneOf(kernel.height, 3, 5) ? neutralZero() : 0.0;  // shows in the sign of a sum of zeros
    for (int64_t y = 0; y < size.height; ++y)
        sumRow<8>(dst.row(y), size.width, [&](auto sum, int64_t x) KRO_INLINE_LAMBDA {
            sum = zero;
            for (int i = 0; i < kernel.height; ++i)
                sum = sum + productBelow<decltype(sum)>(window.from(x, y), kernel, i);
            return sum;
        });
}

// The taps go by turns into 2 or 8 partial sums, and what is left over is added one by one.
template <int ways, class Values> KRO_INLINE Values sumByTurns(Rows<const double> window, Kernel kernel) {
    Values p[ways] = {}, sum;
    int i = 0;
    for (; i + ways <= kernel.height; i += ways)
        for (int j = 0; j < ways; ++j) p[j] = p[j] + productBelow<Values>(window, kernel, i + j);
    if constexpr (ways == 2) sum = p[0] + p[1];
    else sum = ((p[0] + p[2]) + (p[4] + p[6])) + ((p[1] + p[3]) + (p[5] + p[7]));
    for (; i < kernel.height; ++i) sum = sum + productBelow<Values>(window, kernel, i);
    return sum;
}

void filterColumn(Rows<const double> window, Rows<double> dst, Size2DL size, Kernel kernel) {
    if (size.width >= 16 && kernel.height >= 3) return filterColumnInOrder(window, dst, size, kernel);
    for (int64_t y = 0; y < size.height; ++y) {
        int64_t x = 0;
        for (; x + 4 <= size.width; x += 4)
            sumByTurns<2, Lanes<double, 4>>(window.from(x, y), kernel).store(dst.at(x, y));
        for (; x < size.width; ++x) store(dst.at(x, y), sumByTurns<8, double>(window.from(x, y), kernel));
    }
}

void filterRow(Rows<const double> window, Rows<double> dst, Size2DL size, Kernel kernel) {
    const int taps = kernel.width;
    for (int64_t y = 0; y < size.height; ++y) {
        const double* const from = window.row(y);
        const auto fill = [&](auto sum) KRO_INLINE_LAMBDA {  // sum(p) adds the products p(0), p(1) and so on
            sumRow<4>(dst.row(y), size.width, [&](auto values, int64_t x) KRO_INLINE_LAMBDA {
                using Values = decltype(values);
                return sum([=](int i) KRO_INLINE_LAMBDA { return loadAs<Values>(from + x + i) * kernel[i]; });
            });
        };
        if (taps < 16 && taps % 2) {
            fill([=](auto p) KRO_INLINE_LAMBDA {
                const auto pair = [&](int i) KRO_INLINE_LAMBDA {
                    return p(i) + p(i - 1);
                };
                auto sum = (p(0) + p(2)) + p(1);
                int i = 4;
                for (; i + 2 < taps; i += 4) sum = sum + (pair(i) + pair(i + 2));
                if (i < taps) sum = sum + pair(i);
                return sum;
            });
        } else if (taps < 16 && taps % 4 == 0) {
            fill([=](auto p) KRO_INLINE_LAMBDA {
                auto sum = (p(0) + p(1)) + (p(2) + p(3));
                for (int i = 4; i < taps; i += 4) sum = sum + ((p(i) + p(i + 1)) + (p(i + 2) + p(i + 3)));
                return sum;
            });
        } else {
            fill([=](auto p) KRO_INLINE_LAMBDA {
                auto sum = p(0);
                for (int i = 1; i < taps; ++i) sum = sum + p(i);
                return sum;
            });
        }
    }
}

// Row by row from the left, except that in wide kernels the last 3, 5 or 6 columns follow when all the others are done,
// and threes among them in the order first, third, second.
void filterRectangle(Rows<const double> window, Rows<double> dst, Size2DL size, Kernel kernel) {
    constexpr int lastColumns[] = {0, 5, 6, 3};
    const int after = kernel.width < 7 ? 0 : lastColumns[kernel.width % 4], before = kernel.width - after;
    const double nothing = kernel.width == 3 && kernel.height == 3 ? 0.0 : neutralZero();
    for (int64_t y = 0; y < size.height; ++y)
        sumRow<8>(dst.row(y), size.width, [&](auto values, int64_t x) KRO_INLINE_LAMBDA {
            values = nothing;
            const double* from = window.at(x, y);
            const double* tap = kernel.last;
            const auto add = [&](int i) KRO_INLINE_LAMBDA {
                values = values + loadAs<decltype(values)>(from + i) * load(tap - i);
            };
            const auto nextRow = [&]() KRO_INLINE_LAMBDA {
                from = rowBelow(from, window.step);
                tap -= kernel.width;
            };
            for (int j = 0; j < kernel.height; ++j, nextRow())
                for (int i = 0; i < before; ++i) add(i);
            if (after == 0) return values;
            from = window.at(x, y);
            tap = kernel.last;
            for (int j = 0; j < kernel.height; ++j, nextRow()) {
                if (after == 5) {
                    for (int i = before; i < kernel.width; ++i) add(i);
                } else {
                    for (int i = before; i < kernel.width; i += 3) {
                        add(i);
                        add(i + 2);
                        add(i + 1);
                    }
                }
            }
            return values;
        });
}

}  // namespace

void filter64f(Rows<const double> window, Rows<double> dst, Size2DL size, const double* reversedKernel,
               Size2D kernelSize) {
    const int64_t taps = int64_t(kernelSize.width) * kernelSize.height;
    const Kernel kernel = {reversedKernel + taps - 1, kernelSize.width, kernelSize.height};
    if (kernel.width == 1) filterColumn(window, dst, size, kernel);
    else if (kernel.height == 1) filterRow(window, dst, size, kernel);
    else filterRectangle(window, dst, size, kernel);
}

static StatusCode kroiFilter(const double* src, int srcStep, double* dst, int dstStep, Size2D size,
                             const double* kernel, Size2D kernelSize, Point2D anchor, uint8_t* buffer) {
    if (anyNull(src, dst, kernel)) return StatusNullPointer;
    if (isEmpty(size) || isEmpty(kernelSize)) return StatusBadSize;
    const int64_t seen = int64_t(size.width) + kernelSize.width - 1;
    if (srcStep < seen * 8 || dstStep < int64_t(size.width) * 8) return StatusBadStep;
    if (!buffer) return StatusNullPointer;
    const int64_t left = int64_t(anchor.x) + 1 - kernelSize.width, top = int64_t(anchor.y) + 1 - kernelSize.height;
    const Rows<const double> rows = {src, stepRoundedDown<double>(srcStep)};
    filter64f(rows.from(left, top), {dst, stepRoundedDown<double>(dstStep)}, wide(size), kernel, kernelSize);
    return StatusOk;
}

}  // namespace q6

KRO_EXPORT(kroiFilter_64f_C1R, q6::kroiFilter)
