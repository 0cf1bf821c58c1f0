// The cubic with two parameters: its weights, and the kernels that mix 4 x 4 taps.
#include "frame/rounding.h"
#include "geometry/warp/mixing.h"
#include "geometry/warp/sampler.h"
#include "simd/joined.h"

namespace q6::warp {
namespace {

template <class F> KRO_INLINE std::array<Four<F>, 4> weightsOf(const AxisCells<F>& cells, int i) {
    return {cells.weights[0][i], cells.weights[1][i], cells.weights[2][i], cells.weights[3][i]};
}

// ---- One channel: a lane for each column of a block, then for each of four pixels

template <class T, Taps taps, class F>
KRO_INLINE Four<F> columnSums(const Source& source, const Cells<F>& cells, int i) {
    const Block<T, 1, 4, taps> block(source, cells.x.index[i], cells.y.index[i]);
    const auto sumOfRows = [&](auto tapsOf) KRO_INLINE_LAMBDA {
        return sumOf<firstOrder<1>>([&](int row) KRO_INLINE_LAMBDA { return tapsOf(row) * cells.y.weights[row][i]; });
    };
    if (block.hasWholeRows())
        return sumOfRows([&](int row) KRO_INLINE_LAMBDA { return loadWidened<F, 4>(block.at(0, row)); });
    if (block.hasOneColumn()) return sumOfRows([&](int row) KRO_INLINE_LAMBDA { return F(load(block.at(0, row))); });
    return sumOfRows([&](int row) KRO_INLINE_LAMBDA {
        return elementsAt(block.at(0, row), block.at(1, row), block.at(2, row), block.at(3, row));
    });
}

template <class T, Taps taps, class F>
KRO_INLINE Four<F> fourPixels(const Source& source, const Cells<F>& cells, int i) {
    constexpr int unrolled = taps == Taps::InMemory ? 4 : 1;
    std::array<Four<F>, 4> sums;
    for (int first = 0; first < 4; first += unrolled) {
#pragma GCC unroll 4
        for (int k = first; k < first + unrolled; ++k) sums[k] = columnSums<T, taps>(source, cells, i + k);
    }
    const auto columns = transposed(sums);
    return sumOf<secondOrder<T, 1>>(
        [&](int column) KRO_INLINE_LAMBDA { return columns[column] * Four<F>::load(cells.x.weights[column] + i); });
}

// ---- Three and four channels: a lane for each

template <class T, int channels, Taps taps, class F>
KRO_INLINE Four<F> onePixel(const Source& source, const Cells<F>& cells, int i) {
    const Block<T, channels, 4, taps> block(source, cells.x.index[i], cells.y.index[i]);
    const auto across = weightsOf(cells.x, i), down = weightsOf(cells.y, i);
    const auto weighted = [](const auto& weights, auto term) KRO_INLINE_LAMBDA {
        return [&weights, term](int tap) KRO_INLINE_LAMBDA {
            return term(tap) * weights[tap];
        };
    };
    const auto firstSum = [&](const auto& weights, auto term) KRO_INLINE_LAMBDA {
        return sumOf<firstOrder<channels>>(weighted(weights, term));
    };
    const auto secondSum = [&](const auto& weights, auto term) KRO_INLINE_LAMBDA {
        return sumOf<secondOrder<T, channels>>(weighted(weights, term));
    };

    if (channels == 3 && block.hasWholeRows()) {
        // A row's twelve elements are three fours; only their sums are put into pixels.
        const auto third = [&](int part) KRO_INLINE_LAMBDA {
            return firstSum(down,
                            [&](int row) KRO_INLINE_LAMBDA { return loadWidened<F, 4>(block.at(0, row) + 4 * part); });
        };
        const Four<F> a = third(0), b = third(1), c = third(2);
        const Four<F> columns[] = {a, fromJoined<3, 4>(a, b), fromJoined<2, 4>(b, c), fromJoined<1, 4>(c, c)};
        return secondSum(across, [&](int column) KRO_INLINE_LAMBDA { return columns[column]; });
    } else if (block.hasOneColumn()) {
        const Four<F> sum = firstSum(down, [&](int row) KRO_INLINE_LAMBDA { return block.pixel(0, row); });
        return secondSum(across, [&](int) KRO_INLINE_LAMBDA { return sum; });
    } else if constexpr (sumsRowsFirst<F>(channels, taps)) {
        return secondSum(down, [&](int row) KRO_INLINE_LAMBDA {
            return firstSum(across, [&](int column) KRO_INLINE_LAMBDA { return block.pixel(column, row); });
        });
    } else {
        return secondSum(across, [&](int column) KRO_INLINE_LAMBDA {
            return firstSum(down, [&](int row) KRO_INLINE_LAMBDA { return block.pixel(column, row); });
        });
    }
}

template <class T, int channels, Taps taps>
void cubic(const Source& shared, const Cells<MixedAs<T>>& cells, uint8_t* to) {
    const Source source = shared;  // which no store can change
    if constexpr (channels == 1)
        storeByFours((T*)to, cells.count,
                     [&](int i) KRO_INLINE_LAMBDA { return fourPixels<T, taps>(source, cells, i); });
    else
        storeByPixels<channels>((T*)to, cells.count,
                                [&](int i) KRO_INLINE_LAMBDA { return onePixel<T, channels, taps>(source, cells, i); });
}

}  // namespace

template <class F> CubicCoeffs<F> computeCubicCoeffs(double b, double c) {
    const double outerCube = negated(1.0 / 6) * b - c, innerCube = (negated(1.5) * b + 2) - c;
    const double slope = 0.5 * b + c, beside = (1.0 / 6) * b;
    return {.cube = {F(outerCube), F(innerCube), F(negated(innerCube)), F(negated(outerCube))},
            .square = {F(c + slope), F(((b - 3) + b) + c), F(3 - ((2.5 * b + c) + c)), F(negated(c))},
            .linear = {F(negated(slope)), 0, F(slope), 0},
            .constant = {F(beside), F(negated(1.0 / 3) * b + 1), F(beside), 0}};
}
template CubicCoeffs<float> computeCubicCoeffs(double, double);
template CubicCoeffs<double> computeCubicCoeffs(double, double);

template <class F> void weigh(const CubicCoeffs<F>& coeffs, AxisCells<F>& cells, int count) {
    const CubicCoeffs<F> k = coeffs;  // which no store can change
    for (int i = 0; i < count; i += 4) {
        const Four<F> t = Four<F>::load(cells.fraction + i), square = t * t, cube = t * square;
#pragma GCC unroll 4
        for (int tap = 0; tap < 4; ++tap) {
            const bool mirrors = std::is_same_v<F, double> && k.mirrors && tap >= 2;
            const Four<F> weight =
                mirrors ? (square * k.square[tap] - (t * k.linear[tap - 2] - k.constant[tap])) - cube * k.cube[3 - tap]
                        : ((t * k.linear[tap] + k.constant[tap]) + square * k.square[tap]) + cube * k.cube[tap];
            weight.store(cells.weights[tap] + i);
        }
    }
}
template void weigh(const CubicCoeffs<float>&, AxisCells<float>&, int);
template void weigh(const CubicCoeffs<double>&, AxisCells<double>&, int);

template <class F> Kernel<F> cubicKernel(int dataType, int channels, Taps taps) {
    return kernelFor<F>(dataType, channels, taps,
                        []<class T>(T, auto channels, auto taps) { return &cubic<T, channels(), taps()>; });
}
template Kernel<float> cubicKernel(int, int, Taps);
template Kernel<double> cubicKernel(int, int, Taps);

}  // namespace q6::warp
