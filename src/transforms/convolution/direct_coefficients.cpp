// Valid correlation coefficients of narrow results, without the FFT. Sums of bytes are exact. Floats lose the means of
// their window and of the template before they are multiplied, so that bright images are as exact as dark ones.
#include <algorithm>
#include <cmath>

#include "kernels/row/one_value.h"
#include "transforms/convolution/matching.h"
#include "transforms/convolution/passes.h"

namespace q6::convolution {
namespace {

template <class T> Sums<double> sumsOf(const Operand<T>& tpl, double level) {
    Sums<Lanes<double, 4>> fours = {0.0, 0.0};
    Sums<double> sums = {};
    for (int64_t y = 0; y < tpl.size.height; ++y) {
        const T* const row = tpl.rows.row(y);
        int64_t x = 0;
        for (; x + 4 <= tpl.size.width; x += 4)
            fours = fours + Sums<Lanes<double, 4>>::of(loadWidened<double, 4>(row + x) - level);
        for (; x < tpl.size.width; ++x) sums = sums + Sums<double>::of(load(row + x) - level);
    }
    for (int i = 0; i < 4; ++i) sums = sums + Sums<double>{fours.values.get(i), fours.squares.get(i)};
    return sums;
}

// The sums of a window that moves on, in double precision, exact for bytes.
template <class T> struct RunningSums {
    static constexpr bool isExact = !std::is_same_v<T, float>;

    Sums<double> now = {};
    double peak = now.squares;  // the largest sum of squares that has had a part in it, unless all are exact

    void add(const RunningSums& more) {
        now = now + more.now;
        if (!isExact) peak = std::max(std::max(more.peak, now.squares), peak);
    }
    void move(const RunningSums& in, const RunningSums& out, const Operand<T>& window) {
        add({in.now - out.now, std::max(in.peak, out.peak)});
        if (isExact || out.now.squares <= 0x1p10 * now.squares) return;
        // What was far larger than the rest, or no number, would leave its traces in every window to come. Before a NaN
        // leaves, nothing helps.
        const bool keepsNan = std::isnan(now.squares) && std::isfinite(out.now.squares);
        if (!keepsNan && std::isfinite(in.now.squares)) *this = {sumsOf(window, 0)};
    }

    double variance(double area) const {  // 0 if it is no more than the sums' rounding
        const double value = now.squares - now.values * now.values / area;
        return value <= peak * runningError ? 0 : value;
    }
};

// A window of a single row that moves along it.
template <class T> struct RowWindow {
    const T* first;
    int64_t width;
    RunningSums<T> sums = {sumsOf(pixels(), 0)};

    Operand<T> pixels() const { return {{first, 0}, {width, 1}}; }
    void moveOn() {
        const auto in = Sums<double>::of(load(first + width)), out = Sums<double>::of(load(first));
        ++first;
        sums.move({in}, {out}, pixels());
    }
};

// The sums of `count` neighbouring windows gain the products of one source row with one row of the template. Bytes have
// no offsets.
template <int count, int N>
KRO_INLINE void addRow(Lanes<int32_t, N>& sums, const uint8_t* src, Lanes<float, N>, const uint8_t* tap, int64_t taps,
                       float) {
    const auto addPair = [&](int64_t first, int64_t second, int32_t bothTaps) KRO_INLINE_LAMBDA {
        const auto pixels = interleave(loadWidened<int16_t, std::max(N, 8), count>(src + first),
                                       loadWidened<int16_t, std::max(N, 8), count>(src + second));
        sums = sums + multiplyAddPairs(firstLanes<2 * N>(pixels), bitsAs<int16_t>(Lanes<int32_t, N>(bothTaps)));
    };
    int64_t i = 0;
    for (; i + 2 <= taps; i += 2) addPair(i, i + 1, tap[i] | tap[i + 1] << 16);
    if (i < taps) addPair(i, i, tap[i]);
}

// The row has a sum of its own, so that long sums of like products keep their last bits.
template <int count, int N>
KRO_INLINE void addRow(Lanes<float, N>& sums, const float* src, Lanes<float, N> offsets, const float* tap, int64_t taps,
                       float tapOffset) {
    Lanes<float, N> row = 0.0f;
    for (int64_t i = 0; i < taps; ++i)
        row = row + (loadWidened<float, N, count>(src + i) - offsets) * (load(tap + i) - tapOffset);
    sums = sums + row;
}

// The products of a row of windows with the template. Rows are short, so that the sums stay in registers through the
// whole template, `count` at a time; the last step overlaps the one before.
template <int count = 16, class Sum, class T>
void correlate(Sum* products, int64_t width, Rows<const T> src, const float* offsets, const Operand<T>& tpl,
               float tplOffset) {
    if constexpr (count > 1)
        if (width < count) return correlate<count / 2>(products, width, src, offsets, tpl, tplOffset);
    constexpr int N = std::max(count, 4);
    for (int64_t next = 0; next < width; next += count) {
        const int64_t x = std::min(next, width - count);
        const auto ownOffsets = loadWidened<float, N, count>(offsets + x);
        Lanes<Sum, N> sums = Sum(0);
        for (int64_t j = 0; j < tpl.size.height; ++j)
            addRow<count>(sums, src.at(x, j), ownOffsets, tpl.rows.row(j), tpl.size.width, tplOffset);
        if constexpr (count < 4) storeNarrowed<count>(products + x, sums);
        else sums.store(products + x);
    }
}

// Makes coefficients of the products of windows with the template.
template <class T> struct Template;

template <> struct Template<float> {
    double area;
    float mean, norm;  // the norm of the distances from the mean
    double rest;       // the mean of what is left

    explicit Template(const Operand<float>& tpl) : area(double(tpl.size.width * tpl.size.height)) {
        const double share = 1 / area;
        Sums<double> sums = sumsOf(tpl, 0);
        mean = float(sums.values * share);
        if (mean != 0) sums = sumsOf(tpl, mean);  // which is exactly 0 if the template is flat
        rest = sums.values / area;
        const double variance = sums.squares - sums.values * sums.values * share;
        norm = float(krosSqrtOne(std::max(variance, double(leastVariance))));
    }

    float coefficientOf(const RunningSums<float>& window, float offset, float products) const {
        const float variance = float(window.variance(area));
        const float covariance = float(products - (window.now.values - offset * area) * rest);
        return leastVariance * double(norm) * norm > variance ? 0 : covariance / (krosSqrtOneF(variance) * norm);
    }
};

// Doubles hold the products of two sums of bytes exactly, so only rounding downward could take a coefficient beyond 1,
// below the least.
template <> struct Template<uint8_t> {
    double area;
    Sums<double> sums;
    static constexpr float mean = 0;  // bytes keep theirs

    explicit Template(const Operand<uint8_t>& tpl)
        : area(double(tpl.size.width * tpl.size.height)), sums(sumsOf(tpl, 0)) {}

    double varianceOf(Sums<double> of) const { return area * of.squares - of.values * of.values; }
    float coefficientOf(const RunningSums<uint8_t>& window, float, int32_t products) const {
        const double variances = varianceOf(window.now) * varianceOf(sums);
        const double covariance = area * products - window.now.values * sums.values;
        return variances == 0 ? 0 : float(std::max(-1.0, covariance / krosSqrtOne(variances)));
    }
};

}  // namespace

template <class T, class To>
void coefficientsDirectly(const Operand<T>& src, const Operand<T>& tpl, Rows<To> dst, float divisor) {
    const Size2DL window = tpl.size, size = resultSize(src.size, window, ShapeValid);
    const Template<T> pattern(tpl);
    RunningSums<T> sums[widestDirectRow];
    float offsets[widestDirectRow] = {};
    for (int64_t y = 0; y < size.height; ++y) {
        if (y % (8 * window.height) == 0) {  // afresh, before the errors of many rows add up
            std::fill_n(sums, size.width, RunningSums<T>());
            for (int64_t j = 0; j < window.height; ++j) {
                RowWindow<T> in = {src.rows.row(y + j), window.width};
                for (int64_t x = 0; x < size.width; ++x) {
                    if (x > 0) in.moveOn();
                    sums[x].add(in.sums);
                }
            }
        } else {
            RowWindow<T> in = {src.rows.row(y - 1 + window.height), window.width};
            RowWindow<T> out = {src.rows.row(y - 1), window.width};
            for (int64_t x = 0; x < size.width; ++x) {
                if (x > 0) in.moveOn(), out.moveOn();
                sums[x].move(in.sums, out.sums, Operand<T>{src.rows.from(x, y), window});
            }
        }

        if constexpr (std::is_same_v<T, float>)
            for (int64_t x = 0; x < size.width; ++x) offsets[x] = float(sums[x].now.values / pattern.area);
        std::conditional_t<std::is_same_v<T, float>, float, int32_t> products[widestDirectRow];
        correlate(products, size.width, src.rows.from(0, y), offsets, tpl, pattern.mean);
        for (int64_t x = 0; x < size.width; ++x) {
            const float coefficient = pattern.coefficientOf(sums[x], offsets[x], products[x]);
            if constexpr (std::is_same_v<To, float>) store(dst.at(x, y), coefficient);
            else *dst.at(x, y) = uint8_t(double(std::clamp(coefficient / divisor, 0.0f, 255.0f)) + 0.5);
        }
    }
}
template void coefficientsDirectly(const Operand<float>&, const Operand<float>&, Rows<float>, float);
template void coefficientsDirectly(const Operand<uint8_t>&, const Operand<uint8_t>&, Rows<float>, float);
template void coefficientsDirectly(const Operand<uint8_t>&, const Operand<uint8_t>&, Rows<uint8_t>, float);

}  // namespace q6::convolution
